/*
 * Checks where a text layout puts each character of a string. Each case gives a text, a box and
 * flags; the test lays the text out in a font of equal blocks, lets ForEachItem hand over the
 * placed items and joins them into one string such as "a0,0 b10,0". Because whole strings are
 * compared, a missing, extra or misplaced character shows in the failure message together with its
 * neighbours.
 */
#include <gtest/gtest.h>

#include "graphics/text/MTextSource.h"
#include "support/BlockFont.h"

namespace {

struct Case {
  const char* name;
  const char* text;
  MRect box;
  int32_t flags;
  const char* places;  // of everything that takes room; a blank is written as "_"
};

void PrintTo(const Case& test, std::ostream* out) { *out << test.name; }

// A character takes 10 by 12 pixels here, and a box includes its right and bottom edges: {0, 0,
// 49, 99} is 50 wide and just holds five characters. The one blank at which a line breaks has no
// place in the list. CentredOdd has 25 - 20 = 5 pixels to spare and starts at 3, CentredEven has 4
// and starts at 2.
constexpr Case kCases[] = {
    {"Empty", "", {0, 0, 94, 99}, 0, ""},
    {"BreaksBehindWords", "ab cd", {0, 0, 39, 99}, 0, "a0,0 b10,0 c0,12 d10,12"},
    {"FitsExactly", "ab cd", {0, 0, 49, 99}, 0, "a0,0 b10,0 _20,0 c30,0 d40,0"},
    {"BreaksLongWords", "abcde", {5, 3, 24, 99}, 0, "a5,3 b15,3 c5,15 d15,15 e5,27"},
    {"LineFeeds", "a\n\nb\n", {0, 0, 99, 99}, 0, "a0,0 b0,24"},
    {"ControlCharacters", "a\002b c", {0, 0, 24, 99}, 0, "a0,0 b10,0 c0,12"},
    {"NoRoomForOne", "abc", {0, 0, 8, 99}, 0, ""},
    {"SecondBlankStartsALine", "ab  c", {0, 0, 19, 99}, 0, "a0,0 b10,0 _0,12 c10,12"},
    {"CentredOdd", "ab", {0, 0, 24, 99}, MTextCenter, "a3,0 b13,0"},
    {"CentredEven", "ab", {0, 0, 23, 99}, MTextCenter, "a2,0 b12,0"},
    {"Right", "ab c", {0, 0, 24, 99}, MTextRight, "a5,0 b15,0 c15,12"},
    {"Justified",
     "a b c d efgh",
     {0, 0, 94, 99},
     MTextJustify,
     "a0,0 _13,0 b27,0 _40,0 c54,0 _67,0 d82,0 e0,12 f10,12 g20,12 h30,12"},
    {"JustifiedUpToALineFeed", "a b\nc", {0, 0, 94, 99}, MTextJustify, "a0,0 _10,0 b20,0 c0,12"},
    {"JustifiedWithoutABlank", "abcde", {0, 0, 34, 99}, MTextJustify, "a0,0 b12,0 c24,0 d0,12 e10,12"},
    {"Middle", "a\nb", {0, 0, 99, 30}, MTextMiddle, "a0,3 b0,15"},
    {"Bottom", "a\nb", {0, 0, 99, 30}, MTextBottom, "a0,7 b0,19"},
    {"TallerThanTheBox", "a\nb\nc", {0, 0, 99, 23}, MTextMiddle, "a0,0 b0,12"},
    {"SingleLine", "ab cd\ne", {0, 0, 29, 99}, MTextSingleLine | MTextRight, "a-20,0 b-10,0 _0,0 c10,0 d20,0"},
    {"SingleLineInAFlatBox", "ab", {0, 50, 99, 40}, MTextSingleLine | MTextMiddle, "a0,50 b10,50"},
};

class MTextLayoutTest : public testing::TestWithParam<Case> {};

TEST_P(MTextLayoutTest, PlacesTheText) {
  BlockFont font;
  MTextSource source(GetParam().text, font);
  std::string places;
  MTextLayout(GetParam().box, source, GetParam().flags)
      .ForEachItem([&](const MTextSource::Item& item, int32_t x, int32_t y) {
        if (!places.empty()) places += " ";
        places += item.character == ' ' ? '_' : static_cast<char>(item.character);
        places += std::to_string(x) + "," + std::to_string(y);
      });
  EXPECT_EQ(places, GetParam().places);
}

INSTANTIATE_TEST_SUITE_P(, MTextLayoutTest, testing::ValuesIn(kCases),
                         [](const auto& info) { return info.param.name; });

}  // namespace
