// How the style measures and paints a control of each type.
#include "gui/controls/MPanel.h"
#include "gui/system/MDrawerUsingStyle.h"
#include "styles/PlainStyle.h"
#include "styles/textured/Sections.h"
#include "support/windows/WindowTest.h"

namespace {

using enum MControlType;

// Whatever the test says that it is.
struct AnyControl : MControl, MCheckBoxFace, MValueFace, MScrollBarFace {
  using MControl::MControl;

  uint8_t GetDrawState() const override { return state; }
  MCheckBoxFace::Look GetCheckBoxLook() const override { return box; }
  MValueFace::Look GetValueLook() const override { return value; }
  // The thumb starts right behind the arrow and takes the length as given: an arrow of 5 and a
  // length of 9 make 5 to 13. The painted place thus shows which sizes the style has passed.
  Thumb UpdateThumb(int32_t arrowSize, int32_t length) override { return {arrowSize, arrowSize + length - 1}; }
  bool HandleMouse(int32_t, const MSystemEvent&) override { return true; }
  // The two cursors tell whether the style has passed its own arrow size and the right coordinate.
  MStdCursor GetZoneCursor(int32_t arrowSize, int32_t x, int32_t) const override {
    return x < arrowSize ? MStdCursor::Link : MStdCursor::Move;
  }

  // Tests set or add bits here; it stays as it is when the type changes.
  uint8_t state = MDrawEnabled;
  MCheckBoxFace::Look box;
  MValueFace::Look value;
};

// Paints one control with a style made from a small package, and finds the parts again by their
// colours.
class StyledControlTest : public WindowTest {
 protected:
  // Makes a new style from the package as it is now, so changes to the package have to come before
  // this. Caption, flags and values of the control are kept from one call to the next.
  void Be(MControlType type, int32_t width, int32_t height) {
    style = package.MakeStyle();
    control.controlType = type;
    control.sizeX = width;
    control.sizeY = height;
  }

  // Onto grey.
  template <class Draw>
  MBitmap Paint(Draw draw) {
    MBitmap bitmap(control.sizeX, control.sizeY, true);
    // Grey is none of the colours that the tests look for, so what was not painted is not taken
    // for a part.
    bitmap.Fill({128, 128, 128});
    MDrawerUsingStyle drawer(&control, *style, &bitmap);
    draw(drawer);
    // Whatever clipping the style sets while it draws, it has to take back.
    EXPECT_EQ(drawer.GetClipRect(), bitmap.GetBounds());
    return bitmap;
  }
  // The box around all that has the colour, give or take the rounding of blends.
  static MRect AreaOf(const MBitmap& bitmap, MColor color) {
    MRect area;
    for (int32_t y = 0; y < bitmap.GetHeight(); ++y) {
      for (int32_t x = 0; x < bitmap.GetWidth(); ++x) {
        const MColor c = bitmap.GetPixel(x, y);
        // The differences of the three channels are added up; more than 9 in all is another
        // colour. The alpha does not count.
        if (abs(c.red - color.red) + abs(c.green - color.green) + abs(c.blue - color.blue) > 9) continue;
        // Rows are scanned from the top, so the first hit fixes the top edge and the latest one is
        // the bottom. Only left and right need comparing. Without a hit the area stays empty.
        area = area.IsEmpty() ? MRect{x, y, x, y} : MRect{std::min(area.left, x), area.top, std::max(area.right, x), y};
      }
    }
    return area;
  }
  MRect AreaOf(MColor color) {
    return AreaOf(Paint([&](MDrawer& drawer) { style->DrawBackground(control, drawer); }), color);
  }

  PlainPackage package;
  // Empty until Be is called.
  std::unique_ptr<MTexturedStyle> style;
  // The control lies in a panel, so that it has an ancestor from which it can take its inversion.
  MPanel& panel = MakeWindow().Add<MPanel>("panel", MPanel::Framed);
  AnyControl& control = panel.Add<AnyControl>("control");
};

TEST_F(StyledControlTest, SizesFallBackOnTheOtherTableAndGrowToTheElement) {
  package.Set("<defaultcontrolsizes x='30' y='8' edity='20'/>");
  package.Set("<minimalcontrolsizes x='10' y='9' buttonx='50' checkboxx='2'/>");
  package.Section("tracker", Flat("image", "", "height='25'") + Flat("selector", ""));
  package.Section("knob", "<valuebutton><normal><image id='green'/></normal></valuebutton>");
  package.root.SetAttribute("ResizeY", "1.5");
  // Static has no size of its own: its width is the general 30, and its height of 8 is raised to
  // the minimum of 9, which times 1.5 and cut is 13. Button finds its width of 50 in the table of
  // minimal sizes. Edit is 20 * 1.5 = 30 high. Tracker grows to the 25 of its image, which is not
  // scaled. An unknown type has no size.
  const std::pair<MControlType, MSize> cases[] = {
      {Window, {0, 0}},     {Static, {30, 13}},  {Button, {50, 13}}, {Edit, {30, 30}},
      {CheckBox, {14, 13}}, {Tracker, {30, 25}}, {Knob, {30, 18}},   {static_cast<MControlType>(22), {0, 0}},
  };
  for (const auto& [type, size] : cases) {
    // The size of 1 by 1 must not show in the result.
    Be(type, 1, 1);
    EXPECT_EQ(style->GetDefaultSize(control), size) << static_cast<int>(type);
  }
  Be(Button, 1, 1);
  EXPECT_EQ(style->GetDefaultClientSize(control), (MSize{44, 4}));
}

TEST_F(StyledControlTest, TheCaptionTakesThePlaceOfTheTopBorder) {
  package.root.SetAttribute("windowbordersizex", "7");
  package.root.SetAttribute("windowbordersizey", "6");
  const struct {
    MControlType type;
    MCaptionType caption;
    bool windowBorder;
    MRect client;
    int32_t collapsedHeight;
  } cases[] = {
      {Panel, MCaptionType::None, false, {3, 2, 96, 77}, 4},
      {Panel, MCaptionType::Normal, false, {3, 21, 96, 77}, 22},
      {ListBox, MCaptionType::Large, true, {7, 30, 92, 73}, 32},
      {Switcher, MCaptionType::Small, false, {3, 0, 96, 77}, 12},
      {Static, MCaptionType::Normal, false, {0, 0, 99, 79}, 0},
  };
  for (const auto& [type, caption, windowBorder, client, collapsedHeight] : cases) {
    SCOPED_TRACE(static_cast<int>(type));
    Be(type, 100, 80);
    control.captionType = caption;
    control.flags.windowBorder = windowBorder;
    EXPECT_EQ(style->ComputeClientRects(control).client, client);
    // The way back: the size of the client area must lead to the size of the whole control. In the
    // first case 94 by 76 gives 100 by 80 again; the 1 is added because rectangles include their
    // last pixel.
    EXPECT_EQ(style->ComputeClientRect(control, {client.right - client.left + 1, client.bottom - client.top + 1}),
              (MSize{100, 80}));
    EXPECT_EQ(style->GetCaptionSize(control).height, collapsedHeight);
    EXPECT_FALSE(style->IsInCaption(control, {5, client.top + 1}));
    // All that lies above the client area counts as caption, even the border of a panel that has
    // none. For the switcher, whose client area begins at 0, this asks about -1.
    EXPECT_TRUE(style->IsInCaption(control, {5, client.top - 1}));
  }
}

TEST_F(StyledControlTest, ColorsFadeWithTheStateAndAreInvertedWhereAnAncestorSaysSo) {
  package.Set("<contentrendering><panel invert='1'/><edit invert='0' textshadowalpha='300'/></contentrendering>");
  Be(Edit, 1, 1);
  // Called again after each change of type, before the style is asked for colours of the control.
  style->AttachControl(control);
  // The alpha is kept in 8 bits, so 300 becomes 300 - 256 = 44.
  EXPECT_EQ(style->GetTextShadowAlpha(control), 44);
  EXPECT_EQ(style->GetColor(MStdColor::Text, nullptr, 0), kWhite);
  // The edit's own entry keeps the panel's inversion away, so its text stays white. A state of 0
  // lacks the enabled bit and halves the alpha to 127.
  EXPECT_EQ(style->GetColor(MStdColor::Text, &control, 0), MColor(255, 255, 255, 127));
  EXPECT_EQ(style->GetColor(MStdColor::Red, &control, MDrawPressed), kRed);

  control.controlType = Button;
  style->AttachControl(control);
  // A button has no entry of its own and takes the inversion of the panel, so white text turns
  // black.
  EXPECT_EQ(style->GetColor(MStdColor::Text, &control), kBlack);
  EXPECT_EQ(style->GetColor(MStdColor::Red, &control), MColor(170, 0, 0));
  // This inversion comes on top of the panel's, and the two cancel each other.
  control.flags.temporaryInversion = true;
  EXPECT_EQ(style->GetColor(MStdColor::Text, &control), kWhite);
}

TEST_F(StyledControlTest, TheContentOfAPressedButtonMoves) {
  package.Section("button", Flat("image", "", "contentoffsetx='2'"), "contentmovey='1'");
  Be(Button, 10, 10);
  MRect rect = style->ComputeClientRects(control).content;
  style->AdjustContentRect(control, rect);
  EXPECT_EQ(rect, (MRect{2, 0, 11, 9}));
  control.state |= MDrawPressed;
  // The rectangle goes in as the first call left it. The offset of 2 is not added again; only the
  // 1 downwards comes with the press.
  style->AdjustContentRect(control, rect);
  EXPECT_EQ(rect, (MRect{2, 1, 11, 10}));
}

TEST_F(StyledControlTest, ACaptionIsCutAtItsHeightAndCentresItsText) {
  Be(Panel, 100, 80);
  control.flags.textShadow = false;
  control.caption = "ab";
  EXPECT_EQ(AreaOf(kRed), (MRect{0, 0, 99, 79}));
  // The text alone does not make a caption; the type must be set too.
  EXPECT_TRUE(AreaOf(kWhite).IsEmpty());

  control.captionType = MCaptionType::Normal;
  EXPECT_EQ(AreaOf(kBlue), (MRect{0, 0, 99, 19}));
  EXPECT_EQ(AreaOf(kRed), (MRect{0, 20, 99, 79}));
  // Two letters are 20 wide, so in 100 they start at 40.
  EXPECT_EQ(AreaOf(kWhite), (MRect{40, 11, 58, 13}));
  control.caption = "abcdefghabcd";
  // Twelve letters are wider than the control. They start at the left edge instead of being
  // centred, which would put the first ones outside.
  EXPECT_EQ(AreaOf(kWhite).left, 0);
}

TEST_F(StyledControlTest, OnlyAResizableWindowHasAGrip) {
  Be(Window, 100, 80);
  const auto gripAt = [&](int32_t x, int32_t y) {
    // The background is red, so a low red value means that something else covers it there.
    return Paint([&](MDrawer& drawer) { style->DrawBackground(control, drawer); }).GetPixel(x, y).red < 200;
  };
  EXPECT_TRUE(gripAt(96, 76));
  EXPECT_FALSE(gripAt(93, 73));
  control.flags.resizableX = control.flags.resizableY = false;
  EXPECT_FALSE(gripAt(96, 76));
}

TEST_F(StyledControlTest, ABarShowsItsSelectorBetweenItsValues) {
  Be(Tracker, 200, 10);
  control.value = {0.25, 0.75};
  EXPECT_EQ(AreaOf(kGreen), (MRect{51, 0, 147, 9}));
  EXPECT_EQ(AreaOf(kRed), (MRect{0, 0, 199, 9}));
  EXPECT_EQ(style->GetTrackerValueAt(control, 100), 0.5);

  Be(ProgressBar, 200, 10);
  // A position that is not a number still leaves the selector one column wide at its start.
  control.value = {.position = std::nan(""), .second = {}};
  EXPECT_EQ(AreaOf(kGreen), (MRect{4, 0, 4, 9}));
}

TEST_F(StyledControlTest, ATrackerHasAValueButtonWhereItFits) {
  package.Section("tracker",
                  Flat("image", "FF0000") + Flat("selector", "00FF00") + Flat("valuebutton", "0000FF", "width='40'"),
                  "enablevaluebutton='1'");
  // Set before the type, as Be does not touch it.
  control.value.valueButton = true;
  Be(Tracker, 51, 10);
  // The button is 40 wide and goes in only if 12 are left for the bar, so 51 is one too few.
  EXPECT_TRUE(style->GetTrackerValueButtonRect(control).IsEmpty());
  EXPECT_TRUE(AreaOf(kBlue).IsEmpty());

  Be(Tracker, 52, 10);
  EXPECT_EQ(style->ComputeClientRects(control).content, (MRect{12, 0, 51, 9}));
  EXPECT_EQ(AreaOf(kBlue), (MRect{11, 0, 51, 9}));
  // The bar ends where the button begins, so its highest value lies at 11.
  EXPECT_EQ(style->GetTrackerValueAt(control, 11), 1);
  control.value.valueButton = false;
  EXPECT_TRUE(AreaOf(kBlue).IsEmpty());
}

TEST_F(StyledControlTest, DialsTurnClockwiseFromBelow) {
  const std::string parts =
      "<image><normal><image id='red'/></normal></image>"
      "<selector><normal><image id='blue'/></normal></selector>";
  package.Section("rotator", parts, "baseangle='0'");
  package.Section("knob", parts, "baseangle='0'");
  const struct {
    MControlType type;
    // The dial has its centre at 40, 20 and the selector, 4 by 4, goes round it at a distance of
    // 10. These are its top left corners: at 0 it lies below, at 0.25 at the left, at 0.5 above.
    double position;
    MPoint selector;
  } cases[] = {{Rotator, 0, {38, 28}}, {Rotator, 0.25, {28, 18}}, {Rotator, 0.5, {38, 8}}, {Knob, 0.75, {5, 18}}};
  for (const auto& [type, position, at] : cases) {
    Be(type, 80, 40);
    control.value.position = position;
    EXPECT_EQ(AreaOf(kBlue), (MRect{at.x, at.y, at.x + 3, at.y + 3})) << position;
  }
  control.value.position = 0.5;
  EXPECT_EQ(AreaOf(kBlue).top, 16);  // in a high knob the dial stays round, and the selector on it
}

TEST_F(StyledControlTest, ACheckBoxShowsItsStateOrItsOwnPicture) {
  Be(CheckBox, 60, 20);
  for (const auto& [state, color] :
       {std::pair(MCheckBoxState::Off, kBlack), {MCheckBoxState::On, kGreen}, {MCheckBoxState::Grayed, kBlue}}) {
    control.box.state = state;
    // The box is 15 wide, as high as the control, and lies at its left.
    EXPECT_EQ(AreaOf(color), (MRect{0, 0, 14, 19}));
  }
  MBitmap own(5, 4);
  own.Fill(kWhite);
  control.box.image = &own;
  // The picture is centred in the box of 15 by 20: (15 - 5) / 2 = 5 and (20 - 4) / 2 = 8. It takes
  // the place of the style's own, so no blue is left.
  EXPECT_EQ(AreaOf(kWhite), (MRect{5, 8, 9, 11}));
  EXPECT_TRUE(AreaOf(kBlue).IsEmpty());
}

TEST_F(StyledControlTest, AScrollBarPlacesItsThumbWithTheStylesSizes) {
  Be(HScrollBar, 50, 30);
  EXPECT_EQ(AreaOf(kGreen), (MRect{5, 0, 13, 29}));
  // At 4 the point is still within the arrow, which is 5 long.
  EXPECT_EQ(style->GetScrollBarCursor(control, {4, 0}), MStdCursor::Link);
  Be(VScrollBar, 50, 30);
  // The same sizes as before, now along the height.
  EXPECT_EQ(AreaOf(kGreen), (MRect{0, 5, 49, 13}));
}

TEST_F(StyledControlTest, RowsShowTheSelectionAndOverItTheCurrentOne) {
  // The row is smaller than the bitmap, so paint above or below it would show in the areas.
  const MRect row = {0, 2, 19, 7};
  const auto paintRow = [&](MStyle::ItemLook item) {
    return Paint([&](MDrawer& drawer) { style->DrawListItemBackground(control, drawer, row, item); });
  };
  Be(ListBox, 20, 10);
  const MBitmap both = paintRow({.selected = true, .current = true});
  EXPECT_EQ(AreaOf(both, kBlue), row);
  // The mark of the current row leaves 2 free at either side, where the selection stays visible.
  EXPECT_EQ(AreaOf(both, kGreen), (MRect{2, 2, 17, 7}));
  EXPECT_TRUE(AreaOf(paintRow({.current = true}), kBlue).IsEmpty());
  Be(Menu, 20, 10);
  EXPECT_EQ(AreaOf(paintRow({.selected = true}), kWhite), row);
}

TEST_F(StyledControlTest, TheExpandBoxHasAPlusOrAMinus) {
  package.Set("<treecontrol linecolor='000000' fillcolor='FFFFFF' parentcrossoffset='7'/>");
  Be(TreeControl, 22, 22);
  for (const bool expanded : {false, true}) {
    const MBitmap box = Paint([&](MDrawer& d) { style->DrawTreeExpandBox(control, d, {0, 0, 21, 21}, expanded); });
    EXPECT_EQ(box.GetPixel(8, 10), kBlack);
    // The horizontal stroke is there in both cases. This point lies on the vertical one: dark
    // while folded, which makes a plus, and white like the fill when expanded.
    EXPECT_EQ(box.GetPixel(10, 8).red > 250, expanded);
  }
}

}  // namespace
