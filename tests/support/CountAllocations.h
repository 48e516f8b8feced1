// Counts what the calling thread allocates. It replaces the allocator for the whole test program, whichever of its
// sources include it. The sanitizers bring their own, and leave kCountsAllocations false.
#pragma once

#include <cstddef>

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)

constexpr bool kCountsAllocations = false;
inline int g_Allocations = 0;
inline void (*g_BeforeLargeAllocation)() = nullptr;

#else

constexpr bool kCountsAllocations = true;
inline thread_local int g_Allocations = 0;
// Called for pieces that the system may take its time to find.
inline thread_local void (*g_BeforeLargeAllocation)() = nullptr;
constexpr size_t kLargeAllocation = 60000;

extern "C" {
void* __libc_malloc(size_t size);
void* __libc_realloc(void* block, size_t size);

__attribute__((weak, visibility("default"))) void* malloc(size_t size) noexcept {
  ++g_Allocations;
  if (size > kLargeAllocation && g_BeforeLargeAllocation) g_BeforeLargeAllocation();
  return __libc_malloc(size);
}
__attribute__((weak, visibility("default"))) void* realloc(void* block, size_t size) noexcept {
  ++g_Allocations;
  return __libc_realloc(block, size);
}
}

#endif
