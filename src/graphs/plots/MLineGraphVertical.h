// A vertical line that shows one value on the x axis, and that the user drags.
#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "graphs/MGraph.h"

class MLineGraphVertical : public MGraphWithRanges {
 public:
  // Without one there is no line. Let it be a copy of what the audio thread reads.
  double* value = nullptr;
  bool thick = false;
  MEvent<MOnNotifyParams> changeEvent;  // posted for each move

  bool IsDragged() const { return m_isDragged; }
  bool HitTest(int32_t x) const;

  // Between a value and its place in the world, from 0 to 1.
  virtual double ValueToPosition(double shownValue) const { return shownValue; }
  virtual double PositionToValue(double position) const { return position; }

  void Paint(MGraphEditor& editor, MDrawer& drawer) override;
  bool ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) override;
  void OnCaptureLost(MGraphEditor& editor) override;
  std::optional<MStdCursor> GetCursor(MGraphEditor& editor, int32_t x, int32_t y) override;

 private:
  double GetPixel() const { return mappingX.ToPixel(ValueToPosition(*value)); }
  double MouseToPosition(int32_t x) const;

  bool m_isDragged = false;
};

// The value is log10 of hertz, from 20 Hz to 20 kHz.
class MLineGraphVerticalLogFrequency : public MLineGraphVertical {
 public:
  double ValueToPosition(double shownValue) const override;
  double PositionToValue(double position) const override;
};
