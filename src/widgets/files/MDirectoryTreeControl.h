// A part of the file system as a tree. The row "Root" stands for the root path, or for all drives when that is empty.
// Another thread reads a directory when it is opened; nothing watches it meanwhile.
//
// A directory may have a look of its own: the picture ".directoryicon" is its icon and that of all below it, and the
// attribute "font" in the XML file ".dirsettings" names its font. Window thread only.
#pragma once

#include "widgets/files/MVisitedFolders.h"
#include "widgets/trees/MTreeControlT.h"

class MMenu;

struct MDirectoryTreeOptions {
  bool files = false;  // are listed behind the directories
  bool icons = true;   // and fonts
  // What is known of folders. The tree shows nothing else.
  std::shared_ptr<MVisitedFolders> folders = std::make_shared<MVisitedFolders>();
};

class MDirectoryTreeDynamic : public MTreeItemT<MDirectoryTreeDynamic> {
 public:
  // The root of a tree. Its name is its whole path.
  MDirectoryTreeDynamic(MString path, MDirectoryTreeOptions options);
  MDirectoryTreeDynamic(const MVisitedFolders::Entry& entry, const MDirectoryTreeOptions& options);

  MString name;

  MString GetPath() const;
  MString GetIdentifier() const override { return name; }
  MContentDataRef GetContent() const override;

 private:
  void LoadChildren() override;
  bool ProbeIsEmpty() override;
  bool IsShown(const MVisitedFolders::Entry& entry) const { return entry.isDirectory || m_listing.files; }

  const MDirectoryTreeOptions m_listing;
  const bool m_isFile = false;
  const bool m_wasEmpty = false;
  MFolderIcon m_icon;
  std::optional<MStdFont> m_font;
};

class MDirectoryTreeControl : public MTreeControlT<MDirectoryTreeDynamic> {
 public:
  MDirectoryTreeControl(MControl* parentControl, const MString& treeName, const MString& rootPath = {},
                        MDirectoryTreeOptions options = {});
  ~MDirectoryTreeControl() override;

  MString GetRootPath() const { return m_rootPath; }
  void SetRootPath(const MString& path, bool notify);

  // The whole path of the selected directory; the root path when there is none.
  MString GetSelectedPath() const;
  // Both select the deepest directory of the path that exists, and bring it into view.
  void SelectRelativePath(const MString& path, bool notify);
  void SelectPath(const MString& path, bool notify);

  // Create, Rename and Delete, in the layout or in a new row at the bottom. A tree of all drives also gets a row that
  // leads to the user's folders.
  void AddCommandButtons(MLayout* layout = nullptr, bool noBackground = false);

 private:
  bool MayOpen(MTreeItem& item) override;
  void GoToRoot(const MString& path);  // once another thread has been there
  void PostSelectEvent();

  // The commands: MDirectoryTreeControl-commands.cpp
  void AddShortcutButtons(bool noBackground);
  bool CanChangeSelection() const;
  void OnCreateDirectory();
  void OnRenameDirectory();
  void OnDeleteDirectory();
  void OnDrivesButton();
  void OnDriveChosen();

  const MDirectoryTreeOptions m_options;
  MString m_rootPath;

  std::shared_ptr<const MVisitedFolders::Entries> m_drives;
  std::unique_ptr<MMenu> m_driveMenu;  // shows their icons
};
