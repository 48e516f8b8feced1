/*
 * Checks the text that MakeSubmissionCheckText makes of the configured multiplier and the current
 * year in UTC; without a multiplier it is "0".
 */
#include <gtest/gtest.h>

#include "core/text/MDateTime.h"
#include "plugin/MAudioPlugin.h"
#include "product/exchange.h"
#include "support/ByteStream.h"
#include "support/UserFolder.h"
#include "support/print.h"

namespace {

TEST(MakeSubmissionCheckText, ComesFromTheYear) {
  const UserFolder folder;
  EXPECT_EQ(MakeSubmissionCheckText(), "0");
  MAudioPlugin::SetConfigurationAttribute("SubmissionMultiplier", "2147483647");
  const MString text = MakeSubmissionCheckText();
  // 2^31 - 1 times the year, in 32 bits.
  const int64_t year = MDateTime::NowUTC().date.year;
  // The product is year times 2^31 less the year. For an even year the first part vanishes in 32
  // bits; for an odd one 2^31 remains, so 2025 gives 2147481623.
  EXPECT_EQ(text, MString::FromInt64(year % 2 == 0 ? -year : INT32_MIN - year + (int64_t{1} << 32)));
}

}  // namespace
