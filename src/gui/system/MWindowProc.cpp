/*
 * Takes the messages of a window, finds its control and lets HandleMessage sort them: mouse
 * messages through a table, the others through a switch. Mouse and key input becomes an event that
 * reaches the control only after checks of what is allowed, and RaiseHand comes before the
 * dispatch. Calls into a control may delete it, so steps that need it afterwards hold an
 * MLifeGuard. Two nested shields in MWindowProc separate a failing handler from a refused message.
 */
#include "gui/system/MWindowProc.h"

#include <algorithm>
#include <optional>

#include "core/ShieldEntry.h"
#include "core/containers/MStringList.h"
#include "core/events/MEventProcessor.h"
#include "gui/system/MMSWindowsWindowDescriptor.h"
#include "gui/system/MMessageLoopCounter.h"
#include "gui/system/MWindowSystemMSWindows.h"
#include "gui/system/MWindows.h"
#include "gui/system/nativeTypes.h"
#include "io/files/MFile.h"
#include "platform/windows/windows.h"

namespace {

using System = MWindowSystemMSWindows;

// --- The mouse

struct MouseMessage {
  uint32_t message;
  MSystemEvent::Type type;
  bool isActivating = false;
  std::optional<MSystemEvent::Type> otherwise = std::nullopt;  // what follows when nobody handles it
};

constexpr MouseMessage kMouseMessages[] = {
    {WM_MOUSEMOVE, MSystemEvent::MouseMove},
    {WM_MOUSEWHEEL, MSystemEvent::MouseWheel},
    {WM_LBUTTONDOWN, MSystemEvent::LeftDown, true},
    {WM_RBUTTONDOWN, MSystemEvent::RightDown, true},
    {WM_MBUTTONDOWN, MSystemEvent::MiddleDown, true},
    {WM_LBUTTONUP, MSystemEvent::LeftUp},
    {WM_RBUTTONUP, MSystemEvent::RightUp},
    {WM_MBUTTONUP, MSystemEvent::MiddleUp},
    {WM_LBUTTONDBLCLK, MSystemEvent::LeftDoubleClick, true, MSystemEvent::LeftDown},
    {WM_RBUTTONDBLCLK, MSystemEvent::RightDoubleClick, true, MSystemEvent::RightDown},
    {WM_MBUTTONDBLCLK, MSystemEvent::MiddleDoubleClick, true, MSystemEvent::MiddleDown},
};

MSystemEvent MakeEventAtCursor(MControl& control, MSystemEvent::Type type) {
  const MPoint position = control.GetMousePosition();
  return {.type = type, .x = position.x, .y = position.y, .modifiers = System::Of(control).GetMouseKeyState()};
}

MSystemEvent MakeMouseEvent(MControl& control, MSystemEvent::Type type, const MSG& message) {
  // The wheel message gives its position in screen coordinates, unlike the other mouse messages,
  // so the position is read from the cursor. The upper word of wParam is signed: 0xFF88 is -120.
  if (type == MSystemEvent::MouseWheel) {
    MSystemEvent event = MakeEventAtCursor(control, type);
    event.wheelDelta = static_cast<int16_t>(HIWORD(message.wParam));
    return event;
  }
  // Coordinates are signed, because a captured mouse can be left of or above the window: 0xFFFB is
  // -5. Mouse messages do not report the Alt key, so that bit comes from the key state.
  return {.type = type,
          .x = static_cast<int16_t>(LOWORD(message.lParam)),
          .y = static_cast<int16_t>(HIWORD(message.lParam)),
          .modifiers = ToModifiers((LOWORD(message.wParam) & ~MK_ALT) | (GetInputKeyState() & MK_ALT))};
}

bool IsActiveAt(MControl& control, const MSystemEvent& event) {
  return control.flags.customCursor || control.DeepestChildAt(event.x, event.y)->flags.menuOpen;
}

// True means that the event is used up; false, that it was refused or that the control left it.
// Where IsActiveAt says no, an event gets through only if its message activates, as a button press
// does, or the control has inputWhileInactive, and it then activates the control first. A plain
// move otherwise just updates the cursor.
bool WndProcMouse(MControl& control, const MSystemEvent& event, bool isActivating) {
  return ShieldEntry("WndProcMouse", false, [&] {
    System& system = System::Of(control);
    const bool isAllowed = system.IsMouseInputOn() && control.IsInputAllowed();
    const bool isActive = isAllowed && IsActiveAt(control, event);
    if (!isAllowed || (!isActive && !isActivating && !control.flags.inputWhileInactive)) {
      control.UpdateCursor();
      return false;
    }
    const MLifeGuard alive(control);
    if (!isActive) control.Activate();
    // The control is gone, so the event counts as used up and no follow-up is sent to it.
    if (!alive) return true;
    // This has to come before the next check, or the double click would itself be swallowed by the
    // guard.
    if (event.type == MSystemEvent::LeftDoubleClick) system.GetOwner().EndHideGuard();
    if (event.type != MSystemEvent::MouseMove && !system.GetOwner().IsHideGuardOver()) return true;
    return control.DispatchEvent(event);
  });
}

bool DispatchMouse(MControl& control, const MouseMessage& kind, const MSG& message) {
  const MLifeGuard alive(control);
  if (WndProcMouse(control, MakeMouseEvent(control, kind.type, message), kind.isActivating)) return true;
  // A double click that nobody used is tried again as a press of the same button, at the place
  // where the cursor is now.
  return alive && kind.otherwise && WndProcMouse(control, MakeEventAtCursor(control, *kind.otherwise), true);
}

bool OnMouse(MControl& control, const MouseMessage& kind, const MSG& message) {
  // A move counts as the user's doing only while a button is held.
  if (kind.type != MSystemEvent::MouseMove || (LOWORD(message.wParam) & MK_BUTTONS)) RaiseHand();
  return DispatchMouse(control, kind, message);
}

// --- Keys and the focus

LRESULT OnKey(MControl& control, MSystemEvent::Type type, const char* activity, const MSG& message) {
  if (!System::Of(control).IsKeyboardInputOn()) return 0;
  RaiseHand();
  return ShieldEntry(activity, LRESULT{0}, [&] {
    MSystemEvent event = MakeEventAtCursor(control, type);
    (type == MSystemEvent::Character ? event.character : event.key) = LOWORD(message.wParam);
    if (System::Of(control).GetOwner().IsKeyEventDropped(event)) return LRESULT{1};
    // What the control leaves goes to the system, which keeps standard keys such as Alt+F4
    // working.
    return control.DispatchEvent(event) ? 1
                                        : DefWindowProcW(message.hwnd, message.message, message.wParam, message.lParam);
  });
}

void OnFocusGained(MControl& control) {
  const MLifeGuard alive(control);
  control.Activate();
  if (alive && control.IsInputAllowed()) control.DispatchEvent({.type = MSystemEvent::WindowFocus, .param1 = 1});
}

// The mixers of some hosts take the focus as soon as the mouse is over them.
bool IsMouseOverMixer() {
  return FromNativeText(GetWindowTextW(WindowFromPoint(GetCursorPos()))).FindNoCase("mixer") >= 0;
}

void OnFocusLost(MControl& control, HWND successor) {
  // The control is activated again and gets no event about the loss.
  if (control.flags.windowOpen && control.flags.keepActive && IsMouseOverMixer()) return control.Activate();
  MControl* other = System::GetControlOf(successor);
  // The event names the successor only if it is a window of the same owner; otherwise param2 is
  // null.
  if (!System::Of(control).GetOwner().IsOwnWindow(other)) other = nullptr;
  control.DispatchEvent({.type = MSystemEvent::WindowFocus, .param2 = reinterpret_cast<intptr_t>(other)});
}

// --- The window

void OnSize(MControl& control, const MSG& message) {
  if (message.wParam == SIZE_RESTORED) {
    control.ApplyWindowSize(LOWORD(message.lParam), HIWORD(message.lParam));
  } else if (message.wParam == SIZE_MAXIMIZED) {
    // The system's maximized state is undone and the window is laid over the work area as a normal
    // one. The new size then arrives as SIZE_RESTORED and is applied above.
    ShowWindow(message.hwnd, SW_SHOWNORMAL);
    SetWindowPos(message.hwnd, ToNativeRect(control.GetScreenWorkArea()));
  }
}

// Only the right and the bottom edge give way, whichever is dragged.
void OnSizing(const MControl& control, RECT& rect) {
  // The sums are in 64 bits, so a maximum of the largest int32_t does not overflow. With 200 and
  // 800 as limits, an extent of 900 becomes 801 and one of 100 becomes 201. If the limits
  // contradict each other, the lower one wins.
  const auto limit = [](int64_t extent, int64_t least, int64_t most) {
    return static_cast<int32_t>(std::max(least + 1, std::min(most + 1, extent)));
  };
  const MSize most = control.GetMaximalSize();
  rect.right = rect.left + limit(rect.Width(), control.minimalSizeX, most.width);
  rect.bottom = rect.top + limit(rect.Height(), control.minimalSizeY, most.height);
}

void OnPaint(MControl& control, HWND window) {
  const RECT area = BeginPaint(window);
  if (area.IsEmpty()) return;
  // Done with each paint, so a changed flag takes effect when the window is next painted.
  DragAcceptFiles(window, control.flags.acceptsDroppedFiles);
  System::Of(control).PaintWindow(control, area);
}

void OnDropFiles(MControl& control, WPARAM drop) {
  MStringList files;
  for (const std::u16string& file : DragQueryFiles(drop)) files.Append(MFile::NormalizePath(FromNativeText(file)));
  if (files.IsEmpty()) return;
  RaiseHand();
  control.RouteDroppedFiles(files);
}

LRESULT HandleMessage(MControl& control, const MSG& message) {
  const auto* mouse = std::ranges::find(kMouseMessages, message.message, &MouseMessage::message);
  if (mouse != std::end(kMouseMessages)) return OnMouse(control, *mouse, message);

  switch (message.message) {
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
      return OnKey(control, MSystemEvent::KeyDown, "Processing keyboard event MSystemEvent::KeyDown", message);
    case WM_KEYUP:
    case WM_SYSKEYUP:
      return OnKey(control, MSystemEvent::KeyUp, "Processing keyboard event MSystemEvent::KeyUp", message);
    case WM_CHAR:
      return OnKey(control, MSystemEvent::Character, "Processing keyboard event MSystemEvent::Character", message);
    case WM_SETFOCUS: OnFocusGained(control); break;
    case WM_KILLFOCUS: OnFocusLost(control, message.wParam); break;
    case WM_CAPTURECHANGED: control.OnCaptureLost(); break;
    case WM_MOUSELEAVE:
      if (System::Of(control).IsMouseInputOn()) control.OnMouseLeave();
      break;
    case WM_SIZE: OnSize(control, message); break;
    case WM_SIZING: OnSizing(control, *reinterpret_cast<RECT*>(message.lParam)); break;
    case WM_PAINT: OnPaint(control, message.hwnd); break;
    case WM_CLOSE: control.CloseTree(); break;
    case WM_DROPFILES: OnDropFiles(control, message.wParam); break;
    case WM_TIMER:
      // The timer's number is the address of its control, which need not be the one that has the
      // window.
      if (message.wParam) reinterpret_cast<MControl*>(message.wParam)->OnTimer();
      break;
    case MMessageEndModal: MMSWindowsWindowDescriptor::Of(control)->isModalEnded = true; break;
    case MMessageInvalidate: reinterpret_cast<MControl*>(message.lParam)->Invalidate(); break;
    case MMessageShow: System::Of(control).ShowWindow(control); break;
    case MMessageHide: System::Of(control).HideWindow(control); break;
    default: return DefWindowProcW(message.hwnd, message.message, message.wParam, message.lParam);
  }
  return 0;
}

}  // namespace

MEvent<MOnItemParams<bool>> g_HandEvent;

static bool g_IsHandRaised = false;

void RaiseHand() {
  g_IsHandRaised = true;
  g_HandEvent.Raise({nullptr, nullptr, true});
}

void RestHand() {
  // While a button is held the flag stays set, so a later call can still report the end.
  if (!g_IsHandRaised || (GetInputKeyState() & MK_BUTTONS)) return;
  g_IsHandRaised = false;
  ShieldEntry("RestHand", [] { g_HandEvent.Raise({nullptr, nullptr, false}); });
}

LRESULT MWindowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
  MControl* control = System::GetControlOf(window);
  if (!control) return DefWindowProcW(window, message, wParam, lParam);
  // The whole window is client area, and is never erased.
  if (message == WM_DESTROY || message == WM_ERASEBKGND || message == WM_NCHITTEST) return 1;

  // A paint that is refused stays due.
  return ShieldEntry("MWindowProc", LRESULT{1}, [&] {
    // Throws before the message is handled, so the outer shield answers 1 and no events run.
    MMessageLoopCounter::CheckNested();
    // A handler that fails gives 0 here, and the posted events below still get their turn.
    const LRESULT result = ShieldEntry("MWindowProc (messages)", LRESULT{0}, [&] {
      return HandleMessage(*control, {window, message, wParam, lParam});
    });
    // With no loop counted, as when a host fetches the messages, nobody else would run the posted
    // events.
    if (!MMessageLoopCounter::IsAnyRunning()) g_EventProcessor.ExecuteEvents();
    return result;
  });
}
