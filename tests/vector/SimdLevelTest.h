// Runs a test at each of the six levels: the entry points alone would only ever reach the one that was chosen for this
// processor. Tests call SomeRoutineTable[GetParam()].
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "vector/simd.h"

// Only the highest level has instructions that not every 64-bit processor knows.
inline bool CanRunLevel(int level) { return level < SimdLevelAvx || SimdDispatchLevel == SimdLevelAvx; }

class SimdLevelTest : public testing::TestWithParam<int> {
 protected:
  void SetUp() override {
    if (!CanRunLevel(GetParam())) GTEST_SKIP() << "This processor has no AVX.";
  }
};

inline std::string SimdLevelName(const testing::TestParamInfo<int>& level) {
  const char* const names[] = {"Generic", "Sse2", "Sse3", "Ssse3", "Sse41", "Avx"};
  return names[level.param];
}

#define SIMD_EVERY_LEVEL(fixture) \
  INSTANTIATE_TEST_SUITE_P(Level, fixture, testing::Range(0, int{SimdLevelCount}), SimdLevelName)
