#include "presets/MPresetLibrary.h"

#include <algorithm>

#include "core/MException.h"
#include "core/ShieldEntry.h"
#include "core/text/MFormat.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "io/files/MFileLock.h"
#include "io/files/contents.h"
#include "io/streams/MStdFileStream.h"
#include "io/xml/MXMLParser.h"
#include "presets/presetItems.h"

namespace {

enum class Damage { Throws, IsKeptAside };

// Answers false for a file that is cut off or broken; `root` then holds its beginning. Throws when it can't be opened.
bool ReadFile(const MString& file, MXMLItem& root) {
  if (!PathExists(file)) return true;
  MStdFileStream stream(file, MStdFileStream::ForReading);
  try {
    return root.LoadAsFarAsItGoes(stream) != MXMLItem::Extent::CutOff;
  } catch (const MException&) {
    return false;
  }
}

[[noreturn]] void ThrowDamaged(const MString& file) {
  ThrowInvalidContents(Format("The preset library \"{0}\" is damaged.", file));
}

// The first of name, name2, name3 ... that is free.
MString FindFreeName(const MString& name) {
  MString free = name;
  for (int32_t i = 2; PathExists(free); ++i) free = name + MString::FromInt64(i);
  return free;
}

int32_t CountLevels(const MXMLItem& item) {
  int32_t below = 0;
  for (const MXMLItem* subItem : item.GetSubItems()) below = std::max(below, CountLevels(*subItem));
  return below + 1;
}

// The one way in which a library is written.
bool ChangeFile(const MString& file, const MString& rootName, Damage damage, const MPresetLibrary::Change& change) {
  MFile::CreatePath(GetPathDirectory(file));
  const MFileLock lock(file + ".lock");
  MXMLItem root(rootName);
  const bool isWhole = ReadFile(file, root);
  if (!isWhole && damage == Damage::Throws) ThrowDamaged(file);
  if (!change(root)) return false;
  // It could never be read again.
  if (CountLevels(root) > MXMLParser::kDeepest) ThrowInvalidContents("Too many nested elements.");
  if (!isWhole) ReplaceFile(FindFreeName(file + ".damaged"), [&](MStream& copy) { AppendFileToStream(file, copy); });
  root.SaveToFile(file, false, "utf-8");
  return true;
}

}  // namespace

// --- Finding things again

MPresetFolder::MPresetFolder(const MXMLItem& folder) {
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
      if (!folder) return nullptr;
    } while (GetFolderName(*folder) != step.name || skipped++ < step.namesakes);
  }
  return folder;
}

MXMLItem* MPresetEntry::Find(MXMLItem& root) const {
  MXMLItem* parent = folder.Find(root);
  if (!parent) return nullptr;
  MXMLItemIterator it(parent, kPresetElement);
  MXMLItem* found = it.Next();
  while (found && !IsSameItem(*found, preset)) found = it.Next();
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
  MXMLItem old;
  const bool isWhole = ReadFile(legacy, old);
  MMergeResult merged;
  ChangeFile(file, m_prefix + "presets", Damage::Throws, [&](MXMLItem& root) {
    merged = MergePresetItems(root, old, 0);
    return merged.added > 0;
  });
  if (isWhole && merged.leftOut == 0) {
    MFile::DeleteFile(legacy);
  } else {
    MFile::RenameFile(legacy, FindFreeName(legacy + ".merged"));
  }
}

MXMLItem MPresetLibrary::Read() const {
  MXMLItem root(m_prefix + "presets");
  const MString file = GetLibraryFileName();
  ShieldEntry("MPresetLibrary::Read", [&] { ReadFile(file, root); });
  return root;
}

MXMLItem MPresetLibrary::ReadWhole() const {
  MXMLItem root(m_prefix + "presets");
  const MString file = GetLibraryFileName();
  if (!ReadFile(file, root)) ThrowDamaged(file);
  return root;
}

// --- Changing

bool MPresetLibrary::Update(const Change& change) const {
  return ChangeFile(GetLibraryFileName(), m_prefix + "presets", Damage::Throws, change);
}

void MPresetLibrary::CompressPresets() const {
  Update([](MXMLItem& root) { return CompressPresetItems(root) > 0; });
}

bool MPresetLibrary::Edit(const Change& change) const {
  return ChangeFile(GetLibraryFileName(), m_prefix + "presets", Damage::IsKeptAside, [&](MXMLItem& root) {
    if (!change(root)) return false;
    CompressPresetItems(root);
    return true;
  });
}

bool MPresetLibrary::EditFolder(const MPresetFolder& folder, const std::function<void(MXMLItem&)>& change) const {
  return Edit([&](MXMLItem& root) {
    MXMLItem* found = folder.Find(root);
    if (found) change(*found);
    return found != nullptr;
  });
}

int32_t MPresetLibrary::AddPreset(const MPresetFolder& folder, const MXMLItem& preset) const {
  int32_t index = -1;
  Edit([&](MXMLItem& root) {
    MXMLItem* found = folder.Find(root);
    if (found) index = FindPresetIndex(root, found->AddSubItem(std::make_unique<MXMLItem>(preset)));
    return found != nullptr;
  });
  return index;
}

int32_t MPresetLibrary::ReplacePreset(const MPresetEntry& entry, const MXMLItem& preset) const {
  int32_t index = -1;
  Edit([&](MXMLItem& root) {
    MXMLItem* found = entry.Find(root);
    if (found) index = FindPresetIndex(root, &found->CopyFrom(preset));
    return found != nullptr;
  });
  return index;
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
  return EditFolder(parent, [&](MXMLItem& found) { found.AddSubItem(kFolderElement)->SetAttribute("Name", name); });
}

bool MPresetLibrary::RenameFolder(const MPresetFolder& folder, const MString& name) const {
  return EditFolder(folder, [&](MXMLItem& found) { found.SetAttribute("Name", name); });
}

bool MPresetLibrary::DeleteFolder(const MPresetFolder& folder) const {
  return Edit([&](MXMLItem& root) {
    MXMLItem* found = folder.Find(root);
    if (!found || found == &root) return false;
    found->Delete();
    return true;
  });
}

bool MPresetLibrary::ImportFolder(const MPresetFolder& folder, const MXMLItem& contents) const {
  return EditFolder(folder, [&](MXMLItem& found) {
    found.ClearSubItems();
    found.CopySubItems(contents);
  });
}
