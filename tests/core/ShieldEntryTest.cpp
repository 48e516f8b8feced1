/*
 * Checks that exceptions thrown inside a shielded call stop there: the caller gets its fallback
 * value, a call without one simply returns, and a line reaches stderr only when TESSIVAR_DEBUG is
 * defined.
 */
#include <gtest/gtest.h>

#include <stdexcept>

#include "core/ShieldEntry.h"

namespace {

TEST(ShieldEntry, AnswersTheFallbackAndTellsADebugBuildWhy) {
  testing::internal::CaptureStderr();
  EXPECT_EQ(ShieldEntry("Load", 7, []() -> int { throw MException("", "No such file.", MExceptionGeneral); }), 7);
  ShieldEntry("Save", [] { throw std::runtime_error("disk full"); });
  ShieldEntry("Close", [] { throw 1; });
  EXPECT_EQ(ShieldEntry("Count", 7, [] { return 3; }), 3);
#ifdef TESSIVAR_DEBUG
  const char* told = "Load: No such file.\nSYSTEM EXCEPTION! Save: disk full\nSYSTEM EXCEPTION! Close\n";
#else
  const char* told = "";
#endif
  EXPECT_EQ(testing::internal::GetCapturedStderr(), told);
}

}  // namespace
