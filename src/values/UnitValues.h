// Numbers with a unit: each holds what its comment says, and shows and reads it in its own way.
#pragma once

#include <cmath>

#include "values/MValueNumber.h"
#include "values/MValueStepDouble.h"
#include "values/units.h"

// A number with the texts of a unit.
template <class Number, MString (*format)(double), double (*parse)(const MString&)>
class MValueWithUnit : public Number {
 public:
  using Number::Number;

 protected:
  using T = decltype(Number::min);
  MString TextOf(T value) const override { return format(value); }
  bool Read(const MString& text, T& value) const override {
    value = static_cast<T>(parse(text));
    return !std::isnan(value);
  }
};

// A fraction, 1 is 100 %.
using MValuePercents = MValueWithUnit<MValueNumber<double>, FormatPercents, ParsePercents>;
using MValuePercentsF = MValueWithUnit<MValueNumber<float>, FormatPercents, ParsePercents>;
using MValueStepPercents = MValueWithUnit<MValueStepDouble, FormatPercents, ParsePercents>;

// A fraction of a full turn.
using MValueDegreesFrom01 = MValueWithUnit<MValueNumber<double>, FormatDegreesFrom01, ParseDegreesFrom01>;

// The square root of an amplitude.
using MValueVolumeSqr = MValueWithUnit<MValueNumber<double>, FormatVolumeSqr, ParseVolumeSqr>;

// log10 of hertz. Text without a positive number changes nothing.
using MValueFrequencyLog = MValueWithUnit<MValueNumber<double>, FormatFrequencyLog10, ParseFrequencyLog10>;

// The position 0..1 that sets the Q of a filter.
using MValueQSingle = MValueWithUnit<MValueNumber<double>, FormatQFromPosition, ParseQToPosition>;

// An amplitude, 1 is 0 dB.
class MValueVolume : public MValueWithUnit<MValueNumber<double>, FormatDecibels, ParseDecibels> {
 public:
  MValueVolume(const MValueRef<double>& ref, double min, double max);
};

// -1 is left, 0 the centre, 1 right.
class MValuePan : public MValueWithUnit<MValueNumber<double>, FormatPan, ParsePan> {
 public:
  MValuePan(const MValueRef<double>& ref, double min, double max);
};

// Seconds, shown as milliseconds.
class MValueTimeMS : public MValueWithUnit<MValueNumber<double>, FormatTimeMS, ParseTimeMS> {
 public:
  MValueTimeMS(const MValueRef<double>& ref, double min, double max);
};

// Hertz, with octaves of equal width on the control. The limits are positive.
class MValueFrequency : public MValueWithUnit<MValueNumber<double>, FormatFrequency, ParseFrequency> {
 public:
  MValueFrequency(const MValueRef<double>& ref, double min, double max);

  bool Step(int32_t steps) override { return StepPosition(steps); }
  double Get01() const override;  // not limited

 protected:
  double ValueAt(double position) const override;
  bool Read(const MString& text, double& hertz) const override;
};

// Hertz on a linear scale. The texts of other positions than its own go through the format.
class MValueFrequencyLinear : public MValueNumber<double> {
 public:
  using MValueNumber::MValueNumber;

  MString FormatText() const override { return FormatFrequency(Get()); }

 protected:
  bool Read(const MString& text, double& hertz) const override;
};

// Decibels.
class MValueGain : public MValueNumber<double> {
 public:
  MValueGain(const MValueRef<double>& ref, double min, double max);
};

// The ratio of two pitches.
class MValuePitch : public MValueNumber<double> {
 public:
  MValuePitch(const MValueRef<double>& ref, double min, double max);
};

// The shape of a signal generator's wave. A control covers all shapes, whatever the limits.
class MValueSignalGeneratorShape : public MValueNumber<double> {
 public:
  using MValueNumber::MValueNumber;

  MString FormatText() const override { return FormatSignalGeneratorMix(Get()); }
  MString GetContentFrom01(double position) const override { return FormatSignalGeneratorMix(position * 15); }

 protected:
  bool Read(const MString& text, double& shape) const override;
};

// The number of a MIDI note. 60 is "C5" here.
class MValueMIDINote : public MValueNumber<int32_t> {
 public:
  using MValueNumber::MValueNumber;

  MString FormatText() const override;
  MString GetItemContent(int32_t index) const override;

 protected:
  bool Read(const MString& text, int32_t& note) const override;
};
