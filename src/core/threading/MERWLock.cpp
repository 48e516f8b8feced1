/*
 * Grants modes by polling: Acquire asks CanAcquire under the inner lock, and between tries lets go
 * of that lock and yields. MERWLock answers from the counts of all holds and from a list of each
 * thread's own, so that a thread can nest its holds or go from reading to writing.
 */
#include "core/threading/MERWLock.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <thread>

#include "core/text/Translate.h"
#include "platform/threads.h"

namespace {

// Strips NoYield, so that the rules see the plain mode.
constexpr int32_t kModeMask = 0x0FFFFFFF;

// Threads are numbered as they come. One slot serves all locks, since the whole process has only about a thousand.
uint32_t GetThreadNumber() {
  static MThreadLocalStorage number;
  static std::atomic<uint32_t> last = 0;
  // Numbers start at 1, because 0 means that the thread has none yet.
  if (number.Get() == 0) number.Set(++last);
  return number.Get();
}

}  // namespace

int32_t MSynchronizationObject::Acquire(int32_t mode, int32_t timeoutMs) {
  using Clock = std::chrono::steady_clock;
  mode &= kModeMask;
  const Clock::time_point start = timeoutMs > 0 ? Clock::now() : Clock::time_point();

  std::unique_lock lock(m_inner);
  BeginWait(mode);
  ++m_waiting;
  while (!CanAcquire(mode)) {
    lock.unlock();
    std::this_thread::yield();
    // With timeout 0 this is true after the first failed try, as start is then the clock's zero.
    const bool isOver = timeoutMs != -1 && Clock::now() - start >= std::chrono::milliseconds(timeoutMs);
    lock.lock();
    if (isOver) {
      --m_waiting;
      EndWait(false, mode);
      return 1;
    }
  }
  --m_waiting;
  EndWait(true, mode);
  Acquired(mode);
  return 0;
}

void MSynchronizationObject::Release(int32_t mode) {
  std::unique_lock lock(m_inner);
  const bool isFree = Released(mode & kModeMask);
  const bool isWanted = m_waiting > 0;
  lock.unlock();
  // Yields only after the inner lock is free, so that a polling thread can get in.
  if (isFree && isWanted && !(mode & NoYield)) std::this_thread::yield();
}

MSynchronizationGuard::MSynchronizationGuard(MSynchronizationObject* object, int32_t mode, int32_t timeoutMs)
    : m_object(object), m_mode(mode) {
  // When this throws, the destructor doesn't run, so nothing is released that wasn't acquired.
  if (object && object->Acquire(mode, timeoutMs) != 0) {
    throw MException("", "Could not acquire emulated synchronization object.", MExceptionGeneral);
  }
}

MThreadLocalStorage::MThreadLocalStorage() : m_index(TlsAlloc()) {
  if (m_index == TLS_OUT_OF_INDEXES) {
    throw MException("", Translate("Could not create thread local storage."), MExceptionGeneral);
  }
}

MThreadLocalStorage::~MThreadLocalStorage() { TlsFree(m_index); }

uint32_t MThreadLocalStorage::Get() const {
  return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(TlsGetValue(m_index)));
}

void MThreadLocalStorage::Set(uint32_t value) { TlsSetValue(m_index, reinterpret_cast<void*>(uintptr_t{value})); }

MERWLock::Holds MERWLock::GetOwnHolds() const {
  const auto own = std::ranges::find(m_holds, GetThreadNumber(), &Holds::thread);
  return own == m_holds.end() ? Holds{} : *own;
}

void MERWLock::ChangeHolds(int32_t mode, int32_t change) {
  const uint32_t thread = GetThreadNumber();
  auto own = std::ranges::find(m_holds, thread, &Holds::thread);
  if (own == m_holds.end()) own = m_holds.insert(own, {thread, 0, 0});
  (mode == Read ? m_readers : m_writers) += change;
  (mode == Read ? own->reads : own->writes) += change;
  if (own->reads == 0 && own->writes == 0) m_holds.erase(own);
}

void MERWLock::BeginWait(int32_t mode) {
  if (mode == Read) return;
  ++m_waitingWriters;
  // Two readers that both want to write would otherwise wait for each other. With one read each,
  // m_readers and this sum are both 2, so one of them may go.
  m_readsOfWaitingWriters += GetOwnHolds().reads;
}

bool MERWLock::CanAcquire(int32_t mode) {
  const Holds own = GetOwnHolds();
  if (own.writes > 0) return true;
  // A thread that reads may read again though a writer waits, since that writer waits for it to
  // leave.
  if (mode == Read) return own.reads > 0 || (m_writers == 0 && m_waitingWriters == 0);
  return m_writers == 0 && m_readers == m_readsOfWaitingWriters;
}

void MERWLock::Acquired(int32_t mode) { ChangeHolds(mode, 1); }

void MERWLock::EndWait(bool, int32_t mode) {
  if (mode == Read) return;
  --m_waitingWriters;
  m_readsOfWaitingWriters -= GetOwnHolds().reads;
}

bool MERWLock::Released(int32_t mode) {
  // Must run on the thread that acquired the mode, as holds are found by thread number.
  ChangeHolds(mode, -1);
  return m_readers == 0 && m_writers == 0;
}
