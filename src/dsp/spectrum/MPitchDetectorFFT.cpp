/*
 * Finds the pitch of a stream from its spectra. For each full frame the base class calls
 * AnalyseFrame(), which measures frequencies in the bins from 50 to 2000 Hz, picks the bin of the
 * fundamental and passes its frequency through Confirm() to SetPitch(). Phases, candidate and
 * pitch live on from frame to frame until StartDetection() clears them. While the sample rate is
 * 0, frames are ignored.
 */
#include "dsp/spectrum/MPitchDetectorFFT.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/rounding.h"

MPitchDetectorFFT::MPitchDetectorFFT() : MAudioFFTReader(kFrameSize) {
  SetOverlap(m_settings.overlap);
  SetSampleRate(0);
}

void MPitchDetectorFFT::SetSampleRate(double sampleRate) {
  m_sampleRate = sampleRate;
  ForgetSamples();
  StartDetection();
}

void MPitchDetectorFFT::StartDetection() {
  const auto bin = [&](double frequency) {
    return m_sampleRate > 0 ? static_cast<int32_t>(std::min(kFrameSize * frequency / m_sampleRate, kBinCount - 1.0))
                            : 0;
  };
  m_lowBin = bin(50);
  m_highBin = bin(2000);
  m_previousPhases = {};
  m_frequencies = {};
  m_pitch = m_candidate = 0;
  m_confirmCount = 0;
  SetSettings(m_settings);
}

void MPitchDetectorFFT::SetSettings(const Settings& settings) {
  const bool isNewOverlap = settings.overlap != m_settings.overlap;
  m_settings = settings;
  if (isNewOverlap) {
    SetOverlap(settings.overlap);
    // StartDetection() calls this function again, now with the overlap already stored, and that
    // call derives the values below.
    return StartDetection();
  }
  m_confirmFrames = static_cast<int32_t>(RoundHalfUp(m_sampleRate / GetHop() * settings.confirmTime));
  m_glideLimit = 0;
  // The limit is in powers of ten for each new pitch; confirmed ones come only every
  // m_confirmFrames frames, hence that factor. A smoothing of 0.5 allows 20 * 0.0625 + 0.01 = 1.26
  // a second, a smaller one less, and from 1 on there is no limit.
  if (settings.smoothing < 1 && m_sampleRate > 0)
    m_glideLimit =
        GetHop() / m_sampleRate * (20 * std::pow(settings.smoothing, 4) + 0.01) * std::max(m_confirmFrames, 1);
}

void MPitchDetectorFFT::AnalyseFrame(const float* spectrum) {
  if (m_highBin == 0) return;
  // Comes before the level check, because the next frame needs these phases even when this one is
  // too quiet.
  MeasureFrequencies(spectrum);
  float largest = 0;
  SimdMax32f(m_magnitudes.data(), kBinCount, &largest);
  if (largest < std::max(m_settings.levelThreshold * kBinCount, 1.0)) return;
  const int32_t bin = FindPeakBin();
  if (bin < 1) return;
  const double frequency = m_frequencies[bin];
  if (frequency >= m_settings.minFrequency && frequency <= m_settings.maxFrequency) Confirm(frequency);
}

void MPitchDetectorFFT::MeasureFrequencies(const float* spectrum) {
  constexpr double kTurn = 2 * std::numbers::pi;
  SimdPhase32fc(spectrum + 2 * m_lowBin, m_phases.data() + m_lowBin, m_highBin - m_lowBin);
  SimdMagnitude32fc(spectrum, m_magnitudes.data(), kBinCount);
  // A tone in the middle of a bin advances by so many turns from frame to frame; the difference tells how far off it
  // is.
  const double turns = static_cast<double>(GetHop()) / kFrameSize;
  for (int32_t k = m_lowBin; k < m_highBin; ++k) {
    const double phase = m_phases[k];
    const double moved = (phase - m_previousPhases[k]) / kTurn - k * turns;
    // With a hop of a quarter frame, bin 10 should advance by 2.5 turns. A phase difference of 0.6
    // turns makes moved -1.9 and off 0.1, which puts the tone at bin 10.4.
    const double off = moved - std::nearbyint(moved);
    m_previousPhases[k] = phase;
    m_frequencies[k] = (k + off / turns) * m_sampleRate / kFrameSize;
  }
}

int32_t MPitchDetectorFFT::FindPeakBin() {
  IsolatePeaks();
  int32_t lowest = FindLargest(m_lowBin, m_highBin);
  const float least = 0.01f * m_peaks[lowest];
  if (lowest - 1 > m_lowBin && m_peaks[FindLargest(m_lowBin, lowest - 1)] >= least) {
    // A weaker tone lies below the strongest one. The fundamental is the one whose harmonics are there too.
    m_peaks = m_magnitudes;
    for (int32_t k = lowest - 1; k >= m_lowBin; --k) {
      if (m_peaks[k] >= least) {
        lowest = k;
      } else {
        m_peaks[k] = 0;
      }
    }
    // A tone scores by its harmonics at two, three and four times its bin; where the fourth lies
    // beyond the spectrum, the score is 0.
    for (int32_t k = lowest; k < m_highBin; ++k)
      m_peaks[k] = 4 * k < kBinCount ? m_peaks[k] * m_magnitudes[2 * k] * m_magnitudes[3 * k] * m_magnitudes[4 * k] : 0;
  }
  const int32_t found = FindLargest(lowest, m_highBin);
  if (found < 2 * m_lowBin) return found;
  // Rather the octave below, when there is something too.
  const int32_t half = found / 2;
  // Halving may land beside the peak, so the neighbours are tried too: 41 gives 20, 21 and 19.
  for (const int32_t k : {half, half + 1, half - 1})
    if (k >= 0 && m_peaks[k] >= 0.1f * m_peaks[found]) return k;
  return found;
}

// Leaves of the magnitudes only the tops of their peaks, as far up as pitches are sought.
void MPitchDetectorFFT::IsolatePeaks() {
  m_peaks = m_magnitudes;
  float lowest = 0;
  SimdMin32f(m_magnitudes.data(), kBinCount, &lowest);
  // The last peak may lie beyond and reach down.
  for (int32_t k = 1, last = 0; k < kBinCount - 1 && last < m_highBin;) {
    const bool isPeak = m_magnitudes[k] >= m_magnitudes[k - 1] && m_magnitudes[k] > m_magnitudes[k + 1];
    if (!isPeak) {
      ++k;
      continue;
    }
    last = k;
    // Both slopes are flattened: 1 3 5 2 4 turns into 1 1 5 1, and the walk goes on at the 4.
    for (int32_t left = k - 1; left >= 0 && m_magnitudes[left] < m_magnitudes[left + 1]; --left) m_peaks[left] = lowest;
    for (++k; k < kBinCount && m_magnitudes[k] < m_magnitudes[k - 1]; ++k) m_peaks[k] = lowest;
  }
}

int32_t MPitchDetectorFFT::FindLargest(int32_t begin, int32_t end) const {
  return static_cast<int32_t>(std::max_element(m_peaks.begin() + begin, m_peaks.begin() + end) - m_peaks.begin());
}

// With m_confirmFrames = 3 a new tone takes four frames: the first sets the count to 3, the next
// three bring it down to 0, and the pitch is set. A frequency too far from the one before it
// starts the count again.
void MPitchDetectorFFT::Confirm(double frequency) {
  if (m_confirmFrames <= 0) return SetPitch(frequency);
  const bool isTheSame = frequency >= 0.8 * m_candidate && frequency <= 1.25 * m_candidate;
  m_candidate = frequency;
  if (isTheSame && --m_confirmCount > 0) return;
  m_confirmCount = m_confirmFrames;
  if (isTheSame) SetPitch(frequency);
}

void MPitchDetectorFFT::SetPitch(double frequency) {
  // The first pitch is taken as it is, since limits around 0 would hold it at 0. A glide limit of
  // 0.01 lets 440 rise to about 450 at once.
  if (m_glideLimit > 0 && m_pitch >= 1) {
    const double ratio = std::pow(10, m_glideLimit);
    frequency = std::clamp(frequency, m_pitch / ratio, m_pitch * ratio);
  }
  m_pitch = frequency;
}
