/*
 * Checks how typed text becomes a number: first the parser alone, with a list of units, then
 * through the values that know words of their own. Text that is not understood to its end is
 * refused as a whole, and a value then stays as it was.
 */
#include <gtest/gtest.h>

#include "values/MValueList.h"
#include "values/UnitValues.h"
#include "values/typedText.h"

namespace {

// NaN is unequal even to itself, so the loop has to test for it with isnan and not by comparison.
constexpr double kRefused = NAN;

TEST(TypedText, MeansANumberOnlyWhenAllOfItIsUnderstood) {
  const struct {
    const char16_t* text;
    double number;
  } cases[] = {
      {u"3,5", 3.5},     {u"-1.5", -1.5},       {u" + 3.50 DB ", 3.5},   {u"\u22126\u00A0dB", -6},
      {u".5db", 0.5},    {u"1.5 kdb", 1500},    {u"2e1", 20},            {u"1.2.3", kRefused},
      {u"1,000.5", kRefused}, {u"1 2", kRefused}, {u"3 dBm", kRefused},  {u"about 3", kRefused},
      {u"--3", kRefused}, {u"dB", kRefused},    {u"", kRefused},         {u"inf", kRefused},
      {u"1e999", kRefused},
  };
  for (const auto& [text, number] : cases) {
    // A unit may carry a factor: "1.5 kdb" is 1.5 times 1000. The units are given in small letters
    // and match "DB" as well.
    const double typed = ParseTyped(MString::CopyWideString(text), {{u"db"}, {u"kdb", 1000}});
    if (std::isnan(number)) {
      EXPECT_TRUE(std::isnan(typed)) << typed << " for " << testing::PrintToString(std::u16string(text));
    } else {
      EXPECT_DOUBLE_EQ(typed, number) << testing::PrintToString(std::u16string(text));
    }
  }
}

TEST(TypedText, OfAValueMayUseItsWordsAndNoOthers) {
  static constexpr const char* kNames[] = {"Peak", "Band 2"};
  MValueVolume volume(0.5, 0, 1);
  MValuePan pan(0.5, -1, 1);
  MValueMIDINote note(60, 0, 127);
  MValueSignalGeneratorShape shape(1, 0, 15);
  MValueDegreesFrom01 phase(0.5, 0, 1);
  MValueList list(0, kNames, 2);
  const struct {
    MValue& value;
    const char16_t* text;
    const char16_t* shown;
  } cases[] = {
      {volume, u"Silence", u"silence"},
      {volume, u"center", u"silence"},
      {pan, u"20 left", u"20% left"},
      {pan, u"center", u"center"},
      {pan, u"25%", u"25% right"},
      {pan, u"silence", u"25% right"},
      {phase, u"25 %", u"90\u00B0 (25.0%)"},
      {phase, u"45\u00B0 (25.0%)", u"45\u00B0 (12.5%)"},
      {note, u"c#4", u"C#4"},
      {note, u"H4", u"C#4"},
      {note, u"69", u"A5"},
      {shape, u"70% sine, 30% harmonics", u"70% Sine, 30% Harmonics"},
      {shape, u"Saw", u"Saw"},
      {list, u"band 2", u"Band 2"},
      {list, u"Band", u"Band 2"},
  };
  for (const auto& [value, text, shown] : cases) {
    value.SetText(MString::CopyWideString(text));
    EXPECT_EQ(value.GetText(), shown) << testing::PrintToString(std::u16string(text));
  }
}

}  // namespace
