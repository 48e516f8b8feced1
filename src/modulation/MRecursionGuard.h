// Tells whether an object is already at work on this thread: what it asks of others may lead back to it.
//
//   const MRecursionGuard guard(this);
//   if (guard.IsNested()) return what needs nobody else;
#pragma once

class MRecursionGuard {
 public:
  explicit MRecursionGuard(const void* object) : m_object(object), m_outer(innermost) {
    for (const MRecursionGuard* guard = m_outer; guard; guard = guard->m_outer) m_isNested |= guard->m_object == object;
    innermost = this;
  }
  ~MRecursionGuard() { innermost = m_outer; }
  MRecursionGuard(const MRecursionGuard&) = delete;
  MRecursionGuard& operator=(const MRecursionGuard&) = delete;

  bool IsNested() const { return m_isNested; }

 private:
  inline static thread_local const MRecursionGuard* innermost = nullptr;

  const void* m_object;
  const MRecursionGuard* m_outer;
  bool m_isNested = false;
};
