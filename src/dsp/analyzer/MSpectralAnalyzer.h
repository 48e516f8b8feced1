// Measures spectra: cuts the samples of a source into overlapping blocks, transforms each, and hands the result to what
// the source makes of it.
//
//   analyzer.Setup(parameters);
//   source.Configure(...);
//   analyzer.Feed(source, samples, n);     on the audio thread; it neither waits nor allocates
//   reader.GetSpectrum(source, ...);       an MSpectrumReader, on any other
//
// Set-up and feeding exclude each other; that is the owner's business.
#pragma once

#include <vector>

#include "dsp/analyzer/MSpectralAnalysisSource.h"
#include "dsp/filters/MFilterCascade.h"
#include "dsp/spectrum/MRealFFT.h"
#include "dsp/spectrum/MSignalWindow.h"

class MSpectralAnalyzer {
 public:
  struct Parameters {
    bool operator==(const Parameters&) const = default;

    double sampleRate = 44100;
    int32_t fftSize = 4096;
    MSignalWindowType windowType = MSignalWindowType::Hann;
    double timeResolution = 0;  // 0 looks at whole blocks, 1 at the first 20 ms of each
    // Lowers all but the peaks, by up to 120 dB at 1. Peaks below the threshold don't count, in dB below the highest.
    double peakDetection = 0;
    double peakDetectionThreshold = -40;
  };
  void Setup(const Parameters& parameters);
  // Whether Setup takes no time: else it makes large tables.
  bool HasTablesFor(const Parameters& parameters) const;
  // At which the sources are analysed. High rates are divided by a power of two.
  double GetAnalysisRate() const { return GetAnalysisRate(m_sampleRate); }
  static double GetAnalysisRate(double sampleRate) { return sampleRate / GetDecimationFactor(sampleRate); }
  int32_t GetBlockLength() const { return m_fft.GetSize() * m_decimationFactor; }

  // Null feeds silence. A source that isn't configured for the FFT size in use is left as it is.
  void Feed(MSpectralAnalysisSource& source, const float* samples, int32_t n);

 private:
  using Source = MSpectralAnalysisSource;
  static constexpr int32_t kChunk = 512;

  static int32_t GetDecimationFactor(double sampleRate);
  static int32_t GetWindowLength(const Parameters& parameters);
  void Append(Source& source, int32_t level, const float* samples, int32_t n);
  void AnalyzeBlock(Source& source, int32_t level);
  void FeedNextLevel(Source& source, int32_t level);
  void ComputeSpectrum(const float* block);
  void EmphasizePeaks();

  double m_sampleRate = 0;
  double m_peakDetection = 0;
  double m_peakDetectionThreshold = 0;
  int32_t m_decimationFactor = 1;
  MFilterCascade m_decimation;
  MFilterCascade m_halving;
  MRealFFT m_fft;
  MSignalWindow m_window;
  std::vector<float> m_block;     // transformed in place
  std::vector<float> m_spectrum;  // the logarithms of its magnitudes
};
