// What the maker's plug-ins share beside the effect: eight slots with a state each, of which one is the plug-in's
// present state, and the settings that concern no preset.
#pragma once

#include "modulation/adapter/MAudioEffectPluginToAudioPluginAdapter.h"

class MVantorelAudioEffectPlugin : public MAudioEffectPluginToAudioPluginAdapter {
 public:
  static constexpr int32_t kPresetSlotCount = 8;  // shown as A to H
  static constexpr int32_t kLargestUpsampling = 4;

  // In product/editor.
  class MCustomEditor;
  class SettingsWindow;
  class ABCDEditor;

  MVantorelAudioEffectPlugin();
  ~MVantorelAudioEffectPlugin() override;

  void Initialize(const MString& productIdentifier, const MString& maker, MPluginFunction effectEntry,
                  int32_t editorWidth, int32_t editorHeight);
  // Another one with the same parameters, for whoever looks into states while this one plays on.
  std::unique_ptr<MVantorelAudioEffectPlugin> CreateTwin() const;

  int32_t GetPresetIndex() const { return m_presetIndex; }        // the slot of the present state
  int32_t GetPreviousPreset() const { return m_previousPreset; }  // -1 when there was none
  // Keeps the present state in its slot, and gives the plug-in that of another one. The host learns what changes.
  void SelectPreset(int32_t index);
  // The first one from there on that is as in a new instance; that one itself when all are in use.
  int32_t FindFreeSlot(int32_t first);
  // The present state becomes that of another slot. The one that it leaves keeps what was last stored there.
  void MoveStateToSlot(int32_t index);
  // Brings the present state's slot up to date.
  void StorePresetSlot();
  // Taken before all others.
  MFairLock& GetSlotLock() RETURN_CAPABILITY(m_slotLock) { return m_slotLock; }
  MXMLItem& GetPresetSlot(int32_t slot) REQUIRES(m_slotLock) { return m_presetSlots[slot]; }

  // For all instances that are made from now on. Throws when it can't be written.
  void SetAutomationCompatibilityMode(bool on);

  MString AbbreviateName(const MString& name) const override;
  void Store(MXMLExchange& exchange) override;
  // Goes to one of the slots.
  void ProcessProgramChange(int32_t offset, double position, int32_t channel, int32_t program) override;

 private:
  MPluginFunction m_effectEntry = nullptr;
  MFairLock m_slotLock{
      MLockOrder::Slots};  // the editor switches while the host saves; taken before the plug-in's three
  std::array<MXMLItem, kPresetSlotCount> m_presetSlots GUARDED_BY(m_slotLock);
  std::atomic<int32_t> m_presetIndex = 0;
  std::atomic<int32_t> m_previousPreset = -1;
};
