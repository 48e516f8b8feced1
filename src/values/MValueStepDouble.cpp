/*
 * Rounds a number to the nearest multiple of step first and applies the limits of MValueNumber to
 * the result.
 */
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

double MValueStepDouble::Limited(double value) const {
  // With step 0.25, 0.4 is 1.6 steps and becomes 0.5. Halves go up, so -1.5 steps become -1.
  const double multiple = 1 / step * value;
  const double below = std::floor(multiple);
  return MValueNumber::Limited(step * (multiple - below >= 0.5 ? below + 1 : below));
}
