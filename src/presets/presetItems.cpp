/*
 * Lists, packs, unpacks, compares and merges the elements of a preset library. Unpacking accepts
 * both the plain and the compressed form and gives plain settings. Comparing and merging take the
 * elements as they stand, so the two forms of one preset count as different. The exchange stamp is
 * an ordinary attribute, which therefore takes part in comparisons as well.
 */
#include "presets/presetItems.h"

#include <algorithm>
#include <map>

#include "core/MException.h"
#include "core/text/MLocale.h"
#include "io/files/contents.h"
#include "io/streams/MMemoryStream.h"
#include "io/streams/MZLibStream.h"
#include "io/xml/MMLTokenizer.h"
#include "io/xml/MXMLParser.h"

namespace {

void Collect(MXMLItem& folder, MList<MXMLItem*>& presets) {
  // Presets come before subfolders, and this order defines a preset's index. For a folder with
  // presets A and B and a subfolder with C, the indices are 0, 1 and 2.
  for (MXMLItemIterator it(&folder, kPresetElement); it.Next();) presets.Append(it.GetCurrent());
  for (MXMLItemIterator it(&folder, kFolderElement); it.Next();) Collect(*it.GetCurrent(), presets);
}

// Answers false when the bytes are no zlib stream.
bool Inflate(MStream& bytes, int32_t limit, MMemoryStream& text) {
  MZLibStream zlib(&bytes, false);
  zlib.limit = limit;
  try {
    zlib.CopyTo(text);
    return true;
  } catch (const MException&) {
    // A failure before the stream has advanced means that the bytes aren't zlib data, and the
    // caller may try them as plain text. A later one means a damaged or too large stream and is
    // passed on.
    if (zlib.GetPosition() > 0) throw;
    return false;
  }
}

struct IsBeforeByName {
  bool operator()(const MString& a, const MString& b) const { return MLocale::CompareNoCase(a, b) < 0; }
};
using ItemsByName = std::map<MString, MXMLItem*, IsBeforeByName>;

ItemsByName ListByName(MXMLItem& folder, const char* element, const char* attribute) {
  ItemsByName items;
  for (MXMLItemIterator it(&folder, element); MXMLItem* item = it.Next();) {
    // The map ignores case, and emplace keeps the first entry: of "Air" and "AIR" in one folder,
    // only the earlier is found.
    items.emplace(item->GetRequiredAttribute(attribute), item);
  }
  return items;
}

void Merge(MXMLItem& target, MXMLItem& source, const MString& stamp, MMergeResult& result) {
  const ItemsByName presets = ListByName(target, kPresetElement, "name");
  for (MXMLItemIterator it(&source, kPresetElement); MXMLItem* preset = it.Next();) {
    const auto found = presets.find(preset->GetRequiredAttribute("name"));
    if (found == presets.end()) {
      // A copy is added, so `source` stays as it was and can be merged into a second target. The
      // stamp replaces any index that the copy brought along.
      target.AddSubItem(std::make_unique<MXMLItem>(*preset))->SetAttribute("ExchangeIndex", stamp);
      ++result.added;
    } else if (!IsSameItem(*found->second, *preset)) {
      // The target's own preset wins. One with the same content is counted nowhere.
      ++result.leftOut;
    }
  }
  const ItemsByName folders = ListByName(target, kFolderElement, "Name");
  for (MXMLItemIterator it(&source, kFolderElement); MXMLItem* folder = it.Next();) {
    const auto found = folders.find(folder->GetRequiredAttribute("Name"));
    if (found == folders.end()) {
      // A folder that the target lacks comes over whole, and all presets at any depth in it are
      // stamped and counted.
      result.added += StampPresetsForExchange(*target.AddSubItem(std::make_unique<MXMLItem>(*folder)), true, stamp);
    } else {
      Merge(*found->second, *folder, stamp, result);
    }
  }
}

}  // namespace

MString GetFolderName(const MXMLItem& folder) { return folder.GetAttributeDefault("Name", ""); }

MList<MXMLItem*> CollectPresetItems(MXMLItem& folder) {
  MList<MXMLItem*> presets;
  Collect(folder, presets);
  return presets;
}

int32_t CompressPresetItems(MXMLItem& root) {
  int32_t count = 0;
  for (MXMLItemTreeIterator it(&root); MXMLItem* item = it.Next();) {
    if (MLocale::CompareNoCase(item->name, kPresetElement) != 0) continue;
    if (!item->HasAttribute("name")) continue;
    const MString name = item->GetAttribute();
    const MString stamp = item->GetAttributeDefault("ExchangeIndex", {});
    if (item->HasAttribute("compressed")) continue;
    MMemoryStream body;
    item->SaveToCompressedOrPlainStream(body, "utf-8");
    // The body has to be written before this, because Clear empties the element that it is made
    // from.
    item->Clear();
    item->SetAttribute("name", name);
    item->SetAttribute("compressed", "1");
    // Repeated outside the packed body, so that the exchange can tell marked presets without
    // unpacking them.
    if (!stamp.IsEmpty()) item->SetAttribute("ExchangeIndex", stamp);
    item->SetBinaryValueFromStream(body, false);
    ++count;
  }
  return count;
}

void DecompressPresetItem(const MXMLItem& preset, MXMLItem& settings) {
  // The attribute's presence decides, whatever its value.
  if (!preset.FindAttribute("compressed")) {
    settings = preset;
    return;
  }
  MMemoryStream body;
  preset.GetBinaryValueToStream(body, false);
  UnpackDocument(body, MZLibStream::kLargestDocument, settings);
}

void UnpackDocument(MMemoryStream& bytes, int32_t limit, MXMLItem& document) {
  MMemoryStream inflated;
  bytes.Seek(0, MStream::FromStart);
  const bool isUnpacked = Inflate(bytes, limit, inflated);
  MMemoryStream& text = isUnpacked ? inflated : bytes;
  // Either stream has to be rewound: the inflated one stands at its end after writing, and the
  // failed attempt may have moved the original.
  text.Seek(0, MStream::FromStart);
  ParseWholeDocument(document, text, isUnpacked ? MMLTokenizer::kMostUnpackedTokens : MMLTokenizer::kMostTokens);
}

bool ForgetSamplePaths(MXMLItem& settings) {
  constexpr char kPath[] = "SampleFilePath";
  bool hasPaths = false;
  for (MXMLItemTreeIterator it(&settings); MXMLItem* item = it.Next();) {
    if (item->GetAttributeDefault(kPath, "").IsEmpty()) continue;
    item->SetAttribute(kPath, "");
    hasPaths = true;
  }
  return hasPaths;
}

// Order counts for attributes and sub-items, and case counts for names, so the same attributes in
// another order make two items different.
bool IsSameItem(const MXMLItem& a, const MXMLItem& b) {
  const auto isSameAttribute = [](const MAttribute& x, const MAttribute& y) {
    return x.name == y.name && x.value == y.value;
  };
  const auto isSameSubItem = [](const MXMLItem* x, const MXMLItem* y) { return IsSameItem(*x, *y); };
  return a.text == b.text && a.name == b.name &&
         std::ranges::equal(a.GetAttributes(), b.GetAttributes(), isSameAttribute) &&
         std::ranges::equal(a.GetSubItems(), b.GetSubItems(), isSameSubItem);
}

MXMLItem WithoutExchangeMarks(MXMLItem item) {
  MXMLItemTreeIterator it(&item);
  // The iterator stands on `item` itself before the first Next, so a plain while loop would leave
  // the marks of the root in place.
  do {
    it.GetCurrent()->RemoveAttribute("ExchangeIndex");
    it.GetCurrent()->RemoveAttribute("LastOnlineExchange");
  } while (it.Next());
  return item;
}

int32_t StampPresetsForExchange(MXMLItem& folder, bool all, const MString& value) {
  int32_t count = 0;
  for (MXMLItem* preset : CollectPresetItems(folder)) {
    // Without `all`, existing marks are kept: of three presets with one marked, two are stamped
    // and counted.
    if (!all && preset->HasAttribute("ExchangeIndex")) continue;
    preset->SetAttribute("ExchangeIndex", value);
    ++count;
  }
  return count;
}

MMergeResult MergePresetItems(MXMLItem& target, MXMLItem& source, int64_t exchangeIndex) {
  MMergeResult result;
  Merge(target, source, MString::FromInt64(exchangeIndex), result);
  return result;
}
