// Says which lock guards what, so that clang checks it (-Wthread-safety, in the build that fuzzes):
//
//   MLock m_lock;
//   std::vector<int> m_waiting GUARDED_BY(m_lock);
//   void TakeNext() REQUIRES(m_lock);                 who calls it holds the lock
//   MLock& GetLock() RETURN_CAPABILITY(m_lock);       another name of it
//
// Clang knows a lock by the words that lead to it, and takes a lambda for a function of its own. Where a lock is held
// under another name, or by who runs the lambda, `lock.AssertHeld()` says so.
#pragma once

#ifdef __clang__
#define LOCK_CHECK(attribute) __attribute__((attribute))
#else
#define LOCK_CHECK(attribute)
#endif

#define GUARDED_BY(lock) LOCK_CHECK(guarded_by(lock))
#define PT_GUARDED_BY(lock) LOCK_CHECK(pt_guarded_by(lock))  // what the pointer leads to
#define REQUIRES(...) LOCK_CHECK(requires_capability(__VA_ARGS__))
#define EXCLUDES(...) LOCK_CHECK(locks_excluded(__VA_ARGS__))
#define RETURN_CAPABILITY(lock) LOCK_CHECK(lock_returned(lock))

// For locks and their guards.
#define CAPABILITY(name) LOCK_CHECK(capability(name))
#define SCOPED_CAPABILITY LOCK_CHECK(scoped_lockable)
#define ACQUIRE(...) LOCK_CHECK(acquire_capability(__VA_ARGS__))
#define TRY_ACQUIRE(...) LOCK_CHECK(try_acquire_capability(__VA_ARGS__))  // first what it answers then
#define RELEASE(...) LOCK_CHECK(release_capability(__VA_ARGS__))
#define ASSERT_CAPABILITY(lock) LOCK_CHECK(assert_capability(lock))
#define NO_THREAD_SAFETY_ANALYSIS LOCK_CHECK(no_thread_safety_analysis)
