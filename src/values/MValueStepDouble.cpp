#include "values/MValueStepDouble.h"

#include <algorithm>
#include <cmath>

#include "io/xml/MXMLItem.h"

MValueStepDouble::MValueStepDouble(const MValueRef<double>& ref, double quantum, double min, double max)
    : MValueNumber(ref, min, max), step(quantum) {
  SetSteps(step, std::max(step, 10 * step));
}

void MValueStepDouble::LoadDefinition(MXMLItem& definition) {
  MValueNumber::LoadDefinition(definition);
  if (definition.HasAttribute("step")) step = MString::ToDouble(definition.GetAttribute());
}

void MValueStepDouble::Clamp() {
  const double multiple = 1 / step * Get();
  const double below = std::floor(multiple);
  Set(step * (multiple - below >= 0.5 ? below + 1 : below));
  MValueNumber::Clamp();
}
