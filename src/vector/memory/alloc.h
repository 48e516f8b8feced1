// The memory of the vector library's own objects and work areas. Blocks begin at a multiple of 32 bytes.
#pragma once

#include <cstdint>

// Null when the size is 0 or less, or when memory is exhausted. The block is not cleared.
void* SimdAlignedAlloc(int32_t size);
// Takes a block of SimdAlignedAlloc, or null.
void SimdAlignedFree(void* block);

inline void* SimdMalloc(int32_t size) { return SimdAlignedAlloc(size); }
inline void SimdFree(void* block) { SimdAlignedFree(block); }
