// The buttons below the directory tree.
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "gui/layouts/MLayoutSide.h"
#include "io/files/MFile.h"
#include "widgets/files/MDirectoryTreeControl.h"
#include "widgets/files/fileCommands.h"
#include "widgets/menus/MMenu.h"

namespace {

struct Shortcut {
  const char* name;
  const char* caption;
  std::optional<MFile::SystemPath> folder;  // none for all drives
};

constexpr Shortcut kShortcuts[] = {
    {"0", "Root", std::nullopt},
    {"1", "Documents", MFile::PathUserDocuments},
    {"2", "Home", MFile::PathUser},
    {"3", "Desktop", MFile::PathUserDesktop},
};

}  // namespace

void MDirectoryTreeControl::AddCommandButtons(MLayout* layout, bool noBackground) {
  MLayout& row = layout ? *layout : AddLayout<MLayoutBottom>();
  AddCommandButton(row, "create", "Create", noBackground, [this] { OnCreateDirectory(); });
  AddCommandButton(row, "rename", "Rename", noBackground, [this] { OnRenameDirectory(); });
  AddCommandButton(row, "delete", "Delete", noBackground, [this] { OnDeleteDirectory(); });
  if (m_rootPath.IsEmpty()) AddShortcutButtons(noBackground);
}

void MDirectoryTreeControl::AddShortcutButtons(bool noBackground) {
  MLayout& row = AddLayout<MLayoutBottom>();
  for (const Shortcut& shortcut : kShortcuts) {
    AddCommandButton(row, shortcut.name, shortcut.caption, noBackground, [this, folder = shortcut.folder] {
      const auto path = std::make_shared<MString>();
      const auto find = [=] { *path = folder ? MFile::GetSystemPath(*folder) : MString(); };
      if (RunFileOperation(*this, find) == MFileOutcome::Done) GoToRoot(*path);
    });
  }
  AddCommandButton(row, "Drives", "Drives", noBackground, [this] { OnDrivesButton(); });
}

// Neither the root nor a drive may be renamed or deleted.
bool MDirectoryTreeControl::CanChangeSelection() const {
  const MDirectoryTreeDynamic* item = GetSelectedItem();
  return item && item->GetParent() && !item->GetParent()->GetPath().IsEmpty();
}

void MDirectoryTreeControl::OnCreateDirectory() {
  const std::optional<MString> answer = AskForName(*this, Translate("Enter new directory name"));
  if (!answer) return;
  const MString typed = ReadTypedPath(*answer);
  const MString path = IsAbsolutePath(typed) ? typed : CombinePath(GetSelectedPath(), typed);
  const MLifeGuard alive(*this);
  const auto create = [=] {
    if (!path.IsEmpty() && !IsAbsolutePath(path)) {
      throw MException("", Format(Translate("Could not create path \"{0}\"."), ToShownPath(path)), MExceptionGeneral);
    }
    MFile::CreatePath(path);
  };
  if (RunFileOperation(*this, create) == MFileOutcome::GivenUp || !alive) return;
  if (!WaitForFolders(*this, m_options.folders, m_rootPath, GetRelativePath(path, m_rootPath))) return;

  // Also after a failure: a part of the path may be there now.
  if (MDirectoryTreeDynamic* item = GetSelectedItem()) item->ReleaseChildren();
  SelectPath(path, true);
  Actualise();
}

void MDirectoryTreeControl::OnRenameDirectory() {
  if (!CanChangeSelection()) return;
  MDirectoryTreeDynamic* item = GetSelectedItem();
  const std::optional<MString> answer = AskForNewName(*this, item->name, true);
  if (!answer || item != GetSelectedItem()) return;
  const auto rename = [from = item->GetPath(), to = CombinePath(item->GetParent()->GetPath(), *answer)] {
    MFile::RenameFile(from, to);
  };
  if (RunFileOperation(*this, rename) != MFileOutcome::Done || item != GetSelectedItem()) return;
  item->name = *answer;
  InvalidateItem(item);
  PostSelectEvent();  // the selected path is another now
}

void MDirectoryTreeControl::OnDeleteDirectory() {
  if (!CanChangeSelection()) return;
  MDirectoryTreeDynamic* item = GetSelectedItem();
  if (!ConfirmDeletion(*this, item->name, true) || item != GetSelectedItem()) return;
  const auto remove = [path = item->GetPath()] { MFile::DeleteDirectory(path); };
  if (RunFileOperation(*this, remove) != MFileOutcome::Done || item != GetSelectedItem()) return;
  RemoveItem(item, false);
  PostSelectEvent();
}

void MDirectoryTreeControl::OnDrivesButton() {
  if (!WaitForFolders(*this, m_options.folders, {})) return;
  m_driveMenu = std::make_unique<MMenu>(this);
  m_driveMenu->minVisibleRows = 1;
  m_drives = m_options.folders->Find({});
  for (const MVisitedFolders::Entry& drive : *m_drives) {
    m_driveMenu->EmplaceItem(Translate(kFileSystem), drive.icon.GetPicture(), m_driveMenu->GetCount());
  }
  m_driveMenu->closeEvent.Connect(this, [this] { OnDriveChosen(); });
  m_driveMenu->Show(this);
}

void MDirectoryTreeControl::OnDriveChosen() {
  const int32_t index = m_driveMenu->GetResultValue();
  if (index >= 0) GoToRoot((*m_drives)[static_cast<size_t>(index)].name);
}
