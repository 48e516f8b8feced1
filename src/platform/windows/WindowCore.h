// The state behind windows.h and messages.h: the table of windows, the queues, focus, capture, timers and update
// rectangles. It knows no display; it tells a backend what to show, and turns the backend's events into messages.
//
// There is at most one, and the thread that made it is the window thread. One lock guards what other threads reach: the
// table, the posted messages, the timers and the calls. The rest is the window thread's alone.
#pragma once

#include <deque>
#include <exception>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <type_traits>

#include "platform/windows/WindowBackend.h"
#include "platform/windows/windowThread.h"
#include "platform/windows/windows.h"

class WindowCore {
 public:
  struct Window {
    WNDPROC procedure = nullptr;
    intptr_t userData = 0;
    HWND parent = 0;
    WindowRole role;
    POINT size;
    RECT update;
    HCURSOR cursor = 0;
    bool isVisible = false;
    bool acceptsFiles = false;
    bool wantsLeave = false;
  };

  explicit WindowCore(WindowBackend& backend);
  ~WindowCore();
  WindowCore(const WindowCore&) = delete;
  WindowCore& operator=(const WindowCore&) = delete;

  // The two ways in. Both answer what work(core) answers, or an empty value when there is no core. The first runs it at
  // once, under the lock.
  template <class Work>
  static auto Locked(Work work) {
    const std::lock_guard lock(s_mutex);
    return s_core ? work(*s_core) : decltype(work(*s_core))();
  }
  template <class Work>
  static auto OnWindowThread(Work work) {
    using Result = decltype(work(*s_core));
    if (WindowCore* core = OfThisThread()) return work(*core);
    if constexpr (std::is_void_v<Result>) {
      Call([&] { work(*s_core); });
    } else {
      Result result{};
      Call([&] { result = work(*s_core); });
      return result;
    }
  }
  // Null on any other thread than the window thread.
  static WindowCore* OfThisThread();
  // From another thread; see RunOnWindowThread.
  static bool Call(const std::function<void()>& work);

  WindowBackend& GetBackend() { return m_backend; }
  // Null for a window that is not ours. The pointer holds until a window procedure runs.
  Window* Find(HWND window);

  // --- Under the lock

  uint16_t RegisterClass(std::u16string_view name, WNDPROC procedure);
  void UnregisterClass(std::u16string_view name);
  bool Post(const MSG& message);
  void PostQuit();
  void RemovePosted(LPARAM lParam);
  // Ends every loop, now and later. Calls are refused when the thread has ended: until then it may paint.
  void Stop();
  bool IsStopped() const { return m_isStopped; }
  void SetTimer(HWND window, uintptr_t id, uint32_t periodMs);
  void KillTimer(HWND window, uintptr_t id);
  void Invalidate(HWND window, const RECT* area);

  // --- On the window thread: windows

  HWND Create(uint32_t extendedStyle, std::u16string_view className, const RECT& rect);
  void Destroy(HWND window);
  bool SetParent(HWND window, HWND parent);
  void Show(HWND window);
  void Hide(HWND window);
  void Place(HWND window, const RECT& rect, uint32_t flags);

  // --- Messages

  bool Peek(MSG& message);
  bool Get(MSG& message);
  LRESULT Send(const MSG& message);

  // --- Input (WindowCoreInput.cpp)

  HWND GetFocus() const { return m_focus; }
  void SetFocus(HWND window);
  void SetForeground(HWND window);
  void SetCapture(HWND window);
  WindowBackend::Pointer GetPointer();
  void WarpPointer(POINT position);
  void SetCursor(HCURSOR cursor);
  void PostCharacters(const MSG& keyDown);
  void HandleUnusedKey(const MSG& message);
  std::vector<std::u16string> TakeDroppedFiles(WPARAM drop);

 private:
  struct Timer {
    HWND window;
    uintptr_t id;
    uint32_t period;
    uint64_t due;
  };
  struct PendingCall {
    const std::function<void()>& work;
    enum { Waiting, Done, Refused } state = Waiting;
    std::exception_ptr failure = nullptr;
  };
  struct Click {
    HWND window = 0;
    MouseButton button{};
    POINT position;
    uint32_t time = 0;
  };
  // The key that was pressed last. Its messages carry its number.
  struct KeyPress {
    LPARAM number = 0;
    int32_t key = 0;
    std::u16string text;
    bool isUnusedAsKey = false;
  };

  void WakeLoop();
  void ServeCalls();
  bool TakePosted(MSG& message);
  bool TakeInput(MSG& message);
  bool TakePaintOrTimer(MSG& message);
  void SetVisible(HWND window, bool isVisible);
  void Withdraw(HWND window);
  void ApplySize(HWND window, POINT size);

  void Translate(const BackendEvent& event);
  void TranslateMouse(const BackendEvent& event);
  uint32_t GetPressMessage(HWND window, const BackendEvent& event);
  void TranslateKey(const BackendEvent& event);
  void TranslateDrop(const BackendEvent& event);
  void QueueLeaves();
  void MoveFocus(HWND window);
  HWND FindHostOf(HWND window);

  static inline std::mutex s_mutex;
  static inline WindowCore* s_core = nullptr;

  WindowBackend& m_backend;
  const std::thread::id m_thread = std::this_thread::get_id();

  // Changed under the lock.
  std::map<std::u16string, WNDPROC, std::less<>> m_classes;
  std::map<HWND, Window> m_windows;
  std::deque<MSG> m_posted;
  std::vector<Timer> m_timers;
  std::deque<PendingCall*> m_calls;
  bool m_isQuitPosted = false;
  bool m_isStopped = false;

  std::deque<MSG> m_input;
  HWND m_focus = 0;
  HWND m_capture = 0;
  HWND m_underPointer = 0;
  HCURSOR m_cursor = 0;
  std::optional<WindowBackend::Pointer> m_pointerOfInput;  // while input keeps coming
  Click m_lastClick;
  KeyPress m_keyPress;
  std::set<int32_t> m_forwardedKeys;  // that are still down
  WPARAM m_lastDrop = 0;
  std::vector<std::u16string> m_droppedFiles;
};
