#include "values/MValue.h"

#include <algorithm>

#include "core/rounding.h"
#include "core/text/MLocale.h"
#include "io/xml/MXMLItem.h"

namespace {

// What stands before a text's first number, and whether there is a number at all.
struct Wording {
  explicit Wording(const MString& text) {
    int32_t end = 0;
    while (end < text.Length() && (text[end] < '0' || text[end] > '9')) ++end;
    hasNumber = end < text.Length();
    while (hasNumber && end > 0 && (text[end - 1] == '.' || text[end - 1] == '-' || text[end - 1] == '+')) --end;
    words = text.Mid(0, end).Trimmed();
  }
  bool operator==(const Wording& other) const {
    return hasNumber == other.hasNumber && MLocale::CompareNoCase(words, other.words) == 0;
  }

  MString words;
  bool hasNumber;
};

}  // namespace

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

bool MValue::CanMean(const MString& text) const {
  const Wording typed(text);
  if (typed.words.IsEmpty()) return typed.hasNumber;
  if (textCallback) return true;  // its words are its own
  // A value that is continuous may still stand for a list. This many steps meet its middle and each of the items.
  constexpr int32_t kSteps = 840;
  const int32_t count = GetCount();
  const bool hasFewItems = count > 0 && count <= kSteps;
  for (int32_t i = 0; i < (hasFewItems ? count : kSteps + 1); ++i) {
    if (Wording(hasFewItems ? GetItemContent(i) : GetContentFrom01(static_cast<double>(i) / kSteps)) == typed)
      return true;
  }
  return false;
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
