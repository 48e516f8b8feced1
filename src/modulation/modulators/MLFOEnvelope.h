// The source of a modulator that plays an envelope when a note begins, or when the audio gets loud.
#pragma once

#include "dsp/curves/MADSR.h"
#include "modulation/modulators/MLFOInput.h"
#include "modulation/modulators/MLFOProjection.h"
#include "plugin/midi/MMIDIProcessorBase.h"
#include "values/Enumerations.h"

// What starts a modulator's envelope.
enum class MLFOEnvelopeMode : int32_t { MIDI, Audio };
MEMBER_NAMES(MLFOEnvelopeMode, "MIDI", "Audio");

class MLFOEnvelope {
 public:
  MLFOEnvelope();

  MLFOProjection projection{"Envelope"};
  MLFOEnvelopeMode source = MLFOEnvelopeMode::Audio;
  MPluginParameter thresholdOn;  // the powers at which the audio starts and ends a note
  MPluginParameter thresholdOff;
  MPluginParameter rmsLength;
  MADSR adsr;

  void Store(const MXMLExchange& exchange);  // but for the ADSR

  // The plug-in's processing lock is held around what follows.
  void InitProcessing(double sampleRate);
  // Ends the note, because what would end it is not heard any more.
  void CloseGate() { SetGate(0); }
  void ProcessNote(const MNoteEvent& event);
  // Answers the envelope's value behind the input, from 0 to 1.
  double Process(const MLFOInput& input);

 private:
  void SetGate(uint32_t gate);
  int32_t FollowPower(const MLFOInput& input);

  double m_sampleRate = 0;
  double m_power = 0;
  uint32_t m_gate = 0;  // open while not 0: a bit for each channel with notes, or 1 for loud audio
  MADSRPlayhead m_playhead;
};
