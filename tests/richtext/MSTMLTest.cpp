/*
 * Lays out, measures and paints markup on a drawer that keeps a record of glyphs and shapes, so
 * that places and colours can be compared as numbers. Markup is parsed into a document, the
 * document is drawn into a rectangle, and the tests then read the record or the text made from its
 * glyphs. The helper that draws clears the record first, so what is read belongs to the last
 * drawing. Tables cover the ordinary tags, and the last tests turn to pages and nesting far beyond
 * ordinary size.
 */
#include <gtest/gtest.h>

#include "core/MException.h"
#include "richtext/MSTML.h"
#include "support/RulerDrawer.h"
#include "support/printGraphics.h"

namespace {

using Shape = RulerDrawer::Shape;
// Most numbers below rest on this font: on the drawer a letter or a space is 10 wide, a line is 20
// high, and its baseline lies at 15.
constexpr MStdFont kFont = MDrawer::kControlFont;
constexpr MColor kText = RulerDrawer::ColourOf(MStdColor::Text);

MString Repeat(const MString& piece, int count) {
  MString text;
  for (int i = 0; i < count; ++i) text.Append(piece);
  return text;
}

// Each test gets a drawer of its own, with an empty record.
class RichText : public testing::Test {
 protected:
  static MSTML Parsed(const MString& markup) {
    MSTML document;
    document.Parse(markup);
    return document;
  }
  // A rectangle includes its last pixel, so a width of 100 ends at 99.
  std::string Draw(MSTML document, int width = 100, int height = 200, bool inverted = false) {
    drawer.ClearLog();
    document.Draw(drawer, {0, 0, width - 1, height - 1}, inverted, kFont, {});
    return drawer.DescribeGlyphs();
  }
  std::string Draw(const MString& markup, int width = 100, int height = 200, bool inverted = false) {
    return Draw(Parsed(markup), width, height, inverted);
  }
  // The rectangles come in the order in which they were painted, which the comparisons count on.
  std::vector<MRect> RectsOf(Shape::Kind kind) const {
    std::vector<MRect> rects;
    for (const Shape& shape : drawer.shapes) {
      if (shape.kind == kind) rects.push_back(shape.rect);
    }
    return rects;
  }

  RulerDrawer drawer;
};

TEST_F(RichText, PlacesGlyphs) {
  const struct {
    const char* markup;
    int width;
    // For each glyph the letter, its x and its baseline.
    const char* glyphs;
  } cases[] = {
      {"aa bb cc dd", 78, "a 0,15 a 15,15 b 48,15 b 63,15 c 0,35 c 10,35 d 30,35 d 40,35"},
      {"<left>aa bb cc", 78, "a 0,15 a 10,15 b 30,15 b 40,15 c 0,35 c 10,35"},
      {"<center>a</center>b<right>c", 45, "a 18,15 b 18,35 c 35,55"},
      {"a b c d eeeee", 82, "a 0,15 b 23,15 c 47,15 d 71,15 e 0,35 e 10,35 e 20,35 e 30,35 e 40,35"},
      {"<left>abcde", 30, "a 0,15 b 10,15 c 20,15 d 0,35 e 10,35"},
      {"a b&#10;&#10;c", 100, "a 0,15 b 20,15 c 0,55"},
      {"  a\n\n<b> b</b> c", 100, "a 0,15 b 30,15 c 50,15"},
      {"a<l1>b</l1>c", 100, "a 0,24 b 10,24 c 20,24"},
      {"<center singleline=1>a bc&#10;d", 20, "a -10,15 b 10,15 c 20,15"},
      {"<left singleline=256>a b", 20, "a 0,15 b 0,35"},
      {"a<img icon=save>b", 100, "a 0,15 b 26,15"},
      {"<left>a<img bitmap=yes>b<p>c", 31, "a 0,15 c 0,35"},  // what is wider than a line ends its paragraph
      {"<b>a</b><p>b", 100, "a 0,15 b 0,35"},
      {"<p><b>a</p></b><p>b", 100, "a 0,15 b 0,55"},
      {"a<hline>b", 100, "a 0,15 b 0,48"},
      {"a<rectangle height=5>b<p>c", 100, "a 0,15 b 10,15 c 0,40"},
      {"<tr>x<td>a<td>b</td>y<td>c</tr>d", 100, "a 2,17 b 35,17 c 68,17 d 0,39"},
      {"<tr><td width=30%>a<td>b<td>c", 100, "a 2,17 b 32,17 c 67,17"},
      {"<tr><td autosize=1>a<td width=10>b<td>c", 100, "a 2,17 b 20,17 c 34,17"},
      {"<tr cellspaces=4 padding=1><td>a<td>b", 106, "a 3,18 b 57,18"},
      {"<TR><TD Padding=1 width=30 PADDING=5>a", 100, "a 5,20"},
      {"<tr height=60><td valign=center>a<td valign=bottom>b", 100, "a 2,35 b 52,53"},
      {"<tr><td><tr><td>a</tr>b</tr>c", 100, "a 4,19 b 2,41 c 0,63"},
      {"<li>a</li><li>b</li>", 100, "a 26,17 b 26,41"},
      {"<td>a</li></tr><unknown>b", 100, "a 0,15 b 10,15"},
      {"<tagset name=x><p></tagset><tagset name=X><p></tagset>a<x>b", 100, "a 0,15 b 0,55"},
      {"<tagset name=x><y><p></tagset><tagset name=y><x></tagset>a<x>b", 100, "a 0,15 b 0,35"},
  };
  for (const auto& [markup, width, glyphs] : cases) {
    EXPECT_EQ(Draw(markup, width), glyphs) << markup;
  }
}

TEST_F(RichText, Measures) {
  const struct {
    const char* markup;
    // The minimum width is that of the widest piece that cannot be broken. "aa bbbb c dd" needs 40
    // for its longest word; at 78 the first line holds "aa bbbb", which uses 70, and the second
    // line makes the height 40.
    int minimumWidth, minimumHeight, heightAt78, usedAt78;
  } cases[] = {
      {"", 0, 0, 0, 0},
      {"<justify><s/></justify>", 0, 20, 20, 0},
      {"aa bbbb c dd", 40, 20, 40, 70},
      {"a&#10;", 10, 20, 20, 10},
      {"a<img bitmap=yes>a a", 52, 20, 32, 72},
      {"<left>aaaaa<img bitmap=yes>", 82, 20, 52, 50},
      {"<p singleline=1>aaaa bbbb <l1>", 100, 30, 20, 100},
      {"<hline><hline size=3 vspace=0>", 13, 16, 16, 13},
      {"<tr><td width=50%>a<td width=20>b</tr>", 52, 24, 24, 52},
      {"<tr height=7><td>a a</tr>", 14, 7, 7, 14},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.markup);
    MSTML document = Parsed(expected.markup);
    // No expected value is negative, so a call that leaves this untouched fails, even for the
    // empty document.
    int32_t used = -1;
    EXPECT_EQ(document.GetMinimumWidth(drawer, kFont), expected.minimumWidth);
    EXPECT_EQ(document.GetMinimumHeight(drawer, kFont), expected.minimumHeight);
    EXPECT_EQ(document.GetHeightForWidth(drawer, 78, &used, kFont), expected.heightAt78);
    EXPECT_EQ(used, expected.usedAt78);
  }
}

TEST_F(RichText, FindsTheWidthForAHeight) {
  MSTML document = Parsed("aa bb cc dd");
  // Two lines fit into 40, and "aa bb" above "cc dd" is 50 wide.
  EXPECT_EQ(document.GetWidthForHeight(drawer, 40, kFont), 50);
  // Not even one line fits into 5. The answer is then the width of everything on one line, 11
  // characters of 10.
  EXPECT_EQ(document.GetWidthForHeight(drawer, 5, kFont), 110);
  EXPECT_TRUE(document.CanWrap());

  MSTML row;
  row.singleLineDefault = true;
  row.Parse("<tr><td>aa bb</tr>");
  EXPECT_FALSE(row.CanWrap());
  // The text takes 50 and the padding of the cell 2 on either side.
  EXPECT_EQ(row.GetWidthForHeight(drawer, 100, kFont), 54);
}

TEST_F(RichText, ColoursRuns) {
  // The end of the reference also ends the red that its tag set began, so c is no longer red.
  Draw("<tagset name=reference><cred><i></tagset>a<reference>b</reference><alpha value=10 value=20>c</alpha></cred>d");
  ASSERT_EQ(drawer.glyphs.size(), 4u);
  EXPECT_EQ(drawer.glyphs[0].colour, kText);
  EXPECT_EQ(drawer.glyphs[1].colour, RulerDrawer::ColourOf(MStdColor::Red));
  // Of the two values the first counts here, so the alpha is 10.
  EXPECT_EQ(drawer.glyphs[2].colour, MColor(20, 20, 20, 10));
  EXPECT_EQ(drawer.glyphs[3].colour, kText);

  // The surplus end tag uses up the next start, which is why b is plain and only a has a filled
  // ground.
  Draw("<ci>a</ci></ci><ci>b");
  EXPECT_EQ(RectsOf(Shape::Fill), (std::vector<MRect>{{0, 0, 9, 19}}));
  EXPECT_EQ(drawer.glyphs[0].colour, MColor(235, 235, 235));
  EXPECT_EQ(drawer.glyphs[1].colour, kText);
}

TEST_F(RichText, PaintsBackgrounds) {
  Draw("<p fill=C86432FF>x");
  // A fill is painted as two gradients, one for the upper and one for the lower half of the line.
  ASSERT_EQ(RectsOf(Shape::Gradient), (std::vector<MRect>{{0, 0, 99, 9}, {0, 10, 99, 19}}));
  EXPECT_EQ(drawer.shapes[0].colour, MColor(200, 100, 50));
  // The colour falls to 92 per cent: 200, 100 and 50 become 184, 92 and 46.
  EXPECT_EQ(drawer.shapes[0].endColour, MColor(184, 92, 46));

  // Two inversions cancel each other, so b, inverted within an inverted cell, has the plain colour
  // again. The white fill behind c comes out black.
  Draw("<tr><td invert=1>a<p invert=1>b<p fill=FFFFFF>c");
  EXPECT_EQ(drawer.glyphs[0].colour, MColor(235, 235, 235));
  EXPECT_EQ(drawer.glyphs[1].colour, kText);
  EXPECT_EQ(drawer.glyphs[2].colour, kText);
  EXPECT_EQ(drawer.shapes[4].colour, MColor(0, 0, 0));

  // A border of 2 is two outlines, one inside the other, and the fill begins within them at 2. The
  // alphas are read as hexadecimal.
  Draw("<tr><td border=2 borderalpha=80 fillalpha=50>a");
  EXPECT_EQ(RectsOf(Shape::Outline), (std::vector<MRect>{{0, 0, 99, 27}, {1, 1, 98, 26}}));
  EXPECT_EQ(drawer.shapes[0].colour.alpha, 0x80);
  EXPECT_EQ(drawer.shapes[2].rect.left, 2);
  EXPECT_EQ(drawer.shapes[2].colour.alpha, 0x50);
}

TEST_F(RichText, PlacesObjects) {
  // A line keeps 6 free at either side, and a rectangle that is too wide is cut to the page. An
  // indicator is filled from its middle to its value: with a middle of 0.25 and a value far above
  // the range, from 25 to 100. With an empty range nothing is painted, and neither is a picture
  // that was never registered.
  const struct {
    const char* markup;
    Shape::Kind kind;
    std::vector<MRect> rects;
  } cases[] = {
      {"<hline>", Shape::Fill, {{6, 5, 94, 5}}},
      {"<rectangle width=20 height=20 align=right bordercolor=000000>", Shape::Fill, {{82, 1, 99, 18}}},
      {"<rectangle width=500 height=2>", Shape::Fill, {{0, 0, 100, 1}}},
      {"<indicator width=100% height=10 value=0.5>", Shape::Gradient, {{0, 1, 50, 4}, {0, 5, 50, 8}}},
      {"<indicator width=100% height=10 value=9 middle=0.25>", Shape::Gradient, {{25, 1, 100, 4}, {25, 5, 100, 8}}},
      {"<indicator width=100% height=10 min=1 max=1>", Shape::Gradient, {}},
      {"<l1>a<img icon=save valign=top><img icon=save valign=bottom>",
       Shape::Picture,
       {{10, 0, 25, 15}, {26, 14, 41, 29}}},
      {"<img><img number=5><img number=-1>", Shape::Picture, {}},
  };
  for (const auto& [markup, kind, rects] : cases) {
    // At 101 the last x is 100, so a value of 0.5 ends at exactly 50.
    Draw(markup, 101);
    EXPECT_EQ(RectsOf(kind), rects) << markup;
  }
}

TEST_F(RichText, ShowsPicturesOfTheDocumentAndOfTheStyle) {
  const MBitmap first(10, 10), second(12, 12);
  // Number 0 goes before the icon in the same tag. The size of a list item picks one of three
  // bullets: 1 the first, none the second, 7 the third.
  MSTML document = Parsed("<img icon=save number=0><img id=abcd><img number=-1><li size=1></li><li></li><li size=7>");
  document.RegisterPicture(0, &first);
  // The first picture under a number stays; this one must not take its place.
  document.RegisterPicture(0, &second);
  // This is -1 as an unsigned number, yet the tag with number -1 must still show nothing.
  document.RegisterPicture(0xFFFFFFFF, &second);
  document.RegisterPicture(MString("abcd").ToFourCC(), MStdIcon::Save);
  Draw(document);
  std::vector<const MBitmap*> pictures;
  for (const Shape& shape : drawer.shapes) pictures.push_back(shape.picture);
  EXPECT_EQ(pictures,
            (std::vector<const MBitmap*>{&first, drawer.GetBitmap(MStdIcon::Save), drawer.GetBitmap(MStdIcon::Bullet1),
                                         drawer.GetBitmap(MStdIcon::Bullet2), drawer.GetBitmap(MStdIcon::Bullet3)}));
}

TEST_F(RichText, RowOfAMenuTakesTheHeightItIsGiven) {
  // The row takes all of the 40, so the line of 20 lies from 10 to 30 and its baseline is 10 + 15
  // = 25.
  EXPECT_EQ(
      Draw("<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX fillalpha=50 padding=3>"
           "<img number=0 align=center valign=center></td><td valign=center>a</td></tr>",
           100, 40),
      "a 24,25");
  // The cell is 22 wide: 16 for the icon and a padding of 3 at either side. It keeps that width
  // though no picture 0 is registered.
  EXPECT_EQ(RectsOf(Shape::Gradient), (std::vector<MRect>{{0, 0, 21, 19}, {0, 20, 21, 39}}));
}

TEST_F(RichText, SecondParseAppendsAndFaultyMarkupKeepsWhatWasBuilt) {
  MSTML document = Parsed("<tagset name=x><right></tagset><l1><tr><td>a");
  EXPECT_THROW(document.Parse("<td><x>b<p =>c"), MException);
  // The b joins the row that the first parse left open, as its second cell. The large text and the
  // tag set do not carry over, so b is of normal size and stands at the left. The c behind the
  // fault is missing.
  EXPECT_EQ(Draw(document), "a 2,56 b 52,47");
}

TEST_F(RichText, ScrolledPageDrawsOnlyWhatIsNearTheClipRectangle) {
  MSTML document = Parsed(Repeat("a ", 1000));
  // Each letter has a line to itself, so the page is 20000 high and starts 10000 above the drawer.
  // Only about one line in fifty may be drawn, but those must reach from the top to a baseline of
  // 395.
  document.Draw(drawer, {0, -10000, 9, 9999}, false, kFont, {});
  EXPECT_LT(drawer.glyphs.size(), 25u);
  EXPECT_LE(drawer.glyphs.front().place.y, 15);
  EXPECT_GE(drawer.glyphs.back().place.y, 395);
}

// Without the limits each of these would overflow the stack or take years.
TEST_F(RichText, HostileMarkupEnds) {
  // Each set holds the one before it four times, so the last would stand for 4^29 paragraphs,
  // about 3 * 10^17.
  MString doubling = "<tagset name=t0><p></tagset>";
  for (int i = 1; i < 30; ++i) {
    const MString previous = "<t" + MString::FromInt64(i - 1) + ">";
    doubling.Append("<tagset name=t" + MString::FromInt64(i) + ">" + Repeat(previous, 4) + "</tagset>");
  }
  const MString cases[] = {
      doubling + "<t29>a",
      Repeat("<tr><td autosize=1>", 20000) + "a",
      "<tr height=2147483647% padding=32767 cellspaces=-32768><td width=2147483647% border=32767>a<td width=2147483647>"
      "<hline size=2147483647 hspace=-2147483648 vspace=2147483647><indicator height=9 middle=1e300 max=1e-300>",
  };
  for (const MString& markup : cases) {
    MSTML document = Parsed(markup);
    // The result must have room for the one letter that each case holds. The drawing after it only
    // has to come to an end.
    EXPECT_GE(document.GetWidthForHeight(drawer, 20, kFont), 10);
    Draw(document);
  }
}

TEST_F(RichText, RowsThatLieTooDeepKeepTheirTextAndTheirEnds) {
  // If one of the 40 ends were lost, b would still lie in a row and not at the right of the page,
  // at 100 - 10 = 90.
  const std::string glyphs = Draw(Repeat("<tr><td padding=0>", 40) + "a" + Repeat("</tr>", 40) + "<right>b");
  EXPECT_EQ(glyphs, "a 0,15 b 90,35");
}

}  // namespace
