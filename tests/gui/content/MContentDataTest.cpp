/*
 * Tests content made of text, an image or both: how large it wants to be, where it draws its
 * parts, how holders share it, and how functions or XML attributes supply it. The expected numbers
 * follow from the ruler's fixed sizes and change with them. ContentDrawer notes each text and
 * picture call and then lets RulerDrawer carry it out, so a test can check both rectangles and
 * pixels. Rectangles include their last pixel: {0, 0, 99, 19} is 100 by 20.
 */
#include "graphics/MAlphaMask.h"
#include "gui/content/MControlContent.h"
#include "support/RulerDrawer.h"
#include "support/throws.h"
#include "support/windows/WindowTest.h"
#include "support/xml.h"

namespace {

// Notes where texts and pictures go.
struct ContentDrawer : RulerDrawer {
  void AlignedTextOut(MFont& font, const MRect& rect, const MString& text, int32_t flags, MColor colour,
                      MColorOp op) override {
    texts.push_back(rect);
    lastText = text;
    textColour = colour;
    RulerDrawer::AlignedTextOut(font, rect, text, flags, colour, op);
  }
  void BitBlt(const MRect& to, const MBitmap& source, MPoint from, uint8_t opacity, MColorOp op) override {
    pictures.push_back(to);
    RulerDrawer::BitBlt(to, source, from, opacity, op);
  }

  std::vector<MRect> texts, pictures;
  MString lastText;
  MColor textColour;
};

// With the ruler, every border and the spacing are 16, characters 10 by 20, and icons 16 by 16.
struct Content : WindowTest {
  ContentDrawer drawer;
};

constexpr auto kWrapped = MContentDataRef::kWrapped;

TEST_F(Content, Measures) {
  // Wrapped text breaks between words. The longest word takes 30; a height of 40 holds two lines,
  // narrowest as "aa" and "bbb c", so 50 wide; at 60 wide, "aa bbb" fills one line and "c" needs
  // another, so 40 high. With an icon beside it, "aa bb" takes 50 + 16 + 16 = 82, and at least 20
  // + 32 = 52.
  const struct {
    const char* what;
    MContentDataRef content;
    MSize natural;
    int32_t minimalWidth, widthFor40, heightFor60;  // all without the borders
  } cases[] = {
      {"one line", "aa bbb c", {80, 20}, 80, 80, 20},
      {"wrapped", {"aa bbb c", kWrapped}, {80, 20}, 30, 50, 40},
      {"icon", MStdIcon::Add, {16, 16}, 16, 16, 16},
      {"icon beside", {"aa bb", MStdIcon::Add}, {82, 20}, 52, 52, 40},
      {"picture above", {"aa bb", MStdBitmap{}, MImagePlace::Above}, {50, 68}, 32, 82 - 32, 68},
      {"rich text", MContentDataRef::FromRichText("aa <b>bbb</b>"), {60, 20}, 30, 30, 20},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const MContentDataRef content = c.content.WithBorder(1, 2);
    EXPECT_EQ(content->GetMinimalSize(drawer), MSize(c.natural.width + 2, c.natural.height + 4));
    EXPECT_EQ(content->GetHeight(drawer), c.natural.height + 4);
    EXPECT_EQ(content->GetMinimalWidth(drawer), c.minimalWidth + 2);
    // The 44 here and the 62 below are 40 and 60 plus the borders of 2 + 2 and 1 + 1.
    EXPECT_NEAR(content->GetWidthForHeight(drawer, 44), c.widthFor40 + 2, 1);
    EXPECT_EQ(content->GetHeightForWidth(drawer, 62), c.heightFor60 + 4);
  }
  EXPECT_EQ(MContentDataRef("")->GetMinimalSize(drawer), MSize(0, 20 + 32));
  // Content with nothing in it keeps its upper and lower border, 16 each, but has no width.
  EXPECT_EQ(MContentDataRef()->GetMinimalSize(drawer), MSize(0, 32));
}

TEST_F(Content, ShowsTheBeginningOfALineThatIsTooLong) {
  // Ten characters fill the 100 pixels; of eleven, seven are kept and three dots take the rest.
  // Text with a line break is passed on whole, though "second line" alone would need 110.
  const std::pair<const char*, const char*> cases[] = {
      {"0123456789", "0123456789"}, {"0123456789A", "0123456..."}, {"first\nsecond line", "first\nsecond line"}};
  for (const auto& [text, shown] : cases) {
    for (const int32_t flags : {MContentDataRef::kOneLine, MContentDataRef::kCentered}) {
      MContentDataRef(text, flags).WithBorder(0, 0)->Draw(drawer, {0, 0, 99, 19});
      EXPECT_EQ(drawer.lastText, shown);
    }
  }
}

TEST_F(Content, DrawsTextAndImageWhereTheyBelong) {
  // On the left the icon has 0 to 15, the spacing 16 to 31 and the text the rest; down the side
  // the icon starts at (100 - 16) / 2 = 42. Centred, the block of 16 + 16 + 10 = 42 starts at (100
  // - 42) / 2 = 29. At the bottom the block is as high as the text, 20, so the icon starts 2 below
  // its top, at 82.
  const struct {
    MImagePlace place;
    MAlignment alignment;
    MRect text, image;
  } cases[] = {
      {MImagePlace::Left, MAlignment::LeftTop, {32, 0, 99, 99}, {0, 42, 15, 57}},
      {MImagePlace::Right, MAlignment::LeftTop, {0, 0, 67, 99}, {84, 42, 99, 57}},
      {MImagePlace::Above, MAlignment::LeftTop, {0, 32, 99, 99}, {42, 0, 57, 15}},
      {MImagePlace::Below, MAlignment::LeftTop, {0, 0, 99, 67}, {42, 84, 57, 99}},
      {MImagePlace::Left, MAlignment::CenterCenter, {61, 0, 70, 99}, {29, 42, 44, 57}},
      {MImagePlace::Left, MAlignment::RightBottom, {90, 80, 99, 99}, {58, 82, 73, 97}},
  };
  for (const auto& c : cases) {
    MContentDataRef("a", MStdIcon::Add, c.place)
        .WithBorder(0, 0)
        .WithAlignment(c.alignment)
        ->Draw(drawer, {0, 0, 99, 99});
    EXPECT_EQ(std::exchange(drawer.texts, {}), std::vector{c.text});
    EXPECT_EQ(std::exchange(drawer.pictures, {}), std::vector{c.image});
  }
}

TEST_F(Content, StaysInsideItsRectangleAndTakesItsColours) {
  MContentDataRef text = MContentDataRef("aaaa").WithBorder(0, 0);
  text.MakeUnique().SetTextColor({200, 0, 0});
  text.MakeUnique().textOpacity = 128;
  text->Draw(drawer, {0, 0, 14, 19});
  EXPECT_EQ(drawer.textColour, MColor(200, 0, 0, 128));
  // The text needs 40 pixels and has 15, so column 14 is painted and column 15 is not. Afterwards
  // the clip rectangle spans 0 to 399 again.
  EXPECT_NE(drawer.bitmap.GetPixel(14, 13), MColor());
  EXPECT_EQ(drawer.bitmap.GetPixel(15, 13), MColor());
  EXPECT_EQ(drawer.GetClipRect(), MRect(0, 0, 399, 399));

  MAlphaMask mask;
  mask.SetSize(4, 4);
  *mask.GetRow(0) = 255;
  MContentDataRef("", &mask, MStdColor::Red).WithBorder(0, 0)->Draw(drawer, {50, 50, 90, 53});
  EXPECT_NEAR(drawer.bitmap.GetPixel(50, 50).red, RulerDrawer::ColourOf(MStdColor::Red).red, 2);
}

TEST_F(Content, IsCopiedOnlyForAHolderThatChangesIt) {
  const MContentDataRef first = MContentDataRef::FromRichText("a");
  MContentDataRef second = first;
  EXPECT_EQ(&*first, &*second);
  // A holder that changes shared content gets its own copy, and the copy has a rich text object of
  // its own.
  EXPECT_NE(second.MakeUnique().GetObject(), first->GetObject());
  EXPECT_NE(second->GetObject(), nullptr);

  auto bitmap = std::make_shared<MBitmap>(3, 3);
  const std::weak_ptr watched = bitmap;
  // The bitmap has to be moved in: if the local pointer kept a share, the bitmap would outlive
  // Reset and never count as expired.
  second = MContentDataRef(std::move(bitmap)).WithFont(MStdFont::Bold);
  EXPECT_EQ(second->GetImage(drawer), watched.lock().get());
  second.MakeUnique().Reset();
  EXPECT_TRUE(watched.expired());
  EXPECT_TRUE(second->IsEmpty());
}

TEST_F(Content, FunctionsMayProvideIt) {
  MContentData content;
  content.SetBorder(2, 3);
  content.SetTextProvider([](const MContentData&) { return MString("abc"); });
  EXPECT_EQ(content.GetMinimalSize(drawer), MSize(34, 26));
  content.SetDrawFunction(
      [](const MContentData&, MDrawer& to, const MRect& rect) { to.FillRectangle(rect, {}, MColorOp::Copy); });
  // The draw function takes the place of the text, so only the borders above and below, 3 + 3,
  // still count.
  EXPECT_EQ(content.GetMinimalSize(drawer), MSize(0, 6));
  content.Draw(drawer, {0, 0, 19, 19});
  EXPECT_TRUE(drawer.texts.empty());
  EXPECT_EQ(drawer.shapes.at(0).rect, MRect(2, 3, 17, 16));
}

TEST_F(Content, ComesFromXML) {
  const auto load = [](const char* attributes) {
    MXMLItem element = ParseXml(std::string("<c ") + attributes + "/>");
    MContentDataRef content;
    content.LoadFromXML(element);
    return content;
  };
  const MContentDataRef content =
      load(R"(text="ab" icon="add" bitmap="yes" font="Large1" borderx="1" spacebetweentextandbitmap="20")");
  EXPECT_EQ(content->GetMinimalSize(drawer), MSize(16 + 20 + 20 + 32, 30 + 32));  // the style's borders still count
  EXPECT_EQ(load(R"(stml="a" text="b")").GetText(), "");
  EXPECT_THROWS(load(R"(alignment="up")"), "Invalid MAlignment identifier to parse (up).", MExceptionGeneral);
}

TEST_F(Content, APlasticControlWrapsIt) {
  auto& label = MakeWindow().Add<MControlContent>("label", MContentDataRef("several words in a row", kWrapped));
  const MSize natural = label.GetMinimalContentSize();
  label.flags.plastic = true;
  const MSize least = label.GetMinimalContentSize();
  // A plastic control reports the least width it can wrap to, yet still the height of the
  // unwrapped text. The height that goes with a width has to be asked for separately.
  EXPECT_LT(least.width, natural.width / 2);
  EXPECT_EQ(least.height, natural.height);
  EXPECT_GT(label.ComputePlasticSize(MPlasticGiven::Width, least.width), 2 * natural.height);
  EXPECT_EQ(label.ComputePlasticSize(MPlasticGiven::Height, natural.height), natural.width);
}

}  // namespace
