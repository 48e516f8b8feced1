/*
 * Drives the editor with the mouse and reads the result from the equalizer's response instead of
 * from the screen. The fixture prepares the equalizer before the window opens, and it turns band
 * coordinates into pixels through the graph.
 */
#include "dsp/editor/equalizer/MEqEditor.h"
#include "support/windows/WindowTest.h"

namespace {

class SixBandEditor : public WindowTest {
 protected:
  SixBandEditor() {
    equalizer.Prepare(48000, 1);
    editor.SetMinClientSize(600, 300);
    Open(*window);
  }

  Spot At(double x, double gain) {
    const MPoint pixel = editor.graphs.bands.ToPixel({.x = x, .y = gain});
    return {editor, pixel.x, pixel.y};
  }
  double GetResponseDb(double frequency) const {
    EqShapeGraphModel shape;
    equalizer.TakeShape(shape, 0);
    return shape.GetResponseDb(frequency);
  }

  MEqualizerProcessor equalizer;
  // Refers into the equalizer, so edits made by the editor show here at once.
  MStaticBandPoint& band = equalizer.bands[3];
  std::unique_ptr<MWindow> window = std::make_unique<MWindow>(nullptr, "window", "Window");
  MEqEditor& editor = window->AddClient<MEqEditor>("EqEditor", equalizer, MValueControlKind::Tracker);
};

TEST_F(SixBandEditor, EditsTheFiltersInTheGraphAndInABandsWindow) {
  Drag(At(band.x, 0), At(3, -12));
  EXPECT_NEAR(GetResponseDb(1000), -12, 0.2);

  RightClick(At(band.x, band.y), MModifierCtrl);
  MControl& settings = FindWindow("EqBandSettings");
  EXPECT_FALSE(ShowsText(settings, "Dynamics"));
  Click(Find(settings, "LowPass6"));
  EXPECT_NEAR(GetResponseDb(1000), -3, 0.1);
  EXPECT_FALSE(Find(settings, "Q").IsEnabled());
  // A second step of 6 dB per octave doubles the loss at the cut-off from 3 to 6 dB.
  Find<MControlValue>(settings, "Order").StepIndex(1);
  Settle();
  EXPECT_NEAR(GetResponseDb(1000), -6, 0.2);
}

TEST_F(SixBandEditor, LeavesNothingBehindWhenItGoesDuringADrag) {
  equalizer.autoListenEnabled = true;
  Press(At(band.x, 0));
  EXPECT_LT(GetResponseDb(50), -10);
  // The equalizer outlives the window, so the held band must be let go and the pointer to the
  // editor cleared.
  window.reset();
  EXPECT_NEAR(GetResponseDb(50), 0, 1e-6);
  EXPECT_EQ(equalizer.editor, nullptr);
}

}  // namespace
