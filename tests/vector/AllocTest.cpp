/*
 * Checks that blocks of several sizes start on 32-byte boundaries and can be filled whole, and
 * that sizes below one give null.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "vector/memory/alloc.h"

TEST(SimdMalloc, GivesWholeAlignedBlocks) {
  for (const int size : {1, 31, 32, 33, 4096, 1000003}) {
    void* const block = SimdMalloc(size);
    ASSERT_NE(block, nullptr);
    EXPECT_EQ(reinterpret_cast<uintptr_t>(block) % 32, 0u);
    std::memset(block, 0x55, size);
    SimdFree(block);
  }
  EXPECT_EQ(SimdMalloc(0), nullptr);
  EXPECT_EQ(SimdMalloc(-1), nullptr);
  SimdFree(nullptr);
}
