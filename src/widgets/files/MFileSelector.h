// A directory tree beside the files of the directory that is selected in it. The list is empty until the first Refresh,
// and disabled while that directory cannot be read. The selector's changeEvent tells of a new selection in either.
// Window thread only.
#pragma once

#include "gui/controls/MPanel.h"
#include "io/files/MFileFilter.h"
#include "widgets/files/MVisitedFolders.h"

class MDirectoryTreeControl;
class MFileListBox;

struct MFileSelectorOptions {
  bool captions = false;
  bool directoryButtons = true;  // Create, Rename, Delete; the user's folders and the drives
  bool fileButtons = true;       // Rename, Delete
  bool treeIcons = true;
  bool listIcons = true;
  bool listIconsForOneExtension = false;  // where they would all be the same
  bool tree = true;                       // a hidden one still decides which directory is listed
  // What another thread has found at the root and below. Without it the selector looks itself, and creates the root.
  std::shared_ptr<MVisitedFolders> folders = nullptr;
};

class MFileSelector : public MPanel {
 public:
  // An empty root path is the whole file system. The filters are borrowed.
  MFileSelector(MControl* parentControl, const MString& selectorName, const MString& rootPath = {},
                const MFileFilterList* filters = nullptr, MFileSelectorOptions options = {});

  MEvent<MOnNotifyParams> DirectoryChangeEvent;
  MEvent<MOnNotifyParams> FileClickEvent;
  MEvent<MOnNotifyParams> FileChooseEvent;  // by a double click

  // Lists what is known of the selected directory, and selects the file if one is named.
  void Refresh(const MString& fileName = {});
  void SelectFile(const MString& fileName);
  // The directory is seen from the root. Tells nobody.
  void SetPath(const MString& directory, const MString& fileName = {});
  void SetFilters(const MFileFilterList* filters);
  void SetMinVisibleRows(int32_t rows);

  MString GetRootPath() const;
  MString GetDirectory() const;     // seen from the root
  MString GetSelectedPath() const;  // the whole path of that directory
  MString GetFileName() const;      // empty without a current file
  MDirectoryTreeControl& GetTree() const { return *m_tree; }
  MFileListBox& GetList() const { return *m_list; }
  const std::shared_ptr<MVisitedFolders>& GetFolders() const { return m_folders; }

  uint8_t GetStretchDirections() override { return MStretchBoth; }
  void FillHelp(MXMLItem& help) override;
  bool HasBuiltInHelp() const override { return true; }
  void LoadState(MXMLItem& state) override;

 private:
  void CreateTree(MControl& holder, const MString& rootPath, const MFileSelectorOptions& options);
  void CreateList(MControl& holder, const MFileSelectorOptions& options);
  void LoadStateWithout(MControl& skipped, MXMLItem& state);

  const std::shared_ptr<MVisitedFolders> m_folders;  // that both show
  const MFileFilterList* m_filters;
  MDirectoryTreeControl* m_tree = nullptr;
  MFileListBox* m_list = nullptr;
};
