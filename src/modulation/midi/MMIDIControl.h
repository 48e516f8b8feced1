// Lets MIDI move the plug-in's parameters: by controllers, by notes, and by what counts as a controller here (see
// MControllerNumber). The settings window learns from the events what the user plays.
#pragma once

#include <array>
#include <atomic>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "modulation/MModulationOwner.h"
#include "modulation/midi/MController.h"

class MPresetSwitch;

class MMIDIControl {
 public:
  static constexpr int32_t kCount = 32;

  MMIDIControl(MModulationOwner& owner, MPresetSwitch& presets) : m_owner(owner), m_presets(presets) {}

  std::array<MController, kCount> controllers GUARDED_BY(m_owner.plugin.processingLock);
  std::array<MNoteController, kCount> noteControllers GUARDED_BY(m_owner.plugin.processingLock);
  bool controllersEnabled = false;
  bool noteControllersEnabled = false;

  // Raised by TellReceived.
  struct alignas(8) Received {
    int32_t channel = 0;  // from 1; 0 when nothing has come
    int32_t number = 0;   // of the controller or the note
  };
  MEvent<MOnItemParams<Received>> OnControllerReceived;
  MEvent<MOnItemParams<Received>> OnNoteReceived;
  // Tells the settings window of the latest controller and the latest note that came since the last call. The plug-in
  // calls it with its other updates of the editor.
  void TellReceived();

  // --- Audio thread. Channels count from 0, as in MIDI.

  void ProcessController(int32_t channel, int32_t controller, double value);
  // The plug-in has the new value already.
  void ProcessPitchBend(int32_t channel, double value);
  void ProcessNote(const MNoteEvent& event);

  // --- Other threads

  void StoreControllers(const MXMLExchange& exchange);
  // The plug-in has other parameters now.
  void ResolveParameters();
  // Gives the parameter a controller, unless it has one, and answers which. Throws when all are in use.
  int32_t Attach(const MString& parameterID);
  // Prepares free controllers for the multiparameters, so that enabling one is enough: the modulation wheel moves the
  // first of them, and the controllers from 21 on those that have a name.
  void PrepareMultiParameterControllers(std::span<const MString> names);

 private:
  void KeepReceived(std::atomic<Received>& latest, int32_t channel, int32_t number);
  void ApplyController(int32_t channel, int32_t number, double value) REQUIRES(m_owner.plugin.processingLock);
  void SetParameter(const MMIDIRecord& record, double value);
  void FollowPitch(int32_t channel) REQUIRES(m_owner.plugin.processingLock);
  bool IsNoteHeld(int32_t channel) const;
  void Switch(const MNoteController& record, bool isOn);

  MModulationOwner& m_owner;
  MPresetSwitch& m_presets;
  std::atomic<Received> m_receivedController{};
  std::atomic<Received> m_receivedNote{};
  // By a record's channel: the first one is the last of all.
  std::array<uint8_t, MMIDIState::kChannels + 1> m_lastNotes{};
};
