/*
 * Applies the user's display settings to magnitudes, and reads rows of pixels from the result.
 * Publish hands over settings and correction together; the painting thread picks them up with
 * Update and then works with that one set until it calls Update again. ApplyDisplayCorrection and
 * Process work on magnitudes, ToLevels leaves them for good, and ReadColumns takes the levels.
 */
#include "dsp/analyzer/PostProcessor.h"

#include <algorithm>
#include <cmath>

#include "dsp/simd/vectors.h"
#include "vector/simd.h"

void PostProcessor::Publish(const MSpectrumDisplaySettings& settings, const MSpectrum& correction) {
  // The limits matter beyond the looks: Process uses viewType as an index, and ToLevels divides by
  // resolutiondB.
  m_published.GetBack() = {settings.GetLimited(), correction, ++m_version};
  m_published.Publish();
}

void PostProcessor::ApplyDisplayCorrection(MSpectrum& spectrum) const {
  MultiplyVectorsScaled(spectrum.data(), spectrum.data(), m_display->correction.data(), kSpectrumPoints, 1);
}

void PostProcessor::Process(MSpectrum& spectrum) {
  const MSpectrumDisplaySettings& settings = m_display->settings;
  float* const values = spectrum.data();
  ApplySlope(spectrum, settings.slope);
  ScaleVectorInPlace(values, kSpectrumPoints, static_cast<float>(std::pow(10, settings.gain / 20)));

  m_smoothing.SetRadius(settings.GetSmoothingRadius());
  if (m_smoothing.GetHalfLength() > 1) {
    if (settings.maximizedSmoothing) {
      m_smoothing.ProcessBlockPaddedMaximum(values, values, kSpectrumPoints);
    } else {
      m_smoothing.ProcessBlockPadded(values, values, kSpectrumPoints, true);
    }
  }

  constexpr int32_t kBandCounts[] = {0, 30, 10};
  const int32_t bandCount = kBandCounts[settings.viewType];
  // Bounds are rounded down, and each band ends where the next begins, so no point is left out:
  // thirds start at 0, 34, 68, 102. With a count of 0 nothing is divided.
  for (int32_t i = 0; i < bandCount; ++i) {
    const auto first = spectrum.begin() + kSpectrumPoints * i / bandCount;
    const auto last = spectrum.begin() + kSpectrumPoints * (i + 1) / bandCount;
    std::fill(first, last, *std::max_element(first, last));
  }
}

void PostProcessor::ToLevels(MSpectrum& spectrum) const {
  ToDecibels(spectrum);
  const auto range = static_cast<float>(-m_display->settings.resolutiondB);
  // At a resolution of -60, 0 dB gives 1, -30 dB gives 0.5 and -90 dB gives -0.5: nothing is cut
  // off at either end.
  for (float& value : spectrum) value = value / range + 1;
}

void ReadColumns(const MSpectrum& levels, double from, double to, float* columns, int32_t n) {
  const double pointsPerColumn = (to - from) * kSpectrumPoints / n;
  // The whole spectrum in 100 columns has 10.24 points for each, so a column takes the highest of
  // 11 points, 5 to either side of its own.
  const int32_t reach = pointsPerColumn > 3 ? static_cast<int32_t>(pointsPerColumn) / 2 : 0;
  const double step = n > 1 ? (to - from) / (n - 1) : 0;
  for (int32_t i = 0; i < n; ++i) {
    const double position = std::clamp(from + i * step, 0.0, 1.0) * (kSpectrumPoints - 1);
    // One less than the last point, so that place[1] exists; at the very end the interpolation
    // reaches it with a part of 1.
    const int32_t point = std::min(static_cast<int32_t>(position), kSpectrumPoints - 2);
    const auto place = levels.begin() + point;
    if (reach > 0) {
      const auto first = levels.begin() + std::max(point - reach, 0);
      columns[i] = *std::max_element(first, levels.begin() + std::min(point + reach + 1, kSpectrumPoints));
    } else if (pointsPerColumn > 1) {
      columns[i] = std::max(place[0], place[1]);
    } else {
      columns[i] = std::lerp(place[0], place[1], static_cast<float>(position - point));
    }
  }
}
