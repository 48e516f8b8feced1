#include "values/MValueNumber.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <type_traits>

#include "core/text/MFormat.h"
#include "core/text/MFormatParser.h"
#include "core/text/MLocale.h"
#include "io/xml/MXMLItem.h"
#include "values/typedText.h"

namespace {

template <class T>
constexpr bool kIsReal = std::is_floating_point_v<T>;

// Holds every sum and product of limits, steps and values of T.
template <class T>
using Calc = std::conditional_t<kIsReal<T>, double, std::conditional_t<sizeof(T) < 8, int64_t, __int128>>;

// The nearest T, so that numbers from texts and definitions never wrap around.
template <class T, class Wide>
T Narrow(Wide value) {
  using Limits = std::numeric_limits<T>;
  // The largest whole number has no double of its own, but the next one.
  if (value >= static_cast<Wide>(Limits::max())) return Limits::max();
  return static_cast<T>(std::max(value, static_cast<Wide>(Limits::lowest())));
}

template <class T>
T ParseNumber(const MString& text) {
  if constexpr (kIsReal<T>) {
    return Narrow<T>(MString::ToDouble(text));
  } else {
    return Narrow<T>(MLocale::ParseInt64(text, 10));
  }
}

template <class T>
bool ReadStored(const MString& text, T& value) {
  MFormatParser parser("{0}", text);
  if constexpr (kIsReal<T>) {
    double number = 0;
    parser.GetDouble(number);
    value = Narrow<T>(number);
  } else if constexpr (sizeof(T) == 8) {
    parser.GetInt64(value);
  } else {
    int32_t number = 0;
    parser.GetInt32(number);
    value = Narrow<T>(number);
  }
  return parser.GetMatchedCount() == 1;
}

}  // namespace

template <class T>
MValueNumber<T>::MValueNumber(const MValueRef<T>& ref, T minimum, T maximum)
    : min(minimum), max(maximum), m_variable(ref) {
  Set(MValueNumber::Limited(Get()));  // a derived limit may need what is not there yet
  defaultValue = ref.target ? Get() : ref.value;
  inc = static_cast<T>((Calc<T>(max) - min) * 0.001);
  if (inc <= 0) inc = 1;
  maxinc = static_cast<T>(inc * 10);
}

template <class T>
void MValueNumber<T>::SetSteps(T newInc, T newMaxinc) {
  const double hundredth = (static_cast<double>(max) - min) * 0.01;
  inc = hundredth < newInc ? static_cast<T>(hundredth) : newInc;
  maxinc = hundredth < newInc ? static_cast<T>(10 * hundredth) : newMaxinc;
}

template <class T>
template <class Wide>
bool MValueNumber<T>::MoveTo(Wide value) {
  return Set(Limited(Narrow<T>(value)));
}

// --- Storing

template <class T>
MString MValueNumber<T>::ToString() const {
  if constexpr (kIsReal<T>) {
    return MString::FromDouble(Get(), 6);
  } else {
    return MString::FromInt64(Get());
  }
}

template <class T>
void MValueNumber<T>::FromString(const MString& text) {
  Set(ParseNumber<T>(text));
}

template <class T>
bool MValueNumber<T>::SetDefault() {
  const bool changed = Get() != defaultValue;
  MoveTo(defaultValue);
  return changed;
}

template <class T>
bool MValueNumber<T>::Save(MXMLItem& item) const {
  item.SetAttribute(name, std::is_same_v<T, double> ? MString::FromDouble(Get(), 12) : ToString());
  return true;
}

template <class T>
void MValueNumber<T>::Load(MXMLItem& item) {
  if (!item.HasAttribute(name)) {
    SetDefault();
  } else if (T stored; ReadStored(item.GetAttribute(), stored)) {
    Set(stored);
  }
}

template <class T>
void MValueNumber<T>::LoadDefinition(MXMLItem& definition) {
  MValue::LoadDefinition(definition);
  const auto read = [&](const char* attribute, T& number) {
    const bool isThere = definition.HasAttribute(attribute);
    if (isThere) number = ParseNumber<T>(definition.GetAttribute());
    return isThere;
  };
  read("min", min);
  read("max", max);
  const bool hasDefault = read("default", defaultValue);
  if (hasDefault) Set(defaultValue);
  if (T value; read("value", value)) {
    Set(value);
    if (!hasDefault) defaultValue = value;
  }
  read("inc", inc);
  if (!read("maxinc", maxinc)) maxinc = std::max(inc, maxinc);
  if (definition.HasAttribute("format")) format = definition.GetAttribute();
}

// --- Texts

template <class T>
MString MValueNumber<T>::TextOf(T value) const {
  return Format(format, value);
}

template <class T>
bool MValueNumber<T>::Read(const MString& text, T& value) const {
  const double number = ParseTypedLike(text, TextOf(Get()));
  if (std::isnan(number)) return false;
  value = Narrow<T>(number);
  return true;
}

template <class T>
bool MValueNumber<T>::ParseText(const MString& text) {
  T value;
  return Read(text, value) && MoveTo(value);
}

// --- Changes

template <class T>
T MValueNumber<T>::Limited(T value) const {
  if (value > max) value = max;
  return value >= min ? value : min;  // not-a-number, too
}

template <class T>
bool MValueNumber<T>::Step(int32_t steps) {
  Calc<T> count = steps;
  if constexpr (!kIsReal<T>) {
    const Calc<T> quarters = steps / 4;
    count = quarters != 0 ? quarters : (steps > 0) - (steps < 0);
  }
  return MoveTo(Get() + count * inc);
}

template <class T>
bool MValueNumber<T>::StepAccelerated(int32_t steps, int32_t level) {
  const double factor = kIsReal<T> ? std::exp2(level) : std::trunc(std::exp2(level));
  const T step = inc * factor > maxinc ? maxinc : static_cast<T>(inc * factor);
  return MoveTo(Get() + Calc<T>(steps) * step);
}

template <class T>
double MValueNumber<T>::Get01() const {
  if (min == max) return 0;
  const double low = min;
  return std::clamp((Get() - low) / (max - low), 0.0, 1.0);
}

template <class T>
T MValueNumber<T>::ValueAt(double position) const {
  const double distance = (static_cast<double>(max) - min) * position;
  if constexpr (kIsReal<T>) {
    return static_cast<T>(min + distance);
  } else {
    // std::fmax makes not-a-number the lowest.
    return Narrow<T>(min + static_cast<Calc<T>>(std::fmin(std::fmax(distance + 0.5, -0x1p62), 0x1p62)));
  }
}

template <class T>
bool MValueNumber<T>::Set01(double position) {
  // A position beyond the end counts as a change, although the limit takes it back.
  const T value = ValueAt(position);
  const bool changed = Get() != value;
  MoveTo(value);
  return changed;
}

template <class T>
int32_t MValueNumber<T>::GetCount() const {
  return kIsReal<T> ? 0 : static_cast<int32_t>(Calc<T>(max) - min + 1);
}

template class MValueNumber<double>;
template class MValueNumber<float>;
template class MValueNumber<int32_t>;
template class MValueNumber<int64_t>;
template class MValueNumber<int16_t>;
