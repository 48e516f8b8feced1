// What is open while the user chooses another style looks as if it had been opened with that one.
#include "graphics/MBitmap.h"
#include "product/editor/EqualizerTest.h"
#include "widgets/lists/MListBox.h"

namespace {

class StyleChange : public EqualizerTest {
 protected:
  void ChooseStyle(const char* style) {
    // The handler is set before the menu is used, as the window that it answers opens from there.
    WhenModal([=, this](MControl& window) {
      Click(RowSpot(Find<MStringListBox>(window, "styles"), style));
      Click(Find(window, "ok"));
    });
    Click(FindCaptionButton(Editor(), "settings"));
    ChooseFromMenu(*this, {"Style"});
  }
  // Without the mouse, which would light up what is under it.
  MBitmap Look(MControl& control) {
    MoveMouse({Editor(), 5, 5});
    return Picture(control);
  }
  static bool AreEqual(const MBitmap& a, const MBitmap& b) {
    // The sizes are compared first, or the comparison could read past the end of the smaller
    // picture. It also takes the rows to follow one another in memory without gaps.
    return a.GetWidth() == b.GetWidth() && a.GetHeight() == b.GetHeight() &&
           std::equal(a.GetRow(0), a.GetRow(0) + a.GetWidth() * a.GetHeight(), b.GetRow(0));
  }
};

TEST_F(StyleChange, RecoloursTheFiltersInABandsWindow) {
  ChooseStyle("Default (light)");
  MControl& window = OpenBandWindow(4);
  // The window stays open during this change. Its picture must match that of a window opened
  // afresh under the same style.
  ChooseStyle("Default");
  const MBitmap followed = Look(window);
  SavePicture(window, "style-band");
  window.CloseWindow();
  EXPECT_TRUE(AreEqual(followed, Look(OpenBandWindow(4))));
}

TEST_F(StyleChange, RecoloursTheShapesOfAModulator) {
  const auto lookAtMenu = [this] {
    RightClick(Find(FindWindow("ModulatorEditor1"), "Viewer"));
    const MBitmap look = Look(FindWindow("SignalTypeMenu"));
    SavePicture(FindWindow("SignalTypeMenu"), "style-shapes");
    PressKey(VK_ESCAPE);
    return look;
  };
  ChooseStyle("Default (light)");
  Click(Find(Editor(), "lfo0"));
  // The menu is shown once under the light style, so that any colours kept from then would spoil
  // the next picture.
  lookAtMenu();
  ChooseStyle("Default");
  const MBitmap followed = lookAtMenu();
  Click(Find(Editor(), "lfo0"));
  EXPECT_TRUE(AreEqual(followed, lookAtMenu()));
}

TEST_F(StyleChange, KeepsTheHeightOfAModulatorsWave) {
  Click(Find(Editor(), "lfo0"));
  // The reference is held across the change, so it is this very control that must keep its height.
  const MControl& wave = Find(FindWindow("ModulatorEditor1"), "Viewer");
  const int32_t height = wave.GetHeight();
  ChooseStyle("Default (light)");
  EXPECT_EQ(wave.GetHeight(), height);
}

TEST_F(StyleChange, KeepsTheEditorsSizeWhicheverPanelIsUnfolded) {
  // Measured once before any panel is touched, so neither a collapse button nor a style may change
  // the size at any step. Each button is pressed twice.
  const MSize size = Editor().GetSize();
  for (const char* panel : {"AutoEqualizer", "Bands", "AutoEqualizer", "Bands"}) {
    Find(Editor(), panel).OnCollapseButton();
    for (const char* style : {"Default (light)", "Default"}) {
      ChooseStyle(style);
      EXPECT_EQ(Editor().GetSize(), size) << panel;
    }
  }
}

}  // namespace
