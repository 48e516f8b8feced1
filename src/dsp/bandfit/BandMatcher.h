// Finds the equalizer bands that come closest to a curve.
//
// It takes one band after the other: the one whose response, at its best place and with its best gain, leaves the least
// of the curve. The next band is for what is left. The responses of all kinds of bands are kept, so the first search at
// a sample rate takes longer.
#pragma once

#include <vector>

#include "dsp/analyzer/MSpectrum.h"
#include "dsp/filters/Cascade.h"
#include "dsp/spectrum/MRealFFT.h"
#include "values/Enumerations.h"

// How the drawn equalizer curve becomes filters.
enum class ZeltAlgorithm : int32_t { Default, Optimized };
MEMBER_NAMES(ZeltAlgorithm, "Default", "Optimized");

class BandMatcher {
 public:
  static constexpr int32_t kOrder = 1;  // of all bands whose type has one
  struct FittedBand {
    MBandType type;
    double frequency;
    double gain;  // dB
    double q;
  };
  struct Parameters {
    double sampleRate;
    int32_t maxBands;
    bool allowPassNotch;  // also types without a gain
    ZeltAlgorithm algorithm;
    double maxQ = 20;
  };

  // The curve is in dB. Throws when it can't be searched.
  std::vector<FittedBand> Fit(MSpectrum curve, const Parameters& parameters);

 private:
  static constexpr int32_t kCentre = kSpectrumPoints / 2;  // where the bands are designed
  static constexpr int32_t kSize = 2 * kSpectrumPoints;
  using Block = std::array<float, kSize>;

  struct BandCandidate {
    MBandType type;
    double q;
    bool hasGain;
    int32_t margin;  // how far its centre may go up; near half the sample rate the shape would change
    // In dB, with its value at either end for another half of the spectrum. So the response with its centre at point c
    // begins at kSpectrumPoints - c.
    Block response;
    Block spectrum;  // of the response; how exactly depends on the algorithm
  };

  struct Match {
    double error;  // the squares of what is left
    double gain;   // as a part of the candidate's
    int32_t centre;
    const BandCandidate* candidate;
  };

  void PrepareBank(double sampleRate);
  void PrepareSpectra(ZeltAlgorithm algorithm);
  MSpectrum ComputeResponse(MBandType type, double gain, double frequency, double q) const;

  // Each takes the candidate's place into account when it is better than the best so far.
  void FitShiftedResponse(const BandCandidate& candidate, const MSpectrum& curve, Match& best);
  void FitShiftedResponseByCorrelation(const BandCandidate& candidate, const MSpectrum& curve, Match& best);
  void Try(const BandCandidate& candidate, const MSpectrum& curve, int32_t start, Match& best) const;
  void TransformCurve(const MSpectrum& curve);

  double m_sampleRate = 0;
  std::array<std::array<double, 4>, kSpectrumPoints> m_delays;  // real and imaginary part of z^-1 and of z^-2
  std::vector<BandCandidate> m_candidates;
  ZeltAlgorithm m_algorithm = {};
  bool m_areSpectraValid = false;
  MRealFFT m_fft;

  double m_curveEnergy = 0;
  Block m_curveSpectrum;
};
