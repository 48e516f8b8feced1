/*
 * Drives a list box with simulated mouse, wheel and key input and checks its current item,
 * selection, scrolling, ticks and item order. The fixture owns one list whose items are named by
 * their number, so an expected state is a short string: "2345" means that items 2 to 5 are
 * selected. A test sets the list's options, fills and opens it through Show, acts, and compares.
 * Listeners made with Count must be connected before the action they count, and items that borrow
 * data must go before that data does.
 */
#include "graphics/MBitmap.h"
#include "widgets/lists/ItemsTest.h"
#include "widgets/lists/MListBox.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

using testing::ElementsAre;

class MListBoxTest : public ItemsTest {
 protected:
  MListBoxTest() {
    list.unscaledItemHeight = true;
    list.SetItemHeight(16);
  }

  // The items read "0", "1" and so on.
  void Show(int count, MSize room = {300, 160}) {
    for (int i = 0; i < count; ++i) list.EmplaceItem(MString::FromInt64(i));
    OpenWithRoom(list, room);
  }
  template <class Condition>
  std::string TextsWhere(Condition holds) {
    // Joins the matching texts in list order without a separator, which stays unambiguous as long
    // as each text is one character long.
    std::string texts;
    for (const MListBoxItem* item : list.GetItems()) texts += holds(*item) ? Utf8(item->GetText()) : "";
    return texts;
  }
  std::string Order() {
    return TextsWhere([](auto&) { return true; });
  }
  std::string Selected() {
    return TextsWhere([](auto& item) { return item.selected; });
  }
  std::string Checked() {
    // Grayed counts as checked here; a test that cares about the difference asks GetCheck itself.
    return TextsWhere([](auto& item) { return item.GetCheck() != MCheckBoxState::Off; });
  }

  MListBox& list = MakeAlone<MListBox>();
};

TEST_F(MListBoxTest, AnEmptyListTakesEverything) {
  Show(0);
  const int& selections = Count(list.SelectEvent);
  list.SetSelected(0, true);
  list.ToggleCheck(0, true);
  list.DeleteItemAt(0);
  list.EnsureVisible(3);
  Click(list);
  PressKey(VK_END);
  EXPECT_EQ(selections, 0);
  EXPECT_EQ(list.GetCurrentItem(), nullptr);
  EXPECT_EQ(list.ItemIndexAt(5, 5), -1);
  EXPECT_FALSE(list.GetScrollBar().IsEnabled());
}

TEST_F(MListBoxTest, KeysMoveTheCurrentItemAndTheViewFollows) {
  Show(10, {300, 40});
  EXPECT_EQ(list.GetFullyVisibleCount(), 2);
  EXPECT_EQ(list.GetVisibleCount(), 3);
  const int& selections = Count(list.SelectEvent);
  // Each row continues from the one before. In 40 pixels two rows of 16 fit and a third is cut
  // off, so going down to item 2 makes 1 the first visible. The page keys move by three here, from
  // 2 to 5 and from 9 to 6. A key that changes nothing, such as Up at item 0, must not add an
  // event.
  const struct {
    int32_t key, current, first, events;
  } steps[] = {{VK_UP, 0, 0, 0},  {VK_DOWN, 1, 0, 1}, {VK_DOWN, 2, 1, 2},  {VK_NEXT, 5, 4, 3}, {VK_LEFT, 5, 4, 3},
               {VK_END, 9, 8, 4}, {VK_NEXT, 9, 8, 4}, {VK_PRIOR, 6, 6, 5}, {VK_HOME, 0, 0, 6}};
  for (const auto& step : steps) {
    SCOPED_TRACE(&step - steps);
    PressKey(step.key);
    EXPECT_EQ(list.GetCurrentIndex(), step.current);
    EXPECT_EQ(list.GetFirstVisible(), step.first);
    EXPECT_EQ(list.GetScrollBar().GetScrollPosition(), step.first);
    EXPECT_EQ(selections, step.events);
  }
}

TEST_F(MListBoxTest, TheWheelScrollsOrWithoutABarSelects) {
  Show(30);
  Wheel(list, -3);
  EXPECT_EQ(list.GetFirstVisible(), 3);
  EXPECT_EQ(list.GetCurrentIndex(), 0);
  // With the bar hidden the same wheel moves the current item instead, two notches from 0 to 2.
  list.GetScrollBar().SetVisible(false);
  Wheel(list, -2);
  EXPECT_EQ(list.GetCurrentIndex(), 2);
}

TEST_F(MListBoxTest, AClickBelowTheRowsTakesTheLastAndDeletingKeepsThePlace) {
  Show(4);
  // Four rows of 16 end at 64, so y = 150 lies in the empty space below them.
  Click({list, 50, 150});
  EXPECT_EQ(list.GetCurrentItemText(), "3");
  Click(RowSpot(list, "1"));
  // Item "2" moves up to index 1, where "1" was, and becomes the current one.
  list.DeleteItem(list.GetCurrentItem());
  EXPECT_EQ(list.GetCurrentItemText(), "2");
}

TEST_F(MListBoxTest, AGridFillsRowByRowAndAlwaysStartsAtAWholeRow) {
  list.SetColumnCount(3);
  Show(10, {300, 32});
  const MRect area = list.innerRect;
  // Three columns share 300 pixels, so item 4 sits in row 1, column 1. Right and bottom edges are
  // inclusive: 100 to 199 and 16 to 31.
  EXPECT_EQ(list.GetItemRect(4), (MRect{area.left + 100, area.top + 16, area.left + 199, area.top + 31}));
  // Item 5 lies in the row of items 3 to 5, so the view starts at 3 and the row above has no
  // rectangle.
  list.SetFirstVisible(5);
  EXPECT_EQ(list.GetFirstVisible(), 3);
  EXPECT_TRUE(list.GetItemRect(2).IsEmpty());
  // Right adds one and Down a whole row of three: 0, 1, 4, 7.
  for (const int32_t key : {VK_RIGHT, VK_DOWN, VK_DOWN}) PressKey(key);
  EXPECT_EQ(list.GetCurrentIndex(), 7);
  // Item 9 is in the fourth row and two rows fit, so the third row, starting at 6, comes first.
  // With room for four rows the view has to go back to 0.
  PressKey(VK_END);
  EXPECT_EQ(list.GetFirstVisible(), 6);
  OpenWithRoom(list, {300, 64});
  EXPECT_EQ(list.GetFirstVisible(), 0);
}

TEST_F(MListBoxTest, MeasuredRowsFlowDownTheColumns) {
  // Pictures of two heights, without any border.
  const MBitmap low(10, 20), high(10, 30);
  list.SetItemHeight(MListBox::kMeasuredRows);
  list.SetColumnWidth(140);
  list.SetComputeColumnCount(true);
  // Even items are 20 high and odd ones 30. Two columns of 140 fit into 300.
  for (int i = 0; i < 12; ++i) list.EmplaceItem(MContentDataRef(i % 2 ? &high : &low).WithBorder(0, 0));
  OpenWithRoom(list, {300, 75});
  const MRect area = list.innerRect;

  // 20 30 20 | 30 20 and 30 cut off
  EXPECT_EQ(list.GetItemRect(3), (MRect{area.left + 140, area.top, area.left + 279, area.top + 29}));
  EXPECT_EQ(list.GetFullyVisibleCount(), 5);
  EXPECT_EQ(list.GetVisibleCount(), 6);
  // Item 1 covers 20 to 49, so this is its last pixel. In the second column item 5 starts at 50
  // and is hit although its lower end is cut off.
  EXPECT_EQ(list.ItemIndexAt(area.left + 5, area.top + 49), 1);
  EXPECT_EQ(list.ItemIndexAt(area.left + 150, area.top + 60), 5);
  // Right goes to the neighbour in the next column: from item 0 at the top to item 3 at the top.
  PressKey(VK_RIGHT);
  EXPECT_EQ(list.GetCurrentIndex(), 3);

  PressKey(VK_END);
  EXPECT_LE(list.GetItemRect(11).bottom, area.bottom);
  EXPECT_FALSE(list.GetItemRect(11).IsEmpty());
  // Six items take 150 pixels in either column, so 160 holds all twelve and the scrolled view must
  // return to the start.
  OpenWithRoom(list, {300, 160});
  EXPECT_EQ(list.GetFirstVisible(), 0) << "all fit now";
  OpenWithRoom(list, {130, 160});
  EXPECT_EQ(list.GetItemRect(0).right, list.innerRect.right) << "or a long name would lose its end without dots";
  // The items were given the addresses of bitmaps that are local to this test, while the list
  // belongs to the fixture and lives longer.
  list.Clear();
}

TEST_F(MListBoxTest, ShiftAndCtrlBuildASelection) {
  list.multiSelect = true;
  Show(9);
  EXPECT_EQ(Selected(), "0");
  const int& selections = Count(list.SelectEvent);
  // The steps build on each other. A plain click sets the start of the range, and Shift selects
  // from there, so 2 stays the start for both 5 and 0. Ctrl toggles one item and moves the start
  // to it. Ctrl with Shift therefore adds 7 to 8 and keeps the rest.
  const struct {
    const char* row;
    uint8_t keys;
    const char* selected;
  } steps[] = {{"2", 0, "2"},
               {"5", MModifierShift, "2345"},
               {"0", MModifierShift, "012"},
               {"7", MModifierCtrl, "0127"},
               {"8", MModifierCtrl | MModifierShift, "01278"},
               {"1", MModifierCtrl, "0278"}};
  for (const auto& step : steps) {
    Click(RowSpot(list, step.row), step.keys);
    EXPECT_EQ(Selected(), step.selected);
  }
  EXPECT_EQ(selections, 6);
  PressKey('A', MModifierCtrl);
  EXPECT_EQ(Selected(), "012345678");
  list.SelectOnly(8, false);
  EXPECT_EQ(Selected(), "8");

  // The start of the range has gone with the items.
  list.GetItems().Truncate(4);
  // The items were cut behind the list's back, so it has to be told. The range started at 8, which
  // no longer exists; the last item, 3, takes its place.
  list.Actualise();
  Click(RowSpot(list, "1"), MModifierShift);
  EXPECT_EQ(Selected(), "123");
}

TEST_F(MListBoxTest, DraggingMovesTheSelectedItems) {
  list.multiSelect = list.itemMovable = true;
  Show(8);
  const int& steps = Count(list.MoveEvent);
  const int& ends = Count(list.MoveEndEvent);
  Click(RowSpot(list, "1"));
  // Ctrl adds 3 to the selected 1, and both move by the distance of the pointer. From row 3 to row
  // 5 is two down, so 1 lands at index 3 and 3 at index 5.
  Press(RowSpot(list, "3"), MModifierCtrl);
  MoveMouse(RowSpot(list, "5"));
  Release();
  EXPECT_EQ(Order(), "02415367");
  EXPECT_EQ(steps, 1);
  EXPECT_EQ(ends, 1);

  // Now 3 is at index 5 and "2" at index 1, four rows up. Item 1 at index 3 cannot go that far, so
  // the two end up at 0 and 1 in their old order.
  Drag(RowSpot(list, "3"), RowSpot(list, "2"));
  EXPECT_EQ(Order(), "13024567") << "they pack at the top";
  MoveMouse(RowSpot(list, "7"));
  EXPECT_EQ(Order(), "13024567");

  // Without multiple selection only the dragged item moves, though others were selected before.
  list.multiSelect = false;
  Drag(RowSpot(list, "0"), RowSpot(list, "5"));
  EXPECT_EQ(Order(), "13245067");
}

TEST_F(MListBoxTest, ADragEndsWhenTheMouseIsTakenAway) {
  list.itemMovable = true;
  Show(5);
  const int& ends = Count(list.MoveEndEvent);
  Press(RowSpot(list, "0"));
  MoveMouse(RowSpot(list, "1"));
  // Losing the mouse ends the drag and reports it once; the later release must not report it
  // again. The move already made stays.
  LeaveProgram();
  Release();
  EXPECT_EQ(ends, 1);

  Open(*list.root);
  MoveMouse(RowSpot(list, "4"));
  EXPECT_EQ(Order(), "10234");
}

TEST_F(MListBoxTest, ACheckBoxTogglesItsItemOrTheWholeSelection) {
  list.itemChecks = list.multiSelect = true;
  Show(5);
  std::string told;
  list.CheckEvent.Connect(&listener,
                          [&](MOnItemParams<MListBoxItem*>* params) { told += Utf8(params->item->GetText()); });
  list.GetItem(2)->enabled = false;
  Click(CheckBoxSpot(list, "4"));
  // The item is disabled, so its box does nothing. Clicking a box doesn't change the current item
  // either, which is still 0.
  Click(CheckBoxSpot(list, "2"));
  EXPECT_EQ(Checked(), "4");
  EXPECT_EQ(list.GetCurrentIndex(), 0);
  Click(RowSpot(list, "3"), MModifierShift);
  // Item 1 belongs to the selection 0 to 3, so all of these are toggled except the disabled 2,
  // with one event each.
  Click(CheckBoxSpot(list, "1"));
  EXPECT_EQ(Checked(), "0134");
  EXPECT_EQ(told, "4013");

  list.ToggleCheck(4, true);
  // Clearing before Settle removes the item while the notice of its toggle is still waiting to be
  // delivered.
  list.Clear();
  Settle();
  EXPECT_EQ(told, "4013") << "no event for an item that is gone";
}

TEST_F(MListBoxTest, EnterIsOnlyTakenWhenSomebodyWantsIt) {
  Show(2);
  const MSystemEvent down = {.type = MSystemEvent::KeyDown, .key = VK_RETURN};
  const MSystemEvent up = {.type = MSystemEvent::KeyUp, .key = VK_RETURN};
  EXPECT_FALSE(list.ProcessEvent(down) || list.ProcessEvent(up));
  // Connecting a listener is what turns Enter from refused into taken. The parent can use the key
  // as long as nobody listens.
  const int& entered = Count(list.EnterEvent);
  EXPECT_TRUE(list.ProcessEvent(down) && list.ProcessEvent(up));
  list.itemChecks = true;
  PressKey(VK_RETURN);
  // One event over both presses: once the items have check boxes, Enter ticks the current item.
  EXPECT_EQ(entered, 1);
  EXPECT_EQ(Checked(), "0");
}

TEST_F(MListBoxTest, TheStateFindsItsItemsByText) {
  list.itemChecks = list.multiSelect = true;
  for (const char* text : {"a", "b", "c"}) list.EmplaceItem(text);
  list.SelectOnly(1, false);
  list.SetItemCheck(2, MCheckBoxState::Grayed, false);
  MXMLItem state;
  ASSERT_TRUE(list.SaveState(state));

  list.Clear();
  // Other case, other order, one new item and every tick on. Loading must match "b" to "B" and "c"
  // to "C", and turn off the ticks that the state doesn't have, also that of the unknown "x".
  for (const char* text : {"C", "x", "a", "B"}) list.EmplaceItem(text).SetCheck(MCheckBoxState::On);
  list.LoadState(state);
  EXPECT_EQ(list.GetCurrentItemText(), "B");
  EXPECT_EQ(Selected(), "B");
  EXPECT_EQ(Checked(), "C");
  EXPECT_EQ(list.GetItem(0)->GetCheck(), MCheckBoxState::Grayed);
}

// Its tick is a setting that lives elsewhere.
struct SwitchItem : MListBoxItemBaseWithFeatures {
  // Keeps a reference, so the setting must outlive the item.
  explicit SwitchItem(bool& itsSetting) : setting(itsSetting) {}
  MContentDataRef GetContent() const { return "switch"; }
  MCheckBoxState GetCheck() const { return setting ? MCheckBoxState::On : MCheckBoxState::Off; }
  // A bool has no third state, so Grayed is stored as on.
  void SetCheck(MCheckBoxState state) { setting = state != MCheckBoxState::Off; }
  bool& setting;
};

TEST_F(MListBoxTest, LiveTicksSurviveTheStateAndALentListItsBox) {
  bool setting = false;
  MOwnedList<SwitchItem> items;
  items.Append(std::make_unique<SwitchItem>(setting));
  auto& switches = MakeAlone<MListBoxT<SwitchItem>>();
  switches.itemChecks = true;
  // The list only borrows these items: destroying it below must leave them in place, and it has to
  // go before they do.
  switches.SetItemList(&items);
  Open(*switches.root);
  Click(CheckBoxSpot(switches, "switch"));
  MXMLItem state;
  switches.SaveState(state);
  switches.LoadState(state);
  EXPECT_TRUE(setting);
  Destroy(*switches.root);
  EXPECT_EQ(items.Count(), 1);
}

TEST_F(MListBoxTest, LoadsItsDescription) {
  MXMLItem description = ParseXml(R"(<listbox multiselect="2" itemchecks="1" itemheight="20" selected="2">
      <item text="Low shelf" check="6"/><item text="Peak" enabled="0" selected="1"/>
      <item text="High shelf" icon="eye" hascheckbox="0"/><item stml="&lt;b&gt;Notch" check="1"/></listbox>)");
  list.LoadFromXML(description);
  OpenWithRoom(list, {300, 160});
  EXPECT_THAT(RowTexts(list), ElementsAre("Low shelf", "Peak", "High shelf", "Notch"));
  EXPECT_EQ(list.GetItem(0)->GetCheck(), MCheckBoxState::Grayed);
  EXPECT_FALSE(list.GetItem(1)->enabled);
  EXPECT_FALSE(list.GetItem(2)->hasCheckBox);
  EXPECT_EQ(Selected(), "Peak");
  // The current item and the selection are separate: the list's attribute makes item 2 current,
  // while the item's own attribute selects "Peak".
  EXPECT_EQ(list.GetCurrentIndex(), 2);
  MXMLItem help;
  list.FillHelp(help);
  EXPECT_EQ(help.GetSubItems().Count(), 7);
  SavePicture(*list.root, "list");
}

TEST_F(MListBoxTest, SurvivesSenselessMeasures) {
  Show(5);
  // Zero and negative sizes would break a division or a loop over rows, and 2147483647 overflows
  // an int32_t as soon as anything is added. None of the descriptions has items, so the five from
  // Show stay and End must still reach index 4.
  for (const char* text : {R"(<l columncount="0" itemheight="-3"/>)", R"(<l computecolumncount="1" columnwidth="0"/>)",
                           R"(<l columnwidth="2147483647" itemheight="0"/>)",
                           R"(<l computecolumncount="0" columncount="2147483647" itemheight="2147483647"/>)"}) {
    SCOPED_TRACE(text);
    MXMLItem description = ParseXml(text);
    list.LoadFromXML(description);
    Click(list);
    PressKey(VK_END);
    EXPECT_EQ(list.GetCurrentIndex(), 4);
  }
}

}  // namespace
