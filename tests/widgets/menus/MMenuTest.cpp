/*
 * Tests pop-up menus, window menus and the menu bar with simulated input. Show returns at once and
 * needs Settle before the menu can be used, whereas ShowModal blocks, so its input is arranged
 * beforehand with WhenModal or AnswerMenu. Submenus are windows of their own, which is why many
 * checks compare the open windows. A choice at any depth is answered by the outermost menu,
 * through its result value and its chosen item.
 */
#include "graphics/MBitmap.h"
#include "widgets/buttons/MButton.h"
#include "widgets/lists/ItemsTest.h"
#include "widgets/menus/MMenu.h"
#include "widgets/menus/MMenuBar.h"
#include "widgets/menus/MWindowMenu.h"

namespace {

using testing::ElementsAre;

constexpr auto kNoIcon = MMenuItem::kNoIcon;

class MMenuTest : public ItemsTest {
 protected:
  MMenuTest() {
    window.SetMinClientSize(300, 200);
    Open(window);
    // Puts the pointer in the middle of the window, where the menu is expected to open.
    MoveMouse(window);
    menu.AddEntry("Copy", MStdIcon::ClipboardCopy, 1);
    menu.AddEntry("Paste", MStdIcon::ClipboardPaste, 2).enabled = false;
    menu.AddSeparator();
    filters = &menu.AddSubmenu("Filters", MStdIcon::Process);
    menu.AddEntry("Reset", "Goes back to the <i>default</i> settings.", MStdIcon::Default, 3);
    filters->AddEntry("Peak", kNoIcon, 10);
    slopes = &filters->AddSubmenu("Low-pass");
    slopes->AddEntry("6 dB", MStdIcon::CheckBoxOn, 20);
    slopes->AddEntry("12 dB", MStdIcon::CheckBoxOff, 21);
  }

  // Takes off the main window, so it is right only while that one is open and no other ordinary
  // window is.
  size_t CountMenus() const { return OpenWindows().size() - 1; }
  void PressKeys(std::initializer_list<int32_t> keys) {
    for (const int32_t key : keys) PressKey(key);
  }
  void OpenAllLevels() {
    // Resting the pointer on an entry is enough to open its submenu.
    MoveMouse(RowSpot(menu, "Filters"));
    MoveMouse(RowSpot(*filters, "Low-pass"));
    ASSERT_EQ(CountMenus(), 3u);
  }

  MWindow& window = MakeWindow();
  MMenu& menu = Make<MMenu>();
  // Owned by the menu they were added to, so both are invalid once the outer menu is destroyed.
  MMenu* filters;
  MMenu* slopes;
};

TEST_F(MMenuTest, OpensAtThePointerAndAnswersAChoiceFromAnyDepth) {
  const MPoint corner = window.GetScreenPosition();
  const int& notified = Count(slopes->GetItem(1)->notifyEvent);
  WhenModal([&](MControl&) {
    // The menu's corner is at the pointer. The submenu starts at the menu's right edge, level with
    // row 3, which is "Filters".
    EXPECT_EQ(menu.GetPosition(), (MPoint{corner.x + window.sizeX / 2, corner.y + window.sizeY / 2}));
    OpenAllLevels();
    EXPECT_EQ(filters->GetPosition(), (MPoint{menu.posX + menu.sizeX, menu.posY + menu.GetItemRect(3).top}));
    SavePicture(menu, "menu");
    SavePicture(*filters, "submenu");
    Click(RowSpot(*slopes, "12 dB"));
  });
  EXPECT_EQ(menu.ShowModal(&window), MModalValue::Ok);
  Settle();
  EXPECT_EQ(menu.GetResultValue(), 21);
  EXPECT_EQ(menu.GetChosenItem(), slopes->GetItem(1));
  EXPECT_EQ(notified, 1);
  EXPECT_EQ(CountMenus(), 0u);

  // Each showing starts afresh.
  WhenModal([&](MControl&) { PressKey(VK_ESCAPE); });
  // The earlier choice of 21 must not be left over when the next showing is cancelled.
  EXPECT_EQ(menu.ShowModal(&window), MModalValue::Cancel);
  EXPECT_EQ(menu.GetChosenItem(), nullptr);
  AnswerMenu(*this, {"Filters", "Low-pass", "6 dB"});
  menu.ShowModal(&window);
  EXPECT_EQ(menu.GetResultValue(), 20);
}

TEST_F(MMenuTest, OnlyEnabledEntriesWithoutASubmenuCloseIt) {
  const int& closed = Count(menu.closeEvent);
  menu.Show(&window);
  Settle();
  // Neither these two clicks nor the right click closes the menu, but the right click leaves
  // "Copy" as the current entry.
  Click(RowSpot(menu, "Paste"));
  Click(RowSpot(menu, ""));
  RightClick(RowSpot(menu, "Copy"));
  EXPECT_EQ(menu.GetCurrentIndex(), 0);
  Click(RowSpot(menu, "Filters"));
  EXPECT_EQ(CountMenus(), 2u);
  // Moving on to another entry closes the submenu, and only that.
  MoveMouse(RowSpot(menu, "Reset"));
  EXPECT_EQ(CountMenus(), 1u);
  EXPECT_EQ(closed, 0);
  ChooseFromMenu(*this, {"Reset"});
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(menu.GetResultValue(), 3);
}

TEST_F(MMenuTest, TheKeysWalkIntoAndOutOfSubmenus) {
  menu.Show(&window);
  Settle();
  // Left has nothing to leave on the outermost level, so the menu stays open.
  PressKeys({VK_DOWN, VK_RETURN, VK_DOWN, VK_SPACE, VK_LEFT});  // disabled, and a separator
  EXPECT_EQ(CountMenus(), 1u);
  PressKeys({VK_DOWN, VK_RIGHT, VK_DOWN, VK_RIGHT});
  EXPECT_EQ(CountMenus(), 3u);
  PressKeys({VK_LEFT, VK_LEFT});
  EXPECT_EQ(CountMenus(), 1u);
  // Two times Right suffices to get back to the slopes, because "Filters" still has "Low-pass" as
  // its current entry. Down then reaches "12 dB".
  PressKeys({VK_RIGHT, VK_RIGHT, VK_DOWN, VK_RETURN});
  EXPECT_EQ(CountMenus(), 0u);
  EXPECT_EQ(menu.GetResultValue(), 21);
}

TEST_F(MMenuTest, ChoosingWithEnterDoesNotClickTheButtonBehind) {
  MWindow& dialog = MakeWindow("dialog");
  int clicks = 0;
  auto& button = dialog.AddClient<MButton>("more", "More", [&] {
    ++clicks;
    menu.Show(&dialog);
  });
  Open(dialog);
  Click(button);
  // Enter closes the menu and the keyboard goes back to the button, which must not take the rest
  // of the same press as a click. The next Enter is a new press and does click.
  PressKey(VK_RETURN);
  EXPECT_EQ(menu.GetResultValue(), 1);
  EXPECT_EQ(clicks, 1);
  PressKey(VK_RETURN);
  EXPECT_EQ(clicks, 2);
}

TEST_F(MMenuTest, TheWholeChainGoesWhateverEndsIt) {
  const std::function<void()> endings[] = {
      [&] {
        // Right moves into the innermost menu first, so Escape has to close the chain from there.
        PressKeys({VK_RIGHT, VK_ESCAPE});
      },
      [&] { LeaveProgram(); },
      [&] {
        // The menus open from the middle of the window, so this point lies outside them.
        Click({window, 20, 60});
      },
      [&] { window.Close(MModalValue::Cancel); },
  };
  for (const auto& end : endings) {
    SCOPED_TRACE(&end - endings);
    Open(window);
    MoveMouse(window);
    // Menus keep their current entry between showings, and every ending should start from the same
    // state.
    menu.SetSelected(0, false);
    filters->SetSelected(0, false);
    menu.Show(&window);
    Settle();
    OpenAllLevels();
    end();
    Settle();
    EXPECT_FALSE(menu.IsWindowVisible() || filters->IsWindowVisible() || slopes->IsWindowVisible());
    EXPECT_EQ(menu.GetResultValue(), MMenu::kNothingChosen);
  }
}

TEST_F(MMenuTest, MayBeDeletedWhileItsSubmenusAreOpen) {
  menu.Show(&window);
  Settle();
  OpenAllLevels();
  // Deletes the outermost menu while two more depend on it; they have to disappear with it.
  Destroy(menu);
  EXPECT_EQ(CountMenus(), 0u);
}

TEST_F(MMenuTest, AnEntryWithTheValueOfNothingIsChosenButAnswersCancel) {
  const MMenuItem& close = menu.AddEntry("Close", kNoIcon, MMenu::kNothingChosen);
  AnswerMenu(*this, {"Close"});
  // The result value alone can't tell this choice from a cancelled menu. Only the chosen item
  // shows the difference.
  EXPECT_EQ(menu.ShowModal(&window), MModalValue::Cancel);
  EXPECT_EQ(menu.GetChosenItem(), &close);
}

TEST_F(MMenuTest, ALongMenuGetsColumnsAndStaysOnTheScreen) {
  auto& notes = Make<MMenuT<MTextMenuItem>>();
  for (int i = 0; i < 128; ++i) notes.AddItem(std::make_unique<MTextMenuItem>("<b>" + MString::FromInt64(i)));
  // The last entry is current, yet the view must start at the first, since everything fits.
  notes.SetSelected(127, false);
  notes.Show(&window);
  Settle();
  const MRect screen = notes.GetScreenWorkArea();
  const int32_t rowsThatFit = screen.Height() / notes.GetItemHeight();
  // Rounded up: if 50 rows fitted, 128 entries would need (128 + 49) / 50 = 3 columns.
  EXPECT_EQ(notes.GetColumnCount(), (128 + rowsThatFit - 1) / rowsThatFit);
  // A rectangle that equals its intersection with the screen lies wholly on it.
  EXPECT_EQ(notes.GetRect().Intersect(screen), notes.GetRect());
  EXPECT_EQ(notes.GetFirstVisible(), 0);
  EXPECT_GE(notes.GetFullyVisibleCount(), 128);
  SavePicture(notes, "menu-columns");
  ChooseFromMenu(*this, {"<b>100"});
  EXPECT_EQ(notes.GetChosenItem()->text, "<b>100");
}

TEST_F(MMenuTest, AMenuTooLargeForColumnsScrolls) {
  auto& huge = Make<MMenuT<MTextMenuItem>>();
  // The texts are long so that enough columns for 1000 entries can't fit side by side.
  const auto textOf = [](int i) { return "An entry with a rather long text, number " + MString::FromInt64(i); };
  for (int i = 0; i < 1000; ++i) huge.AddItem(std::make_unique<MTextMenuItem>(textOf(i)));
  huge.Show(&window);
  Settle();
  EXPECT_EQ(huge.GetRect().Intersect(huge.GetScreenWorkArea()), huge.GetRect());
  Wheel(huge, -2);
  EXPECT_GT(huge.GetFirstVisible(), 0);
  const int32_t afterWheel = huge.GetFirstVisible();
  // Below the thumb, which is still near the top, so this scrolls on. A click on the bar must not
  // close the menu.
  Click(Spot::Across(Find(huge, "VScrollBar"), 0.5, 0.6));
  EXPECT_GT(huge.GetFirstVisible(), afterWheel);
  PressKey(VK_END);
  EXPECT_GE(huge.GetFirstVisible() + huge.GetFullyVisibleCount(), 1000);
  SavePicture(huge, "menu-scrolled");
  PressKey(VK_RETURN);
  ASSERT_TRUE(huge.GetChosenItem());
  EXPECT_EQ(huge.GetChosenItem()->text, textOf(999));
}

TEST_F(MMenuTest, AShortMenuIsTwoRowsHighEveryTime) {
  // Declared before the menus, as one of them is given its address.
  MBitmap picture(12, 40);
  MMenu tiny, tall;
  tiny.AddEntry("A", 0);
  tall.EmplaceItem("Drive", &picture, 0);
  // Each is shown twice because a height worked out from the previous showing could differ the
  // second time. The picture makes the rows of the second menu taller, and the rule of two rows
  // still holds.
  for (MMenu* one : {&tiny, &tiny, &tall, &tall}) {
    one->Show(&window);
    Settle();
    EXPECT_EQ(one->innerRect.Height(), 2 * one->GetItemHeight());
    PressKey(VK_ESCAPE);
  }
}

TEST_F(MMenuTest, AWindowMenuClosesWhenItIsLeft) {
  auto& popUp = Make<MWindowMenu>("values");
  popUp.SetMinClientSize(50, 50);
  WhenModal([&](MControl&) { LeaveProgram(); });
  EXPECT_EQ(popUp.ShowModal(&window), MModalValue::Cancel);
}

class MMenuBarTest : public ItemsTest {
 protected:
  MMenuBarTest() {
    MXMLItem description = ParseXml(R"(<menubar>
        <item text="File"><item text="Load" icon="load" id="1"/><item text="Recent"><item text="Mix" id="2"/></item></item>
        <item text="Edit"><item text="Undo" id="3"/></item>
        <item text="About"/></menubar>)");
    bar.LoadFromXML(description);
    bar.menuEvent.Connect(&listener, [this](MOnMenuParams* params) {
      // Without a menu the entry of the bar itself was clicked, and the item is no MMenuItem, so
      // the cast is made only when there is one.
      chosen.push_back(params->menu ? static_cast<MMenuItem*>(params->item)->value : -1);
    });
    window.SetMinClientSize(300, 100);
    Open(window);
  }

  Spot Entry(int32_t index) { return {bar, bar.GetItemRect(index).left + 10, bar.sizeY / 2}; }
  // For the first two entries only; "About" has no menu to refer to.
  MMenu& MenuOf(int32_t index) { return *bar.GetItems()[index]->GetMenu(); }

  MWindow& window = MakeWindow();
  MMenuBar& bar = window.AddLayout<MLayoutTop>().Add<MMenuBar>("bar");
  std::vector<int32_t> chosen;
};

TEST_F(MMenuBarTest, TheMouseOpensSwitchesAndChooses) {
  // Pointing opens nothing as long as no menu is open. Once one is, pointing at another entry
  // switches to it.
  MoveMouse(Entry(1));
  EXPECT_EQ(OpenWindows().size(), 1u);
  Click(Entry(1));
  EXPECT_THAT(OpenWindows(), ElementsAre(&window, &MenuOf(1)));
  const MPoint corner = bar.GetScreenPosition();
  EXPECT_EQ(MenuOf(1).GetPosition(), (MPoint{corner.x + bar.GetItemRect(1).left, corner.y + bar.sizeY}));
  MoveMouse(Entry(0));
  EXPECT_THAT(OpenWindows(), ElementsAre(&window, &MenuOf(0)));
  SavePicture(window, "menubar");
  ChooseFromMenu(*this, {"Recent", "Mix"});
  EXPECT_EQ(OpenWindows().size(), 1u);
  EXPECT_EQ(bar.GetCurrent(), -1);

  Click(Entry(0));
  // The second click closes the menu again, but the entry stays current, unlike after a choice.
  Click(Entry(0));
  EXPECT_EQ(OpenWindows().size(), 1u);
  EXPECT_EQ(bar.GetCurrent(), 0);

  const int& notified = Count(bar.GetItems()[2]->notifyEvent);
  Click(Entry(2));
  EXPECT_EQ(notified, 1);
  EXPECT_THAT(chosen, ElementsAre(2, -1));
}

TEST_F(MMenuBarTest, TheKeysDoTheSame) {
  PressKey(VK_RETURN);
  PressKey(VK_LEFT);
  EXPECT_THAT(OpenWindows(), ElementsAre(&window, &MenuOf(0)));
  PressKey(VK_RIGHT);
  EXPECT_THAT(OpenWindows(), ElementsAre(&window, &MenuOf(1)));
  PressKey(VK_ESCAPE);
  EXPECT_THAT(OpenWindows(), ElementsAre(&window));
  // Escape closes the menu and keeps its entry current, so the next Enter opens "Edit" again and
  // the one after chooses "Undo".
  EXPECT_EQ(bar.GetCurrent(), 1);
  PressKey(VK_RETURN);
  PressKey(VK_RETURN);
  EXPECT_THAT(chosen, ElementsAre(3));
}

TEST_F(MMenuBarTest, AnOpenMenuGoesWithTheBarsWindow) {
  Click(Entry(0));
  window.Close(MModalValue::Cancel);
  Settle();
  EXPECT_TRUE(OpenWindows().empty());
}

TEST_F(MMenuBarTest, AnEntryAndABorrowedMenuMayGoInEitherOrder) {
  auto first = std::make_unique<MMenu>();
  const MMenuBar::Item& entry = bar.AddItem(std::make_unique<MMenuBar::Item>("Tools", first.get()));
  // The entry only borrows the menu, so it must notice the deletion and answer null.
  first.reset();
  EXPECT_EQ(entry.GetMenu(), nullptr);

  MMenu second;
  bar.AddItem(std::make_unique<MMenuBar::Item>("View", &second));
  // The other order: the window takes the bar and the entry with it while the borrowed menu still
  // lives.
  Destroy(window);
}

}  // namespace
