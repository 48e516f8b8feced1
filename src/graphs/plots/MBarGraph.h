// Values as bars side by side, which the user draws with the left mouse button and resets with the right one. A kind of
// bar graph says where the values are.
#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "graphs/MGraph.h"

class MBarGraph : public MGraph {
 public:
  MBarGraph() { colorIndex = MStdColor::Highlight; }

  MGraphRange range;                         // from the bottom of the plot to its top
  double restValue = 0;                      // where the bars start
  MEvent<MOnItemParams<int32_t>> itemEvent;  // posted with the bar that the user has set

  virtual int32_t GetCount() const = 0;
  virtual double GetValue(int32_t bar) const = 0;
  virtual void SetValue(int32_t bar, double value) = 0;

  // Bars narrower than two pixels are neither drawn nor edited.
  void Paint(MGraphEditor& editor, MDrawer& drawer) override;
  bool ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) override;

 protected:
  // In pixels; 0 while they are too narrow.
  double GetBarWidth(const MGraphEditor& editor) const;
  // The bar may be none of those that there are.
  int32_t PixelToBar(const MGraphEditor& editor, int32_t x) const;
  double PixelToValue(const MGraphEditor& editor, int32_t y) const;
};
