/*
 * Draws each channel of a sound over the same axes of a bitmap. DrawWaveform makes a Trace per
 * channel, which picks its way of drawing by how many samples fall on a pixel: columns from lowest
 * to highest when there are more samples than pixels, else lines from sample to sample. Both ways
 * place values through GetPlace, which applies the view's mapping, and GetPoint or the vertical
 * branch swaps the axes.
 */
#include "graphics/waveform.h"

#include <algorithm>
#include <cmath>

#include "core/MException.h"
#include "io/audio/MSampleData.h"
#include "vector/simd.h"

namespace {

constexpr uint8_t kOpacity = 240;

// Full scale gives 1 and -range decibels gives 0: with a range of 90, 0.1 is -20 dB and gives 1 -
// 20 / 90 = 0.78. Silence has a logarithm of minus infinity and ends at 0 too.
double MapDecibels(double value, double range) {
  const double level = 20 * std::log10(std::fabs(value)) / range + 1;
  return level > 0 ? level : 0;
}

double Map(double value, MWaveformMapping mapping) {
  switch (mapping) {
    case MWaveformMapping::Magnitude: return std::fabs(value);
    case MWaveformMapping::Square: return value * value;
    case MWaveformMapping::Decibel90: return MapDecibels(value, 90);
    case MWaveformMapping::Decibel120: return MapDecibels(value, 120);
    default: return value;
  }
}

class Trace {
 public:
  Trace(MBitmap& bitmap, const MWaveformView& view, MColor color)
      : m_bitmap(bitmap),
        m_view(view),
        m_color(color),
        m_timeLength(view.isVertical ? bitmap.GetHeight() : bitmap.GetWidth()),
        m_valueLength(view.isVertical ? bitmap.GetWidth() : bitmap.GetHeight()) {}

  void Draw(const float* samples, int32_t count) {
    // A single sample needs its own branch, because DrawPoints divides by count - 1.
    if (count > m_timeLength) {
      DrawColumns(samples, count);
    } else if (count == 1) {
      const int32_t place = GetPlace(samples[0]);
      m_bitmap.DrawLineWithOpacity(GetPoint(0, place), GetPoint(m_timeLength, place), m_color, kOpacity);
    } else {
      DrawPoints(samples, count);
    }
  }

 private:
  // The maximum lies at 0 and the minimum at m_valueLength: in a view from -1 to 1 over 200
  // pixels, the value 0 lies at 100.
  int32_t GetPlace(double value) const {
    const double place =
        (m_view.maximum - Map(value, m_view.mapping)) * m_valueLength / (m_view.maximum - m_view.minimum);
    constexpr double kFar = 30000;
    // Far places are capped before the conversion to an integer, which could overflow. The last 0
    // also catches a place that is not a number.
    return std::fabs(place) < kFar ? static_cast<int32_t>(place) : place > 0 ? kFar : place < 0 ? -kFar : 0;
  }
  MPoint GetPoint(int32_t time, int32_t place) const {
    return m_view.isVertical ? MPoint{place, time} : MPoint{time, place};
  }

  void DrawPoints(const float* samples, int32_t count) {
    const double step = static_cast<double>(m_timeLength) / (count - 1);
    m_bitmap.MoveTo(GetPoint(m_view.isVertical ? m_timeLength - 1 : 0, m_valueLength / 2));
    for (int32_t i = 0; i < count; ++i) {
      // Five samples over 100 pixels have a step of 25. A vertical view counts backwards, since
      // its time starts at the bottom.
      const auto time = static_cast<int32_t>((m_view.isVertical ? count - 1 - i : i) * step);
      m_bitmap.LineToWithOpacity(GetPoint(time, GetPlace(samples[i])), m_color, kOpacity);
    }
  }

  // Each column shows all of its samples, and reaches the one before.
  void DrawColumns(const float* samples, int32_t count) {
    float low = 0, high = 0;
    for (int32_t i = 0; i < m_timeLength; ++i) {
      // The product needs 64 bits. Ten samples in four columns split at 0, 2, 5, 7 and 10: no
      // sample is skipped or used twice, and no column is empty.
      const auto first = static_cast<int32_t>(int64_t{i} * count / m_timeLength);
      const auto end = static_cast<int32_t>(int64_t{i + 1} * count / m_timeLength);
      float lowest, highest;
      SimdMinMax32f(samples + first, end - first, &lowest, &highest);
      lowest = std::max(lowest, -1.0f);
      highest = std::min(highest, 1.0f);
      // After a column from -0.2 to 0.1, one from 0.3 to 0.5 is stretched to start at 0.1, so the
      // wave has no gaps.
      if (high <= lowest) {
        lowest = high;
      } else if (low >= highest) {
        highest = low;
      }
      low = lowest;
      high = highest;

      // The other mappings fold negative values upwards. From -0.8 to 0.3 the column must
      // therefore start at the place of 0.8 and run to the far edge, not between the places of the
      // two ends.
      const bool isAroundZero = m_view.mapping != MWaveformMapping::Linear && low < 0 && high > 0;
      const int32_t from = GetPlace(isAroundZero ? std::max(-low, high) : high);
      const int32_t to = isAroundZero ? m_valueLength - 1 : GetPlace(low);
      if (m_view.isVertical) {
        m_bitmap.ModulateLineH(from, m_timeLength - 1 - i, to, m_color, kOpacity);
      } else {
        m_bitmap.ModulateLineV(i, from, to, m_color, kOpacity);
      }
    }
  }

  MBitmap& m_bitmap;
  const MWaveformView& m_view;
  MColor m_color;
  int32_t m_timeLength;
  int32_t m_valueLength;
};

}  // namespace

void DrawWaveform(MBitmap& bitmap, const MSampleData& sound, const MWaveformView& view) {
  if (bitmap.GetWidth() <= 0 || bitmap.GetHeight() <= 0)
    throw MException("", "Bitmap is not initialized.", MExceptionGeneral);
  if (sound.length <= 0) return;
  // The view must lie within the sound, as it isn't clipped here. When last is below first, the
  // count isn't positive and no channel is drawn.
  const int32_t count = view.last - view.first + 1;
  for (int32_t i = 0; i < sound.channelCount && count > 0; ++i) {
    const MColor color = sound.channelCount == 1 ? MColor(0, 0, 0, kOpacity) : i % 2 ? view.oddColor : view.evenColor;
    Trace(bitmap, view, color).Draw(sound.channels[i] + view.first, count);
  }
  bitmap.Soften(0.2f);
}
