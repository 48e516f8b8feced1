/*
 * Finds folders and presets again in a library that may have changed since they were seen, and
 * carries out each change on a freshly read document. Changes asked for by the user go through
 * Edit, which puts up with a damaged file and compresses presets before saving; the others go
 * through Update, which throws for one. Both end in ChangeFile, where the callback's answer
 * decides whether the document is saved. A folder is known by its path and a preset by its
 * contents, so neither holds a pointer into a document.
 */
#include "presets/MPresetLibrary.h"

#include <filesystem>

#include "core/MException.h"
#include "core/ShieldEntry.h"
#include "core/text/MFormat.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "io/files/MFile.h"
#include "io/files/contents.h"
#include "io/xml/sharedFiles.h"
#include "presets/presetItems.h"

namespace {

enum class Damage { Throws, IsKeptAside };

constexpr char kRootSuffix[] = "presets";  // of a library's root element, behind the prefix
constexpr char kKindKey[] = "Library";     // the prefix, in the file of a single folder

[[noreturn]] void ThrowDamaged(const MString& file) {
  ThrowInvalidContents(Format("The preset library \"{0}\" is damaged.", ToShownPath(file)));
}

bool ChangeFile(const MString& file, const MString& rootName, Damage damage, const MPresetLibrary::Change& change) {
  return ChangeSharedFile(file, rootName, [&](MXMLItem& root, bool isWhole) {
    if (!isWhole && damage == Damage::Throws) ThrowDamaged(file);
    return change(root);
  });
}

}  // namespace

// --- Finding things again

MPresetFolder::MPresetFolder(const MXMLItem& folder) {
  // Walks from the folder up to the root, so each step goes in at the front. The second "Bass"
  // inside "Synth" gives {Synth, 0}, {Bass, 1}. The root has no parent and gives no steps, which
  // is what IsTop asks for.
  for (const MXMLItem* item = &folder; item->GetParent(); item = item->GetParent()) {
    Step step{GetFolderName(*item), 0};
    for (MXMLItemIterator it(item->GetParent(), kFolderElement); it.Next() && it.GetCurrent() != item;) {
      step.namesakes += GetFolderName(*it.GetCurrent()) == step.name;
    }
    m_steps.insert(m_steps.begin(), step);
  }
}

MXMLItem* MPresetFolder::Find(MXMLItem& root) const {
  MXMLItem* folder = &root;
  for (const Step& step : m_steps) {
    MXMLItemIterator it(folder, kFolderElement);
    int32_t skipped = 0;
    do {
      folder = it.Next();
      // For a step with one namesake, the first match is passed over and the second ends the loop.
      // When fewer folders of that name are left than the step counts, the folder is held to be
      // gone.
      if (!folder) return nullptr;
    } while (GetFolderName(*folder) != step.name || skipped++ < step.namesakes);
  }
  return folder;
}

// Drops steps from the innermost end until the rest of the path can be found. It must end, since a
// path without steps leads to the root.
MXMLItem& MPresetFolder::FindNearest(MXMLItem& root) const {
  MPresetFolder folder = *this;
  while (!folder.Find(root)) folder.m_steps.pop_back();
  return *folder.Find(root);
}

MXMLItem* MPresetEntry::Find(MXMLItem& root) const {
  MXMLItem* parent = folder.Find(root);
  if (!parent) return nullptr;
  // Exchange marks are left out on both sides, so a preset that has gained or lost them since is
  // still recognised. Any other difference means that the preset isn't found, and of several equal
  // ones the first is taken.
  const MXMLItem sought = WithoutExchangeMarks(preset);
  MXMLItemIterator it(parent, kPresetElement);
  MXMLItem* found = it.Next();
  while (found && !IsSameItem(WithoutExchangeMarks(*found), sought)) found = it.Next();
  return found;
}

// --- Reading

MString MPresetLibrary::GetLibraryFileName() const {
  const MString folder = MFile::GetSystemPath(MFile::PathUserData);
  const MString file = CombinePath(folder, GetLibraryName());
  const MString legacy = CombinePath(GetPathDirectory(folder), GetLibraryName());
  if (PathExists(legacy) && PathExists(file)) ShieldEntry("Merge", [&] { MergeLegacyFile(file, legacy); });
  return file;
}

void MPresetLibrary::MergeLegacyFile(const MString& file, const MString& legacy) const {
  // A link may have joined the two places, or a mount: then there is one file.
  const std::filesystem::path place = PathToNative(file), oldPlace = PathToNative(legacy);
  // Merging a file with itself would end in deleting the only copy, so this must come before
  // anything is read or removed.
  if (canonical(place) == canonical(oldPlace) || equivalent(place.parent_path(), oldPlace.parent_path())) return;
  // The same file with a single link is reached by two paths. With more links these can be two
  // names for it, and then the old name can go while the contents stay.
  if (equivalent(place, oldPlace) && hard_link_count(oldPlace) == 1) return;
  MXMLItem old;
  const bool isWhole = ReadSharedFile(legacy, old);
  MMergeResult merged;
  // A damaged library throws here, before the old file is touched. When all the old presets are
  // there already, nothing is added and nothing is written.
  ChangeFile(file, m_prefix + "presets", Damage::Throws, [&](MXMLItem& root) {
    merged = MergePresetItems(root, old, 0);
    return merged.added > 0;
  });
  // Only now are the merged presets in the library, so the old file may go. If it couldn't be read
  // to its end, or some presets were left out, it is renamed instead: what it holds is kept, and
  // it isn't merged again at the next call.
  if (isWhole && merged.leftOut == 0) {
    MFile::DeleteFile(legacy);
  } else {
    MFile::RenameFile(legacy, FindFreePath(legacy + ".merged"));
  }
}

MXMLItem MPresetLibrary::Read() const {
  MXMLItem root(m_prefix + "presets");
  const MString file = GetLibraryFileName();
  ShieldEntry("MPresetLibrary::Read", [&] { ReadSharedFile(file, root); });
  return root;
}

MXMLItem MPresetLibrary::ReadWhole() const {
  MXMLItem root(m_prefix + "presets");
  const MString file = GetLibraryFileName();
  if (!ReadSharedFile(file, root)) ThrowDamaged(file);
  return root;
}

// --- Changing

bool MPresetLibrary::Update(const Change& change) const {
  return ChangeFile(GetLibraryFileName(), m_prefix + "presets", Damage::Throws, change);
}

void MPresetLibrary::CompressPresets() const {
  // The count of newly compressed presets decides about saving, so a library with nothing left to
  // compress isn't rewritten.
  Update([](MXMLItem& root) { return CompressPresetItems(root) > 0; });
}

bool MPresetLibrary::Edit(const Change& change) const {
  return ChangeFile(GetLibraryFileName(), m_prefix + "presets", Damage::IsKeptAside, [&](MXMLItem& root) {
    // A change that found nothing to do leaves before the compression, and the file isn't saved
    // for its sake.
    if (!change(root)) return false;
    CompressPresetItems(root);
    return true;
  });
}

bool MPresetLibrary::EditFolder(const MPresetFolder& folder, const MXMLItem* shown,
                                const std::function<void(MXMLItem&)>& change) const {
  return Edit([&](MXMLItem& root) {
    MXMLItem* found = folder.Find(root);
    if (!found) return false;
    // Compares under the lock, with the document about to be changed. If another process has added
    // a preset to the folder since it was shown, nothing is deleted or replaced.
    if (shown && !IsSameItem(WithoutExchangeMarks(*found), WithoutExchangeMarks(*shown))) return false;
    change(*found);
    return true;
  });
}

MPresetReference MPresetLibrary::AddPreset(const MPresetFolder& folder, const MXMLItem& preset) const {
  MPresetReference added;
  Edit([&](MXMLItem& root) {
    // The reference is made from the element in its new place, not from `preset`, because it needs
    // the folders above and the other presets of the library. It stays right when Edit compresses
    // afterwards, as its sum is the same for both forms.
    added = MPresetReference(*folder.FindNearest(root).AddSubItem(std::make_unique<MXMLItem>(preset)));
    return true;
  });
  return added;
}

std::optional<MPresetReference> MPresetLibrary::ReplacePreset(const MPresetEntry& entry, const MXMLItem& preset) const {
  std::optional<MPresetReference> replaced;
  Edit([&](MXMLItem& root) {
    MXMLItem* found = entry.Find(root);
    // Copies first and makes the reference from the result, so that it tells the new contents.
    if (found) replaced.emplace(found->CopyFrom(preset));
    return found != nullptr;
  });
  return replaced;
}

bool MPresetLibrary::DeletePreset(const MPresetEntry& entry) const {
  return Edit([&](MXMLItem& root) {
    MXMLItem* found = entry.Find(root);
    if (!found) return false;
    found->Delete();
    return true;
  });
}

bool MPresetLibrary::AddFolder(const MPresetFolder& parent, const MString& name) const {
  return Edit([&](MXMLItem& root) {
    // A name already in use is no obstacle, since paths count namesakes.
    parent.FindNearest(root).AddSubItem(kFolderElement)->SetAttribute("Name", name);
    return true;
  });
}

bool MPresetLibrary::RenameFolder(const MPresetFolder& folder, const MString& name) const {
  return EditFolder(folder, nullptr, [&](MXMLItem& found) { found.SetAttribute("Name", name); });
}

bool MPresetLibrary::DeleteFolder(const MPresetFolder& folder, const MXMLItem* shown) const {
  // The root can't be deleted, only emptied or filled by an import.
  return !folder.IsTop() && EditFolder(folder, shown, [](MXMLItem& found) { found.Delete(); });
}

// --- Files that hold a folder

MXMLItem MPresetLibrary::ExportFolder(const MXMLItem& folder) const {
  MXMLItem contents = folder;
  // The root's name already tells the kind, as in "mcolorpresets". A folder's element has no such
  // name, so the prefix is written into it for CheckImport to compare.
  if (folder.GetParent()) contents.SetAttribute(kKindKey, m_prefix);
  return contents;
}

void MPresetLibrary::CheckImport(const MXMLItem& contents) const {
  // Without an attribute the kind counts as this library's own, so files that don't tell theirs
  // are let in.
  MString kind = contents.GetAttributeDefault(kKindKey, m_prefix);
  // Libraries are named for what they hold; "presets" is one that lost its name.
  const int32_t prefixLength = contents.name.Length() - MString(kRootSuffix).Length();
  // "mcolorpresets" has 13 characters and the suffix 7, which leaves the first 6, "mcolor", as the
  // kind. A name that fits goes before the attribute.
  if (prefixLength > 0 && MLocale::CompareNoCase(contents.name.Mid(prefixLength), kRootSuffix) == 0) {
    kind = contents.name.Mid(0, prefixLength);
  }
  if (MLocale::CompareNoCase(kind, m_prefix) != 0) {
    ThrowInvalidContents("The file contains presets of another kind.");
  }
  // An import clears the folder first, so a file with nothing to put there would merely empty it.
  if (!contents.FindSubItem(kPresetElement) && !contents.FindSubItem(kFolderElement)) {
    ThrowInvalidContents("The file doesn't contain any presets.");
  }
}

bool MPresetLibrary::ImportFolder(const MPresetFolder& folder, const MXMLItem& contents, const MXMLItem* shown) const {
  // Throws before the library is locked or read.
  CheckImport(contents);
  return EditFolder(folder, shown, [&](MXMLItem& found) {
    // Only what is inside is exchanged; the folder keeps its own name and place.
    found.ClearSubItems();
    found.CopySubItems(contents);
  });
}
