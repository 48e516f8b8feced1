/*
 * Mirrors the folders of a library document as tree nodes that refer to its elements, so the
 * document must outlive them.
 */
#include "presets/editor/MPresetTree.h"

#include "core/text/Translate.h"
#include "gui/content/MContentDataRef.h"
#include "presets/presetItems.h"

MPresetTree::MPresetTree(MXMLItem& folder) : element(folder) {
  for (MXMLItemIterator it(&folder, kFolderElement); it.Next();) EmplaceChild(*it.GetCurrent());
}

MPresetTree* MPresetTree::FindByData(const MXMLItem* folder) {
  MPresetTree* found = folder == &element ? this : nullptr;
  // Compares addresses, depth first: an element of another copy isn't found, and null gives null.
  for (int32_t i = 0; !found && i < GetChildCount(); ++i) found = GetChild(i)->FindByData(folder);
  return found;
}

MString MPresetTree::GetIdentifier() const { return GetParent() ? GetFolderName(element) : MString(); }

MContentDataRef MPresetTree::GetContent() const {
  return GetParent() ? GetIdentifier() : MContentDataRef(Translate("Default")).WithFont(MStdFont::Italic);
}
