// The files of one directory that pass a list of filters, sorted by name, and if wanted its directories behind them.
// When the filters leave only one extension, the rows don't show it. Window thread only.
#pragma once

#include "io/files/MFileFilter.h"
#include "widgets/files/MVisitedFolders.h"
#include "widgets/lists/MListBoxT.h"

struct MFileListBoxItem : MListBoxItemBaseWithFeatures {
  MString name;
  MString displayName;
  bool isDirectory = false;
  MFolderIcon icon;

  MContentDataRef GetContent() const;
  MString GetText() const { return name; }
  bool HasUsableText() const { return !isDirectory; }
};

struct MFileListOptions {
  bool directories = false;
  bool icons = true;
  // What is known of folders. The list shows nothing else.
  std::shared_ptr<MVisitedFolders> folders = std::make_shared<MVisitedFolders>();
};

class MFileListBox : public MListBoxT<MFileListBoxItem> {
 public:
  MFileListBox(MControl* parentControl, const MString& listName, MFileListOptions options = {});

  // The filters are borrowed until the next call; null lists every file. For a directory that cannot be read it throws,
  // and the list is empty.
  void SetDirectory(const MString& path, const MFileFilterList* filters);
  MString GetDirectory() const { return m_directory; }

  // Empty without a current item, and for a directory.
  MString GetCurrentItemPath() const;
  MString GetCurrentDisplayName() const;

  // Rename and Delete, in the layout or in a new row at the bottom.
  void AddCommandButtons(MLayout* layout = nullptr, bool noBackground = false);

 private:
  void AddEntry(const MVisitedFolders::Entry& entry);
  MString GetDisplayName(const MFileListBoxItem& item) const;
  void SortItems();
  void OnRename();
  void OnDelete();

  const MFileListOptions m_options;
  MString m_directory;
  const MFileFilterList* m_filters = nullptr;
};
