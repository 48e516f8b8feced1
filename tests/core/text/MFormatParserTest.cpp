/*
 * Checks a parser that walks a text along a format and hands out the numbers found at the numbered
 * places. Getters are chained and ask for place 0, 1, 2 and so on, wherever these stand in the
 * format.
 */
#include <gtest/gtest.h>

#include "core/MException.h"
#include "core/text/MFormatParser.h"
#include "support/print.h"

namespace {

// The values that the text yields, read as GetInt32 does; -1 stands for those that are left alone.
std::array<int32_t, 4> Read(const char* format, const char* text) {
  std::array<int32_t, 4> v = {-1, -1, -1, -1};
  MFormatParser(format, text).GetInt32(v[0]).GetInt32(v[1]).GetInt32(v[2]).GetInt32(v[3]);
  return v;
}

TEST(MFormatParser, ReadsAsFarAsTheTextFollowsTheFormat) {
  // A mismatch ends the reading and leaves later values alone: 12-30 yields 12 only. Blanks in the
  // format match any run of white space, doubled braces stand for one, and x reads hexadecimal, so
  // fF is 255.
  const struct {
    const char* format;
    const char* text;
    std::array<int32_t, 4> values;
  } cases[] = {
      {"{0:04}-{1:02}-{2:02}", "2024-03-15", {2024, 3, 15, -1}},
      {"{0:02}:{1:02}:{2:02}.{3}", "12:30:45", {12, 30, 45, -1}},
      {"{0:02}:{1:02}:{2:02}.{3}", "12:30:45.123456", {12, 30, 45, 123456}},
      {"{0:02}:{1:02}:{2:02}", "12-30", {12, -1, -1, -1}},
      {"{0},{1}", "abc,5", {0, -1, -1, -1}},
      {"{1} and {0}", "7   and\t8", {8, 7, -1, -1}},
      {"{{{0}}}|{1}", "{5}|6", {5, 6, -1, -1}},
      {"{0x},{1}", "fF,10", {255, 10, -1, -1}},
      {"Band {0}", "Gain 5", {-1, -1, -1, -1}},
      {"{0} ", "5 ", {5, -1, -1, -1}},
      {"{0}", "", {-1, -1, -1, -1}},
  };
  for (const auto& c : cases) EXPECT_EQ(Read(c.format, c.text), c.values) << c.format << " against " << c.text;
}

TEST(MFormatParser, OnlyTheWideGettersGoOnBehindATextThatIsNoNumber) {
  int64_t wide = -1;
  double real = -1;
  float last = -1;
  MFormatParser parser("{0};{1};{2}", "x;2.5;-1e1");
  // The fourth getter asks for a place that the format lacks, so last keeps -10.
  parser.GetInt64(wide).GetDouble(real).GetFloat(last).GetFloat(last);
  EXPECT_EQ(wide, 0);
  EXPECT_EQ(real, 2.5);
  EXPECT_EQ(last, -10.f);
  EXPECT_EQ(parser.GetMatchedCount(), 3);

  int32_t narrow = -1;
  EXPECT_EQ(MFormatParser("{0}", "x").GetInt32(narrow).GetMatchedCount(), 0);
}

TEST(MFormatParser, RefusesAFormatThatEndsInsideAPlaceAndIgnoresNumbersThatNobodyAsksFor) {
  EXPECT_THROW(MFormatParser("{0", "1"), MException);
  MString format;
  MString text;
  for (int i = 0; i < 50; ++i) {
    // Getters ask for places 0 to 59, so 99 and -1 stay unused. Nothing is compared; the test
    // passes if no call throws or crashes.
    format.Append("{99}{-1}{0},");
    text.Append("1,");
  }
  MFormatParser parser(format, text);
  int64_t value = 0;
  for (int i = 0; i < 60; ++i) parser.GetInt64(value);
}

}  // namespace
