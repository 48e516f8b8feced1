/*
 * Checks how a parameter converts between its own values, the host's range from 0 to 1 and text,
 * and what it does while it moves or is copied. Continuous, integer, list and toggle parameters go
 * through the same calls, so tables of cases taken from a TestEffect cover them together. The last
 * test goes one step further and lets the effect process blocks, to see how a changed gain reaches
 * the samples.
 */
#include <gmock/gmock.h>

#include "plugin/TestEffect.h"
#include "plugin/effect/MPluginParameter.h"
#include "support/print.h"

namespace {

TEST(MPluginParameter, MapsValuesToTheHostsRange) {
  TestEffect effect;
  const struct {
    MPluginParameter& parameter;
    double set, value, normalized;
  } cases[] = {
      {effect.gain, 0.75, 12, 0.75}, {effect.gain, 1.25, 36, 1.25},  // nothing limits it
      {effect.attack, 0.5, 25, 0.5}, {effect.steps, 0.25, 3, 0.3},   // halves go up
      {effect.steps, 0.24, 2, 0.2},  {effect.shape, 0.0, 0, 0.0},   {effect.shape, 0.5, 2, 2.0 / 3},
      {effect.shape, 1.0, 3, 1.0},   {effect.shape, 1e300, 3, 1.0}, {effect.bypass, 0.5, 1, 1.0},
      {effect.bypass, 0.49, 0, 0.0},
  };
  // Each case goes in as a normalized number and is read back after rounding. Steps run from 0 to
  // 10: 0.25 gives 2.5, which becomes 3 and reads back as 0.3. A list has limits, so 1e300 ends at
  // its last entry, 3.
  for (const auto& [parameter, set, value, normalized] : cases) {
    parameter.SetValue(parameter.FromNormalized(set));
    EXPECT_DOUBLE_EQ(parameter.GetValue(), value) << Utf8(parameter.name) << " " << set;
    EXPECT_DOUBLE_EQ(parameter.ToNormalized(parameter.GetValue()), normalized) << Utf8(parameter.name) << " " << set;
  }
  // The default of 25 is reported as its plain share of the range, although SetValue reaches 25
  // from 0.5.
  EXPECT_EQ(effect.attack.GetNormalizedDefault(), 0.25);  // without the curve
  EXPECT_EQ(effect.bypass.GetNormalizedDefault(), 0.5);

  // Ranges without width, and typed values below the range of a curve.
  constexpr const char* kOne[] = {"Only"};
  // A single entry, or equal limits, leaves a width of 0 to divide by. The result has to be 0 and
  // not NaN.
  MPluginParameter narrow;
  narrow.DefineList("", "", "", kOne, 0);
  EXPECT_EQ(narrow.ToNormalized(0), 0);
  narrow.DefineContinuous("", "", "", 3, 3, 3);
  EXPECT_EQ(narrow.ToNormalized(3), 0);
  EXPECT_EQ(effect.attack.ToNormalized(-5), 0);
}

TEST(MPluginParameter, WritesAndReadsValues) {
  TestEffect effect;
  const struct {
    MPluginParameter& parameter;
    double value;
    const char* text;
    const char* typed;
    double read;
  } cases[] = {
      {effect.gain, 12, "+12.00 dB", "-3", -3}, {effect.attack, 0.25, "250 ms", "20", 0.02},
      {effect.steps, 7, "7", "+8", 8},          {effect.shape, 2, "Tape", " tU BE", 3},
      {effect.shape, 0, "Soft", "none", NAN},   {effect.bypass, 1, "On", "on", 1},
      {effect.bypass, 0, "Off", "Off", 0},      {effect.section, 1, "On", "1", 1},
  };
  // A value that differs from those in the table, so that a ParseValue which wrote to the
  // parameter would be noticed.
  effect.attack.continuous.value = 0.5;
  // The text must lead back to its value. Typed text may lack the unit, so "20" for the attack
  // means 20 ms and gives 0.02; list entries match without regard to case and spaces, and an
  // unknown one gives NaN.
  for (const auto& [parameter, value, text, typed, read] : cases) {
    EXPECT_EQ(parameter.FormatValue(value), text);
    EXPECT_EQ(parameter.ParseValue(text), value) << text;
    EXPECT_THAT(parameter.ParseValue(typed), testing::NanSensitiveDoubleEq(read)) << typed;
  }
  EXPECT_EQ(effect.attack.continuous.value, 0.5);  // reading a text changes nothing
  MPluginParameter plain;
  plain.DefineContinuous("", "", "", 0, 1, 0);
  EXPECT_EQ(plain.FormatValue(0.5), "0.500000");
}

TEST(MPluginParameter, KeepsItsTargetWhileItMoves) {
  TestEffect effect;
  effect.gain.SetValue(6);
  effect.gain.SetInterpolating(true);
  // While the parameter interpolates, a new value goes only to what is processed: GetValue stays
  // at 6. Ending it drops the 3 again.
  effect.gain.SetValue(3);
  EXPECT_EQ(effect.gain.GetValue(), 6);
  EXPECT_EQ(effect.gain.GetProcessedValue(), 3);
  effect.gain.SetInterpolating(false);
  EXPECT_EQ(effect.gain.GetProcessedValue(), 6);
}

TEST(MPluginParameter, CopiesOnlyItsValue) {
  TestEffect a, b;
  a.gain.continuous.value = 6;
  a.isShaping = true;
  b.gain.name = "Mine";
  b.gain.CopyValue(a.gain);
  // The value of the section is the effect's own isShaping, so copying the parameter changes that
  // field.
  b.section.CopyValue(a.section);
  b.shape.CopyValue(a.gain);  // of another kind
  EXPECT_EQ(b.gain.continuous.value, 6);
  EXPECT_EQ(b.gain.name, "Mine");
  EXPECT_TRUE(b.isShaping);
  EXPECT_EQ(b.shape.list.value, 1);
}

// The factor moves in a straight line from the last block's to the new one.
TEST(MAudioEffectPlugin, MovesAGainThroughTheBlock) {
  TestEffect effect;
  effect.InitProcessing(1, 48000);
  std::vector<float> in(100, 1.0f), out(100);
  float *inputs[] = {in.data()}, *outputs[] = {out.data()};
  // -6 dB is a factor of about 0.501, and the block starts from the previous 0 dB, a factor of 1.
  // Sample 0 is still 1, sample 50 is about 0.75, and the full factor is first reached by the next
  // block.
  effect.gain.continuous.value = -6;
  effect.Process(nullptr, inputs, outputs, 100);
  const double end = std::pow(10, -0.3);
  for (int i = 0; i < 100; ++i) EXPECT_NEAR(out[i], 1 + (end - 1) * i / 100, 1e-6);
  effect.Process(nullptr, inputs, outputs, 100);
  EXPECT_THAT(out, testing::Each(testing::FloatEq(static_cast<float>(end))));

  effect.gain.continuous.value = 0;
  // Takes the new value as the previous one as well. Without it this block would climb from 0.501
  // to 1 instead of passing its input through.
  effect.SettleParameters();
  effect.Process(nullptr, inputs, outputs, 100);
  EXPECT_EQ(out, in);
}

}  // namespace
