// Makes a complete plug-in of an effect. The host gets the effect's parameters, and behind them those of what moves
// them: modulators, multiparameters and MIDI. The state that the host keeps, and every preset, holds all of it.
//
//   plugin->Initialize("Tessivar", "Vantorel", PluginEntry<MyEffect>, 750, 600);
//
// Threads and locks are those of MAudioPlugin.
#pragma once

#include "modulation/MModulation.h"
#include "modulation/adapter/MActivePresets.h"
#include "modulation/adapter/MPresetSwitch.h"
#include "modulation/midi/MMIDIControl.h"
#include "modulation/targets/MParameterReferences.h"
#include "plugin/effect/MPluginHost.h"

class MMeterInput;

class MAudioEffectPluginToAudioPluginAdapter : public MEventTarget, public MAudioPlugin, public MModulationOwner {
 public:
  MAudioEffectPluginToAudioPluginAdapter() : MModulationOwner(static_cast<MAudioPlugin&>(*this)) {}
  ~MAudioEffectPluginToAudioPluginAdapter() override;

  // Once, before anything else. Throws when there is no effect to be had.
  void Initialize(const MString& productIdentifier, const MString& maker, MPluginFunction effectEntry,
                  int32_t editorWidth, int32_t editorHeight);

  MModulation modulation{*this};
  MPresetSwitch presetSwitch;
  MMIDIControl midiControl{*this, presetSwitch};
  MActivePresets activePresets;
  MPresetManagerT<MAudioEffectPluginToAudioPluginAdapter> presets{*this, ""};  // named for the product

  MAudioEffectPlugin& GetEffect() { return *m_effect; }
  MAudioEffectPluginHost& GetEffectHost() { return *m_host; }

  // --- What the user does in the editor

  void SetBypassed(bool on);  // and tells the host
  void SetChannelMode(MChannelMode mode);
  void Panic();  // ends everything that still sounds, and notes whose end was lost
  void LoadActivePreset();
  // The most samples that pass between two steps of modulators and automation.
  int32_t GetLargestModulatedBlock();
  void SetLargestModulatedBlock(int32_t samples);
  bool CanCorrectGain() const { return FindGainParameter() != nullptr; }
  int32_t GetGainIndex() const;  // of the parameter that this changes; -1 when hosts have none
  void AttachMIDIController(const MString& parameterID) override;

  // Random settings: 1 draws new values, less moves the present ones by at most the amount.
  void GenerateRandomSettings(double amount);
  // Mixes presets of the library. Answers how many; 0 when it has too few, and then nothing changed.
  int32_t GenerateRandomSettingsSmart();
  void VisitRandomSettings(const std::function<void()>& visitor) override;
  // Only those that have a name.
  void GenerateRandomSettingsForMultiParameters(double amount);

  // --- State

  // The whole state of the plug-in, as hosts keep it.
  void Store(MXMLExchange& exchange) override;
  // What presets hold of it.
  void StoreSettings(const MXMLExchange& exchange);
  int32_t ResolveParameterReference(const MString& id) override;

  // --- The preset library

  void StorePreset(MXMLItem& preset) { StoreSettings({true, &preset}); }
  bool LoadPreset(MXMLItem& preset);  // and tells the host what has changed

  // Stores the presets again with the output gain that makes each as loud as the input. The first switches the gain
  // measurement on, until MeasureGainOver(0), and answers how many presets there are. The second loads one, calls
  // `wait` to let five seconds pass in which the host plays, corrects it and stores it. False when that didn't work:
  // nothing was played, the preset is gone, or the plug-in is.
  int32_t BeginLevelingPresets();
  bool LevelPreset(int32_t index, const std::function<void()>& wait);

  // --- The levels that the open editor shows; null without an editor
  struct {
    MMeterInput* input = nullptr;
    MMeterInput* sideChain = nullptr;
    MMeterInput* output = nullptr;
  } meters GUARDED_BY(processingLock);
  // What they are fed with.
  int32_t GetEffectChannels() const REQUIRES(processingLock) { return m_channels; }

  // --- MAudioPlugin

  void Actualise() override { m_effect->Actualise(); }
  void SendAutomation(int32_t index, double value) override;
  void InitProcessing() override;
  int32_t GetProcessedInputChannels() override REQUIRES(processingLock) {
    return std::max(MAudioPlugin::GetProcessedInputChannels(), 1);
  }
  int32_t GetProcessedOutputChannels() override REQUIRES(processingLock) {
    return std::max(MAudioPlugin::GetProcessedOutputChannels(), 1);
  }
  int32_t GetInputChannels() override REQUIRES(processingLock) { return std::max(MAudioPlugin::GetInputChannels(), 1); }
  int32_t GetOutputChannels() override REQUIRES(processingLock) {
    return std::max(MAudioPlugin::GetOutputChannels(), 1);
  }
  int32_t GetInputGroupCount() override;
  void SetEditorOpened(bool opened) override;
  void UpdateEditors() override;

  void ProcessNote(const MNoteEvent& event) override;
  void ProcessAftertouch(int32_t offset, double position, int32_t channel, int32_t note, double value) override;
  void ProcessPitchBend(int32_t offset, double position, int32_t channel, double value) override;
  bool ProcessMIDIController(int32_t offset, double position, int32_t channel, int32_t controller,
                             double value) override;

 protected:
  void PreProcess(float** inputs, float** outputs, int32_t count, bool replacing) override REQUIRES(processingLock);
  void PrepareForProcessingOnce(float** inputs, float** outputs, int32_t count) override REQUIRES(processingLock);
  void Process(float** inputs, float** outputs, int32_t count) override REQUIRES(processingLock);
  int32_t GetProcessingLatency() override { return m_effect->GetProcessingLatency(); }
  int32_t GetTailSize() override { return m_effect->GetTailSize(); }
  bool IsLoading() override REQUIRES(processingLock) { return presetSwitch.IsLoading(); }
  void FinishLoading() override EXCLUDES(stateLock, editorLock, processingLock) { presetSwitch.Finish(); }
  bool ApplyGainCorrection(double factor) override REQUIRES(processingLock);
  void ProcessUpdate() override;
  void ForgetAudio() override REQUIRES(processingLock);

 private:
  static constexpr int32_t kLargestModulatedBlock = 256;

  MPluginParameter* FindGainParameter() const;
  void NamePins(int32_t inputGroups);
  void ConnectEffect();
  void RebuildParameterAdapters();
  void UpdateEffectBlockLimit() { m_effectBlockLimit = std::max(m_effect->GetTailSize(), 1); }

  // The part of InitProcessing under all locks, and what follows when they are free again.
  void InitProcessing_LockedPart() REQUIRES(stateLock, editorLock, processingLock);
  void OnProcessingInitialized() EXCLUDES(stateLock, editorLock, processingLock);
  void OnInitProcessingGUI(MOnNotifyParams*) { m_effect->InitProcessingGUI(); }

  // Changes settings under all locks. The change answers whether there was one.
  template <class Change>
  void ChangeSettings(const char* entry, Change change);
  // These are such changes.
  void LoadSettings(MXMLItem& settings);
  void LoadMix(MPresetMix& mix, const MModulation::Mixes& mixes);
  void DrawSettings(double amount, const MModulation::Mixes& mixes);
  void RandomizeModulators(const MModulation::Mixes& mixes);

  void StoreStandardSettings(const MXMLExchange& exchange);
  void StoreChannelMode(const MXMLExchange& exchange) REQUIRES(processingLock);

  MPluginProcessInfo m_processInfo;  // the effect reads it
  std::unique_ptr<MAudioEffectPluginHost> m_host;
  MAudioEffectPlugin* m_effect = nullptr;  // the host's
  MParameterReferences m_references GUARDED_BY(processingLock){*this};
  MEvent<MOnNotifyParams> m_initGUIEvent;

  // The loaded state wants it, and gets it back with the next save: this machine has no channels for it.
  bool m_missesSurround GUARDED_BY(processingLock) = false;
  int32_t m_version GUARDED_BY(processingLock) = 461312;  // of the program that wrote the state
  int32_t m_largestModulatedBlock GUARDED_BY(processingLock) = kLargestModulatedBlock;
  MShared<int32_t> m_effectBlockLimit = 1;
  int32_t m_channels GUARDED_BY(processingLock) = 1;  // that the effect processes
  MHostTimeRecord m_time GUARDED_BY(processingLock);
};
