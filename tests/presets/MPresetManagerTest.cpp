/*
 * Steps through, loads, replaces and finds presets in a library file. Most tests write a library,
 * act through m_presets and then read m_settings.value: a preset made by Preset() carries its own
 * name as its value and so tells which one was applied. The current preset travels in a project:
 * StoreCurrentPresetIndex writes it with the flag true, reads it with false, and Find matches it
 * against the library as it then stands.
 */
#include <chrono>
#include <set>

#include "core/MRandom.h"
#include "presets/TestLibrary.h"

namespace {

using Presets = TestLibrary;

TEST_F(Presets, StepAroundTheLibrary) {
  EXPECT_FALSE(m_presets.StepPreset(1));
  EXPECT_FALSE(m_presets.LoadAnyRandomPreset());
  // A folder's own presets are numbered before those in its subfolders, so F's preset is 2
  // although it stands first. The 9 inside "0" must not replace the number just reached.
  WriteLibrary(Folder("F", Preset("2")) + Preset("0", "CurrentPresetIndex=\"9\"") + Preset("1"));
  // With three presets, 7 + 1 = 8 gives 8 % 3 = 2. A step of -1000 ends on 0, where plain wrapping
  // would give 2. INT32_MAX + 1 doesn't fit 32 bits; 2147483648 % 3 is 2.
  const struct {
    int32_t from, step, to;
  } cases[] = {{0, -1, 2}, {2, 1, 0}, {-1, -1, 1}, {-1, 1, 0}, {0, -1000, 0}, {7, 1, 2}, {INT32_MAX, 1, 2}};
  for (const bool keepsReference : {true, false}) {
    m_settings.keepsReference = keepsReference;
    for (const auto& [from, step, to] : cases) {
      SetPresetNumber(m_presets, from);
      EXPECT_TRUE(m_presets.StepPreset(step));
      EXPECT_EQ(m_presets.GetCurrentPreset().GetIndex(), to) << from << " by " << step;
      EXPECT_EQ(m_settings.value, MString::FromInt64(to));
    }
  }
  // Unlike StepPreset, LoadPreset doesn't wrap an index outside 0 to 2.
  EXPECT_FALSE(m_presets.LoadPreset(3));
  EXPECT_FALSE(m_presets.LoadPreset(-1));
}

TEST_F(Presets, LeaveTheCurrentOneAloneWhateverTheyHold) {
  SetPresetNumber(m_presets, 4);
  // TestSettings reads a reference out of each preset it loads, so the 9 would take over here if
  // nothing prevented it.
  EXPECT_TRUE(m_presets.ApplyPreset(ParseXML(Preset("a", R"(CurrentPresetIndex="9" CurrentPreset="b")"))));
  EXPECT_EQ(m_presets.GetCurrentPreset().GetIndex(), 4);
}

TEST_F(Presets, ChangeNothingWhenTheyAreDamagedAndAreLeftBehind) {
  const std::string damaged = "<preset name=\"b\" compressed=\"1\">78GA</preset>";
  WriteLibrary(Preset("a") + damaged + Preset("c"));
  m_presets.LoadPreset(0);
  // From "a" the first step meets "b", whose G is no hex digit, and throws without changing number
  // or value. The same step again goes on to "c", so the failed place has to be remembered apart
  // from the current preset; otherwise stepping would stick there.
  for (const auto& [step, value] : {std::pair(1, "c"), {-1, "a"}}) {
    const int32_t index = m_presets.GetCurrentPreset().GetIndex();
    const MString before = m_settings.value;
    EXPECT_THROW(m_presets.StepPreset(step), MException);
    EXPECT_EQ(m_presets.GetCurrentPreset().GetIndex(), index);
    EXPECT_EQ(m_settings.value, before);
    EXPECT_TRUE(m_presets.StepPreset(step));
    EXPECT_EQ(m_settings.value, value);
  }
}

// However the library changes meanwhile: in it may be the only copy of somebody's sound.
TEST_F(Presets, AreFoundAgainByTheirNamesAndWhatTheyHold) {
  const std::string twin = "<preset name=\"T\" v=\"", end = "\"/>", folder = Folder("F", Preset("a") + Preset("b"));
  // A "b" with new contents is still found, but an "a" in F isn't the "a" of the top level. Where
  // names were shared or missing, contents decide, and position decides between equal twins. Not
  // found is -1, and a step then lands on what followed: with "b" gone from a, b, c it loads "c".
  const struct {
    std::string before;
    int32_t loaded;
    std::string after;
    int32_t found;
    const char* next;
  } cases[] = {
      {Preset("a") + Preset("b") + Preset("c"), 1, Preset("b") + Preset("c"), 0, "c"},
      {Preset("a") + Preset("b") + Preset("c"), 1, Preset("a") + Preset("c"), -1, "c"},
      {Preset("a") + Preset("b"), 1, Preset("a") + "<preset name=\"b\" v=\"new\"/>", 1, "a"},
      {Preset("a") + Preset("b"), 0, Preset("b") + folder, -1, "b"},
      {folder, 1, Preset("b") + folder, 2, "b"},
      {twin + "1" + end + twin + "2" + end + twin + "3" + end, 1, twin + "2" + end + twin + "3" + end, 0, "3"},
      {twin + "1" + end + twin + "2" + end, 0, twin + "2" + end, -1, "2"},
      {twin + "1" + end + twin + "1" + end + Preset("c"), 1, twin + "1" + end + twin + "1" + end + Preset("c"), 1, "c"},
      {Preset("a") + Preset("b") + Preset("c"), 2, Preset("c") + twin + "1" + end + "<preset name=\"c\" v=\"new\"/>", 0,
       "1"},
      {"<preset v=\"1\"/><preset v=\"2\"/>", 0, "<preset v=\"2\"/>", -1, "2"},
      {"<preset v=\"1\"/><preset v=\"2\"/>", 1, "<preset v=\"2\"/><preset v=\"3\"/>", 0, "3"},
  };
  for (const auto& [before, loaded, after, found, next] : cases) {
    SCOPED_TRACE(before + " " + after);
    WriteLibrary(before);
    m_presets.LoadPreset(loaded);
    MXMLItem project("project");
    m_presets.StoreCurrentPresetIndex({true, &project});
    WriteLibrary(after);
    // Packing the library after the reference was taken must not change what counts as equal
    // contents.
    m_library.CompressPresets();
    MPresetManagerT<TestSettings> opened(m_settings, "Test");
    opened.StoreCurrentPresetIndex({false, &project});
    for (MPresetManagerBase* presets : std::initializer_list<MPresetManagerBase*>{&m_presets, &opened}) {
      MXMLItem root = m_library.Read();
      EXPECT_EQ(presets->GetCurrentPreset().Find(CollectPresetItems(root)), found);
      presets->StepPreset(1);
      EXPECT_EQ(m_settings.value, next);
    }
  }
}

// A few bytes may stand for thousands of elements.
TEST_F(Presets, AreSoonKnownToBeGoneFromAStrangersLibrary) {
  std::string elements;
  for (int32_t i = 0; i < 10000; ++i) elements += "<a/>";
  MXMLItem root = ParseXML("<Testpresets><preset name=\"T\">" + elements + "</preset></Testpresets>");
  CompressPresetItems(root);
  const MXMLItem packed = *root.GetSubItems()[0];
  for (int32_t i = 0; i < 2000; ++i) root.AddSubItem(std::make_unique<MXMLItem>(packed));
  // Two presets of one name make the name insufficient, so contents count. Unpacking all 2001
  // candidates would make about 20 million elements, which the time limit is there to catch.
  MXMLItem former = ParseXML("<Testpresets>" + Preset("T") + Preset("T") + "</Testpresets>");
  m_presets.SetCurrentPreset(MPresetReference(*former.GetSubItems()[0]));
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(m_presets.FindCurrentPreset(root), nullptr);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
}

TEST_F(Presets, AreReplacedUnderTheirNames) {
  WriteLibrary(Preset("a") + Preset("b"));
  const std::optional<MPresetEntry> loaded = m_presets.LoadPreset(1);
  m_settings.value = "new";
  // Replacing keeps place and name: the entry stays 1 and "b" while its value becomes "new".
  EXPECT_EQ(m_presets.StoreCurrentPreset(*loaded)->GetIndex(), 1);
  m_settings.value = "other";
  m_presets.LoadPreset(1);
  EXPECT_EQ(m_settings.value, "new");
  EXPECT_EQ(Contents(), "a b");
}

TEST_F(Presets, AreMixedFromTheFoldersMeantForIt) {
  const std::string two = Preset("a") + Preset("b"), three = Preset("x") + Preset("y") + Preset("z");
  // A result of 0 goes with a value left at "1". Case matters in the folder's name, but its depth
  // doesn't.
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
    // The same start for each case makes its hundred draws repeatable.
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
