// What Initialize makes of a definition.
#include <gtest/gtest.h>

#include "styles/PlainStyle.h"
#include "styles/textured/Sections.h"
#include "support/throws.h"

namespace {

// Each test starts from a complete package, changes it and builds a style. MakeStyle leaves the
// package as it is, so a test can change it further and compare a second style.
class StyleDefinitionTest : public testing::Test {
 protected:
  // The first seven fonts alike, and no "large4".
  void SetFonts(const std::string& keys, const std::string& faces) {
    std::string fonts;
    for (const std::string name : {"normal", "bold", "italic", "small", "large1", "large2", "large3"}) {
      fonts += "<" + name + " " + keys + ">" + faces + "</" + name + ">";
    }
    package.Section("fonts", fonts);
  }
  // The expected heights are taken from the same system font, so the tests hold no measurements of
  // their own.
  static int32_t LineHeightAt(double size) {
    MFont font;
    font.LoadSystemFont("DejaVu Sans", false, false, true);
    font.SetSizeD(size, 0);
    return font.GetLineHeight();
  }

  PlainPackage package;
};

TEST_F(StyleDefinitionTest, ZoomsSomeMetricsAndThePicturesThatAreWorthIt) {
  for (const char* key : {"vsplittersize", "hsplittersize", "yspaceinmcontent"}) package.root.SetAttribute(key, "5");
  package.AddPicture("iconok", {10, 10}, kRed);
  package.root.SetAttribute("inverticons", "1");
  package.root.SetAttribute("ResizeY", "1.25");
  EXPECT_EQ(package.MakeStyle()->GetIcon(MStdIcon::Ok)->GetHeight(), 10);

  package.root.SetAttribute("ResizeX", "1.5");
  const auto style = package.MakeStyle();
  // Zoomed sizes are cut, not rounded: 5 * 1.5 = 7.5 gives 7 and 5 * 1.25 = 6.25 gives 6. The last
  // of the three metrics keeps its 5 in spite of the zoom.
  EXPECT_EQ(style->GetMetric(MStdMetric::VSplitterSize), 7);
  EXPECT_EQ(style->GetMetric(MStdMetric::HSplitterSize), 6);
  EXPECT_EQ(style->GetMetric(MStdMetric::YSpaceInMContent), 5);
  const MBitmap& icon = *style->GetIcon(MStdIcon::Ok);
  // 10 x 10 grows to 15 x 12, the half row being cut. The rectangle names the last column and row,
  // hence 14 and 11.
  EXPECT_EQ(icon.GetBounds(), (MRect{0, 0, 14, 11}));
  EXPECT_LT(icon.GetPixel(5, 5).red, 5);
  EXPECT_GT(icon.GetPixel(5, 5).blue, 250);
  // A picture that the package lacks comes as a transparent bitmap, while the number 53 gives
  // null.
  EXPECT_EQ(style->GetIcon(MStdIcon::Mail)->GetPixel(0, 0).alpha, 0);
  EXPECT_EQ(style->GetIcon(static_cast<MStdIcon>(53)), nullptr);
  // The 20 of "captionheight" times 1.25, not the 60 of "height".
  EXPECT_EQ(style->GetSections().panel.normalCaption.imageHeight, 25);
}

TEST_F(StyleDefinitionTest, TakesTheSharperPictureAsSoonAsTheOtherWouldGrow) {
  package.AddPicture("iconok", {10, 10}, kRed);
  package.AddPicture("iconok@2x", {20, 20}, kGreen);
  // At 1.5 the plain picture would have to grow from 10 to 15 rows, so the one with 20 is shrunk
  // to 15 instead. The colour tells which was taken.
  for (const auto& [zoom, size, isSharper] : {std::tuple("1", 10, false), {"1.5", 15, true}, {"2", 20, true}}) {
    package.root.SetAttribute("ResizeX", zoom);
    package.root.SetAttribute("ResizeY", zoom);
    const auto style = package.MakeStyle();
    const MBitmap& icon = *style->GetIcon(MStdIcon::Ok);
    EXPECT_EQ(icon.GetHeight(), size);
    EXPECT_EQ(icon.GetPixel(5, 5).green > 250, isSharper) << zoom;
  }
}

TEST_F(StyleDefinitionTest, ZoomsCheckMarksOnlyWhenAsked) {
  package.root.SetAttribute("ResizeY", "2");
  EXPECT_EQ(package.MakeStyle()->GetMetric(MStdMetric::CheckBoxIconSize), 14);
  package.root.SetAttribute("zoommarks", "1");
  EXPECT_EQ(package.MakeStyle()->GetMetric(MStdMetric::CheckBoxIconSize), 28);
}

TEST_F(StyleDefinitionTest, NamesWhatIsMissingOrWrong) {
  const struct {
    std::string section;
    const char* message;
  } cases[] = {
      {"<colors/>", "Could not find required attribute (text)."},
      {"<fonts/>", "Could not find required subitem (normal)."},
      {"<fonts><normal id='lost'/></fonts>", "Cannot find requested resource (lost)."},
      {"<button><image/></button>", "Could not find required subitem (normal)."},
      {"<button><image><normal><image/></normal></image></button>", "Could not find required attribute (id)."},
      {"<button><image fill='tiles'/></button>", "Invalid MBitmapFill identifier to parse (tiles)."},
      {"<button><image op='mix'/></button>", "Invalid MColorOp identifier to parse (mix)."},
      {"<tracker enablevaluebutton='1'>" + Flat("image", "") + Flat("selector", "") + "</tracker>",
       "Could not find required subitem (valuebutton)."},
  };
  for (const auto& [section, message] : cases) {
    // A fresh package for each case, or the damage of an earlier one would remain and could be
    // reported first.
    PlainPackage damaged;
    damaged.Set(section);
    EXPECT_THROWS(damaged.MakeStyle(), message, MExceptionGeneral);
  }

  package.Set("<knob><image/></knob>");
  EXPECT_NO_THROW(package.MakeStyle());
}

TEST_F(StyleDefinitionTest, TakesTheFirstInstalledFace) {
  // The face without a name and the family that is not installed are passed over, and the 20 of
  // the chosen face beats the 10 of its font. "large4" has no entry and comes out three times as
  // large, at 60.
  SetFonts("height='10'", "<face/><face name='No Such Family' height='50'/><face name='DejaVu Sans' height='20'/>");
  auto style = package.MakeStyle();
  EXPECT_EQ(style->GetFont(MStdFont::Large3)->GetLineHeight(), LineHeightAt(20));
  EXPECT_EQ(style->GetFont(MStdFont::Large4)->GetLineHeight(), LineHeightAt(60));

  SetFonts("height='10'", "<face name='DejaVu Sans'/>");
  package.root.SetAttribute("ResizeY", "2");
  EXPECT_EQ(package.MakeStyle()->GetFont(MStdFont::Normal)->GetLineHeight(), LineHeightAt(40));
}

TEST_F(StyleDefinitionTest, ShrinksAFontUntilItsFaceHasTheSize) {
  SetFonts("id='font' height='15' spacebetweenchars='2'", "");
  // Letters of the block font are 10 wide, and the spacing of 2 follows the last one too: 2 * (10
  // + 2) = 24.
  EXPECT_EQ(package.MakeStyle()->GetFont(MStdFont::Bold)->GetTextWidth("ab"), 24);

  SetFonts("id='font' width='30000'", "");  // never accepted, so the face keeps its own size
  EXPECT_EQ(package.MakeStyle()->GetFont(MStdFont::Bold)->GetLineHeight(), 12);
}

// What somebody passes on must not take the user's session down.
TEST_F(StyleDefinitionTest, TakesNoMoreMemoryThanAFewScreens) {
  package.AddPicture("iconok", {200, 200}, kRed);
  package.root.SetAttribute("ResizeX", "10");
  package.root.SetAttribute("ResizeY", "10");
  EXPECT_NO_THROW(package.MakeStyle());
  // One picture of 2000 x 2000 after the zoom has passed. Now the icons take 600 x 2000 each, and
  // their sum exceeds the limit. "iconok" keeps its larger picture, which was added first.
  for (const char* icon : IdentifiersOf(MStdIcon())) package.AddPicture(std::string("icon") + icon, {60, 200}, kRed);
  EXPECT_THROWS(package.MakeStyle(), "Invalid file contents. The pictures are too large.", MExceptionStreamData);
}

// Nor its time, with pictures of which the zoom leaves nothing.
TEST_F(StyleDefinitionTest, ReadsNoMorePixelsThanAFewScreensHave) {
  std::string large(18, 0);  // 2048 x 2048, in runs of 128
  large[2] = 10;
  large[13] = large[15] = 8;
  large[16] = 32;
  large[17] = 0x20;
  // 0xFF opens a run of 127 + 1 equal pixels, whose four bytes follow, so 32768 runs need just 160
  // KB. The 'r' must come first: a letter from a to f would be read as part of the hex escape.
  for (int32_t i = 0; i < 2048 * 2048 / 128; ++i) large += "\xFFrgba";
  for (const char* icon : {"ok", "mail", "add", "delete", "left", "right", "load", "save", "process"}) {
    package.AddPicture(std::string("icon") + icon, {1, 1}, kRed);
    package.AddResource(std::string("icon") + icon + "@2x", large);
  }
  EXPECT_NO_THROW(package.MakeStyle());
  package.root.SetAttribute("ResizeY", "2");
  // At zoom 1 the small pictures served. Growth in height alone calls for the large ones, nine
  // times 4 million pixels to read, however small the icons become.
  EXPECT_THROWS(package.MakeStyle(), "Invalid file contents. The pictures are too large.", MExceptionStreamData);
}

TEST_F(StyleDefinitionTest, LettersAreNoLargerThanAScreen) {
  SetFonts("height='32000'", "<face name='DejaVu Sans'/>");
  const auto style = package.MakeStyle();
  EXPECT_EQ(style->GetFont(MStdFont::Normal)->GetLineHeight(), LineHeightAt(1000));
  // The limit is applied after the tripling, or this would be 3000.
  EXPECT_EQ(style->GetFont(MStdFont::Large4)->GetLineHeight(), LineHeightAt(1000));
}

TEST_F(StyleDefinitionTest, ReadsHotSpots) {
  MXMLItem& resources = *package.root.FindSubItem("resources");
  MXMLItem* pen = resources.FindSubItemWithAttribute("resource", "id", "cursorpen");
  pen->SetAttribute("hoty", "9");
  const auto style = package.MakeStyle();
  const MCursor& cursor = *style->GetCursor(MStdCursor::Pen);
  // The hot spot comes from the attributes of the resource entry. "hotx" is absent and gives 0,
  // and 9 is kept although the picture has a single row.
  EXPECT_EQ(std::tuple(cursor.hotX, cursor.hotY, cursor.minAlpha, cursor.image->GetWidth()), std::tuple(0, 9, 50, 1));

  // This takes the entry out of the tree, so `pen` must not be used afterwards. Unlike an icon, a
  // cursor may not be missing.
  pen->Delete();
  EXPECT_THROWS(package.MakeStyle(), "Cannot find requested resource (cursorpen).", MExceptionGeneral);
}

TEST_F(StyleDefinitionTest, RadioButtonsAreCheckBoxesUnlessTheyHaveASection) {
  EXPECT_EQ(package.MakeStyle()->GetBorderSize(MControlType::CheckBox, MStyle::Border::Client), (MSize{3, 2}));
  package.Section("radiobutton",
                  Flat("image", "", "borderx='7'") + Flat("on", "") + Flat("off", "") + Flat("grayed", ""));
  EXPECT_EQ(package.MakeStyle()->GetBorderSize(MControlType::CheckBox, MStyle::Border::Client), (MSize{7, 0}));
}

}  // namespace
