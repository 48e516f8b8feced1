/*
 * Pins how Format reads its places: an argument's number, then an optional base, sign, width and
 * precision, and what becomes of numbers out of range and of strings cut off inside a place.
 */
#include <gtest/gtest.h>

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "support/print.h"

namespace {

TEST(MFormat, WritesArgumentsWhereTheirNumbersStand) {
  // The argument {0} is inserted as plain text and not expanded again, and the minus of -5 comes
  // on top of its four digits.
  EXPECT_EQ(Format("{2}{0:04}|{1x;02}{{{3;+.02}}}{4.12}", -5, 10, "{0}", 2.5, 1234.5678),
            "{0}-0005|0A{+2.50}1234.5678");
  EXPECT_EQ(Format("{2}{0}{1}", "A", "B", "C"), "CAB");
  EXPECT_EQ(Format("{0:02}:{1:02}:{2:02}", 9, 5, 30), "09:05:30");
  EXPECT_EQ(Format("{0}", 0.5), "0.5000");
  EXPECT_EQ(Format("{0:10}", 5), "5");
  EXPECT_EQ(Format("{0+} {1+} {2+}", 3, 0, -3), "+3 0 -3");
  EXPECT_EQ(Format("a}}b}"), "a}b");
}

TEST(MFormat, PlacesOutsideTheArgumentsStayEmpty) {
  EXPECT_EQ(Format("[{40}{-3}{0}]", 1, 2, 3), "[1]");
  EXPECT_EQ(Format("{0 99}", 1).Length(), 62);
}

TEST(MFormat, AFormatThatEndsInsideAPlaceThrows) {
  for (const char* text : {"{0", "ab{", "{0:0"}) {
    try {
      MFormat format(text);
      ADD_FAILURE() << text;
    } catch (const MException& e) {
      EXPECT_EQ(e.GetMessage(), "Formatting string ends in an argument specification.");
    }
  }
}

}  // namespace
