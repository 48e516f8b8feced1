// How controls get native windows, timers, the mouse and message loops. MWindows owns the one window system:
// g_Windows->GetWindowSystem(). Operations run on the window thread unless a line says otherwise.
//
// `window` is a root control that has a native window; for any other nothing happens, and the answer is 0, false or
// empty. `control` is any control of such a window. Rectangles include their right and bottom edges.
#pragma once

#include <cstdint>

#include "core/MObject.h"
#include "core/text/MString.h"
#include "graphics/geometry.h"
#include "platform/windows/HWND.h"

class MAlphaMask;
class MBitmap;
class MControl;
class MCursor;
class MDrawer;
class MWindows;

class MWindowSystem : public MObject {
 public:
  // The bits of GetKind.
  enum Kind : int32_t { TracksPointer = 1, ResizesLive = 2 };

  struct Description {
    int32_t version = 0;
    MString name;
    MString author;
  };

  virtual int32_t GetKind() const = 0;
  virtual Description GetDescription() const = 0;
  // Makes the calling thread the one that runs the user interface. Answers the number of the class, or 0.
  virtual uint16_t RegisterWindowClass(MWindows& owner) = 0;
  // What windows may cover of the monitor nearest to the point; with null, of the primary one.
  virtual MRect GetWorkArea(const MPoint* point) = 0;
  // Whether the controls get mouse and keyboard input.
  virtual void SetFlags(bool mouse, bool keyboard) = 0;

  // --- The life of a window

  // Hidden and without a frame. One that is no application window has no entry in the task bar.
  virtual void CreateNativeWindow(MControl& window, const MString& title, bool appWindow, MPoint position, MSize size,
                                  int32_t hostFlag) = 0;
  virtual void DestroyNativeWindow(MControl& window) = 0;
  // For the destructor of every control: drops the posted messages that name it.
  virtual void ForgetControl(MControl& control) = 0;
  virtual void WindowLaidOut(MControl& window) = 0;
  virtual void SetParentWindow(MControl& window, MControl* parent, bool apply) = 0;
  // Puts the window into the host's. With 0 it is on its own again, and also when there is no such window: false.
  virtual bool AttachToHostWindow(MControl& window, HWND host, int32_t flags) = 0;
  virtual HWND GetNativeWindowHandle(MControl& window) = 0;

  // --- Place and look. Places are on the screen, or in the host's window.

  virtual bool IsWindowVisible(MControl& window) = 0;
  // Takes the control's title.
  virtual void SetWindowTitle(MControl& window) = 0;
  virtual void SetWindowPosition(MControl& window, MPoint position) = 0;
  virtual void SetWindowSize(MControl& window, MSize size) = 0;
  virtual void SetWindowRect(MControl& window, const MRect& rect) = 0;
  // The window keeps the pixels where the mask is at least 100.
  virtual void SetWindowRegion(MControl& window, const MAlphaMask& mask) = 0;
  // Always on the screen.
  virtual MRect GetWindowRect(MControl& window) = 0;
  virtual void Maximize(MControl& window) = 0;
  virtual void Restore(MControl& window) = 0;
  virtual void Minimize(MControl& window) = 0;
  virtual bool IsMaximized(MControl& window) = 0;
  virtual bool IsMinimized(MControl& window) = 0;
  // These two from any thread. For 100 ms after a window was hidden, clicks reach no control.
  virtual void ShowWindow(MControl& window) = 0;
  virtual void HideWindow(MControl& window) = 0;
  // Brings it to the front and gives it the keyboard.
  virtual void ActivateWindow(MControl& window) = 0;
  // The window in front, when it is one of ours and has the keyboard.
  virtual MControl* GetActiveControl() = 0;

  // --- Message loops. Each also runs the events that were posted to g_EventProcessor.

  // Handles what is waiting, within limits, and answers how many messages that were. For the window of long work, which
  // closes when the loops are told to quit.
  virtual int32_t ProcessMessages(MControl* window = nullptr) = 0;
  // Returns when the window has a modal result, EndModal was called for it, or the loops are told to quit.
  virtual void RunModal(MControl& window) = 0;
  // The first result stays.
  virtual void EndModal(MControl& window, int32_t result) = 0;
  // Ends the modal loops that may be working for the editor, and its long work that lets messages through.
  enum class LoopsLeft { None, Ending, HeldUp };  // the last: a loop of another editor has begun inside them
  virtual LoopsLeft CancelLoopsOf(MControl& editor) = 0;
  virtual void RunMainLoop() = 0;
  virtual void Quit() = 0;
  // Any thread.
  virtual void WakeUIThread() = 0;

  // --- Painting

  // Inverts an outline on the screen; the same call takes it away again.
  virtual void DrawScreenFrame(int32_t left, int32_t top, int32_t width, int32_t height) = 0;
  // Any thread. Now: the area, in the window's coordinates and here WITHOUT its right and bottom edges, will be
  // painted. Otherwise the window thread calls the control's Invalidate later.
  virtual void InvalidateControl(MControl& control, const MRect& area, bool now) = 0;
  // Paints what is invalid at once.
  virtual void UpdateWindow(MControl& control) = 0;
  // The drawer of the window's back buffer, without clipping.
  virtual MDrawer* ResetClipping(MControl& window) = 0;
  // What the window shows, freshly painted and opaque.
  virtual bool CopyWindowImage(MControl& window, MBitmap& bitmap) = 0;

  // --- Mouse, keys and timers

  virtual void SetMouseCapture(MControl& window, bool capture) = 0;
  // One without an image shows the desktop's own.
  virtual void SetCursor(MCursor& cursor) = 0;
  virtual MPoint GetCursorScreenPos() = 0;
  virtual MPoint GetCursorClientPos(MControl& window) = 0;
  virtual void SetCursorClientPos(MControl& window, MPoint point) = 0;
  // Asks for one call of OnMouseLeave when the pointer leaves the window.
  virtual void TrackMouseLeave(MControl& window, bool track) = 0;
  // What is held down, as the modifiers of an MSystemEvent.
  virtual uint8_t GetMouseKeyState() = 0;
  // Calls the control's OnTimer every so many milliseconds; 0 or less stops that. Any thread.
  virtual void SetTimer(MControl& control, int32_t periodMs) = 0;
};
