/*
 * Checks the values that have a unit, such as percents, frequencies, volumes and notes. A table
 * takes each kind from number to text and back, and the tests after it cover typing without a
 * unit, commas that may mean thousands or decimals, the logarithmic positions of frequencies, and
 * the names of notes. The comma locale is set where texts or stored numbers must not depend on the
 * decimal sign of the system.
 */
#include <gtest/gtest.h>

#include <functional>
#include <memory>

#include "io/xml/MXMLItem.h"
#include "support/CommaLocale.h"
#include "support/print.h"
#include "values/UnitValues.h"

namespace {

// Makes a value over the variable.
template <class Value>
std::unique_ptr<MValue> Make(double& variable, double min, double max) {
  // The value edits the caller's variable through the pointer, so the variable must outlive it.
  return std::make_unique<Value>(&variable, min, max);
}

struct UnitCase {
  const char* name;
  std::unique_ptr<MValue> (*make)(double&, double, double);
  double min, max;
  double number;
  const char16_t* text;
  double tolerance;  // what the text's digits leave open
};

TEST(UnitValues, ReadTheirOwnTextBack) {
  const CommaLocale comma;
  for (const UnitCase& c : std::initializer_list<UnitCase>{
           {"percents", Make<MValuePercents>, 0, 1, 0.12345, u"12.3%", 1e-3},
           {"degrees", Make<MValueDegreesFrom01>, 0, 1, 0.3, u"108\u00B0 (30.0%)", 1e-12},
           {"hertz", Make<MValueFrequency>, 20, 20000, 632.455, u"632 Hz", 0.5},
           {"kilohertz", Make<MValueFrequency>, 20, 20000, 12500, u"12.5 kHz", 1e-9},
           {"logarithm of a frequency", Make<MValueFrequencyLog>, 1.3, 4.4, 4, u"10.0 kHz", 1e-12},
           {"linear frequency", Make<MValueFrequencyLinear>, 20, 20000, 12500, u"12.5 kHz", 1e-9},
           {"volume", Make<MValueVolume>, 0, 1, 0.5, u"-6.02 dB", 1e-4},
           {"silence", Make<MValueVolume>, 0, 1, 0, u"silence", 0},
           {"root of a volume", Make<MValueVolumeSqr>, 0, 1, 0.1, u"-40.0 dB", 1e-12},
           {"gain", Make<MValueGain>, -24, 24, 3, u"+3.00 dB", 0},
           {"left", Make<MValuePan>, -1, 1, -0.3, u"30% left", 1e-12},
           {"center", Make<MValuePan>, -1, 1, 0, u"center", 0},
           {"pitch", Make<MValuePitch>, 0.25, 4, 1.5, u"+1.50", 0},
           {"time", Make<MValueTimeMS>, 0, 1, 0.0123, u"12 ms", 1e-3},
       }) {
    SCOPED_TRACE(c.name);
    double variable = c.number;
    const auto value = c.make(variable, c.min, c.max);
    EXPECT_EQ(value->GetText(), c.text);

    // Taking the text at its word would turn 0.12345, shown as "12.3%", into 0.123. A value given
    // its own text therefore reports no change and keeps all its digits.
    EXPECT_FALSE(value->SetText(value->GetText()));
    EXPECT_EQ(variable, c.number) << "its own text leaves the value as it is";

    // A second value starts from the maximum, which differs from the number in each row, so here
    // the text really has to be read. "12.3%" gives 0.123, which is 0.00045 off and within the
    // tolerance.
    double other = c.max;
    c.make(other, c.min, c.max)->SetText(c.text);
    EXPECT_NEAR(other, c.number, c.tolerance);
  }
}

TEST(UnitValues, TypedTextNeedsNoUnit) {
  MValuePan pan(0, -1, 1);
  pan.SetText("-30");
  // The bare number is taken in the unit shown: -30 is 30% to the left, or -0.3, and -6 dB is 10
  // to the power of -6 / 20.
  EXPECT_DOUBLE_EQ(pan.Get(), -0.3);
  MValueVolume volume(0, 0, 1);
  volume.SetText("-6");
  EXPECT_DOUBLE_EQ(volume.Get(), std::pow(10, -0.3));
  MValueGain gain(0, -24, 24);
  gain.SetText("-3");
  EXPECT_EQ(gain.Get(), -3);
  MValueFrequencyLog frequency(2, 1.3, 4.3);
  // A negative frequency has no logarithm, so the text is refused and the 2 stays.
  EXPECT_FALSE(frequency.SetText("-100"));
  EXPECT_EQ(frequency.Get(), 2);
}

// Many write thousands with a comma. A slow modulator has as many digits behind its own.
TEST(UnitValues, CommasOfThousandsAreToldFromDecimalOnes) {
  const struct {
    const char* typed;
    double filter, modulator;
  } cases[] = {{"2,500", 2500, 2.5},      {"20,000 Hz", 20000, 20}, {"1,000hz", 1000, 1},    {"2,5 kHz", 2500, 2500},
               {"2,500 kHz", 2500, 2500}, {"62,5", 62.5, 62.5},     {"62,500", 62.5, 62.5},  {"0,125 Hz", 20, 0.125},
               {"0,025 kHz", 25, 25},     {"0,020 kHz", 20, 20},    {"12,34 Hz", 20, 12.34}, {"12.345", 20, 12.345}};
  // The range decides what a comma means. "2,500" is 2500 for the filter from 20 Hz, but 2.5 for
  // the modulator from 0.001 Hz. "62,500" would be above 20000 as thousands, so both read 62.5.
  // "0,125 Hz" can only be a decimal, which the filter raises to its minimum of 20.
  for (const auto& [typed, filter, modulator] : cases) {
    SCOPED_TRACE(typed);
    MValueFrequencyLog band(2, std::log10(20), std::log10(20000));
    band.SetText(typed);
    // The band holds the logarithm, so it is raised back to hertz before it is compared.
    EXPECT_NEAR(std::pow(10, band.Get()), filter, 1e-9);
    MValueFrequency limit(100, 20, 20000), speed(100, 0.001, 20000);
    limit.SetText(typed);
    EXPECT_NEAR(limit.Get(), filter, 1e-9);
    speed.SetText(typed);
    EXPECT_NEAR(speed.Get(), modulator, 1e-9);
  }
}

TEST(MValueFrequency, GivesOctavesEqualWidth) {
  const CommaLocale comma;
  MValueFrequency frequency(20, 20, 20000);
  // Halfway lies the geometric mean, the root of 20 * 20000, or about 632.46. The arithmetic one
  // would be 10010.
  EXPECT_TRUE(frequency.Set01(0.5));
  MXMLItem item;
  frequency.Save(item);
  EXPECT_EQ(item.GetRequiredAttribute("value"), "632.455532034");
  MValueFrequency loaded(20, 20, 20000);
  loaded.Load(item);
  EXPECT_DOUBLE_EQ(loaded.Get(), 632.455532034);

  frequency.Set(2000);
  // The range spans three decades and 2000 is two of them above 20.
  EXPECT_NEAR(frequency.Get01(), 2 / 3.0, 1e-12);
  EXPECT_TRUE(frequency.Step(1));
  // A step is a thousandth of the position and so multiplies the frequency by 1000 to the power of
  // 0.001. The accelerated step below adds 1 Hz instead.
  EXPECT_NEAR(frequency.Get(), 2000 * std::pow(1000, 0.001), 1e-9);
  frequency.Set(2000);
  EXPECT_TRUE(frequency.StepAccelerated(1, 0));
  EXPECT_EQ(frequency.Get(), 2001);
  EXPECT_EQ(frequency.GetContentFrom01(1), "20.0 kHz");
  // A range without width gives position 1 here, where MValueNumber gives 0.
  EXPECT_EQ(MValueFrequency(5, 5, 5).Get01(), 1);
}

TEST(MValueMIDINote, ShowsNamesAndStoresNumbers) {
  MValueMIDINote note(60, 0, 127);
  // The octave is the number divided by 12: 60 / 12 is 5, and 69 is 9 semitones above that C, an
  // A.
  EXPECT_EQ(note.GetText(), "C5");
  EXPECT_FALSE(note.SetText("C5"));
  EXPECT_TRUE(note.SetText("69"));
  EXPECT_EQ(note.GetText(), "A5");
  EXPECT_EQ(note.GetItemContent(61), "C#5");
  EXPECT_EQ(note.GetItemContent(128), "");

  MXMLItem item;
  item.SetAttribute("value", "-5");
  note.Load(item);
  EXPECT_EQ(note.GetText(), "G0");
}

}  // namespace
