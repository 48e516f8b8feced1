/*
 * Moves settings between their owner and the library, which is read afresh for each call that
 * needs it. Loading by index, by step or at random differs only in the function that chooses: Load
 * reads the library, asks it for an index and hands the element to LoadPreset, which unpacks it,
 * gives it to the owner and notes it as current. The lock guards just the two references, and is
 * never held while a file is read or the owner is called.
 */
#include "presets/MPresetManager.h"

#include <algorithm>
#include <cmath>

#include "core/MRandom.h"
#include "core/events/PostToUI.h"
#include "io/xml/MXMLExchange.h"
#include "presets/presetItems.h"

namespace {

// Presets tell which one was current when they were stored, and their owners would load that with the rest.
void ReadSettings(const MXMLItem& preset, MXMLItem& settings) {
  DecompressPresetItem(preset, settings);
  MPresetReference::RemoveFrom(settings);
}

}  // namespace

// --- The current preset

MPresetReference MPresetManagerBase::GetCurrentPreset() const {
  const MLockGuard guard(&m_currentLock);
  return m_current;
}

void MPresetManagerBase::SetCurrentPreset(const MPresetReference& preset) {
  const MLockGuard guard(&m_currentLock);
  m_current = preset;
  // Choosing a preset ends the detour by a damaged one, so the next step counts from the current
  // preset again.
  m_damaged.reset();
}

MXMLItem* MPresetManagerBase::FindCurrentPreset(MXMLItem& root) {
  const MPresetReference current = GetCurrentPreset();
  const MList<MXMLItem*> presets = CollectPresetItems(root);
  const int32_t index = current.Find(presets);
  if (index < 0) return nullptr;
  const MPresetReference found(*presets[index]);
  const MLockGuard guard(&m_currentLock);
  // The search ran without the lock, and another thread may have chosen a preset meanwhile. Its
  // choice must not be overwritten by what was found for the old one.
  if (m_current == current) m_current = found;  // an old state told only its number, which moves
  return presets[index];
}

void MPresetManagerBase::StoreCurrentPresetIndex(const MXMLExchange& exchange) {
  // The exchange works on a copy, so the lock isn't held while the owner's storage is read or
  // written.
  MPresetReference preset = GetCurrentPreset();
  preset.Store(exchange);
  if (!exchange.storing) SetCurrentPreset(preset);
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

void MPresetManagerBase::LoadPreset(MXMLItem& preset) {
  // Made while the element still stands in its document, as the unpacked settings have no folders
  // or neighbours to tell.
  MPresetReference chosen(preset);
  try {
    MXMLItem settings;
    ReadSettings(preset, settings);
    // Owners that keep the reference take it over in one step with the rest: the host may be saving.
    chosen.Store({true, &settings});
    Apply(settings);
  } catch (const MException&) {
    const MLockGuard guard(&m_currentLock);
    // The current preset stays, but the next step starts from the damaged one. Otherwise each step
    // would run into it again and never get past.
    m_damaged = chosen;
    throw;
  }
  SetCurrentPreset(chosen);
}

std::optional<MPresetEntry> MPresetManagerBase::Load(
    const std::function<int32_t(const MList<MXMLItem*>& presets)>& choose) {
  MXMLItem root = library.Read();
  const MList<MXMLItem*> presets = CollectPresetItems(root);
  const int32_t index = presets.IsEmpty() ? -1 : choose(presets);
  if (index < 0 || index >= presets.Count()) return std::nullopt;
  LoadPreset(*presets[index]);
  // The entry copies the preset and its path, because the elements in `presets` end with `root`.
  return MPresetEntry(*presets[index]);
}

std::optional<MPresetEntry> MPresetManagerBase::LoadPreset(int32_t index) {
  return Load([&](const MList<MXMLItem*>&) { return index; });
}

bool MPresetManagerBase::StepPreset(int32_t step) {
  // A save waits for this lock, and blocks may wait for the save.
  MPresetReference from;
  {
    const MLockGuard guard(&m_currentLock);
    from = m_damaged.value_or(m_current);
  }
  const auto choose = [&](const MList<MXMLItem*>& presets) {
    const int32_t count = presets.Count();
    int32_t index = from.FindNext(presets, step);
    // Adding `count` keeps the sum from going negative: with 5 presets, a step of -1 from index 0
    // gives (0 - 1 + 5) % 5 = 4. After `count` presets at most the search ends, even if none fits.
    for (int32_t i = 1; i < count && !Fits(*presets[index]); ++i) index = (index + step % count + count) % count;
    return Fits(*presets[index]) ? index : -1;
  };
  return Load(choose).has_value();
}

bool MPresetManagerBase::LoadAnyRandomPreset() {
  const auto choose = [this](const MList<MXMLItem*>& presets) {
    // Holds places in the whole list, as Load expects them. If only presets 1 and 4 fit, the
    // answer is 1 or 4, not 0 or 1.
    std::vector<int32_t> fitting;
    for (int32_t i = 0; i < presets.Count(); ++i) {
      if (Fits(*presets[i])) fitting.push_back(i);
    }
    return fitting.empty() ? -1 : fitting[MRandom::Next() % fitting.size()];
  };
  return Load(choose).has_value();
}

// --- Random settings

MPresetMix MPresetManagerBase::MixRandomPreset() const {
  MXMLItem root = library.Read();
  MXMLItem* const few = root.FindSubItemWithAttribute(kFolderElement, "Name", "Randomizer");
  MXMLItem* const many = root.FindSubItemWithAttribute(kFolderElement, "Name", "Randomizer Multi");
  // With both folders a coin decides; with one, that one is taken; with neither, the whole library
  // serves.
  const bool isMulti = (!few || MRandom::Next() & 1) && many;
  MList<MXMLItem*> candidates;
  for (MXMLItem* preset : CollectPresetItems(isMulti ? *many : few ? *few : root)) {
    if (Fits(*preset)) candidates.Append(preset);
  }
  const int32_t n = candidates.Count();

  MPresetMix mix;
  if (n < 2) return mix;
  const auto pick = [&](MXMLItem& settings) {
    const auto index = static_cast<int32_t>(MRandom::Next() % candidates.Count());
    ReadSettings(*candidates[index], settings);
    // Taken out so that no preset is crossed with itself. The candidates can't run out, since
    // `further` is less than n for every n from 2 up.
    candidates.Remove(index);
  };
  pick(mix.settings);
  // For "Randomizer Multi", 6 candidates give 3 further presets, and 16 or more give 8. Otherwise
  // it is about the cube root, rounded down: 2 for 10 candidates, 4 for 100, and at most 5.
  const int32_t further = isMulti ? std::min(n / 2, 8) : std::clamp(static_cast<int32_t>(std::pow(n, 0.3333)), 1, 5);
  for (int32_t i = 0; i < further; ++i) {
    MXMLItem other;
    pick(other);
    mix.settings.MixRandomly(other, true);
  }
  mix.settings.GetOrAddSubItem("ActivePreset")->SetAttribute("Edit", "1");
  // Multiplied in 64 bits, since 50000 presets already make 2500000000, more than an int32_t
  // holds; the result is capped.
  mix.choices = isMulti ? static_cast<int32_t>(std::min<int64_t>(int64_t{n} * n, INT32_MAX)) : n;
  return mix;
}

int32_t MPresetManagerBase::LoadMix(MPresetMix& mix) {
  // An empty mix is turned away before Apply, so the owner never gets settings without contents.
  return mix.choices > 0 && Apply(mix.settings) ? mix.choices : 0;
}

int32_t MPresetManagerBase::LoadRandomPreset() {
  MPresetMix mix = MixRandomPreset();
  return LoadMix(mix);
}

// --- Storing

MPresetReference MPresetManagerBase::AddPreset(const MString& name, const MPresetFolder& folder) {
  MXMLItem preset(kPresetElement);
  if (names == MPresetNames::Asked) preset.SetAttribute("name", name);
  StoreSettings(preset);
  return library.AddPreset(folder, preset);
}

std::optional<MPresetReference> MPresetManagerBase::StoreCurrentPreset(const MPresetEntry& replaced) {
  // Starts from the old element to keep its name and other attributes, then takes out its
  // contents. The "compressed" mark must go too, or the fresh settings would pass for packed ones.
  MXMLItem preset = replaced.preset;
  preset.ClearSubItems();
  preset.text.Clear();
  preset.RemoveAttribute("compressed");
  StoreSettings(preset);
  // The library looks for the old contents, so a preset that was changed elsewhere in the meantime
  // isn't overwritten, and the answer is nothing.
  return library.ReplacePreset(replaced, preset);
}
