// Layouts with a gap of 4, and controls whose sizes the test decides.
#pragma once

#include "gui/layouts/layouts.h"
#include "gui/style/MStyle.h"
#include "support/throws.h"
#include "support/windows/WindowTest.h"

// Covers 1200 square pixels in any shape when it is plastic, and can use more room in both directions.
class Block : public MControl {
 public:
  Block(MControl* parentControl, const MString& blockName) : MControl(parentControl, blockName) {
    controlType = MControlType::Empty;
  }
  uint8_t GetStretchDirections() override { return MStretchBoth; }
  // The other side follows from the given one, whichever that is: 60 gives 20. An extent of 0
  // counts as 1, which avoids a division by zero.
  int32_t ComputePlasticSize(MPlasticGiven, int32_t extent) override { return 1200 / std::max(extent, 1); }
};

// Lets the test framework print readable numbers when two needs differ.
inline std::ostream& operator<<(std::ostream& out, const MLayoutNeeds& n) {
  return out << "used " << n.usedWidth << "x" << n.usedHeight << ", inner " << n.innerWidth << "x" << n.innerHeight
             << ", gaps " << n.gapLeft << " " << n.gapTop << " " << n.gapRight << " " << n.gapBottom;
}

class LayoutTest : public WindowTest {
 protected:
  template <class Layout, class... Arguments>
  Layout& MakeLayout(Arguments... arguments) {
    auto& layout = owner.AddLayout<Layout>(arguments...);
    // Spacing is added to the default gap of the style, so this difference yields 4 with any
    // style.
    layout.spacing = 4 - owner.GetStyle().GetMetric(MStdMetric::DefLayoutSpace);
    return layout;
  }
  Block& MakeBlock(int32_t width = 10, int32_t height = 10, int32_t ratioX = 0, int32_t ratioY = 0) {
    auto& block = owner.Add<Block>("");
    // The minimal size equals the size, so a layout sees the given numbers as what the block
    // needs. A ratio of 0 keeps the block at that size in its direction.
    block.sizeX = block.minimalSizeX = width;
    block.sizeY = block.minimalSizeY = height;
    block.SetLayoutRatio(ratioX, ratioY);
    block.layoutPlacement = MAlignment::LeftTop;
    return block;
  }
  template <class... Arguments>
  Block& AddBlock(MLayout& layout, Arguments... arguments) {
    Block& block = MakeBlock(arguments...);
    layout.AddControl(block);
    return block;
  }
  // The needs are passed by value: a test may start from those of an inner layout and gets the
  // changed copy back.
  static MLayoutNeeds NeedsOf(MLayout& layout, MLayoutNeeds needs = {}) {
    layout.ComputeMinimalSize(needs);
    return needs;
  }

  MControl owner{nullptr, "owner"};
};
