// What threads need beyond the standard library.
#pragma once

#include <pthread.h>

#include <cstdint>
#include <functional>
#include <memory>

// A recursive mutex. When the thread that holds it ends, the next one that asks for it gets it.
class RobustMutex {
 public:
  RobustMutex();
  ~RobustMutex() { pthread_mutex_destroy(&m_mutex); }
  RobustMutex(const RobustMutex&) = delete;
  RobustMutex& operator=(const RobustMutex&) = delete;

  // Waits up to so many milliseconds, without limit below 0; false when another thread still holds it.
  bool Lock(int32_t timeoutMs);
  void Unlock() { pthread_mutex_unlock(&m_mutex); }

 private:
  pthread_mutex_t m_mutex;
};

// A recursive mutex that goes to whoever waits, the most urgent thread first. Until then its holder is as urgent.
class FairMutex {
 public:
  FairMutex();
  ~FairMutex() { pthread_mutex_destroy(&m_mutex); }
  FairMutex(const FairMutex&) = delete;
  FairMutex& operator=(const FairMutex&) = delete;

  bool Lock() { return pthread_mutex_lock(&m_mutex) == 0; }
  bool TryLock() { return pthread_mutex_trylock(&m_mutex) == 0; }
  void Unlock() { pthread_mutex_unlock(&m_mutex); }

 private:
  pthread_mutex_t m_mutex;
};

// Slots that hold one value for every thread, null until the thread sets it. The process has about a thousand.
constexpr uint32_t TLS_OUT_OF_INDEXES = 0xFFFFFFFF;
uint32_t TlsAlloc();
void TlsFree(uint32_t index);
void* TlsGetValue(uint32_t index);
void TlsSetValue(uint32_t index, void* value);

// The system's number of the calling thread, and whether the one with that number has ended, with all that it leaves.
int32_t GetNativeThread();
bool HasNativeThreadEnded(int32_t number);

// Runs the work on a thread that nobody waits for. This code stays loaded until the thread has left it; until it has
// begun, what HoldOwnLibrary answered sees to that. Throws when there can be no thread.
void RunDetached(std::shared_ptr<void> library, std::function<void()> work);
