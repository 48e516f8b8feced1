/*
 * Drives the locks from several threads and checks who gets in, who is refused and in what order.
 * A timeout of -1 waits without limit, 0 tries once, and 1 waits briefly; the plain calls return 0
 * for success and 1 for a timeout, while guards throw MException. Elsewhere supplies the second
 * thread that a refusal needs, as the owner itself would get in again.
 */
#include <gtest/gtest.h>

#include <latch>
#include <thread>
#include <vector>

#include "core/threading/MERWLock.h"
#include "core/threading/MMutex.h"
#include "core/threading/MSemaphore.h"
#include "core/threading/MServingLock.h"

namespace {

// Runs the body on another thread, to its end.
template <class Body>
void Elsewhere(Body body) {
  std::thread(body).join();
}

TEST(MLock, IsRecursiveAndTriedOnceWithTimeoutZero) {
  MLock lock;
  {
    MLockGuard outer(&lock, -1);
    MLockGuard inner(&lock, 0);
    Elsewhere([&] { EXPECT_THROW(MLockGuard(&lock, 0), MException); });
  }
  Elsewhere([&] { EXPECT_NO_THROW(MLockGuard(&lock, 0)); });
  EXPECT_NO_THROW(MLockGuard(nullptr, 0));
}

// Requests are met by whoever holds the lock, also the one that comes as it is let go.
TEST(MServingLock, MeetsEachRequest) {
  std::atomic<int32_t> wanted = 0;
  int32_t seen = 0;
  // Runs in whichever thread holds the lock, so seen can be a plain int. It is read at the end
  // only after the join.
  MServingLock lock(MLockOrder::Any, [&] { seen = wanted; });
  std::atomic<bool> isOver = false;
  std::thread other([&] {
    while (!isOver) MLockGuard guard(&lock);
  });
  for (int32_t i = 1; i <= 20000; ++i) {
    wanted = i;
    lock.Request();
  }
  isOver = true;
  other.join();
  // No later request would make up for a lost one, so this holds only if the last was met, by this
  // thread or by the other.
  EXPECT_EQ(seen, 20000);
}

// Though another thread takes it again as soon as it has let it go.
TEST(MFairLock, GoesToWhoWaits) {
  MFairLock lock;
  std::atomic<int32_t> turns = 0;
  std::atomic<bool> isOver = false;
  std::thread busy([&] {
    while (!isOver) {
      MLockGuard guard(&lock);
      ++turns;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  });
  while (turns == 0) std::this_thread::yield();
  // On a busy machine it may take this thread a while to begin to wait, but not each time.
  int32_t quick = 0;
  while (quick < 20 && turns < 3000) {
    const int32_t before = turns;
    MLockGuard guard(&lock);
    // Allowed are the turn under way and one that began before this thread was waiting.
    quick += turns <= before + 2;
  }
  EXPECT_EQ(quick, 20);
  isOver = true;
  busy.join();
}

#ifdef TESSIVAR_DEBUG
TEST(MFairLock, EndsTheProcessWhereLocksAreTakenInAnotherOrder) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  MFairLock state(MLockOrder::State), processing(MLockOrder::Processing);
  {
    MLockGuard first(&state);
    MLockGuard second(&processing);
    MLockGuard again(&state);
  }
  MLockGuard guard(&processing);
  EXPECT_TRUE(MTryLockGuard(&state));  // which can't wait for ever
  EXPECT_DEATH(state.Lock(-1), "waits for lock");
}
#endif

TEST(MMutex, PassesOnWhenItsOwnerEnds) {
  MMutex mutex;
  Elsewhere([&] {
    mutex.Lock(-1);
    mutex.Lock(-1);
  });
  // The other thread ended while holding it twice, yet it can be taken, and one Unlock below is
  // enough.
  EXPECT_EQ(mutex.Lock(0), 0);
  Elsewhere([&] {
    EXPECT_EQ(mutex.Lock(0), 1);
    EXPECT_EQ(mutex.Lock(1), 1);
  });
  mutex.Unlock();
  Elsewhere([&] {
    EXPECT_EQ(mutex.Lock(1), 0);
    mutex.Unlock();
  });
}

TEST(MSemaphore, CountsWhatWasReleased) {
  MSemaphore semaphore;
  EXPECT_EQ(semaphore.Lock(0), 1);
  EXPECT_EQ(semaphore.Lock(1), 1);
  semaphore.Unlock();
  semaphore.Unlock();
  EXPECT_EQ(semaphore.Lock(0), 0);
  EXPECT_EQ(semaphore.Lock(-1), 0);
  EXPECT_EQ(semaphore.Lock(0), 1);
  std::thread other([&] { semaphore.Unlock(); });
  EXPECT_EQ(semaphore.Lock(-1), 0);
  other.join();
}

constexpr auto kRead = MSynchronizationObject::Read;
constexpr auto kWrite = MSynchronizationObject::Write;

// A thread that waits to write keeps new readers out, and nobody else.
TEST(MERWLock, WritersGoFirst) {
  MERWLock lock;
  lock.Acquire(kRead, -1);
  std::thread writer([&] { MSynchronizationGuard guard(&lock, kWrite, -1); });
  // The writer can't be seen waiting, so new readers try until one is refused.
  while (true) {
    int32_t refused = 0;
    Elsewhere([&] {
      refused = lock.Acquire(kRead, 0);
      if (!refused) lock.Release(kRead);
    });
    if (refused) break;
  }
  // This thread reads already. Kept out, it would wait for the writer and the writer for it.
  EXPECT_EQ(lock.Acquire(kRead, 0), 0);
  lock.Release(kRead);
  lock.Release(kRead);
  writer.join();
  EXPECT_EQ(lock.Acquire(kWrite, 0), 0);
  EXPECT_EQ(lock.Acquire(kWrite, 0), 0);
  EXPECT_EQ(lock.Acquire(kRead, 0), 0);
  // Gives back one of two writes; the other still keeps readers out. The read taken above lasts
  // until the end and makes the later write time out.
  lock.Release(kWrite);
  Elsewhere([&] { EXPECT_THROW(MSynchronizationGuard(&lock, kRead, 0), MException); });
  lock.Release(kWrite);
  // A try that failed leaves nothing behind that keeps readers out.
  Elsewhere([&] { EXPECT_EQ(lock.Acquire(kWrite, 1), 1); });
  Elsewhere([&] { EXPECT_NO_THROW(MSynchronizationGuard(&lock, kRead, 0)); });
  lock.Release(kRead);
  EXPECT_NO_THROW(MSynchronizationGuard(nullptr, kWrite, 0));
}

TEST(MERWLock, ReadersUpgradeOneAfterTheOther) {
  constexpr int kThreads = 4;
  MERWLock lock;
  std::latch allRead(kThreads);
  int changes = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < kThreads; ++i) {
    threads.emplace_back([&] {
      MSynchronizationGuard reading(&lock, kRead, -1);
      allRead.arrive_and_wait();
      // Four readers want to write and none lets go of its read, so each must get its turn while
      // others still hold theirs. What was read before may therefore have changed.
      MSynchronizationGuard writing(&lock, kWrite, -1);
      ++changes;
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(changes, kThreads);
}

TEST(MERWLock, GuardsWhatItIsAskedTo) {
  MERWLock lock;
  int first = 0;
  int second = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&, i] {
      for (int n = 0; n < 500; ++n) {
        MSynchronizationGuard guard(&lock, i < 2 ? kRead : kWrite, -1);
        // Would fail if this thread got in between the two increments of another.
        EXPECT_EQ(first, second);
        if (i < 2) continue;
        ++first;
        ++second;
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(first, 1000);
}

}  // namespace
