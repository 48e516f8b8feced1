/*
 * Covers two strips of choices: tabs that show and hide pages, and a selector that mirrors a
 * value. Both are clicked through the rectangles they report for their items. Tabs are added
 * before the window opens; clicks, keys and restored states then have to keep the selection, the
 * bound variable, the visible page and the number of change events in step.
 */
#include "gui/controls/MContainer.h"
#include "values/MValueList.h"
#include "widgets/WidgetTest.h"
#include "widgets/menus/MMenu.h"
#include "widgets/tabs/MSelector.h"
#include "widgets/tabs/MTabSet.h"

namespace {

// Gives the middle of an item as a place to click. The rectangle is taken at the time of the call,
// so it has to be asked for again after scrolling.
Spot Item(MChoiceStrip& strip, int32_t index) {
  const MRect rect = strip.GetItemRect(index);
  return {strip, (rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

class TabSetTest : public WidgetTest {
 protected:
  void OpenWithTabs(int count, int32_t width = 0) {
    for (int i = 0; i < count; ++i) {
      pages.push_back(&column.Add<MContainer>("page"));
      pages.back()->minClientSizeY = 10;
      tabs.AddTab("Tab " + MString::FromInt64(i), pages.back(), width);
    }
    Open(window);
  }
  // Cutting a tab down to the tab area leaves it unchanged if it lies inside completely; a partly
  // hidden tab does not count.
  bool IsInView(int32_t index) { return tabs.GetTabRect(index).Intersect(tabs.GetTabArea()) == tabs.GetTabRect(index); }

  MTabSet& tabs = column.Add<MTabSet>("tabs");
  std::vector<MControl*> pages;
  // Bound to the event of tabs, so it must be declared after it: members are initialised in this
  // order.
  const int& changes = Count(tabs.changeEvent);
};

TEST_F(TabSetTest, ShowsThePageOfTheChosenTab) {
  OpenWithTabs(3);
  int32_t mode = 1;
  tabs.SetSelection(&mode);
  EXPECT_TRUE(pages[1]->IsShowing() && !pages[0]->IsShowing());

  Click(Item(tabs, 2));
  EXPECT_EQ(mode, 2);
  EXPECT_TRUE(pages[2]->IsShowing() && !pages[1]->IsShowing());
  PressKey(VK_RIGHT);
  // The last tab was selected already, so the right key changed nothing and the click remains the
  // one event.
  EXPECT_EQ(changes, 1);
  PressKey(VK_LEFT);
  EXPECT_EQ(Saved(tabs, "selected"), "1");
  EXPECT_EQ(changes, 2);

  Restore(tabs, {{"selected", "99"}});
  // An index beyond the end is limited to the last tab, and the bound variable follows.
  EXPECT_EQ(mode, 2);
}

TEST_F(TabSetTest, FittedTabsFillTheArea) {
  tabs.SetFitAllButtons(true);
  OpenWithTabs(3);
  EXPECT_EQ(tabs.GetTabRect(0).left, tabs.GetTabArea().left);
  EXPECT_EQ(tabs.GetTabRect(2).right, tabs.GetTabArea().right);
  // Neighbouring tabs overlap, so their widths add up to more than the area they fill.
  EXPECT_EQ(tabs.GetTabRect(0).right - tabs.GetTabRect(1).left, Metric(MStdMetric::TabSetOverlapSize));
  EXPECT_FALSE(Find(tabs, "Up").IsShowing());
  RightClick(tabs);
  EXPECT_EQ(OpenWindows().size(), 1u);
}

TEST_F(TabSetTest, ButtonsScrollToBothEnds) {
  OpenWithTabs(8, 70);
  MControl& left = Find(tabs, "Down");
  MControl& right = Find(tabs, "Up");
  EXPECT_FALSE(left.IsEnabled());

  Press(right);
  // Holding the button repeats the scrolling until the last tab is in view, where the button
  // disables itself.
  PassTime(2000);
  Release();
  EXPECT_TRUE(IsInView(7));
  EXPECT_FALSE(right.IsEnabled());

  for (int i = 0; i < 8; ++i) Click(left);
  EXPECT_TRUE(IsInView(0));
  // Scrolling moves the view and leaves the selection alone.
  EXPECT_EQ(changes, 0);
}

TEST_F(TabSetTest, MenuReachesAHiddenTab) {
  OpenWithTabs(8, 70);
  RightClick(Item(tabs, 0));
  EXPECT_EQ(TopWindow().name, "MTabSetContextMenu");
  PressKey(VK_ESCAPE);
  EXPECT_EQ(changes, 0);

  RightClick(Item(tabs, 0));
  PressKey(VK_END);
  PressKey(VK_RETURN);
  EXPECT_EQ(tabs.GetSelection(), 7);
  EXPECT_TRUE(IsInView(7));
  EXPECT_EQ(changes, 1);
}

TEST_F(TabSetTest, TakesTabsFromItsDescription) {
  MXMLItem element = Element("tabset", {});
  MXMLItem* items = element.AddSubItem("items");
  items->AddSubItem(std::make_unique<MXMLItem>(Element("item", {{"text", "A"}, {"size", "90"}})));
  items->AddSubItem(std::make_unique<MXMLItem>(Element("item", {{"text", "B"}})));
  auto& other = Load<MTabSet>(element);
  Open(window);
  ASSERT_EQ(other.GetItemCount(), 2);
  // The size in the description is that of the content, without what the tab adds around it.
  EXPECT_EQ(other.GetTabContentRect(other.GetTabRect(0)).Width(), 90);
}

using SelectorTest = WidgetTest;

TEST_F(SelectorTest, MirrorsItsValueBothWays) {
  static constexpr const char* kShapes[] = {"Sine", "Saw", "Square"};
  int32_t shape = 1;
  auto& selector = column.Add<MSelector>("shape", std::make_unique<MValueList>(&shape, kShapes, 3));
  const int& changes = Count(selector.changeEvent);
  Open(window);
  EXPECT_EQ(selector.GetSelection(), 1);

  Click(Item(selector, 2));
  EXPECT_EQ(shape, 2);
  shape = 0;
  // The selector notices a variable that was written directly when it is actualised. That raises
  // no event, and neither does the left key on the first item, so the count stays at the one
  // click.
  selector.Actualise();
  EXPECT_EQ(selector.GetSelection(), 0);
  PressKey(VK_LEFT);
  EXPECT_EQ(changes, 1);
}

TEST_F(SelectorTest, SharesItsRoomAndLimitsItsVariable) {
  auto& selector = column.Add<MSelector>("selector");
  for (const char* text : {"A", "B", "C"}) selector.AddItem(text);
  selector.clientRect = {0, 0, 99, 10};
  // Rectangles of neighbours share no pixel: this item ends at 65 and the next starts at 66. The
  // last one reaches the edge of the client area.
  EXPECT_EQ(selector.GetItemRect(1), (MRect{33, 0, 65, 10}));
  EXPECT_EQ(selector.GetItemRect(2), (MRect{66, 0, 99, 10}));
  EXPECT_TRUE(selector.GetItemRect(3).IsEmpty());
  selector.vertical = true;
  EXPECT_EQ(selector.GetItemRect(1), (MRect{0, 3, 99, 6}));

  int32_t index = 7;
  selector.SetSelection(&index);
  // Three items allow indices up to 2, so the 7 is corrected in the caller's variable itself.
  EXPECT_EQ(index, 2);
}

TEST_F(SelectorTest, HighlightLeavesWithTheMouse) {
  auto& selector = column.Add<MSelector>("selector");
  for (const char* text : {"A", "B"}) selector.AddItem(text);
  Open(window);
  // Lies in the second of the two items, away from its text, so the pixel shows the background
  // that the highlight changes.
  const Spot besideText = Spot::Across(selector, 0.9, 0.5);
  const MColor plain = PixelAt(besideText);
  MoveMouse(besideText);
  EXPECT_NE(PixelAt(besideText), plain);
  MoveMouse({selector, 10, -5});
  EXPECT_EQ(PixelAt(besideText), plain);
}

}  // namespace
