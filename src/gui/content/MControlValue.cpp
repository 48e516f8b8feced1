#include "gui/content/MControlValue.h"

#include "core/rounding.h"
#include "gui/MGuiServices.h"
#include "gui/xml/MXmlLoader.h"
#include "io/xml/MXMLItem.h"

namespace {

constexpr const char* kSecondValueState = "MaxValue";

std::unique_ptr<MValue> CreateValue(MXMLItem& element, const char* name) {
  MXMLItem* definition = element.FindSubItem(name);
  return definition ? MXmlLoader::CreateValue(*definition) : nullptr;
}

void PutInOrder(MValue& lower, MValue& upper) {
  const double from = lower.Get01();
  const double to = upper.Get01();
  if (!(to < from)) return;
  lower.Set01(to);
  upper.Set01(from);
}

}  // namespace

MControlValue::MControlValue(MControl* parentControl, const MString& controlName, MValueHolder value,
                             MValueHolder secondValue)
    : MControlContent(parentControl, controlName), m_value(std::move(value)), m_second(std::move(secondValue)) {
  if (GetValue()) MControlValue::Actualise();
}

MControlValue::~MControlValue() = default;

void MControlValue::SetValue(MValueHolder value) {
  m_value = std::move(value);
  Actualise();
}

bool MControlValue::IsDiscrete() const { return GetValue() && !GetValue(Which::Second) && GetValue()->GetCount() > 0; }

// --- Editing

void MControlValue::OnEdited() {
  Actualise();
  PostChangeEvent();
}

void MControlValue::StepValue(int32_t steps, Which which) {
  Edit(which, [&](MValue& value) { return steps != 0 && value.Step(steps); });
}

void MControlValue::SetPosition(double position, Which which) {
  Edit(which, [&](MValue& value) { return value.Set01(std::clamp(position, 0.0, 1.0)); });
}

void MControlValue::ResetToDefault() {
  Edit(Which::First, [&](MValue& value) {
    const bool changed = value.SetDefault();
    MValue* second = GetValue(Which::Second);
    return (second && second->SetDefault()) || changed;
  });
}

// What the user has picked is told even when the value was that already.

void MControlValue::SelectIndex(int32_t index) {
  Edit(Which::First, [&](MValue& value) {
    // A menu may have stayed open while the list has shrunk.
    if (index < 0 || index >= value.GetCount()) return false;
    value.SetIndex(index);
    return true;
  });
}

void MControlValue::StepIndex(int32_t steps) {
  const int32_t count = GetValue() ? GetValue()->GetCount() : 0;
  if (count > 0) SelectIndex(static_cast<int32_t>((int64_t{GetValue()->GetIndex()} + steps % count + count) % count));
}

void MControlValue::EnterText(const MString& text, Which which) {
  Edit(which, [&](MValue& value) { return value.SetText(text.Trimmed()); });
}

void MControlValue::ShowValueEntry(Which which) {
  if (!GetValue(which)) return;
  m_entryDialog = g_GuiServices.openValueEntry(*this, which == Which::Second);
}

void MControlValue::ShowValueMenu() {
  if (!valueMenuAllowed || !IsDiscrete()) return;
  // There is none when the choice was made in a modal window, which this control may not have outlived.
  if (auto menu = g_GuiServices.openValueMenu(*this)) m_valueMenu = std::move(menu);
}

// --- Showing

void MControlValue::Actualise() {
  MValue* value = GetValue();
  MValue* second = GetValue(Which::Second);
  if (!value) return SetContent(MString());
  if (second) PutInOrder(*value, *second);
  SetContent({second ? value->GetText() + " .. " + second->GetText() : value->GetText(), MContentDataRef::kCentered});
}

void MControlValue::Realign() {
  MControlContent::Realign();
  Actualise();
}

MValueFace::Look MControlValue::GetValueLook() const {
  Look look;
  if (const MValue* value = GetValue()) look.position = value->Get01();
  if (const MValue* second = GetValue(Which::Second)) look.second = second->Get01();
  return look;
}

void MControlValue::Paint(MDrawer& drawer) {
  if (barOpacity != 0 && GetValue()) {
    MRect bar = clientRect;
    const double position = GetValue()->Get01();
    bar.right = bar.left + (position > 0 ? RoundHalfUp(std::min(position, 1.0) * (bar.right - bar.left)) : 0);
    drawer.FillRectangle(bar, drawer.GetColor(MStdColor::Highlight).Faded(barOpacity), MColorOp::Alphablend);
  }
  MControlContent::Paint(drawer);
}

// --- XML

void MControlValue::LoadFromXML(MXMLItem& element) {
  MControlContent::LoadFromXML(element);
  m_value = {};
  m_second = {};
  m_value = CreateValue(element, "value");
  m_second = CreateValue(element, "maxvalue");
  Actualise();
}

bool MControlValue::SaveState(MXMLItem& state) {
  bool written = MControlContent::SaveState(state);
  if (const MValue* value = GetValue()) written |= value->Save(state);
  if (const MValue* second = GetValue(Which::Second))
    written |= second->Save(*state.GetOrAddSubItem(kSecondValueState));
  return written;
}

void MControlValue::LoadState(MXMLItem& state) {
  MControlContent::LoadState(state);
  // Values don't limit what they load, and the file may hold anything.
  const auto load = [](MValue& value, MXMLItem& item) {
    value.Load(item);
    value.Clamp();
  };
  if (MValue* value = GetValue()) load(*value, state);
  if (MValue* second = GetValue(Which::Second)) load(*second, *state.GetOrAddSubItem(kSecondValueState));
  Actualise();
  stateLoadedCallback.Call({nullptr, this});
}
