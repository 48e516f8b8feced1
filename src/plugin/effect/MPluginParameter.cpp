/*
 * Holds one setting of an effect, as one of several kinds, and gives hosts, editors and audio code
 * a common way to it. A Define method must choose the kind first, since the other methods branch
 * on it and touch only the value that belongs to it. New values come in through SetValue, Load,
 * CopyValue or Randomize. Audio code takes a continuous value out through GetRamp, which moves
 * previous towards it from block to block. ToNormalized and FromNormalized translate to and from
 * positions between 0 and 1, FormatValue and ParseValue to and from text.
 */
#include "plugin/effect/MPluginParameter.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>

#include "core/MRandom.h"
#include "core/rounding.h"
#include "core/text/MFormat.h"
#include "core/text/MLocale.h"
#include "io/xml/MXMLItem.h"
#include "plugin/automation/AutomationAdapter.h"
#include "values/typedText.h"

namespace {

// Far below any audible change; its purpose is to tell movement from none.
constexpr double kSame = 1e-50;
constexpr int32_t kShortestRamp = 32;  // samples
// Keeps a list's item name apart from the plain attribute, which holds a number: "parameterType"
// and "parameterTypeEnum".
constexpr const char* kListSuffix = "Enum";
constexpr const char* kOn = "On";

int32_t ToInt(double value) {
  // Limited as 64 bits before it is narrowed, so 3e9 gives 2147483647 instead of wrapping round.
  return static_cast<int32_t>(std::clamp<int64_t>(RoundHalfUp(value), INT32_MIN, INT32_MAX));
}

// The lower limit wins when it lies above the upper one.
template <class T>
T Limit(std::type_identity_t<T> value, T low, T high) {
  // An empty list asks for the limits 0 and -1 and gets 0. std::clamp is undefined for limits in
  // that order.
  return std::max(low, std::min(value, high));
}

bool DrawSwitch() { return MRandom::Next() & 1; }

}  // namespace

// --- Definitions

void MPluginParameter::Define(Kind newKind, const MString& shownName, const MString& storedName, const char* help) {
  kind = newKind;
  name = shownName;
  identifier = storedName;
  helpText = help;
  // Clears what an earlier definition left, so callers set their format or callback after Define.
  valueFormat = "";
  valueText = nullptr;
}

void MPluginParameter::DefineContinuous(const MString& shownName, const MString& storedName, const char* help,
                                        double minimum, double maximum, double defaultValue, const char* format) {
  Define(Continuous, shownName, storedName, help);
  valueFormat = format;
  // The previous value starts at the default too, so a first ramp sets out from there and not from
  // 0.
  std::construct_at(&continuous, ContinuousValue{.minimum = minimum,
                                                 .maximum = maximum,
                                                 .defaultValue = defaultValue,
                                                 .value = defaultValue,
                                                 .interpolated = defaultValue,
                                                 .previous = defaultValue,
                                                 .curve = Linear});
}

void MPluginParameter::DefineContinuous(const MString& shownName, const MString& storedName, const char* help,
                                        double minimum, double maximum, double defaultValue,
                                        MPluginParameterText callback) {
  DefineContinuous(shownName, storedName, help, minimum, maximum, defaultValue);
  valueText = std::move(callback);
}

void MPluginParameter::DefineInteger(const MString& shownName, const MString& storedName, const char* help,
                                     int32_t minimum, int32_t maximum, int32_t defaultValue, const char* format) {
  Define(Integer, shownName, storedName, help);
  valueFormat = format;
  std::construct_at(&integer, IntegerValue{minimum, maximum, defaultValue, defaultValue, defaultValue});
}

void MPluginParameter::DefineList(const MString& shownName, const MString& storedName, const char* help,
                                  std::span<const char* const> names, int32_t defaultValue) {
  Define(List, shownName, storedName, help);
  // Only the pointer to the names is kept, so the caller's array has to outlive the parameter.
  std::construct_at(&list, ListValue{names.data(), static_cast<int32_t>(names.size()), defaultValue, defaultValue});
}

void MPluginParameter::DefineSwitch(const MString& shownName, const MString& storedName, const char* help,
                                    bool defaultValue) {
  Define(Switch, shownName, storedName, help);
  std::construct_at(&toggle, SwitchValue{defaultValue, defaultValue});
}

void MPluginParameter::DefineGroup(const MString& shownName, const MString& storedName, const char* help,
                                   MShared<bool>* enabled) {
  Define(Group, shownName, storedName, help);
  // The switch of a group stays the effect's and is written through this pointer, which may be
  // null for a group without one. Whatever it holds at this moment becomes the default.
  group = {enabled, enabled && *enabled};
  look.SetColumns(1, 2, 2);
}

// A button has no text, so its action takes that place.
void MPluginParameter::DefineButton(const MString& shownName, const char* help,
                                    std::function<void(int32_t index)> action) {
  Define(Button, shownName, {}, help);
  valueText = [action](double& index, const MString& input) {
    // Empty input is a request for the text, as FormatValue makes it, and must not trigger the
    // action.
    if (!input.IsEmpty()) action(static_cast<int32_t>(index));
    return MString();
  };
}

void MPluginParameter::Press(int32_t index) const {
  double number = index;
  // The name serves as the input that isn't empty, so a button without a name would do nothing.
  if (kind == Button) valueText(number, name);
}

// --- The value

bool MPluginParameter::GetRamp(int32_t n, double* start, double* change) {
  // While the parameter waits, its target is where it already stands, so it reports no movement.
  // Only for continuous parameters.
  const double value = isWaiting ? continuous.previous : GetProcessedValue();
  *start = continuous.previous;
  *change = value - *start;
  // The start becomes the exact target here, so a caller can use it alone when the answer is
  // false.
  if (std::fabs(*change) < kSame) {
    *start = value;
    *change = 0.0;
    m_rampLeft = 0;
    return false;
  }
  // A new target starts a full ramp from wherever the last one had got to. From 0 to 1 in blocks
  // of 16 samples, the first block covers 0 to 0.5 and leaves 16 samples, the second covers 0.5 to
  // 1. A block of 32 or more makes the whole way at once.
  if (m_rampLeft == 0 || value != m_rampEnd) m_rampLeft = kShortestRamp;
  m_rampEnd = value;
  if (n < m_rampLeft) {
    *change *= static_cast<double>(n) / m_rampLeft;
    m_rampLeft -= n;
    continuous.previous += *change;
  } else {
    m_rampLeft = 0;
    // Set to the target rather than added up, since a rounding error left over would start another
    // ramp.
    continuous.previous = value;
  }
  return true;
}

// Only the kinds with a range are limited. An empty list ends at 0.
void MPluginParameter::Clamp() {
  switch (kind) {
    case Continuous: continuous.value = Limit(continuous.value, continuous.minimum, continuous.maximum); break;
    case Integer: integer.value = Limit(integer.value, integer.minimum, integer.maximum); break;
    case List: list.value = Limit(list.value, 0, list.count - 1); break;
    default: break;
  }
}

void MPluginParameter::Randomize(double amount, bool forced) {
  if (!isRandomizable && !forced) return;
  // An amount of 1 draws afresh from the whole range; any other moves the present value by up to
  // that share of the range, either way. With 0.25 an integer of 50 between 0 and 100 lands
  // between 25 and 75.
  const bool isPartial = std::fabs(amount - 1) >= kSame;
  const auto drawOffset = [&](double range) { return (MRandom::NextFraction() * 2 - 1) * amount * range; };
  switch (kind) {
    case Continuous: {
      // The offset applies to the position, so the curve counts. On a Squared range from 0 to 100,
      // 25 lies at 0.5; an amount of 0.1 gives positions 0.4 to 0.6, hence values from 16 to 36.
      const double x =
          isPartial ? std::clamp(ToNormalized(continuous.value) + drawOffset(1), 0.0, 1.0) : MRandom::NextFraction();
      const double value = FromNormalized(x);
      continuous.value = isRoundedAtRandom ? static_cast<double>(RoundHalfUp(value)) : value;
      break;
    }
    case Integer: {
      // Subtracted as doubles, because the distance between two 32-bit limits may not fit 32 bits.
      const double range = static_cast<double>(integer.maximum) - integer.minimum;
      integer.value =
          ToInt(isPartial ? integer.value + drawOffset(range) : integer.minimum + MRandom::NextFraction() * range);
      break;
    }
    case List:
      // Cutting off the fraction gives the items equal shares: with 4 items, 0.6 becomes 2.4 and
      // picks number 2. A partial move may leave the list, which Clamp corrects below.
      list.value = isPartial ? ToInt(list.value + drawOffset(list.count))
                             : static_cast<int32_t>(MRandom::NextFraction() * list.count);
      break;
    case Switch:
      // A switch can't move by a little, so amounts below 0.5 leave it alone. From 0.5 on it is
      // drawn, and may come out as it was.
      if (amount >= 0.5) toggle.value = DrawSwitch();
      break;
    case Group:
      if (amount >= 0.5 && group.enabled) *group.enabled = DrawSwitch();
      break;
    default: break;
  }
  Clamp();
  // GetRamp then sets out from the drawn value instead of sliding there from the old one.
  if (kind == Continuous) continuous.previous = continuous.value;
}

void MPluginParameter::CopyValue(const MPluginParameter& other) {
  // Only the value is copied, not limits or items, and nothing is clamped, so both parameters
  // should be defined alike. The previous value stays, which lets a continuous parameter glide to
  // the copy.
  if (kind != other.kind) return;
  switch (kind) {
    case Continuous: continuous.value = other.continuous.value; break;
    case Integer: integer.value = other.integer.value; break;
    case List: list.value = other.list.value; break;
    case Switch: toggle.value = other.toggle.value; break;
    case Group:
      if (group.enabled && other.group.enabled) *group.enabled = *other.group.enabled;
      break;
    case Text: text = other.text; break;
    case Button:
    case None: break;
  }
}

// --- Storage. Lists are stored by the item's name, which survives a new order; the number of older states is read too.

void MPluginParameter::Store(MXMLItem& item, const MString& attribute) const {
  switch (kind) {
    case Continuous: item.SetAttributeDouble(attribute, continuous.value); break;
    case Integer: item.SetAttributeInt(attribute, integer.value); break;
    case List: item.SetAttribute(attribute + kListSuffix, FormatItem(list.value)); break;
    case Switch: item.SetAttributeInt(attribute, toggle.value); break;
    case Group:
      // A group without a switch has no state and leaves no attribute.
      if (group.enabled) item.SetAttributeInt(attribute, *group.enabled);
      break;
    case Text: item.SetAttribute(attribute, text); break;
    case Button:
    case None: break;
  }
}

void MPluginParameter::Load(MXMLItem& item, const MString& attribute) {
  const auto readNumber = [&](double defaultValue) {
    // GetAttribute names no attribute: it reads the one that HasAttribute has just found, so no
    // other lookup may come between them. A missing attribute gives the default, so loading never
    // keeps an old number.
    return item.HasAttribute(attribute) ? MString::ToDouble(item.GetAttribute()) : defaultValue;
  };
  switch (kind) {
    case Continuous: continuous.value = readNumber(continuous.defaultValue); break;
    case Integer: integer.value = ToInt(readNumber(integer.defaultValue)); break;
    case List:
      if (item.HasAttribute(attribute + kListSuffix)) {
        const int32_t found = FindItem(item.GetAttribute());
        // An item name that is no longer in the list gives the default; the number is tried only
        // when no name was stored.
        list.value = found >= 0 ? found : list.defaultValue;
      } else {
        list.value = ToInt(readNumber(list.defaultValue));
      }
      break;
    case Switch: toggle.value = readNumber(toggle.defaultValue) != 0; break;
    case Group:
      if (group.enabled) *group.enabled = readNumber(group.defaultValue) != 0;
      break;
    case Text: text = item.GetAttributeDefault(attribute, {}); break;
    case Button:
    case None: break;
  }
  // Stored numbers may lie outside the present limits.
  Clamp();
}

// --- For the host and for editors

double MPluginParameter::GetValue() const {
  // Answers the base value even while interpolating, when SetValue writes elsewhere.
  switch (kind) {
    case Continuous: return continuous.value;
    case Integer: return integer.value;
    case List: return list.value;
    case Switch: return toggle.value;
    case Group: return group.enabled && *group.enabled;
    default: return 0.0;
  }
}

void MPluginParameter::Edit(double value) {
  SetValue(value);
  // Told only after SetValue, so that the new value is already in place.
  if (adapter) adapter->KeepEdit(0);
}

void MPluginParameter::SetValue(double value) {
  switch (kind) {
    // While interpolating, the incoming value goes beside the base value, which Store and GetValue
    // go on using. Neither this nor the integer is limited here, unlike a list.
    case Continuous: (isInterpolating ? continuous.interpolated : continuous.value) = value; break;
    case Integer: (isInterpolating ? integer.interpolated : integer.value) = ToInt(value); break;
    case List: list.value = Limit(ToInt(value), 0, list.count - 1); break;
    case Switch: toggle.value = value >= 0.5; break;
    case Group:
      if (group.enabled) *group.enabled = value >= 0.5;
      break;
    default: break;
  }
}

void MPluginParameter::SetInterpolating(bool on) {
  if (kind == Continuous) {
    // Copied before the flag changes, so that interpolation starts at the base value and not at
    // one left from last time. Kinds other than these two never interpolate.
    continuous.interpolated = continuous.value;
  } else if (kind == Integer) {
    integer.interpolated = integer.value;
  } else {
    return;
  }
  isInterpolating = on;
}

double MPluginParameter::GetFraction(double value) const {
  // A range without width has no positions; everything in it counts as 0 instead of dividing by
  // zero.
  const auto divide = [](double part, double whole) { return whole != 0 ? part / whole : 0.0; };
  switch (kind) {
    case Continuous: return divide(value - continuous.minimum, continuous.maximum - continuous.minimum);
    case Integer: return divide(value - integer.minimum, static_cast<double>(integer.maximum) - integer.minimum);
    case List: return divide(value, list.count - 1);
    default: return value;
  }
}

double MPluginParameter::ToNormalized(double value) const {
  const double x = GetFraction(value);
  if (kind != Continuous || continuous.curve == Linear) return x;
  // Undoes the curve of FromNormalized: on a range from 0 to 100, 25 gives 0.5 when Squared, and
  // 6.25 gives 0.5 with the fourth power. Values below the minimum count as 0, since their root
  // would be NaN.
  const double root = std::sqrt(std::max(x, 0.0));
  return continuous.curve == Squared ? root : std::sqrt(root);
}

double MPluginParameter::FromNormalized(double x) const {
  switch (kind) {
    case Continuous: {
      const double square = x * x;
      const double y = continuous.curve == Linear ? x : continuous.curve == Squared ? square : square * square;
      return continuous.minimum + y * (continuous.maximum - continuous.minimum);
    }
    case Integer: return integer.minimum + (static_cast<double>(integer.maximum) - integer.minimum) * x;
    // Divides 0 to 1 into equal slots, which SetValue rounds to items. With 4 items, 0.3 gives 0.7
    // and so item 1; 1 gives 3.5, which rounds to 4 and is limited to item 3.
    case List: return list.count * x - 0.5;
    default: return x;
  }
}

double MPluginParameter::GetNormalizedDefault() const {
  switch (kind) {
    case Continuous: return GetFraction(continuous.defaultValue);
    case Integer: return GetFraction(integer.defaultValue);
    case List: return GetFraction(list.defaultValue);
    default: return 0.5;
  }
}

MString MPluginParameter::FormatItem(int32_t index) const {
  // A number outside the list shows the nearest item, and an empty list shows nothing.
  return list.count > 0 ? MString(list.names[Limit(index, 0, list.count - 1)]) : MString();
}

int32_t MPluginParameter::FindItem(const MString& item) const {
  for (int32_t i = 0; i < list.count; ++i) {
    // Case doesn't matter, and of two equal names the first is found.
    if (MLocale::CompareNoCase(list.names[i], item) == 0) return i;
  }
  return -1;
}

MString MPluginParameter::FormatValue(double value) const {
  // The callback goes before any format. Empty input asks it for the text of the value, where
  // typed input asks it for a value.
  if (valueText) return valueText(value, {});
  switch (kind) {
    case Continuous: return *valueFormat ? Format(valueFormat, value) : MString::FromDouble(value, 6);
    case Integer: return *valueFormat ? Format(valueFormat, ToInt(value)) : MString::FromInt64(ToInt(value));
    case List: return FormatItem(ToInt(value));
    case Switch:
    case Group: return value >= 0.5 ? kOn : "Off";
    case Text: return text;
    case Button:
    case None: return {};
  }
  return {};
}

double MPluginParameter::ParseValue(const MString& typed) const {
  constexpr double kMeaningless = std::numeric_limits<double>::quiet_NaN();
  const double present = GetValue();
  const MString shown = FormatValue(present);
  // Text left as it was shown must not change the value: 0.3333 shown as 0.33 stays 0.3333.
  if (typed == shown) return present;  // which may be rounded
  if (valueText) {
    // Stays NaN unless the callback writes a value. Blank text isn't passed on, because empty
    // input would mean formatting. Callers have to check for NaN before they set the result.
    double value = kMeaningless;
    if (!typed.Trimmed().IsEmpty()) valueText(value, typed);
    return value;
  }
  switch (kind) {
    case List:
      for (int32_t i = 0; i < list.count; ++i) {
        if (IsTypedLike(typed, list.names[i])) return i;
      }
      return kMeaningless;
    // Typed fractions are cut off, not rounded: 2.7 gives 2. NaN passes through unchanged.
    case Integer: return std::trunc(ParseTypedLike(typed, shown));
    case Switch:
    case Group: return ParseOnOff(typed);
    default: return ParseTypedLike(typed, shown);
  }
}
