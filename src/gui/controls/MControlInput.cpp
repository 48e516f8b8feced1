// The way of an event: mouse events go down to the control under the pointer or the one that holds the mouse, keys
// along the path to the focus, and what nobody wants comes back up. Any handler may delete any control, so each step
// asks whether this one still lives.
#include "gui/controls/MControl.h"
#include "gui/controls/MWindowData.h"
#include "gui/controls/controlLists.h"
#include "gui/style/MStyle.h"
#include "gui/system/MWindows.h"

namespace {

using Event = MSystemEvent;

MWindowSystem& System() { return g_Windows->GetWindowSystem(); }

// What belongs to one of the three buttons.
struct Button {
  Event::Type down, up, doubleClick;
  uint8_t modifier;
  // Pointers to members, so that one table serves every control: the flag and the events are
  // picked from the control at hand.
  bool MControlFlags::*isPressed;
  MEvent<MOnClickParams> MControl::*clickEvent, MControl::*doubleClickEvent;
};
constexpr Button kButtons[] = {
    {Event::LeftDown, Event::LeftUp, Event::LeftDoubleClick, MModifierLeftButton, &MControlFlags::leftPressed,
     &MControl::leftClickEvent, &MControl::leftDoubleClickEvent},
    {Event::RightDown, Event::RightUp, Event::RightDoubleClick, MModifierRightButton, &MControlFlags::rightPressed,
     &MControl::rightClickEvent, &MControl::rightDoubleClickEvent},
    {Event::MiddleDown, Event::MiddleUp, Event::MiddleDoubleClick, MModifierMiddleButton, &MControlFlags::middlePressed,
     &MControl::middleClickEvent, &MControl::middleDoubleClickEvent},
};

// Null for events that belong to no button, such as a move or the wheel.
const Button* FindButton(Event::Type type) {
  for (const Button& button : kButtons) {
    if (type == button.down || type == button.up || type == button.doubleClick) return &button;
  }
  return nullptr;
}

// Whether a press is going on that began on the control.
bool IsHeld(const MControl& control, const Event& event) {
  // Needs both signs: the flag tells that the press began on this control, the modifier that the
  // button is still down.
  return std::ranges::any_of(kButtons, [&](const Button& button) {
    return control.flags.*button.isPressed && event.modifiers & button.modifier;
  });
}

void PostWhenOverClient(MControl& control, MEvent<MOnClickParams>& click, const Event& event) {
  // The test is made in the control's own coordinates, while the handler gets those of the event.
  // Away from the client rectangle, as on a caption, nothing is posted.
  const MPoint point = control.ToOwn(event);
  if (control.clientRect.Contains(point.x, point.y)) {
    click.Post(&g_EventProcessor, {nullptr, &control, event.x, event.y});
  }
}

void ShowMouseState(MControl& control) {
  if (!control.flags.passive && control.flags.highlightOnHover) control.Invalidate();
}

bool IsArrow(int32_t key) { return key == VK_LEFT || key == VK_UP || key == VK_RIGHT || key == VK_DOWN; }

}  // namespace

// --- Routing

bool MControl::DispatchEvent(const MSystemEvent& event) {
  const MLifeGuard alive(*this);
  if (!alive) return false;
  bool isHandled;
  if (event.IsMouse()) {
    // The style is not asked here for mouse events: RouteMouseEvent does so itself, after it has
    // brought hovering up to date.
    isHandled = RouteMouseEvent(event);
  } else if (GetStyle().ProcessControlEvent(*this, event)) {
    isHandled = true;
  } else {
    isHandled = event.IsKeyboard() ? RouteKeyboardEvent(event) : ProcessOwnEvent(event);
  }
  // An event whose control died counts as handled, so that nobody goes on with it. One left over
  // is offered here at each level, as every parent called its child from its own DispatchEvent.
  return isHandled || !alive || ProcessLeftOverEvent(event);
}

bool MControl::DispatchEventTo(MControl* target, const MSystemEvent& event) {
  MSystemEvent moved = event;
  if (event.IsMouse()) {
    moved.x += originX + root->posX - target->originX - target->root->posX;
    moved.y += originY + root->posY - target->originY - target->root->posY;
  }
  return target->DispatchEvent(moved);
}

bool MControl::Notify(MSystemEvent::Type type) {
  const MPoint pointer = GetMousePosition();
  return DispatchEvent({.type = type, .x = pointer.x, .y = pointer.y, .modifiers = GetInputState()});
}

bool MControl::RouteMouseEvent(const MSystemEvent& event) {
  const MLifeGuard alive(*this);
  // Relies on the order of the event types: those up to MouseWheel bring hovering up to date
  // first. This can run handlers, hence the check that follows.
  if (event.type <= Event::MouseWheel) UpdateHover(event.x, event.y, nullptr);
  if (!alive || GetStyle().ProcessControlEvent(*this, event)) return true;
  if (PreprocessEvent(ChildAt(event.x, event.y), event) || !alive) return true;

  // The child that holds the mouse gets the event wherever the pointer is. If this control holds
  // it itself, no child is looked for.
  MControl* target = captureChild;
  if (!target && !HasCapture()) {
    target = ChildAt(event.x, event.y);
    // A child that takes no input at the moment leaves the event to this control.
    if (target && !(target->flags.acceptsInput && target->IsEnabled() && target->IsShowing())) target = nullptr;
  }
  if (target && (target->DispatchEvent(event) || !alive)) return true;

  const Button* button = FindButton(event.type);
  // A release without a press on this control is not processed, so pressing on one control and
  // letting go on another makes no click.
  const bool missedThePress = button && event.type == button->up && !(flags.*button->isPressed);
  const bool isHandled = !missedThePress && ProcessOwnEvent(event);
  // Only the last control on the way down sets the cursor; its parents had a target and leave it
  // alone.
  if (alive && !target) ApplyCursor(event.x - originX, event.y - originY);
  return isHandled;
}

bool MControl::RouteKeyboardEvent(const MSystemEvent& event) {
  const MLifeGuard alive(*this);
  // Runs at each level on the way down, so shortcuts for descendants are tried from the root
  // inward before the focused control sees the key.
  if (PreprocessEvent(focusedChild, event) || !alive) return true;
  // A control may be left with the focus when it is hidden, folded away, or disabled with all its siblings.
  const bool goesDown = root->focusedControl && focusedChild && focusedChild->flags.visible && !flags.collapsed &&
                        focusedChild->IsEnabled();
  return goesDown ? focusedChild->DispatchEvent(event) : ProcessOwnEvent(event);
}

bool MControl::ProcessOwnEvent(const MSystemEvent& event) {
  const MLifeGuard alive(*this);
  // The pressed flag is set before ProcessEvent and cleared after it, so ProcessEvent finds it set
  // for the press as well as for the release.
  ProcessButtonDown(event);
  if (!alive) return true;
  const bool isHandled = ProcessEvent(event);
  if (alive) ProcessButtonUp(event);
  return isHandled;
}

bool MControl::ProcessLeftOverEvent(const MSystemEvent& event) {
  // Comes after the control declined the event; the shortcuts meant for descendants had their turn
  // in PreprocessEvent.
  if (OfferToShortcuts(event, false)) return true;
  if (IsRoot()) {
    const MLifeGuard alive(*this);
    const MList<MControl*>& listeners = GetWindowData().unhandledEventControls;
    // Asked in the order they registered, and the first that takes the event ends the round. Count
    // is read anew each time, as a listener may change the list.
    for (int32_t i = 0; i < listeners.Count(); ++i) {
      if (listeners[i]->ProcessUnhandledEvent(event) || !alive) return true;
    }
    if (flags.helpKeyEnabled && event.IsKeyDown(VK_F1)) {
      // Help is for what lies under the pointer, not for what has the focus.
      MControl* target = DeepestChildAt(event.x, event.y);
      target->ShowHelp(MHelpMode::Key, target);
      return true;
    }
  }
  // In a window that claims clicks, a press nobody wanted still counts as handled.
  return event.IsPress() && !flags.keepsEnabled && root->flags.claimsClicks;
}

bool MControl::OfferToShortcuts(const MSystemEvent& event, bool forDescendant) {
  if (event.type == Event::KeyDown) {
    return shortcuts.PostKey(&g_EventProcessor,
                             {nullptr, this, event.key, event.modifiers, event.x, event.y, forDescendant});
  }
  // The release of a key starts nothing, but is reported as taken if the press would match, so
  // that both meet the same answer.
  if (event.type != Event::KeyUp) return false;
  return forDescendant ? shortcuts.MatchesDescendantKey(event.key, event.modifiers)
                       : shortcuts.MatchesOwnKey(event.key, event.modifiers);
}

void MControl::RegisterForUnhandledEvents() {
  MList<MControl*>& listeners = GetWindowData().unhandledEventControls;
  // Taken out first, so that registering twice leaves one entry, now the last in line.
  RemoveFromList(listeners, this);
  listeners.Append(this);
}

void MControl::SetDefaultButton() {
  flags.defaultButton = true;
  SetFont(MStdFont::Bold);
  RegisterForUnhandledEvents();
}

// --- What every control does with an event

bool MControl::PreprocessEvent(MControl*, const MSystemEvent& event) {
  switch (event.type) {
    case Event::LeftUp:
      if (!flags.dragging) return false;
      GetWindowData().drag.End(event.x, event.y);
      return true;
    case Event::MouseMove:
      if (!flags.dragging) return false;
      GetWindowData().drag.Follow(event.x, event.y);
      return true;
    case Event::KeyDown:
    case Event::KeyUp:
      // Cursors tell what the modifier keys would do.
      if (IsRoot()) UpdateCursor();
      return OfferToShortcuts(event, true);
    default: return false;
  }
}

bool MControl::ProcessEvent(const MSystemEvent& event) {
  if (event.type == Event::WindowFocus) {
    // A window stays open when the focus goes while a window it owns is open. The event is still
    // reported as unhandled.
    if (!event.param1 && IsRoot() && flags.closeOnFocusLoss && flags.windowOpen && !FindOpenOwnedWindow()) {
      Close(MModalValue::Cancel);
    }
    return false;
  }
  if (event.type == Event::MouseWheel && IsRoot() && GetWindowData().scrolling)
    return GetWindowData().scrolling->TurnWheel(event);
  if (event.type != Event::KeyDown && event.type != Event::KeyUp) return false;
  const bool closes = event.key == VK_ESCAPE && root->flags.closeOnEscape;
  if (!closes && event.key != VK_TAB && !IsArrow(event.key)) return false;
  // The focus moves or the window closes on the press alone; the release is only claimed, or one
  // keystroke would act twice.
  if (event.type == Event::KeyUp) return true;

  if (closes) {
    root->OnCloseButton();
  } else if (event.key == VK_TAB ? event.HasShift() : event.key == VK_LEFT || event.key == VK_UP) {
    FocusPrevious();
  } else {
    FocusNext();
  }
  return true;
}

bool MControl::ProcessUnhandledEvent(const MSystemEvent& event) {
  // Base behaviour for a press that nobody took: the root lets its window be resized or moved by
  // it.
  if (!IsRoot() || event.type != Event::LeftDown || flags.collapsed || GetWindowData().backgroundBitmap) {
    return false;
  }
  if (const uint8_t edges = HitTestResizeBorder(event.x, event.y)) {
    // ProcessButtonDown captures the mouse on a press, so the hold is given up before the resizing
    // begins.
    ReleaseCapture();
    BeginResize(event.x, event.y, edges);
    return true;
  }
  // A window that claims clicks can be moved only by its caption, others by any free spot.
  if (flags.hostAttached || (flags.claimsClicks && !GetStyle().IsInCaption(*this, {event.x, event.y}))) return false;
  ReleaseCapture();
  BeginMove(event.x, event.y);
  return true;
}

void MControl::ProcessButtonDown(const MSystemEvent& event) {
  // A double click goes this way too: it also puts a button down, and its release must find the
  // flag set.
  if (const Button* button = FindButton(event.type); button && event.type != button->up) {
    if (event.IsPress()) {
      const MLifeGuard alive(*this);
      // Moving the focus runs handlers, which may delete this control.
      SetFocus();
      if (!alive) return;
    }
    if (event.type == Event::LeftDown && flags.clickable) PostWhenOverClient(*this, leftPressEvent, event);
    // From here on the release comes to this control even if the pointer has left it by then.
    CaptureMouse();
    flags.*button->isPressed = true;
    ShowMouseState(*this);
  } else if (event.type == Event::MouseEnter) {
    ShowMouseState(*this);
  } else if (event.type == Event::FocusGained || event.type == Event::FocusLost) {
    if (!flags.passive) Invalidate();
  } else if (event.type == Event::WindowFocus) {
    flags.customCursor = event.param1 != 0;
    if (flags.customCursor) UpdateCursor();
  }
}

void MControl::ProcessButtonUp(const MSystemEvent& event) {
  const Button* button = FindButton(event.type);
  if (button && event.type == button->up) {
    // Cleared before IsHeld is asked, so that only the other buttons count there.
    flags.*button->isPressed = false;
    ShowMouseState(*this);
    PostWhenOverClient(*this, this->*button->clickEvent, event);
    // When left is let go while right is still down from a press here, the mouse stays captured
    // until right goes up.
    if (!IsHeld(*this, event)) ReleaseParentCapture();
  } else if (button && event.type == button->doubleClick) {
    PostWhenOverClient(*this, this->*button->doubleClickEvent, event);
  } else if (event.type == Event::MouseLeave) {
    // Forgets the presses, so that a button let go later makes no click here.
    flags.leftPressed = flags.middlePressed = flags.rightPressed = false;
    ShowMouseState(*this);
  }
}

// --- Dropped files

bool MControl::RouteDroppedFiles(const MStringList& files) {
  if (!IsInputAllowed()) return false;
  const MPoint pointer = GetMousePosition();
  // Starts at the innermost control under the pointer and climbs to the first that accepts files.
  // With none, the files are refused.
  MControl* taker = DeepestChildAt(pointer.x, pointer.y);
  while (taker && !taker->flags.acceptsDroppedFiles) taker = taker->parent;
  return taker && taker->DropFiles(files);
}

// Passes the files on up; at the root the answer is false. A control that can use them has to
// replace this.
bool MControl::DropFiles(const MStringList& files) { return parent && parent->DropFiles(files); }

// --- Holding the mouse

void MControl::SetCapture(MControl* child) {
  SetHoveredChild(child);
  // Goes up to the root and clears captureChild on the way, so the child can be stored only
  // afterwards.
  CaptureMouse();
  captureChild = child;
}

void MControl::CaptureMouse() {
  // Null means that this control holds the mouse itself. SetCapture in each ancestor then stores
  // the child that leads here.
  captureChild = nullptr;
  if (parent) return parent->SetCapture(this);
  System().SetMouseCapture(*this, true);
}

// Called from parent to parent, it clears the whole path above the control that let go, and the
// root then gives the mouse back to the system.
void MControl::ReleaseCapture() {
  captureChild = nullptr;
  ReleaseParentCapture();
}

void MControl::ReleaseParentCapture() {
  if (parent) return parent->ReleaseCapture();
  System().SetMouseCapture(*this, false);
}

// True only for the end of the path. The root has no parent and gets false even when it captured
// the mouse itself.
bool MControl::HasCapture() const { return parent && parent->captureChild == this && !captureChild; }

void MControl::OnCaptureLost() {
  const MLifeGuard alive(*this);
  // The innermost control hears of the loss first, while the path down to it still stands.
  if (captureChild) captureChild->OnCaptureLost();
  if (!alive) return;
  if (flags.dragging) GetWindowData().drag.Abandon();
  captureChild = nullptr;
  // Walks down the hovered path and takes it apart, since each step empties the hoveredChild it
  // follows.
  for (MControl* control = this; control; control = std::exchange(control->hoveredChild, nullptr)) {
    if (std::exchange(control->flags.mouseInside, false)) ShowMouseState(*control);
  }
  Notify(Event::MouseLeave);
  if (!alive) return;
  const MPoint pointer = GetMousePosition();
  if (!IsShowing() || !HitTest(pointer.x, pointer.y)) return;
  // What is under the pointer lights up again, without waiting for a move.
  for (MControl* control = this; control; control = control->hoveredChild) {
    const MLifeGuard isThere(*control);
    if (control != this && !(control->flags.acceptsInput && control->IsEnabled())) break;
    // Sets hoveredChild, which the loop takes as its next step, so the path is built again level
    // by level.
    control->UpdateHover(pointer.x, pointer.y, nullptr);
    if (!isThere) break;
  }
}

// --- Hovering

void MControl::SetHoveredChild(MControl* child) {
  if (child == hoveredChild) return;
  // The new child is already stored when the old one hears that the mouse left, so handlers see
  // the new state and OnMouseLeave does not wipe it.
  if (MControl* left = std::exchange(hoveredChild, child)) left->OnMouseLeave();
}

void MControl::UpdateHover(int32_t x, int32_t y, MControl* child) {
  // While a button is held or a drag goes on, the hover state stays frozen; OnCaptureLost brings
  // it up to date later.
  if (captureChild || flags.dragging || HasCapture()) return;
  const MLifeGuard alive(*this);
  SetHoveredChild(child ? child : ChildAt(x, y));
  if (!alive) return;
  const bool isInside = System().GetKind() & MWindowSystem::TracksPointer || HitTest(x, y);
  // Enter and leave are told only on a change, not on each move.
  if (isInside != flags.mouseInside) isInside ? OnMouseEnter() : OnMouseLeave();
}

void MControl::OnMouseEnter() {
  flags.mouseInside = true;
  if (parent) {
    parent->hoveredChild = this;
  } else {
    System().TrackMouseLeave(*this, true);
  }
  Notify(Event::MouseEnter);
}

void MControl::OnMouseLeave() {
  const MLifeGuard alive(*this);
  if (!parent) System().TrackMouseLeave(*this, false);
  // The children leave first, so the events run from the innermost control outward.
  SetHoveredChild(nullptr);
  if (!alive) return;
  flags.mouseInside = false;
  captureChild = nullptr;
  // Only if the parent still points here: coming from SetHoveredChild, it may already name a
  // sibling.
  if (parent && parent->hoveredChild == this) parent->hoveredChild = nullptr;
  Notify(Event::MouseLeave);
}

// --- The pointer

MStdCursor MControl::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  if (IsRoot()) {
    const uint8_t edges = HitTestResizeBorder(x, y);
    // A side together with the top or bottom is a corner, which gets the Size cursor.
    const bool isSide = edges & (MEdgeLeft | MEdgeRight), isEnd = edges & (MEdgeTop | MEdgeBottom);
    if (isSide) return isEnd ? MStdCursor::Size : MStdCursor::ArrowLR;
    return isEnd ? MStdCursor::ArrowUD : MStdCursor::Arrow;
  }
  if (flags.clickable) return MStdCursor::Link;
  if (!flags.passive) return MStdCursor::Arrow;
  // A passive control shows what its parent would show there. The point is moved to the parent's
  // coordinates: x 5 with origins 40 and 30 becomes 15.
  return parent->GetCursorAt(x + originX - parent->originX, y + originY - parent->originY, custom);
}

void MControl::ApplyCursor(int32_t x, int32_t y) {
  MCursor* cursor = nullptr;
  MStdCursor kind = g_Windows->GetGlobalCursor();
  // A global cursor beats that of any control. Without customCursor, which follows the window's
  // focus, the plain arrow is shown.
  if (kind == MWindows::kNoCursor) kind = root->flags.customCursor ? GetCursorAt(x, y, &cursor) : MStdCursor::Arrow;
  if (!cursor) cursor = GetStyle().GetCursor(kind);
  if (cursor) System().SetCursor(*cursor);
}

void MControl::UpdateCursor() {
  const MPoint pointer = GetMousePosition();
  if (!HitTest(pointer.x, pointer.y)) return;
  MControl& under = *DeepestChildAt(pointer.x, pointer.y);
  under.ApplyCursor(pointer.x - under.originX, pointer.y - under.originY);
}

MPoint MControl::GetMousePosition() const { return System().GetCursorClientPos(*root); }

MPoint MControl::GetMousePositionInControl() const {
  const MPoint pointer = GetMousePosition();
  return {pointer.x - originX, pointer.y - originY};
}

MPoint MControl::GetScreenPosition() const {
  const MRect window = System().GetWindowRect(*root);
  // Origins count from the window's corner, so adding the window's place on the screen is enough.
  return {window.left + originX, window.top + originY};
}

bool MControl::SetMousePosition(int32_t x, int32_t y) {
  // In tablet mode the pointer is left where it is, and the caller learns so from the result.
  if (g_TabletMode) return false;
  System().SetCursorClientPos(*root, {originX + x, originY + y});
  return true;
}

uint8_t GetInputState() { return System().GetMouseKeyState(); }
