/*
 * Starts and ends the thread on which the X11Backend and its WindowCore live, and lets other
 * threads run work there. StartWindowThread passes a promise along and waits for the answer, so
 * that true means the core is up. StopWindowThread tells the core to stop and then joins. g_thread
 * holds the thread until JoinWindowThread takes it out, and g_controlMutex keeps a start and a
 * stop from overlapping.
 */
#include "platform/windows/windowThread.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <future>
#include <thread>
#include <utility>

#include "platform/windows/WindowCore.h"
#include "platform/windows/x11/X11Backend.h"

namespace {

constinit std::mutex g_controlMutex;  // for starting and stopping
// A pointer, which has no destructor that could come before the thread's end.
constinit std::atomic<std::thread*> g_thread = nullptr;

// Writing to a server that has gone must not end the process.
void BlockBrokenPipes() {
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGPIPE);
  // The mask belongs to the calling thread, so the host's other threads keep theirs. A write to a
  // closed socket then fails with an error instead.
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
}

void RunWindowThread(const std::function<void()>& main, std::promise<bool> hasDisplay) {
  pthread_setname_np(pthread_self(), "Tessivar window");
  BlockBrokenPipes();
  bool isAnswered = false;
  try {
    X11Backend backend;
    const WindowCore core(backend);
    // The flag is set before the promise is, so that the handler below never answers twice, which
    // would throw. What `main` throws later just ends the thread.
    hasDisplay.set_value(isAnswered = true);
    main();
  } catch (...) {
    if (!isAnswered) hasDisplay.set_value(false);
  }
}

void JoinWindowThread() {
  const std::unique_ptr<std::thread> thread(g_thread.exchange(nullptr));
  if (!thread) return;
  // The process may be told to exit from that very thread.
  if (thread->get_id() == std::this_thread::get_id()) return thread->detach();
  thread->join();
}

}  // namespace

bool StartWindowThread(std::function<void()> main) {
  // Looked at before the lock is taken: StopWindowThread holds it while it joins, and the window
  // thread waiting for it here would never end.
  if (IsWindowThread()) return true;
  const std::lock_guard lock(g_controlMutex);
  if (HasWindowThread()) return true;
  JoinWindowThread();  // one whose `main` has returned by itself
  if (!X11Keyboard::LoadLibrary()) return false;

  std::promise<bool> hasDisplay;
  std::future<bool> answer = hasDisplay.get_future();
  g_thread = new std::thread(RunWindowThread, std::move(main), std::move(hasDisplay));
  if (!answer.get()) {
    JoinWindowThread();
    return false;
  }
  StopWindowThreadFirstAtExit();
  return true;
}

void StopWindowThread() {
  if (!g_thread) return;
  const std::lock_guard lock(g_controlMutex);
  // Looked at again, because another caller may have ended the thread while this one waited for
  // the lock.
  if (g_thread) WindowCore::Locked([](WindowCore& core) { core.Stop(); });
  JoinWindowThread();
}

void StopWindowThreadFirstAtExit() {
  // Several registrations do no harm: the first run takes g_thread away, and the others return at
  // once.
  if (g_thread) std::atexit(StopWindowThread);
}

bool HasWindowThread() {
  return WindowCore::Locked([](WindowCore&) { return true; });
}

bool IsWindowThreadStopping() {
  return WindowCore::Locked([](WindowCore& core) { return core.IsStopped(); });
}

bool IsWindowThread() { return WindowCore::OfThisThread() != nullptr; }

#ifdef TESSIVAR_DEBUG
void ExpectWindowThread() {
  if (IsWindowThread() || !HasWindowThread()) return;
  std::fputs("Another thread than the window thread uses a control.\n", stderr);
  std::abort();
}
#endif

bool RunOnWindowThread(const std::function<void()>& work) {
  if (!IsWindowThread()) return WindowCore::Call(work);
  work();
  return true;
}
