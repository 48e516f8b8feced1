#include <set>

#include "core/MRandom.h"
#include "presets/TestLibrary.h"

namespace {

using Presets = TestLibrary;

TEST_F(Presets, StepAroundTheLibrary) {
  EXPECT_FALSE(m_presets.StepPreset(1));
  EXPECT_FALSE(m_presets.LoadAnyRandomPreset());
  WriteLibrary(Folder("F", Preset("2")) + Preset("0", "CurrentPresetIndex=\"9\"") + Preset("1"));
  const struct {
    int32_t from, step, to;
  } cases[] = {{0, -1, 2}, {2, 1, 0}, {-1, -1, 1}, {-1, 1, 0}, {0, -1000, 0}, {7, 1, 2}, {INT32_MAX, 1, 2}};
  for (const auto& [from, step, to] : cases) {
    m_presets.currentPresetIndex = from;
    EXPECT_TRUE(m_presets.StepPreset(step));
    EXPECT_EQ(m_presets.currentPresetIndex, to) << from << " by " << step;
    EXPECT_EQ(m_settings.value, MString::FromInt64(to));
  }
  EXPECT_FALSE(m_presets.LoadPreset(3));
  EXPECT_FALSE(m_presets.LoadPreset(-1));
}

TEST_F(Presets, LeaveTheCurrentIndexAloneWhateverTheyHold) {
  m_presets.currentPresetIndex = 4;
  EXPECT_TRUE(m_presets.ApplyPreset(ParseXML(Preset("a", "CurrentPresetIndex=\"9\""))));
  EXPECT_EQ(m_presets.currentPresetIndex, 4);
}

TEST_F(Presets, ChangeNothingWhenTheyAreDamaged) {
  WriteLibrary(Preset("a") + "<preset name=\"b\" compressed=\"1\">78GA</preset>");
  EXPECT_THROW(m_presets.StepPreset(1), MException);
  EXPECT_EQ(m_presets.currentPresetIndex, 0);
  EXPECT_EQ(m_settings.value, "1");
}

TEST_F(Presets, AreReplacedUnderTheirNames) {
  WriteLibrary(Preset("a") + Preset("b"));
  const std::optional<MPresetEntry> loaded = m_presets.LoadPreset(1);
  m_settings.value = "new";
  EXPECT_EQ(m_presets.StoreCurrentPreset(*loaded), 1);
  m_settings.value = "other";
  m_presets.LoadPreset(1);
  EXPECT_EQ(m_settings.value, "new");
  EXPECT_EQ(Contents(), "a b");
}

TEST_F(Presets, AreMixedFromTheFoldersMeantForIt) {
  const std::string two = Preset("a") + Preset("b"), three = Preset("x") + Preset("y") + Preset("z");
  const struct {
    std::string library;
    std::set<int32_t> results;
    std::set<std::string> values;
  } cases[] = {
      {Preset("a"), {0}, {"1"}},
      {two + Folder("F", Folder("Randomizer", Preset("x"))), {3}, {"a", "b", "x"}},
      {two + Folder("randomizer", Preset("x")), {0}, {"1"}},
      {two + Folder("Randomizer Multi", three), {9}, {"x", "y", "z"}},
      {Folder("Randomizer", two) + Folder("Randomizer Multi", three), {2, 9}, {"a", "b", "x", "y", "z"}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.library);
    WriteLibrary(test.library);
    g_RandomState = 1;
    m_settings.value = "1";
    std::set<int32_t> results;
    std::set<std::string> values;
    for (int i = 0; i < 100; ++i) {
      results.insert(m_presets.LoadRandomPreset());
      values.insert(Utf8(m_settings.value));
    }
    EXPECT_EQ(results, test.results);
    EXPECT_EQ(values, test.values);
  }
}

}  // namespace
