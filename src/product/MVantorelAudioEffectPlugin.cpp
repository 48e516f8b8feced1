#include "product/MVantorelAudioEffectPlugin.h"

#include "core/ShieldEntry.h"
#include "core/events/PostToUI.h"
#include "io/xml/MXMLExchange.h"

namespace {

constexpr int32_t kKnobs = 1;  // of the editor modes
constexpr int32_t kLargestUpsampling = 4;

}  // namespace

MVantorelAudioEffectPlugin::MVantorelAudioEffectPlugin() {
  defaultEditorMode = kKnobs;
  ShieldEntry("MVantorelAudioEffectPlugin::MVantorelAudioEffectPlugin", [&] {
    MXMLItem configuration;
    LoadGlobalConfiguration(configuration);
    automationCompatibilityMode =
        MLocale::ParseInt64(configuration.GetAttributeDefault("AutomationCompatibilityMode", "0"), 10) != 0;
  });
  m_programChangeEvent.Connect(this, &MVantorelAudioEffectPlugin::OnProgramChange);
}

void MVantorelAudioEffectPlugin::Initialize(const MString& productIdentifier, const MString& maker,
                                            MPluginFunction effectEntry, int32_t editorWidth, int32_t editorHeight) {
  MAudioEffectPluginToAudioPluginAdapter::Initialize(productIdentifier, maker, effectEntry, editorWidth, editorHeight);
  StoreSlot();
  for (int32_t i = 1; i < kSlotCount; ++i) m_slots[i].CopyFrom(m_slots[0]);
}

// --- Slots

void MVantorelAudioEffectPlugin::StoreSlot() {
  m_slots[m_slot].Clear();
  StoreSettings({true, &m_slots[m_slot]});
}

void MVantorelAudioEffectPlugin::SelectSlot(int32_t slot) {
  if (slot == m_slot) return;
  ShieldEntry("OnChangePreset", [&] {
    StoreSlot();
    m_previousSlot = m_slot;
    m_slot = slot;
    StoreSettings({false, &m_slots[m_slot]});
    SendAllParametersToHost();
  });
}

// The audio thread can't load a state.
void MVantorelAudioEffectPlugin::ProcessProgramChange(int32_t offset, double eventPosition, int32_t channel,
                                                      int32_t program) {
  MAudioEffectPluginToAudioPluginAdapter::ProcessProgramChange(offset, eventPosition, channel, program);
  PostToUI(m_programChangeEvent, {nullptr, nullptr, program % kSlotCount});
}

// --- State

void MVantorelAudioEffectPlugin::Store(MXMLExchange& exchange) {
  ShieldEntry("Store", [&] {
    int32_t factor = GetUpsamplingFactor();
    exchange.ExchangeValue("upsampling", factor);
    if (!exchange.storing) highQualityUpsampling = true;
    exchange.ExchangeValue("hqupsampling", highQualityUpsampling);
    exchange.ExchangeValue("AGC", automaticGainCompensation);
    exchange.ExchangeValue("PresetIndex", m_slot);
    m_slot = std::clamp(m_slot, 0, kSlotCount - 1);
    for (int32_t i = 0; i < kSlotCount; ++i) {
      const MString name = "Preset" + MString::FromInt64(i);
      if (i == m_slot) continue;
      if (exchange.storing) {
        exchange.item->GetOrAddSubItem(name)->CopyFrom(m_slots[i]).name = name;
      } else if (const MXMLItem* stored = exchange.item->FindSubItem(name)) {
        m_slots[i].CopyFrom(*stored);
      }
    }
    SetUpsamplingFactor(std::clamp(factor, 1, kLargestUpsampling));
  });
  MAudioEffectPluginToAudioPluginAdapter::Store(exchange);
}
