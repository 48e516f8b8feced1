// The two styles as the user sees them: a window with every kind of control in every state, at each zoom. With
// TESSIVAR_PICTURES set, the pictures are kept.
#include <cmath>
#include <map>

#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "gui/style/MDrawState.h"
#include "gui/system/MWindows.h"
#include "io/xml/MXMLItem.h"
#include "styles/MBaseStyle.h"
#include "support/contrast.h"
#include "support/windows/WindowTest.h"
#include "support/windows/zooming.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/labels/MProgressBar.h"
#include "widgets/labels/MStatic.h"
#include "widgets/lists/MListBox.h"
#include "widgets/menus/MMenuBar.h"
#include "widgets/scrolling/MScrollBar.h"
#include "widgets/scrolling/MSplitter.h"
#include "widgets/scrolling/MViewer.h"
#include "widgets/scrolling/MZoomer.h"
#include "widgets/tabs/MSelector.h"
#include "widgets/tabs/MTabSet.h"
#include "widgets/trees/MTreeControl.h"
#include "widgets/values/valueControls.h"

namespace {

// --- The window

constexpr std::pair<const char*, uint8_t> kStates[] = {{"Resting", MDrawEnabled},
                                                       {"Hovered", MDrawEnabled | MDrawHighlighted},
                                                       {"Focused", MDrawEnabled | MDrawFocused},
                                                       {"Pressed", MDrawEnabled | MDrawHighlighted | MDrawPressed},
                                                       {"Disabled", 0}};

// One mouse can't be over many controls at once.
template <class Control>
class Posing : public Control {
 public:
  // Forwards the rest of the arguments, so a posed control is made just like the plain one with a
  // state put in front of them.
  template <class... Arguments>
  Posing(MControl* parent, const MString& name, uint8_t state, Arguments&&... arguments)
      : Control(parent, name, std::forward<Arguments>(arguments)...), m_state(state) {}
  // Replaces the state that mouse and focus would give, so a control keeps its pose for as long as
  // the window is open.
  uint8_t GetDrawState() const override { return m_state; }

 private:
  uint8_t m_state;
};

std::unique_ptr<MValuePercents> Percents(double value) { return std::make_unique<MValuePercents>(value, 0, 1); }

struct Variant {
  Desktop::Look look;
  double zoom;
  const char* name;
};

// Every test runs once for each Variant, and OpenGallery builds the window that the picture and
// the contrast checks share.
class LookTest : public WindowTest, public testing::WithParamInterface<Variant> {
 protected:
  // Look and zoom are set before a test body makes its first window, so no control is measured or
  // painted with other settings.
  LookTest() {
    SetLook(GetParam().look);
    ZoomStyle(*this, GetParam().zoom);
  }

  // The cast is to a reference, so a style of another type throws and fails the test instead of
  // yielding a null pointer.
  static MBaseStyle& Style() { return dynamic_cast<MBaseStyle&>(*g_Windows->GetStyle()); }

  // Fills the window completely and opens it last. The names given here and in the helpers are
  // what the tests look controls up by, so renaming one means changing the lookups too.
  MWindow& OpenGallery() {
    MWindow& window = MakeWindow("gallery", "Tessivar");
    window.AddCaptionButton("presets", MContentDataRef("Presets", MStdIcon::Process));
    window.AddCaptionButton("previous", MStdIcon::Left);
    window.AddCaptionButton("next", MStdIcon::Right);
    window.AddCaptionButton("bypass", "Bypass", MCaptionButton::Switch, true);
    AddKnobs(AddPanel(window, "Knobs"));
    AddButtons(AddPanel(window, "Buttons"));
    AddValues(AddPanel(window, "Values"));
    AddStrips(AddPanel(window, "Strips"));
    auto& lastRow = window.AddLayout<MLayoutTop>();
    AddLists(lastRow.Add<MSplitter>("splitter"));
    lastRow.Add<MRotator>("rotator", Percents(0.3));
    Open(window);
    return window;
  }

 private:
  // The title serves as the control's name as well as its caption, which is how a test finds the
  // "Values" panel.
  static MPanel& AddPanel(MWindow& window, const char* title) {
    auto& panel = window.AddLayout<MLayoutTop>().Add<MPanel>(title, MPanel::Framed);
    panel.SetCaption(title);
    panel.flags.collapsable = true;
    return panel;
  }

  static void AddKnobs(MPanel& panel) {
    auto& row = panel.AddLayout<MLayoutTop>();
    // Starts one step below zero because the step is added before use: the five knobs stand at 0,
    // 0.25, 0.5, 0.75 and 1.
    double position = -0.25;
    for (const auto& [name, state] : kStates) {
      row.Add<Posing<MKnob>>(name, state, Percents(position += 0.25)).SetLabel(name);
    }
  }

  void AddButtons(MPanel& panel) {
    // Nine is the number of controls added for each state, so every state fills one row. A control
    // added to the loop needs a column here.
    auto& grid = panel.AddLayout<MLayoutGrid>(9);
    for (const auto& [name, state] : kStates) {
      grid.Add<Posing<MStatic>>("label", state, name);
      grid.Add<Posing<MButton>>("text", state, "Reset");
      grid.Add<Posing<MButton>>("both", state, MContentDataRef("Save", MStdIcon::Save));
      grid.Add<Posing<MButton>>("icon", state, MStdIcon::Enable);
      grid.Add<Posing<MButton>>("flatText", state, "Analyzer").SetShowBackground(false);
      grid.Add<Posing<MButton>>("flatIcon", state, MStdIcon::Pause).SetShowBackground(false);
      grid.Add<Posing<MCheckBox>>("off", state, "Off", false);
      grid.Add<Posing<MCheckBox>>("on", state, "On", true);
      // All five ask to be on, but a group keeps one on, so the first stays on and the others show
      // the off state of a radio button.
      m_radios.Add(grid.Add<Posing<MCheckBox>>("radio", state, "One of five", true));
    }
  }

  static void AddValues(MPanel& panel) {
    // Six controls are added for each state, again one row per state.
    auto& grid = panel.AddLayout<MLayoutGrid>(6);
    for (const auto& [name, state] : kStates) {
      grid.Add<Posing<MStatic>>("label", state, name);
      grid.Add<Posing<MTracker>>("tracker", state, Percents(0.55));
      // Two values make the tracker show an interval, here from 0.2 to 0.7.
      grid.Add<Posing<MTracker>>("interval", state, Percents(0.2), Percents(0.7));
      grid.Add<Posing<MValueButton>>("value", state, Percents(0.4));
      grid.Add<Posing<MSwitcher>>("switcher", state, Percents(0.4));
      grid.Add<Posing<MScrollBar>>("bar", state, MOrientation::Horizontal,
                                   MScrollRange{.position = 20, .pageSize = 40});
    }
  }

  static void AddStrips(MPanel& panel) {
    auto& grid = panel.AddLayout<MLayoutGrid>(3);
    auto& tabs = grid.Add<MTabSet>("tabs");
    auto& selector = grid.Add<MSelector>("selector");
    auto& menuBar = grid.Add<MMenuBar>("menuBar");
    // The tabs hold no pages with content, so their client area gets a width of its own.
    tabs.SetMinClientSize(220, 0);
    for (const char* name : {"Normal", "Follower", "Random"}) {
      tabs.AddTab(name);
      selector.AddItem(name);
      menuBar.AddItem(std::make_unique<MMenuBar::Item>(name));
    }
    grid.Add<MProgressBar>("progress").SetValue(60);
    grid.Add<MZoomer>("zoomer", MOrientation::Horizontal).ZoomIn(false);
    // Made in the grayed state directly, since clicking a box of two states does not lead to it.
    grid.Add<MCheckBox>("grayed", "Grayed", MCheckBoxState::Grayed);
  }

  static void AddLists(MSplitter& splitter) {
    auto& list = splitter.Add<MStringListBox>("list");
    auto& tree = splitter.Add<MTreeControl>("tree");
    // A bare control stands in for a graph: the contrast test only samples its background.
    auto& graph = splitter.Add<MControl>("graph");
    list.itemChecks = true;
    // Some names hold letters outside ASCII, so the picture shows accents and a ligature too.
    for (const char16_t* name : {u"Air", u"Chœur d'été", u"De-esser", u"Kick", u"Mastering", u"Vocals"})
      list.EmplaceItem(name);
    list.SetItemCheck(2, MCheckBoxState::On, false);
    list.SetSelected(1, false);
    auto& root = tree.SetRoot(std::make_unique<MTreeControlItem>("Presets"));
    root.EmplaceChild("Drums").EmplaceChild("Snare");
    root.EmplaceChild("Voices");
    graph.SetMinClientSize(100, 70);
    splitter.SetGridSize(3, 1);
    int32_t column = 0;
    // Adding the three to the splitter only makes them its children; this gives each its column in
    // the single row.
    for (MControl* cell : std::initializer_list<MControl*>{&list, &tree, &graph})
      splitter.SetCellControl(column++, 0, cell);
  }

  // A member, because a group local to AddButtons would be gone before the window is opened and
  // painted.
  MCheckBoxGroup m_radios;
};

// The lambda turns the variant's name into the test's suffix. Such names must be unique and may
// hold only letters, digits and underscores, hence "light150" without a point or a percent sign.
INSTANTIATE_TEST_SUITE_P(
    , LookTest,
    testing::Values(Variant{Desktop::Look::Light, 1, "light"}, Variant{Desktop::Look::Light, 1.5, "light150"},
                    Variant{Desktop::Look::Light, 2, "light200"}, Variant{Desktop::Look::Dark, 1, "dark"},
                    Variant{Desktop::Look::Dark, 1.5, "dark150"}, Variant{Desktop::Look::Dark, 2, "dark200"}),
    [](const auto& info) { return info.param.name; });

TEST_P(LookTest, AViewerTakesHalfTheScreenAtMost) {
  MString words;
  for (int i = 0; i < 3000; ++i) words.Append("word ");
  // The second length is the whole text of 15000 characters, enough to need the vertical bar,
  // while 300 must fit without it. The text wraps, so the horizontal bar stays disabled for both.
  for (const int32_t length : {300, words.Length()}) {
    MWindow& window = MakeWindow();
    window.flags.autoSaveState = false;
    auto& viewer = window.AddClient<MViewer>("text", MContentDataRef(words.Mid(0, length), MContentDataRef::kWrapped));
    Open(window);
    const MRect screen = window.GetScreenWorkArea();
    // The check allows two thirds rather than half, as the window measured here is larger than the
    // viewer inside it.
    EXPECT_LT(window.GetWidth(), screen.Width() * 2 / 3);
    EXPECT_LT(window.GetHeight(), screen.Height() * 2 / 3);
    EXPECT_FALSE(viewer.GetHorizontalBar().IsEnabled());
    EXPECT_EQ(viewer.GetVerticalBar().IsEnabled(), length == words.Length());
  }
}

TEST_P(LookTest, TextsAndIconsStandOutInEveryState) {
  MWindow& window = OpenGallery();
  SavePicture(window, std::string("look-") + GetParam().name);

  int checked = 0;
  for (MControlContent* control : FindAll<MControlContent>(window)) {
    // A control cut off by its parent would be judged by a part of its picture, so each has to be
    // visible in full.
    EXPECT_EQ(control->visibleRect, control->GetOwnRect()) << testing::PrintToString(control->GetFullName());
    // Disabled controls may be faint, so they are only checked for being visible in full.
    if (!(control->GetDrawState() & MDrawEnabled)) continue;
    // A rotator's content is moved down, partly beyond the control.
    EXPECT_GE(InkContrast(Picture(*control), control->GetContentRect().Intersect(control->GetOwnRect())),
              TextOf(*control).IsEmpty() ? kVisible : kReadable)
        << testing::PrintToString(control->GetFullName()) << " in state " << int{control->GetDrawState()};
    ++checked;
  }
  // Keeps the test from passing with nothing checked, should the search find too few controls or
  // the poses lose their enabled bit.
  EXPECT_GT(checked, 60);
  // These are looked up by name and judged over their whole client area, where at least one text
  // has to be readable.
  for (const char* name : {"tabs", "selector", "menuBar", "progress", "list", "tree"}) {
    MControl& control = Find(window, name);
    EXPECT_GE(InkContrast(Picture(control), control.clientRect), kReadable) << name;
  }

  // A graph draws its curves in the standard colours, and its labels in a part of "shape".
  for (const MColor ground : {PixelAt(Find(window, "graph")), PixelAt({Find(window, "Values"), 2, 60})}) {
    using enum MStdColor;
    for (const MStdColor index : {Text, Shape, Light, Dark, Red, Green, Blue}) {
      EXPECT_GE(Contrast(Style().GetColor(index, &window), ground), kReadable) << int(index);
    }
    const MColor shape = Style().GetColor(Shape, &window);
    // The weights 150 and 105 add up to 255, so the result stays within a byte: ink 200 over
    // ground 50 gives 35250 / 255, cut to 138.
    const auto mix = [](int ink, int under) { return static_cast<uint8_t>((ink * 150 + under * 105) / 255); };
    const MColor label(mix(shape.red, ground.red), mix(shape.green, ground.green), mix(shape.blue, ground.blue));
    EXPECT_GE(Contrast(label, ground), kReadable);
  }
}

TEST_P(LookTest, AKnobStaysRoundAndItsTextsBesideIt) {
  MWindow& window = MakeWindow();
  auto& knob = window.AddLayout<MLayoutTop>().Add<MKnob>("knob", Percents(0.5));
  Open(window);
  const MBitmap picture = Picture(knob);
  // Half the height serves as both x and y of the centre, as the dial is expected in a square at
  // the control's left edge.
  const int32_t middle = knob.GetHeight() / 2;
  // Walks from the centre in one direction while the pixels keep the centre's colour, and returns
  // the steps taken. The limit keeps it within the square, so a dial without an edge ends the loop
  // too.
  const auto reach = [&](int32_t dx, int32_t dy) {
    int32_t distance = 0;
    while (distance < middle - 1 &&
           picture.GetPixel(middle + dx * distance, middle + dy * distance) == picture.GetPixel(middle, middle)) {
      ++distance;
    }
    return distance;
  };
  // A radius of 14 pixels becomes 21 and 28 at the larger zooms; the tolerance allows for a
  // softened edge.
  EXPECT_NEAR(reach(1, 0), 14 * GetParam().zoom, 1.5);
  EXPECT_NEAR(reach(0, 1), reach(1, 0), 1);
  // The texts may begin only where the dial's square ends.
  EXPECT_GE(knob.GetContentRect().left, knob.GetHeight());
}

TEST_P(LookTest, ARotatorsValueStandsBelowItsDial) {
  MWindow& window = MakeWindow();
  auto& rotator = window.AddLayout<MLayoutTop>().Add<MRotator>("rotator", Percents(0.5));
  Open(window);
  // The rotator is pictured with its value and again without it, so that the pixels that differ
  // are those of the text.
  const MBitmap withText = Picture(rotator);
  rotator.SetContent("");
  const MBitmap bare = Picture(rotator);

  const MColor ground = bare.GetPixel(0, 0);
  int ink = 0;
  for (int32_t y = 0; y < bare.GetHeight(); ++y) {
    for (int32_t x = 0; x < bare.GetWidth(); ++x) {
      // Weak differences are skipped, which leaves the solid parts of the characters.
      if (Contrast(withText.GetPixel(x, y), bare.GetPixel(x, y)) < 1.5) continue;
      ++ink;
      // Where the text has ink, the bare picture must show plain background; anything else means
      // that the text lies on the dial.
      ASSERT_LT(Contrast(bare.GetPixel(x, y), ground), 1.03) << x << ", " << y;
      // Ink in the last row would suggest that the text is cut off at the bottom.
      ASSERT_LT(y, bare.GetHeight() - 1);
    }
  }
  // Without ink the checks in the loop would never run.
  EXPECT_GT(ink, 50);
}

TEST_P(LookTest, CheckMarksGrowWithTheZoom) {
  MWindow& window = MakeWindow();
  auto& box = window.AddLayout<MLayoutTop>().Add<MCheckBox>("box", "On", true);
  // Gives the focus to another control, so that no sign of focus on the box is measured along with
  // the mark.
  window.AddLayout<MLayoutTop>().Add<MButton>("focused", "Ok").SetFocus();
  Open(window);
  const MBitmap picture = Picture(box);
  MRect mark;
  for (int32_t y = 0; y < picture.GetHeight(); ++y) {
    // Only the part left of the client area is searched, as the text would widen the result.
    for (int32_t x = 0; x < box.clientRect.left; ++x) {
      // Each pixel that stands out from the corner's colour extends the rectangle, which ends up
      // as the bounds of the whole box.
      if (Contrast(picture.GetPixel(x, y), picture.GetPixel(0, 0)) > 2) mark = mark.Unite({x, y, x, y});
    }
  }
  EXPECT_EQ(mark.Width(), 14 * GetParam().zoom);
  EXPECT_EQ(mark.Height(), mark.Width());
}

TEST_P(LookTest, RowsAreZoomedOnce) {
  MWindow& window = MakeWindow();
  // At zoom 1.5 a row is 30 high, while zooming twice would make it 45. Zoom 1 can't tell the two
  // apart, so the other variants matter here.
  EXPECT_EQ(window.Add<MListBox>("list").GetItemHeight(), 20 * GetParam().zoom);
  EXPECT_EQ(window.Add<MTreeControl>("tree").GetItemHeight(), 20 * GetParam().zoom);
}

TEST_P(LookTest, NoIconCursorOrCharacterIsMissing) {
  // Counts the pixels with at least this alpha: 1 takes in everything drawn, 255 only what is
  // fully opaque.
  const auto countOpaque = [](const MBitmap& bitmap, int leastAlpha) {
    int count = 0;
    for (int32_t y = 0; y < bitmap.GetHeight(); ++y) {
      for (int32_t x = 0; x < bitmap.GetWidth(); ++x) count += bitmap.GetPixel(x, y).alpha >= leastAlpha;
    }
    return count;
  };
  // Goes through the enumerators by number, up to and including Phone, so one added after it is
  // not checked until the bound moves. The cursors below stop before Hollow.
  for (int i = 0; i <= int(MStdIcon::Phone); ++i) {
    const MBitmap& icon = *Style().GetIcon(MStdIcon(i));
    EXPECT_EQ(icon.GetWidth(), 16 * GetParam().zoom) << i;
    // An icon that failed to draw would still have the right size, so some nearly opaque pixels
    // are required as well.
    EXPECT_GT(countOpaque(icon, 200), 3) << i;
  }
  for (int i = 0; i <= int(MStdBitmap::Exclamation); ++i) {
    EXPECT_EQ(Style().GetBitmap(MStdBitmap(i))->GetWidth(), 32 * GetParam().zoom);
  }
  for (int i = 0; i < int(MStdCursor::Hollow); ++i) {
    const MCursor& cursor = *Style().GetCursor(MStdCursor(i));
    // Equal counts mean that no pixel is half transparent: scaling must leave a cursor with hard
    // edges.
    EXPECT_EQ(countOpaque(*cursor.image, 1), countOpaque(*cursor.image, 255)) << i;
    // The hot spot has to lie on the black of the shape, so it must be scaled together with the
    // image.
    EXPECT_EQ(cursor.image->GetPixel(cursor.hotX, cursor.hotY), MColor(0, 0, 0)) << i;
  }
  for (const MStdFont index : {MStdFont::Normal, MStdFont::Bold}) {
    MFont& font = *Style().GetFont(index);
    // A glyph without a mask has nothing to draw and counts as height 0.
    const auto heightOf = [&](char16_t character) {
      const MFontGlyph& glyph = font.GetGlyph(character);
      return glyph.mask ? glyph.mask->GetHeight() : 0;
    };
    EXPECT_EQ(heightOf(u'●'), heightOf(u'•'));
    // U+FFF0 is an unassigned code point and shows what a missing character looks like. Without
    // this line, the one above would also pass if both dots were missing.
    EXPECT_NE(heightOf(u'●'), heightOf(u'\uFFF0'));
    // The caron must add height, or the accent has been lost or cut off.
    EXPECT_GT(heightOf(u'Ž'), heightOf(u'Z'));
  }
}

}  // namespace
