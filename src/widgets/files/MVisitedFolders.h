// What there is in folders. One on a server that is gone keeps its visitor waiting for minutes, and all windows with
// him, even if it has answered a moment ago. So another thread goes there, as WaitForFolders says, and the tree, the
// list and the dialog show what it has found: they look nowhere else.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "values/styleParts.h"
#include "widgets/files/MFolderIcon.h"

class MVisitedFolders {
 public:
  struct Entry {
    MString name;
    bool isDirectory = false;
    // Of a directory: whether there are others in it, whether there is anything, and its own look.
    bool hasDirectories = false;
    bool isEmpty = false;
    MFolderIcon icon;
    std::optional<MStdFont> font;
  };
  using Entries = std::vector<Entry>;  // the directories first, both sorted by name

  // An empty path stands for the drives. Null when the folder can't be read.
  std::shared_ptr<const Entries> Find(const MString& path);

  // What another one has found, in place of what is known of those folders. From now on nobody is sent out from here.
  void Take(MVisitedFolders& found);

 private:
  struct Folder {
    MString path;
    std::shared_ptr<const Entries> entries;
  };

  std::vector<Folder> m_folders;
  bool m_goesItself = true;
};
