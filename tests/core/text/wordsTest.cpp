/*
 * Checks how texts are split, tidied, matched and replaced word by word. Bars turns a list into
 * one string in which empty pieces and an empty list can be told apart.
 */
#include <gtest/gtest.h>

#include "core/text/words.h"
#include "support/print.h"

namespace {

MStringList List(std::initializer_list<const char*> texts) {
  MStringList list;
  for (const char* text : texts) list.Append(text);
  return list;
}

// The pieces with bars around them, so that empty ones show.
MString Bars(const MStringList& list) { return list.IsEmpty() ? MString() : "|" + list.Join("|") + "|"; }

TEST(Words, SplitSkipsLeadingSeparatorsAndSplitByStringDoesNot) {
  // Separators at the start give no pieces, two in a row further on give an empty one, and one at
  // the end adds none.
  const struct {
    const char* text;
    const char* pieces;
  } bySeparator[] = {{",a,,b,", "|a||b|"}, {",,,", ""}, {"", ""}, {"a", "|a|"}};
  for (const auto& c : bySeparator) {
    MStringList pieces;
    MString(c.text).Split(',', pieces);
    EXPECT_EQ(Bars(pieces), c.pieces) << c.text;
  }

  const struct {
    const char* text;
    const char* pieces;
  } byString[] = {{"xABy", "|x|y|"}, {"abx", "||x|"}, {"xab", "|x|"}, {"xabab", "|x||"}, {"", ""}};
  for (const auto& c : byString) {
    MStringList pieces;
    MString(c.text).SplitByString("ab", pieces);
    EXPECT_EQ(Bars(pieces), c.pieces) << c.text;
  }
}

TEST(Words, NumbersJoinTheWordBeforeThem) {
  // The first 12 has no word before it and stays alone, 2 and 3 join Low, the lone dash goes, and
  // C.ut loses its dot and tab.
  MStringList words = List({"12", "Low", "2", "3", "-", "C.ut\t"});
  NormalizeWordList(words);
  EXPECT_EQ(Bars(words), "|12|Low 2 3|Cut|");
  EXPECT_EQ(JoinWithDash("Gain", "Band 1"), "Gain - Band 1");
  EXPECT_EQ(JoinWithDash("", "Band 1"), "Band 1");
  EXPECT_EQ(JoinWithDash("Gain", ""), "Gain");
}

TEST(Words, MatchScoreCountsWordsInTheSameOrder) {
  const MString name("Low Cut");
  EXPECT_EQ(name.WordMatchScore("Low Cut Gain"), INT32_MAX);
  EXPECT_EQ(name.WordMatchScore("low cut gain"), 5);
  EXPECT_EQ(name.WordMatchScore("high shelf"), 0);
  EXPECT_EQ(MString("Band 2 gain").WordMatchScore("BAND 2 Frequency"), 1);
}

TEST(Words, ReplaceAllNoCaseGoesOnBehindWhatItInserted) {
  MString text("aXA");
  // Each inserted aa contains the searched letter, so searching it again would never end.
  EXPECT_EQ(text.ReplaceAllNoCase("A", "aa"), 2);
  EXPECT_EQ(text, "aaXaa");
  EXPECT_EQ(text.ReplaceAllNoCase("", "b"), 0);
}

}  // namespace
