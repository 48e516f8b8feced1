// Values as bars side by side, which the user draws with the left mouse button and resets with the right one. What a
// quick stroke jumps over lies on the line between. A kind of bar graph says where the values are.
#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "graphs/MGraph.h"

class MBarGraph : public MGraph {
 public:
  MBarGraph() { colorIndex = MStdColor::Highlight; }

  MGraphRange range;                         // from the bottom of the plot to its top
  double restValue = 0;                      // where the bars start
  MEvent<MOnItemParams<int32_t>> itemEvent;  // posted with each bar that the user has set
  MEvent<MOnNotifyParams> changeEvent;       // posted behind them, once for a move of the mouse

  virtual int32_t GetCount() const = 0;
  virtual double GetValue(int32_t bar) const = 0;
  virtual void SetValue(int32_t bar, double value) = 0;

  // Where the user can zoom in, bars narrower than two pixels are neither drawn nor edited.
  void Paint(MGraphEditor& editor, MDrawer& drawer) override;
  bool ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) override;

 protected:
  bool HasBars(const MGraphEditor& editor) const;
  // The bar may be none of those that there are.
  int32_t PixelToBar(const MGraphEditor& editor, int32_t x) const;
  double PixelToValue(const MGraphEditor& editor, int32_t y) const;

 private:
  struct Place {
    int32_t bar;
    double value;
  };

  std::optional<Place> m_last;  // of the stroke
};
