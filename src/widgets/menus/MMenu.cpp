/*
 * Turns a list box into a pop-up window that is measured and placed when shown and can open one
 * submenu beside itself. Menus on the screen form a chain through m_parentMenu and m_openSubmenu,
 * and the root of the chain stores the choice and does the closing. The pointer and the keys
 * change the selection, whose event opens or closes submenus; a click, Return or Space goes on to
 * ExecuteCurrent. PrepareToShow has to run before a parent or a bar is linked, because it clears
 * both links. It also sets m_isUp, by which handlers ignore events that arrive late.
 */
#include "widgets/menus/MMenu.h"

#include <optional>

#include "graphics/MBitmap.h"
#include "gui/controls/MWindowData.h"
#include "gui/style/MStyle.h"
#include "gui/system/MWindowSystem.h"
#include "gui/system/MWindows.h"
#include "gui/xml/attributes.h"
#include "widgets/menus/MMenuBar.h"
#include "widgets/menus/MWindowMenu.h"
#include "widgets/scrolling/MScrollBar.h"
#include "widgets/unscale.h"

// The one instantiation that belongs to the extern template declaration in MMenu.h; without it the
// list's members would be missing at link time.
template class MListBoxT<MMenuItem>;

namespace {

constexpr MStdIcon kMarker = MStdIcon::Right;
constexpr int32_t kRoomBesideMarker = 12;
constexpr int32_t kRoomBetweenRows = 2;
constexpr int32_t kSeparatorDrop = 2;  // letters have more room above them than below

// Where the pointer was when a menu opened under it: a report from there is no movement, and selects nothing.
constinit std::optional<MPoint> g_restingPointer;

bool IsMenuKey(int32_t key) {
  return key == VK_RETURN || key == VK_SPACE || key == VK_ESCAPE || key == VK_LEFT || key == VK_RIGHT;
}

}  // namespace

MMenu::MMenu(MControl* ownerControl, const MString& menuName) : MListBoxT(nullptr, menuName) {
  CreateWindow(ownerControl, "");
  // Every way of selecting, by pointer or by key, leads to submenus through this one connection,
  // so the input code needn't open them itself.
  SelectEvent.Connect(this, &MMenu::OnSelectionChanged);
  selectOnMove = true;
  currentMustBeEnabled = true;
  GetScrollBar().SetVisible(false);
  GetScrollBar().flags.tabStop = false;  // the keys stay with the menu
  // At least as wide as a list box.
  minClientSizeX = UnscaleX(GetStyle(), GetStyle().GetDefaultSize(*this).width);
  flags.exactMinimalSize = true;
  ConfigureAsPopUp(*this);
  flags.autoDetectMinimalSize = false;
  flags.resizableX = flags.resizableY = false;
  GetWindowData().resizeBorder = 0;
}

// Cuts the chain on both sides: the parent must not keep a pointer to a deleted menu, and a
// submenu that is still open is hidden and forgets this one as its parent.
MMenu::~MMenu() {
  if (m_parentMenu) m_parentMenu->m_openSubmenu = nullptr;
  OpenSubmenu(nullptr);
}

// --- Entries

MMenuItem& MMenu::AddEntry(MContentDataRef content, int32_t value) { return EmplaceItem(std::move(content), value); }

MMenuItem& MMenu::AddEntry(const MString& text, MMenuItem::Icon icon, int32_t value) {
  return EmplaceItem(text, icon, value);
}

MMenuItem& MMenu::AddEntry(const MString& title, const MString& description, MMenuItem::Icon icon, int32_t value) {
  return EmplaceItem(title, description, icon, value);
}

// Returns the submenu, not the entry, so that the caller can fill it at once. The entry's value 0
// is never reported, since ExecuteCurrent opens a submenu before it looks at values.
MMenu& MMenu::AddSubmenu(const MString& text, MMenuItem::Icon icon) {
  return AddEntry(text, icon, 0).SetSubmenu(std::make_unique<MMenu>());
}

void MMenu::AddSeparator() {
  MMenuItem& line = AddEntry(MContentDataRef::FromRichText("<hline>").WithAlignment(MAlignment::LeftCenter), 0);
  // Disabled, so ExecuteCurrent ignores it.
  line.enabled = false;
  line.isSeparator = true;
}

void MMenu::LoadFromXML(MXMLItem& element) {
  MListBoxBase::LoadFromXML(element);
  for (MXMLItemIterator items(&element, "item"); MXMLItem* item = items.Next();) {
    MMenuItem::Icon icon;
    if (const auto identifier = FindTextAttribute(*item, "icon")) icon = FindIdentifier<MStdIcon>(*identifier);
    MMenuItem& entry = AddEntry(item->GetAttributeDefault("text", ""), icon, FindIntAttribute(*item, "id").value_or(0));
    // Recursion builds submenus to the depth of the XML. An element without "item" children stays
    // a plain entry, and one without an "id" has the value 0.
    if (item->HasSubItem("item")) entry.SetSubmenu(std::make_unique<MMenu>()).LoadFromXML(*item);
  }
}

// --- Size and painting

int32_t MMenu::GetMarkerColumnWidth() const {
  return m_hasMarkerColumn ? GetStyle().GetIcon(kMarker)->GetWidth() + kRoomBesideMarker : 0;
}

// It also decides the height of the rows and the number of columns.
MSize MMenu::GetMinimalContentSize() {
  const MRect screen = GetScreenWorkArea();
  // Has to be settled before the reserve is computed, because GetMarkerColumnWidth gives 0 while
  // the flag is false. One entry with a submenu is enough to reserve the column in all rows.
  m_hasMarkerColumn = std::ranges::any_of(GetItems(), [](const MMenuItem* item) { return item->GetSubmenu(); });
  const int32_t reserve = GetMarkerColumnWidth() + (itemChecks ? GetCheckBoxRoom() : 0);

  MSize largest = {1, 1};
  const MMeasureDrawer drawer(*this);
  for (const MMenuItem* item : GetItems()) {
    int32_t width = 0;
    const int32_t height = item->GetContent()->GetHeightForWidth(*drawer, screen.Width() - reserve, &width);
    largest = {std::max(largest.width, width), std::max(largest.height, height)};
  }
  // Entries may be names from a file. What doesn't wrap is cut off.
  if (largest.width > screen.Width() - reserve) largest.width = screen.Width() / 2;
  // Every row gets the height of the tallest entry, so a single huge one is limited to half the
  // screen.
  largest.height = std::min(largest.height, screen.Height() / 2);
  const int32_t columnWidth = largest.width + reserve + 2 * kContentInset;
  const int32_t rowHeight =
      std::max(GetStyle().GetMetric(MStdMetric::DefaultListBoxItemHeight), largest.height + kRoomBetweenRows);
  unscaledItemHeight = true;
  SetItemHeight(rowHeight);
  const MSize least = MListBoxBase::GetMinimalContentSize();

  const auto divideUp = [](int32_t a, int32_t b) { return (a + b - 1) / b; };
  const int32_t frame = GetStyle().ComputeClientRect(*this, {}).height;
  // With room for 50 rows, 120 entries need (120 + 49) / 50 = 3 columns of 40 rows. If the screen
  // is wide enough for only 2 columns, that makes 60 rows, more than 50, and the menu scrolls. The
  // lower limits of 1 here and for the columns keep the later divisions from dividing by zero.
  const int32_t rowsThatFit = std::max(1, (screen.Height() - frame) / rowHeight);
  const int32_t needed = divideUp(GetCount(), rowsThatFit);
  int32_t columns = std::max(1, std::min(std::max(needed, GetColumnCount()), screen.Width() / columnWidth));
  int32_t rows = divideUp(GetCount(), columns);
  m_scrolls = rows > rowsThatFit;
  if (m_scrolls) {
    // A row's height each way is room enough for the frame and the scroll bar.
    columns = std::max(1, (screen.Width() - rowHeight) / columnWidth);
    rows = rowsThatFit - 1;
  }
  SetColumnCount(columns);
  return {std::max(least.width, columns * columnWidth), std::max(least.height, rows * rowHeight)};
}

// Measuring is what decides m_scrolls, so the scroll bar can be switched only afterwards. The
// second pass then measures with the bar in its new state; it is skipped when nothing has changed.
void MMenu::AdaptSize() {
  ComputeMinimalSizes();
  if (GetScrollBar().flags.visible == m_scrolls) return;
  GetScrollBar().SetVisible(m_scrolls);
  ComputeMinimalSizes();
}

void MMenu::PaintItemContent(MDrawer& drawer, const MContentDataRef& content, MRect rect, int32_t index) {
  // With a marker column of 20, a row from 0 to 199 keeps its text within 0 to 179 and draws the
  // arrow from 180 on. Rows without a submenu give up the same width.
  const int32_t textRight = rect.right - GetMarkerColumnWidth();
  if (m_hasMarkerColumn && GetItem(index)->GetSubmenu()) {
    const MBitmap& marker = *GetStyle().GetIcon(kMarker);
    drawer.DrawBitmapFitted({textRight + 1, rect.top, rect.right, rect.bottom}, marker, marker.GetBounds(), MFitLeft,
                            255, MColorOp::Alphablend);
  }
  rect.right = textRight;
  if (GetItem(index)->isSeparator) rect = rect.MovedBy({0, drawer.ScaleY(kSeparatorDrop)});
  MListBoxBase::PaintItemContent(drawer, content, rect, index);
}

MStdCursor MMenu::GetCursorAt(int32_t, int32_t, MCursor**) {
  return GetCount() > 0 ? MStdCursor::Link : MStdCursor::No;
}

// --- Showing

void MMenu::PrepareToShow(MControl* styleSource, MPoint screenPoint) {
  if (styleSource && styleSource != kKeepOwner) ShareStyle(styleSource);
  // It is measured when it opens, for the monitor there.
  SetWindowRect({screenPoint.x, screenPoint.y, screenPoint.x, screenPoint.y});
  // Entries, style or monitor may differ from the last time, so the old measurements must not be
  // reused.
  flags.minimalSizeComputed = false;
  OpenSubmenu(nullptr);
  m_chosenItem = nullptr;
  m_resultValue = kNothingChosen;
  // A menu can be shown again in another role. ShowAt and OpenSubmenu therefore set their link
  // only after this call.
  m_parentMenu = nullptr;
  m_menuBar = nullptr;
  m_isUp = true;
  g_restingPointer = g_Windows->GetWindowSystem().GetCursorScreenPos();
}

MModalValue MMenu::ShowModal(MControl* ownerControl) {
  PrepareToShow(ownerControl, g_Windows->GetWindowSystem().GetCursorScreenPos());
  MControl::ShowModal(ownerControl);
  // The value was reset before showing, so it differs from kNothingChosen only if ExecuteCurrent
  // has stored a choice.
  return m_resultValue != kNothingChosen ? MModalValue::Ok : MModalValue::Cancel;
}

void MMenu::Show(MControl* ownerControl) {
  PrepareToShow(ownerControl, g_Windows->GetWindowSystem().GetCursorScreenPos());
  MControl::Show(ownerControl);
}

void MMenu::ShowAt(MPoint screenPoint, MMenuBar& bar) {
  // The bar calls this again on every mouse move over the current entry; preparing anew would
  // close the open submenu and forget the selection's result.
  if (m_isUp && m_menuBar == &bar) return;
  PrepareToShow(&bar, screenPoint);
  m_menuBar = &bar;
  OpenWindow();
  Activate();
  UpdateWindow();
}

void MMenu::HideWithSubmenus() {
  if (!m_isUp) return;
  m_isUp = false;  // first, or the loss of the activation would cancel the whole chain
  OpenSubmenu(nullptr);
  HideWindow();
}

// --- Submenus

MMenu& MMenu::GetRootMenu() { return m_parentMenu ? m_parentMenu->GetRootMenu() : *this; }

// The event was posted, and the menu may have closed since.
void MMenu::OnSelectionChanged(MOnNotifyParams*) {
  if (m_isUp) OpenItemSubmenu();
}

void MMenu::OpenItemSubmenu() {
  // Without a current entry the open submenu stays. An entry that is disabled or has no submenu
  // closes it.
  if (const MMenuItem* item = GetCurrentItem()) OpenSubmenu(item->enabled ? item->GetSubmenu() : nullptr);
}

// Replaces the open submenu; null only closes it. At most one is open per menu, and asking for the
// one already open does nothing.
void MMenu::OpenSubmenu(MMenu* submenu) {
  if (submenu == m_openSubmenu) return;
  // The links are cut before hiding, so that events caused by the hiding no longer find the old
  // submenu in the chain.
  if (MMenu* previous = std::exchange(m_openSubmenu, nullptr)) {
    previous->m_parentMenu = nullptr;
    previous->HideWithSubmenus();
  }
  if (!submenu || submenu->m_isUp) return;

  submenu->PrepareToShow(this, {posX + sizeX, posY + GetItemRect(GetCurrentIndex()).top});
  // Linked before it opens, so that both know the activation stays in the family.
  submenu->m_parentMenu = this;
  m_openSubmenu = submenu;
  submenu->OpenWindow();
  // Takes the keyboard back from the new window. The submenu gets it only when the user goes
  // there, as in LeaveToTheRight.
  Activate();
}

// --- Input

bool MMenu::ProcessEvent(const MSystemEvent& event) {
  if (event.type == MSystemEvent::KeyDown && OnMenuKey(event)) return true;
  if (event.type == MSystemEvent::KeyUp && IsMenuKey(event.key)) return true;
  if (event.type == MSystemEvent::MouseMove && g_restingPointer) {
    // Consumed until the pointer really moves; after that the position is forgotten and moves
    // reach the list again.
    if (g_Windows->GetWindowSystem().GetCursorScreenPos() == *g_restingPointer) return true;
    g_restingPointer.reset();
  }
  if (event.type == MSystemEvent::MouseWheel && m_scrolls) return GetScrollBar().ProcessEvent(event);
  // The pointer in param2 is only compared with the menus of the chain, never followed, so it may
  // belong to any window.
  if (event.type == MSystemEvent::WindowFocus && event.param1 == 0) {
    if (m_isUp && flags.closeOnFocusLoss) OnActivationLost(reinterpret_cast<const MControl*>(event.param2));
    return false;
  }
  if (event.type == MSystemEvent::Hidden) {  // also by others, as when the owner closes
    m_isUp = false;
    OpenSubmenu(nullptr);
  }
  return MListBoxBase::ProcessEvent(event);
}

bool MMenu::OnMenuKey(const MSystemEvent& event) {
  // Entries are numbered along the rows. With 3 columns, index 7 is in column 7 % 3 = 1, so Left
  // stays in the list; index 6 is in column 0, and Left leaves the menu.
  const int32_t column = GetCurrentIndex() % GetColumnCount();
  switch (event.key) {
    case VK_RETURN:
    case VK_SPACE:
      // Its release would click the button that has opened the menu, or the dialog's default button.
      g_Windows->DropNextKeyUp(event.key);
      ExecuteCurrent();
      return true;
    case VK_ESCAPE: Cancel(); return true;
    // Within the columns the list moves.
    case VK_LEFT:
      if (column > 0) return false;
      LeaveToTheLeft(event);
      return true;
    case VK_RIGHT:
      // A submenu takes precedence over the next column: Right on such an entry opens it, even in
      // the middle of a row.
      if (column + 1 < GetColumnCount() && !(GetCurrentItem() && GetCurrentItem()->GetSubmenu())) return false;
      LeaveToTheRight(event);
      return true;
    default: return false;
  }
}

// From a submenu this goes back to the parent; from the menu of a bar the key is passed on, and
// the bar moves to the neighbouring entry. Any other menu just swallows the key.
void MMenu::LeaveToTheLeft(const MSystemEvent& event) {
  if (MMenu* parentMenu = m_parentMenu) {
    parentMenu->Activate();  // while the two are still linked
    parentMenu->OpenSubmenu(nullptr);
  } else if (m_menuBar) {
    DispatchEventTo(m_menuBar, event);
  }
}

void MMenu::LeaveToTheRight(const MSystemEvent& event) {
  const MMenuItem* item = GetCurrentItem();
  if (item && item->GetSubmenu()) {
    OpenItemSubmenu();
    if (m_openSubmenu) m_openSubmenu->Activate();
  } else if (m_menuBar) {
    DispatchEventTo(m_menuBar, event);
  }
}

void MMenu::SelectItemByUser(const MSystemEvent& event, int32_t index) {
  MListBoxBase::SelectItemByUser(event, index);
  // A press only selects; the release executes, so the user can still drag to another entry.
  if (event.type == MSystemEvent::LeftUp) ExecuteCurrent();
}

void MMenu::OnActivationLost(const MControl* nextWindow) {
  MMenu& rootMenu = GetRootMenu();
  // Under a bar, losing the activation isn't a reason to cancel: the bar decides when its menus
  // go.
  if (rootMenu.m_menuBar) return;
  // Moving between a menu and its submenu also counts as a loss for one of them. Only a window
  // outside the whole chain, or none, cancels.
  for (const MMenu* menu = &rootMenu; menu; menu = menu->m_openSubmenu) {
    if (menu == nextWindow) return;
  }
  Cancel();
}

// --- The end

void MMenu::ExecuteCurrent() {
  MMenuItem* item = GetCurrentItem();
  if (!item || !m_isUp) return;
  if (item->GetSubmenu()) return OpenItemSubmenu();
  if (!item->enabled) return;

  MMenu& rootMenu = GetRootMenu();
  // Stored in the root and before closing, because ShowModal, the owner and the bar's OnMenuClosed
  // all read the result from the menu that was shown.
  rootMenu.m_chosenItem = item;
  rootMenu.m_resultValue = item->value;
  item->notifyEvent.Post(&g_EventProcessor, {nullptr, item});
  rootMenu.CloseMenu(MModalValue::Ok);
}

void MMenu::Cancel() {
  if (m_isUp) GetRootMenu().CloseMenu(MModalValue::Cancel);
}

void MMenu::CloseMenu(MModalValue code) {
  // m_isUp stays true here. The bar answers by calling HideWithSubmenus, which would return at
  // once if the flag were already cleared.
  if (m_menuBar) {
    OpenSubmenu(nullptr);
    m_menuBar->DispatchEvent({.type = MSystemEvent::MenuClosed,
                              .param1 = reinterpret_cast<intptr_t>(this),
                              .param2 = static_cast<intptr_t>(code)});
  } else {
    // Cleared before closing, so that the loss of activation this brings doesn't lead to Cancel
    // and a second closing.
    m_isUp = false;
    OpenSubmenu(nullptr);
    Close(code);
  }
}
