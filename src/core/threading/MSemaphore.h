// A counter that threads wait on: Unlock adds one, from any thread, and each successful Lock takes one away.
#pragma once

#include <condition_variable>

#include "core/threading/MLock.h"

class MSemaphore final : public MSynchronizer {
 public:
  int32_t Lock(int32_t timeoutMs) override;
  void Unlock() override;

 private:
  std::mutex m_mutex;
  std::condition_variable m_changed;
  int32_t m_count = 0;
};
