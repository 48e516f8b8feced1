// A lock for what is read often: many threads may read, one may change.
//
//   MSynchronizationGuard guard(lock, MSynchronizationObject::Read, -1);
//   MSynchronizationGuard guard(lock, MSynchronizationObject::Write, -1);
//
// A thread may take either mode again while it holds one, and releases each as often as it took it. One that reads may
// ask to write: it gets there when all other readers have left or want to write too. Another of these may come first,
// so look again at what you have read before. Holders keep it only for short steps, because waiting threads poll.
#pragma once

#include <vector>

#include "core/MObject.h"
#include "core/threading/MLock.h"

// A lock with modes, made of a short inner lock and rules that a subclass sets.
class MSynchronizationObject : public MObject {
 public:
  enum Mode : int32_t {
    Read = 0,
    Write = 1,
    NoYield = 0x40000000,  // a flag for Release: go on at once, though others wait for the lock
  };

  // 0 when the mode was acquired, 1 when the time ran out. -1 waits without limit; 0 tries once.
  int32_t Acquire(int32_t mode, int32_t timeoutMs);
  void Release(int32_t mode);

 protected:
  // The rules; called with the inner lock held.
  virtual void BeginWait(int32_t /*mode*/) {}
  virtual bool CanAcquire(int32_t mode) = 0;
  virtual void Acquired(int32_t /*mode*/) {}
  virtual void EndWait(bool /*acquired*/, int32_t /*mode*/) {}
  // Answers whether the lock has become free.
  virtual bool Released(int32_t /*mode*/) { return false; }

 private:
  std::mutex m_inner;
  int32_t m_waiting = 0;
};

// Holds a mode for its scope; with a null object it does nothing. Throws when the time runs out.
class MSynchronizationGuard {
 public:
  MSynchronizationGuard(MSynchronizationObject* object, int32_t mode, int32_t timeoutMs = -1);
  ~MSynchronizationGuard() {
    if (m_object) m_object->Release(m_mode);
  }
  MSynchronizationGuard(const MSynchronizationGuard&) = delete;
  MSynchronizationGuard& operator=(const MSynchronizationGuard&) = delete;

 private:
  MSynchronizationObject* m_object;
  int32_t m_mode;
};

// A number that every thread has for itself, 0 at first.
class MThreadLocalStorage {
 public:
  // Throws when the operating system has no slot left.
  MThreadLocalStorage();
  ~MThreadLocalStorage();
  MThreadLocalStorage(const MThreadLocalStorage&) = delete;
  MThreadLocalStorage& operator=(const MThreadLocalStorage&) = delete;

  uint32_t Get() const;
  void Set(uint32_t value);

 private:
  uint32_t m_index;
};

// Writers go first: once one waits, threads that hold nothing cannot start to read.
class MERWLock : public MSynchronizationObject {
 protected:
  void BeginWait(int32_t mode) override;
  bool CanAcquire(int32_t mode) override;
  void Acquired(int32_t mode) override;
  void EndWait(bool acquired, int32_t mode) override;
  bool Released(int32_t mode) override;

 private:
  // How often a thread, by its number, holds each mode.
  struct Holds {
    uint32_t thread, reads, writes;
  };
  Holds GetOwnHolds() const;
  void ChangeHolds(int32_t mode, int32_t change);

  int32_t m_readers = 0;  // holds of all threads
  int32_t m_writers = 0;
  int32_t m_waitingWriters = 0;
  int32_t m_readsOfWaitingWriters = 0;
  std::vector<Holds> m_holds;  // of the threads that hold anything
};
