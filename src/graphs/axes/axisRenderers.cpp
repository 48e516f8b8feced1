/*
 * Lays out the labels and minor lines of an axis, and fills the label lists for decibel, frequency
 * and evenly stepped scales. A scale puts its labels into m_labels by rising value, with 0 for the
 * start of the axis and 1 for its end. The shared Render then measures them, leaves out those
 * without room and returns pointers to the others. The scale of decibel values also refills its
 * list for the current view before it calls that Render. Results point into m_labels, so they hold
 * only until the list changes.
 */
#include "graphs/axes/axisRenderers.h"

#include <limits>

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "graphs/pixels.h"

namespace {

// No strip has room for more. It bounds what a range from a damaged file can cost.
constexpr size_t kMostLabels = 10000;

// Whole pixels decide nothing: else one end of the scale would have a label that the other has no room for.
constexpr double kRoundingLoss = 1;

// The tolerance is far below the spacing of doubles around 1, so a comparison with 1 is exact. A
// scale has to hit 1 precisely for its last label to count as the end.
bool IsSame(double a, double b) { return std::fabs(a - b) < 1e-50; }
bool IsWhole(double viewFrom, double viewTo) { return IsSame(viewFrom, 0) && IsSame(viewTo, 1); }

}  // namespace

// The reference holds until the next label is added, which may move the vector. Nothing sorts the
// labels, so callers have to add them by rising value.
MAxisLabel& MAxisRendererList::AddLabel(double value, const MString& text) {
  MAxisLabel& label = m_labels.emplace_back();
  label.content = text;
  label.value = value;
  return label;
}

MAxisRenderResult MAxisRendererList::Render(MDrawer& drawer, const MRect& strip, MOrientation orientation,
                                            const MAxisParameters& parameters, double viewFrom, double viewTo) {
  MAxisRenderResult result;
  if (m_labels.empty()) return result;
  result.ownMinor = m_ownMinor;

  // A vertical axis is laid out like a horizontal one from 0 on, and then stood on the strip's bottom.
  const bool horizontal = orientation == MOrientation::Horizontal;
  const bool isZoomed = !IsWhole(viewFrom, viewTo);
  const int32_t start = horizontal ? strip.left : 0, end = horizontal ? strip.right : strip.bottom - strip.top;
  // The view's ends must differ, since their distance is the divisor. For a view from 0.25 to
  // 0.75, the value 0.5 gives 0.5 and the value 1 gives 1.5, which is outside.
  const auto relativeOf = [&](double value) { return (value - viewFrom) / (viewTo - viewFrom); };
  const auto alongOf = [&](double value) { return relativeOf(value) * (end - start) + start; };
  const auto pixelOf = [&](double value) { return horizontal ? alongOf(value) : strip.bottom - alongOf(value); };
  const auto place = [&](MAxisLabel& label, int32_t first) {
    // Both pixels belong to the label: 20 pixels from 181 on end at 200.
    const int32_t last = first + label.size - 1;
    label.rect = horizontal ? MRect{first, strip.top, last, strip.bottom}
                            : MRect{strip.left, strip.bottom - last, strip.right, strip.bottom - first};
    result.labels.push_back(&label);
  };
  for (MAxisLabel& label : m_labels) {
    if (parameters.smallLabels) {
      MContentData& content = label.content.MakeUnique();
      content.font = MStdFont::Small;
      content.SetBorder(0, 0);
    }
    const MSize size = label.content->GetMinimalSize(drawer);
    label.size = horizontal ? size.width : size.height;
    label.relative = relativeOf(label.value);
    label.pixel = pixelOf(label.value);
  }

  const int32_t gap = parameters.labelGap;
  const bool hasEnd = IsSame(m_labels.back().value, 1);
  // A single label is never taken for both ends, which keeps the range of the loop below valid.
  const bool hasStart = m_labels.size() > 1 && IsSame(m_labels.front().value, 0);
  // These are the ends of the axis, not of the strip. With a strip from 0 to 200 and a view from
  // 0.25 to 0.75 they are -100 and 300, so the end labels move out of sight with the axis.
  const int32_t startPixel = TruncatePixel(alongOf(0)), endPixel = TruncatePixel(alongOf(1));
  const double lower = hasStart ? startPixel + m_labels.front().size + gap : -HUGE_VAL;
  // The last pixel that the next label may use. With the end at 200, a gap of 4 and a label of 20
  // pixels it is 176: the label takes 181 to 200, and 177 to 180 stay free.
  double upper = hasEnd ? endPixel - gap - m_labels.back().size : HUGE_VAL;

  if (hasEnd) place(m_labels.back(), endPixel - m_labels.back().size + 1);
  // Runs from the end to the start and skips the end labels, whose places are fixed. Each label
  // placed lowers the limit for those before it.
  for (auto label = m_labels.rbegin() + hasEnd; label != m_labels.rend() - hasStart; ++label) {
    const double along = alongOf(label->value), half = (label->size - 1) / 2.0;
    if (along - half >= lower - kRoundingLoss && along + half <= upper + kRoundingLoss) {
      place(*label, TruncatePixel(along) - label->size / 2);
      upper = along - half - gap - 1;
    } else if (m_ownMinor && (!isZoomed || (label->relative >= 0 && label->relative < 1))) {
      result.minorLines.push_back({label->pixel, label->value});
    }
  }
  if (hasStart) place(m_labels.front(), startPixel);
  // They were collected from the end on; callers get them by rising value.
  std::ranges::reverse(result.labels);

  // Sub-values are used only if no label was left out, so the two kinds of minor lines never mix.
  if (m_ownMinor && result.minorLines.empty()) {
    for (const MAxisLabel* label : result.labels) {
      for (const double value : label->subValues) result.minorLines.push_back({pixelOf(value), value});
    }
  }
  return result;
}

void MAxisRendererList::SetSteps(int32_t from, int32_t to, int32_t step, const char* unit) {
  m_labels.clear();
  // At least 1, so that equal bounds give one label at 0 instead of a division by zero.
  const double range = std::max(1.0, static_cast<double>(to) - from);
  // Counted in 64 bits, because a step beyond a bound near the largest int32_t would overflow.
  // From 0 to 100 by 30 the last label is 90, at 0.9, and the axis has no end label.
  for (int64_t value = from; value <= to && m_labels.size() < kMostLabels; value += std::max(step, 1)) {
    AddLabel(static_cast<double>(value - from) / range, MString::FromInt64(value) + unit);
  }
}

MAxisRendererVolumedB::MAxisRendererVolumedB(int32_t highestDb) {
  m_ownMinor = true;
  AddLabel(0, Translate("silence"));
  for (int32_t db = -120; db <= highestDb && m_labels.size() < kMostLabels; db += 6) {
    // Amplitude is 10^(dB/20), and its square root 10^(dB/40). With 0 dB as the highest, -6 dB
    // stands at about 0.71 and -120 dB at 0.001, so the low labels crowd together and mostly
    // become minor lines.
    AddLabel(std::pow(10, (db - highestDb) / 40.0), Format("{0} dB", db));
  }
}

void MAxisRendererVolumedBValues::SetRange(double min, double max, int32_t step, bool withUnit) {
  m_min = min;
  m_max = max;
  m_step = std::max(step, 1);
  m_withUnit = withUnit;
  LabelAll();
}

void MAxisRendererVolumedBValues::AddDecibels(int64_t decibels, double value) {
  AddLabel(value, MString::FromInt64(decibels) + (m_withUnit ? " dB" : ""));
}

void MAxisRendererVolumedBValues::LabelAll() {
  m_labels.clear();
  int32_t lowest = RoundPixel(m_min);
  const int32_t highest = RoundPixel(m_max);
  // Division truncates towards zero: -50 with a step of 12 becomes -48, and the labels go on to
  // -12 and 0.
  if (lowest < 0 && highest >= 0) lowest = lowest / m_step * m_step;  // so that 0 is among them
  for (int64_t db = lowest; db <= highest && m_labels.size() < kMostLabels; db += m_step) {
    // The highest gets exactly 1, whatever rounding did to it, so that Render knows it as the end.
    // This also avoids 0/0 when both bounds are equal.
    AddDecibels(db, db == highest ? 1 : (db - m_min) / (m_max - m_min));
  }
}

// The first and the last may lie outside, so that the grid goes on up to the edges.
void MAxisRendererVolumedBValues::LabelPart(double from, double to, int32_t step) {
  m_labels.clear();
  // Multiples of the step, so labels keep their decibels while the view moves. From -13 to -4 by 5
  // they are -15, -10, -5 and 0.
  for (double db = std::floor(from / step) * step; db < to + step; db += step) {
    AddDecibels(static_cast<int64_t>(db), (db - m_min) / (m_max - m_min));
  }
}

MAxisRenderResult MAxisRendererVolumedBValues::Render(MDrawer& drawer, const MRect& strip, MOrientation orientation,
                                                      const MAxisParameters& parameters, double viewFrom,
                                                      double viewTo) {
  const auto render = [&] {
    return MAxisRendererList::Render(drawer, strip, orientation, parameters, viewFrom, viewTo);
  };
  if (!IsWhole(viewFrom, viewTo)) {
    const double from = std::lerp(m_min, m_max, std::max(viewFrom, 0.0));
    const double to = std::lerp(m_min, m_max, std::min(viewTo, 1.0));
    const int32_t length = orientation == MOrientation::Horizontal ? strip.Width() : strip.Height();
    // The gaps alone leave no room for a finer one.
    const double finest = (to - from) * std::min(1.0 * parameters.labelGap / std::max(length, 1), 1.0);
    for (int32_t step = static_cast<int32_t>(finest) + 1; step <= to - from; ++step) {
      LabelPart(from, to, step);
      MAxisRenderResult result = render();
      // The base class leaves out labels that have no room, so equal counts mean that all fit. The
      // first such step is the finest.
      if (result.labels.size() == m_labels.size()) return result;
    }
  }
  // Needed even for the whole axis, because a zoomed call before may have left its own labels in
  // the list.
  LabelAll();
  return render();
}

MAxisRendererFrequencyLog::MAxisRendererFrequencyLog(double lower, double upper) {
  constexpr struct {
    double frequency;
    const char* text;
    int32_t subdivisions;  // up to the next
  } kMarks[] = {{20, "20", 3},   {50, "50", 5},   {100, "100", 1}, {200, "200", 3},   {500, "500", 5},
                {1000, "1k", 1}, {2000, "2k", 3}, {5000, "5k", 5}, {10000, "10k", 1}, {20000, "20k", 0}};
  m_ownMinor = true;
  // The bounds are mostly those of the first and the last mark, but need not be rounded as they are here.
  const auto valueOf = [&](double frequency) {
    const double value = (std::log10(frequency) - lower) / (upper - lower);
    // Snaps to 0 and 1, which Render compares exactly. Otherwise the labels at the ends could lose
    // their fixed places through a rounding error in the bounds.
    return std::fabs(value - std::round(value)) < 1e-12 ? std::round(value) : value;
  };
  for (const auto* mark = kMarks; mark != std::end(kMarks); ++mark) {
    const double value = valueOf(mark->frequency);
    // Written as a negation so that NaN, which equal bounds can give, is skipped too.
    if (!(value >= 0 && value <= 1)) continue;
    MAxisLabel& label = AddLabel(value, mark->text);
    // From 20 to 50 in 3 parts this gives 30 and 40. The last mark has 0 parts, so mark[1] is
    // never read past the end of the table.
    for (int32_t k = 1; k < mark->subdivisions; ++k) {
      label.subValues.push_back(
          valueOf(mark->frequency + k * (mark[1].frequency - mark->frequency) / mark->subdivisions));
    }
  }
}
