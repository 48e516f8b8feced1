/*
 * Builds single elements from snippets of XML and checks both what loading makes of their keys and
 * which pixels they draw. Load resolves the keys of the element and its states into `states`;
 * SelectState, SelectAlpha and Draw then work on that result. The pictures and main colours named
 * in the snippets come from one plain style per test, so sizes such as 30 x 12 for "green" are
 * those of its package. Drawing goes onto white, which makes an untouched pixel easy to recognise.
 */
#include <gtest/gtest.h>

#include "graphics/drawer/MDrawerToMBitmap.h"
#include "styles/PlainStyle.h"
#include "styles/textured/Element.h"

namespace {

using Element = MTexturedStyle::Element;

class ElementTest : public testing::Test {
 protected:
  Element Load(const std::string& keys, const std::string& states) {
    Element element;
    element.Load(ParseXml("<e " + keys + ">" + states + "</e>"), *style);
    return element;
  }
  // Onto white.
  static MBitmap Draw(const Element& element, int32_t width, int32_t height) {
    MBitmap bitmap(width, height, true);
    bitmap.Fill(kWhite);
    MDrawerToMBitmap drawer(&bitmap);
    element.Draw(drawer, bitmap.GetBounds(), MDrawEnabled);
    return bitmap;
  }

  // The package is a temporary and gone after this line; the style has to live without it.
  std::unique_ptr<MTexturedStyle> style = PlainPackage().MakeStyle();
};

TEST_F(ElementTest, KeysPassDownButTheGradient) {
  const Element element = Load("alpha='128' Gradient='0' hfill='PATTERN' hcorner='5' width='40' color='102030'",
                               "<normal hfill=''><image id='green' minh='3'/></normal><hl alpha='300' color=''/>");
  const auto &normal = element.states[Element::Normal], &highlighted = element.states[Element::Highlighted];
  // The gradient of the element is not passed on, so the state has the default of 16. Its size is
  // that of the picture, which beats the inherited width of 40.
  EXPECT_EQ(std::tuple(normal.alpha, normal.gradient, normal.size), std::tuple(128, 16, MSize{30, 12}));
  EXPECT_EQ(normal.textures[0].horizontalFill, MBitmapFill::Pattern);
  // Two corners of 5 and one pixel between them make 11.
  EXPECT_EQ(normal.textures[0].minimalSize, (MSize{11, 3}));
  // 300 does not fit into eight bits and wraps to 300 - 256 = 44. Without a picture, the inherited
  // width counts.
  EXPECT_EQ(std::tuple(highlighted.alpha, highlighted.size.width), std::tuple(44, 40));
  EXPECT_EQ(highlighted.color, MColor(0x10, 0x20, 0x30));
}

TEST_F(ElementTest, ImagesFallBackAndAlphasDoNot) {
  const Element element = Load("ClickedHLalpha='1' Clickedalpha='2' FocusedHLalpha='3' HLalpha='4' Disabledalpha='5'",
                               "<normal/><hl/><focused/>");
  const struct {
    int state;
    Element::State image;
    int alpha;
  } cases[] = {
      {MDrawEnabled, Element::Normal, 255},
      {MDrawHighlighted | MDrawFocused, Element::Normal, 5},
      {MDrawEnabled | MDrawHighlighted, Element::Highlighted, 4},
      {MDrawEnabled | MDrawPressed, Element::Normal, 2},
      {MDrawEnabled | MDrawPressed | MDrawHighlighted, Element::Highlighted, 1},
      {MDrawEnabled | MDrawFocused | MDrawHighlighted, Element::Focused, 3},
  };
  for (const auto& [state, image, alpha] : cases) {
    // Addresses are compared: a fallback has to return the very state in the array. Where both
    // could stand in, as in the last case, the focused one comes before the highlighted one.
    EXPECT_EQ(&element.SelectState(state), &element.states[image]) << state;
    EXPECT_EQ(element.SelectAlpha(state), alpha) << state;
  }
}

TEST_F(ElementTest, DrawsTheFirstTextureThatFits) {
  const Element element = Load("", "<normal><image id='red' minw='40'/><image id='green' minw='20'/></normal>");
  EXPECT_LT(Draw(element, 40, 5).GetPixel(2, 2).green, 3);
  EXPECT_LT(Draw(element, 39, 5).GetPixel(2, 2).red, 3);
  EXPECT_EQ(Draw(element, 19, 5).GetPixel(2, 2), kWhite);
  // The largest picture counts here, not the "minw" of 40. With "minimalsizebycorners" the minimal
  // sizes count instead, width and height separately: 25 from the second texture, 11 from the
  // first.
  EXPECT_EQ(element.GetMinimalSize(), (MSize{30, 12}));
  EXPECT_EQ(Load("minimalsizebycorners='1'",
                 "<normal><image id='red' minw='11' minh='11'/><image id='red' minw='25'/></normal>")
                .GetMinimalSize(),
            (MSize{25, 11}));
}

TEST_F(ElementTest, AMissingTextureWithCornersDrawsNothing) {
  for (const std::string fill : {"Stretch", "HPattern", "VPattern", "Pattern"}) {
    const MBitmap drawn = Draw(Load("hcorner='8' vfill='" + fill + "'", "<normal><image id='lost'/></normal>"), 50, 20);
    EXPECT_NEAR(drawn.GetPixel(3, 3).red, 255, 1) << fill;
  }
}

TEST_F(ElementTest, GradesTheFillAndOutlinesItInset) {
  const MBitmap drawn = Draw(Load("rectangleborderx='2'", "<normal color='C86432' rectanglecolor='0000FF'/>"), 20, 41);
  EXPECT_EQ(drawn.GetPixel(1, 20), kWhite);
  EXPECT_LT(drawn.GetPixel(2, 20).red, 3);
  EXPECT_NEAR(drawn.GetPixel(10, 1).red, 199, 3);
  // The gradient reaches its full 16 in the middle row: 200 - 16 = 184. The other channels keep
  // their proportion, so green becomes 100 * 184 / 200 = 92.
  EXPECT_NEAR(drawn.GetPixel(10, 20).red, 184, 3);
  EXPECT_NEAR(drawn.GetPixel(10, 20).green, 92, 3);
}

TEST_F(ElementTest, TintsColorsAndTexturesTowardsTheMainColors) {
  const auto colorOf = [&](const std::string& keys) { return Load(keys, "<normal/>").states[Element::Normal].color; };
  const MColor tinted = colorOf("color='80808040' changecolortomain0='255'");
  // Hue and saturation come from the red main colour, while brightness, but for rounding, and
  // alpha stay. Without the saturation, grey remains grey.
  EXPECT_EQ(tinted, MColor(127, 0, 0, 0x40));
  EXPECT_EQ(colorOf("color='808080' changecolortomain0='255' colorizewithsaturation='0'"), MColor(127, 127, 127));
  EXPECT_EQ(colorOf("color='FF0000' changecolortomain3='255'"), MColor(254, 0, 0));  // a transparent main colour

  const auto pixelOf = [&](const std::string& keys) {
    const Element element = Load("", "<normal><image id='red' " + keys + "/></normal>");
    return element.states[Element::Normal].textures[0].bitmap.GetPixel(0, 0);
  };
  EXPECT_EQ(pixelOf(""), kRed);
  // 0.1 * 255 is cut to 25 and added to each channel; red is already at its limit.
  EXPECT_EQ(pixelOf("changebrightness='0.1'"), MColor(255, 25, 25));
  EXPECT_EQ(pixelOf("multiplysaturation='0'"), kWhite);
  EXPECT_GT(pixelOf("changecolortomain2='255'").blue, 250);
}

}  // namespace
