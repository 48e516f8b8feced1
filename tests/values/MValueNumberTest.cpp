/*
 * Checks the numeric values: how they limit, step, spread over positions from 0 to 1, and go to
 * and from text and XML. MValueNumber comes first, in whole and real types, as the others are
 * compared with its behaviour: the scales that bend the position of a value they wrap, the value
 * that keeps to multiples of a step, and the one that shows a power of two for the exponent it
 * holds. What the setters return is checked along with the number, since the two do not go hand in
 * hand.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "io/xml/MXMLItem.h"
#include "support/CommaLocale.h"
#include "support/print.h"
#include "values/MValue2Pow.h"
#include "values/MValueNumber.h"
#include "values/MValueScalePower.h"
#include "values/MValueStepDouble.h"

namespace {

TEST(MValueNumber, LimitsTheVariableItEdits) {
  double variable = 500;
  // The variable itself is brought from 500 to 24 on construction, and that limited number becomes
  // the default.
  MValueNumber<double> value(&variable, -24, 24);
  EXPECT_EQ(variable, 24);
  EXPECT_EQ(value.defaultValue, 24);

  // Written without the value knowing. The text still follows, because the value reads the
  // variable each time.
  variable = 3;
  EXPECT_EQ(value.GetText(), "3.0000");
  EXPECT_TRUE(value.SetText("-100"));
  EXPECT_EQ(variable, -24);

  // Bound to nothing, the value no longer edits the variable, so the 7 does not reach it.
  EXPECT_TRUE(value.Bind({}));
  EXPECT_TRUE(value.Set(7));
  EXPECT_EQ(variable, -24);
}

TEST(MValueNumber, DefaultsAndStepsFollowFromTheRange) {
  MValueNumber<double> hertz(0, 20, 20000);
  EXPECT_EQ(hertz.Get(), 20);
  // The step is a thousandth of the range, 19980 / 1000 = 19.98, and the largest step ten times
  // that. For whole numbers 500 / 1000 would be less than 1, so the step is 1 and the largest 10.
  EXPECT_DOUBLE_EQ(hertz.inc, 19.98);
  EXPECT_DOUBLE_EQ(hertz.maxinc, 199.8);
  EXPECT_TRUE(hertz.SetDefault()) << "the number given lies below the range";
  EXPECT_EQ(hertz.Get(), 20);

  const MValueNumber<int32_t> small(0, 0, 500);
  EXPECT_EQ(small.inc, 1);
  EXPECT_EQ(small.maxinc, 10);
}

TEST(MValueNumber, Steps) {
  MValueNumber<int32_t> whole(50, 0, 100);
  // The count given is not the distance: 3 steps forward lead from 50 to 51, and 9 back from there
  // to 49.
  EXPECT_TRUE(whole.Step(3));
  EXPECT_EQ(whole.Get(), 51);
  EXPECT_TRUE(whole.Step(-9));
  EXPECT_EQ(whole.Get(), 49);
  EXPECT_FALSE(whole.Step(0));
  // A huge count with a strong acceleration must end at the limit and not overflow.
  EXPECT_TRUE(whole.StepAccelerated(INT32_MAX, 40));
  EXPECT_EQ(whole.Get(), 100);
  EXPECT_FALSE(whole.Step(1));

  MValueNumber<double> real(0, 0, 100);
  // The range of 100 gives a step of 0.1 and a largest one of 1. The 3.2 is 0.1 times 2 to the
  // power of 5.
  EXPECT_TRUE(real.StepAccelerated(1, 5));
  EXPECT_EQ(real.Get(), 1) << "3.2, held back to the largest step";

  // The width of this range does not fit into int64_t itself, so a step computed in that type
  // would overflow.
  MValueNumber<int64_t> wide(0, INT64_MIN, INT64_MAX);
  EXPECT_TRUE(wide.Step(INT32_MAX));
  EXPECT_EQ(wide.Get(), INT64_MAX);
}

TEST(MValueNumber, Positions) {
  MValueNumber<int32_t> whole(0, 0, 3);
  EXPECT_EQ(whole.GetCount(), 4);
  // Half of the range is 1.5, which rounds up to 2.
  EXPECT_TRUE(whole.Set01(0.5));
  EXPECT_EQ(whole.Get(), 2);
  EXPECT_EQ(whole.GetIndex(), 2);
  EXPECT_TRUE(whole.SetIndex(3));
  EXPECT_TRUE(whole.Set01(1.7)) << "compared before it is limited";
  EXPECT_EQ(whole.Get(), 3);
  EXPECT_EQ(whole.GetItemContent(1), "1");
  // NaN passes every comparison with a limit as false, so it needs care of its own: it ends at the
  // minimum, here and for the real value below.
  whole.Set01(std::numeric_limits<double>::quiet_NaN());
  EXPECT_EQ(whole.Get(), 0);

  MValueNumber<double> real(0, -1, 1);
  // A real value has no items to count, and choosing one by index leads to its minimum.
  EXPECT_EQ(real.GetCount(), 0);
  EXPECT_EQ(real.Get01(), 0.5);
  real.Set01(std::numeric_limits<double>::quiet_NaN());
  EXPECT_EQ(real.Get(), -1);
  real.Set(0);
  EXPECT_TRUE(real.SetIndex(5));
  EXPECT_EQ(real.Get(), -1);
  // A range without width gives position 0 rather than a division by zero.
  EXPECT_EQ(MValueNumber<double>(5, 5, 5).Get01(), 0);
}

TEST(MValueNumber, StoresItselfWhateverTheLocale) {
  const CommaLocale comma;
  MXMLItem item("settings");
  MValueNumber<double> real(1 / 3.0, 0, 1);
  real.name = "depth";
  real.Save(item);
  // Twelve decimals are stored for a double and six for a float, so a third comes back slightly
  // smaller. The name of the value is the name of the attribute; without one it is "value".
  EXPECT_EQ(item.GetRequiredAttribute("depth"), "0.333333333333");
  MValueNumber<float> single(0.25, 0, 1);
  single.Save(item);
  EXPECT_EQ(item.GetRequiredAttribute("value"), "0.250000");

  real.Set(0.9);
  real.Load(item);
  EXPECT_DOUBLE_EQ(real.Get(), 0.333333333333);
  // A missing attribute resets the value to its default instead of leaving it alone.
  item.RemoveAttribute("depth");
  real.Load(item);
  EXPECT_EQ(real.Get(), real.defaultValue);

  // The C library would read these as numbers. Here they come out as 0.
  for (const char* text : {"inf", "nan", "0x10"}) {
    item.SetAttribute("value", text);
    single.Load(item);
    EXPECT_EQ(single.Get(), 0) << text;
  }
  MValueNumber<int16_t> whole(7, 0, 100);
  item.SetAttribute("value", "none");
  whole.Load(item);
  EXPECT_EQ(whole.Get(), 7);
  // Cut to 16 bits, 65536 would be 0. It stops at 32767 instead, though the range ends at 100.
  item.SetAttribute("value", "65536");
  whole.Load(item);
  EXPECT_EQ(whole.Get(), INT16_MAX) << "not limited, but not wrapped either";
}

TEST(MValueNumber, TakesItsDefinition) {
  MXMLItem definition("value");
  definition.SetAttribute("id", "Frequency");
  definition.SetAttribute("min", "20");
  definition.SetAttribute("max", "20000");
  definition.SetAttribute("value", "1000");
  definition.SetAttribute("inc", "5");
  definition.SetAttribute("format", "{0;.1} Hz");
  // The definition has to replace this range before its number is taken, or 1000 would be limited
  // to 100.
  MValueNumber<double> value(0, 0, 100);
  value.LoadDefinition(definition);
  EXPECT_EQ(value.name, "Frequency");
  EXPECT_EQ(value.GetText(), "1000.0 Hz");
  EXPECT_EQ(value.defaultValue, 1000);
  EXPECT_EQ(value.maxinc, 5);

  definition.SetAttribute("default", "50");
  value.LoadDefinition(definition);
  EXPECT_EQ(value.Get(), 1000);
  EXPECT_EQ(value.defaultValue, 50);
}

TEST(MValueNumber, ReadsTextInItsFormat) {
  MValueNumber<int32_t> semitones(3, -24, 24);
  semitones.format = "{+0}";
  EXPECT_EQ(semitones.GetText(), "+3");
  EXPECT_TRUE(semitones.SetText("+5"));
  EXPECT_TRUE(semitones.SetText("-5"));
  EXPECT_EQ(semitones.Get(), -5);
  EXPECT_FALSE(semitones.SetText("none"));
  EXPECT_EQ(semitones.Get(), -5);

  MValueNumber<int64_t> factor(1, 1, 64);
  factor.format = "{0}x";
  // The "x" of the format may be typed or left out.
  EXPECT_TRUE(factor.SetText("4x"));
  EXPECT_TRUE(factor.SetText("8"));
  EXPECT_EQ(factor.GetText(), "8x");
}

TEST(MValueNumber, TextsGoThroughTheCallback) {
  MValueNumber<double> value(0.5, 0, 1);
  double typed = 0;
  value.userData = MUserData(&typed);
  // One callback serves both directions: an empty input asks for the text to show, any other is
  // what was typed. It stores the typed number elsewhere, so the value itself stays at 0.5.
  value.textCallback = [](MValue& self, const MString& input) -> MString {
    if (input.IsEmpty()) return "shown";
    *static_cast<double*>(self.userData.GetPointer()) = MString::ToDouble(input);
    return {};
  };
  EXPECT_EQ(value.GetText(), "shown");
  EXPECT_EQ(value.FormatText(), "0.5000");
  EXPECT_TRUE(value.SetText("12"));
  EXPECT_EQ(typed, 12);
  EXPECT_EQ(value.Get(), 0.5);
}

TEST(MValueScalePower, BendsThePositionAndNothingElse) {
  MValueNumber<double> wrapped(25, 0, 100);
  MValueScaleSqr square(wrapped);
  // The position is the root of the share of the range: 25 of 100 is 0.25, and its root 0.5.
  EXPECT_EQ(square.Get01(), 0.5);
  EXPECT_TRUE(square.Set01(0.995));
  EXPECT_TRUE(square.Step(10));
  EXPECT_EQ(wrapped.Get(), 100);
  EXPECT_FALSE(square.Step(1));

  // This scale owns the value it wraps, while the one above only refers to a local one. Position
  // 0.5 gives 0.5 to the fourth power times 100, or 6.25.
  MValueScalePower<4> fourth(std::make_unique<MValueNumber<double>>(1, 0, 100));
  EXPECT_DOUBLE_EQ(fourth.Get01(), std::pow(0.01, 0.25));
  EXPECT_EQ(fourth.GetContentFrom01(0.5), "6.2500");
  EXPECT_TRUE(fourth.SetText("50"));
  EXPECT_EQ(fourth.GetText(), "50.0000");
}

TEST(MValueStepDouble, TakesOnlyMultiplesOfItsStep) {
  MValueStepDouble quarter(0, 0.25, 0, 10);
  quarter.SetText("0.3");
  EXPECT_EQ(quarter.Get(), 0.25);
  // Exactly between 0.25 and 0.5, the upper multiple wins.
  quarter.SetText("0.375");
  EXPECT_EQ(quarter.Get(), 0.5);

  MValueStepDouble coarse(0, 5, 0, 100);
  // One step is too short to come nearer to 5 than to 0, so nothing changes. Three are enough.
  EXPECT_FALSE(coarse.Step(1));
  EXPECT_TRUE(coarse.Step(3));
  EXPECT_EQ(coarse.Get(), 5);

  MValueStepDouble odd(0, 4, 0, 10);
  odd.Set01(1);
  EXPECT_EQ(odd.Get(), 10) << "a limit can be reached though it is no multiple";
}

TEST(MValue2Pow, ShowsAndTakesThePower) {
  MValue2Pow size(12, 0, 18);
  size.format = "{0}x";
  EXPECT_EQ(size.GetText(), "4096x");
  // The value holds the exponent. 1000 lies between 512 and 1024 and goes down to 512, the ninth
  // power, although 1024 is nearer.
  EXPECT_TRUE(size.SetText("1000"));
  EXPECT_EQ(size.Get(), 9);
  EXPECT_EQ(size.GetText(), "512x");
  EXPECT_FALSE(size.SetText("none"));
  EXPECT_EQ(size.Get(), 9);
  EXPECT_EQ(size.GetItemContent(18), "262144x");
}

}  // namespace
