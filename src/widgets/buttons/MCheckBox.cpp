#include "widgets/buttons/MCheckBox.h"

#include "core/text/MFormat.h"
#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"

namespace {

constexpr int32_t kStateCount = 3;

}  // namespace

MCheckBox::MCheckBox(MControl* parent, const MString& name, MContentDataRef content, const MCheckStateRef& state,
                     std::function<void()> onChange)
    : MControlContent(parent, name, std::move(content)),
      m_state(state),
      m_isBoundToFlag(state.isFlag),
      m_defaultState(ClampState(static_cast<int8_t>(m_state.Get()))) {
  m_state.Set(ClampState(m_defaultState));
  controlType = MControlType::CheckBox;
  flags.highlightOnHover = true;
  layoutRatioY = 0;
  SetStyleDefaultSize();
  if (onChange) changeEvent.Connect(this, std::move(onChange));
}

MCheckBox::~MCheckBox() {
  if (m_group) m_group->Remove(*this);
}

// --- The state

uint8_t MCheckBox::ClampState(int32_t state) const {
  return static_cast<uint8_t>(std::clamp(state, 0, m_isBoundToFlag ? 1 : kStateCount - 1));
}

MCheckBoxState MCheckBox::GetState() const { return static_cast<MCheckBoxState>(m_state.Get()); }

void MCheckBox::BindState(const MCheckStateRef& state) {
  const bool isValue = state.set && !state.target;
  if (!isValue) m_isBoundToFlag = state.isFlag;
  const bool hasChanged = isValue && m_isBoundToFlag ? m_state.Set(state.value != 0) : m_state.Bind(state);
  if (!hasChanged) return;
  Invalidate();
  if (m_group) m_group->Select(*this);
}

void MCheckBox::Toggle() {
  const int32_t state = m_state.Get();
  BindState(threeState && !m_isBoundToFlag ? (state + 1) % kStateCount : state == 0);
  PostChangeEvent();
}

bool MCheckBox::ProcessEvent(const MSystemEvent& event) {
  if (event.type == MSystemEvent::LeftDown) {
    if (HitTest(event.x, event.y)) Toggle();
    return true;
  }
  if (event.IsKeyDown(VK_RETURN)) {
    Toggle();
    return true;
  }
  return (event.type == MSystemEvent::KeyUp && event.key == VK_RETURN) || MControlContent::ProcessEvent(event);
}

// --- Look

MCheckBox::Image MCheckBox::GetStateImage(MCheckBoxState state) const {
  const auto index = static_cast<size_t>(state);
  if (index >= stateImages.size()) throw MException("", "Invalid checkbox state to get image to.", MExceptionGeneral);
  return stateImages[index];
}

MCheckBoxFace::Look MCheckBox::GetCheckBoxLook() const {
  const MCheckBoxState state = GetState();
  const Image image = GetStateImage(state);
  return {.state = state, .radioButton = m_group != nullptr, .image = image.bitmap, .imageOpacity = image.opacity};
}

int32_t MCheckBox::GetBoxWidth() const { return GetStyle().GetMetric(MStdMetric::CheckBoxIconSize); }

MSize MCheckBox::GetMinimalContentSize() {
  MSize size = MControlContent::GetMinimalContentSize();
  size.width += GetBoxWidth();
  return size;
}

int32_t MCheckBox::ComputePlasticSize(MPlasticGiven given, int32_t extent) {
  if (given == MPlasticGiven::Width) return MControlContent::ComputePlasticSize(given, extent - GetBoxWidth());
  return MControlContent::ComputePlasticSize(given, extent) + GetBoxWidth();
}

void MCheckBox::AdjustClientRect(MRect& client, MRect& inner) {
  client.left += GetBoxWidth();
  inner.left += GetBoxWidth();
}

// --- Description and saved state

void MCheckBox::LoadFromXML(MXMLItem& element) {
  MControlContent::LoadFromXML(element);
  if (const auto value = FindIntAttribute(element, "threestate")) threeState = *value & 1;
  ReadAttribute(element, "default", m_defaultState);
  if (const auto value = FindIntAttribute(element, "check")) BindState(ClampState(*value));
}

bool MCheckBox::SaveState(MXMLItem& state) {
  MControlContent::SaveState(state);
  state.SetAttributeInt("check", m_state.Get());
  return true;
}

// A group is left alone: each of its boxes loads its own state.
void MCheckBox::LoadState(MXMLItem& state) {
  MControlContent::LoadState(state);
  if (m_state.Set(ClampState(FindIntAttribute(state, "check").value_or(m_defaultState)))) Invalidate();
}

MCheckBoxWithInfo::MCheckBoxWithInfo(MControl* parent, const MString& name, const MString& title, const MString& info,
                                     const MCheckStateRef& state, std::function<void()> onChange)
    : MCheckBox(
          parent, name,
          MContentDataRef::FromRichText(Format("<b>{0}</b><p>{1}", title, info)).WithAlignment(MAlignment::LeftCenter),
          state, std::move(onChange)) {
  SetHelpText(Format("<name>{0}</name><p>{1}", title, info));
}

// --- Groups

MCheckBoxGroup::~MCheckBoxGroup() {
  for (MCheckBox* box : m_boxes) box->m_group = nullptr;
}

MCheckBox& MCheckBoxGroup::Add(MCheckBox& box) {
  if (box.m_group) box.m_group->Remove(box);
  m_boxes.push_back(&box);
  box.m_group = this;
  if (m_selected) {
    box.m_state.Set(0);
  } else if (box.IsChecked()) {
    m_selected = &box;
  }
  return box;
}

void MCheckBoxGroup::Select(MCheckBox& box) {
  for (MCheckBox* member : m_boxes) {
    if (member->m_state.Set(member == &box)) member->Invalidate();
  }
  m_selected = &box;
}

void MCheckBoxGroup::Remove(MCheckBox& box) {
  std::erase(m_boxes, &box);
  if (m_selected == &box) m_selected = nullptr;
}
