// Runs a test at each of the six levels, whatever the processor: the entry points alone would only ever reach the one
// that was chosen for it. Tests call SomeRoutineTable[GetParam()].
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "vector/simd.h"

class SimdLevelTest : public testing::TestWithParam<int> {};

inline std::string SimdLevelName(const testing::TestParamInfo<int>& level) {
  const char* const names[] = {"Generic", "Sse2", "Sse3", "Ssse3", "Sse41", "Avx"};
  return names[level.param];
}

#define SIMD_EVERY_LEVEL(fixture) \
  INSTANTIATE_TEST_SUITE_P(Level, fixture, testing::Range(0, int{SimdLevelCount}), SimdLevelName)
