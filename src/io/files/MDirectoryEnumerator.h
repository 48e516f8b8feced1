// Lists one directory, or the drives:
//
//   MDirectoryEnumerator entries(path, true, true);
//   for (MDirectoryEnumerator::Entry entry; entries.Next(entry);) ...
//
// The names are read at once, so the directory may change while it is walked. They come in the file system's order.
#pragma once

#include <vector>

#include "io/files/MFileFilter.h"

class MDirectoryEnumerator {
 public:
  struct Entry {
    MString name;  // without the directory
    bool isDirectory = false;
  };

  // An empty path lists the drives as "C:". Throws when the path is no directory or its drive is not ready.
  MDirectoryEnumerator(const MString& path, bool directories, bool files, const MFileFilterList* fileTypes = nullptr);

  // False at the end. "." and ".." are never listed.
  bool Next(Entry& entry);
  bool Accept(const Entry& entry) const;

 private:
  bool m_directories;
  bool m_files;
  const MFileFilterList* m_fileTypes;
  std::vector<Entry> m_entries;
  size_t m_next = 0;
};
