#include "values/MValue2Pow.h"

#include <cmath>

#include "core/text/MFormat.h"
#include "values/typedText.h"

MString MValue2Pow::TextOf(int32_t exponent) const {
  return Format(format.IsEmpty() ? "{0}" : format, int64_t{1} << (exponent & 31));
}

bool MValue2Pow::Read(const MString& text, int32_t& exponent) const {
  const double power = ParseTypedLike(text, TextOf(0));
  exponent = power > 1 ? std::ilogb(power) : 0;
  return !std::isnan(power);
}
