#include "values/MStyleSize.h"

#include "core/text/MLocale.h"

MStyleSize MStyleSize::Parse(const MString& text) {
  if (text.IsEmpty()) return {};
  if (text[0] < '0' || text[0] > '9') return {Kind::Metric, 0, FindIdentifier<MStdMetric>(text)};
  return {text.IndexOf('%') >= 0 ? Kind::Percentage : Kind::Absolute,
          static_cast<int32_t>(MLocale::ParseInt64(text, 10))};
}
