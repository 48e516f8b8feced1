// The window "MIDI settings": what controllers and notes do to the plug-in's parameters, and which controller steps
// through the presets. Each of them can learn what it listens to from what the user plays.
#pragma once

#include "modulation/adapter/MAudioEffectPluginToAudioPluginAdapter.h"
#include "modulation/editor/MModulationWindow.h"
#include "modulation/editor/midi/MMIDIRecordPanel.h"

class ControllerEditor final : public MModulationWindow {
 public:
  // With a controller's number from 0, that one is selected, and may be learning.
  ControllerEditor(MAudioEffectPluginToAudioPluginAdapter& plugin, int32_t controller, bool learn);

  void Refresh() override { Actualise(); }
  void Actualise() override;

  // A preset holds the records, but neither the panels' switches nor the preset trigger.
  void StorePreset(MXMLItem& preset);
  bool LoadPreset(MXMLItem& preset);

 private:
  using Received = MMIDIControl::Received;

  void AddControllers(MLayout& column);
  void AddNotes(MLayout& column);
  void AddPresetTrigger(MLayout& column);
  void AddEnable(MControl& panel, bool& setting);
  MControlValue& AddChannel(MControl& group);
  MControlValue& AddController(MControl& group);

  MController& GetController() const { return m_midi.controllers[m_controllers->GetSelected()]; }
  MNoteController& GetNoteController() const { return m_midi.noteControllers[m_notes->GetSelected()]; }
  void OnControllerReceived(Received received);
  void OnNoteReceived(Received received);

  MAudioEffectPluginToAudioPluginAdapter& m_plugin;
  MMIDIControl& m_midi = m_plugin.midiControl;
  MPresetManagerT<ControllerEditor> m_presets;
  MBindings m_bindings{&m_plugin.processingLock};

  MMIDIRecordPanel* m_controllers = nullptr;
  MMIDIRecordPanel* m_notes = nullptr;
  MCaptionButton* m_triggerLearn = nullptr;
};
