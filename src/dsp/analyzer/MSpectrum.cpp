/*
 * Defines the logarithmic frequency axis of the spectra and the arithmetic on whole ones: tilting,
 * normalizing, going to decibels and back, storing and loading. Functions that change a spectrum
 * do so in place, and no state is kept but the frequency table, made at the first call. Loading
 * repairs single bad values and refuses data of the wrong size.
 */
#include "dsp/analyzer/MSpectrum.h"

#include <cmath>

#include "dsp/simd/vectors.h"
#include "io/xml/MXMLExchange.h"
#include "vector/simd.h"

namespace {

constexpr float kDecibelsPerNeper = 8.68588963806504f;  // 20 / ln 10

}  // namespace

const MSpectrum& GetSpectrumFrequencies() {
  static const MSpectrum frequencies = [] {
    MSpectrum result;
    for (int32_t i = 0; i < kSpectrumPoints; ++i)
      result[i] = static_cast<float>(std::pow(10, std::log10(20) + (i + 0.5) * 3 / kSpectrumPoints));
    return result;
  }();
  return frequencies;
}

void ApplySlope(MSpectrum& spectrum, double slope) {
  // Three decades are 9.966 octaves, divided among 1024 points. A slope of 3 thus adds 0.029 dB
  // from one point to the next, about 30 dB over the whole axis.
  constexpr double kOctavesPerPoint = 0.0097322265625;
  if (std::fabs(slope) >= 0.0001) ApplyGeometricRamp(spectrum.data(), std::pow(10, slope * kOctavesPerPoint / 20));
}

void NormalizeCurve1024(MSpectrum& spectrum) {
  float highest = 0;
  SimdMax32f(spectrum.data(), kSpectrumPoints, &highest);
  if (std::fabs(highest) >= 1e-20f) ScaleVectorInPlace(spectrum.data(), kSpectrumPoints, 1 / highest);
}

void ToDecibels(MSpectrum& spectrum) {
  SimdLn32f(spectrum.data(), spectrum.data(), kSpectrumPoints);
  ScaleVectorInPlace(spectrum.data(), kSpectrumPoints, kDecibelsPerNeper);
  // Comes last, as the logarithm of 0 has no finite value. -200 dB is a magnitude of 1e-10, so
  // that is what FromDecibels makes of silence, not 0.
  SimdThresholdBelowInPlace32f(spectrum.data(), kSpectrumPoints, -200);
}

void FromDecibels(MSpectrum& spectrum) {
  ScaleVectorInPlace(spectrum.data(), kSpectrumPoints, 1 / kDecibelsPerNeper);
  SimdExp32f(spectrum.data(), spectrum.data(), kSpectrumPoints);
}

void ExchangeFloatArray1024(MSpectrum& spectrum, const MXMLExchange& exchange) {
  if (exchange.storing) {
    exchange.item->SetBinaryValue(spectrum.data(), sizeof spectrum, false);
  } else if (!LoadSpectrum(*exchange.item, spectrum)) {
    spectrum.fill(0);
  }
}

bool LoadSpectrum(const MXMLItem& item, MSpectrum& spectrum) {
  MSpectrum loaded;
  if (item.GetBinaryValue(loaded.data(), sizeof loaded, false) != sizeof loaded) return false;
  // Whoever wrote it: what can be no magnitude is as loud as what stands before it. No sound, drawn ones included,
  // comes near the limit.
  constexpr float kLoudest = 1e6f;
  float before = 0;
  for (float& value : loaded) {
    // Written so that NaN fails the test, too: 0.5, NaN, -1, 0.2 becomes 0.5, 0.5, 0.5, 0.2. A bad
    // first value becomes 0.
    if (!(value >= 0 && value <= kLoudest)) value = before;
    before = value;
  }
  if (FindPeakAbsolute(loaded.data(), kSpectrumPoints) == 0) return false;
  spectrum = loaded;
  return true;
}
