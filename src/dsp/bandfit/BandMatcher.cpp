/*
 * Approximates a curve in decibels by a number of equalizer bands, one after the other. A bank
 * holds the response of each band type and q at one design frequency; as the axis is logarithmic,
 * moving such a response along it stands for another frequency. Each round transforms what is left
 * of the curve, tries the candidates at shifted places, takes the one with the least squared error
 * and subtracts its real response. The bank has to be ready before its spectra, and both before
 * the curve is transformed, whose energy and spectrum the search shares.
 */
#include "dsp/bandfit/BandMatcher.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/MException.h"
#include "dsp/simd/vectors.h"
#include "values/units.h"

namespace {

// Fitted gains are factors of this from -1 to 1, so a band reaches from -24 to 24 dB.
constexpr double kDesignGain = -24;                    // dB
constexpr double kDesignFrequency = 632.455532033676;  // in the middle of the spectrum

// The first highest or lowest value, whichever is further from 0.
int32_t IndexOfLargestMagnitude(const float* values, int32_t n) {
  float lowest, highest;
  int lowestIndex = 0, highestIndex = 0;
  SimdMinIndex32f(values, n, &lowest, &lowestIndex);
  SimdMaxIndex32f(values, n, &highest, &highestIndex);
  return std::fabs(highest) >= std::fabs(lowest) ? highestIndex : lowestIndex;
}

}  // namespace

// The curve is a copy because it is used up: after each round it holds what the bands so far don't
// explain. There is no early end, so maxBands bands come out, or none if that is 0 or less.
std::vector<BandMatcher::FittedBand> BandMatcher::Fit(MSpectrum curve, const Parameters& parameters) {
  PrepareBank(parameters.sampleRate);
  PrepareSpectra(parameters.algorithm);
  std::vector<FittedBand> bands;
  while (static_cast<int32_t>(bands.size()) < parameters.maxBands) {
    TransformCurve(curve);
    Match best = {3.4e38, 0, 0, nullptr};
    for (const BandCandidate& candidate : m_candidates) {
      if (candidate.q > parameters.maxQ || (!candidate.hasGain && !parameters.allowPassNotch)) continue;
      if (m_algorithm == ZeltAlgorithm::Optimized) {
        FitShiftedResponseByCorrelation(candidate, curve, best);
      } else {
        FitShiftedResponse(candidate, curve, best);
      }
    }
    // Happens when no candidate is allowed, or when the errors are NaN, which never compare as
    // lower.
    if (!best.candidate) throw MException("", "Invalid source data. Please perform analyzation.", MExceptionGeneral);

    // A response moved up as far as possible has its centre at 1024, one beyond the last point.
    const double frequency = GetSpectrumFrequencies()[std::clamp(best.centre, 0, kSpectrumPoints - 1)];
    const double gain = best.candidate->hasGain ? best.gain * kDesignGain : 0;
    bands.push_back({best.candidate->type, frequency, gain, best.candidate->q});
    // Computed anew for the final gain and frequency instead of taking the moved and scaled one,
    // which is only an approximation of what the filter does.
    const MSpectrum response = ComputeResponse(best.candidate->type, gain, frequency, best.candidate->q);
    SimdSubInPlace32f(response.data(), curve.data(), kSpectrumPoints);
  }
  return bands;
}

// --- The bank

void BandMatcher::PrepareBank(double sampleRate) {
  if (sampleRate == m_sampleRate) return;
  m_sampleRate = sampleRate;
  for (int32_t i = 0; i < kSpectrumPoints; ++i) {
    // Beyond half the sample rate the responses go on as they end.
    const double w = std::min(2 * GetSpectrumFrequencies()[i] / sampleRate, 1.0) * std::numbers::pi;
    // One and two samples of delay as complex numbers, at each frequency of the axis. At a quarter
    // of the sample rate they are -i and -1. ComputeResponse reads them, so they must be there
    // before the first candidate is added.
    m_delays[i] = {std::cos(w), -std::sin(w), std::cos(2 * w), -std::sin(2 * w)};
  }

  m_candidates.clear();
  // The new candidates have no transforms yet; without this PrepareSpectra could return early.
  m_areSpectraValid = false;
  const auto add = [&](MBandType type, bool hasGain, double q) {
    BandCandidate& candidate = m_candidates.emplace_back();
    candidate.type = type;
    candidate.q = q;
    candidate.hasGain = hasGain;
    const double highest = std::log10(std::min((q - 0.1) * 8000 + 1000, 0.49 * sampleRate) / kDesignFrequency);
    // How many points the response may move up. The upper half of the axis has 1.5 decades: at
    // 44100 Hz a q of 0.1 ends at 1000 Hz, 0.199 decades above the design frequency, which is 13 %
    // of kCentre; a q of 1 gets to 8200 Hz, or 74 %.
    candidate.margin =
        sampleRate >= 50000 ? kCentre : std::clamp(static_cast<int32_t>(highest / 1.5 * kCentre), 0, kCentre);
    const MSpectrum response = ComputeResponse(type, kDesignGain, kDesignFrequency, q);
    const auto middle = candidate.response.begin() + kCentre;
    // Both ends go on with their last value, so that a moved shelf stays at its height instead of
    // dropping to 0.
    std::fill(candidate.response.begin(), middle, response.front());
    std::fill(std::copy(response.begin(), response.end(), middle), candidate.response.end(), response.back());
  };
  // Of equally good bands the first one is taken.
  for (size_t i = 0; i < IdentifiersOf(MBandType{}).size(); ++i) {
    const auto type = static_cast<MBandType>(i);
    const MFilterTypeInfo& info = GetFilterTypeInfo(BandTypeToFilterType(type));
    if (info.hasQ) {
      // Steps of 10 %: 0.1, 0.11, 0.121 and so on, as long as they are below the type's limit.
      for (double q = 0.1; q < info.maxQ; q *= 1.1) add(type, info.hasGain, q);
    } else {
      add(type, info.hasGain, std::numbers::sqrt2 / 2);
    }
  }
}

MSpectrum BandMatcher::ComputeResponse(MBandType type, double gain, double frequency, double q) const {
  OmbrellProcessorFilters::Cascade filters;
  filters.Design({BandTypeToFilterType(type), gain, frequency, m_sampleRate, q, QToNormalized(q), kOrder});
  std::array<double, kSpectrumPoints> power;
  power.fill(1);
  for (int32_t i = 0; i < filters.Count(); ++i) {
    const MAudioFilters::Filter f = filters[i];
    for (int32_t k = 0; k < kSpectrumPoints; ++k) {
      const auto& [re1, im1, re2, im2] = m_delays[k];
      const double aboveRe = f.b0 + f.b1 * re1 + f.b2 * re2, aboveIm = f.b1 * im1 + f.b2 * im2;
      // The feedback coefficients are those added to the output, hence the minus signs. The
      // imaginary part has its sign turned, which the square makes irrelevant.
      const double belowRe = 1 - f.c1 * re1 - f.c2 * re2, belowIm = f.c1 * im1 + f.c2 * im2;
      power[k] *= (aboveRe * aboveRe + aboveIm * aboveIm) / (belowRe * belowRe + belowIm * belowIm);
    }
  }
  MSpectrum response;
  // 10 instead of 20, as these are squared magnitudes.
  for (int32_t k = 0; k < kSpectrumPoints; ++k) response[k] = static_cast<float>(10 * std::log10(power[k]));
  return response;
}

void BandMatcher::PrepareSpectra(ZeltAlgorithm algorithm) {
  // The two algorithms lay out and scale the block differently, so a change of algorithm needs new
  // transforms even when the bank has stayed.
  if (m_areSpectraValid && algorithm == m_algorithm) return;
  m_algorithm = algorithm;
  m_areSpectraValid = true;
  m_fft.SetSize(kSize);
  for (BandCandidate& candidate : m_candidates) {
    Block& spectrum = candidate.spectrum;
    if (algorithm == ZeltAlgorithm::Optimized) {
      const float* const response = candidate.response.data() + kCentre;
      const float sum = SumOfMagnitudes(response, kSpectrumPoints);
      // A response of zeros stays so, instead of being divided by 0.
      ScaleVector(spectrum.data(), response, kSpectrumPoints, sum > 0 ? 1 / sum : 0);
      std::fill(spectrum.begin() + kSpectrumPoints, spectrum.end(), 0.0f);
    } else {
      spectrum = candidate.response;
    }
    m_fft.Forward(spectrum.data());
  }
}

// --- The search

void BandMatcher::TransformCurve(const MSpectrum& curve) {
  m_curveEnergy = 0;
  for (const double value : curve) m_curveEnergy += value * value;
  m_curveSpectrum.fill(0);
  const bool isOptimized = m_algorithm == ZeltAlgorithm::Optimized;
  std::copy(curve.begin(), curve.end(), m_curveSpectrum.begin() + (isOptimized ? kCentre : 0));
  m_fft.Forward(m_curveSpectrum.data());
  // The conjugate makes a correlation of the product.
  if (!isOptimized)
    for (int32_t i = 3; i < kSize; i += 2) m_curveSpectrum[i] = -m_curveSpectrum[i];
}

// Tries the candidate everywhere. A transform tells at once how well it fits at each place, nearly: the best ones are
// worked out exactly.
void BandMatcher::FitShiftedResponse(const BandCandidate& candidate, const MSpectrum& curve, Match& best) {
  Block products = candidate.spectrum;
  MultiplySpectra(products.data(), m_curveSpectrum.data(), kSize);
  m_fft.Inverse(products.data());

  const float* const response = candidate.response.data();
  const int32_t first = kCentre - candidate.margin;
  const auto square = [&](int32_t i) { return static_cast<double>(response[i]) * response[i]; };
  double energy = 0;
  for (int32_t i = 0; i < kSpectrumPoints; ++i) energy += square(first + i);
  // Starting from the best error so far spares a candidate the exact work if it can't come near
  // it.
  double lowest = best.error, highestEnergy = 0;
  std::array<double, kSpectrumPoints> errors;
  for (int32_t start = first; start < kSpectrumPoints; ++start) {
    const double gain = candidate.hasGain ? std::clamp(products[start] / energy, -1.0, 1.0) : 1;
    // The sum of (curve - gain * response)², multiplied out; the best gain is product / energy.
    // With a curve energy of 100, a product of 40 and an energy of 50, the gain is 0.8 and the
    // error 100 + 0.8 * (40 - 80) = 68.
    errors[start] = m_curveEnergy + gain * (gain * energy - 2 * products[start]);
    lowest = std::min(lowest, errors[start]);
    highestEnergy = std::max(highestEnergy, energy);
    // The window moves on by one point: one value enters, one leaves. This saves adding up 1024
    // squares at each place.
    energy += square(start + kSpectrumPoints) - square(start);
  }
  // Makes up for the rounding of the transform. It grows with the energies, as the rounding does;
  // a response without gain can't be scaled down, so its own energy counts as well.
  const double tolerance = 1e-5 * (m_curveEnergy + (candidate.hasGain ? 0 : highestEnergy));
  for (int32_t start = first; start < kSpectrumPoints; ++start)
    if (errors[start] <= lowest + tolerance) Try(candidate, curve, start, best);
}

// Tries the candidate at one place only, where the curve and its response agree most.
void BandMatcher::FitShiftedResponseByCorrelation(const BandCandidate& candidate, const MSpectrum& curve, Match& best) {
  Block products = candidate.spectrum;
  MultiplySpectra(products.data(), m_curveSpectrum.data(), kSize);
  m_fft.Inverse(products.data());
  const int32_t place = IndexOfLargestMagnitude(products.data(), kSize) - kSpectrumPoints;
  // A larger start shows the response further down the axis, so the place is subtracted. The upper
  // limit keeps the candidate within its margin.
  Try(candidate, curve, kSpectrumPoints - std::clamp(place, 0, candidate.margin + kCentre - 1), best);
}

void BandMatcher::Try(const BandCandidate& candidate, const MSpectrum& curve, int32_t start, Match& best) const {
  const float* const response = candidate.response.data() + start;
  double energy = 0, product = 0;
  for (int32_t i = 0; i < kSpectrumPoints; ++i) {
    const double value = response[i];
    energy += value * value;
    product += value * curve[i];
  }
  const double gain = candidate.hasGain ? std::clamp(product / energy, -1.0, 1.0) : 1;
  const double error = m_curveEnergy + gain * (gain * energy - 2 * product);
  // Strictly lower, so that the earlier of equal candidates stays.
  if (error < best.error) best = {error, gain, kSpectrumPoints - start, &candidate};
}
