#include "platform/launch.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <mutex>

namespace {

// Programs that nobody waits for stay in the system's tables until somebody asks for their end. The next start does.
std::mutex s_lock;
std::vector<pid_t> s_unwaited;

// Answers 0 or the error. A browser that took over the host's files would keep its sound device busy.
int Spawn(pid_t& program, char* const* arguments) {
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);

  sigset_t noSignals;
  sigemptyset(&noSignals);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setsigmask(&attributes, &noSignals);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK);

  const int error = posix_spawnp(&program, arguments[0], &files, &attributes, arguments, environ);
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&files);
  return error;
}

}  // namespace

int32_t StartProgram(const std::vector<std::string>& arguments, bool wait) {
  std::vector<char*> pointers;
  for (const std::string& argument : arguments) pointers.push_back(const_cast<char*>(argument.c_str()));
  pointers.push_back(nullptr);

  pid_t program;
  if (const int error = Spawn(program, pointers.data())) {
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
