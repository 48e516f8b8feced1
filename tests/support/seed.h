// Where searching tests begin to draw. It is always the same place, so that a test fails only when something has changed.
// To search elsewhere:  TESSIVAR_SEED=7 test_product_editor --gtest_filter=...
#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>

inline uint32_t NumberFromEnvironment(const char* variable, uint32_t otherwise) {
  const char* text = getenv(variable);
  return text ? static_cast<uint32_t>(std::stoul(text)) : otherwise;
}

inline uint32_t GetSeed() { return NumberFromEnvironment("TESSIVAR_SEED", 1); }
