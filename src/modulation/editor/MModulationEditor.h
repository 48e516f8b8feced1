// The modulation's share of the plug-in's editor: its rows of buttons, and the windows that they open. The editor has
// one as a member.
//
//   m_modulation.CreateModulatorButtons(row.Add<MContainer>("LFOs"));
//
// The model tells it of changes from any thread. It notes them, and shows them from the window thread.
#pragma once

#include <array>
#include <atomic>

#include "gui/controls/MControl.h"
#include "modulation/adapter/MAudioEffectPluginToAudioPluginAdapter.h"
#include "widgets/values/valueControls.h"

class MModulationWindow;

class MModulationEditor final : public MEventTarget, private MModulationView {
 public:
  // The main control owns the windows on the screen.
  MModulationEditor(MAudioEffectPluginToAudioPluginAdapter& adapter, MControl& mainControl);
  ~MModulationEditor() override;

  MAudioEffectPluginToAudioPluginAdapter& plugin;

  // These fill the panel, in place of what it held.
  void CreateModulatorButtons(MControl& panel);
  void CreateMultiParameterButtons(MControl& panel);
  void CreateActivePresetPanel(MControl& panel);

  // A window takes the place of the one that showed the same before.
  void OpenEditor(MModulationKind kind, int32_t index);
  // With a controller's number from 0, that one is selected, and may be learning.
  void OpenControllerEditor(int32_t controller = -1, bool learn = false);

  // The kind of control that the user wants for values.
  MValueControlKind GetValueControlKind() const;

  // Has the buttons show names, modes and values as they are now.
  void RefreshCaptions() override { Note(kCaptions); }
  // The user has moved it: everything that shows its value follows.
  void ShowValue(const MMultiParameter& moved) { SettingsChanged(MModulationKind::MultiParameter, moved.GetIndex()); }

  // For the rows, on the window thread: names, modes or anything else may have changed, or values only.
  MEvent<MOnNotifyParams> captionsEvent;
  MEvent<MOnNotifyParams> valuesEvent;

 private:
  // The windows: the modulators', the multiparameters', and last that of the MIDI settings.
  static constexpr int32_t kMIDIWindow = 2 * MModulation::kCount;
  static constexpr int32_t kWindowCount = kMIDIWindow + 1;
  static int32_t WindowOf(MModulationKind kind, int32_t index);

  // The notes are bits. The first three are followed by one for each further window.
  static constexpr uint32_t kClose = 1;
  static constexpr uint32_t kReplaced = kClose << kWindowCount;
  static constexpr uint32_t kChanged = kReplaced << kWindowCount;
  static constexpr uint32_t kCaptions = kChanged << kWindowCount;

  void TargetsReplaced(MModulationKind kind, int32_t index) override { Note(kReplaced << WindowOf(kind, index)); }
  void CloseEditor(MModulationKind kind, int32_t index) override { Note(kClose << WindowOf(kind, index)); }
  void SettingsChanged(MModulationKind kind, int32_t index) override { Note(kChanged << WindowOf(kind, index)); }
  void MIDISettingsChanged() override { Note(kChanged << kMIDIWindow); }
  void OpenMIDISettings(int32_t controller, bool learn) override;
  void ShowError(const MString& message) override;

  void Note(uint32_t note);
  void FollowNotes();
  void Open(int32_t place, std::unique_ptr<MModulationWindow> window);

  MControl& m_mainControl;
  std::array<std::unique_ptr<MModulationWindow>, kWindowCount> m_windows;
  std::atomic<uint32_t> m_notes = 0;
  MEvent<MOnNotifyParams> m_noted;
  MEvent<MOnItemParams<std::function<void()>>> m_requested;
};
