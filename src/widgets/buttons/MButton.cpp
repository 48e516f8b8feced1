#include "widgets/buttons/MButton.h"

#include "core/text/Translate.h"
#include "gui/style/MDrawState.h"
#include "gui/xml/attributes.h"

namespace {

struct StandardButton {
  const char* caption;
  MStdIcon icon;
  MModalValue modalValue;
  const char* help;
};

// In the order of MStdButton.
constexpr StandardButton kStandardButtons[] = {
    {"Ok", MStdIcon::Ok, MModalValue::Ok, "<name>Ok button</name> closes the window and keeps what you have done."},
    {"Cancel", MStdIcon::Cancel, MModalValue::Cancel,
     "<name>Cancel button</name> closes the window as if you had never opened it."},
    {"Close", MStdIcon::Cancel, MModalValue::Cancel, "<name>Close button</name> closes the window."},
    {"Yes", MStdIcon::Ok, MModalValue::Yes, "<name>Yes button</name> agrees to what the window asks."},
    {"No", MStdIcon::Cancel, MModalValue::No, "<name>No button</name> declines what the window asks."},
    {"Process", MStdIcon::Process, MModalValue::None, ""},
};
static_assert(std::size(kStandardButtons) == kMemberCount<MStdButton>, "each button has its row");

constexpr int32_t kFlatPressedOpacity = 90;
constexpr int32_t kFlatHighlightOpacity = 30;

}  // namespace

MButton::MButton(MControl* parent, const MString& name, MContentDataRef content, Handler onClick)
    : MControlContent(parent, name, std::move(content)) {
  controlType = MControlType::Button;
  flags.highlightOnHover = true;
  MButton::OnContentChange(m_content);
  if (onClick) clickEvent.Connect(this, std::move(onClick));
}

MButton::MButton(MControl* parent, const MString& name, MContentDataRef content, bool* switched, Handler onClick)
    : MButton(parent, name, std::move(content), std::move(onClick)) {
  switchable = true;
  m_switched.Bind(switched);
}

MButton::MButton(MControl* parent, const MString& name, MStdButton type) : MButton(parent, name) {
  const auto index = static_cast<size_t>(type);
  if (index >= std::size(kStandardButtons)) return;
  const StandardButton& standard = kStandardButtons[index];
  SetContent({Translate(standard.caption), standard.icon});
  modalValue = standard.modalValue;
  SetHelpText(Translate(standard.help));
  flags.listedInParentHelp = false;  // everybody knows it
}

// --- The switched state

bool MButton::IsSwitched() const { return m_group ? *m_group == m_switchedValue : m_switched.Get(); }

void MButton::SetSwitched(bool switched) {
  if (!m_group) {
    if (m_switched.Set(switched)) Invalidate();
    return;
  }
  const bool isSelected = *m_group == m_switchedValue;
  if (isSelected && !unswitchable) return;
  *m_group = isSelected ? m_unswitchedValue : m_switchedValue;
  InvalidateGroup(*root);
}

// The button that was selected before has changed too, and may stand anywhere in the window.
void MButton::InvalidateGroup(MControl& control) {
  if (auto* button = dynamic_cast<MButton*>(&control); button && button->m_group == m_group) button->Invalidate();
  for (MControl* child : control.children) InvalidateGroup(*child);
}

void MButton::BindSwitchedState(const MValueRef<bool>& state) {
  if (m_switched.Bind(state)) Invalidate();
}

void MButton::SetGroupVariable(int32_t* variable) {
  m_group = variable;
  Invalidate();
}

void MButton::SetSwitchedValue(int32_t value) {
  m_switchedValue = value;
  Invalidate();
}

void MButton::SetUnswitchedValue(int32_t value) {
  m_unswitchedValue = value;
  Invalidate();
}

void MButton::JoinGroup(int32_t* variable, int32_t switchedValue) {
  switchable = true;
  SetSwitchedValue(switchedValue);
  SetGroupVariable(variable);
}

// --- Look

void MButton::SetSwitchedContent(MContentDataRef content) {
  m_switchedContent = std::move(content);
  OnContentChange(m_switchedContent);
  Invalidate();
}

void MButton::ClearSwitchedContent() {
  m_switchedContent = {};
  Invalidate();
}

MContentDataRef MButton::GetContent() const {
  return !m_switchedContent.IsNull() && m_switched.Get() ? m_switchedContent : MControlContent::GetContent();
}

void MButton::OnContentChange(MContentDataRef& content) { content.MakeUnique().alignment = MAlignment::CenterCenter; }

void MButton::SetShowBackground(bool show) { SetControlType(show ? MControlType::Button : MControlType::NoBackground); }

uint8_t MButton::GetDrawState() const {
  const uint8_t state = MControlContent::GetDrawState() & ~MDrawPressed;
  return IsSwitched() || m_isMousePressed || m_isEnterPressed ? state | MDrawPressed : state;
}

void MButton::DrawBackground(MDrawer& drawer) {
  IsFlat() ? DrawFlatBackground(drawer, GetDrawState()) : MControlContent::DrawBackground(drawer);
}

void MButton::DrawFlatBackground(MDrawer& drawer, uint8_t state) {
  if (!flatFill) return;
  const bool isPressed = state & MDrawPressed;
  if (!isPressed && !(state & MDrawHighlighted)) return;

  const MColor fill = isPressed ? drawer.GetColor(MStdColor::Highlight).Faded(kFlatPressedOpacity)
                                : drawer.GetColor(flatColor).Faded(kFlatHighlightOpacity);
  drawer.FillRectangle(GetOwnRect(), fill.Faded(drawer.GetStateMetric()), MColorOp::Alphablend);
}

// --- Input

void MButton::Click(int32_t x, int32_t y) {
  if (switchable) {
    SetSwitched(!IsSwitched());
    PostChangeEvent();
  }
  clickEvent.Post(&g_EventProcessor, {nullptr, this, x, y});
  if (modalValue != MModalValue::None) root->Close(modalValue);
}

void MButton::OnButtonUp(int32_t x, int32_t y) {
  if (HitTest(x, y)) Click(x, y);
}

bool MButton::ProcessEvent(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::LeftDown:
      SetPressed(m_isMousePressed, true);
      OnButtonDown(event.x, event.y);
      return true;
    case MSystemEvent::LeftUp:
      SetPressed(m_isMousePressed, false);
      OnButtonUp(event.x, event.y);
      return true;
    case MSystemEvent::MouseLeave:  // during a press only when the capture is lost
      AbandonPress(m_isMousePressed);
      break;
    case MSystemEvent::FocusLost: AbandonPress(m_isEnterPressed); break;
    case MSystemEvent::Hidden:
      AbandonPress(m_isMousePressed);
      AbandonPress(m_isEnterPressed);
      break;
    default: break;
  }
  return ProcessEnter(event) || MControlContent::ProcessEvent(event);
}

bool MButton::ProcessUnhandledEvent(const MSystemEvent& event) {
  return (IsEnabled() && ProcessEnter(event)) || MControlContent::ProcessUnhandledEvent(event);
}

bool MButton::ProcessEnter(const MSystemEvent& event) {
  if (event.IsKeyDown(VK_RETURN)) {
    if (m_isEnterPressed) return true;  // the keyboard repeats the key
    SetPressed(m_isEnterPressed, true);
    OnEnterDown(event.x, event.y);
    return true;
  }
  if (event.type != MSystemEvent::KeyUp || event.key != VK_RETURN) return false;
  SetPressed(m_isEnterPressed, false);
  OnEnterUp(event.x, event.y);
  return true;
}

void MButton::SetPressed(bool& source, bool pressed) {
  if (std::exchange(source, pressed) != pressed) Invalidate();
}

void MButton::AbandonPress(bool& source) {
  if (!source) return;
  SetPressed(source, false);
  OnPressAbandoned();
}

// --- Description and state

void MButton::LoadFromXML(MXMLItem& element) {
  MControlContent::LoadFromXML(element);
  ReadAttribute(element, "switchable", switchable);
  ReadAttribute(element, "unswitchable", unswitchable);
  if (const auto value = FindIntAttribute(element, "switched")) SetSwitched(*value != 0);
  if (const auto value = FindIntAttribute(element, "switchedvalue")) SetSwitchedValue(*value);
  if (const auto value = FindIntAttribute(element, "unswitchedvalue")) SetUnswitchedValue(*value);
  if (const auto text = FindTextAttribute(element, "modalvalue")) modalValue = FindIdentifier<MModalValue>(*text);
  if (const auto value = FindIntAttribute(element, "showbackground")) SetShowBackground(*value != 0);
}

bool MButton::SaveState(MXMLItem& state) {
  const bool hasState = MControlContent::SaveState(state);
  if (!m_group && !switchable) return hasState;
  state.SetAttributeInt("switched", IsSwitched());
  return true;
}

void MButton::LoadState(MXMLItem& state) {
  MControlContent::LoadState(state);
  const auto switched = FindIntAttribute(state, "switched");
  if (!switched) return;
  if (m_group) {
    // An unswitchable button that is selected already would be switched off.
    if (*switched != 0 && !IsSwitched()) SetSwitched(true);
  } else if (switchable) {
    SetSwitched(*switched != 0);
  }
}
