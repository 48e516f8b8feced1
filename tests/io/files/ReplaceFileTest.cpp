/*
 * Checks that replacing a file leaves either the whole old or the whole new contents, whatever
 * goes wrong on the way. The definitions of pwrite, ftruncate, fsync and rename take the place of
 * the C library's in this program and ask Fails whether it is their turn. Tests set g_failing to
 * 0, 1, 2 and so on, and save again each time until a save gets through. All state is global, so a
 * test has to put back what it sets.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <sstream>

#include "core/MException.h"
#include "io/streams/MStdFileStream.h"
#include "support/TemporaryFolder.h"

namespace fs = std::filesystem;

namespace {

// Of the calls that change the disk, the one with this number fails, or is the last thing that the process does.
int g_failing = -1;
bool g_isKilled = false;
// The file is mounted by itself, as containers do it: nothing can take its place.
bool g_isMounted = false;
// Until its folder is on the disk, too, a power failure takes a file's new name back.
bool g_isNameSafe = true;

// With g_failing at 2, two calls pass and the third fails. That leaves the counter at -1, so the
// calls that clean up afterwards succeed.
bool Fails() {
  if (g_failing < 0 || g_failing-- > 0) return false;
  if (g_isKilled) _exit(1);
  errno = ENOSPC;
  return true;
}

}  // namespace

extern "C" {

ssize_t pwrite(int file, const void* data, size_t size, off_t at) {
  // The call about to fail first writes half of its data, as a full disk or a sudden end may leave
  // it. This comes before Fails, which changes the counter.
  if (g_failing == 0) syscall(SYS_pwrite64, file, data, size / 2, at);
  return Fails() ? -1 : syscall(SYS_pwrite64, file, data, size, at);
}
int ftruncate(int file, off_t size) noexcept {
  return Fails() ? -1 : static_cast<int>(syscall(SYS_ftruncate, file, size));
}
int fsync(int file) {
  struct stat status;
  if (fstat(file, &status) == 0 && S_ISDIR(status.st_mode)) {
    // Syncing a folder is noted but reported as an error, which the save has to tolerate. It
    // doesn't count as a step.
    g_isNameSafe = true;
    return errno = EINVAL, -1;  // as file systems have it that don't need it
  }
  return Fails() ? -1 : static_cast<int>(syscall(SYS_fsync, file));
}
int rename(const char* from, const char* to) noexcept {
  // Comes before Fails, so a refused rename uses up no step.
  if (g_isMounted) return errno = EBUSY, -1;
  if (Fails()) return -1;
  g_isNameSafe = false;
  return static_cast<int>(syscall(SYS_rename, from, to));
}

}  // extern "C"

namespace {

class ReplaceFileTest : public testing::Test {
 protected:
  void Save(const std::string& name, const std::string& text, bool isPrivate = false) {
    const auto write = [&](MStream& stream) { stream.Write(text.data(), static_cast<int32_t>(text.size())); };
    ReplaceFile(m_folder.Path(name), write, isPrivate);
    // Reached only if nothing was thrown: a finished save must have synced the folder after its
    // last rename.
    EXPECT_TRUE(g_isNameSafe);
  }
  std::string Read(const std::string& name) const {
    return (std::ostringstream() << std::ifstream(m_folder.Native() / name).rdbuf()).str();
  }
  std::ptrdiff_t CountFiles() const { return std::distance(fs::directory_iterator(m_folder.Native()), {}); }

  TemporaryFolder m_folder;
  // Different lengths make a file grow in one direction and shrink in the other, and different
  // letters show any mixture.
  const std::string m_old = std::string(9000, 'o'), m_new = std::string(20000, 'n');
};

TEST_F(ReplaceFileTest, LosesNothingWhicheverStepFails) {
  for (const bool isMounted : {false, true}) {
    g_isMounted = isMounted;
    for (const auto& [before, after] : {std::pair(m_old, m_new), std::pair(m_new, m_old)}) {
      bool isSaved = false;
      // If a save makes five counted calls and each failure is reported, steps 0 to 4 throw and
      // step 5 saves.
      for (int step = 0; !isSaved; ++step) {
        m_folder.Write("presets.xml", before);
        g_failing = step;
        try {
          Save("presets.xml", after);
          isSaved = true;
        } catch (const MException&) {
        }
        // After a save that got through, the counter is still waiting and would hit the next
        // write.
        g_failing = -1;
        EXPECT_TRUE(Read("presets.xml") == (isSaved ? after : before)) << isMounted << step;
        EXPECT_EQ(CountFiles(), 1);
        // Ends the loop if no save ever succeeds.
        ASSERT_LT(step, 20);
      }
    }
  }
  g_isMounted = false;
}

TEST_F(ReplaceFileTest, SurvivesTheEndOfTheProcessAtAnyStep) {
  m_folder.Write("presets.xml", m_old);
  int status = 1;
  for (int step = 0; status != 0; ++step) {
    if (const pid_t child = fork(); child != 0) {
      waitpid(child, &status, 0);
    } else {
      // Set in the child's copy of the memory alone, so the test itself lives on. A child stopped
      // at a step returns 1, and one that saved returns 0, which ends the loop.
      g_isKilled = true;
      g_failing = step;
      Save("presets.xml", m_new);
      _exit(0);
    }
    EXPECT_TRUE(Read("presets.xml") == (status == 0 ? m_new : m_old)) << step;
    ASSERT_LT(step, 20);
  }
  // What it has left goes when it is sure that nobody writes it any more.
  for (const auto& entry : fs::directory_iterator(m_folder.Native())) {
    // Two days make the leftovers old enough to be cleared by the next save.
    fs::last_write_time(entry, fs::file_time_type::clock::now() - std::chrono::days(2));
  }
  // These two and presets.xml are the three files expected at the end.
  m_folder.Write("presets.xml.0123456789abcdef.old");
  m_folder.Write("other.xml.0123456789abcdef.new");
  EXPECT_GT(CountFiles(), 3);
  Save("presets.xml", m_old);
  EXPECT_EQ(CountFiles(), 3);
}

TEST_F(ReplaceFileTest, KeepsTheOldFileWhenNoFileCanBeOpened) {
#ifdef TESSIVAR_SANITIZE
  GTEST_SKIP() << "The sanitizers open a pipe whenever they check a type that is new to them.";
#endif
  m_folder.Write("presets.xml", "old");
  rlimit usual;
  getrlimit(RLIMIT_NOFILE, &usual);
  // Only the soft limit drops to 0: files already open stay usable, but no new one can be opened.
  // The hard limit is kept, or the old value couldn't be restored, and Read needs a descriptor
  // again.
  const rlimit none = {0, usual.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  EXPECT_THROW(Save("presets.xml", "new"), MException);
  setrlimit(RLIMIT_NOFILE, &usual);
  EXPECT_EQ(Read("presets.xml"), "old");
}

TEST_F(ReplaceFileTest, ReplacesWhatALinkLeadsToButNothingForAStranger) {
  m_folder.Write("cloud/presets.xml", "old and longer");
  fs::create_symlink("cloud/presets.xml", m_folder.Native() / "link.xml");
  Save("link.xml", "new");
  EXPECT_TRUE(fs::is_symlink(m_folder.Native() / "link.xml"));
  EXPECT_EQ(Read("cloud/presets.xml"), "new");

  // The cloud can't be reached just now.
  fs::rename(m_folder.Native() / "cloud", m_folder.Native() / "gone");
  // The link now leads nowhere. The save must fail rather than put a file in the link's place.
  EXPECT_THROW(Save("link.xml", "newer"), MException);
  EXPECT_TRUE(fs::is_symlink(m_folder.Native() / "link.xml"));

  if (geteuid() != 0) GTEST_SKIP() << "Only root can be somebody else.";
  fs::permissions(m_folder.Native(), fs::perms(01777));
  fs::create_symlink("gone/presets.xml", m_folder.Native() / "export.xml");
  // lchown changes the owner of the link, not of its target. The target can be reached, so it is
  // the link's owner that makes the save fail.
  ASSERT_EQ(lchown((m_folder.Native() / "export.xml").c_str(), 65534, 65534), 0);
  EXPECT_THROW(Save("export.xml", "newer"), MException);
  EXPECT_EQ(Read("gone/presets.xml"), "new");
}

TEST_F(ReplaceFileTest, KeepsPermissionsAndTakesTheLongestNames) {
  const auto getPermissions = [&](const char* name) { return fs::status(m_folder.Native() / name).permissions(); };
  // Written the ordinary way, it shows what the process's umask gives a new file, so no fixed mode
  // is assumed.
  m_folder.Write("usual");
  Save("file", "new");
  EXPECT_EQ(getPermissions("file"), getPermissions("usual"));
  for (const unsigned mode : {0600u, 0640u, 0444u}) {
    m_folder.Write("file", "old");
    fs::permissions(m_folder.Native() / "file", fs::perms(mode));
    Save("file", "new");
    EXPECT_EQ(static_cast<unsigned>(getPermissions("file")), mode);
    // A file left at 0444 couldn't be written again by an ordinary user.
    fs::remove(m_folder.Native() / "file");
  }
  // A private save narrows the mode of an existing file, both when it is replaced and when it has
  // to be written in place.
  for (const bool isMounted : {false, true}) {
    g_isMounted = isMounted;
    m_folder.Write("file", "old");
    Save("file", "new", true);
    EXPECT_EQ(static_cast<unsigned>(getPermissions("file")), 0600) << isMounted;
  }
  g_isMounted = false;
  Save("private", "new", true);
  EXPECT_EQ(static_cast<unsigned>(getPermissions("private")), 0600);
  // Tries 251 to 254 bytes, where the usual limit is 255. An ending such as
  // ".0123456789abcdef.new" adds 21, so a temporary name can't simply be the full name plus that.
  std::string name(251, 'n');
  for (int i = 0; i < 4; ++i, name += 'n') {
    Save(name, "new");
    EXPECT_EQ(Read(name), "new");
  }
  // One byte and 127 letters of two bytes make exactly 255. Because of the "x", a cut after an
  // even number of bytes would split a letter.
  std::string accented = "x";
  while (accented.size() < 255) accented += "ž";
  Save(accented, "new");
  EXPECT_EQ(Read(accented), "new");
}

}  // namespace
