/*
 * Brings a curve from its source to the picture in two steps, and finds its peaks. Update fills
 * the values, corrects them, lets them fall slowly and post-processes them; UpdateLevels scales
 * these values and turns them into levels. FindPeaks reads both values and levels, so it has to
 * come after the two.
 */
#include "dsp/analyzer/MSpectrumGraphModel.h"

#include <algorithm>
#include <cmath>

#include "dsp/simd/vectors.h"
#include "vector/simd.h"

namespace {

// Whether both give the same picture. In silence, averages go on changing by a little, or far below its lower edge.
bool LookAlike(const MSpectrum& first, const MSpectrum& second) {
  static constexpr float kFarBelow = -1, kInvisible = 1e-5f;
  return std::ranges::equal(first, second, [](float a, float b) {
    return std::abs(std::max(a, kFarBelow) - std::max(b, kFarBelow)) <= kInvisible;
  });
}

}  // namespace

float MSpectrumGraphModel::Update(PostProcessor& processor) {
  const MSpectrumDisplaySettings& settings = processor.GetDisplay().settings;
  Fill(processor.GetReader(), settings.deharmonize, m_values);
  processor.ApplyDisplayCorrection(m_values);
  // The held curve falls first, by this factor at each update, and then takes whatever is higher
  // in the new values: a decay of 0.25 halves it, 1 keeps it, 0 leaves just the new values.
  ScaleVectorInPlace(m_held.data(), kSpectrumPoints, static_cast<float>(std::sqrt(settings.decay)));
  SimdMaxEveryInPlace32f(m_values.data(), m_held.data(), kSpectrumPoints);
  m_values = m_held;
  processor.Process(m_values);
  return *std::max_element(m_values.begin(), m_values.end());
}

bool MSpectrumGraphModel::UpdateLevels(const PostProcessor& processor, float fullScale) {
  MSpectrum levels;
  ScaleVector(levels.data(), m_values.data(), kSpectrumPoints, 1 / fullScale);
  processor.ToLevels(levels);
  // Compared with the levels last kept, not with those of the last call, so that a slow drift is
  // shown once it has added up.
  if (LookAlike(levels, m_levels)) return false;
  m_levels = levels;
  return true;
}

std::vector<MSpectrumGraphModel::Peak> MSpectrumGraphModel::FindPeaks() const {
  std::vector<Peak> peaks;
  const float highest = *std::max_element(m_values.begin(), m_values.end());
  if (highest <= 1e-10f) return peaks;
  const MSpectrum& frequencies = GetSpectrumFrequencies();
  for (int32_t i = 2; i < kSpectrumPoints - 2; ++i) {
    const float* const value = &m_values[i];
    // Within 20 dB of the highest value, and strictly above two neighbours on either side. Flat
    // tops, such as those of bands, give no peak.
    if (value[0] <= highest / 10 || value[0] <= std::max({value[-2], value[-1], value[1], value[2]})) continue;
    // Nearer to the higher neighbour.
    const float* const level = &m_levels[i];
    const int32_t side = level[-1] < level[1] ? 1 : -1;
    const double fall = level[0] - level[-side];
    const double part = fall > 0 ? (level[0] - level[side]) / fall : 0;
    peaks.push_back({std::lerp(frequencies[i], frequencies[i + side], part), level[0]});
  }
  std::stable_sort(peaks.begin(), peaks.end(), [](const Peak& a, const Peak& b) { return a.level > b.level; });
  if (peaks.size() > 4) peaks.resize(4);
  return peaks;
}
