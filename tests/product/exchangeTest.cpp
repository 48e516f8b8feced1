#include <gtest/gtest.h>

#include "core/text/MDateTime.h"
#include "plugin/MAudioPlugin.h"
#include "product/exchange.h"
#include "support/ByteStream.h"
#include "support/UserFolder.h"
#include "support/print.h"

namespace {

TEST(StampPresetsForExchange, ReachesEveryFolder) {
  ByteStream stream(
      R"(<library><preset/><preset ExchangeIndex="7"/><other><preset/></other>
<Directory><preset/><Directory><preset/></Directory></Directory></library>)");
  MXMLItem library;
  library.LoadFromStream(stream);
  EXPECT_EQ(StampPresetsForExchange(library, false, "0"), 3);
  EXPECT_EQ(StampPresetsForExchange(library, false, "0"), 0);
  EXPECT_TRUE(library.FindSubItemWithAttribute("preset", "ExchangeIndex", "7"));
  EXPECT_EQ(StampPresetsForExchange(library, true, "9"), 4);
  EXPECT_FALSE(library.FindSubItemWithAttribute("preset", "ExchangeIndex", "7"));
}

TEST(MakeSubmissionCheckText, ComesFromTheYear) {
  const UserFolder folder;
  EXPECT_EQ(MakeSubmissionCheckText(), "0");
  MAudioPlugin::SetConfigurationAttribute("SubmissionMultiplier", "2147483647");
  const MString text = MakeSubmissionCheckText();
  // 2^31 - 1 times the year, in 32 bits.
  const int64_t year = MDateTime::NowUTC().date.year;
  EXPECT_EQ(text, MString::FromInt64(year % 2 == 0 ? -year : INT32_MIN - year + (int64_t{1} << 32)));
}

}  // namespace
