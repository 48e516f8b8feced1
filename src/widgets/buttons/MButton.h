// The push button. It is clicked with the left mouse button or with Enter, and may also be a switch, one of a group of
// radio buttons, or the answer of a dialog:
//
//   row.Add<MButton>("reset", Translate("Reset"), [this] { Reset(); });
//   row.Add<MButton>("save", MContentDataRef(Translate("Save"), MStdIcon::Save));
//   row.Add<MButton>("solo", Translate("Solo"), &band.solo, [this] { OnSoloChanged(); });     a switch
//   row.Add<MButton>("pen", MStdIcon::Pencil).JoinGroup(&m_tool, kPen);                       a radio button
//   row.Add<MButton>("ok", MStdButton::Ok);                                                   closes its window
//
// Clicks are posted, so handlers run after the button is done with the input, and may delete it. A button with a modal
// value closes its window at once, and its handlers may never run: read the result of ShowModal instead.
#pragma once

#include <functional>

#include "gui/content/MControlContent.h"
#include "values/MValueRef.h"

// The buttons that come with a caption, an icon and, all but Process, a modal value.
enum class MStdButton : int32_t { Ok, Cancel, Close, Yes, No, Process };

class MButton : public MControlContent {
 public:
  using Handler = std::function<void()>;

  MButton(MControl* parent, const MString& name, MContentDataRef content = "", Handler onClick = {});
  // A switch that shows and toggles the flag, which must outlive it.
  MButton(MControl* parent, const MString& name, MContentDataRef content, bool* switched, Handler onClick = {});
  MButton(MControl* parent, const MString& name, MStdButton type);

  // Posted for every click. A switchable button posts its changeEvent before it.
  MEvent<MOnClickParams> clickEvent;

  MModalValue modalValue = MModalValue::None;  // any other closes the window with it
  bool switchable = false;                     // a click toggles the switched state
  bool unswitchable = false;                   // in a group, a second click switches it off again

  // --- The switched state

  bool IsSwitched() const;
  // In a group the argument doesn't count: the button is selected, or, if it is and is unswitchable, deselected.
  void SetSwitched(bool switched);
  // Where the state of a button without a group lives. This alone doesn't make it switchable.
  void BindSwitchedState(const MValueRef<bool>& state);

  // Of the buttons that share the variable, that one is switched whose switched value it holds. Null leaves the group.
  void SetGroupVariable(int32_t* variable);
  void SetSwitchedValue(int32_t value);
  void SetUnswitchedValue(int32_t value);
  // Makes it a switchable button of that group.
  void JoinGroup(int32_t* variable, int32_t switchedValue);

  // --- Look

  // Shown in place of the usual content while a button without a group is switched.
  void SetSwitchedContent(MContentDataRef content);
  void ClearSwitchedContent();
  // Without a background the button is flat: only tinted while the mouse is over it, and filled while it is pressed.
  void SetShowBackground(bool show);
  MStdColor flatColor = MStdColor::Shape;
  bool flatFill = true;  // without it, a flat button shows nothing but its content

  // What a click does. The point is in root coordinates.
  virtual void Click(int32_t x, int32_t y);

  void LoadFromXML(MXMLItem& element) override;
  uint8_t GetDrawState() const override;
  void DrawBackground(MDrawer& drawer) override;
  bool IsFramedWhenFocused() override { return IsFlat() || GetDrawState() & MDrawPressed; }
  bool ProcessUnhandledEvent(const MSystemEvent& event) override;
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t, int32_t, MCursor**) override { return MStdCursor::Link; }
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;
  MContentDataRef GetContent() const override;

 protected:
  virtual void OnButtonDown(int32_t /*x*/, int32_t /*y*/) {}
  virtual void OnButtonUp(int32_t x, int32_t y);
  virtual void OnEnterDown(int32_t /*x*/, int32_t /*y*/) {}
  virtual void OnEnterUp(int32_t x, int32_t y) { Click(x, y); }
  // The mouse or the keyboard has been taken away, so that the release will never arrive.
  virtual void OnPressAbandoned() {}
  void OnContentChange(MContentDataRef& content) override;

  void AbandonPress(bool& source);

  bool m_isMousePressed = false;
  bool m_isEnterPressed = false;

 private:
  bool IsFlat() const { return controlType == MControlType::NoBackground; }
  void DrawFlatBackground(MDrawer& drawer, uint8_t state);
  bool ProcessEnter(const MSystemEvent& event);
  void SetPressed(bool& source, bool pressed);
  void InvalidateGroup(MControl& control);

  MContentDataRef m_switchedContent;  // null without one
  MBoundVariable<bool> m_switched{false};
  int32_t* m_group = nullptr;
  int32_t m_switchedValue = 0;
  int32_t m_unswitchedValue = -1;
};
