#include "values/MValueScalePower.h"

#include <cmath>

template <int power>
double MValueScalePower<power>::Bend(double position) {
  return std::pow(position, power);
}

template <int power>
double MValueScalePower<power>::Get01() const {
  return std::pow(m_wrapped.Get01(), 1.0 / power);
}

template class MValueScalePower<2>;
template class MValueScalePower<4>;
