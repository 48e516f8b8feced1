#include "platform/files.h"

#include <fcntl.h>
#include <stdio.h>
#include <sys/stat.h>

#include <cerrno>

std::u16string_view GetDriveLetters() { return u"C"; }

std::error_code RenameWithoutOverwriting(const std::string& from, const std::string& to) {
  int result = renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE);
  // Some file systems cannot refuse by themselves.
  if (result != 0 && (errno == EINVAL || errno == ENOSYS)) {
    struct stat status;
    if (lstat(to.c_str(), &status) == 0) {
      errno = EEXIST;
    } else {
      result = rename(from.c_str(), to.c_str());
    }
  }
  return result == 0 ? std::error_code() : std::error_code(errno, std::system_category());
}
