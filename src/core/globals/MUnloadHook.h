// Something to do if the module is unloaded while the hook's owner still lives. A host may do that without closing its
// plug-ins, and a thread of theirs would then run on in code that is gone: its owner holds a hook that ends it.
#pragma once

#include <functional>

class MUnloadHook {
 public:
  // The work must not wait for a thread that makes or deletes a hook.
  explicit MUnloadHook(std::function<void()> work);
  ~MUnloadHook();
  MUnloadHook(const MUnloadHook&) = delete;
  MUnloadHook& operator=(const MUnloadHook&) = delete;

  static void RunAll();

 private:
  std::function<void()> m_work;
  MUnloadHook* m_next = nullptr;
};
