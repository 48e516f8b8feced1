/*
 * Draws a row of tabs and shows the page of the selected one while hiding the other pages. A
 * choice by click, key or menu goes through SetSelection and OnSelectionChange to Actualise, which
 * Realign calls as well. The tabs either share the width or keep their own widths and scroll.
 * Scrolling is kept in m_scrollOffset, the pixels by which GetTabRect moves the tabs to the left;
 * EnsureTabVisible changes it, and the scroll buttons have to be updated afterwards.
 */
#include "widgets/tabs/MTabSet.h"

#include "core/ShieldEntry.h"
#include "gui/layouts/MLayoutSide.h"
#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"
#include "widgets/builtInHelp.h"
#include "widgets/buttons/MRepeaterButton.h"
#include "widgets/menus/MMenu.h"

MTabSet::MTabSet(MControl* parent, const MString& name, bool fitAllButtons)
    : MChoiceStrip(parent, name),
      m_fitsAll(fitAllButtons),
      m_leftButton(AddScrollButton(AddLayout<MLayoutLeft>(), "Down", MStdIcon::Left, &MTabSet::OnScrollLeft)),
      m_rightButton(AddScrollButton(AddLayout<MLayoutRight>(), "Up", MStdIcon::Right, &MTabSet::OnScrollRight)) {
  controlType = MControlType::TabSet;
  layoutRatioY = 0;
  SetStyleDefaultSize();
  UpdateScrollButtons();
}

MTabSet::~MTabSet() = default;

// --- Tabs and pages

void MTabSet::AddTab(MContentDataRef content, MControl* page, int32_t width) {
  const bool isWidthFixed = width != 0;
  // A width of 0 asks for the content's own, which GetMinimalContentSize measures again later.
  if (!isWidthFixed) width = content->GetMinimalSize(*MMeasureDrawer(*this)).width;
  m_tabs.push_back({std::move(content), page, width, isWidthFixed});
  // Further tabs added before the window is realized wait for Realign, which calls Actualise.
  if (m_tabs.size() == 1 || root->flags.realized) Actualise();
}

void MTabSet::SetFitAllButtons(bool fit) {
  if (std::exchange(m_fitsAll, fit) == fit) return;
  UpdateScrollButtons();
  if (root->flags.realized) Actualise();
}

MControl* MTabSet::GetSelectedPage() const {
  // A negative index becomes a huge one here, so the single comparison below catches it, as it
  // does an empty tab set.
  const auto index = static_cast<size_t>(GetSelection());
  return index < m_tabs.size() ? m_tabs[index].page.Get() : nullptr;
}

void MTabSet::OnSelectionChange() {
  {
    // The guard ends with this block, before the layout of the whole window below.
    const MRootRedrawGuard oneLayoutForAllPages(*this);
    Actualise();
  }
  root->Relayout();
}

// Showing a page lays the window out, which comes here again.
void MTabSet::Actualise() {
  // A nested call finds the flag set and returns, which breaks that circle.
  if (std::exchange(m_isActualising, true)) return;
  ShieldEntry("MTabSet::Actualise", [&] { ShowSelectedPage(); });
  m_isActualising = false;
}

void MTabSet::ShowSelectedPage() {
  if (m_tabs.empty()) return;
  MControl* selected = GetSelectedPage();
  for (const Tab& tab : m_tabs) {
    // Compares pages, not tabs, so a page that several tabs share stays visible.
    if (MControl* page = tab.page.Get(); page && page != selected) page->SetVisible(false);
  }
  if (selected) selected->SetVisible(true);
  // Scrolls first, since the states of the buttons depend on the offset.
  EnsureTabVisible(GetSelection());
  UpdateScrollButtons();
  Invalidate();
}

// --- Geometry

MTabSet::Margins MTabSet::GetMargins() const {
  const MStyle& look = GetStyle();
  return {look.GetMetric(MStdMetric::TabSetLeftSize), look.GetMetric(MStdMetric::TabSetRightSize),
          look.GetMetric(MStdMetric::TabSetOverlapSize)};
}

MRect MTabSet::GetTabRect(int32_t index) const {
  const MRect area = GetTabArea();
  const int32_t count = GetItemCount();
  if (index < 0 || index >= count) return area;

  const Margins margins = GetMargins();
  int32_t left = area.left + index * margins.Step();
  if (m_fitsAll) {
    // What margins and overlaps leave for the contents. Multiplying before dividing keeps the
    // shares from losing pixels: 100 for 3 tabs is cut at 33, 66 and 100, and the last tab ends
    // exactly at area.right.
    const int32_t contents = area.right - area.left - (count - 1) * margins.Step() - margins.Both();
    return {left + contents * index / count, area.top, left + margins.Both() + contents * (index + 1) / count,
            area.bottom};
  }
  left -= m_scrollOffset;
  for (int32_t i = 0; i < index; ++i) left += m_tabs[i].width;
  return {left, area.top, left + m_tabs[index].width + margins.Both() - 1, area.bottom};
}

MRect MTabSet::GetTabContentRect(const MRect& tab) const {
  const Margins margins = GetMargins();
  return {tab.left + margins.left, tab.top, tab.right - margins.right, tab.bottom};
}

MSize MTabSet::GetMinimalContentSize() {
  if (m_tabs.empty()) return {};
  const MMeasureDrawer drawer(*this);
  const int32_t givenHeight = ScaleY(minClientSizeY);
  MSize largest{0, givenHeight};
  for (Tab& tab : m_tabs) {
    MSize size = tab.content->GetMinimalSize(*drawer);
    // Stored as well as measured, because GetTabRect places the tabs by it.
    if (!tab.isWidthFixed) tab.width = size.width;  // the style or the font may have changed
    // Plastic content that is lower than the given height may get narrower by using it.
    if (size.height < givenHeight && tab.content->IsPlastic()) {
      size.width = std::min(size.width, tab.content->GetWidthForHeight(*drawer, givenHeight));
    }
    largest = {std::max(largest.width, size.width), std::max(largest.height, size.height)};
  }
  const Margins margins = GetMargins();
  // A scrolling set needs room for a single tab. With a largest content of 50, margins of 20 and
  // an overlap of 8 it asks for 70, while three tabs that must fit ask for 3 * 70 - 2 * 8 = 194.
  const int32_t shown = m_fitsAll ? GetItemCount() : 1;
  return {shown * (largest.width + margins.Both()) - (shown - 1) * margins.overlap, largest.height};
}

void MTabSet::Realign() {
  MChoiceStrip::Realign();
  Actualise();
  // Needed although Actualise leads to it too, since that does nothing when nested or without
  // tabs.
  UpdateScrollButtons();
}

// --- Scrolling

void MTabSet::EnsureTabVisible(int32_t index) {
  if (GetItemCount() < 2) m_scrollOffset = 0;
  if (GetItemCount() < 2 || m_fitsAll) return;

  const int32_t before = m_scrollOffset;
  const MRect area = GetTabArea();
  // If the last tab ends at 180 in an area up to 200, an offset of 50 drops to 30. It can fall
  // below 0 when the tabs are shorter than the area; the limit further down corrects that.
  m_scrollOffset += std::min(0, GetTabRect(GetItemCount() - 1).right - area.right);  // no room is left behind the last

  // Read after that correction, because GetTabRect depends on the offset.
  const MRect tab = GetTabRect(index);
  if (tab.left < area.left || tab.right > area.right) {
    // A tab wider than the area shows its start. Otherwise it moves just as far as needed: one
    // from 80 to 129 in an area of 0 to 99 adds 30 to the offset.
    const bool showsItsStart = tab.left < area.left || tab.Width() >= area.Width();
    m_scrollOffset += showsItsStart ? tab.left - area.left : tab.right - area.right;
  }
  m_scrollOffset = std::max(m_scrollOffset, 0);
  if (m_scrollOffset == before) return;
  Invalidate();
  UpdateScrollButtons();
}

MButton& MTabSet::AddScrollButton(MLayout& side, const MString& buttonName, MStdIcon icon, void (MTabSet::*scroll)()) {
  auto& button = side.Add<MRepeaterButton>(buttonName, icon, [this, scroll] { (this->*scroll)(); });
  button.AdaptSize();
  button.flags.useParentHelp = true;
  button.flags.tabStop = false;
  return button;
}

void MTabSet::UpdateScrollButtons() {
  const bool scrolls = !m_fitsAll && !m_tabs.empty();
  m_leftButton.SetVisible(scrolls);
  m_rightButton.SetVisible(scrolls);
  if (!scrolls) return;

  const MRect area = GetTabArea();
  const Margins margins = GetMargins();
  // Both ends are probed a margin's width inside the area, so a tab of which just the margin shows
  // counts as hidden and keeps its button enabled. Where a probe meets no tab, the button is
  // disabled.
  const int32_t last = TabIndexAt(area.right - margins.left, area.bottom);
  m_leftButton.SetEnabled(TabIndexAt(area.left + margins.right, area.top) > 0);
  m_rightButton.SetEnabled(last != kNoItem && last < GetItemCount() - 1);
}

void MTabSet::OnScrollLeft() {
  const MRect area = GetTabArea();
  // Brings in the tab before the one at the left edge.
  if (m_scrollOffset > 0) EnsureTabVisible(std::max(0, TabIndexAt(area.left, area.top) - 1));
}

void MTabSet::OnScrollRight() {
  const MRect area = GetTabArea();
  EnsureTabVisible(std::min(TabIndexAt(area.right, area.bottom) + 1, GetItemCount() - 1));
}

// --- Painting

void MTabSet::Paint(MDrawer& drawer) {
  if (m_tabs.empty()) return;
  if (controlType != MControlType::TabSet) {
    drawer.FillRectangle(drawer.GetClipRect(), drawer.GetColor(MStdColor::Shape).Faded(30), MColorOp::Alphablend);
  }

  // The highlight of the whole control is taken out, and just the hovered tab gets it back.
  const uint8_t state = GetDrawState() & ~MDrawHighlighted;
  // The selected tab lies on top of its neighbours.
  for (const bool selected : {false, true}) {
    for (int32_t i = 0; i < GetItemCount(); ++i) {
      if ((i == GetSelection()) != selected) continue;
      const MDrawerStateGuard tabState(drawer, i == m_hoveredItem ? state | MDrawHighlighted : state);
      PaintTab(drawer, i);
    }
  }
}

void MTabSet::PaintTab(MDrawer& drawer, int32_t index) {
  const MRect tab = GetTabRect(index);
  const MRect area = GetTabArea();
  const MRect band{tab.left, 0, tab.right, GetHeight() - 1};
  // Cuts a partly scrolled tab at the sides of the area; one that is scrolled out leaves an empty
  // clip and isn't drawn.
  const MDrawerClipGuard clip(drawer, band.Intersect({area.left, band.top, area.right, band.bottom}), true);
  if (drawer.GetClipRect().IsEmpty()) return;

  const bool isSelected = index == GetSelection();
  if (controlType == MControlType::TabSet) {
    GetStyle().DrawTabItem(*this, drawer, band, isSelected);
  } else if (isSelected) {
    MColor fill = drawer.GetColor(MStdColor::Shape);
    fill.alpha = 255;
    drawer.FillRectangle(band, fill, MColorOp::Alphablend);
    // Stays set for the content alone and is cleared right after it.
    flags.temporaryInversion = true;
  }
  PaintTabContent(drawer, index, GetTabContentRect(tab));
  flags.temporaryInversion = false;
}

void MTabSet::PaintTabContent(MDrawer& drawer, int32_t index, const MRect& rect) {
  m_tabs[index].content->Draw(drawer, rect);
}

// --- Input

bool MTabSet::PreprocessEvent(MControl* child, const MSystemEvent& event) {
  // The selected page's shortcuts are tried before the base class sees the key; those of hidden
  // pages aren't looked at here.
  if (MControl* page = GetSelectedPage()) {
    const MOnKeyboardShortcutParams key{.control = this,
                                        .key = event.key,
                                        .modifiers = event.modifiers,
                                        .x = event.x,
                                        .y = event.y,
                                        .forDescendant = true};
    if (event.type == MSystemEvent::KeyDown && page->shortcuts.PostKey(&g_EventProcessor, key)) return true;
    // The release of a shortcut's key is consumed as well, so that it isn't passed on without its
    // press.
    if (event.type == MSystemEvent::KeyUp && page->shortcuts.MatchesDescendantKey(key.key, key.modifiers)) return true;
  }
  return MChoiceStrip::PreprocessEvent(child, event);
}

bool MTabSet::ProcessEvent(const MSystemEvent& event) {
  // The menu opens on release, so the press is consumed without further effect.
  if (event.type == MSystemEvent::RightDown) return true;
  if (event.type != MSystemEvent::RightUp) return MChoiceStrip::ProcessEvent(event);
  if (!m_fitsAll) ShowTabMenu();
  return true;
}

MStdCursor MTabSet::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  return TabIndexAt(x, y) != kNoItem ? MStdCursor::Link : MChoiceStrip::GetCursorAt(x, y, custom);
}

void MTabSet::ShowTabMenu() {
  // A member, because OnMenuItemChosen reads the result from it after closing. The entries carry
  // the tab indices as their values.
  m_menu = std::make_unique<MMenu>(nullptr, "MTabSetContextMenu");
  for (int32_t i = 0; i < GetItemCount(); ++i) m_menu->AddEntry(m_tabs[i].content, i);
  m_menu->closeEvent.Connect(this, [this] { OnMenuItemChosen(); });
  m_menu->Show(this);
}

void MTabSet::OnMenuItemChosen() {
  const int32_t index = m_menu->GetResultValue();
  if (index < 0) return;
  // Without notify, since the event is posted below in either case, even for the tab that is
  // already selected.
  SetSelection(index);
  PostChangeEvent();
}

// --- Description and help

void MTabSet::LoadFromXML(MXMLItem& element) {
  MChoiceStrip::LoadFromXML(element);
  if (const auto fit = FindIntAttribute(element, "fitallbuttons")) SetFitAllButtons(*fit != 0);
  MXMLItem* items = element.FindSubItem("items");
  if (!items) return;
  for (MXMLItemIterator walk(items, "item"); MXMLItem* item = walk.Next();) {
    MContentDataRef content;
    content.LoadFromXML(*item);
    // AddTab measures the content if this stays 0.
    int32_t width = 0;
    ReadSizeAttribute(*item, "size", width);
    // Described tabs start without a page, so choosing one hides the pages of other tabs and shows
    // none.
    AddTab(std::move(content), nullptr, width);
  }
}

void MTabSet::FillHelp(MXMLItem& help) {
  MChoiceStrip::FillHelp(help);
  AddBuiltInHelp(
      help, "Tab-set",
      "Tab-set is typically used whereever there is too much to edit, but not enough space to fit. It can be also used "
      "to switch between possible alternatives.",
      {"<control>Left mouse button</control> selects a tab.",
       "<control>Right mouse button</control> shows a menu containing all of the tabs. This can be useful when there "
       "are too many of them and cannot fit in the control.",
       "<control>Left and right arrows</control> select neighboring tab.",
       "Click on one of the buttons on the border to scroll in the control and show currently invisible tabs."});
}
