/*
 * Converts plug-in parameters between value and text through one helper: Converse decides between
 * showing and reading, and each callback hands it the Format and Parse functions of its unit.
 */
#include "values/textcallbacks.h"

#include <cmath>

#include "values/units.h"

namespace {

MString Converse(double& value, const MString& input, MString (*format)(double), double (*parse)(const MString&)) {
  if (input.IsEmpty()) return format(value);
  // 0.12345 shows as "12.3%". If that text comes back, parsing it would turn the value into 0.123,
  // so it is recognized and ignored.
  if (!std::isnan(value) && input == format(value)) return {};
  if (const double typed = parse(input); !std::isnan(typed)) value = typed;
  return {};
}

}  // namespace

MString TextCallbackPercent(double& fraction, const MString& input) {
  return Converse(fraction, input, FormatPercents, ParsePercents);
}

MString TextCallbackTimeMS(double& seconds, const MString& input) {
  return Converse(seconds, input, FormatTimeMS, ParseTimeMS);
}

MString TextCallbackDegrees(double& turn, const MString& input) {
  return Converse(turn, input, FormatDegreesFrom01, ParseDegreesFrom01);
}

MString TextCallbackVolume(double& amplitude, const MString& input) {
  return Converse(amplitude, input, FormatDecibels, ParseDecibels);
}

MString TextCallbackVolumeSqr(double& root, const MString& input) {
  return Converse(root, input, FormatVolumeSqr, ParseVolumeSqr);
}

MString TextCallbackFrequency(double& hertz, const MString& input) {
  return Converse(hertz, input, FormatFrequency, [](const MString& text) {
    // Not-a-number makes Converse keep the old value. The comparison is false for unreadable text
    // too, which takes the same way.
    const double typed = ParseFrequency(text);
    return typed > 0 ? typed : std::nan("");
  });
}

MString TextCallbackFrequencyLog(double& log10Hertz, const MString& input) {
  return Converse(log10Hertz, input, FormatFrequencyLog10, ParseFrequencyLog10);
}
