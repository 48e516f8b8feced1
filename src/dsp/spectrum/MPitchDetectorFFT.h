// Finds the pitch of a signal: the lowest of the strong harmonics in its spectrum, refined by how far the phase of that
// harmonic moves from one frame to the next. It belongs to one thread.
#pragma once

#include <array>

#include "dsp/spectrum/MAudioFFTReader.h"

class MPitchDetectorFFT : public MAudioFFTReader {
 public:
  struct Settings {
    double overlap = 0.5;       // of the frames; more overlap hears changes sooner and costs more
    double levelThreshold = 0;  // an amplitude, below which nothing is detected
    double minFrequency = 50;
    double maxFrequency = 2000;
    double confirmTime = 0;  // seconds that a new pitch must last
    double smoothing = 1;    // how fast the pitch may glide; 1 lets it jump

    bool operator==(const Settings&) const = default;
  };

  MPitchDetectorFFT();

  // Both may be called at any time. A new overlap begins the detection anew. So does a rate, also the same one, and
  // with new samples.
  void SetSampleRate(double sampleRate);
  void SetSettings(const Settings& settings);

  // In Hz; 0 before anything was found. It stays until another pitch is found.
  double GetPitch() const { return m_pitch; }

 private:
  static constexpr int32_t kFrameSize = 4096;
  static constexpr int32_t kBinCount = kFrameSize / 2;

  void StartDetection();
  void AnalyseFrame(const float* spectrum) override;
  void MeasureFrequencies(const float* spectrum);
  int32_t FindPeakBin();
  void IsolatePeaks();
  int32_t FindLargest(int32_t begin, int32_t end) const;
  void Confirm(double frequency);
  void SetPitch(double frequency);

  Settings m_settings;
  double m_sampleRate = 0;
  int32_t m_lowBin = 0, m_highBin = 0;  // where pitches are sought

  double m_pitch = 0;
  double m_candidate = 0;  // not confirmed yet
  int32_t m_confirmFrames = 0;
  int32_t m_confirmCount = 0;
  double m_glideLimit = 0;  // of the pitch's logarithm, from one report to the next; 0 for none

  std::array<float, kBinCount> m_magnitudes;
  std::array<float, kBinCount> m_peaks;  // what the search makes of the magnitudes
  std::array<float, kBinCount> m_phases;
  std::array<double, kBinCount> m_previousPhases;
  std::array<double, kBinCount> m_frequencies;
};
