/*
 * Plays an ADSR envelope whose gate is opened by MIDI notes or by the power of the audio.
 * ProcessNote and FollowPower both go through SetGate, which starts or releases the envelope where
 * the playhead stands, and Process then takes the playhead to the end of the input. Both sources
 * share m_gate, so the caller has to close it when the source changes.
 */
#include "modulation/modulators/MLFOEnvelope.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/filters/MOnePoleSmoother.h"
#include "modulation/settings.h"
#include "values/ExchangeEnum.h"
#include "values/textcallbacks.h"

namespace {

using E = MLFOEnvelope;
constexpr auto kSquared = MPluginParameter::Squared;
constexpr MSetting<E> kSettings[] = {
    {&E::thresholdOn, "Threshold on", "ThresholdOn", 0, 1, 0.17782794100389228, TextCallbackVolume, "", kSquared},
    {&E::thresholdOff, "Threshold off", "ThresholdOff", 0, 1, 0.05623413251903491, TextCallbackVolume, "", kSquared},
    {&E::rmsLength, "RMS length", "RMSLength", 0, 0.1, 0.01, TextCallbackTimeMS, "", kSquared},
};

}  // namespace

MLFOEnvelope::MLFOEnvelope() { DefineSettings(*this, kSettings, "Envelope"); }

void MLFOEnvelope::Store(const MXMLExchange& exchange) {
  projection.Store(exchange);
  StoreSettings(exchange, *this, kSettings);
  if (!exchange.storing) source = MLFOEnvelopeMode::Audio;
  ExchangeEnum(exchange, "Threshold", source);
}

void MLFOEnvelope::InitProcessing(double sampleRate) {
  m_sampleRate = sampleRate;
  // The gate is cleared without a release, since the new playhead has no note to end.
  m_power = 0;
  m_gate = 0;
  m_playhead = {};
  adsr.timeFactor = sampleRate;
  adsr.UpdateEnvelope();
}

// Only steps from and to 0 matter. Notes on channels 0 and 2 make 1 and then 5; ending channel 0
// leaves 4 and the envelope goes on, ending channel 2 gives 0 and releases it.
void MLFOEnvelope::SetGate(uint32_t gate) {
  const bool wasOpen = std::exchange(m_gate, gate) != 0;
  if (gate && !wasOpen) adsr.NoteOn(m_playhead, 0);
  if (!gate && wasOpen) adsr.NoteOff(m_playhead, 0);
}

// The first of the notes that are held together starts the envelope, and the last one releases it. Some keys may have
// been down before anyone listened.
void MLFOEnvelope::ProcessNote(const MNoteEvent& event) {
  const uint32_t channel = 1u << event.channel;
  if (event.isOn) {
    SetGate(m_gate | channel);
  } else if (event.heldOnChannel <= 0) {
    SetGate(m_gate & ~channel);
  }
}

double MLFOEnvelope::Process(const MLFOInput& input) {
  const int32_t start = source == MLFOEnvelopeMode::Audio && input.IsSound() ? FollowPower(input) : 0;
  // With the last switch at sample 200 of 512, 312 remain. The call with 0 then reads the value at
  // the end.
  adsr.Advance(m_playhead, input.length - start);
  return std::clamp(adsr.Advance(m_playhead, 0), 0.0, 1.0);
}

// Takes the envelope to the last place at which a note starts or ends, and answers that.
int32_t MLFOEnvelope::FollowPower(const MLFOInput& input) {
  const double old = OnePoleCoefficient(rmsLength.continuous.value * m_sampleRate);
  const double on = thresholdOn.continuous.value, off = thresholdOff.continuous.value;
  int32_t place = 0;
  for (int32_t i = 0; i < input.length; ++i) {
    double power = 0;
    for (int32_t channel = 0; channel < input.channelCount; ++channel) {
      const double sample = input.channels[channel][i];
      power += sample * sample;
    }
    // The channels are summed, not averaged: two samples of 0.3 give 0.18. The tiny addend keeps a
    // fading power out of the slow denormal numbers.
    m_power = old * m_power + (1 - old) * power + 1e-15;
    const bool isOpen = m_gate != 0;
    // Between the thresholds nothing changes: with the defaults, about 0.178 and 0.056, a power of
    // 0.1 leaves the gate as it is.
    if (isOpen ? m_power >= off : m_power <= on) continue;
    // The envelope has to catch up to this sample first, because SetGate acts at the playhead.
    adsr.Advance(m_playhead, i - place);
    place = i;
    SetGate(!isOpen);
  }
  return place;
}
