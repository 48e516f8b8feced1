// A screen in memory and a user in front of it, for tests and benchmarks of windows. Input takes the whole way from the
// window system down, so a control that is hidden, covered, disabled or blocked does not get it. Every action returns
// when all that follows from it has happened: events are delivered, windows are painted.
//
//   TEST_F(WindowTest, ResetAsksFirst) {
//     MWindow& window = MakeWindow();
//     ...add controls...
//     Open(window);
//     AnswerModal("Yes");  // before the click, which returns only when the box is gone
//     Click(FindByText(window, "Reset"));
//   }
//
// Time stands still but for PassTime. The user's folder is a temporary one. One desktop at a time.
#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "gui/controls/MWindow.h"
#include "platform/windows/MemoryBackend.h"

class MBitmap;

// A point on a control, in its own coordinates; it may lie outside. A control alone stands for its middle.
struct Spot {
  Spot(MControl& on) : Spot(on, on.GetWidth() / 2, on.GetHeight() / 2) {}
  Spot(MControl& on, int32_t x, int32_t y) : control(&on), point{x, y} {}
  // From 0 to 1 across the control.
  static Spot Across(MControl& on, double x, double y) {
    return {on, static_cast<int32_t>(x * (on.GetWidth() - 1) + 0.5),
            static_cast<int32_t>(y * (on.GetHeight() - 1) + 0.5)};
  }

  MControl* control;
  MPoint point;
};

class Desktop {
 public:
  enum class Look { Dark, Light };

  explicit Desktop(Look look = Look::Dark);
  ~Desktop();

  // --- Windows

  // A window that lives until Destroy or the desktop's end. They are deleted last first.
  template <class T, class... Arguments>
  T& Make(Arguments&&... arguments) {
    return static_cast<T&>(Keep(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
  }
  MWindow& MakeWindow(const MString& name = "window", const MString& title = "Window") {
    return Make<MWindow>(nullptr, name, title);
  }
  MControl& Keep(std::unique_ptr<MControl> window);
  void Destroy(MControl& window);

  // Shows it, not modal, and makes it the active one.
  void Open(MControl& window);
  // As when its corner is dragged.
  void Resize(MControl& window, MSize size);
  // The user turns to another program.
  void LeaveProgram();
  // Changes the style of all windows; call it before any is made.
  void SetLook(Look look);

  // --- The mouse. `keys` are the MModifiers that are held meanwhile.

  void Click(Spot spot, uint8_t keys = 0);
  void RightClick(Spot spot, uint8_t keys = 0);
  void MiddleClick(Spot spot, uint8_t keys = 0);
  void DoubleClick(Spot spot, uint8_t keys = 0);
  void Drag(Spot from, Spot to, uint8_t keys = 0, MouseButton button = MouseButton::Left);
  // The hand moves by so much, also when the control keeps putting the pointer back.
  void DragBy(Spot from, int32_t dx, int32_t dy, uint8_t keys = 0, MouseButton button = MouseButton::Left);
  void Wheel(Spot spot, int32_t notches, uint8_t keys = 0);  // positive: away from the user
  bool Drop(Spot spot, const std::vector<MString>& files);   // false when it is sure that nobody takes drops there

  // The single steps.
  void MoveMouse(Spot spot, uint8_t keys = 0);
  void MoveMouseBy(int32_t dx, int32_t dy, uint8_t keys = 0);
  void Press(Spot spot, uint8_t keys = 0, MouseButton button = MouseButton::Left);
  void Release(uint8_t keys = 0, MouseButton button = MouseButton::Left);

  // --- The keyboard, which goes to the active window

  void PressKey(int32_t key, uint8_t keys = 0);  // VirtualKey or a capital letter; down and up
  void Type(const MString& text);

  // --- Time

  // Timers fire and invalidators tick as they would in so many milliseconds. Takes no real time.
  void PassTime(int32_t milliseconds);
  // Delivers what is posted and paints what is invalid, after the test has changed something directly.
  void Settle();

  // --- Modal windows and menus. Say what the user will do before the action that opens one; they are used in order. A
  // modal window that nobody expected, or that an answer leaves open, fails the test and is cancelled; so does an
  // answer that is never used.

  void WhenModal(std::function<void(MControl& window)> act);
  // Clicks the control with this text or name. A question before a reset needs no answer: it gets "Yes".
  void AnswerModal(const MString& button);

  // --- Finding. The Find operations throw when there is none, and tell what there is.

  // Those on the screen, the oldest first.
  std::vector<MControl*> OpenWindows() const;
  MControl& TopWindow() const;
  MControl& FindWindow(const MString& nameOrTitle) const;
  bool IsOpen(const MString& nameOrTitle) const;

  // The first below `scope` with the name, showing or not. "panel/knob" looks for each below the one before.
  template <class T = MControl>
  static T& Find(MControl& scope, const MString& path) {
    return dynamic_cast<T&>(FindByPath(scope, path));
  }
  // The first that shows and has this text as content or caption.
  template <class T = MControl>
  static T& FindByText(MControl& scope, const MString& text) {
    return dynamic_cast<T&>(FindShowingText(scope, text));
  }
  // All of a class that show, in the order of the tree.
  template <class T>
  static std::vector<T*> FindAll(MControl& scope) {
    std::vector<T*> found;
    for (MControl* control : ShowingControls(scope)) {
      if (T* match = dynamic_cast<T*>(control)) found.push_back(match);
    }
    return found;
  }
  // The button that stands for one of the control's own caption buttons.
  static MControl& FindCaptionButton(MControl& captioned, const MString& name);
  static MString TextOf(MControl& control);
  static bool ShowsText(MControl& scope, const MString& text);
  // The tree with names, places and texts, a line a control.
  static std::string Describe(MControl& scope);

  // --- Looking

  // What the screen shows of the control.
  MBitmap Picture(MControl& control);
  MColor PixelAt(Spot spot);
  // Writes NAME.png into the folder that the environment variable TESSIVAR_PICTURES names; without it, nothing.
  void SavePicture(MControl& control, const std::string& name);

  // For what the operations above cannot do: the host's windows, monitors, the clipboard.
  MemoryBackend& GetBackend();
  // Where the windows keep their state files.
  MString GetDataFolder() const;

 private:
  struct State;

  bool AnswerModalWindow();
  static MControl& FindByPath(MControl& scope, const MString& path);
  static MControl& FindShowingText(MControl& scope, const MString& text);
  static std::vector<MControl*> ShowingControls(MControl& scope);

  std::unique_ptr<State> m_state;
};
