// A desktop in memory, for tests: a pixel array for each window, a clock that stands until it is moved, and a mouse and
// a keyboard that do what they are told. While the object lives it is the backend of the window interface, and the
// thread that made it is the window thread.
//
// What the user does is only queued. It arrives, in order, when a message loop runs.
#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>

#include "platform/windows/WindowBackend.h"

class WindowCore;

class MemoryBackend final : public WindowBackend {
 public:
  struct Window {
    HWND handle = 0;
    HWND parent = 0;
    RECT rect;  // in the parent, or on the screen
    std::u16string title;
    bool isForeign = false;  // the host's
    bool isTool = false;
    bool isShown = false;
    bool isMinimized = false;
    bool acceptsFiles = false;
    WindowRole role;
    std::optional<std::vector<RECT>> shape;
    HCURSOR cursor = 0;
    std::vector<uint32_t> pixels;  // 0xFFRRGGBB, row after row
    int64_t presentedPixels = 0;   // how many were ever copied into it
  };

  MemoryBackend();
  ~MemoryBackend() override;

  // --- The user. Places are on the screen.

  void MoveMouse(POINT position);
  // A second press at the same place within 500 ms of the clock is a double click.
  void PressButton(MouseButton button);
  void ReleaseButton(MouseButton button);
  void TurnWheel(int32_t notches);  // above 0: away from the user
  // A VirtualKey, and what it types. Shift, Ctrl and Alt stay down until they are released.
  void PressKey(int32_t key, std::u16string text = {});
  void ReleaseKey(int32_t key);
  // On the window under the mouse. The paths are native.
  void DropFiles(std::vector<std::string> files);
  void RequestClose(HWND window);
  void FocusOtherProgram();
  // Where the mouse is when all that is queued has arrived. Controls may move it too.
  POINT GetMousePosition() const { return m_hand.position; }

  // --- The host

  HWND CreateHostWindow(const RECT& rect, std::u16string title = {});
  // Takes our windows inside it along.
  void DestroyHostWindow(HWND window);
  // The keys that were pressed and that no control wanted.
  const std::vector<int32_t>& GetForwardedKeys() const { return m_forwardedKeys; }

  // --- Time. A timer fires once when a loop finds it due, however many periods have passed.

  void AdvanceClock(uint64_t milliseconds) { m_now += milliseconds; }
  void SetClock(uint64_t milliseconds) { m_now = milliseconds; }

  // Called when a modal loop has nothing to do: the place for what the user does in a dialog or a menu. It may run
  // loops of its own. True says that it did something. Otherwise the loop sleeps until another thread posts; when it
  // has been without a user for `patienceMs` of real time it ends, and HasTimedOut tells.
  std::function<bool()> onIdle;
  int32_t patienceMs = 10000;
  bool HasTimedOut() const { return m_hasTimedOut; }
  // Called whenever a loop asks for input and none is queued: the place for what the user does during a long
  // operation, which looks for input but never waits for it.
  std::function<void()> onPoll;

  // --- What can be seen

  // The work areas. The first is the primary monitor's.
  std::vector<RECT> monitors = {{0, 0, 1920, 1080}};
  // Null when there is no such window.
  const Window* FindWindow(HWND window) const;
  // Our windows that are on the screen, from the back to the front.
  std::vector<HWND> GetShownWindows() const;
  // All windows as they cover each other, on black.
  std::vector<uint32_t> ReadScreen(const RECT& area) const;
  // The cursor of a window; null for the desktop's own.
  const CursorImage* GetCursorImage(HWND window) const;

  // --- WindowBackend. A test plays another program with the clipboard's two.

  std::optional<BackendEvent> NextEvent() override;
  bool Wait(std::optional<uint64_t> until) override;
  void Wake() override;
  uint64_t Now() const override { return m_now; }
  HWND Create(const RECT& rect, bool isTool) override;
  void Destroy(HWND window) override;
  void SetTitle(HWND window, std::u16string_view title) override;
  bool Exists(HWND window) const override { return FindWindow(window) != nullptr; }
  void SetParent(HWND window, HWND parent) override;
  void Move(HWND window, POINT position) override;
  void Resize(HWND window, int32_t width, int32_t height) override;
  void SetShape(HWND window, std::span<const RECT> shape) override;
  void Show(HWND window, const WindowRole& role) override;
  void Hide(HWND window) override;
  void Minimize(HWND window) override;
  bool IsMinimized(HWND window) override;
  void Raise(HWND window) override;
  void Focus(HWND) override {}
  void AcceptFiles(HWND window, bool accept) override;
  void Present(HWND window, const RECT& area, const PixelView& source) override;
  void ForwardKey(HWND hostWindow) override;
  RECT GetScreenRect(HWND window) override { return ScreenRectOf(window); }
  HWND GetWindowAt(POINT point) override;
  std::u16string GetTitle(HWND window) override;
  RECT GetWorkArea(std::optional<POINT> point) override;
  void InvertFrame(const RECT& frame) override;
  Pointer QueryPointer() override { return m_pointer; }
  void WarpPointer(POINT position) override;
  HCURSOR CreateCursor(const CursorImage& image) override;
  void DestroyCursor(HCURSOR cursor) override { m_cursors.erase(cursor); }
  void SetCursor(HWND window, HCURSOR cursor) override;
  bool WriteClipboard(std::string_view format, std::string data) override;
  std::optional<std::string> ReadClipboard(std::string_view format) override;

 private:
  Window* Find(HWND window) { return const_cast<Window*>(FindWindow(window)); }
  RECT ScreenRectOf(HWND window) const;
  std::vector<RECT> GetCover(const Window& window) const;
  std::vector<const Window*> GetStack(HWND parent = 0) const;
  void Queue(BackendEvent event);

  std::list<Window> m_windows;  // from the back to the front
  std::map<HCURSOR, CursorImage> m_cursors;
  std::vector<RECT> m_invertedFrames;
  uintptr_t m_lastHandle = 0x1000;
  std::string m_clipboardFormat;
  std::string m_clipboard;

  std::deque<BackendEvent> m_events;
  Pointer m_hand = {{-1, -1}};     // after all that is queued
  Pointer m_pointer = {{-1, -1}};  // after all that has arrived
  int32_t m_pressedKey = 0;        // when that is what arrived last
  std::vector<int32_t> m_forwardedKeys;

  std::atomic<uint64_t> m_now = 1'000'000;
  std::optional<uint64_t> m_idleSince;  // in real time
  bool m_hasTimedOut = false;
  std::mutex m_wakeMutex;
  std::condition_variable m_wakeCondition;
  bool m_isWoken = false;

  std::unique_ptr<WindowCore> m_core;
};
