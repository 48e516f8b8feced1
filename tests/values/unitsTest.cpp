/*
 * Checks the functions that write numbers with their units, and the callbacks that parameters use
 * to show and to take such texts. Both tests run tables of cases under a comma locale, so a
 * decimal point in the expected texts also proves independence from it. The callbacks work in both
 * directions on one variable, which the second test uses to feed them their own text.
 */
#include <gtest/gtest.h>

#include "support/CommaLocale.h"
#include "support/print.h"
#include "values/textcallbacks.h"
#include "values/units.h"

namespace {

struct FormatCase {
  MString (*format)(double);
  double number;
  const char16_t* text;
};

TEST(Units, ChooseTheUnitTheDigitsAndTheWords) {
  const CommaLocale comma;
  // Larger numbers get fewer decimals: 0.5000 Hz, 5.00 Hz, 55.0 Hz. A pan of 0.999 is cut to 99%,
  // yet 0.29 must stay 29%, though 0.29 * 100 is slightly below 29 in a double. In a mix the whole
  // part picks a shape and the fraction blends in the next: 5.3 is 70% of one and 30% of the
  // other. Shares that would round to 0% are left out, and numbers beyond the ends give the first
  // or last shape.
  for (const FormatCase& c : std::initializer_list<FormatCase>{
           {FormatPercents, 0.005, u"0.50%"},
           {FormatPercents, 0.01, u"1.0%"},
           {FormatDecibels, 0.5, u"-6.02 dB"},
           {FormatDecibels, 0.1, u"-20.0 dB"},
           {FormatDecibels, 0, u"silence"},
           {FormatDecibelsNumber, 10, u"20.0"},
           {FormatVolumeSqr, 0.5, u"-12.0 dB"},
           {FormatFrequency, 0.000005, u"0 Hz"},
           {FormatFrequency, 0.5, u"0.5000 Hz"},
           {FormatFrequency, 5, u"5.00 Hz"},
           {FormatFrequency, 55, u"55.0 Hz"},
           {FormatFrequency, 999.5, u"1000 Hz"},
           {FormatFrequency, -9999.4, u"-9999 Hz"},
           {FormatFrequency, 12500, u"12.5 kHz"},
           {FormatFrequencyLog10, 3, u"1000 Hz"},
           {FormatPan, 0, u"center"},
           {FormatPan, -0.25, u"25% left"},
           {FormatPan, 0.29, u"29% right"},
           {FormatPan, 0.999, u"99% right"},
           {FormatDegreesFrom01, 0, u"0\u00B0 (0%)"},
           {FormatDegreesFrom01, 0.25, u"90\u00B0 (25.0%)"},
           {FormatTimeMS, 0, u"0 ms"},
           {FormatTimeMS, 0.00005, u"0.050 ms"},
           {FormatTimeMS, 0.0005, u"0.50 ms"},
           {FormatTimeMS, 0.005, u"5.0 ms"},
           {FormatTimeMS, 1.2345, u"1235 ms"},
           {FormatTimeOrAuto, 0, u"Auto"},
           {FormatTimeOrAuto, 0.25, u"250 ms"},
           {FormatQFromPosition, 0, u"20.00"},
           {FormatQFromPosition, 0.5, u"3.22"},
           {FormatFrequencyAsNote, 440, u"A4 (0 cents)"},
           {FormatFrequencyAsNote, 1000, u"B5 (+21 cents)"},
           {FormatFrequencyAsNote, 10, u"D#-1 (+49 cents)"},
           {FormatFrequencyAsNote, 0, u""},
           {FormatFrequencyAsNoteName, 523.2511306, u"C5"},
           {FormatSignalGeneratorMix, -3, u"Exponencial"},
           {FormatSignalGeneratorMix, 0.5, u"50% Exponencial, 50% Triangle"},
           {FormatSignalGeneratorMix, 5.3, u"70% Sine, 30% Harmonics"},
           {FormatSignalGeneratorMix, 5.004, u"Sine"},
           {FormatSignalGeneratorMix, 5.996, u"Harmonics"},
           {FormatSignalGeneratorMix, 100, u"Mess"},
       }) {
    EXPECT_EQ(c.format(c.number), c.text) << c.number;
  }
  EXPECT_EQ(FormatFrequencyCompact(12500, ""), "12.5kHz");
}

struct CallbackCase {
  // An empty text asks for the text of the number; any other is read into the number, and the
  // result is then empty.
  MString (*callback)(double&, const MString&);
  double before;
  const char* typed;
  double after;
};

TEST(Units, ParametersTakeWhatIsTypedAndKeepTheirOwnText) {
  const CommaLocale comma;
  for (const CallbackCase& c : std::initializer_list<CallbackCase>{
           {TextCallbackPercent, 0, "12.5%", 0.125},
           {TextCallbackTimeMS, 0, "20 ms", 0.02},
           {TextCallbackDegrees, 0, "90", 0.25},
           {TextCallbackVolume, 1, "silence", 0},
           {TextCallbackVolume, 1, "-20 dB", 0.1},
           {TextCallbackVolumeSqr, 1, "-40", 0.1},
           {TextCallbackFrequency, 100, "12.5 kHz", 12500},
           {TextCallbackFrequency, 100, "0", 100},
           {TextCallbackFrequencyLog, 2, "1 kHz", 3},
           {TextCallbackFrequencyLog, 2, "-5", 2},
       }) {
    double value = c.before;
    EXPECT_EQ(c.callback(value, c.typed), "") << c.typed;
    // Refused texts are in the table as well: a frequency of "0" leaves the 100, and "-5" leaves
    // the logarithm at 2.
    EXPECT_DOUBLE_EQ(value, c.after) << c.typed;

    // The factor adds digits that the text does not show: 12500 becomes 12500.125, still "12.5
    // kHz".
    const double rounded = value = c.after * 1.00001;
    // The inner call fetches the text and the outer one types it back, which must not round the
    // number.
    c.callback(value, c.callback(value, {}));
    EXPECT_EQ(value, rounded) << c.typed;
  }
}

}  // namespace
