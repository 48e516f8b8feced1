/*
 * Saves a file by writing a complete draft in the same folder and renaming it over the target.
 * ReplaceFileContents follows links, checks what is there and tries ReplaceByDraft first; only
 * when that is refused for an existing file does Overwrite write into the file itself, with the
 * old contents kept in memory for a way back. Both go through Write, which syncs before it reports
 * success, so the rename comes after the data has reached the disk. A successful replacement also
 * clears away old drafts of the same file.
 */
#include "platform/replaceFile.h"

#include <fcntl.h>
#include <sys/random.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <cinttypes>
#include <cstdio>
#include <filesystem>

#include "platform/files.h"

namespace fs = std::filesystem;

namespace {

constexpr size_t kDraftEndSize = 21;  // ".0123456789abcdef.new"
constexpr time_t kSecondsOfADay = 24 * 60 * 60;

// Owns a descriptor and closes it at the end of the scope. A failed open is held as a negative
// number, which callers have to check.
struct OpenFile {
  explicit OpenFile(int opened) : number(opened) {}
  OpenFile(const OpenFile&) = delete;
  ~OpenFile() {
    if (number >= 0) close(number);
  }
  const int number;
};

// To be called right after the failure, before another call changes errno.
std::error_code GetError() { return {errno, std::system_category()}; }

// Writes from offset 0 whatever the file's position is, and goes on after short writes and
// signals. Overwrite can therefore call it twice on one descriptor.
std::error_code Write(int file, std::string_view contents) {
  for (off_t at = 0; static_cast<size_t>(at) < contents.size();) {
    const ssize_t count = pwrite(file, contents.data() + at, contents.size() - at, at);
    if (count < 0 && errno != EINTR) return GetError();
    if (count > 0) at += count;
  }
  // Cuts off what is left of longer earlier contents.
  if (ftruncate(file, static_cast<off_t>(contents.size())) != 0) return GetError();
  // Some file systems have nothing to wait for, and say so.
  return fsync(file) == 0 || errno == EINVAL ? std::error_code() : GetError();
}

// The draft is the user's own until here, so that nobody sees more of the new contents than he saw of the old.
void TakeOverPermissions(int file, const struct stat& old) {
  mode_t mode = old.st_mode & 0777;
  // Ownership comes before the mode, so that the old group's rights are not given to a different
  // group. When neither call works, the group gets the rights of the others: 0664 becomes 0644,
  // and 0640 becomes 0600.
  if (fchown(file, old.st_uid, old.st_gid) != 0 && fchown(file, -1, old.st_gid) != 0) {
    mode = (mode & ~S_IRWXG) | (mode & S_IRWXO) << 3;  // another group than before: it counts as the others
  }
  fchmod(file, mode);  // in vain where files have no permissions
}

std::string MakeDraftName(const std::string& path) {
  uint64_t number = 0;
  getrandom(&number, sizeof(number), 0);
  std::array<char, kDraftEndSize + 1> end;
  std::snprintf(end.data(), end.size(), ".%016" PRIx64 ".new", number);
  return AppendToFileName(path, end.data());
}

bool IsDraftOfSameFile(std::string_view name, std::string_view draft) {
  if (name.size() != draft.size() || !name.ends_with(".new")) return false;
  // The position just after the dot: for "a.txt.0123456789abcdef.new", 26 - 21 + 1 = 6. Up to
  // there both names must agree; the 16 digits may differ.
  const size_t number = draft.size() - kDraftEndSize + 1;
  return name.starts_with(draft.substr(0, number)) &&
         name.substr(number, 16).find_first_not_of("0123456789abcdefABCDEF") == std::string_view::npos;
}

// By the file system's own clock.
void DeleteForgottenDrafts(const fs::path& draft, time_t now) {
  std::error_code error;
  for (fs::directory_iterator entry(draft.parent_path(), error), end; !error && entry != end; entry.increment(error)) {
    struct stat status;
    // Only regular files more than a day old go, since a younger draft may belong to a process
    // that is still writing. lstat keeps links from being followed.
    if (IsDraftOfSameFile(entry->path().filename().native(), draft.filename().native()) &&
        lstat(entry->path().c_str(), &status) == 0 && S_ISREG(status.st_mode) &&
        status.st_mtime < now - kSecondsOfADay) {
      unlink(entry->path().c_str());
    }
  }
}

std::error_code ReplaceByDraft(const std::string& path, std::string_view contents, bool isPrivate,
                               const struct stat* old) {
  const std::string draft = MakeDraftName(path);
  // O_EXCL refuses a name that is already taken, even by a link. Only a new file that isn't
  // private starts with 0666, less the umask.
  const OpenFile file(open(draft.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, old || isPrivate ? 0600 : 0666));
  if (file.number < 0) return GetError();
  std::error_code error = Write(file.number, contents);
  if (!error && old) TakeOverPermissions(file.number, *old);
  struct stat status;
  // The draft has just been written, so its modification time serves as the present for
  // DeleteForgottenDrafts.
  const bool knowsTime = fstat(file.number, &status) == 0;
  if (!error && std::rename(draft.c_str(), path.c_str()) != 0) error = GetError();
  if (error) {
    unlink(draft.c_str());
    return error;
  }
  // From here on the new file is in place, so a failure to open or sync the folder is not
  // reported.
  const OpenFile folder(open(fs::path(path).parent_path().c_str(), O_RDONLY | O_CLOEXEC));
  fsync(folder.number);  // until then, a power failure may bring the old file back
  if (knowsTime) DeleteForgottenDrafts(draft, status.st_mtime);
  return {};
}

std::error_code Overwrite(const std::string& path, std::string_view contents) {
  const OpenFile file(open(path.c_str(), O_RDWR | O_NOFOLLOW | O_CLOEXEC));
  struct stat status;
  if (file.number < 0 || fstat(file.number, &status) != 0) return GetError();
  std::string old(status.st_size, 0);
  for (size_t at = 0; at < old.size();) {
    const ssize_t count = pread(file.number, old.data() + at, old.size() - at, static_cast<off_t>(at));
    if (count < 0 && errno == EINTR) continue;
    // The file has become shorter while it was read. Nothing has been changed yet, so giving up
    // costs nothing.
    if (count <= 0) return count < 0 ? GetError() : std::make_error_code(std::errc::io_error);
    at += count;
  }
  const int lacksRoom = contents.empty() ? 0 : posix_fallocate(file.number, 0, static_cast<off_t>(contents.size()));
  std::error_code error(lacksRoom, std::system_category());
  // The file system cannot reserve room, which says nothing about whether there is enough; the
  // write is tried all the same.
  if (error == std::errc::invalid_argument || error == std::errc::operation_not_supported) error.clear();
  if (!error) error = Write(file.number, contents);
  // Also restores the old length. The caller gets the first error, not the outcome of this.
  if (error) Write(file.number, old);
  return error;
}

}  // namespace

std::error_code ReplaceFileContents(const std::string& path, std::string_view contents, bool isPrivate) {
  const std::string target = FollowLinks(path);
  struct stat old;
  const bool isThere = lstat(target.c_str(), &old) == 0;
  if (!isThere && errno != ENOENT) return GetError();
  // Neither a device nor a link that was not followed gives way to a file.
  if (isThere && !S_ISREG(old.st_mode)) return std::make_error_code(std::errc::file_exists);

  if (isThere && isPrivate) {
    // Changes the copy that TakeOverPermissions will read, so the draft becomes private as well:
    // 0644 turns into 0600.
    old.st_mode &= ~(S_IRWXG | S_IRWXO);
    chmod(target.c_str(), old.st_mode & 0777);  // it may be overwritten
  }
  const std::error_code error = ReplaceByDraft(target, contents, isPrivate, isThere ? &old : nullptr);
  // A folder may take no new files, or the file may be mounted by itself.
  const bool isRefused = error == std::errc::permission_denied || error == std::errc::operation_not_permitted ||
                         error == std::errc::read_only_file_system || error == std::errc::device_or_resource_busy;
  // Other errors, such as a full disk, are answered as they are, with the old file untouched.
  return isThere && isRefused ? Overwrite(target, contents) : error;
}
