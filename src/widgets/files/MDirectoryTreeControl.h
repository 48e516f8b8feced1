// A part of the file system as a tree. The row "Root" stands for the root path, or for all drives when that is empty.
// A directory is read when it is opened and forgotten when it is closed; nothing watches it meanwhile.
//
// A directory may have a look of its own: the picture ".directoryicon" is its icon and that of all below it, and the
// attribute "font" in the XML file ".dirsettings" names its font. Window thread only.
#pragma once

#include "core/containers/MStringList.h"
#include "graphics/MBitmap.h"
#include "widgets/trees/MTreeControlT.h"

class MMenu;

struct MDirectoryTreeOptions {
  bool files = false;  // are listed behind the directories
  bool icons = true;   // and fonts
};

class MDirectoryTreeDynamic : public MTreeItemT<MDirectoryTreeDynamic> {
 public:
  // The name of a root is its whole path.
  MDirectoryTreeDynamic(MString nodeName, MDirectoryTreeOptions options, bool isFile = false);

  MString name;

  MString GetPath() const;
  MString GetIdentifier() const override { return name; }
  MContentDataRef GetContent() const override;

 private:
  void LoadChildren() override;
  bool ProbeIsEmpty() override;
  void AddEntries(bool files);
  void LoadLook(const MString& path);

  const MDirectoryTreeOptions m_listing;
  const bool m_isFile;
  MBitmap m_icon;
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
  void ShowFrom(std::unique_ptr<MDirectoryTreeDynamic> newRoot, bool notify);
  // As the user wants it: another thread reads the folder.
  void GoToRoot(const MString& path);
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

  MStringList m_driveRoots;
  MOwnedList<MBitmap> m_driveIcons;
  std::unique_ptr<MMenu> m_driveMenu;  // shows the icons
};
