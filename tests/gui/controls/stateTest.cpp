/*
 * Tests what a window remembers between openings, and the export of a control's picture. A window
 * named "eq" saves its state to eq.winstate in the data folder when it is hidden, closed or
 * destroyed after it was shown, and reads the file when it opens. A test therefore writes the file
 * before it opens the window, and reads it once the window is gone. Helpers build the window, with
 * a panel that can collapse, and access the file as plain text.
 */
#include <filesystem>
#include <fstream>

#include "core/text/paths.h"
#include "graphics/MBitmap.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/system/MWindows.h"
#include "support/TemporaryFolder.h"

namespace {

class WindowState : public ControlTest {
 protected:
  WindowState() { GetBackend().monitors = {{0, 0, 1920, 1040}}; }

  // The window "eq" with the collapsable panel "bands".
  MWindow& MakeEq() {
    MWindow& eq = MakeWindow("eq");
    MLayout& rows = eq.AddLayout<MLayoutVertical>();
    MPanel& bands = rows.Add<MPanel>("bands", MPanel::Framed);
    bands.SetCaption("Bands");
    bands.flags.collapsable = true;
    bands.AddClient<Box>("band");
    rows.Add<Box>("graph");
    return eq;
  }
  MWindow& OpenEq() {
    MWindow& eq = MakeEq();
    Open(eq);
    return eq;
  }

  std::string File() const { return PathToNative(CombinePath(GetDataFolder(), "eq.winstate")); }
  // Replaces whatever the file held before.
  void Write(const std::string& text) const { std::ofstream(File()) << text; }
  std::string Read() const {
    std::ifstream file(File());
    return {std::istreambuf_iterator<char>(file), {}};
  }
};

TEST_F(WindowState, TheFile) {
  MWindow& eq = OpenEq();
  eq.SetWindowRect({120, 80, 759, 499});
  eq.HideWindow();
  // The size counts both edges: 759 - 120 + 1 = 640 and 499 - 80 + 1 = 420.
  EXPECT_EQ(Read(),
            "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<ControlState windowposx=\"120\" windowposy=\"80\" "
            "windowsizex=\"640\" windowsizey=\"420\" windowzoomx=\"100\" windowzoomy=\"100\"><bands "
            "collapsed=\"0\"/>\n</ControlState>\n");
}

TEST_F(WindowState, ThePlaceIsWhereTheWindowManagerLeftIt) {
  MWindow& eq = OpenEq();
  // Moves the native window behind the control's back, so the saved place has to come from the
  // window system.
  GetBackend().Move(g_Windows->GetWindowSystem().GetNativeWindowHandle(eq), {33, 44});
  eq.HideWindow();
  EXPECT_NE(Read().find("windowposx=\"33\" windowposy=\"44\""), std::string::npos) << Read();
}

TEST_F(WindowState, AWindowComesBackAsItWasLeftUnlessItWantsItsPlaceAlone) {
  const auto openWithSwitch = [&](bool& isOn, bool onlyPlacement) -> MWindow& {
    MWindow& eq = MakeEq();
    // The switch works on the caller's variable, which therefore has to live until the window is
    // destroyed.
    eq.AddCaptionButton("Solo", "Solo", MCaptionButton::Switch, &isOn);
    // This has to come before Open, which restores the state.
    if (onlyPlacement) eq.SaveOnlyPlacement();
    Open(eq);
    return eq;
  };
  bool left = false;
  MWindow& first = openWithSwitch(left, false);
  first.SetWindowRect({120, 80, 759, 499});
  Click(FindCaptionButton(first, "Solo"));
  Click(Find(first, "bands/Collapse"));
  Destroy(first);

  for (const bool onlyPlacement : {false, true}) {
    bool isOn = false;
    MWindow& again = openWithSwitch(isOn, onlyPlacement);
    EXPECT_EQ(ScreenRect(again), (MRect{120, 80, 759, 499}));
    // The first round brings back the collapsed panel and the switch. The second reads the same
    // kind of file but takes only the rectangle from it.
    EXPECT_EQ(Find(again, "bands").flags.collapsed, !onlyPlacement);
    EXPECT_EQ(isOn, !onlyPlacement);
    Destroy(again);
  }
}

TEST_F(WindowState, AStoredPlaceIsBroughtOntoTheScreenOrIgnored) {
  MWindow& fresh = OpenEq();
  const MRect centred = ScreenRect(fresh);
  Destroy(fresh);
  const auto stored = [](int64_t x, int64_t y, int64_t width, int64_t height) {
    return "<s windowposx=\"" + std::to_string(x) + "\" windowposy=\"" + std::to_string(y) + "\" windowsizex=\"" +
           std::to_string(width) + "\" windowsizey=\"" + std::to_string(height) + "\"/>";
  };
  // A place partly off the screen is moved in: 1920 - 640 = 1280 and 1040 - 420 = 620. Too large a
  // size is cut to the screen, too small a one raised to the minimum. A place wholly outside
  // (-2000 + 640 is still negative), a negative size, numbers whose sum would overflow 32 bits, a
  // missing position or unreadable text all lead to the centred default.
  const std::pair<std::string, MRect> cases[] = {
      {stored(1500, 900, 640, 420), {1280, 620, 1919, 1039}},
      {stored(-100, 50, 640, 420), {0, 50, 639, 469}},
      {stored(0, 0, 3000, 500), {0, 0, 1919, 499}},
      {stored(10, 10, 1, 1), centred.MovedBy({10 - centred.left, 10 - centred.top})},
      {"<s maximized=\"1\"/>", {0, 0, 1919, 1039}},
      {stored(-2000, 50, 640, 420), centred},
      {stored(10, 10, -5, 420), centred},
      {stored(INT32_MAX, INT32_MIN, INT32_MAX, INT32_MAX), centred},
      {"<s windowsizex=\"640\" windowsizey=\"420\"/>", centred},
      {"<<<\x01 no XML", centred},
      {"", centred},
  };
  for (const auto& [text, expected] : cases) {
    Write(text);
    MWindow& eq = OpenEq();
    EXPECT_EQ(ScreenRect(eq), expected) << text;
    Destroy(eq);
  }
}

TEST_F(WindowState, AWindowThatCameBackMaximizedRestoresToAUsablePlace) {
  Write("<s maximized=\"1\"/>");
  MWindow& eq = OpenEq();
  Click(Find(eq, "Maximize"));
  // The file gave no size to restore to, so the window falls back to its minimal size, and the
  // native window has to agree with it.
  EXPECT_EQ(eq.GetSize(), (MSize{eq.minimalSizeX, eq.minimalSizeY}));
  const RECT native = GetBackend().FindWindow(GetBackend().GetShownWindows().back())->rect;
  EXPECT_EQ((MSize{native.right - native.left, native.bottom - native.top}), eq.GetSize());
}

TEST_F(WindowState, NothingIsSavedByAWindowThatWasNeverShownOrWasDeclined) {
  // Neither window was opened, so neither closing nor destroying one may write the file.
  MakeEq().CloseTree();
  Destroy(MakeEq());
  MWindow& eq = MakeEq();
  eq.flags.saveStateOnResultOnly = true;
  Open(eq);
  // With saveStateOnResultOnly set, a cancelled window writes nothing; the Ok below does.
  eq.Close(MModalValue::Cancel);
  EXPECT_FALSE(std::filesystem::exists(File()));
  Open(eq);
  eq.Close(MModalValue::Ok);
  EXPECT_TRUE(std::filesystem::exists(File()));
}

TEST_F(WindowState, AFileThatCannotBeWrittenKeepsNoWindowOpen) {
  // A folder with the name of the file makes the writing fail. Saving reports that, but closing
  // goes on regardless.
  std::filesystem::create_directory(File());
  MWindow& eq = OpenEq();
  EXPECT_FALSE(eq.SaveWindowState());
  PressKey(VK_ESCAPE);
  EXPECT_FALSE(IsOpen("eq"));
}

TEST_F(WindowState, APictureOfAControlIsNamedAfterItAndOverwritesNone) {
  const TemporaryFolder folder;
  Open(window);
  const MBitmap whole = Picture(window);
  EXPECT_EQ(b.ExportImage(MBitmap(), folder.Path()), "");
  // The name is built from the control and its parents. If it is taken, a number is added,
  // starting with 0.
  EXPECT_EQ(b.ExportImage(whole, folder.Path()), "main_panel_b.png");
  EXPECT_EQ(b.ExportImage(whole, folder.Path()), "main_panel_b0.png");
  MBitmap saved;
  saved.LoadPNGFile(folder.Path("main_panel_b.png"));
  // The picture passed in shows the whole window; what is saved is the part that b covers.
  EXPECT_EQ((MSize{saved.GetWidth(), saved.GetHeight()}), b.GetSize());
  EXPECT_EQ(saved.GetPixel(5, 5), PixelAt({b, 5, 5}));
}

}  // namespace
