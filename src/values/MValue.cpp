#include "values/MValue.h"

#include <algorithm>

#include "core/rounding.h"
#include "io/xml/MXMLItem.h"

void MValue::LoadDefinition(MXMLItem& definition) {
  if (definition.HasAttribute("id")) name = definition.GetAttribute();
}

MString MValue::GetText() const {
  // Asked for a text, the callback only reads.
  return textCallback ? textCallback(const_cast<MValue&>(*this), {}) : FormatText();
}

bool MValue::SetText(const MString& text) {
  if (textCallback) {
    textCallback(*this, text);
    Clamp();
    return true;
  }
  const bool changed = !(text == FormatText()) && ParseText(text);
  Clamp();
  return changed;
}

double MValue::PositionOf(int32_t index) const {
  const int32_t count = GetCount();
  return count > 1 ? static_cast<double>(index) / (count - 1) : 0;
}

MString MValue::GetItemContent(int32_t index) const { return GetContentFrom01(PositionOf(index)); }

bool MValue::SetIndex(int32_t index) { return Set01(PositionOf(index)); }

int32_t MValue::GetIndex() const {
  const int32_t count = GetCount();
  return count > 1 ? static_cast<int32_t>(RoundHalfUp(Get01() * (count - 1))) : 0;
}

bool MValue::StepPosition(int32_t steps) { return Set01(std::clamp(Get01() + steps * 0.001, 0.0, 1.0)); }
