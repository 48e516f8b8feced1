/*
 * Fits numbers to their units: the constructors set step sizes or a text format, and the Read
 * overrides turn typed text into a value or refuse it. MValueFrequency also bends its scale to a
 * logarithm, and MValueMIDINote tries note names before plain numbers.
 */
#include "values/UnitValues.h"

#include "values/typedText.h"

MValueVolume::MValueVolume(const MValueRef<double>& ref, double min, double max) : MValueWithUnit(ref, min, max) {
  SetSteps(0.0004f, 0.1f);
}

MValuePan::MValuePan(const MValueRef<double>& ref, double min, double max) : MValueWithUnit(ref, min, max) {
  SetSteps(0.01f, 0.1f);
}

MValueTimeMS::MValueTimeMS(const MValueRef<double>& ref, double min, double max) : MValueWithUnit(ref, min, max) {
  inc = 0.001f;
  maxinc = 0.01f;
}

MValueFrequency::MValueFrequency(const MValueRef<double>& ref, double min, double max) : MValueWithUnit(ref, min, max) {
  SetSteps(1, 100);
}

// With limits 20 and 20000, 200 Hz is at ln 10 / ln 1000 = 1/3, and ValueAt leads from there back
// to 200. Equal limits would divide by ln 1 = 0, so they answer 1.
double MValueFrequency::Get01() const { return min == max ? 1 : std::log(Get() / min) / std::log(max / min); }

double MValueFrequency::ValueAt(double position) const { return min * std::pow(max / min, position); }

bool MValueFrequency::Read(const MString& text, double& hertz) const {
  // A comma before three digits can part thousands only if the range starts at 20 Hz or above;
  // otherwise "2,500" is 2.5.
  hertz = min < kLowestAudible ? ParseFrequency(text) : ParseAudibleFrequency(text);
  return !std::isnan(hertz);
}

bool MValueFrequencyLinear::Read(const MString& text, double& hertz) const {
  hertz = ParseFrequency(text);
  return !std::isnan(hertz);
}

bool MValueSignalGeneratorShape::Read(const MString& text, double& shape) const {
  shape = ParseSignalGeneratorMix(text);
  return !std::isnan(shape);
}

MValueGain::MValueGain(const MValueRef<double>& ref, double min, double max) : MValueNumber(ref, min, max) {
  format = "{+0.2} dB";
}

MValuePitch::MValuePitch(const MValueRef<double>& ref, double min, double max) : MValueNumber(ref, min, max) {
  format = "{0;+.02}";
  SetSteps(0.1f, 1);
}

MString MValueMIDINote::FormatText() const { return GetNoteName(Get()) + MString::FromInt64(Get() / 12); }

MString MValueMIDINote::GetItemContent(int32_t index) const {
  return index < 0 || index > 127 ? MString() : GetNoteName(index) + MString::FromInt64(index / 12);
}

bool MValueMIDINote::Read(const MString& text, int32_t& note) const {
  for (int32_t i = 0; i <= 127; ++i) {
    if (IsTypedLike(text, GetItemContent(i))) {
      note = i;
      return true;
    }
  }
  // A plain "60" matches no name and is left to the base class.
  return MValueNumber::Read(text, note);
}
