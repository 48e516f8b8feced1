// A power of two: the exponent is stored, the power is shown and typed. A typed number that is no power of two takes
// the one below it. Exponents are 0 to 31.
#pragma once

#include "values/MValueNumber.h"

class MValue2Pow : public MValueNumber<int32_t> {
 public:
  using MValueNumber::MValueNumber;

 protected:
  MString TextOf(int32_t exponent) const override;
  bool Read(const MString& text, int32_t& exponent) const override;
};
