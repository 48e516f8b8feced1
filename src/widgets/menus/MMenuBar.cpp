/*
 * Lays out a row of entries, highlights one and shows that entry's menu below the bar. Two fields
 * hold the state: m_current, the highlighted entry, and m_menuMode, whether its menu should be
 * open. Mouse, keys, focus and closing all end in SetCurrent, which hides the old menu and opens
 * the new one, so m_menuMode has to be set before that call. A menu reports its end with
 * MenuClosed, and OnMenuClosed then hides it and posts the choice.
 */
#include "widgets/menus/MMenuBar.h"

#include "gui/style/MStyle.h"
#include "io/xml/MXMLItem.h"
#include "widgets/menus/MMenu.h"

// --- Entries

// Lives among the properties of an entry's menu, and so tells the entry when the menu is deleted.
class MMenuBar::Item::ItemCorrector : public MObject {
 public:
  static constexpr uint32_t kKey = 0x4349624D;

  explicit ItemCorrector(Item& item) : m_item(item) {}
  ~ItemCorrector() override { m_item.m_menu = nullptr; }

 private:
  // Stays valid because the entry's destructor removes the corrector from a menu that lives on.
  Item& m_item;
};

MMenuBar::Item::Item(MContentDataRef content, MMenu* borrowedMenu)
    : m_content(std::move(content)), m_menu(borrowedMenu) {
  if (m_menu) m_menu->properties.Insert(ItemCorrector::kKey, std::make_unique<ItemCorrector>(*this));
}

MMenuBar::Item::Item(MContentDataRef content, std::unique_ptr<MMenu> menu) : Item(std::move(content), menu.get()) {
  // Ownership is taken only after the other constructor has finished; if that throws, the
  // unique_ptr still deletes the menu. For a null menu the flag stays false.
  m_ownsMenu = menu.release() != nullptr;
}

MMenuBar::Item::~Item() {
  // A copy, because removing the corrector sets m_menu to null and the menu may still have to be
  // deleted. A borrowed menu is only hidden and released.
  MMenu* const menu = m_menu;
  if (!menu) return;
  menu->HideWithSubmenus();
  menu->properties.Remove(ItemCorrector::kKey);
  if (m_ownsMenu) delete menu;
}

MMenuBar::MMenuBar(MControl* parentControl, const MString& barName) : MControl(parentControl, barName) {
  controlType = MControlType::MenuBar;
  layoutRatioY = 0;
  flags.highlightOnHover = true;
  SetStyleDefaultSize();
}

// The menus go while this is still a bar.
MMenuBar::~MMenuBar() {
  // Without a current entry GetCurrentMenu returns null, so events that arrive during the clearing
  // don't reach for a menu.
  m_current = -1;
  m_items.Clear();
}

MMenuBar::Item& MMenuBar::AddItem(std::unique_ptr<Item> item) { return *m_items[m_items.Append(std::move(item)) - 1]; }

void MMenuBar::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  for (MXMLItemIterator items(&element, "item"); MXMLItem* item = items.Next();) {
    // Stays null for an element without "item" children, which makes the entry a button.
    std::unique_ptr<MMenu> menu;
    if (item->HasSubItem("item")) {
      menu = std::make_unique<MMenu>();
      menu->LoadFromXML(*item);
    }
    MContentDataRef content;
    content.LoadFromXML(*item);
    AddItem(std::make_unique<Item>(content, std::move(menu)));
  }
}

// --- Places

void MMenuBar::ComputeItemSizes(int32_t height) {
  const MMeasureDrawer drawer(*this);
  for (Item* item : m_items) {
    MContentData& content = item->m_content.MakeUnique();
    content.alignment = MAlignment::CenterCenter;
    item->m_size = content.GetMinimalSize(*drawer);
    if (item->m_size.height < height && content.IsPlastic()) {
      item->m_size = {std::max(item->m_size.width, content.GetWidthForHeight(*drawer, height)), height};
    }
  }
}

MSize MMenuBar::GetMinimalContentSize() {
  if (m_items.IsEmpty()) return {};
  // Must come first: GetItemRect adds up the sizes stored here.
  ComputeItemSizes(0);
  MSize needed = {GetItemRect(m_items.Count() - 1).right - clientRect.left + 1, 0};
  for (const Item* item : m_items) needed.height = std::max(needed.height, item->m_size.height);
  return needed;
}

void MMenuBar::Realign() {
  MControl::Realign();
  ComputeItemSizes(clientRect.Height());
}

// Right edges are inclusive. With margins of 12 in total, an overlap of 4 and contents 50 and 30
// wide, the first entry covers 0 to 61 and the second 58 to 99. An index out of range gives the
// whole client area.
MRect MMenuBar::GetItemRect(int32_t index) const {
  if (index < 0 || index >= m_items.Count()) return clientRect;
  const MStyle& look = GetStyle();
  const int32_t margins = look.GetMetric(MStdMetric::MenuBarLeftSize) + look.GetMetric(MStdMetric::MenuBarRightSize);
  const int32_t overlap = look.GetMetric(MStdMetric::MenuBarOverlapSize);
  MRect rect = clientRect;
  for (int32_t i = 0; i < index; ++i) rect.left += m_items[i]->m_size.width + margins - overlap;
  rect.right = rect.left + m_items[index]->m_size.width + margins - 1;
  return rect;
}

MRect MMenuBar::GetTextRect(MRect itemRect) const {
  itemRect.left += GetStyle().GetMetric(MStdMetric::MenuBarLeftSize);
  itemRect.right -= GetStyle().GetMetric(MStdMetric::MenuBarRightSize);
  return itemRect;
}

int32_t MMenuBar::ItemAt(int32_t x, int32_t y) const {
  // Where two entries overlap, the left one wins, even if the right one is highlighted and drawn
  // on top.
  for (int32_t i = 0; i < m_items.Count(); ++i) {
    if (GetItemRect(i).Contains(x, y)) return i;
  }
  return -1;
}

MStdCursor MMenuBar::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  const int32_t index = ItemAt(x, y);
  return index >= 0 && m_items[index]->enabled ? MStdCursor::Link : MControl::GetCursorAt(x, y, custom);
}

// --- Painting

void MMenuBar::Paint(MDrawer& drawer) {
  for (int32_t i = 0; i < m_items.Count(); ++i) {
    if (i != m_current) PaintEntry(drawer, i);
  }
  // On top of the neighbours that overlap it.
  if (m_current >= 0 && m_current < m_items.Count()) PaintEntry(drawer, m_current);
}

void MMenuBar::PaintEntry(MDrawer& drawer, int32_t index) {
  const MRect rect = GetItemRect(index);
  const MRect background = {rect.left, 0, rect.right, GetHeight() - 1};
  const MDrawerClipGuard clip(drawer, background.Intersect(clientRect), true);
  if (drawer.GetClipRect().IsEmpty()) return;
  GetStyle().DrawMenuBarItem(*this, drawer, background, index == m_current, m_items[index]->enabled);
  PaintItem(drawer, index, GetTextRect(rect));
}

void MMenuBar::PaintItem(MDrawer& drawer, int32_t index, const MRect& rect) {
  const MDrawerStateGuard state(drawer, GetDrawState());
  m_items[index]->m_content->Draw(drawer, rect);
}

// --- Menus

MMenu* MMenuBar::GetCurrentMenu() const {
  const bool usable = m_current >= 0 && m_current < m_items.Count() && m_items[m_current]->enabled;
  return usable ? m_items[m_current]->m_menu : nullptr;
}

// Also called with the index that is already current: in menu mode its menu then stays open,
// otherwise it is hidden. The hiding comes before m_current changes, since GetCurrentMenu depends
// on it. From entry 0 with an open menu, SetCurrent(1) hides that menu, stores 1 and opens the
// menu of entry 1.
void MMenuBar::SetCurrent(int32_t index) {
  if (MMenu* menu = GetCurrentMenu(); menu && (index != m_current || !m_menuMode)) {
    menu->HideWithSubmenus();
    flags.menuOpen = false;
  }
  if (std::exchange(m_current, index) != index) {
    Invalidate();
    PostChangeEvent();
  }
  OpenItemMenu();
}

void MMenuBar::OpenItemMenu() {
  MMenu* menu = GetCurrentMenu();
  if (!m_menuMode || !menu) return;
  const MPoint corner = GetScreenPosition();
  menu->ShowAt({corner.x + GetItemRect(m_current).left, corner.y + sizeY}, *this);
  flags.menuOpen = true;
}

void MMenuBar::OnMenuClosed(MMenu* menu, MModalValue code) {
  // Cleared first, so that SetCurrent hides the menu and doesn't open it again. After a cancel the
  // highlight stays where it was; after a choice it goes.
  m_menuMode = false;
  const bool chosen = code != MModalValue::Cancel;
  if (chosen) menuEvent.Post(&g_EventProcessor, {nullptr, this, menu, menu->GetChosenItem()});
  SetCurrent(chosen ? -1 : m_current);
  Activate();
}

// --- Input

bool MMenuBar::ProcessEvent(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::LeftDown: OnPress(event); return true;
    case MSystemEvent::MouseMove: SetCurrent(ItemUnder(event)); return true;
    case MSystemEvent::MouseLeave:
      // The highlight stays while the bar has the focus, because the arrow keys start from it, and
      // while a menu is open below it.
      if (!IsFocused() && !m_menuMode) SetCurrent(-1);
      break;
    case MSystemEvent::KeyDown:
    case MSystemEvent::KeyUp:
      if (OnKey(event)) return true;
      // Any key the bar doesn't use itself still highlights the first entry if there is no
      // highlight yet.
      [[fallthrough]];
    case MSystemEvent::FocusGained:
      if (m_current < 0) SetCurrent(0);
      break;
    case MSystemEvent::FocusLost: SetCurrent(-1); break;
    case MSystemEvent::Hidden:  // no window owns the menus, so none takes them along
      // Otherwise the next highlight after the bar reappears would open a menu without a click.
      m_menuMode = false;
      SetCurrent(-1);
      break;
    case MSystemEvent::MenuClosed:
      OnMenuClosed(reinterpret_cast<MMenu*>(event.param1), static_cast<MModalValue>(event.param2));
      return true;
    default: break;
  }
  return MControl::ProcessEvent(event);
}

// Only x counts.
int32_t MMenuBar::ItemUnder(const MSystemEvent& event) const {
  return ItemAt(ToOwn(event).x, (clientRect.top + clientRect.bottom) / 2);
}

// The first press on an entry with a menu opens it. The second turns the mode off again, and
// SetCurrent with the same index hides the menu.
void MMenuBar::OnPress(const MSystemEvent& event) {
  m_menuMode = !m_menuMode;
  const int32_t index = ItemUnder(event);
  if (index < 0 || m_items[index]->m_menu) return SetCurrent(index);

  Item* item = m_items[index];
  // A button leaves no menu mode behind, and a menu that was open is hidden before the events are
  // posted.
  m_menuMode = false;
  SetCurrent(-1);
  item->notifyEvent.Post(&g_EventProcessor, {nullptr, item});
  menuEvent.Post(&g_EventProcessor, {nullptr, this, nullptr, item});
}

bool MMenuBar::OnKey(const MSystemEvent& event) {
  if (event.key != VK_RETURN && event.key != VK_LEFT && event.key != VK_RIGHT) return false;
  // The release is consumed without effect, so that one keystroke acts once.
  if (event.type == MSystemEvent::KeyUp) return true;
  if (event.key == VK_RETURN) {
    m_menuMode = true;
    OpenItemMenu();
  } else {
    // The ends don't wrap: with 3 entries, Right on entry 2 gives min(2, 3) = 2, and Left without
    // a highlight gives max(0, -2) = 0. In an empty bar the result is 0, which GetCurrentMenu and
    // Paint reject by their range checks.
    SetCurrent(std::max(0, std::min(m_items.Count() - 1, m_current + (event.key == VK_LEFT ? -1 : 1))));
  }
  return true;
}
