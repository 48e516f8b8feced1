// The coefficients of the filters that have a gain, by its amplitude: 10^(dB / 40). A number may be one or several at
// once, since the dynamics give such a filter another gain for every sample.
#pragma once

#include "dsp/filters/Filter.h"

namespace MAudioFilters {

template <class Number>
struct Coefficients {
  Number b0, b1, b2, c1, c2;
};

template <class Number>
[[gnu::always_inline]] inline Coefficients<Number> ComputePeak(const Filter& filter, Number amplitude) {
  const double a = filter.alpha, c = filter.cosW0, e = kDenormalOffset;
  const Number k = 1 / (amplitude + a), center = 2 * c * amplitude * k;
  return {(1 + a * amplitude) * amplitude * k + e, e - center, (1 - a * amplitude) * amplitude * k + e, center + e,
          (a - amplitude) * k + e};
}

// Also needs the root of the amplitude.
template <class Number>
[[gnu::always_inline]] inline Coefficients<Number> ComputeShelf(const Filter& filter, Number amplitude, Number root) {
  // One is the mirror image of the other.
  const double sign = filter.type == FilterType::LowShelf ? 1 : -1;
  const double c = sign * filter.cosW0, e = kDenormalOffset;
  const Number A = amplitude, s = 2 * filter.alpha * root;
  const Number above = (A + 1) - (A - 1) * c, below = (A + 1) + (A - 1) * c;
  const Number k = 1 / (below + s);
  return {A * (above + s) * k + e, sign * 2 * A * ((A - 1) - (A + 1) * c) * k + e, A * (above - s) * k + e,
          sign * 2 * ((A - 1) + (A + 1) * c) * k + e, (s - below) * k + e};
}

}  // namespace MAudioFilters
