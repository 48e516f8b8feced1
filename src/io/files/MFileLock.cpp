#include "io/files/MFileLock.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "io/files/SystemError.h"
#include "platform/files.h"

MFileLock::MFileLock(const MString& path) {
  const std::string file = FollowLinks(PathToNative(path));
  std::error_code error = LockFile(AppendToFileName(file, ".lock"), m_file);
  // In a folder that takes no new files, the file itself is never replaced by another.
  const bool isRefused = error == std::errc::permission_denied || error == std::errc::read_only_file_system;
  if (isRefused && !LockExistingFile(file, m_file)) error.clear();
  if (error) {
    ThrowSystemError(Format(Translate("File \"{0}\" could not be locked."), ToShownPath(path)), error);
  }
}

MFileLock::~MFileLock() { UnlockFile(m_file); }
