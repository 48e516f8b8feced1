// Keeps others waiting who lock the same file, in this process or another, for as long as it lives. The lock is a file
// of its own that holds nothing and stays: its name with ".lock", beside what a link leads to.
#pragma once

#include "core/text/MString.h"

class MFileLock {
 public:
  // Waits. The file need not be there, but its folder. Throws when there can be no lock.
  explicit MFileLock(const MString& path);
  MFileLock(const MFileLock&) = delete;
  MFileLock& operator=(const MFileLock&) = delete;
  ~MFileLock();

 private:
  int m_file = -1;
};
