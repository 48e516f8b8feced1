/*
 * Keeps eight slots of plug-in state, one of which belongs to the settings that are live now. The
 * live settings run ahead of their slot until StorePresetSlot copies them there, so SelectPreset
 * stores before it loads. Program changes merely leave a request with presetSwitch, which has
 * SelectPreset as its callback. The slot lock guards the stored items, while the two indices are
 * atomics that can be read without it.
 */
#include "product/MVantorelAudioEffectPlugin.h"

#include "core/ShieldEntry.h"
#include "io/xml/HasSameContent.h"
#include "io/xml/MXMLExchange.h"
#include "plugin/MToldChanges.h"

namespace {

constexpr int32_t kKnobs = 1;  // of the editor modes
constexpr const char* kCompatibilityAttribute = "AutomationCompatibilityMode";

}  // namespace

MVantorelAudioEffectPlugin::MVantorelAudioEffectPlugin() {
  defaultEditorMode = kKnobs;
  ShieldEntry("MVantorelAudioEffectPlugin::MVantorelAudioEffectPlugin", [&] {
    MXMLItem configuration;
    LoadGlobalConfiguration(configuration);
    // Without the attribute the mode is off; a number other than zero turns it on.
    automationCompatibilityMode =
        MLocale::ParseInt64(configuration.GetAttributeDefault(kCompatibilityAttribute, "0"), 10) != 0;
  });
  presetSwitch.SetSelector([this](int32_t slot) { SelectPreset(slot); });
}

// A slot may be loading.
MVantorelAudioEffectPlugin::~MVantorelAudioEffectPlugin() { presetSwitch.SetStepper({}); }

void MVantorelAudioEffectPlugin::Initialize(const MString& productIdentifier, const MString& maker,
                                            MPluginFunction effectEntry, int32_t editorWidth, int32_t editorHeight) {
  MAudioEffectPluginToAudioPluginAdapter::Initialize(productIdentifier, maker, effectEntry, editorWidth, editorHeight);
  m_effectEntry = effectEntry;
  m_presetIndex = 0;  // the user's default settings may tell another
  const MLockGuard slots(&m_slotLock);
  // Slot 0 takes the settings as the adapter's Initialize left them, and the loop copies them on,
  // so an unused slot holds a full state instead of an empty one. StorePresetSlot takes the slot
  // lock again while it is held here.
  StorePresetSlot();
  for (int32_t i = 1; i < kPresetSlotCount; ++i) m_presetSlots[i].CopyFrom(m_presetSlots[0]);
}

// Relies on Initialize having run here, as the names, entry and sizes come from it. The twin
// doesn't receive the present settings or slots.
std::unique_ptr<MVantorelAudioEffectPlugin> MVantorelAudioEffectPlugin::CreateTwin() const {
  auto twin = std::make_unique<MVantorelAudioEffectPlugin>();
  twin->Initialize(productName, makerName, m_effectEntry, defaultEditorWidth, defaultEditorHeight);
  return twin;
}

// --- Slots

void MVantorelAudioEffectPlugin::StorePresetSlot() {
  const MLockGuard slots(&m_slotLock);
  // Cleared first, so that nothing old is left where the new state writes less.
  m_presetSlots[m_presetIndex].Clear();
  StoreSettings({true, &m_presetSlots[m_presetIndex]});
}

void MVantorelAudioEffectPlugin::SelectPreset(int32_t index) {
  if (index == m_presetIndex) return;
  ShieldEntry("OnChangePreset", [&] {
    const MLockGuard slots(&m_slotLock);
    const MToldChanges changes(*this);
    // Must precede the change of index, because StorePresetSlot writes to the slot that the index
    // names. Going from 2 to 5, the live settings go to slot 2, the index becomes 5, the previous
    // one 2, and slot 5 is loaded.
    StorePresetSlot();
    m_previousPreset = m_presetIndex.exchange(index);
    StoreSettings({false, &m_presetSlots[index]});
  });
}

int32_t MVantorelAudioEffectPlugin::FindFreeSlot(int32_t first) {
  std::array<MXMLItem, kPresetSlotCount> states;
  {
    const MLockGuard slots(&m_slotLock);
    // Copied, so that the lock isn't held while the twin is made and loads one state after
    // another.
    states = m_presetSlots;
  }
  const std::unique_ptr<MVantorelAudioEffectPlugin> reader = CreateTwin();
  const auto store = [&] {
    MXMLItem state;
    reader->StoreSettings({true, &state});
    MPresetReference::RemoveFrom(state);
    return state;
  };
  // As this version would have written it.
  const auto renew = [&](MXMLItem state) {
    reader->StoreSettings({false, &state});
    return store();
  };
  // The inner store has to run first, while the twin is untouched, since each renew loads
  // something into it. References and slots take the same way through load and store, so that they
  // are compared in the same form.
  const MXMLItem initial = renew(store()), initialWithoutDefaults = renew({});
  for (int32_t slot = first; slot < kPresetSlotCount; ++slot) {
    const MXMLItem state = renew(states[slot]);
    if (HasSameContent(state, initial) || HasSameContent(state, initialWithoutDefaults)) return slot;
  }
  return first;
}

void MVantorelAudioEffectPlugin::MoveStateToSlot(int32_t index) {
  {
    const MLockGuard slots(&m_slotLock);
    // Nothing is loaded or stored: the live settings now count as those of the new slot, whose
    // item keeps its old content until the next StorePresetSlot.
    m_presetIndex = index;
  }
  RelayoutEditor();
}

// The audio thread can't load a state.
void MVantorelAudioEffectPlugin::ProcessProgramChange(int32_t offset, double eventPosition, int32_t channel,
                                                      int32_t program) {
  MAudioEffectPluginToAudioPluginAdapter::ProcessProgramChange(offset, eventPosition, channel, program);
  // Higher programs wrap round: 10 asks for slot 2.
  presetSwitch.RequestSlot(program % kPresetSlotCount);
}

// --- State

void MVantorelAudioEffectPlugin::SetAutomationCompatibilityMode(bool on) {
  // Written first, so that the member keeps its value if this throws.
  ChangeGlobalConfiguration(
      [&](MXMLItem& document) { document.SetAttribute(kCompatibilityAttribute, on ? "1" : "0"); });
  automationCompatibilityMode = on;
}

// Hosts store what comes of this: it must not change.
MString MVantorelAudioEffectPlugin::AbbreviateName(const MString& name) const {
  // Applied from top to bottom, each to the result of the one before, so a longer phrase must
  // precede its own beginning: "Shape - Step sequencer - Rate" becomes "Step Rate", but would
  // become "Step sequencer - Rate" with the two swapped.
  static constexpr std::pair<const char*, const char*> kAbbreviations[] = {
      {"Equalizer band", "Band"},
      {"Harmonics semitones", "Semitones"},
      {"Shape - Step sequencer - ", "Step "},
      {"Shape - Step sequencer", "Step sequencer"},
      {"Shape - Transformations - ", "Shape "},
      {" - Follower - ", " Follow "},
      {"Bandpass", "BP"},
      {" - Envelope - ", " Env "},
      {" - Pitch - ", " Pitch "},
      {"Auto-tune", "Tune"},
      {"MultiParameter", "Multi"},
      {" - Parameter ", " Par "},
      {"MIDI controllers - ", ""},
      {"MIDI note controllers - Note controller", "MIDI note"},
  };
  MString abbreviated = name;
  for (const auto& [words, shorter] : kAbbreviations) abbreviated.ReplaceAllNoCase(words, shorter);
  return abbreviated;
}

void MVantorelAudioEffectPlugin::Store(MXMLExchange& exchange) {
  const MHostPause pause(exchange.storing ? nullptr : hostAdapter);  // the upsampling comes before the settings
  const MLockGuard slots(&m_slotLock);
  int32_t factor = GetUpsamplingFactor();
  exchange.ExchangeValue("upsampling", factor);
  {
    MLockGuard processing(&processingLock);
    if (!exchange.storing) highQualityUpsampling = true;
    exchange.ExchangeValue("hqupsampling", highQualityUpsampling);
    exchange.ExchangeValue("AGC", automaticGainCompensation);
  }
  int32_t slot = m_presetIndex;
  exchange.ExchangeValue("PresetIndex", slot);
  // The index is used on the array, so a stored 12 becomes 7 and a stored -1 becomes 0.
  m_presetIndex = std::clamp(slot, 0, kPresetSlotCount - 1);
  for (int32_t i = 0; i < kPresetSlotCount; ++i) {
    // The present slot's settings are the live ones, so its item is neither written nor read here.
    if (i == m_presetIndex) continue;
    const MString name = "Preset" + MString::FromInt64(i);
    if (exchange.storing) {
      exchange.item->GetOrAddSubItem(name)->CopyFrom(m_presetSlots[i]).name = name;
    } else if (const MXMLItem* stored = exchange.item->FindSubItem(name)) {
      m_presetSlots[i].CopyFrom(*stored);
    }
  }
  if (!exchange.storing) SetUpsamplingFactor(std::clamp(factor, 1, kLargestUpsampling));
  MAudioEffectPluginToAudioPluginAdapter::Store(exchange);
}
