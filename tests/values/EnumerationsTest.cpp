/*
 * Checks how members of enumerations, their numbers and their names map to each other, and then
 * the values built on such lists: MValueEnum, MValueList and MStyleSize. Two small enumerations
 * get their names here and serve as samples beside those of the library. The tests also pin down
 * what happens outside the range: where a number is limited, where it is kept, and which member an
 * unknown text stands for.
 */
#include <gtest/gtest.h>

#include "core/containers/MStringList.h"
#include "core/text/MLocale.h"
#include "core/threading/MThread.h"
#include "io/xml/MXMLItem.h"
#include "support/print.h"
#include "values/Enumerations.h"
#include "values/MStyleSize.h"
#include "values/MValueEnum.h"
#include "values/MValueList.h"
#include "values/styleParts.h"
#include "values/units.h"

// Not in the namespace below: clang's "(anonymous namespace)" looks like a cast to MEMBER_NAMES.
enum class Course { UpAndDown, FullRange, UpOnly, DownOnly, Interval };
MEMBER_NAMES(Course, "Up and down", "Full range", "Up only", "Down only", "Interval");

enum class Check { Off, On, Grayed };
MEMBER_NAMES(Check, "off", "on", "grayed");

namespace {

template <class E>
void ExpectEveryNameFindsItsMember() {
  // The position of a name is cast to the member, which works only while the members count up from
  // 0 without gaps. A list without names would pass the loop with nothing checked, hence the look
  // at its size.
  const auto names = IdentifiersOf(E{});
  EXPECT_GT(names.size(), 1u);
  for (size_t i = 0; i < names.size(); ++i) {
    const E member = static_cast<E>(i);
    EXPECT_EQ(EnumToString(member), names[i]);
    EXPECT_EQ(FindIdentifier<E>(names[i]), member) << names[i];
    // Case must not matter, so the name in capitals has to lead to the same member.
    EXPECT_EQ(FindIdentifier<E>(MString(names[i]).ToUpper()), member) << names[i];
  }
}

// The compiler has checked the other lists for names that are missing or alike.
TEST(Enumerations, EveryNameFindsItsMember) {
  ExpectEveryNameFindsItsMember<MStdIcon>();
  ExpectEveryNameFindsItsMember<MStdMetric>();
  ExpectEveryNameFindsItsMember<MSignalShape>();
  ExpectEveryNameFindsItsMember<MLocale::Language>();
  ExpectEveryNameFindsItsMember<MLocale::Country>();
  ExpectEveryNameFindsItsMember<MThread::Priority>();
}

TEST(Enumerations, OtherTextsNameTheFirstMember) {
  EXPECT_EQ(FindIdentifier<MStdFont>(""), MStdFont::Normal);
  EXPECT_EQ(FindIdentifier<MStdFont>("bolder"), MStdFont::Normal);
  // Spaces do count: "Uponly" is not "Up only", so the first member results.
  EXPECT_EQ(FindIdentifier<Course>("Uponly"), Course::UpAndDown);
  EXPECT_EQ(FindIdentifier<MStdFont>("", MStdFont::Italic), MStdFont::Italic);
  // Numbers below and above those of the members give an empty text instead of reading outside the
  // names.
  EXPECT_EQ(EnumToString(static_cast<MStdFont>(-1)), "");
  EXPECT_EQ(EnumToString(static_cast<MStdFont>(8)), "");
}

// A member inserted before one of these shifts its number and fails the test.
TEST(Enumerations, MembersKeepTheirNumbers) {
  EXPECT_EQ(static_cast<int>(MStdIcon::CheckBoxGrayed), 49);
  EXPECT_EQ(static_cast<int>(MStdIcon::Phone), 52);
  EXPECT_EQ(static_cast<int>(MStdMetric::MenuBarLeftSize), 15);
  EXPECT_EQ(MLocale::GetLanguageName(MLocale::Language{141}), "Nynorsk");
  EXPECT_EQ(MLocale::GetCountryName(MLocale::Country{240}), "Zimbabwe");
}

TEST(MValueEnum, LimitsTheVariableItEdits) {
  // The number 99 is no member. The constructor writes the last one, 4, back into the variable and
  // takes it as the default too.
  auto mode = static_cast<Course>(99);
  MValueEnum<Course> value(&mode);
  EXPECT_EQ(mode, Course::Interval);
  EXPECT_EQ(value.defaultIndex, 4);
  EXPECT_FALSE(value.Step(1));
  // Position 1.7 ends at the last member, where the value already is, and still counts as a
  // change.
  EXPECT_TRUE(value.Set01(1.7)) << "compared before it is limited";
  EXPECT_EQ(mode, Course::Interval);
  // A hundred steps back from 4 stop at 0.
  EXPECT_TRUE(value.StepAccelerated(-100, 3));
  EXPECT_EQ(mode, Course::UpAndDown);
  EXPECT_EQ(value.GetItemContent(2), "Up only");
}

TEST(MValueEnum, PositionsSpreadEvenly) {
  MValueEnum<MStdFont> font(MStdFont::Normal);
  // Half the way falls between two members and goes to the later one; slightly less goes to the
  // earlier one.
  EXPECT_TRUE(font.Set01(0.5));
  EXPECT_EQ(font.Get(), MStdFont::Large1);
  EXPECT_TRUE(font.Set01(0.49));
  EXPECT_EQ(font.Get(), MStdFont::Small);
  font.Set(MStdFont::Large4);
  EXPECT_EQ(font.Get01(), 1);
  EXPECT_EQ(font.GetContentFrom01(0), "normal");
}

TEST(MValueEnum, StoresNamesAndTakesItsDefinition) {
  MValueEnum<Check> state(Check::Grayed);
  MXMLItem item;
  state.Save(item);
  EXPECT_EQ(item.GetRequiredAttribute("value"), "grayed");
  item.SetAttribute("value", "ON");
  state.Load(item);
  EXPECT_EQ(state.Get(), Check::On);

  MXMLItem definition;
  definition.SetAttribute("value", "ITALIC");
  MValueEnum<MStdFont> font(MStdFont::Normal);
  font.LoadDefinition(definition);
  EXPECT_EQ(font.Get(), MStdFont::Italic);
  // Without a "default" attribute the value of the definition becomes the default as well. With
  // one, the two go separate ways.
  EXPECT_EQ(font.defaultIndex, 2);
  definition.SetAttribute("default", "bold");
  font.LoadDefinition(definition);
  EXPECT_EQ(font.Get(), MStdFont::Italic);
  EXPECT_EQ(font.defaultIndex, 1);
}

TEST(MValueList, FindsItsTextsInEitherKindOfList) {
  static constexpr const char* kTexts[] = {"Straight", "Triplets", "Dotted", "Tuplets"};
  MStringList list;
  for (const char* text : kTexts) list.Append(text);
  MValueList literals(1, kTexts, 4);
  MValueList strings(1, list);
  // The same expectations run over an array of literals and over an MStringList, so neither kind
  // can drift from the other.
  for (MValueList* value : {&literals, &strings}) {
    EXPECT_EQ(value->ToString(), "Triplets");
    EXPECT_TRUE(value->ParseText("DOTTED"));
    EXPECT_FALSE(value->ParseText("Swing"));
    EXPECT_EQ(value->Get(), 2);
    // Index 7 lies past the four texts and is kept, so there is no text to show. The step of 0
    // then brings it back to the last index, 3, which counts as a change.
    EXPECT_TRUE(value->SetIndex(7)) << "not limited";
    EXPECT_EQ(value->GetText(), "");
    EXPECT_TRUE(value->Step(0));
    EXPECT_EQ(value->Get(), 3);
  }
  // With no texts at all, the index 5 becomes 0, and the position is 0 as well.
  MValueList empty(5, kTexts, 0);
  EXPECT_EQ(empty.Get(), 0);
  EXPECT_EQ(empty.GetText(), "");
  EXPECT_EQ(empty.Get01(), 0);
}

TEST(MStyleSize, IsPixelsPercentsOrAMeasureOfTheStyle) {
  const auto expect = [](const char* text, MStyleSize::Kind kind, int32_t number, MStdMetric metric) {
    const MStyleSize size = MStyleSize::Parse(text);
    EXPECT_EQ(size.kind, kind) << text;
    EXPECT_EQ(size.number, number) << text;
    EXPECT_EQ(size.metric, metric) << text;
  };
  expect("12", MStyleSize::Kind::Absolute, 12, MStdMetric::DefLayoutSpace);
  expect("", MStyleSize::Kind::Absolute, 0, MStdMetric::DefLayoutSpace);
  expect("50%", MStyleSize::Kind::Percentage, 50, MStdMetric::DefLayoutSpace);
  expect("menubarleftsize", MStyleSize::Kind::Metric, 0, MStdMetric::MenuBarLeftSize);
  // A negative number is not taken as pixels. It is looked up as the name of a metric, and as
  // there is none like it, DefLayoutSpace results.
  expect("-5", MStyleSize::Kind::Metric, 0, MStdMetric::DefLayoutSpace);
}

}  // namespace
