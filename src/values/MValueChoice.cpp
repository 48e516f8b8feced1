#include "values/MValueChoice.h"

#include <algorithm>
#include <cmath>

#include "core/text/MCharFilter.h"
#include "io/xml/MXMLItem.h"

bool MValueChoice::SetDefault() {
  const bool changed = Store(defaultIndex);
  Clamp();
  return changed;
}

void MValueChoice::Load(MXMLItem& item) {
  MValue::Load(item);
  Clamp();
}

void MValueChoice::LoadChoice(MXMLItem& definition) {
  MValue::LoadDefinition(definition);
  const bool hasDefault = definition.HasAttribute("default");
  if (hasDefault) {
    ParseText(definition.GetAttribute());
    defaultIndex = GetStored();
  }
  if (definition.HasAttribute("value")) {
    ParseText(definition.GetAttribute());
    if (!hasDefault) defaultIndex = GetStored();
  }
}

const MCharFilter::Interface& MValueChoice::GetCharFilter() const { return MCharFilter::AllFilter; }

void MValueChoice::Clamp() {
  const int32_t index = std::clamp(GetStored(), 0, std::max(GetCount() - 1, 0));
  if (index != GetStored()) Store(index);
}

bool MValueChoice::Step(int32_t steps) {
  const int32_t before = GetStored();
  const int64_t last = std::max(GetCount() - 1, 0);
  Store(static_cast<int32_t>(std::clamp<int64_t>(int64_t{before} + steps, 0, last)));
  return GetStored() != before;
}

double MValueChoice::Get01() const {
  const int32_t count = GetCount();
  return count > 1 ? static_cast<double>(GetStored()) / (count - 1) : 0;
}

int32_t MValueChoice::IndexAt(double position) const {
  // std::fmax makes not-a-number the lowest.
  return static_cast<int32_t>(std::fmin(std::fmax((GetCount() - 1) * position + 0.5, INT32_MIN), INT32_MAX));
}

bool MValueChoice::Set01(double position) {
  // A position beyond the end counts as a change, although the limit takes it back.
  const bool changed = Store(IndexAt(position));
  Clamp();
  return changed;
}
