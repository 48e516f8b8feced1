#include "vector/memory/alloc.h"

#include <cstdlib>

namespace {
constexpr uintptr_t kAlignment = 32;
// Enough to reach the next boundary with the allocator's own pointer before it.
constexpr size_t kSlack = sizeof(void*) + kAlignment;
}  // namespace

void* SimdAlignedAlloc(int32_t size) {
  if (size <= 0) return nullptr;
  void* const memory = std::malloc(static_cast<size_t>(size) + kSlack);
  if (!memory) return nullptr;
  void** const block = reinterpret_cast<void**>((reinterpret_cast<uintptr_t>(memory) + kSlack - 1) & ~(kAlignment - 1));
  block[-1] = memory;
  return block;
}

void SimdAlignedFree(void* block) {
  if (block) std::free(static_cast<void**>(block)[-1]);
}
