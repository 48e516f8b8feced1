// A small arrow that marks a value beside the axis of a graph or a meter, and is dragged along it.
#pragma once

#include "widgets/values/MDraggedValue.h"

class MArrowSlider : public MDraggedValue {
 public:
  // Where the arrow points. One that points left or right is dragged up and down.
  enum class Orientation : int32_t { Left, Up, Right, Down };

  MArrowSlider(MControl* parent, const MString& name, MValueHolder value = {});

  Orientation orientation = Orientation::Up;

  MSize GetMinimalContentSize() override { return {}; }
  uint8_t GetStretchDirections() override { return IsVertical() ? MStretchY : MStretchX; }
  void Paint(MDrawer& drawer) override;
  bool IsFramedWhenFocused() override { return true; }
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  void FillHelp(MXMLItem& help) override;

 protected:
  int32_t GetDragSteps(MPoint moved, const MSystemEvent& event) const override;

 private:
  bool IsVertical() const { return orientation == Orientation::Left || orientation == Orientation::Right; }
};
