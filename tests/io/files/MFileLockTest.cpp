#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <sstream>
#include <thread>

#include "core/MException.h"
#include "io/files/MFileLock.h"
#include "support/TemporaryFolder.h"

namespace fs = std::filesystem;

// As on a network file system: what is locked for one alone has to be open for writing.
extern "C" int flock(int file, int operation) noexcept {
  if (operation == LOCK_EX && (fcntl(file, F_GETFL) & O_ACCMODE) == O_RDONLY) return errno = EBADF, -1;
  return static_cast<int>(syscall(SYS_flock, file, operation));
}

namespace {

// Root may write everywhere.
struct AsAnybody {
  AsAnybody() : wasRoot(geteuid() == 0) {
    constexpr uid_t kNobody = 65534;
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

// The file itself is locked, then. It holds what the user has.
TEST(MFileLock, LeavesAFileAsItIsWhoseFolderTakesNoLock) {
  const AsAnybody asAnybody;
  const TemporaryFolder folder;
  const MString path = folder.Write("presets.xml", "precious");
  const fs::path file = folder.Native() / "presets.xml";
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
  chmod(folder.Native().c_str(), 0555);
  try {
    const MFileLock lock(folder.Path("presets.xml"));
    ADD_FAILURE() << "locked";
  } catch (const MException& error) {
    EXPECT_GE(error.GetMessage().FindString("Permission denied"), 0);
  }
}

}  // namespace
