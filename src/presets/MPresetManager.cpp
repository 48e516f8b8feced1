#include "presets/MPresetManager.h"

#include <algorithm>
#include <cmath>

#include "core/MRandom.h"
#include "core/events/PostToUI.h"
#include "io/xml/MXMLExchange.h"
#include "presets/presetItems.h"

namespace {

constexpr char kIndexKey[] = "CurrentPresetIndex";

// Presets hold the index that was current when they were stored, and their owners would load it with the rest.
void ReadSettings(const MXMLItem& preset, MXMLItem& settings) {
  DecompressPresetItem(preset, settings);
  settings.RemoveAttribute(kIndexKey);
  settings.RemoveSubItems(kIndexKey);
}

}  // namespace

void MPresetManagerBase::StoreCurrentPresetIndex(const MXMLExchange& exchange) {
  int32_t index = currentPresetIndex;
  exchange.ExchangeValue(kIndexKey, index);
  if (!exchange.storing) currentPresetIndex = index;
}

// --- Loading

bool MPresetManagerBase::Apply(MXMLItem& settings) {
  if (!LoadSettings(settings)) return false;
  PostToUI(presetChanged, {nullptr, this});
  return true;
}

bool MPresetManagerBase::ApplyPreset(const MXMLItem& preset) {
  MXMLItem settings;
  ReadSettings(preset, settings);
  return Apply(settings);
}

int32_t MPresetManagerBase::GetPresetCount() const {
  MXMLItem root = library.Read();
  return CollectPresetItems(root).Count();
}

std::optional<MPresetEntry> MPresetManagerBase::Load(const std::function<int64_t(int32_t count)>& choose) {
  MXMLItem root = library.Read();
  const MList<MXMLItem*> presets = CollectPresetItems(root);
  const int64_t index = presets.IsEmpty() ? -1 : choose(presets.Count());
  if (index < 0 || index >= presets.Count()) return std::nullopt;
  const MXMLItem& preset = *presets[static_cast<int32_t>(index)];
  MXMLItem settings;
  ReadSettings(preset, settings);
  // Owners that keep the index take it over in one step with the rest: the host may be saving.
  settings.SetAttributeInt64(kIndexKey, index);
  Apply(settings);
  currentPresetIndex = static_cast<int32_t>(index);
  return MPresetEntry(preset);
}

std::optional<MPresetEntry> MPresetManagerBase::LoadPreset(int32_t index) {
  return Load([&](int32_t) { return index; });
}

bool MPresetManagerBase::StepPreset(int32_t step) {
  const auto choose = [&](int64_t count) {
    const int64_t index = int64_t{currentPresetIndex} + step;
    return std::max<int64_t>(index < 0 ? index + 100 * count : index, 0) % count;
  };
  return Load(choose).has_value();
}

bool MPresetManagerBase::LoadAnyRandomPreset() {
  return Load([](int32_t count) { return MRandom::Next() % count; }).has_value();
}

// --- Random settings

MPresetMix MPresetManagerBase::MixRandomPreset() const {
  MXMLItem root = library.Read();
  MXMLItem* const few = root.FindSubItemWithAttribute(kFolderElement, "Name", "Randomizer");
  MXMLItem* const many = root.FindSubItemWithAttribute(kFolderElement, "Name", "Randomizer Multi");
  const bool isMulti = (!few || MRandom::Next() & 1) && many;
  MList<MXMLItem*> candidates = CollectPresetItems(isMulti ? *many : few ? *few : root);
  const int32_t n = candidates.Count();

  MPresetMix mix;
  if (n < 2) return mix;
  const auto pick = [&](MXMLItem& settings) {
    const auto index = static_cast<int32_t>(MRandom::Next() % candidates.Count());
    ReadSettings(*candidates[index], settings);
    candidates.Remove(index);
  };
  pick(mix.settings);
  const int32_t further = isMulti ? std::min(n / 2, 8) : std::clamp(static_cast<int32_t>(std::pow(n, 0.3333)), 1, 5);
  for (int32_t i = 0; i < further; ++i) {
    MXMLItem other;
    pick(other);
    mix.settings.MixRandomly(other, true);
  }
  mix.settings.GetOrAddSubItem("ActivePreset")->SetAttribute("Edit", "1");
  mix.choices = isMulti ? static_cast<int32_t>(std::min<int64_t>(int64_t{n} * n, INT32_MAX)) : n;
  return mix;
}

int32_t MPresetManagerBase::LoadMix(MPresetMix& mix) {
  return mix.choices > 0 && Apply(mix.settings) ? mix.choices : 0;
}

int32_t MPresetManagerBase::LoadRandomPreset() {
  MPresetMix mix = MixRandomPreset();
  return LoadMix(mix);
}

// --- Storing

int32_t MPresetManagerBase::AddPreset(const MString& name, const MPresetFolder& folder) {
  MXMLItem preset(kPresetElement);
  if (names == MPresetNames::Asked) preset.SetAttribute("name", name);
  StoreSettings(preset);
  return library.AddPreset(folder, preset);
}

int32_t MPresetManagerBase::StoreCurrentPreset(const MPresetEntry& replaced) {
  MXMLItem preset = replaced.preset;
  preset.ClearSubItems();
  preset.text.Clear();
  preset.RemoveAttribute("compressed");
  StoreSettings(preset);
  return library.ReplacePreset(replaced, preset);
}
