// A modulator. For the end of each part of a block it makes a value from -1 to 1, and takes its targets, any parameters
// of the plug-in, to where that value lies in their range. The value comes from a repeating wave, from the level or the
// pitch of the audio, from an envelope, or from chance.
//
// The settings are public: the host has most of them as parameters, and editors bind their controls to them. They are
// heard from the next block on. An object takes a third of a megabyte: keep it off the stack.
#pragma once

#include <array>
#include <optional>

#include "dsp/curves/MSignalGenerator.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/modulators/MLFOEnvelope.h"
#include "modulation/modulators/MLFOFollower.h"
#include "modulation/modulators/MLFOPitch.h"
#include "modulation/modulators/MLFORandom.h"
#include "modulation/modulators/MPhaseSyncTable.h"
#include "modulation/targets/MParameterToEditContainer.h"
#include "plugin/MAudioPluginHostSync.h"
#include "plugin/midi/MMIDIResetProcessor.h"
#include "values/Enumerations.h"

class AutomationAdapter;
class ParameterSignalGenerator;

// What drives a modulator.
enum class MLFOMode : int32_t { Normal, Envelope, MIDIEnvelope, Random, Pitch };
MEMBER_NAMES(MLFOMode, "Normal", "Envelope", "MIDI Envelope", "Random", "Pitch");

class MLFO final : public MParameterToEditContainer<MLFOParameter> {
 public:
  MLFO(MModulationOwner& owner, int32_t index);

  // --- Settings

  MPluginParameter enabled;          // users switch it with SetEnabled
  bool restoreWhenDisabled = false;  // gives the targets their values back also when the host switches it off
  MLFOMode mode = MLFOMode::Normal;
  MPluginParameter sideChain;  // hears the side-chain instead of the input

  MSignalGenerator generator;  // the wave
  MPluginParameter frequency;
  bool hiSpeed = false;        // ten times the frequency
  int32_t phaseSyncGroup = 0;  // 1 to 4; 0 is none
  MAudioPluginHostSync sync;   // runs with the host instead

  MLFOFollower follower;
  MLFOEnvelope envelope;
  MLFORandom randomizer;
  MLFOPitch pitch;

  // Through these an editor tells the host of changes to the wave and the ADSR. The plug-in owns them.
  std::array<ParameterSignalGenerator*, 4> shapeAdapters = {};
  AutomationAdapter* adsrAdapter = nullptr;

  // The modulator's value as a parameter: written for the host to record, or read instead of making one.
  MPluginParameter automatedValue;
  bool automationWrite = false;
  bool automationRead = false;

  // Notes restart the wave. A sub-processor of the plug-in's MIDI.
  MMIDIResetProcessor& GetMIDIReset() { return m_midiReset; }

  MPresetManagerT<MLFO> presets{*this, "Quorrel"};
  // Without the targets.
  void StorePreset(MXMLItem& preset) { Store({true, &preset}, false); }
  bool LoadPreset(MXMLItem& preset);

  void Reset();  // to what a new modulator has
  // Stores or loads the settings; with `full` also whether it is enabled, and the targets.
  void Store(const MXMLExchange& exchange, bool full);
  // Other targets, and the settings of a mix from `presets`: the library is read before the sound has to wait.
  void LoadRandomPreset(MPresetMix& mix);
  void RandomizeTargets();  // one to three

  // For the user: the targets get back what they are set to.
  void SetEnabled(bool on);

  // --- Audio thread, under the plug-in's processing lock

  void InitProcessing(double sampleRate);
  bool IsRunning() const { return enabled.toggle.value && !IsRecording(); }
  // When others than the user have switched it: by automation or modulation, or by a value that was loaded. It lets go
  // of its targets.
  void FollowSwitch(bool isCommand);
  // Channels as MAudioPlugin groups them; `channelCount` of a group are heard.
  void Process(const MHostTimeRecord& time, const float* const* channels, int32_t n, int32_t channelCount,
               MPhaseSyncTable& phases);

 private:
  class MIDIReset final : public MMIDIResetProcessor {
   public:
    explicit MIDIReset(MLFO& lfo) : m_lfo(lfo) {}
    void ProcessNote(const MNoteEvent& event) override;

   private:
    void Reset() override;

    MLFO& m_lfo;
  };

  uint32_t GetMovers() override { return 1u << GetIndex(); }

  bool HearsNotes() const { return mode == MLFOMode::MIDIEnvelope && envelope.source == MLFOEnvelopeMode::MIDI; }
  void CheckGate() REQUIRES(m_owner.plugin.processingLock);
  double AdvancePhase(const MHostTimeRecord& time, int32_t n, MPhaseSyncTable& phases)
      REQUIRES(m_owner.plugin.processingLock);
  double ComputeOutput(const MHostTimeRecord& time, const float* const* channels, int32_t n, int32_t channelCount,
                       MPhaseSyncTable& phases) REQUIRES(m_owner.plugin.processingLock);

  MIDIReset m_midiReset{*this};
  // What has opened the envelope's gate; none in the other modes.
  std::optional<MLFOEnvelopeMode> m_gateSource GUARDED_BY(m_owner.plugin.processingLock);
  double m_sampleRate GUARDED_BY(m_owner.plugin.processingLock) = 0;
  double m_phase GUARDED_BY(m_owner.plugin.processingLock) = 0;
};
