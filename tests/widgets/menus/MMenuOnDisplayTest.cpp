// Menus live by the order in which windows gain and lose the keyboard: here a real display decides it.
#include <gtest/gtest.h>

#include <atomic>

#include "gui/system/MWindowSystem.h"
#include "gui/system/MWindows.h"
#include "gui/system/windowManagerThread.h"
#include "platform/windows/windowThread.h"
#include "support/UserFolder.h"
#include "support/VirtualDisplay.h"
#include "support/windows/choosing.h"
#include "widgets/InstallWidgets.h"
#include "widgets/buttons/MButton.h"
#include "widgets/menus/MMenu.h"

namespace {

// An editor in a host's window, with a button that opens a menu.
class MMenuOnDisplayTest : public testing::TestWithParam<bool> {
 protected:
  // Has to differ from every value a menu can answer, as ExpectEnd waits for the answer to become
  // something else.
  static constexpr int32_t kNoAnswer = -100;

  void SetUp() override {
    InstallWidgets();
    ASSERT_TRUE(StartWindowManager(nullptr));
    // Windows and menus are created, used and destroyed on the window thread; the test's own
    // thread only sends input and waits.
    RunOnWindowThread([&] {
      menu = std::make_unique<MMenu>();
      menu->AddEntry("Copy", MStdIcon::ClipboardCopy, 1);
      submenu = &menu->AddSubmenu("Filters");
      submenu->AddEntry("Peak", MMenuItem::kNoIcon, 2);
      submenu->AddEntry("Notch", MMenuItem::kNoIcon, 3);

      editor = std::make_unique<MWindow>(nullptr, "editor", "Editor");
      editor->flags.autoSaveState = false;
      button = &editor->AddClient<MButton>("open", "Open", [&] {
        // The menu remembers its current entry, and the key sequence in the test counts from the
        // first one.
        menu->SetSelected(0, false);
        // Blocks this handler in a loop of its own until the menu closes, so the answer is stored
        // only then.
        menu->ShowModal(button);
        answer = menu->GetResultValue();
      });
      button->SetMinClientSize(200, 40);
      editor->AttachToHostWindow(host);
      editor->OpenWindow();
    });
  }
  void TearDown() override {
    // A failed test can leave the window thread inside ShowModal, and the menu must not be deleted
    // under it. The editor is missing if SetUp stopped early.
    if (editor) LeaveModalLoops(*editor);
    RunOnWindowThread([&] {
      menu.reset();
      editor.reset();
    });
    StopWindowManager();
  }

  static HWND HandleOf(MControl& window) {
    HWND handle = 0;
    RunOnWindowThread([&] { handle = g_Windows->GetWindowSystem().GetNativeWindowHandle(window); });
    return handle;
  }
  bool IsUp(MControl& window) { return display.IsOnScreen(HandleOf(window)); }
  void PointAt(MMenu& target, const MString& text) {
    MPoint point;
    // Row positions are read on the window thread, but the pointer is moved from the test's
    // thread, relative to the target's own window.
    RunOnWindowThread([&] { point = RowSpot(target, text).point; });
    display.User(display.MoveTo(HandleOf(target), {point.x, point.y}));
  }
  void OpenMenu() {
    answer = kNoAnswer;
    POINT point;
    RunOnWindowThread([&] { point = {button->originX + 20, button->originY + 20}; });
    // Later than a double click.
    display.User("sleep 0.6 " + display.MoveTo(HandleOf(*editor), point) + "click 1");
    ASSERT_TRUE(Eventually([&] { return IsUp(*menu); }));
  }
  void ExpectEnd(int32_t value) {
    // The answer and the disappearance of the windows arrive separately, so all of them are
    // awaited together.
    EXPECT_TRUE(Eventually([&] { return answer != kNoAnswer && !IsUp(*menu) && !IsUp(*submenu); }));
    EXPECT_EQ(answer, value);
  }

  UserFolder userFolder;
  // Must be declared before the host window, which it creates, and before the widgets, so that it
  // is destroyed after them.
  VirtualDisplay display{GetParam()};
  const xcb_window_t host = display.CreateHostWindow({50, 50, 650, 550});
  std::unique_ptr<MWindow> editor;
  MButton* button = nullptr;
  std::unique_ptr<MMenu> menu;
  MMenu* submenu = nullptr;
  // Atomic because the window thread writes it while the test polls it.
  std::atomic<int32_t> answer = kNoAnswer;
};
INSTANTIATE_TEST_SUITE_P(, MMenuOnDisplayTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "Managed" : "Bare"; });

TEST_P(MMenuOnDisplayTest, ChoosesByMouseAndByKeysAndClosesOnAClickElsewhere) {
  OpenMenu();
  PointAt(*menu, "Filters");
  ASSERT_TRUE(Eventually([&] { return IsUp(*submenu); }));
  PointAt(*submenu, "Notch");
  display.User("click 1");
  ExpectEnd(3);

  OpenMenu();
  // Down reaches "Filters", Right, Left and Right open, close and reopen its submenu, Home goes to
  // "Peak" and Return chooses it.
  display.User("key Down Right Left Right Home Return");
  ExpectEnd(2);

  OpenMenu();
  PointAt(*menu, "Filters");
  ASSERT_TRUE(Eventually([&] { return IsUp(*submenu); }));
  display.User(display.MoveTo(host, {590, 490}) + "mousedown 1 sleep 0.2 mouseup 1");
  ExpectEnd(MMenu::kNothingChosen);
}

}  // namespace
