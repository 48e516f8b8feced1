/*
 * Gives window controls their native windows and runs the message loops in which those windows'
 * messages are handled. A control and its window find each other over two links: the descriptor in
 * the control's properties holds the handle, and the window's user data holds the control's
 * address, which GetControlOf reads back. RegisterWindowClass comes before the first
 * CreateNativeWindow, since it sets the class name and the owner. RunModal and ProcessMessages
 * enter themselves in m_innerLoops, where CancelLoopsOf finds what still runs for an editor.
 * Showing, hiding, delayed invalidation and waking go through posted messages when they can't act
 * at once.
 */
#include "gui/system/MWindowSystemMSWindows.h"

#include "core/ShieldEntry.h"
#include "core/events/MEventProcessor.h"
#include "graphics/MAlphaMask.h"
#include "gui/controls/MWindowData.h"
#include "gui/system/MMSWindowsWindowDescriptor.h"
#include "gui/system/MMessageLoopCounter.h"
#include "gui/system/MWin32Cursor.h"
#include "gui/system/MWindowProc.h"
#include "gui/system/MWindows.h"
#include "gui/system/nativeTypes.h"
#include "platform/windows/windowThread.h"
#include "platform/windows/windows.h"

namespace {

using Descriptor = MMSWindowsWindowDescriptor;

constexpr int32_t kRegionThreshold = 100;
constexpr int32_t kScreenFrameWidth = 4;

// These keep one call of ProcessMessages short while messages keep coming.
constexpr int32_t kMostMessages = 1024;
constexpr int32_t kMostBackgroundMessagesInARow = 11;

// 0, which the platform ignores, for a control without a native window.
HWND HandleOf(MControl& window) {
  const Descriptor* descriptor = Descriptor::Of(window);
  return descriptor ? descriptor->window : 0;
}

// The control's address serves as window user data, timer id and message parameter, so
// RemovePostedMessages can find what was posted for a control by this one value.
LPARAM ToParameter(MControl& control) { return reinterpret_cast<LPARAM>(&control); }

// Right and bottom lie just outside: position (10, 20) with size 300 x 200 gives {10, 20, 310,
// 220}.
RECT MakeRect(MPoint position, MSize size) {
  return {position.x, position.y, position.x + size.width, position.y + size.height};
}

void Dispatch(const MSG& message) {
  // Has to come before the dispatch: it turns key presses into the character messages that text
  // input needs.
  TranslateMessage(message);
  DispatchMessageW(message);
}

// A handler that throws ends neither the loop nor the events behind it.
void ExecuteAllEvents() {
  // A throw makes ShieldEntry return its fallback, false, and the loop calls ExecuteEvents again
  // until one run comes through.
  while (!ShieldEntry("MEventProcessor::ExecuteEvents", false, [] {
    g_EventProcessor.ExecuteEvents();
    return true;
  })) {
  }
}

}  // namespace

uint8_t ToModifiers(uint32_t keyState) {
  constexpr std::pair<KeyState, MModifiers> kBits[] = {{MK_LBUTTON, MModifierLeftButton},
                                                       {MK_MBUTTON, MModifierMiddleButton},
                                                       {MK_RBUTTON, MModifierRightButton},
                                                       {MK_CONTROL, MModifierCtrl},
                                                       {MK_ALT, MModifierAlt},
                                                       {MK_SHIFT, MModifierShift}};
  uint8_t modifiers = 0;
  // Bits without a row in the table are dropped; MK_CONTROL | MK_LBUTTON gives MModifierCtrl |
  // MModifierLeftButton.
  for (const auto& [state, modifier] : kBits) {
    if (keyState & state) modifiers |= modifier;
  }
  return modifiers;
}

// The platform keeps a class that still has windows, so they must be destroyed first, as the
// destructor of MWindows does.
MWindowSystemMSWindows::~MWindowSystemMSWindows() { UnregisterClassW(m_className); }

MWindowSystem::Description MWindowSystemMSWindows::GetDescription() const {
  return {0, "Win32 native window-system", "Vantorel"};
}

uint16_t MWindowSystemMSWindows::RegisterWindowClass(MWindows& owner) {
  m_owner = &owner;
  SetFlags(true, true);
  // The object's address makes the name differ between window systems that live at the same time;
  // 0x1A2B3C gives "MWindow001A2B3C".
  m_className = ToNativeText("MWindow" + MString::FromUInt64(reinterpret_cast<uintptr_t>(this), 16, 8, '0').ToUpper());
  return RegisterClassExW(m_className, MWindowProc);
}

MRect MWindowSystemMSWindows::GetWorkArea(const MPoint* point) {
  const POINT place = point ? POINT{point->x, point->y} : POINT();
  return FromNativeRect(GetWorkAreaNear(point ? &place : nullptr));
}

void MWindowSystemMSWindows::SetFlags(bool mouse, bool keyboard) {
  m_isMouseInputOn = mouse;
  m_isKeyboardInputOn = keyboard;
}

MControl* MWindowSystemMSWindows::GetControlOf(HWND window) {
  // User data means something else in a foreign window, so the window procedure is compared before
  // the value is taken for a control.
  const bool isOurs = GetWindowLongW(window, GWL_WNDPROC) == reinterpret_cast<intptr_t>(MWindowProc);
  return isOurs ? reinterpret_cast<MControl*>(GetWindowLongW(window, GWL_USERDATA)) : nullptr;
}

// The control must have its descriptor, as it does between CreateNativeWindow and
// DestroyNativeWindow; there is no null check here.
MWindowSystemMSWindows& MWindowSystemMSWindows::Of(MControl& window) { return Descriptor::Of(window)->system; }

// --- The life of a window

void MWindowSystemMSWindows::CreateNativeWindow(MControl& window, const MString& title, bool appWindow, MPoint position,
                                                MSize size, int32_t) {
  // A control may come here with a window it already has; the old window and its descriptor go
  // before the new descriptor is inserted.
  DestroyNativeWindow(window);
  if (!window.properties.Insert(Descriptor::kKey, std::make_unique<Descriptor>(*this))) return;
  // A window that isn't an application window gets the tool window style, which keeps it out of
  // the taskbar.
  const uint32_t style = appWindow ? WS_EX_TOPMOST : WS_EX_TOPMOST | WS_EX_TOOLWINDOW;
  const HWND handle = CreateWindowExW(style, m_className, ToNativeText(title), MakeRect(position, size));
  Descriptor::Of(window)->window = handle;
  // Until this is stored, GetControlOf gives null for the window, so messages sent during its
  // creation find no control.
  SetWindowUserData(handle, ToParameter(window));
}

void MWindowSystemMSWindows::DestroyNativeWindow(MControl& window) {
  if (const HWND handle = HandleOf(window)) {
    const MMessageLoopCounter counter;
    // DestroyWindow sends messages before it returns; the descriptor is removed only afterwards,
    // so their handlers can still look it up.
    DestroyWindow(handle);
  }
  window.properties.Remove(Descriptor::kKey);
}

// Must run before a control is deleted, or a message still in the queue would carry a dangling
// pointer.
void MWindowSystemMSWindows::ForgetControl(MControl& control) { RemovePostedMessages(ToParameter(control)); }

void MWindowSystemMSWindows::SetParentWindow(MControl& window, MControl* parent, bool apply) {
  if (apply) SetParent(HandleOf(window), parent ? HandleOf(*parent) : 0);
}

bool MWindowSystemMSWindows::AttachToHostWindow(MControl& window, HWND host, int32_t) {
  Descriptor* descriptor = Descriptor::Of(window);
  if (!descriptor) return false;
  const MMessageLoopCounter counter;
  const bool isInside = SetParent(descriptor->window, host);
  // ActivateWindow reads this to tell whether the window sits in a host; after a failed SetParent
  // it is 0.
  descriptor->hostWindow = isInside ? host : 0;
  return isInside;
}

HWND MWindowSystemMSWindows::GetNativeWindowHandle(MControl& window) { return HandleOf(window); }

// --- Place and look

bool MWindowSystemMSWindows::IsWindowVisible(MControl& window) { return ::IsWindowVisible(HandleOf(window)); }

void MWindowSystemMSWindows::SetWindowTitle(MControl& window) {
  SetWindowTextW(HandleOf(window), ToNativeText(window.GetTitle()));
}

void MWindowSystemMSWindows::SetWindowPosition(MControl& window, MPoint position) {
  if (!HandleOf(window)) return;
  const MMessageLoopCounter counter;
  // SWP_NOSIZE makes the platform ignore the empty size of this rectangle.
  SetWindowPos(HandleOf(window), MakeRect(position, {}), SWP_NOSIZE);
  window.posX = position.x;
  window.posY = position.y;
}

void MWindowSystemMSWindows::SetWindowSize(MControl& window, MSize size) {
  if (!HandleOf(window)) return;
  const MMessageLoopCounter counter;
  // The control takes its size before the native window does, so a paint during SetWindowPos
  // already fits the back buffer to the new size.
  window.ApplyWindowSize(size.width, size.height);
  SetWindowPos(HandleOf(window), MakeRect({}, size), SWP_NOMOVE);
}

void MWindowSystemMSWindows::SetWindowRect(MControl& window, const MRect& rect) {
  if (!HandleOf(window)) return;
  const MMessageLoopCounter counter;
  const RECT native = ToNativeRect(rect);
  window.posX = rect.left;
  window.posY = rect.top;
  window.ApplyWindowSize(native.Width(), native.Height());
  SetWindowPos(HandleOf(window), native);
}

void MWindowSystemMSWindows::SetWindowRegion(MControl& window, const MAlphaMask& mask) {
  std::vector<RECT> region;
  for (const MRect& run : mask.ToRegion(kRegionThreshold)) {
    // Most rows are like the one above them.
    const RECT rect = ToNativeRect(run);
    RECT* last = region.empty() ? nullptr : &region.back();
    // Rectangles merge only when they have the same sides and touch: {0, 0, 50, 1} and {0, 1, 50,
    // 2} become {0, 0, 50, 2}. Rows that split into the same two runs stay separate, because a run
    // is compared only with the one just before it.
    if (last && last->left == rect.left && last->right == rect.right && last->bottom == rect.top) {
      last->bottom = rect.bottom;
    } else {
      region.push_back(rect);
    }
  }
  SetWindowRgn(HandleOf(window), region);
}

MRect MWindowSystemMSWindows::GetWindowRect(MControl& window) {
  return HandleOf(window) ? FromNativeRect(::GetWindowRect(HandleOf(window))) : MRect();
}

void MWindowSystemMSWindows::Maximize(MControl& window) {
  Descriptor* descriptor = Descriptor::Of(window);
  // A second call must not get further, or restoreRect would be overwritten with the maximized
  // rectangle.
  if (!descriptor || descriptor->isMaximized) return;
  const MMessageLoopCounter counter;
  descriptor->isMaximized = true;
  descriptor->restoreRect = GetWindowRect(window);
  // The window is only moved over the work area. The platform isn't told that it is maximized,
  // which is why IsMaximized reads the flag.
  SetWindowPos(descriptor->window, ToNativeRect(window.GetScreenWorkArea()));
}

void MWindowSystemMSWindows::Restore(MControl& window) {
  Descriptor* descriptor = Descriptor::Of(window);
  if (!descriptor) return;
  const MMessageLoopCounter counter;
  // Cleared before the window moves, so handlers that run during the move already find IsMaximized
  // false.
  const bool wasMaximized = std::exchange(descriptor->isMaximized, false);
  if (IsMinimized(window)) {
    ::ShowWindow(descriptor->window, SW_RESTORE);
  } else if (wasMaximized && !descriptor->restoreRect.IsEmpty()) {
    SetWindowPos(descriptor->window, ToNativeRect(descriptor->restoreRect));
  }
}

void MWindowSystemMSWindows::Minimize(MControl& window) {
  const MMessageLoopCounter counter;
  ::ShowWindow(HandleOf(window), SW_MINIMIZE);
}

bool MWindowSystemMSWindows::IsMaximized(MControl& window) {
  const Descriptor* descriptor = Descriptor::Of(window);
  return descriptor && descriptor->isMaximized;
}

bool MWindowSystemMSWindows::IsMinimized(MControl& window) { return IsIconic(HandleOf(window)); }

void MWindowSystemMSWindows::ShowWindow(MControl& window) {
  const HWND handle = HandleOf(window);
  // Another thread only leaves a message and returns at once, so it can't count on the window
  // being visible after the call.
  if (!IsWindowThread()) {
    PostMessageW(handle, MMessageShow, 0, 0);
    return;
  }
  const MMessageLoopCounter counter;
  MControl* owner = window.GetWindowData().owner;
  SetWindowRole(handle, {owner ? HandleOf(*owner) : 0, window.flags.inputWhileInactive});
  ::ShowWindow(handle, SW_SHOWNORMAL);
}

void MWindowSystemMSWindows::HideWindow(MControl& window) {
  const HWND handle = HandleOf(window);
  if (!IsWindowThread()) {
    PostMessageW(handle, MMessageHide, 0, 0);
  } else if (handle) {
    const MMessageLoopCounter counter;
    ::ShowWindow(handle, SW_HIDE);
    // Starts only after a hide on the window thread. With kHideGuardMs at 100, a window hidden at
    // tick 5000 keeps IsHideGuardOver false until tick 5100.
    m_owner->StartHideGuard();
  }
}

void MWindowSystemMSWindows::ActivateWindow(MControl& window) {
  const Descriptor* descriptor = Descriptor::Of(window);
  if (!descriptor) return;
  const HWND handle = descriptor->window;
  // For a window inside a host, the host decides which way is taken below: a foreign one keeps its
  // place in the foreground, and only the keyboard focus moves.
  const HWND front = descriptor->hostWindow ? descriptor->hostWindow : handle;
  const MMessageLoopCounter counter;
  // A window that kept the capture would go on receiving the mouse after another one was
  // activated.
  ReleaseCapture();
  // One of ours takes the focus with it, and its handlers may already have passed that on.
  if (GetControlOf(front)) return SetForegroundWindow(handle);
  SetFocus(handle);
}

// Null while another program is in front; MWindows::UpdateCursor relies on IsOwnWindow to turn
// that away.
MControl* MWindowSystemMSWindows::GetActiveControl() { return GetControlOf(GetForegroundWindow()); }

// --- Message loops

namespace {

// Follows the owners upwards: for a dialog owned by a panel that an editor owns it gives the
// editor, and a window without an owner is its own outermost one.
const MControl& FindOutermost(MControl& window) {
  MControl* outermost = &window;
  while (MControl* owner = outermost->GetWindowData().owner) outermost = owner;
  return *outermost;
}

}  // namespace

// Stands in the list of the loops inside the main one for its scope.
class MWindowSystemMSWindows::InnerLoop {
 public:
  InnerLoop(MWindowSystemMSWindows& system, HWND loopWindow, bool isLoopModal)
      : window(loopWindow), isModal(isLoopModal), m_list(system.m_innerLoops) {
    m_list.push_back(this);
  }
  // Removing the last entry is enough, because the loops are scopes on one thread's stack and end
  // in reverse order.
  ~InnerLoop() { m_list.pop_back(); }
  InnerLoop(const InnerLoop&) = delete;
  InnerLoop& operator=(const InnerLoop&) = delete;

  const HWND window;
  // False for the loop of ProcessMessages, which EndModal can't end; CancelLoopsOf treats the two
  // kinds differently.
  const bool isModal;

 private:
  std::vector<const InnerLoop*>& m_list;
};

int32_t MWindowSystemMSWindows::ProcessMessages(MControl* window) {
  if (!IsWindowThread()) return 0;
  if (window && IsWindowThreadStopping()) {
    window->CloseTree();
    return 0;
  }
  // Entered before the first message is taken, so a handler that calls CancelLoopsOf finds this
  // loop too.
  const InnerLoop loop(*this, window ? HandleOf(*window) : 0, false);
  int32_t count = 0;
  {
    const MMessageLoopCounter counter;
    MSG message;
    // Paint, timer and wake messages can keep coming without end. Eleven of them in a row stop the
    // loop with count at 11, while any other message in between sets inARow back to 0.
    for (int32_t inARow = 0; count < kMostMessages && inARow < kMostBackgroundMessagesInARow; ++count) {
      if (!PeekMessageW(message)) break;
      if (message.message == WM_QUIT) {
        PostQuitMessage();  // it is meant for the loop around this one
        // Going on would let the next peek take out the quit that was just posted again.
        break;
      }
      Dispatch(message);
      const uint32_t kind = message.message;
      inARow = kind == WM_PAINT || kind == WM_TIMER || kind == MMessageWake ? inARow + 1 : 0;
    }
  }
  // Runs after the counter's scope but still inside that of the InnerLoop. It has no shield,
  // unlike in the other two loops, so an exception from here reaches the caller.
  g_EventProcessor.ExecuteEvents();
  RestHand();
  return count;
}

void MWindowSystemMSWindows::RunModal(MControl& window) {
  if (!Descriptor::Of(window)) return;
  // Clears what an earlier modal run of the same window left behind.
  Descriptor::Of(window)->isModalEnded = false;
  const InnerLoop loop(*this, HandleOf(window), true);
  // A handler may delete the window while the loop runs, so the code after the loop asks this
  // guard before it touches the window.
  const MLifeGuard alive(window);
  // What goes on for an editor that has left the screen has nobody to ask.
  const MControl& outermost = FindOutermost(window);
  if (outermost.flags.mainWindow && !outermost.flags.hostAttached) window.Close(MModalValue::Cancel);
  // The loop ends when the window or its descriptor is gone, when isModalEnded is set, or when
  // there is a result. The guard is asked first, because the other tests read the window.
  const auto isRunning = [&] {
    const Descriptor* descriptor = alive ? Descriptor::Of(window) : nullptr;
    return descriptor && !descriptor->isModalEnded && window.GetWindowData().modalResult == MModalValue::None;
  };
  // The test precedes GetMessageW, which blocks until a message comes; a result that is already
  // there ends the loop without waiting for one.
  for (MSG message; isRunning() && GetMessageW(message);) {
    Dispatch(message);
    ExecuteAllEvents();
    RestHand();
  }
  // The message that was to end this loop must not end the window's next one.
  if (alive) RemovePostedMessages(ToParameter(window));
  RaiseHand();  // whoever has asked does now what the user wants
}

void MWindowSystemMSWindows::EndModal(MControl& window, int32_t result) {
  MModalValue& modalResult = window.GetWindowData().modalResult;
  // The first result stands: a Cancel that follows another result changes nothing and posts
  // nothing.
  if (modalResult != MModalValue::None) return;
  modalResult = static_cast<MModalValue>(result);
  // A loop waiting in GetMessageW wouldn't notice the new result by itself; the message makes it
  // return and test again.
  PostMessageW(HandleOf(window), MMessageEndModal, 0, ToParameter(window));
}

MWindowSystem::LoopsLeft MWindowSystemMSWindows::CancelLoopsOf(MControl& editor) {
  LoopsLeft left = LoopsLeft::None;
  bool isWorking = false;
  // Goes from the outermost loop inwards, since an inner loop must return before the ones around
  // it can.
  for (const InnerLoop* loop : m_innerLoops) {
    MControl* window = GetControlOf(loop->window);
    const MControl* outermost = window ? &FindOutermost(*window) : nullptr;
    // Only a window of another editor is sure to have nothing to do with this one.
    if (outermost && outermost != &editor && (outermost->flags.hostAttached || outermost->flags.mainWindow)) {
      // Another editor's loop runs inside one of ours and holds it up. Ours alone gives Ending,
      // ours with a foreign one inside gives HeldUp, and a foreign one with ours inside gives
      // Ending.
      if (left == LoopsLeft::Ending) left = LoopsLeft::HeldUp;
      continue;
    }
    // Loops without a known window land here as well, as they might belong to this editor.
    left = LoopsLeft::Ending;
    isWorking |= !loop->isModal;
    // EndModal only stores the result and posts, so no loop leaves the list while it is being
    // walked.
    if (window && loop->isModal) EndModal(*window, static_cast<int32_t>(MModalValue::Cancel));
  }
  // Long work ends when its progress window is closed.
  if (isWorking) {
    // Walks a copy, because closing a window may change the list. IsOwnWindow compares addresses
    // without reading them, so it also sorts out windows that an earlier close has deleted.
    for (MControl* owned : MList<MControl*>(editor.GetWindowData().ownedWindows)) {
      if (m_owner->IsOwnWindow(owned)) owned->CloseTree();
    }
  }
  // Ending means asked to end, not ended: the loops can return only after this call has gone back
  // to them.
  return left;
}

// Runs until Quit makes GetMessageW return false. It doesn't enter itself in m_innerLoops, so
// CancelLoopsOf doesn't count it.
void MWindowSystemMSWindows::RunMainLoop() {
  const MMessageLoopCounter counter;
  for (MSG message; GetMessageW(message);) {
    Dispatch(message);
    ExecuteAllEvents();
    RestHand();
  }
}

void MWindowSystemMSWindows::Quit() { PostQuitMessage(); }

// Only our own loops run on the window thread, so the message needs no window.
void MWindowSystemMSWindows::WakeUIThread() { PostThreadMessageW(MMessageWake, 0, 0); }

// --- Painting

void MWindowSystemMSWindows::DrawScreenFrame(int32_t left, int32_t top, int32_t width, int32_t height) {
  for (int32_t i = 0; i < kScreenFrameWidth; ++i) {
    // Nests the rectangles one pixel further in each time: left 10 and width 100 give sides at 10
    // and 110, then 11 and 109, 12 and 108, 13 and 107.
    DrawFocusRect(ToNativeRect({left + i, top + i, left + width - i, top + height - i}));
  }
}

void MWindowSystemMSWindows::InvalidateControl(MControl& control, const MRect& area, bool now) {
  const HWND handle = HandleOf(*control.root);
  if (now) {
    const RECT rect = {area.left, area.top, area.right, area.bottom};
    InvalidateRect(handle, &rect);
  } else {
    // Only the control travels with the message, not the area. ForgetControl must take the message
    // back if the control goes first.
    PostMessageW(handle, MMessageInvalidate, 0, ToParameter(control));
  }
}

void MWindowSystemMSWindows::UpdateWindow(MControl& control) {
  // On the window thread the platform paints before the call returns, instead of leaving the paint
  // message to a loop; from other threads nothing happens.
  if (!IsWindowThread()) return;
  const MMessageLoopCounter counter;
  ::UpdateWindow(HandleOf(*control.root));
}

MDrawer* MWindowSystemMSWindows::ResetClipping(MControl& window) {
  Descriptor* descriptor = Descriptor::Of(window);
  if (descriptor) descriptor->backBuffer.ResetClipRect();
  // The descriptor is itself the drawer and still belongs to the window's properties, so the
  // pointer is good only until DestroyNativeWindow. Null without a descriptor.
  return descriptor;
}

bool MWindowSystemMSWindows::CopyWindowImage(MControl& window, MBitmap& bitmap) {
  if (!Descriptor::Of(window)) return false;
  // The picture is taken from the back buffer, so the window is painted anew first to bring that
  // up to date.
  window.Invalidate();
  window.UpdateWindow();
  bitmap.FreePixels();
  bitmap.CopyFrom(Descriptor::Of(window)->backBuffer);
  // Makes the copy opaque, whatever alpha the painting has left in the buffer.
  bitmap.SetAlpha(255);
  return true;
}

void MWindowSystemMSWindows::PaintWindow(MControl& window, const RECT& area) {
  Descriptor* descriptor = Descriptor::Of(window);
  if (!descriptor || area.IsEmpty()) return;
  MBitmap& buffer = descriptor->backBuffer;
  if (MSize{buffer.GetWidth(), buffer.GetHeight()} != window.GetSize()) {
    buffer.SetSize(window.GetWidth(), window.GetHeight(), true);
    // A buffer of a new size holds no usable picture, so the whole window has to be painted, not
    // just the area asked for.
    window.Invalidate();
  }
  const MLifeGuard alive(window);
  // An exception while painting stops here and doesn't reach the window procedure; what the buffer
  // holds by then is still copied.
  ShieldEntry("MWindowSystemMSWindows::PaintWindow", [&] {
    window.PrepareUpdateAreas(nullptr);
    window.PaintTree();
  });
  // Painting may have deleted the window, and the descriptor and buffer with it, so the guard is
  // tested first.
  if (alive && !buffer.IsEmpty()) BitBlt(descriptor->window, area, ViewPixels(buffer));
}

// --- Mouse, keys and timers

void MWindowSystemMSWindows::SetMouseCapture(MControl& window, bool capture) {
  if (!HandleOf(window)) return;
  const MMessageLoopCounter counter;
  SetCapture(capture ? HandleOf(window) : 0);
}

void MWindowSystemMSWindows::SetCursor(MCursor& cursor) { ::SetCursor(MWin32Cursor::GetHandleOf(cursor)); }

MPoint MWindowSystemMSWindows::GetCursorScreenPos() {
  const POINT position = GetCursorPos();
  return {position.x, position.y};
}

MPoint MWindowSystemMSWindows::GetCursorClientPos(MControl& window) {
  if (!HandleOf(window)) return {};
  const POINT position = GetCursorPos();
  const MRect rect = GetWindowRect(window);
  // Counts from the window's outer corner: the cursor at (500, 300) over a window at (420, 250)
  // gives (80, 50). Left of or above the window the values are negative. SetCursorClientPos adds
  // the same corner back.
  return {position.x - rect.left, position.y - rect.top};
}

void MWindowSystemMSWindows::SetCursorClientPos(MControl& window, MPoint point) {
  if (!HandleOf(window)) return;
  const MRect rect = GetWindowRect(window);
  SetCursorPos({rect.left + point.x, rect.top + point.y});
}

void MWindowSystemMSWindows::TrackMouseLeave(MControl& window, bool track) {
  // The platform reports one leave per request, so tracking has to be asked for again afterwards;
  // a false needs no call.
  if (track) TrackMouseEvent(HandleOf(window));
}

uint8_t MWindowSystemMSWindows::GetMouseKeyState() { return ToModifiers(GetInputKeyState()); }

void MWindowSystemMSWindows::SetTimer(MControl& control, int32_t periodMs) {
  const HWND handle = HandleOf(*control.root);
  // The control's address is the timer's id, so a control has at most one timer on its root's
  // window: a new period replaces the old one, and zero or less stops it.
  if (periodMs > 0) {
    ::SetTimer(handle, ToParameter(control), periodMs);
  } else {
    KillTimer(handle, ToParameter(control));
  }
}
