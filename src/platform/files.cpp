#include "platform/files.h"

#include <fcntl.h>
#include <stdio.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include "platform/utf8Text.h"

namespace {

// In a folder that everybody may write to, a link of somebody else could lead to any file of the user.
bool IsOwnLink(const std::filesystem::path& link) {
  struct stat status, folder;
  return lstat(link.c_str(), &status) == 0 && S_ISLNK(status.st_mode) &&
         (stat(link.parent_path().c_str(), &folder) != 0 || !(folder.st_mode & S_IWOTH) || status.st_uid == geteuid() ||
          status.st_uid == folder.st_uid);
}

// The locks of fcntl belong to the process, and would let its instances through together. On a file system without
// locks, saving without one is better than not saving.
void WaitForLock(int file) {
  while (flock(file, LOCK_EX) != 0 && errno == EINTR) {
  }
}

}  // namespace

std::u16string_view GetDriveLetters() { return u"C"; }

std::FILE* OpenRegularFile(const std::string& path) {
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOCTTY);
  if (file < 0) return nullptr;
  struct stat status;
  std::FILE* opened = fstat(file, &status) == 0 && S_ISREG(status.st_mode) ? fdopen(file, "rb") : nullptr;
  if (!opened) close(file);
  return opened;
}

int64_t GetFileSize(std::FILE* file) {
  struct stat status;
  return fstat(fileno(file), &status) == 0 ? status.st_size : 0;
}

bool ResizeFile(std::FILE* file, int64_t size) { return ftruncate(fileno(file), size) == 0; }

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

std::string FollowLinks(const std::string& path) {
  constexpr int kMostLinks = 40;  // as the system has it: they may lead in a circle
  std::filesystem::path current = path;
  for (int i = 0; i < kMostLinks && IsOwnLink(current); ++i) {
    std::error_code error;
    const std::filesystem::path next = std::filesystem::read_symlink(current, error);
    if (error) break;
    current = current.parent_path() / next;
  }
  return current;
}

std::string AppendToFileName(const std::string& path, std::string_view end) {
  const size_t name = path.rfind('/') + 1;
  return path.substr(0, name) +
         std::string(CutUtf8(std::string_view(path).substr(name), kLongestFileName - end.size())) + std::string(end);
}

// On network file systems, a lock for one alone wants a file that is open for writing.
std::error_code LockFile(const std::string& path, int& file) {
  // Whoever can open the file can lock it for ever, so it is only for those who can also replace what it guards. Where
  // the folder has the sticky bit, that is its owner alone.
  const std::filesystem::path parent = std::filesystem::path(path).parent_path();
  struct stat folder = {};
  stat(parent.c_str(), &folder);
  const mode_t others = folder.st_mode & S_ISVTX ? 0 : folder.st_mode & (S_IWGRP | S_IWOTH);

  // One of them could have put a link there, to any file of the user.
  const auto openFile = [&] {
    file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NONBLOCK | O_NOFOLLOW, 0600);
    return file >= 0 ? 0 : errno == ELOOP ? EACCES : errno;
  };
  int error = openFile();
  const bool isShared = others && faccessat(AT_FDCWD, parent.c_str(), W_OK, AT_EACCESS) == 0;
  constexpr int kLongestMs = 100;
  for (int ms = 0; isShared && error == EACCES && ms < kLongestMs; ++ms) {
    usleep(1000);  // one of them may just be making it
    error = openFile();
  }
  // Root may have left one, when the host ran with its rights. Others may find it at the same time.
  if (error == EACCES && (unlink(path.c_str()) == 0 || errno == ENOENT)) error = openFile();
  if (error) return {error, std::system_category()};

  // With contents, or a second name, it may be a private file of the user that one of them has put there.
  struct stat lock;
  if (fstat(file, &lock) == 0 && lock.st_size == 0 && lock.st_nlink == 1) {
    // A user who isn't in the folder's group may write there by other means, and so may others.
    const bool isForGroup = others == S_IWGRP && fchown(file, -1, folder.st_gid) == 0;
    fchmod(file, isForGroup ? 0660 : others ? 0666 : 0600);
  }
  WaitForLock(file);
  return {};
}

std::error_code LockExistingFile(const std::string& path, int& file) {
  file = open(path.c_str(), O_RDWR | O_CLOEXEC | O_NONBLOCK);
  if (file < 0) file = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
  if (file < 0) return {errno, std::system_category()};
  WaitForLock(file);
  return {};
}

void UnlockFile(int file) {
  // Closing is not enough: a child that the host has forked meanwhile holds the file, too.
  flock(file, LOCK_UN);
  close(file);
}
