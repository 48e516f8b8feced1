#include "values/MValue2Pow.h"

#include <algorithm>
#include <bit>

#include "core/text/MFormat.h"
#include "core/text/MLocale.h"

MString MValue2Pow::TextOf(int32_t exponent) const {
  return Format(format.IsEmpty() ? "{0}" : format, int64_t{1} << (exponent & 31));
}

bool MValue2Pow::Read(const MString& text, int32_t& exponent) const {
  const int64_t number = std::max<int64_t>(MLocale::ParseInt64(text, 10), 1);
  exponent = std::bit_width(static_cast<uint64_t>(number)) - 1;
  return true;
}
