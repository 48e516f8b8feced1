/*
 * Measures how loud the audio is and maps that to a fraction between two levels. Process has
 * MeasureLevel filter the input, run the detector over its power and answer one level, which
 * ToFraction scales according to the mode; the direct mode takes the extremes of the samples
 * instead. The parameters can change at any time, so MeasureLevel compares them with the settings
 * in use and takes over what differs. Advanced settings need ApplySettings, and InitProcessing has
 * to run first to give the detector and filters their sample rate.
 */
#include "modulation/modulators/MLFOFollower.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "dsp/simd/vectors.h"
#include "modulation/settings.h"
#include "values/ExchangeEnum.h"
#include "values/textcallbacks.h"
#include "vector/simd.h"

namespace {

constexpr double kLogMinFrequency = 1.3010299956639813;  // 20 Hz
constexpr double kLogMaxFrequency = 4.301029995663981;   // 20 kHz
constexpr double kLongestRMS = 0.1;                      // the editor offers more than the host

using F = MLFOFollower;
constexpr auto kSquared = MPluginParameter::Squared;
// The RMS length has no key here, because Store handles it separately and with a wider range.
constexpr MSetting<F> kSettings[] = {
    {&F::attack, "Attack", "Attack", 0, 1, 0.01, TextCallbackTimeMS, "", kSquared},
    {&F::release, "Release", "Release", 0, 1, 0.1, TextCallbackTimeMS, "", kSquared},
    {&F::hold, "Hold", "Hold", 0, 1, 0, TextCallbackTimeMS, "", kSquared},
    {&F::rmsLength, "RMS length", nullptr, 0, 0.01, 0, TextCallbackTimeMS, "", kSquared},
    {&F::levelMin, "Level min", "LevelMin", -120, 0, -50, nullptr, "{+0.2} dB"},
    {&F::levelMax, "Level max", "LevelMax", -120, 0, 0, nullptr, "{+0.2} dB"},
    {&F::threshold, "Threshold", "Threshold", 0, 1, 0.025, TextCallbackVolume},
    {&F::bandPassMin, "Bandpass min", "BandPassMin", kLogMinFrequency, kLogMaxFrequency, kLogMinFrequency,
     TextCallbackFrequencyLog},
    {&F::bandPassMax, "Bandpass max", "BandPassMax", kLogMinFrequency, kLogMaxFrequency, kLogMaxFrequency,
     TextCallbackFrequencyLog},
    {&F::bandPassQ, "Bandpass Q", "BandPassQ", 0.05, 10, 0.7071067811865476, nullptr, "{0.2}",
     MPluginParameter::FourthPower},
};

// For amplitudes: -20 dB gives 0.1, and -50 dB about 0.00316.
double FromDecibels(double decibels) { return std::pow(10, decibels / 20); }

}  // namespace

MLFOFollower::MLFOFollower() { DefineSettings(*this, kSettings, "Follower"); }

void MLFOFollower::ResetAdvanced() {
  // The sample rate is carried over, since it comes from InitProcessing and is no setting to be
  // reset.
  detector = {.sampleRate = detector.sampleRate};
  follower.ResetCurves();
  sideChain.settings = {};
}

void MLFOFollower::Store(const MXMLExchange& exchange) {
  projection.Store(exchange);
  StoreSettings(exchange, *this, kSettings);
  exchange.ExchangeUnlessDefault("RMSLength", rmsLength.continuous.value, 0.01);
  exchange.ExchangeUnlessDefault("Maximize", maximize);
  if (!exchange.storing) {
    // A load may exceed the table's upper end of 0.01: 0.05 stays as it is, and 0.5 becomes 0.1.
    rmsLength.continuous.value = std::clamp(rmsLength.GetValue(), 0.0, kLongestRMS);
    mode = {};
  }
  ExchangeEnum(exchange, "FollowerMode", mode);

  // Has to be asked before GetOrAddSubItem, which would add the part and hide that it was missing.
  if (!exchange.storing && !exchange.item->HasSubItem("Advanced")) {
    ResetAdvanced();
    return;
  }
  MXMLItem* advanced = exchange.item->GetOrAddSubItem("Advanced");
  // Storing works on this copy and leaves the detector alone. The times are taken from the
  // parameters, because those in the detector lag behind until the next measurement.
  MDynamicsProcessorFollower::Settings settings = detector;
  TakeTimes(settings);
  settings.Store({exchange.storing, advanced});
  if (!exchange.storing) detector = settings;
  follower.attackCurve.Store({exchange.storing, advanced->GetOrAddSubItem("CustomAttackShape")});
  follower.releaseCurve.Store({exchange.storing, advanced->GetOrAddSubItem("CustomReleaseShape")});
  sideChain.Exchange({exchange.storing, advanced});
  if (!exchange.storing) sideChain.equalizer.UpdateFilters();
}

void MLFOFollower::InitProcessing(double sampleRate) {
  detector.sampleRate = sampleRate;
  MDynamicsProcessorFollower::ResetChannel(m_state);
  m_state.average.SetLength(kLongestRMS * sampleRate);  // shorter ones need no other memory
  sideChain.SetSampleRate(sampleRate);
  m_sideChainStates = {};
  ApplySettings();
}

void MLFOFollower::ApplySettings() {
  TakeTimes(detector);
  follower.Setup(detector);
  follower.InitChannel(m_state);
  // Set on each call, because ResetAdvanced and a load replace these settings. It has to precede
  // the design of the filter.
  sideChain.settings.bandPassEnabled = true;
  sideChain.DesignBandPass();
}

bool MLFOFollower::TakeTimes(MDynamicsProcessorFollower::Settings& settings) const {
  bool isChanged = false;
  // Copies each time even after a difference was found, so the four are up to date whatever the
  // answer is.
  const auto take = [&](double& time, const MPluginParameter& setting) {
    isChanged |= time != setting.continuous.value;
    time = setting.continuous.value;
  };
  take(settings.attack, attack);
  take(settings.release, release);
  take(settings.rmsLength, rmsLength);
  take(settings.peakHold, hold);
  return isChanged;
}

double MLFOFollower::Process(const MLFOInput& input) { return ToFraction(MeasureLevel(input)); }

void MLFOFollower::UpdateBandPass() {
  MFollowerSideChain::Settings& settings = sideChain.settings;
  // From log10 to Hz: 3 becomes 1000. The comparison is with the filter's own settings, so a range
  // that ResetAdvanced has replaced is noticed here too, and the filter is designed anew only when
  // something differs.
  const double low = std::pow(10, bandPassMin.continuous.value), high = std::pow(10, bandPassMax.continuous.value);
  const double q = bandPassQ.continuous.value;
  if (low == settings.minimum && high == settings.maximum && q == settings.lowPassQ && q == settings.highPassQ) return;
  settings.minimum = low;
  settings.maximum = high;
  settings.lowPassQ = settings.highPassQ = q;
  sideChain.DesignBandPass();
}

double MLFOFollower::MeasureLevel(const MLFOInput& input) {
  // Input that IsSound refuses counts as level 0 and doesn't touch the states of the filters and
  // the detector.
  if (input.length == 0 || !input.IsSound()) return 0;
  UpdateBandPass();
  // The old window is noted before TakeTimes overwrites it. Only another RMS length starts the
  // channel anew; a new attack, release or hold leaves the running level alone.
  if (const double window = detector.rmsLength; TakeTimes(detector)) {
    follower.SetupTimes(detector);
    if (detector.rmsLength != window) follower.InitChannel(m_state);
  }
  const bool isDirect = mode == MLFOFollowerMode::Direct, isFiltered = sideChain.IsActive();
  // Any sample replaces these. There is at least one channel and one sample here, so both end up
  // finite.
  float low = INFINITY, high = -INFINITY;
  float level = 0;
  // In pieces, so that no block is too long.
  constexpr int32_t kPiece = 256;
  float filtered[kPiece], powers[kPiece];
  // 600 samples are taken as 256, 256 and 88. The channel states carry the filters and the
  // detector across the seams.
  for (int32_t start = 0; start < input.length; start += kPiece) {
    const int32_t n = std::min(kPiece, input.length - start);
    SimdZero32f(powers, n);
    for (int32_t channel = 0; channel < input.channelCount; ++channel) {
      const float* samples = input.channels[channel] + start;
      if (isFiltered) {
        sideChain.Process(m_sideChainStates[channel], samples, filtered, n);
        samples = filtered;
      }
      if (isDirect) {
        float channelLow, channelHigh;
        SimdMinMax32f(samples, n, &channelLow, &channelHigh);
        low = std::min(low, channelLow);
        high = std::max(high, channelHigh);
      } else {
        SimdAddProduct32f(samples, samples, powers, n);
      }
    }
    // The direct mode needs just the extremes, so the detector stands still in it.
    if (isDirect) continue;
    if (maximize) {
      const auto least = static_cast<float>(threshold.continuous.value);
      for (float& power : std::span(powers).first(n)) power = power >= least ? 1.0f : 0.0f;
    }
    ScaleVectorInPlace(powers, n, 1.0f / static_cast<float>(input.channelCount));
    follower.ProcessBlock(m_state, powers, n);
    // Each piece overwrites this, so the last sample of the part decides.
    level = powers[n - 1];
  }
  // Extremes of -0.2 and 0.6 give a direct level of 0.2.
  return isDirect ? (low + high) / 2 : level;
}

double MLFOFollower::ToFraction(double level) const {
  // Keeps the levels at least 1 dB apart, so that the divisions by their distance never meet 0: a
  // minimum of -10 and a maximum of -30 are used as -10 and -9.
  const double lowDb = levelMin.continuous.value, highDb = std::max(lowDb + 1, levelMax.GetValue());
  const double low = FromDecibels(lowDb), high = FromDecibels(highDb);
  const double linear = std::clamp((level - low) / (high - low), 0.0, 1.0);
  switch (mode) {
    case MLFOFollowerMode::Linear: return linear;
    case MLFOFollowerMode::Squared: return std::sqrt(linear);
    // The clamp keeps 0 away from the logarithm. Between -50 and 0 dB a level of 0.1 is -20 dB and
    // gives 0.6, where the linear mode gives about 0.097 and the squared one about 0.31.
    case MLFOFollowerMode::Logarithmic:
      return (20 * std::log10(std::clamp(level, low, high)) - lowDb) / (highDb - lowDb);
    case MLFOFollowerMode::Direct: return std::clamp((level + low) / (high + low), 0.0, 1.0);
  }
  return linear;
}
