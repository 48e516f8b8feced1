#include "io/files/MFileLock.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "io/files/SystemError.h"
#include "platform/files.h"

MFileLock::MFileLock(const MString& path) {
  if (const std::error_code error = LockFile(PathToNative(path), m_file)) {
    ThrowSystemError(Format(Translate("File \"{0}\" could not be locked."), path), error);
  }
}

MFileLock::~MFileLock() { UnlockFile(m_file); }
