/*
 * Scales an effect's output so that its weighted mean power matches that of its input.
 * MeasureInput stores the input's levels for parts of up to 512 samples, and ApplyToOutput then
 * walks the same parts, measures the output, chooses a gain and ramps to it. Both go through
 * Measure, which delays the input as the effect does, so that the two compare the same sound. The
 * calls must alternate with the same n, since the output reads the levels just stored. After
 * Relearn, averages of the new settings alone grow beside the overall ones, and JudgeSettings
 * decides whether the gain follows them.
 */
#include "dsp/dynamics/MAutomaticGainCompensation.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/filters/MFilterChain.h"
#include "dsp/simd/vectors.h"
#include "vector/simd.h"

namespace {

constexpr double kSilence = 1e-10;        // as a mean power
constexpr double kSilentPeak = 1e-5;      // needs no limit
constexpr double kPeakTime = 0.4;         // seconds
constexpr double kPassageTime = 0.0273;   // seconds, that an effect takes to go over to other settings
constexpr double kEnoughTime = 0.0107;    // seconds, a half wave of a bass
constexpr double kVarietyTime = 5;        // seconds
constexpr double kMostOfInputPeak = 1.8;  // that the output may have

// The root turns a ratio of powers into a factor for samples: an output of 0.04 against an input
// of 0.01 gives 0.5. A silent output gets 1, which also avoids a division by 0.
double GetGainBetween(double output, double input) {
  return output <= kSilence ? 1 : std::clamp(std::sqrt(input / output), 0.01, 100.0);
}

}  // namespace

// A peak at least as high as the held one restarts the quarter. It then stays whole for two
// quarters, first in m_latest and then in m_former, before it decays: with 0.4 s at 48000 Hz, for
// about 9600 samples.
void MAutomaticGainCompensation::HeldPeak::Add(float peak, int32_t n) {
  // The quarters begin with the highest peaks, so that a song sounds the same wherever the host began to play.
  m_passed = peak < m_peak ? m_passed + n : 0;
  m_latest = std::max<double>(m_latest, peak);
  m_peak = std::max({m_latest, m_former, m_peak * std::exp(-n / m_time)});
  if (m_passed < m_time / 4) return;
  m_passed = 0;
  m_former = std::exchange(m_latest, 0);
}

void MAutomaticGainCompensation::Average::Add(const float* powers, float highest, int32_t n) {
  power.AddBlock(powers, n);
  peak.Add(highest, n);
}

void MAutomaticGainCompensation::Setup(double sampleRate, int32_t channelCount, int32_t delay, double averagingTime) {
  m_weighting.Clear();
  m_weighting.Add(MAudioFilters::FilterType::HighShelf, 4, 1501.5, sampleRate, 0.7072);
  m_weighting.Add(MAudioFilters::FilterType::HighPass, 0, 38.05, sampleRate, 0.5);
  m_weighting[1].ScaleGain(0.0432);
  m_averaging = static_cast<int32_t>(averagingTime * sampleRate);
  m_enough = static_cast<int32_t>(kEnoughTime * sampleRate);
  for (Loudness* loudness : {&m_input, &m_output}) {
    for (Average* average : {&loudness->overall, &loudness->present}) {
      average->power.SetLength(m_averaging);
      average->peak = HeldPeak(kPeakTime * sampleRate);
    }
    loudness->recent.SetLength(m_enough);
    loudness->runners = {};
    loudness->known = m_averaging;
  }
  m_variety = HeldPeak(kVarietyTime * sampleRate);
  m_isOther = m_isEnding = false;
  m_heard = m_wayLeft = 0;
  m_passage = static_cast<int32_t>(kPassageTime * sampleRate);
  m_delay = delay;
  if (delay > 0)
    for (int32_t i = 0; i < std::min(channelCount, kMaxChannels); ++i) m_delays[i].SetLength(delay);
  m_attenuateOnly = static_cast<int32_t>(2 * sampleRate);
  m_gain = m_appliedGain = 0;
}

// Unless the gain ends at once, both counters start below 0 and rise with the samples measured, so
// the new averages begin only after the effect's delay and passage. At 48000 Hz and a delay of 64
// they start from -1374.
void MAutomaticGainCompensation::Relearn(bool isEnding) {
  if (m_isEnding && isEnding) return;  // the settings that had the gain aren't heard for longer
  m_isEnding = isEnding;
  // A gain above 1 ends at once: better too quiet for a moment than too loud.
  m_input.known = m_output.known = isEnding && m_appliedGain > 1 ? 0 : -m_delay - m_passage;
}

void MAutomaticGainCompensation::MeasureInput(const float* const* inputs, int32_t n, int32_t channelCount) {
  for (int32_t first = 0; first < n; first += kPart) {
    Measure(m_input, inputs, first, std::min(n - first, kPart), channelCount);
    constexpr Level kMiddling = {0.05, HUGE_VAL};
    // Without channels Measure still advances the count of known samples, and the infinite peak
    // makes the limit in ApplyToPart infinite too.
    const Levels levels = channelCount > 0 ? m_input.GetLevels() : Levels{kMiddling, kMiddling, kMiddling.power};
    m_inputLevels[std::min(first / kPart, kMostParts - 1)] = levels;
    if (levels.overall.power > kSilence) m_isHeard.store(true, std::memory_order_relaxed);
  }
}

bool MAutomaticGainCompensation::ApplyToOutput(float* const* outputs, int32_t n, int32_t channelCount) {
  for (int32_t first = 0; first < n; first += kPart)
    ApplyToPart(outputs, first, std::min(n - first, kPart), channelCount,
                m_inputLevels[std::min(first / kPart, kMostParts - 1)]);
  return !m_isEnding || m_output.known <= 0 || m_wayLeft > 0;
}

void MAutomaticGainCompensation::JudgeSettings(const Levels& input, const Levels& output, int32_t n) {
  // The beginning of a sound is like nothing that follows, and stays in the average as long as that lasts.
  m_heard = input.overall.power > kSilence ? std::min(m_heard + n, 2 * m_averaging) : 0;
  if (m_output.known <= 0 || input.recent <= kSilence) return;
  const double change =
      GetGainBetween(output.recent, input.recent) / GetGainBetween(output.overall.power, input.overall.power);
  const auto decibels = static_cast<float>(std::fabs(20 * std::log10(change)));
  if (m_output.known == m_averaging && m_heard == 2 * m_averaging) m_variety.Add(decibels, n);
  // New settings are judged from m_enough samples up to m_averaging, and no more once they are
  // found unlike. If the gain used to stray by 2 dB, a moment 6 dB off marks them as other, one 4
  // dB off doesn't.
  if (m_isOther || m_output.known == m_averaging || m_output.known < m_enough) return;
  // A moment tells something only when it is unlike any before.
  m_isOther = decibels > m_variety.Get() + 3;
  if (m_isOther) m_wayLeft = m_enough / 2;
}

void MAutomaticGainCompensation::ApplyToPart(float* const* outputs, int32_t first, int32_t n, int32_t channelCount,
                                             const Levels& inputLevels) {
  // Measured before the multiplication below, which works in place: otherwise the gain would act
  // on its own result.
  Measure(m_output, outputs, first, n, channelCount);
  const Levels outputLevels = m_output.GetLevels();
  JudgeSettings(inputLevels, outputLevels, n);
  const Level input = m_isOther ? inputLevels.present : inputLevels.overall;
  Level output = m_isOther ? outputLevels.present : outputLevels.overall;
  if (m_isEnding && m_output.known > 0) output = {input.power, 0};  // a gain of 1, and no limit on the way there
  double gain = GetGainBetween(output.power, input.power);
  m_gain = gain;
  if (m_wayLeft > 0) {
    // A part covers its share of what is left: with 256 samples to go, a part of 64 takes a
    // quarter of the way and the next one a third of the rest.
    gain = std::lerp(m_appliedGain, gain, std::min(static_cast<double>(n) / m_wayLeft, 1.0));
    m_wayLeft -= n;
  }
  if (m_attenuateOnly > 0) {
    gain = std::min(gain, 1.0);
    m_attenuateOnly -= n;
  }
  const double limit = kMostOfInputPeak * std::max(input.peak, kSilentPeak) / std::max(output.peak, kSilentPeak);
  // The start is limited as well, since a peak measured in this part could otherwise pass at the
  // former gain. Peaks of 0.5 in the input and 1 in the output allow 0.9 at most.
  const auto start = static_cast<float>(std::min(m_appliedGain, limit));
  m_appliedGain = std::min(gain, limit);
  const auto end = static_cast<float>(m_appliedGain);
  if (m_isEnding && m_output.known > 0) n = std::min(n, m_enough / 4);  // what follows has a gain of 1
  for (int32_t i = 0; i < channelCount; ++i)
    MultiplyByRamp(outputs[i] + first, outputs[i] + first, n, start, (end - start) / static_cast<float>(n));
}

void MAutomaticGainCompensation::Measure(Loudness& loudness, const float* const* channels, int32_t first, int32_t n,
                                         int32_t channelCount) {
  constexpr int32_t kChunk = 256;
  channelCount = std::min(channelCount, kMaxChannels);
  // Rising from below 0, the counter stops at exactly 0, and the next part begins the new averages
  // here. With MeasureInput called first, the input gets here before the output, which alone
  // clears m_isOther, so both swap by the same verdict.
  if (loudness.known == 0) {
    if (m_isOther) std::swap(loudness.overall, loudness.present);  // what was before that doesn't count any more
    loudness.present.power.Reset();
    loudness.present.peak = loudness.overall.peak;  // the input is the same
    loudness.runners = {};
    if (&loudness == &m_output) {
      loudness.present.peak.Reset();
      m_isOther = false;
      if (m_isEnding) m_wayLeft = m_enough / 4;
    }
  }
  loudness.known = std::min(loudness.known + n, loudness.known < 0 ? 0 : m_averaging);
  // In a long block the input's counter runs ahead of the output's, so the input's present average
  // has to grow until the output's is complete too.
  const bool isLearning = m_isOther || m_output.known < m_averaging || loudness.known < m_averaging;
  for (int32_t done = 0; done < n && channelCount > 0; done += kChunk) {
    const int32_t count = std::min(n - done, kChunk);
    float power[kChunk] = {}, signals[2][kChunk], peak = 0;
    float* const pair[] = {signals[0], signals[1]};
    for (int32_t i = 0; i < channelCount; i += 2) {
      const int32_t together = std::min(channelCount - i, 2);
      const float* sources[2];
      for (int32_t k = 0; k < together; ++k) {
        sources[k] = channels[i + k] + first + done;
        if (&loudness == &m_input && m_delay > 0) {
          m_delays[i + k].Process(sources[k], signals[k], count);
          sources[k] = signals[k];
        }
        // Peaks are taken before the weighting, as the limit concerns the samples themselves.
        peak = std::max(peak, FindPeakAbsolute(sources[k], count));
      }
      MFilterChain chain(sources, pair, together, count);
      m_weighting.AddTo(chain, loudness.runners[i].data(), together == 2 ? loudness.runners[i + 1].data() : nullptr);
      chain.Finish();
      for (int32_t k = 0; k < together; ++k) SimdAddProduct32f(signals[k], signals[k], power, count);
    }
    ScaleVectorInPlace(power, count, 1 / static_cast<float>(channelCount));
    loudness.overall.Add(power, peak, count);
    if (isLearning) loudness.present.Add(power, peak, count);
    loudness.recent.AddBlock(power, count);
  }
}
