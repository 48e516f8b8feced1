/*
 * Checks how fonts are found, loaded, styled, rendered and measured. Some tests use the DejaVu
 * fonts of the system, which must be installed with Condensed in its plain style only. The others
 * use BlockFont, whose characters are 10 wide and whose lines are 12 high, so their results can be
 * worked out by hand. A size has to be set on a system font before its glyphs are measured.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "core/text/paths.h"
#include "graphics/text/MFont.h"
#include "support/BlockFont.h"
#include "support/printGraphics.h"
#include "support/throws.h"

namespace {

TEST(MFont, FindsTheFontsOfTheSystem) {
  const struct {
    const char* name;
    bool bold, italic;
    const char* file;
  } kFonts[] = {
      {"DejaVu Sans", false, false, "DejaVuSans.ttf"},
      {"dejavu sans", true, false, "DejaVuSans-Bold.ttf"},
      {"DejaVu Sans", true, true, "DejaVuSans-BoldOblique.ttf"},
      {"DejaVu Sans Condensed", false, false, "DejaVuSansCondensed.ttf"},
  };
  for (const auto& font : kFonts) {
    EXPECT_EQ(GetFileName(FindSystemFont(font.name, font.bold, font.italic, false).file), MString(font.file));
  }

  // The last argument accepts a font that lacks the wanted styles. It does not help when the name
  // itself is unknown, as the third call shows.
  EXPECT_EQ(GetFileName(FindSystemFont("DejaVu Sans Condensed", true, true, true).file),
            MString("DejaVuSansCondensed.ttf"));
  EXPECT_THROWS(FindSystemFont("DejaVu Sans Condensed", true, true, false),
                "Font DejaVu Sans Condensed was not found in the system with correct styles.", MExceptionGeneral);
  EXPECT_THROWS(FindSystemFont("No Such", false, false, true), "Font No Such was not found in the system.",
                MExceptionGeneral);
}

TEST(MFont, RendersEachCharacterOnceForASize) {
  MFont font;
  font.LoadSystemFont("DejaVu Sans", false, false, false);
  font.SetSizeD(13, 0);
  EXPECT_GE(font.GetLineHeight(), 13);

  const MFontGlyph& glyph = font.GetGlyph('A');
  // Stops here if there is no mask, because the next check reads through it.
  ASSERT_TRUE(glyph.mask);
  EXPECT_NEAR(glyph.top + glyph.mask->GetHeight(), font.GetAscent(), 1);  // stands on the baseline
  font.GetGlyph('A' + 64);                                                // these two share its place in the cache
  font.GetGlyph('A' - 64);
  // Compares addresses: a reference to a glyph must stay valid while others with the same cache
  // place are rendered.
  EXPECT_EQ(&font.GetGlyph('A'), &glyph);
  for (const char blank : {' ', '\t'}) {
    // Blank characters have no mask, so callers must test it before drawing, but they still move
    // the text on.
    EXPECT_FALSE(font.GetGlyph(blank).mask);
    EXPECT_GT(font.GetAdvance(blank), 0);
  }

  const int32_t width = font.GetTextWidth("Width");
  // The sign of the height makes no difference to the scale: -26 gives about twice the width of
  // 13. The tolerance leaves room for rounding in five characters.
  font.SetSizeD(-26, -26);
  EXPECT_NEAR(font.GetTextWidth("Width"), 2 * width, 8);
  for (const double height : {1e300, -1e300, std::nan("")}) {
    EXPECT_THROWS(font.SetSizeD(height, 0), "Unable to accept required font size.", MExceptionGeneral);
  }
}

TEST(MFont, MakesUpOnlyMissingStyles) {
  MFont plain, madeUp, bold;
  plain.LoadSystemFont("DejaVu Sans Condensed", false, false, false);
  madeUp.LoadSystemFont("DejaVu Sans Condensed", true, true, true);
  bold.LoadSystemFont("DejaVu Sans Mono", true, false, false);
  for (MFont* font : {&plain, &madeUp, &bold}) font->SetSizeD(40, 0);
  const int32_t plainWidth = plain.GetAdvance('m'), boldWidth = bold.GetAdvance('m');

  EXPECT_TRUE(madeUp.isBold && madeUp.isItalic);
  // Applying the style a second time must not widen the font again: the factor stays 1.25 and does
  // not become 1.25 * 1.25 = 1.56.
  for (int i = 0; i < 2; ++i) {
    EXPECT_NEAR(madeUp.GetAdvance('m'), plainWidth * 1.25, 1);
    madeUp.ApplyStyle(true, true);
  }
  // This file is already bold, so nothing is added to its width.
  bold.ApplyStyle(true, false);
  EXPECT_EQ(bold.GetAdvance('m'), boldWidth);
}

// One bit a pixel, and more than a byte wide.
TEST(MFont, RendersFacesMadeOfBitmaps) {
  BlockFont font;
  const MFontGlyph& glyph = font.GetGlyph('a');
  EXPECT_EQ(glyph.top, 7);
  // The rectangle is inclusive: 9 by 3 pixels, so a row of bits needs two bytes.
  ASSERT_EQ(glyph.mask->GetClipRect(), MRect(0, 0, 8, 2));
  for (int32_t y = 0; y < 3; ++y) {
    for (int32_t x = 0; x < 9; ++x) {
      // Bits become 0 or 255. The glyph is a frame with seven empty pixels in its middle row.
      EXPECT_EQ(glyph.mask->GetRow(y)[x], y == 1 && x > 0 && x < 8 ? 0 : 255) << x << " " << y;
    }
  }
}

TEST(MFont, RefusesWhatIsNoFont) {
  BlockFont font;
  const std::string text(1000, 'x');
  EXPECT_THROWS(font.LoadFromMemory(text.data(), text.size()), "Invalid file contents. Unknown font file format.",
                MExceptionStreamData);
  // A failed load does not keep the previous font. Text then measures 0, and setting a size
  // throws.
  EXPECT_EQ(font.GetTextWidth("a"), 0);  // closed
  EXPECT_THROWS(font.SetSizeD(12, 0), "Unable to accept required font size.", MExceptionGeneral);

  MFontDescriptor missing;
  missing.file = "C:/no/such/font.ttf";
  EXPECT_THROWS(font.LoadFromFile(missing), "Invalid file contents. Invalid font file format.", MExceptionStreamData);
}

TEST(MFont, OutlivesTheEndOfTheEngine) {
  BlockFont font;
  EndFontEngine();
  // A font that was loaded before the end of the engine stays usable.
  EXPECT_EQ(font.GetAdvance('a'), 10);
  MFont other;
  other.LoadSystemFont("DejaVu Sans", false, false, false);  // starts it again
}

TEST(MFont, MeasuresText) {
  BlockFont font;
  int32_t width, height;
  font.MeasureText("ab c\nd", width, height);
  // The widest line counts: four characters of 10 make 40. Two lines of 12 make the height.
  EXPECT_EQ(width, 40);
  EXPECT_EQ(height, 24);
  font.characterSpacing = 2;
  // The spacing follows the last character too: 2 * (10 + 2) = 24.
  EXPECT_EQ(font.GetTextWidth("ab"), 24);
  EXPECT_EQ(font.GetTextWidth(""), 0);
}

TEST(MFont, FitsTextIntoAWidth) {
  // In "ab cd" with 40, four characters fit, but the line breaks after the space: three
  // characters, with a width of 20 that leaves the space out. A line feed is consumed in the same
  // way, and a word without spaces is split. When not even one character fits, the result is 0, so
  // a loop over lines must handle that case. The control character has no width.
  const struct {
    const char* text;
    int32_t width;
    std::pair<int32_t, int32_t> characters, line;  // how many, and their width
  } kCases[] = {
      {"", 40, {0, 0}, {0, 0}},       {"ab cd", 40, {4, 40}, {3, 20}},  {"ab cd", 50, {5, 50}, {5, 50}},
      {"abcd", 35, {3, 30}, {3, 30}}, {"ab\ncd", 99, {2, 20}, {3, 20}}, {" ab", 5, {0, 0}, {1, 0}},
      {"ab", 5, {0, 0}, {0, 0}},      {"a\002b", 20, {3, 20}, {3, 20}},
  };
  BlockFont font;
  for (const auto& test : kCases) {
    std::pair<int32_t, int32_t> characters, line;
    characters.first = font.CountFittingChars(test.text, test.width, &characters.second);
    line.first = font.FindLineBreak(test.text, test.width, &line.second);
    EXPECT_EQ(characters, test.characters) << test.text;
    EXPECT_EQ(line, test.line) << test.text;
  }
}

}  // namespace
