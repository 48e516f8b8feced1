#include "widgets/files/MFileListBox.h"

#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "gui/layouts/MLayoutSide.h"
#include "io/files/MFile.h"
#include "widgets/files/fileCommands.h"

MContentDataRef MFileListBoxItem::GetContent() const {
  if (!icon.IsEmpty()) {
    return MContentDataRef(displayName, icon.GetPicture()).WithTextFlags(MContentDataRef::kOneLine);
  }
  if (isDirectory) return MContentDataRef(displayName, MStdIcon::Directory).WithTextFlags(MContentDataRef::kOneLine);
  return displayName;
}

MFileListBox::MFileListBox(MControl* parentControl, const MString& listName, MFileListOptions options)
    : MListBoxT(parentControl, listName), m_options(std::move(options)) {
  if (m_options.icons) SetItemHeight(std::max(GetUnscaledItemHeight(), kRowHeightWithIcons));
}

void MFileListBox::SetDirectory(const MString& path, const MFileFilterList* filters) {
  m_directory = path;
  m_filters = filters;
  const auto entries = m_options.folders->Find(path);
  if (!entries) {
    Clear();
    throw MException("", Translate("Sorry, this directory is not accessible."), MExceptionGeneral);
  }
  // Not Clear, which would send the current row and the view back to the top.
  CheckEvent.CancelQueued();
  GetItems().Clear();
  for (const MVisitedFolders::Entry& entry : *entries) {
    if (entry.isDirectory ? m_options.directories : AcceptsFile(filters, entry.name)) AddEntry(entry);
  }
  SortItems();
  Actualise();
}

void MFileListBox::AddEntry(const MVisitedFolders::Entry& entry) {
  auto item = std::make_unique<MFileListBoxItem>();
  item->name = entry.name;
  item->isDirectory = entry.isDirectory;
  item->displayName = GetDisplayName(*item);
  if (m_options.icons) item->icon = entry.icon;
  GetItems().Append(std::move(item));
}

MString MFileListBox::GetDisplayName(const MFileListBoxItem& item) const {
  return !item.isDirectory && HasOneExtension(m_filters) ? StripFileExtension(item.name) : item.name;
}

void MFileListBox::SortItems() {
  std::stable_sort(GetItems().begin(), GetItems().end(), [](const MFileListBoxItem* a, const MFileListBoxItem* b) {
    if (a->isDirectory != b->isDirectory) return b->isDirectory;
    return MLocale::CompareNoCase(a->displayName, b->displayName) < 0;
  });
}

MString MFileListBox::GetCurrentItemPath() const {
  const MString fileName = GetCurrentItemText();
  return fileName.IsEmpty() ? MString() : CombinePath(m_directory, fileName);
}

MString MFileListBox::GetCurrentDisplayName() const {
  return GetCurrentItem() ? GetCurrentItem()->displayName : MString();
}

// --- Commands

void MFileListBox::AddCommandButtons(MLayout* layout, bool noBackground) {
  MLayout& row = layout ? *layout : AddLayout<MLayoutBottom>();
  AddCommandButton(row, "rename", "Rename", noBackground, [this] { OnRename(); });
  AddCommandButton(row, "delete", "Delete", noBackground, [this] { OnDelete(); });
}

void MFileListBox::OnRename() {
  MFileListBoxItem* item = GetCurrentItem();
  if (!item) return;
  std::optional<MString> answer = AskForNewName(*this, item->displayName, item->isDirectory);
  if (!answer || item != GetCurrentItem()) return;
  if (!item->isDirectory && !answer->IsEmpty() && HasOneExtension(m_filters)) {
    answer = AppendExtension(*answer, GetDefaultExtension(*m_filters));
  }
  const auto rename = [from = CombinePath(m_directory, item->name), to = CombinePath(m_directory, *answer)] {
    MFile::RenameFile(from, to);
  };
  if (RunFileOperation(*this, rename) != MFileOutcome::Done || item != GetCurrentItem()) return;
  item->name = *answer;
  item->displayName = GetDisplayName(*item);
  SortItems();
  SelectOnly(GetItemIndex(item), false);
  Actualise();
}

void MFileListBox::OnDelete() {
  const MFileListBoxItem* item = GetCurrentItem();
  if (!item || !ConfirmDeletion(*this, item->displayName, item->isDirectory) || item != GetCurrentItem()) return;
  const auto remove = [path = CombinePath(m_directory, item->name), isDirectory = item->isDirectory] {
    isDirectory ? MFile::DeleteDirectory(path) : MFile::DeleteFile(path);
  };
  if (RunFileOperation(*this, remove) == MFileOutcome::Done && item == GetCurrentItem()) DeleteItem(item);
}
