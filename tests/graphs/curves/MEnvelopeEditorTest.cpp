/*
 * Works the envelope control with the mouse, its menus and its preset buttons, and compares the
 * points left in the model with the expected places. Spots are given as fractions of the plot and
 * the results are rounded to twentieths, so the window size hardly matters. Menus and dialogs are
 * modal: what is to happen in them has to be registered before the click that opens them, and it
 * runs while that click is still in progress.
 */
#include "graphics/MBitmap.h"
#include "graphs/curves/MEnvelopeEditor.h"
#include "graphs/curves/MEnvelopeEditorControl.h"
#include "graphs/curves/plotSpots.h"
#include "io/xml/MXMLItem.h"
#include "platform/windows/windows.h"
#include "support/windows/WindowTest.h"
#include "support/windows/choosing.h"
#include "support/windows/zooming.h"
#include "widgets/tabs/MSelector.h"

namespace {

using Point = MEnvelope::Point;

// Inherited ahead of WindowTest, so that the envelope and the lock outlive the control, which
// holds pointers to both. Reset(0, 1) leaves two points, (0, 0) and (1, 1), from which the tests
// count.
struct EnvelopeModel {
  EnvelopeModel() { envelope.Reset(0, 1); }
  MEnvelope envelope;
  MLock lock;
  int changes = 0;
};

class EnvelopeEditorTest : protected EnvelopeModel, public WindowTest {
 protected:
  EnvelopeEditorTest() {
    window.SetMinClientSize(520, 340);
    control.SetCaption("Shape");
    control.changeEvent.Connect(&window, [this] { ++changes; });
    Open(window);
  }
  Spot At(double x, double y) { return InPlot(editor, x, y); }
  // Does something in the menu that a right click opens there, and closes it.
  void InMenu(Spot spot, std::function<void(MControl&)> act) {
    WhenModal([this, act](MControl& menu) {
      act(menu);
      // The action may have closed the menu itself, and then there is no button left to click. The
      // menu object is read after the action, so an action that destroys it can't go through this
      // helper.
      if (menu.flags.windowOpen) Click(Find(menu, "okbutton"));
    });
    RightClick(spot);
  }

  MWindow& window = MakeWindow();
  MEnvelopeEditorControl& control = window.AddClient<MEnvelopeEditorControl>("Shape", &envelope, &lock);
  MGraphEditor& editor = control.GetGraphEditor();
};

TEST_F(EnvelopeEditorTest, AddsDragsAndRemovesPoints) {
  DoubleClick(At(0.5, 0.75));
  EXPECT_EQ(PlacesOf(envelope), (Places{{0, 0}, {0.5, 0.75}, {1, 1}}));
  EXPECT_GT(changes, 0);

  for (const Spot& held : {At(0.1, 0.15), At(0.5, 0.75)}) {  // a line with both its ends, and a point
    // Longer than the usual double click time of 500 ms, so that the press doesn't pair with an
    // earlier click and remove the point.
    PassTime(600);
    Press(held);
    ReleaseCapture();  // as when another program takes the mouse
    MoveMouse(At(0.7, 0.3));
    EXPECT_EQ(PlacesOf(envelope), (Places{{0, 0}, {0.5, 0.75}, {1, 1}}));
    Release();
  }

  PassTime(600);
  Press(At(0.5, 0.75));
  MoveMouse(At(0.3, 0.9));
  SavePicture(window, "envelope-drag");
  Release();
  EXPECT_EQ(PlacesOf(envelope), (Places{{0, 0}, {0.3, 0.9}, {1, 1}}));

  DoubleClick(At(0.3, 0.9));
  EXPECT_EQ(envelope.points.Count(), 2);
}

TEST_F(EnvelopeEditorTest, PointsAreEasierToHitInAZoomedStyle) {
  ZoomStyle(*this, 2);
  DoubleClick(At(0.5, 0.75));
  const MPoint point = At(0.5, 0.75).point;
  // Nine pixels off in both directions still takes hold of the point at twice the style size.
  Drag({editor, point.x - 9, point.y - 9}, At(0.3, 0.9));
  EXPECT_EQ(PlacesOf(envelope), (Places{{0, 0}, {0.3, 0.9}, {1, 1}}));
}

TEST_F(EnvelopeEditorTest, ShowsSelectedPointsAndDeletesThem) {
  DoubleClick(At(0.5, 0.75));
  // Starts well above the line, which is at 0.45 there, so the drag takes hold of nothing and
  // spans a frame. The point at (0.5, 0.75) lies inside it.
  Drag(At(0.3, 0.95), At(0.55, 0.65));
  EXPECT_EQ(PixelAt(At(0.5, 0.75)).green & 0xF0, 0xF0);
  EXPECT_LT(PixelAt(At(0.5, 0.75)).blue, 16);
  PressKey(VK_DELETE);
  EXPECT_EQ(envelope.points.Count(), 2);
}

TEST_F(EnvelopeEditorTest, PaintsAPartAsItPaintsTheWhole) {
  envelope.points[0]->c = 0.7;
  // The point was changed directly in the model, so the editor has to be told to paint.
  editor.Invalidate();
  Settle();
  const MBitmap whole = Picture(editor);
  editor.InvalidateRect({200, 0, 260, editor.GetHeight()});
  Settle();
  const MBitmap again = Picture(editor);
  int differing = 0;
  for (int32_t y = 0; y < whole.GetHeight(); ++y) {
    // Ten pixels more on either side than the part painted again, so that a seam at its edges
    // would be counted too.
    for (int32_t x = 190; x < 270; ++x)
      differing += std::abs(whole.GetPixel(x, y).blue - again.GetPixel(x, y).blue) > 2;
  }
  EXPECT_EQ(differing, 0);
}

TEST_F(EnvelopeEditorTest, SurvivesTheDeepestZoom) {
  for (int i = 0; i < 100; ++i) editor.ZoomInAt(At(0.3, 0.6).point);
  Settle();
  // A drag in the deepest zoom must neither move the ends nor add a point.
  Drag(At(0.2, 0.2), At(0.8, 0.8));
  EXPECT_EQ(PlacesOf(envelope), (Places{{0, 0}, {1, 1}}));
}

TEST_F(EnvelopeEditorTest, TheMenuIsForWhatLiesUnderTheMouse) {
  DoubleClick(At(0.2, 0.75));
  InMenu(At(0.2, 0.75), [&](MControl& menu) {
    EXPECT_EQ(menu.caption, "Point properties");
    EXPECT_THROW(Find(menu, "Insert"), std::exception);
    auto& types = Find<MSelector>(menu, "Value");
    Click({types, types.GetItemRect(9).left + 5, 10});
    Click(Find(menu, "Locked"));
    Click(Find(menu, "FasterSmoothness"));
  });
  EXPECT_EQ(envelope.points[1]->type, MEnvelopePointType::Saw);
  EXPECT_TRUE(envelope.points[1]->Has(Point::Locked));
  EXPECT_EQ(envelope.points[1]->smoothingType, MEnvelopeSmoothingType::Mode2);
  // The neighbour keeps its type: the choice went to the point under the mouse alone.
  EXPECT_EQ(envelope.points[0]->type, MEnvelopePointType::Mode2);

  InMenu(At(0.6, 0.1), [&](MControl& menu) {
    EXPECT_EQ(menu.caption, "Properties of all points");
    SavePicture(menu, "envelope-menu");
    Click(Find(menu, "Distribute"));
  });
  // Of three points the middle one moves from 0.2 to 0.5, halfway between the fixed ends.
  EXPECT_EQ(envelope.points[1]->x, 0.5);
}

TEST_F(EnvelopeEditorTest, TheMenuInsertsAndClears) {
  InMenu(At(0.7, 0.2), [&](MControl& menu) { Click(Find(menu, "Insert")); });
  EXPECT_EQ(PlacesOf(envelope), (Places{{0, 0}, {0.7, 0.2}, {1, 1}}));
  // The envelope already has three points, so the limit is reached and nothing more can be
  // inserted.
  control.GetGraph().maxPointCount = 3;
  InMenu(At(0.2, 0.9), [&](MControl& menu) {
    EXPECT_FALSE(Find(menu, "Insert").IsEnabled());
    Click(Find(menu, "Clear"));
  });
  EXPECT_EQ(PlacesOf(envelope), (Places{{0, 0}, {1, 1}}));
}

TEST_F(EnvelopeEditorTest, PointsSnapToTheChosenUnits) {
  InMenu(At(0.7, 0.2), [&](MControl& menu) {
    AnswerMenu(*this, {"4"});
    Click(Find(menu, "SnaptogridX/Menu"));
    Click({Find(menu, "SnaptogridX"), 8, 15});
  });
  EXPECT_EQ(envelope.overrideUnitsX, 4);
  DoubleClick(At(0.34, 0.9));
  ASSERT_EQ(envelope.points.Count(), 3);
  // The click was at 0.34. The narrow tolerance tells the snapped place from one that is merely a
  // pixel or two away.
  EXPECT_NEAR(envelope.points[1]->x, 1 / 3.0, 1e-9);
}

TEST_F(EnvelopeEditorTest, BuildsTheEnvelopeFromSteps) {
  const auto drawStep = [&](const char* answer) {
    InMenu(At(0.7, 0.2), [&](MControl& menu) {
      // Registered inside the menu's action, because the step window opens on top of the menu,
      // which is still waiting.
      WhenModal([&](MControl& steps) {
        Click(InPlot(Find<MGraphEditor>(steps, "graph"), 0.2, 0.75));
        SavePicture(steps, "envelope-steps");
        Click(Find(steps, answer));
      });
      Click(Find(menu, "StepSequencer"));
    });
  };
  drawStep("cancelbutton");
  EXPECT_EQ(envelope.points.Count(), 2);
  // Cancelling takes back the drawn step too, not just the envelope. The click at 0.2 falls into
  // the second step, index 1.
  EXPECT_EQ(control.GetGraph().GetSteps().values[1], 0);
  drawStep("okbutton");
  ASSERT_EQ(envelope.points.Count(), 8);
  EXPECT_NEAR(envelope.GetValueAt(0.2), 0.75, 0.01);
  // Already the next step, which was left at 0.
  EXPECT_EQ(envelope.GetValueAt(0.3), 0);
}

TEST_F(EnvelopeEditorTest, TheWindowMayGoWhileTheMenuIsOpen) {
  WhenModal([&](MControl& menu) {
    // Destroys the window below two nested modal windows, so both calls have to return without
    // touching it. Afterwards the fixture's references to the window and its controls must not be
    // used; the envelope belongs to the model and can still be read.
    WhenModal([&](MControl&) { Destroy(window); });
    Click(Find(menu, "StepSequencer"));
  });
  RightClick(At(0.7, 0.2));
  EXPECT_TRUE(OpenWindows().empty());
  EXPECT_EQ(envelope.points.Count(), 2);
}

TEST_F(EnvelopeEditorTest, WithoutAnEnvelopeItIsDisabled) {
  control.SetEnvelope(nullptr);
  DoubleClick(At(0.5, 0.75));
  EXPECT_EQ(envelope.points.Count(), 2);
  control.SetEnvelope(&envelope);
  DoubleClick(At(0.5, 0.75));
  EXPECT_EQ(envelope.points.Count(), 3);
}

TEST_F(EnvelopeEditorTest, OnlyPresetsOfTheSameRangesHaveAPicture) {
  MEnvelopeGraph& graph = control.GetGraph();
  MXMLItem same, longer, plain;
  graph.StorePreset(same);
  graph.StorePreset(longer);
  longer.SetAttribute("maxx", "10");
  EXPECT_TRUE(graph.GetPresetContent(same, window));
  EXPECT_FALSE(graph.GetPresetContent(longer, window));
  // Without attributes a preset counts as one of the default ranges. It fits until the envelope's
  // own range is moved below.
  EXPECT_TRUE(graph.GetPresetContent(plain, window));
  envelope.minX = 0.1234567;
  EXPECT_FALSE(graph.GetPresetContent(plain, window));
}

TEST_F(EnvelopeEditorTest, PresetsAreStoredAndLoadedFromTheCaption) {
  DoubleClick(At(0.3, 0.9));
  Click(FindCaptionButton(control, "presetbutton"));
  Click(Find(FindWindow("menvelopepresets"), "listbox/add"));
  Click(FindCaptionButton(control, "presetbutton"));
  MControl& presets = FindWindow("menvelopepresets");
  SavePicture(presets, "envelope-presets");
  presets.Close(MModalValue::Cancel);

  // A different curve, so that the preset has something to bring back. The count is cleared
  // because loading must report exactly one change.
  envelope.Reset(1, 0);
  changes = 0;
  Click(FindCaptionButton(control, "presetnext"));
  EXPECT_EQ(PlacesOf(envelope), (Places{{0, 0}, {0.3, 0.9}, {1, 1}}));
  EXPECT_EQ(changes, 1);
}

// They would be cut off, over what the user has drawn.
TEST_F(EnvelopeEditorTest, NoButtonLoadsAPresetOfOtherRanges) {
  auto& presets = control.GetGraph().presets;
  const Places fitting = {{0, 0.5}, {1, 0.5}}, drawn = {{0, 0}, {0.3, 0.9}, {1, 1}};
  // The presets take over the ranges the envelope has when they are added, so these two don't fit
  // once minY is 0 again.
  envelope.minY = -1;
  for (int i = 0; i < 2; ++i) presets.AddPreset("");
  envelope.minY = 0;
  DoubleClick(At(0.3, 0.9));
  for (const char* button : {"presetnext", "presetprevious"}) Click(FindCaptionButton(control, button));
  Click(FindCaptionButton(control, "presetbutton"), MModifierCtrl);
  EXPECT_EQ(PlacesOf(envelope), drawn);
  EXPECT_EQ(presets.LoadRandomPreset(), 0);

  const MEnvelope kept = envelope;
  envelope.Reset(0.5, 0.5);
  // Now one of three presets fits, and next, previous and random each have to pass over the other
  // two to reach it.
  presets.AddPreset("");
  for (const char* button : {"presetnext", "presetprevious", "presetbutton"}) {
    envelope = kept;
    Click(FindCaptionButton(control, button), MModifierCtrl);
    EXPECT_EQ(PlacesOf(envelope), fitting) << button;
  }
}

TEST_F(EnvelopeEditorTest, TheModalEditorKeepsOrTakesBackAndRemembersNoCurve) {
  const auto edit = [&](MEnvelope& edited, const char* answer) {
    MEnvelopeEditor modal("modal", "Edit", edited, &lock, MSameState(nullptr));
    WhenModal([&](MControl&) {
      // Both calls use the same window name. Two points at the second opening show that the curve
      // accepted in the first was not restored with the window.
      EXPECT_EQ(edited.points.Count(), 2);
      DoubleClick(InPlot(Find<MGraphEditor>(modal, "graph"), 0.5, 0.9));
      // The edit reaches the caller's envelope while the window is still open; cancelling has to
      // put the old points back.
      EXPECT_EQ(edited.points.Count(), 3);
      Click(Find(modal, answer));
    });
    return modal.ShowModal(&window);
  };
  MEnvelope other = envelope;
  EXPECT_EQ(edit(envelope, "okbutton"), MModalValue::Ok);
  EXPECT_EQ(envelope.points.Count(), 3);
  EXPECT_EQ(edit(other, "cancelbutton"), MModalValue::Cancel);
  EXPECT_EQ(other.points.Count(), 2);
}

}  // namespace
