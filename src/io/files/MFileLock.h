// Keeps others waiting who lock the same path, in this process or another, for as long as it lives. The file is made
// when it isn't there, holds nothing, and stays.
#pragma once

#include "core/text/MString.h"

class MFileLock {
 public:
  // Waits. Throws when the file can't be opened.
  explicit MFileLock(const MString& path);
  MFileLock(const MFileLock&) = delete;
  MFileLock& operator=(const MFileLock&) = delete;
  ~MFileLock();

 private:
  int m_file = -1;
};
