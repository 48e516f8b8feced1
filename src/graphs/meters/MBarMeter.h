// A row of segments, like a column of LEDs: those inside one of its ranges are lit, the others faint. It lies when it
// is wider than high, and stands otherwise. The ranges belong to whoever feeds the bar. Window thread only.
#pragma once

#include <optional>
#include <vector>

#include "gui/controls/MControl.h"

class MButton;

class MBarMeter : public MControl {
 public:
  class Range {
   public:
    bool enabled = true;
    double from = 0, to = 0;  // when they are equal, one segment is lit

    void Set(double lower, double upper) { from = lower, to = upper; }
    virtual void Paint(const MBarMeter& bar, MDrawer& drawer) const = 0;

   protected:
    ~Range() = default;
  };

  // One of the style's colours, unless there is a fixed one that is not wholly transparent.
  struct Color {
    MStdColor index = MStdColor::Shape;
    MColor fixed = {};

    MColor Get(MDrawer& drawer) const;
  };

  struct RangeColor final : Range {
    Color color;

    void Paint(const MBarMeter& bar, MDrawer& drawer) const override;
  };

  struct Range2Colors final : Range {
    Color first;
    Color second{MStdColor::Red};
    double split = 0.5;  // where the second colour starts

    void Paint(const MBarMeter& bar, MDrawer& drawer) const override;
  };

  // A box at the bar's end, for a number.
  struct Caption {
    bool onTheRight = true;  // otherwise below
    MStdFont font = MStdFont::Small;
    MSize size = {32, 16};  // across the bar it grows with it
  };

  MBarMeter(MControl* parent, const MString& name, const std::optional<Caption>& captionBox = {});

  double minimum = 0, maximum = 1;
  int32_t pitch = 4;                    // a segment and its gap, in pixels: finer ones look like a barcode
  MEvent<MOnNotifyParams> notifyEvent;  // the caption was clicked

  // Later ones are drawn over earlier ones. The range must live as long as the bar is painted.
  void AddRange(const Range& range) { m_ranges.push_back(&range); }
  // Without a caption it does nothing. The caller repaints.
  void SetCaptionContent(const MContentDataRef& content);
  void DrawRange(MDrawer& drawer, double from, double to, MColor color) const;

  MSize GetMinimalContentSize() override { return {10, 10}; }
  uint8_t GetStretchDirections() override { return MStretchBoth; }
  void Paint(MDrawer& drawer) override;

 private:
  MButton* m_caption = nullptr;
  std::vector<const Range*> m_ranges;
};
