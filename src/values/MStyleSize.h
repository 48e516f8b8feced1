// A size in a definition, such as the width of a picture in rich text: "12" pixels, "50%", or the name of one of the
// style's measures.
#pragma once

#include <cstdint>

#include "values/styleParts.h"

struct MStyleSize {
  enum class Kind : int32_t { Absolute, Percentage, Metric };

  Kind kind = Kind::Absolute;
  int32_t number = 0;                              // pixels or percents
  MStdMetric metric = MStdMetric::DefLayoutSpace;  // for Kind::Metric

  static MStyleSize Parse(const MString& text);
};
