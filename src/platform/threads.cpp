/*
 * Builds recursive mutexes, thread slots and detached threads on POSIX threads. Both mutex classes
 * share InitRecursive and differ in the one attribute they pass to it. RunDetached keeps this
 * module loaded through a handle that the thread takes for itself and that the C library closes at
 * the thread's end, by way of a slot's destructor.
 */
#include "platform/threads.h"

#include <dlfcn.h>
#include <signal.h>
#include <unistd.h>

#include <cerrno>
#include <ctime>
#include <system_error>
#include <thread>

#include "platform/libraries.h"

namespace {

void InitRecursive(pthread_mutex_t& mutex, int (*choose)(pthread_mutexattr_t*, int), int kind) {
  pthread_mutexattr_t attributes;
  pthread_mutexattr_init(&attributes);
  pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
  choose(&attributes, kind);
  const int error = pthread_mutex_init(&mutex, &attributes);
  pthread_mutexattr_destroy(&attributes);
  if (error) throw std::system_error(error, std::generic_category());
}

}  // namespace

RobustMutex::RobustMutex() { InitRecursive(m_mutex, pthread_mutexattr_setrobust, PTHREAD_MUTEX_ROBUST); }

// The kernel hands such a mutex over, in place of letting the threads race for it.
FairMutex::FairMutex() { InitRecursive(m_mutex, pthread_mutexattr_setprotocol, PTHREAD_PRIO_INHERIT); }

bool RobustMutex::Lock(int32_t timeoutMs) {
  int error;
  if (timeoutMs < 0) {
    error = pthread_mutex_lock(&m_mutex);
  } else if (timeoutMs == 0) {
    error = pthread_mutex_trylock(&m_mutex);
  } else {
    // pthread_mutex_timedlock takes a point in time on the realtime clock, not a duration. With
    // 1500 ms at 10.7 s, the nanoseconds reach 1.2 billion and carry over, which gives 12.2 s.
    timespec end;
    clock_gettime(CLOCK_REALTIME, &end);
    end.tv_sec += timeoutMs / 1000;
    end.tv_nsec += timeoutMs % 1000 * 1000000;
    if (end.tv_nsec >= 1000000000) {
      end.tv_nsec -= 1000000000;
      ++end.tv_sec;
    }
    error = pthread_mutex_timedlock(&m_mutex, &end);
  }
  // The last holder died, and this thread already has the mutex. Unless it is marked consistent
  // before it is unlocked, nobody can lock it again. Callers aren't told that the data may be half
  // changed.
  if (error == EOWNERDEAD) error = pthread_mutex_consistent(&m_mutex);
  return error == 0;
}

uint32_t TlsAlloc() {
  pthread_key_t key;
  return pthread_key_create(&key, nullptr) == 0 ? key : TLS_OUT_OF_INDEXES;
}

void TlsFree(uint32_t index) { pthread_key_delete(index); }

void* TlsGetValue(uint32_t index) { return pthread_getspecific(index); }

void TlsSetValue(uint32_t index, void* value) { pthread_setspecific(index, value); }

int32_t GetNativeThread() { return gettid(); }

// Signal 0 is not delivered; it only checks that the thread exists in this process.
bool HasNativeThreadEnded(int32_t number) { return tgkill(getpid(), number, 0) != 0; }

namespace {

// What a thread leaves to the C library, which closes it when the thread has left all code of ours: that may be the
// moment at which ours is unloaded.
class LibraryToClose {
 public:
  // The slot's destructor is dlclose itself, called at a thread's end with the handle that Set
  // stored, and not at all for null.
  LibraryToClose() { pthread_key_create(&m_key, reinterpret_cast<void (*)(void*)>(dlsym(RTLD_DEFAULT, "dlclose"))); }
  ~LibraryToClose() { pthread_key_delete(m_key); }
  void Set(void* library) const { pthread_setspecific(m_key, library); }

 private:
  pthread_key_t m_key;
};

}  // namespace

void RunDetached(std::shared_ptr<void> library, std::function<void()> work) {
  static const LibraryToClose libraryToClose;
  std::thread([library = std::move(library), work = std::move(work)]() mutable {
    // The thread takes its own handle before it gives up the caller's; the other way round, the
    // module could be unloaded in between.
    libraryToClose.Set(OpenOwnLibrary());
    library.reset();
    work();
  }).detach();
}
