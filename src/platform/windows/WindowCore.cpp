/*
 * Runs the message system on top of a WindowBackend: windows and their procedures, queues, timers,
 * focus and capture. Get calls Peek, which first serves a call from another thread, then takes a
 * posted message, then input, then a paint or a timer; with nothing to do it sleeps in the
 * backend's Wait. Other threads hand over work through Call and wake the loop. What threads share
 * is guarded by s_mutex, which cannot be locked twice by one thread, so it is released before a
 * window procedure or a call's work runs.
 */
#include "platform/windows/WindowCore.h"

#include <algorithm>
#include <condition_variable>
#include <stdexcept>
#include <utility>

namespace {

// Never destroyed: a thread may be waiting on it when the process exits.
std::condition_variable& CallEnded() {
  // The empty destructor of the union keeps the condition from being destroyed at exit.
  static union Lasting {
    std::condition_variable condition;
    Lasting() : condition() {}
    ~Lasting() {}
  } lasting;
  return lasting.condition;
}

// Backends have no windows without pixels, nor any beyond 16 bits.
POINT LimitSize(const RECT& rect) { return {std::clamp(rect.Width(), 1, 32767), std::clamp(rect.Height(), 1, 32767)}; }

}  // namespace

WindowCore::WindowCore(WindowBackend& backend) : m_backend(backend) {
  const std::lock_guard lock(s_mutex);
  if (s_core) throw std::logic_error("There is a window thread already.");
  s_core = this;
}

WindowCore::~WindowCore() {
  const std::lock_guard lock(s_mutex);
  // Calls still in the queue will not be served any more. Their threads wake up and Call returns
  // false, as it does at once for later ones when s_core is null.
  for (PendingCall* call : m_calls) call->state = PendingCall::Refused;
  CallEnded().notify_all();
  s_core = nullptr;
}

WindowCore* WindowCore::OfThisThread() {
  return Locked([](WindowCore& core) { return core.m_thread == std::this_thread::get_id() ? &core : nullptr; });
}

WindowCore::Window* WindowCore::Find(HWND window) {
  const auto found = m_windows.find(window);
  return found == m_windows.end() ? nullptr : &found->second;
}

// --- Calls from other threads

bool WindowCore::Call(const std::function<void()>& work) {
  // Lives on the caller's stack while the queue holds a pointer to it, so this method may not
  // return before the state has changed. Not for the window thread, which would wait for itself.
  PendingCall call{work};
  std::unique_lock lock(s_mutex);
  if (!s_core) return false;
  s_core->m_calls.push_back(&call);
  s_core->WakeLoop();
  CallEnded().wait(lock, [&] { return call.state != PendingCall::Waiting; });
  // What the work threw comes out in the thread that asked for it.
  if (call.failure) std::rethrow_exception(call.failure);
  return call.state == PendingCall::Done;
}

// One at a time, so that a loop which the work has ended is left before the next call runs.
void WindowCore::ServeCalls() {
  std::unique_lock lock(s_mutex);
  if (m_calls.empty()) return;
  PendingCall& call = *m_calls.front();
  m_calls.pop_front();
  // The work may need the mutex itself, and other threads may go on posting.
  lock.unlock();
  try {
    call.work();
    m_backend.Finish();
  } catch (...) {
    call.failure = std::current_exception();
  }
  lock.lock();
  // The loop gets its turn, to see what the work has changed.
  m_posted.push_back({});
  // Nothing may touch the call once the lock is released after this, since its owner may then
  // return and take it away. A failed call is Done too, and Call looks at the failure first.
  call.state = PendingCall::Done;
  CallEnded().notify_all();
}

// --- Classes and windows

uint16_t WindowCore::RegisterClass(std::u16string_view name, WNDPROC procedure) {
  // A name that is taken keeps its procedure and gives 0.
  return m_classes.emplace(name, procedure).second ? static_cast<uint16_t>(m_classes.size()) : 0;
}

// Existing windows go on working, since each has its own copy of the procedure.
void WindowCore::UnregisterClass(std::u16string_view name) { m_classes.erase(std::u16string(name)); }

HWND WindowCore::Create(uint32_t extendedStyle, std::u16string_view className, const RECT& rect) {
  Window window;
  // Neither empty nor too large: 0 by 40000 becomes 1 by 32767.
  window.size = LimitSize(rect);
  {
    const std::lock_guard lock(s_mutex);
    const auto found = m_classes.find(className);
    if (found == m_classes.end()) return 0;
    window.procedure = found->second;
  }
  const RECT limited = RECT{0, 0, window.size.x, window.size.y}.MovedTo({rect.left, rect.top});
  const HWND handle = m_backend.Create(limited, extendedStyle & WS_EX_TOOLWINDOW);
  if (!handle) return 0;
  {
    const std::lock_guard lock(s_mutex);
    // Has to be entered before WM_CREATE, because Send looks the procedure up here.
    m_windows[handle] = window;
  }
  Send({handle, WM_CREATE});
  return handle;
}

void WindowCore::Destroy(HWND handle) {
  Window* window = Find(handle);
  if (!window) return;
  // Whoever destroys a window wants no more messages for it.
  if (m_capture == handle) m_capture = 0;
  // Read now, because the window may be gone once a procedure has run.
  const HWND owner = window->role.owner;
  const bool hadFocus = m_focus == handle;
  if (hadFocus) m_focus = 0;
  if (m_underPointer == handle) m_underPointer = 0;
  // The window must still be in the map, or Send would not reach its procedure.
  Send({handle, WM_DESTROY});

  const auto isItsMessage = [&](const MSG& message) { return message.hwnd == handle; };
  // Cleared after WM_DESTROY, so that what the procedure queued or started during it goes as well.
  std::erase_if(m_input, isItsMessage);
  {
    const std::lock_guard lock(s_mutex);
    m_windows.erase(handle);
    std::erase_if(m_posted, isItsMessage);
    std::erase_if(m_timers, [&](const Timer& timer) { return timer.window == handle; });
  }
  if (hadFocus) SetFocus(IsWindowVisible(owner) ? owner : 0);
  m_backend.Destroy(handle);
}

bool WindowCore::SetParent(HWND handle, HWND parent) {
  Window* window = Find(handle);
  if (!window) return false;
  // A host that is a client of Wayland itself gives a number that means nothing here.
  if (!m_backend.Exists(parent)) parent = 0;
  // A window that was on the screen and stays there is left alone, since the backend would move it
  // to the corner.
  if (parent || window->parent) m_backend.SetParent(handle, parent);
  window->parent = parent;
  return parent != 0;
}

void WindowCore::SetVisible(HWND handle, bool isVisible) {
  const std::lock_guard lock(s_mutex);
  Window& window = *Find(handle);
  window.isVisible = isVisible;
  // Emptied first, so that Invalidate marks the whole window when it is shown. For a hidden one
  // Invalidate does nothing, and no paint stays pending.
  window.update = {};
  Invalidate(handle, nullptr);
}

void WindowCore::Show(HWND handle) {
  const Window* window = Find(handle);
  if (!window || (window->isVisible && !m_backend.IsMinimized(handle))) return;
  SetVisible(handle, true);
  m_backend.Show(handle, window->role);
  SetCursor(m_cursor);
}

void WindowCore::Hide(HWND handle) {
  const Window* window = Find(handle);
  if (!window || !window->isVisible) return;
  Withdraw(handle);
  // After the focus has moved, or the desktop would pass it on by its own rules. A procedure may have shown it again.
  window = Find(handle);
  if (window && !window->isVisible) m_backend.Hide(handle);
}

// What a window gives up when it leaves the screen.
void WindowCore::Withdraw(HWND handle) {
  // Read before the capture and focus change, which may run procedures.
  const HWND owner = Find(handle)->role.owner;
  SetVisible(handle, false);
  if (m_underPointer == handle) m_underPointer = 0;
  if (m_capture == handle) SetCapture(0);
  if (m_focus == handle) SetFocus(IsWindowVisible(owner) ? owner : 0);
}

void WindowCore::Place(HWND handle, const RECT& rect, uint32_t flags) {
  const Window* window = Find(handle);
  if (!window) return;
  // The parent is a window that we do not know, so a host's. Its guest keeps its position whatever
  // the flags say.
  const bool isGuest = window->parent && !Find(window->parent);
  if (!(flags & SWP_NOMOVE) && !isGuest) m_backend.Move(handle, {rect.left, rect.top});
  const POINT size = LimitSize(rect);
  // A host may just have resized a guest, which we have not heard yet.
  if ((flags & SWP_NOSIZE) || (size == window->size && !isGuest)) return;
  m_backend.Resize(handle, size.x, size.y);
  ApplySize(handle, size);
}

void WindowCore::ApplySize(HWND handle, POINT size) {
  {
    const std::lock_guard lock(s_mutex);
    Window* window = Find(handle);
    // A size that is already known sends no second WM_SIZE.
    if (!window || window->size == size) return;
    window->size = size;
    window->update = {};
    Invalidate(handle, nullptr);
  }
  // Sent after the lock is released, since the procedure may call back. Width and height get 16
  // bits each, which the limit of 32767 fits.
  Send({handle, WM_SIZE, SIZE_RESTORED, MAKELPARAM(size.x, size.y)});
}

// Does not lock: SetVisible and ApplySize already hold the mutex when they call it. Without an
// area the whole window is marked.
void WindowCore::Invalidate(HWND handle, const RECT* area) {
  Window* window = Find(handle);
  if (!window || !window->isVisible) return;
  const RECT whole = {0, 0, window->size.x, window->size.y};
  const bool wasValid = window->update.IsEmpty();
  window->update = window->update.Unite(area ? area->Intersect(whole) : whole);
  // If something was marked before, the loop has been woken for it already.
  if (wasValid) WakeLoop();
}

// --- The queue

void WindowCore::WakeLoop() {
  // On the window thread the loop is not asleep and will look at the queues by itself.
  if (m_thread != std::this_thread::get_id()) m_backend.Wake();
}

bool WindowCore::Post(const MSG& message) {
  // Window 0 is allowed and means a message for no window; an unknown window is refused.
  if (message.hwnd && !Find(message.hwnd)) return false;
  m_posted.push_back(message);
  WakeLoop();
  return true;
}

void WindowCore::PostQuit() {
  // A flag and not a message, so that whatever is posted is taken first, even if it was posted
  // later.
  m_isQuitPosted = true;
  WakeLoop();
}

void WindowCore::RemovePosted(LPARAM lParam) {
  std::erase_if(m_posted, [&](const MSG& message) { return message.message >= WM_USER && message.lParam == lParam; });
}

void WindowCore::Stop() {
  // Get reads this flag without clearing it, so it ends nested loops too, while a quit ends one.
  m_isStopped = true;
  WakeLoop();
}

void WindowCore::SetTimer(HWND window, uintptr_t id, uint32_t periodMs) {
  if (!Find(window)) return;
  KillTimer(window, id);
  // With a period of 0 the timer would stay due for ever and the loop would not sleep.
  periodMs = std::max(periodMs, 1u);
  m_timers.push_back({window, id, periodMs, m_backend.Now() + periodMs});
  WakeLoop();
}

void WindowCore::KillTimer(HWND window, uintptr_t id) {
  std::erase_if(m_timers, [&](const Timer& timer) { return timer.window == window && timer.id == id; });
  // A tick that is already posted must not arrive after the timer has ended.
  std::erase_if(m_posted, [&](const MSG& m) { return m.hwnd == window && m.message == WM_TIMER && m.wParam == id; });
}

bool WindowCore::TakePosted(MSG& message) {
  const std::lock_guard lock(s_mutex);
  if (!m_posted.empty()) {
    message = m_posted.front();
    m_posted.pop_front();
    return true;
  }
  message = {0, WM_QUIT};
  // The quit is used up here. When there is none, the message has been overwritten all the same,
  // and only the result counts.
  return std::exchange(m_isQuitPosted, false);
}

// One event at a time: where the next one goes depends on what the last one did.
bool WindowCore::TakeInput(MSG& message) {
  QueueLeaves();
  // Messages left over from an earlier event go before the next event is fetched.
  if (m_input.empty()) {
    const std::optional<BackendEvent> event = m_backend.NextEvent();
    if (!event) {
      m_pointerOfInput.reset();
      return false;
    }
    Translate(*event);
  }
  // An event that became no message may still have run a procedure, so the loop gets its turn.
  message = m_input.empty() ? MSG() : m_input.front();
  if (!m_input.empty()) m_input.pop_front();
  return true;
}

bool WindowCore::TakePaintOrTimer(MSG& message) {
  const std::lock_guard lock(s_mutex);
  for (const auto& [handle, window] : m_windows) {
    // A window hidden by the host keeps its marked area. The area is not cleared here either:
    // until it is, the same window is chosen again, ahead of later windows and of timers.
    if (window.update.IsEmpty() || m_backend.IsHiddenByHost(handle)) continue;
    message = {handle, WM_PAINT};
    return true;
  }
  const auto timer = std::ranges::min_element(m_timers, {}, &Timer::due);
  const uint64_t now = m_backend.Now();
  if (timer == m_timers.end() || timer->due > now) return false;
  timer->due += timer->period;
  // Missed periods are dropped: with period 100, due at 1000 and now 1350, 1100 is past, so the
  // next is 1450. At 1050 it would stay 1100 and keep the rhythm.
  if (timer->due <= now) timer->due = now + timer->period;
  message = {timer->window, WM_TIMER, timer->id};
  return true;
}

bool WindowCore::Peek(MSG& message) {
  ServeCalls();
  return TakePosted(message) || TakeInput(message) || TakePaintOrTimer(message);
}

bool WindowCore::Get(MSG& message) {
  while (!Locked([](WindowCore& core) { return core.m_isStopped; })) {
    if (Peek(message)) return message.message != WM_QUIT;
    // Only the time is copied under the lock, so that others can post while this thread sleeps.
    // Without timers there is no limit.
    const std::optional<uint64_t> until = Locked([](WindowCore& core) {
      const auto timer = std::ranges::min_element(core.m_timers, {}, &Timer::due);
      return timer == core.m_timers.end() ? std::nullopt : std::optional(timer->due);
    });
    // A backend that gives up ends the loop as a quit does.
    if (!m_backend.Wait(until)) break;
  }
  return false;
}

LRESULT WindowCore::Send(const MSG& message) {
  const Window* window = Find(message.hwnd);
  // Runs the procedure at once, past the queue. It may destroy the window, so the pointer is not
  // used afterwards.
  return window ? window->procedure(message.hwnd, message.message, message.wParam, message.lParam) : 0;
}
