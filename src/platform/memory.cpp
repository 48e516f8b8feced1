/*
 * Advises the kernel to use huge pages for the whole 2 MiB pages inside a block.
 */
#include "platform/memory.h"

#include <sys/mman.h>

#include <cstdint>

void PreferLargePages(void* block, size_t size) {
  constexpr uintptr_t kLargePage = 2 << 20;
  // Rounds inwards, so neighbouring memory is left alone: a block from 1 to 5 MiB gives 2 to 4.
  const uintptr_t start = (reinterpret_cast<uintptr_t>(block) + kLargePage - 1) & ~(kLargePage - 1);
  const uintptr_t end = (reinterpret_cast<uintptr_t>(block) + size) & ~(kLargePage - 1);
  if (start < end) madvise(reinterpret_cast<void*>(start), end - start, MADV_HUGEPAGE);
}
