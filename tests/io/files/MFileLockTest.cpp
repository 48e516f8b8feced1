/*
 * Checks that a lock on a path keeps others out, threads as well as processes of different users,
 * and which permissions its companion file, the path plus ".lock", gets from the folder. The flock
 * defined here takes the place of the C library's in the test program. Tests about permissions run
 * as an ordinary user through AsAnybody. Where root has to prepare a folder, AsAnybody comes after
 * it, so that root is back before the folder is removed.
 */
#include <fcntl.h>
#include <grp.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <sstream>
#include <thread>

#include "core/MException.h"
#include "io/files/MFileLock.h"
#include "support/TemporaryFolder.h"

namespace fs = std::filesystem;

// As on a network file system: what is locked for one alone has to be open for writing.
extern "C" int flock(int file, int operation) noexcept {
  if (operation == LOCK_EX && (fcntl(file, F_GETFL) & O_ACCMODE) == O_RDONLY) return errno = EBADF, -1;
  // The system call is made directly, since a call of flock would end up here again.
  return static_cast<int>(syscall(SYS_flock, file, operation));
}

namespace {

// Root may write everywhere.
struct AsAnybody {
  static constexpr uid_t kNobody = 65534;
  // Only the effective user changes. The real one stays root, which is what lets the destructor
  // switch back. Groups stay as they are.
  AsAnybody() : wasRoot(geteuid() == 0) {
    if (wasRoot) seteuid(kNobody);
  }
  ~AsAnybody() {
    if (wasRoot) seteuid(0);
  }
  const bool wasRoot;
};

TEST(MFileLock, LetsOneInAtATime) {
  const TemporaryFolder folder;
  const MString path = folder.Path("presets.xml");
  std::atomic<int> inside = 0, collisions = 0;
  const auto enter = [&] {
    for (int i = 0; i < 200; ++i) {
      const MFileLock lock(path);
      // The old value counts: whoever comes in second reads 1, and 1 > 0 adds a collision.
      // Yielding while inside gives the other thread its chance to get in wrongly.
      collisions += inside++ > 0;
      std::this_thread::yield();
      --inside;
    }
  };
  std::thread other(enter);
  enter();
  other.join();
  EXPECT_EQ(collisions, 0);
}

TEST(MFileLock, IsOpenToThoseAloneWhoCanReplaceTheFile) {
  const AsAnybody asAnybody;
  const TemporaryFolder folder, other;
  other.Write("private", "");
  chmod((other.Native() / "private").c_str(), 0600);
  const fs::path path = folder.Native() / "presets.xml.lock";
  // The lock is as open as the folder is to writers: 0775 lets the group replace files, so the
  // lock gets 0660. In 01777 anybody may add files but not replace another's, so it stays at 0600.
  for (const auto& [folderMode, lockMode] :
       {std::pair(0755, 0600), {0775, 0660}, {02775, 0660}, {0777, 0666}, {01777, 0600}, {0700, 0600}}) {
    chmod(folder.Native().c_str(), folderMode);
    for (const bool isLink : {false, true}) {
      fs::remove(path);
      if (isLink) fs::create_symlink(other.Native() / "private", path);
      { const MFileLock lock(folder.Path("presets.xml")); }
      // lstat looks at the name itself, so S_IFREG also proves that a link there was replaced and
      // not followed. Should it fail, the zeroed mode matches nothing.
      struct stat status = {};
      lstat(path.c_str(), &status);
      EXPECT_EQ(status.st_mode, S_IFREG | lockMode) << std::oct << folderMode;
    }
  }
  struct stat status = {};
  stat((other.Native() / "private").c_str(), &status);
  EXPECT_EQ(status.st_mode & 0777, 0600u);
}

// By one more name for it, or by its only one.
TEST(MFileLock, OpensNoPrivateFileThatSomebodyElseHasPutInItsPlace) {
  const AsAnybody asAnybody;
  for (const char* contents : {"", "secret"}) {
    const TemporaryFolder folder, other;
    chmod(folder.Native().c_str(), 0777);
    folder.Write("presets.xml.lock", contents);
    const fs::path path = folder.Native() / "presets.xml.lock";
    chmod(path.c_str(), 0600);
    // The empty file gets a second name, the one with contents keeps a link count of 1. Either
    // must stay at 0600, though a new lock in a 0777 folder would get 0666.
    if (!*contents) fs::create_hard_link(path, other.Native() / "private");
    { const MFileLock lock(folder.Path("presets.xml")); }
    EXPECT_EQ(fs::status(path).permissions(), fs::perms(0600)) << contents;
  }
}

TEST(MFileLock, IsOpenToAllWhereItCantHaveTheGroupOfTheFolder) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can give a folder to any group";
  for (const mode_t mode : {0775, 0777}) {
    const TemporaryFolder folder;
    // The user owns the folder but isn't in its group, so 0660 would shut out the group's members.
    // Hence 0666 is expected even for 0775.
    ASSERT_EQ(chown(folder.Native().c_str(), AsAnybody::kNobody, 4003), 0);
    chmod(folder.Native().c_str(), mode);
    const AsAnybody asAnybody;
    { const MFileLock lock(folder.Path("presets.xml")); }
    EXPECT_EQ(fs::status(folder.Native() / "presets.xml.lock").permissions(), fs::perms(0666));
  }
}

TEST(MFileLock, LetsOneUserInAtATime) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can be both users";
  constexpr gid_t kGroup = 4003;
  const TemporaryFolder folder;
  ASSERT_EQ(chown(folder.Native().c_str(), 0, kGroup), 0);
  chmod(folder.Native().c_str(), 0775);
  struct Shared {
    std::atomic<int> ready, inside, collisions;
  };
  // Shared memory, as the children would otherwise count in copies of their own. The system fills
  // it with zeros, where the counters have to start.
  auto& shared =
      *static_cast<Shared*>(mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  for (const uid_t user : {4001, 4002}) {
    if (fork() != 0) continue;
    // If one child ends early, the other would spin below for ever. The alarm ends it, and its
    // status then fails the test.
    alarm(60);
    // The user comes last: without root's rights the groups could no longer be set.
    if (setgroups(1, &kGroup) != 0 || setgid(user) != 0 || setuid(user) != 0) _exit(1);
    for (int i = 0; i < 100; ++i) {
      // Both children meet here before each round, so that they race to create the same lock. In
      // round 3 each waits until the count is 8.
      for (++shared.ready; shared.ready < 2 * (i + 1);) continue;
      const MFileLock lock(folder.Path(("presets" + std::to_string(i)).c_str()));  // each is new
      shared.collisions += shared.inside++ > 0;
      usleep(100);
      --shared.inside;
    }
    // Leaves without destructors, because the folder still belongs to the parent.
    _exit(0);
  }
  for (int status; wait(&status) > 0;) EXPECT_EQ(status, 0);
  EXPECT_EQ(shared.collisions, 0);
  munmap(&shared, sizeof(Shared));
}

// Both find that they can't open it, and one removes it first.
TEST(MFileLock, TakesThePlaceOfOneThatRootLeftAlsoForTwoAtATime) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can leave one";
  std::atomic<int> ready = 0, refused = 0;
  for (int i = 1; i <= 100; ++i) {
    const TemporaryFolder folder;
    const MString path = folder.Path("presets.xml");
    folder.Write("presets.xml.lock", "");
    chmod((folder.Native() / "presets.xml.lock").c_str(), 0600);
    // Whoever owns the folder can't open root's 0600 file in it, but can remove it.
    ASSERT_EQ(chown(folder.Native().c_str(), AsAnybody::kNobody, -1), 0);
    const AsAnybody asAnybody;
    const auto lock = [&] {
      // The count runs on through all rounds, so round i starts at 2 * i.
      for (++ready; ready < 2 * i;) continue;
      try {
        const MFileLock held(path);
      } catch (const MException&) {
        ++refused;
      }
    };
    // Declared last and so joined first, while the user is still the ordinary one and the folder
    // exists.
    std::jthread other(lock);
    lock();
  }
  EXPECT_EQ(refused, 0);
}

// The file itself is locked, then. It holds what the user has.
TEST(MFileLock, LeavesAFileAsItIsWhoseFolderTakesNoLock) {
  const AsAnybody asAnybody;
  const TemporaryFolder folder;
  const MString path = folder.Write("presets.xml", "precious");
  const fs::path file = folder.Native() / "presets.xml";
  // At 0444 the file can't be opened for writing, and the flock above refuses LOCK_EX on a
  // read-only descriptor. The lock must cope without changing the mode.
  for (const mode_t mode : {0644, 0444}) {
    chmod(file.c_str(), mode);
    chmod(folder.Native().c_str(), 0555);
    { const MFileLock lock(path); }
    chmod(folder.Native().c_str(), 0755);
    struct stat status = {};
    stat(file.c_str(), &status);
    EXPECT_EQ(status.st_mode & 0777, mode);
    EXPECT_EQ((std::ostringstream() << std::ifstream(file).rdbuf()).str(), "precious");
  }
}

TEST(MFileLock, SaysWhyAFolderTakesNoNewFile) {
  const AsAnybody asAnybody;
  const TemporaryFolder folder;
  // Others may write there, and make a lock. Nobody waits for that who can't save anyway.
  chmod(folder.Native().c_str(), 0575);
  auto shortest = std::chrono::steady_clock::duration::max();
  for (int i = 0; i < 10; ++i) {
    const auto start = std::chrono::steady_clock::now();
    try {
      const MFileLock lock(folder.Path("presets.xml"));
      ADD_FAILURE() << "locked";
    } catch (const MException& error) {
      EXPECT_GE(error.GetMessage().FindString("Permission denied"), 0);
    }
    // The shortest of ten tries counts, so that a busy machine doesn't fail the test.
    shortest = std::min(shortest, std::chrono::steady_clock::now() - start);
  }
  EXPECT_LT(shortest, std::chrono::milliseconds(50));
}

}  // namespace
