// The window system over the platform's window interface (platform/windows). Each window control gets one native window
// and a back buffer, which the renderer paints and PaintWindow copies to the screen. What the native windows report
// arrives in MWindowProc.
#pragma once

#include <string>
#include <vector>

#include "gui/system/MWindowSystem.h"
#include "platform/windows/messages.h"

// What the window system posts to itself. The first two carry a control.
enum MWindowMessage : uint32_t {
  MMessageEndModal = WM_USER,
  MMessageInvalidate = WM_USER + 2,
  MMessageWake = WM_USER + 1,
  MMessageShow = WM_USER + 3,
  MMessageHide = WM_USER + 4,
};

class MWindowSystemMSWindows : public MWindowSystem {
 public:
  ~MWindowSystemMSWindows() override;

  int32_t GetKind() const override { return TracksPointer | ResizesLive; }
  Description GetDescription() const override;
  uint16_t RegisterWindowClass(MWindows& owner) override;
  MRect GetWorkArea(const MPoint* point) override;
  void SetFlags(bool mouse, bool keyboard) override;
  void CreateNativeWindow(MControl& window, const MString& title, bool appWindow, MPoint position, MSize size,
                          int32_t hostFlag) override;
  void DestroyNativeWindow(MControl& window) override;
  void ForgetControl(MControl& control) override;
  void WindowLaidOut(MControl&) override {}
  void SetParentWindow(MControl& window, MControl* parent, bool apply) override;
  bool AttachToHostWindow(MControl& window, HWND host, int32_t flags) override;
  HWND GetNativeWindowHandle(MControl& window) override;
  bool IsWindowVisible(MControl& window) override;
  void SetWindowTitle(MControl& window) override;
  void SetWindowPosition(MControl& window, MPoint position) override;
  void SetWindowSize(MControl& window, MSize size) override;
  void SetWindowRect(MControl& window, const MRect& rect) override;
  void SetWindowRegion(MControl& window, const MAlphaMask& mask) override;
  MRect GetWindowRect(MControl& window) override;
  void Maximize(MControl& window) override;
  void Restore(MControl& window) override;
  void Minimize(MControl& window) override;
  bool IsMaximized(MControl& window) override;
  bool IsMinimized(MControl& window) override;
  void ShowWindow(MControl& window) override;
  void HideWindow(MControl& window) override;
  void ActivateWindow(MControl& window) override;
  MControl* GetActiveControl() override;
  int32_t ProcessMessages(MControl* window) override;
  void RunModal(MControl& window) override;
  void EndModal(MControl& window, int32_t result) override;
  LoopsLeft CancelLoopsOf(MControl& editor) override;
  void RunMainLoop() override;
  void Quit() override;
  void WakeUIThread() override;
  void DrawScreenFrame(int32_t left, int32_t top, int32_t width, int32_t height) override;
  void InvalidateControl(MControl& control, const MRect& area, bool now) override;
  void UpdateWindow(MControl& control) override;
  MDrawer* ResetClipping(MControl& window) override;
  bool CopyWindowImage(MControl& window, MBitmap& bitmap) override;
  void SetMouseCapture(MControl& window, bool capture) override;
  void SetCursor(MCursor& cursor) override;
  MPoint GetCursorScreenPos() override;
  MPoint GetCursorClientPos(MControl& window) override;
  void SetCursorClientPos(MControl& window, MPoint point) override;
  void TrackMouseLeave(MControl& window, bool track) override;
  uint8_t GetMouseKeyState() override;
  void SetTimer(MControl& control, int32_t periodMs) override;

  // --- For the window procedure

  // The control of one of our native windows, else null.
  static MControl* GetControlOf(HWND window);
  // The window system that made the control's window.
  static MWindowSystemMSWindows& Of(MControl& window);
  MWindows& GetOwner() const { return *m_owner; }
  bool IsMouseInputOn() const { return m_isMouseInputOn; }
  bool IsKeyboardInputOn() const { return m_isKeyboardInputOn; }
  // Brings the back buffer up to date, and copies the area from it to the screen.
  void PaintWindow(MControl& window, const RECT& area);

 private:
  class InnerLoop;

  std::vector<const InnerLoop*> m_innerLoops;  // from the outermost on
  MWindows* m_owner = nullptr;
  std::u16string m_className;
  bool m_isMouseInputOn = true;
  bool m_isKeyboardInputOn = true;
};

// KeyState bits as the modifiers of an MSystemEvent.
uint8_t ToModifiers(uint32_t keyState);
