// The scales of graphs and meters. All place their labels in the same way, and differ in which they have.
#pragma once

#include "widgets/labels/MAxisRenderer.h"

class MAxisRendererList : public MAxisRenderer {
 public:
  // By rising value, from 0 to 1.
  MAxisLabel& AddLabel(double value, const MString& text);
  const std::vector<MAxisLabel>& GetLabels() const { return m_labels; }

  // The ends of the axis always get their labels. Of two others that have no room, the one nearer the end wins.
  MAxisRenderResult Render(MDrawer& drawer, const MRect& strip, MOrientation orientation,
                           const MAxisParameters& parameters, double viewFrom, double viewTo) override;

 protected:
  // One for from, from + step and so on, evenly spread up to `to`.
  void SetSteps(int32_t from, int32_t to, int32_t step, const char* unit);

  std::vector<MAxisLabel> m_labels;
  bool m_ownMinor = false;  // the minor lines are its sub-values, or the labels that have no room
};

// From silence up, every 6 dB, on the square root of the amplitude.
class MAxisRendererVolumedB final : public MAxisRendererList {
 public:
  explicit MAxisRendererVolumedB(int32_t highestDb);
};

// Decibels, evenly spread. The step is that of the whole axis; zoomed in, the labels are as close as they have room.
class MAxisRendererVolumedBValues final : public MAxisRendererList {
 public:
  MAxisRendererVolumedBValues(double min, double max, int32_t step, bool withUnit) {
    SetRange(min, max, step, withUnit);
  }
  void SetRange(double min, double max, int32_t step, bool withUnit);

  MAxisRenderResult Render(MDrawer& drawer, const MRect& strip, MOrientation orientation,
                           const MAxisParameters& parameters, double viewFrom, double viewTo) override;

 private:
  void AddDecibels(int64_t decibels, double value);
  void LabelAll();
  void LabelPart(double from, double to, int32_t step);

  double m_min = 0, m_max = 0;
  int32_t m_step = 1;
  bool m_withUnit = false;
};

// The bounds are log10 of hertz.
class MAxisRendererFrequencyLog final : public MAxisRendererList {
 public:
  MAxisRendererFrequencyLog(double lower, double upper);
};

class MAxisRendererPercents final : public MAxisRendererList {
 public:
  MAxisRendererPercents(int32_t from, int32_t to, int32_t step) { SetRange(from, to, step); }
  void SetRange(int32_t from, int32_t to, int32_t step) { SetSteps(from, to, step, "%"); }
};

class MAxisRendererIntegers final : public MAxisRendererList {
 public:
  MAxisRendererIntegers(int32_t from, int32_t to, int32_t step) { SetRange(from, to, step); }
  void SetRange(int32_t from, int32_t to, int32_t step) { SetSteps(from, to, step, ""); }
};
