// A number that takes only whole multiples of a step, counted from 0. A limit that is no multiple can still be reached.
#pragma once

#include "values/MValueNumber.h"

class MValueStepDouble : public MValueNumber<double> {
 public:
  MValueStepDouble() : MValueStepDouble(0, 0.01, 0, 100) { SetSteps(0.1, 1); }
  // A step above a hundredth of the range is too coarse for the controls' single steps: those then change nothing.
  MValueStepDouble(const MValueRef<double>& ref, double quantum, double min, double max);

  double step;

  void LoadDefinition(MXMLItem& definition) override;  // takes the attribute step as well

 protected:
  double Limited(double value) const override;
};
