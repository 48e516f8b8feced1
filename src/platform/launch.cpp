#include "platform/launch.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <mutex>

namespace {

// Programs that nobody waits for stay in the system's tables until somebody asks for their end. The next start does.
std::mutex s_lock;
std::vector<pid_t> s_unwaited;

}  // namespace

int32_t StartProgram(const std::vector<std::string>& arguments, bool wait) {
  std::vector<char*> pointers;
  for (const std::string& argument : arguments) pointers.push_back(const_cast<char*>(argument.c_str()));
  pointers.push_back(nullptr);

  pid_t program;
  if (const int error = posix_spawnp(&program, pointers[0], nullptr, nullptr, pointers.data(), environ)) {
    errno = error;
    return -1;
  }
  if (!wait) {
    const std::lock_guard guard(s_lock);
    std::erase_if(s_unwaited, [](pid_t ended) { return waitpid(ended, nullptr, WNOHANG) != 0; });
    s_unwaited.push_back(program);
    return program;
  }
  int status = 0;
  while (waitpid(program, &status, 0) < 0 && errno == EINTR) {
  }
  return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

DesktopOpener* g_OpenWithDesktop = [](const std::string& target, bool wait) {
  return StartProgram({"xdg-open", target}, wait);
};
