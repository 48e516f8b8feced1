#include "values/MValueChoice.h"

#include <algorithm>
#include <cmath>

#include "io/xml/MXMLItem.h"

bool MValueChoice::SetDefault() {
  const bool changed = GetStored() != defaultIndex;
  Store(Limited(defaultIndex));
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

int32_t MValueChoice::Limited(int64_t index) const {
  return static_cast<int32_t>(std::clamp<int64_t>(index, 0, std::max(GetCount() - 1, 0)));
}

bool MValueChoice::Step(int32_t steps) { return Store(Limited(int64_t{GetStored()} + steps)); }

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
  const int32_t index = IndexAt(position);
  const bool changed = GetStored() != index;
  Store(Limited(index));
  return changed;
}
