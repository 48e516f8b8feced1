#include "presets/MPresetReference.h"

#include <algorithm>

#include "core/MException.h"
#include "io/streams/MMD5Stream.h"
#include "io/xml/MXMLExchange.h"
#include "presets/presetItems.h"

namespace {

constexpr char kIndexKey[] = "CurrentPresetIndex";
constexpr char kNamesKey[] = "CurrentPreset";
constexpr char kSumKey[] = "CurrentPresetSum";

MString GetName(const MXMLItem& preset) { return preset.GetAttributeDefault("name", {}); }

void AppendFolders(const MXMLItem& item, MString& names) {
  const MXMLItem* folder = item.GetParent();
  if (!folder || !folder->GetParent()) return;
  AppendFolders(*folder, names);
  names.Append(GetFolderName(*folder));
  names.Append("\n");
}

MString GetNames(const MXMLItem& preset) {
  MString names;
  AppendFolders(preset, names);
  names.Append(GetName(preset));
  return names;
}

// The same for both forms of a preset.
MString GetSum(const MXMLItem& preset) {
  MXMLItem settings;
  try {
    DecompressPresetItem(preset, settings);
  } catch (const MException&) {
    settings = preset;
  }
  settings.RemoveAttribute("ExchangeIndex");
  MMD5Stream sum;
  settings.SaveToStream(sum, true, "utf-8");
  sum.Finish();
  return sum.GetDigestText();
}

}  // namespace

MPresetReference::MPresetReference(MXMLItem& preset) : m_names(GetNames(preset)) {
  MXMLItem* root = &preset;
  while (root->GetParent()) root = root->GetParent();
  const MList<MXMLItem*> presets = CollectPresetItems(*root);
  m_index = static_cast<int32_t>(std::ranges::find(presets, &preset) - presets.begin());
  const MString name = GetName(preset);
  const auto isNamesake = [&](const MXMLItem* other) {
    return other != &preset && GetName(*other) == name && GetNames(*other) == m_names;
  };
  if (name.IsEmpty() || std::ranges::any_of(presets, isNamesake)) m_sum = GetSum(preset);
}

int32_t MPresetReference::Find(const MList<MXMLItem*>& presets) const {
  // 0 is also what those tell that have never loaded any.
  if (IsNumberOnly()) return m_index > 0 && m_index < presets.Count() ? m_index : -1;
  // A stranger's library may hold thousands of one name, and each unpacks to a thousand times its size.
  int32_t unpackingsLeft = 16;
  const auto isMeant = [&](int32_t index) {
    if (index < 0 || index >= presets.Count() || GetNames(*presets[index]) != m_names) return false;
    if (m_sum.IsEmpty()) return true;
    if (presets[index]->FindAttribute("compressed") && --unpackingsLeft < 0) return false;
    return GetSum(*presets[index]) == m_sum;
  };
  // Several may hold the same, and then it is the one where it stood. One that was alone has got namesakes behind it.
  const int32_t start = m_sum.IsEmpty() ? 0 : std::clamp(m_index, 0, std::max(presets.Count() - 1, 0));
  for (int32_t distance = 0; distance < presets.Count(); ++distance) {
    for (const int32_t index : {start - distance, start + distance}) {
      if (isMeant(index)) return index;
    }
  }
  return -1;
}

int32_t MPresetReference::FindNext(const MList<MXMLItem*>& presets, int32_t step) const {
  const int64_t count = presets.Count();
  int64_t index = Find(presets);
  // When it has been deleted, the next one has taken its place.
  if (index < 0) index = !IsNumberOnly() && step > 0 ? int64_t{m_index} - 1 : m_index;
  index += step;
  return static_cast<int32_t>(std::max<int64_t>(index < 0 ? index + 100 * count : index, 0) % count);
}

void MPresetReference::Store(const MXMLExchange& exchange) {
  if (!exchange.storing && !exchange.item->HasAttribute(kIndexKey)) return;
  exchange.ExchangeValue(kIndexKey, m_index);
  exchange.ExchangeUnlessDefault(kNamesKey, m_names);
  exchange.ExchangeUnlessDefault(kSumKey, m_sum);
}

void MPresetReference::RemoveFrom(MXMLItem& settings) {
  for (const char* key : {kIndexKey, kNamesKey, kSumKey}) {
    settings.RemoveAttribute(key);
    settings.RemoveSubItems(key);
  }
}
