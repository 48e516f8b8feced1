/*
 * Fills the list of states from a product's file and hands out the chosen one, decoded. Load comes
 * first; ReadCurrent then needs at least one entry. The index and the editor's flag travel in a
 * sub-item of the plug-in's state: StoreActivePresets writes both but reads only the index, and
 * LoadView reads the flag.
 */
#include "modulation/adapter/MActivePresets.h"

#include "core/ShieldEntry.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLExchange.h"

namespace {

constexpr char kItem[] = "ActivePreset";
constexpr char kEditing[] = "Edit";

}  // namespace

void MActivePresets::Load(const MString& productName) {
  // Reset before the file is looked for, so without one the list is empty and the editor shows
  // everything.
  m_presets.Clear();
  current = 0;
  isEditing = true;
  ShieldEntry("MActivePresets::Load", [&] {
    const MString path = CombinePath(MFile::GetSystemPath(MFile::PathUserData), productName + "presets.active");
    if (!PathExists(path)) return;
    MXMLItem document;
    document.LoadFromFile(path);
    const MString prefix = document.GetAttributeDefault("NamePrefix", {});
    for (MXMLItemIterator it(&document, "preset"); it.Next();) {
      const MXMLItem& preset = *it.GetCurrent();
      m_presets.Append({prefix + preset.GetAttributeDefault("Name", {}), preset.text});
    }
  });
}

void MActivePresets::ReadCurrent(MXMLItem& state) const {
  MXMLItem stored;
  // With three presets an index of 7 reads the last one, and -1 the first.
  stored.text = m_presets[std::clamp(current, 0, Count() - 1)].data;
  MMemoryStream stream;
  stored.GetBinaryValueToStream(stream, false);
  state.LoadFromCompressedOrPlainStream(stream);
}

void MActivePresets::StoreActivePresets(const MXMLExchange& exchange) {
  // A state without this item leaves the index alone.
  if (!exchange.storing && !exchange.item->HasSubItem(kItem)) return;
  const MXMLExchange stored{exchange.storing, exchange.item->GetOrAddSubItem(kItem)};
  if (exchange.storing) stored.ExchangeUnlessDefault(kEditing, isEditing, true);
  stored.ExchangeUnlessDefault("CurrentActivePreset", current);
}

void MActivePresets::LoadView(const MXMLItem& state) {
  MXMLItem none;
  MXMLItem* item = state.FindSubItem(kItem);
  MXMLExchange{false, item ? item : &none}.ExchangeUnlessDefault(kEditing, isEditing, true);
}
