/*
 * Turns the pitch of the audio into a value from -1 to 1. Process passes changed settings to the
 * detector, lets it hear the input and asks for the pitch; that is tuned if wanted, shifted, and
 * placed on a logarithmic scale between the lowest and the highest frequency. Tune works in notes
 * and leaves the choice of the note to the quantizer. The last output is kept in m_output and
 * answered again while there is no pitch.
 */
#include "modulation/modulators/MLFOPitch.h"

#include <algorithm>
#include <cmath>

#include "modulation/settings.h"
#include "values/textcallbacks.h"
#include "values/units.h"

namespace {

constexpr double kLeastPitch = 20;                       // lower ones are none
constexpr double kLogMinFrequency = 1.3010299956639813;  // 20 Hz
constexpr double kLogMaxFrequency = 4.301029995663981;   // 20 kHz
constexpr double kLog50 = 1.6989700043360187;
constexpr double kLog2000 = 3.3010299956639813;

using P = MLFOPitch;
constexpr auto kLinear = MPluginParameter::Linear;
constexpr MSetting<P> kSettings[] = {
    {&P::lfoModulation, "LFO modulation", "LFOModulation", 0, 1, 0, TextCallbackPercent},
    {&P::shiftOctaves, "Shift octaves", "ShiftOctaves", -10, 10, 0, nullptr, "{+0}", kLinear, NAN, true},
    {&P::shiftSemitones, "Shift semitones", "ShiftSemitones", -24, 24, 0, nullptr, "{+0}", kLinear, NAN, true},
    {&P::shiftCents, "Shift cents", "ShiftCents", -100, 100, 0, nullptr, "{+0.1}"},
    {&P::minFrequency, "Min frequency", "MinFrequency", kLogMinFrequency, kLogMaxFrequency, kLogMinFrequency,
     TextCallbackFrequencyLog},
    {&P::maxFrequency, "Max frequency", "MaxFrequency", kLogMinFrequency, kLogMaxFrequency, kLogMaxFrequency,
     TextCallbackFrequencyLog},
    {&P::minRecognized, "Min recognized frequency", "MinFrequencyRec", kLogMinFrequency, kLogMaxFrequency, kLog50,
     TextCallbackFrequencyLog},
    {&P::maxRecognized, "Max recognized frequency", "MaxFrequencyRec", kLogMinFrequency, kLogMaxFrequency, kLog2000,
     TextCallbackFrequencyLog, "", kLinear, kLogMaxFrequency},
    {&P::stabilization, "Stabilization", "Stabilization", 0, 1, 0.01, TextCallbackTimeMS, "", kLinear, 0},
    {&P::speed, "Speed", "Speed", 0, 1, 0.75, TextCallbackPercent, "", kLinear, 1},
    {&P::threshold, "Threshold", "Threshold", 0, 1, 0.1, TextCallbackVolume, "", kLinear, 0},
    {&P::accuracy, "Detection accuracy", "Accuracy", 0, 1, 0.8, TextCallbackPercent},
    {&P::autoTuneSpeed, "Auto-tune speed", "AutoTuneSpeed", 0, 1, 0.5, TextCallbackPercent},
    {&P::autoTuneDepth, "Auto-tune depth", "AutoTuneDepth", 0, 1, 0.5, TextCallbackPercent},
};

// Interpolation keeps its integer apart from the set one, which is used only while none is going
// on.
int32_t GetProcessedInteger(const MPluginParameter& setting) {
  return setting.isInterpolating ? setting.integer.interpolated : setting.integer.value;
}

}  // namespace

MLFOPitch::MLFOPitch() { DefineSettings(*this, kSettings, "Pitch"); }

void MLFOPitch::Store(const MXMLExchange& exchange) {
  StoreSettings(exchange, *this, kSettings);
  exchange.ExchangeUnlessDefault("AutoTuneEnable", autoTune);
}

void MLFOPitch::InitProcessing(double sampleRate) {
  m_sampleRate = sampleRate;
  // The middle of the range, which Process answers until a first pitch is found.
  m_output = 0;
  m_detector.SetSampleRate(sampleRate);
  m_quantizer = {};
  m_quantizer.Setup(m_quantizerSettings, sampleRate);
}

MPitchDetectorFFT::Settings MLFOPitch::GetDetectorSettings() const {
  // The accuracy moves the overlap along a curve: 1 gives 0.995, 0.8 about 0.983, and 0 gives 0.7.
  // The threshold is squared, so 0.1 becomes 0.01, and the frequencies are turned from log10 into
  // Hz.
  return {.overlap = 0.995 - 0.295 * std::pow(1 - accuracy.GetProcessedValue(), 2),
          .levelThreshold = std::pow(threshold.continuous.value, 2),
          .minFrequency = std::pow(10, minRecognized.GetProcessedValue()),
          .maxFrequency = std::pow(10, maxRecognized.GetProcessedValue()),
          .confirmTime = stabilization.GetProcessedValue(),
          .smoothing = speed.GetProcessedValue()};
}

double MLFOPitch::Process(const MLFOInput& input) {
  if (const auto settings = GetDetectorSettings(); settings != m_detectorSettings) {
    m_detectorSettings = settings;
    m_detector.SetSettings(settings);
  }
  // Only the first channel is heard. Input that IsSound refuses is kept from the detector, and the
  // pitch then rests on what it heard before.
  if (input.IsSound()) m_detector.Process(input.channels[0], input.length);
  double pitch = m_detector.GetPitch();
  // Holding the last output keeps the targets in place through pauses, where a pitch of 0 would
  // pull them to the bottom.
  if (pitch < kLeastPitch) return m_output;
  // Tuned before the shift, so that a shift by cents isn't drawn back to a note.
  if (autoTune) pitch = Tune(pitch, input.length);

  double low = minFrequency.GetProcessedValue(), high = maxFrequency.GetProcessedValue();
  // An empty range would divide by 0 and a reversed one would turn the direction, so both are
  // replaced by the full range.
  if (high <= low) {
    low = kLogMinFrequency;
    high = kLogMaxFrequency;
  }
  // The sum is in octaves: 1 octave, -3 semitones and 60 cents give 1 - 0.25 + 0.05 = 0.8.
  const double octaves = GetProcessedInteger(shiftOctaves) + GetProcessedInteger(shiftSemitones) / 12.0 +
                         shiftCents.GetProcessedValue() / 1200;
  // 440 Hz shifted up an octave is 880 Hz, or 2.944 in log10. In the full range from 1.301 to
  // 4.301 that is 0.548 of the way, and the output is about 0.096.
  const double place = (std::log10(pitch * std::exp2(octaves)) - low) / (high - low);
  return m_output = 2 * std::clamp(place, 0.0, 1.0) - 1;
}

double MLFOPitch::Tune(double frequency, int32_t length) {
  const double newSpeed = autoTuneSpeed.GetProcessedValue(), newDepth = autoTuneDepth.GetProcessedValue();
  // The quantizer is set up again only when one of the two has changed, as this runs for each part
  // that has a pitch.
  if (newSpeed != m_quantizerSettings.speed || newDepth != m_quantizerSettings.smoothing) {
    m_quantizerSettings.speed = newSpeed;
    m_quantizerSettings.smoothing = newDepth;
    m_quantizer.Setup(m_quantizerSettings, m_sampleRate);
  }
  // The reference frequency is note 60, and twice that is note 72. Pitches between notes keep
  // their fraction, and the way back is the inverse: note 61 gives about 1.0595 times the
  // reference.
  const double note = 12 * std::log2(frequency / kNoteReferenceFrequency) + 60;
  return kNoteReferenceFrequency * std::exp2((m_quantizer.Process(note, length) - 60) / 12);
}
