/*
 * Checks how bands go to and from XML items and files, how their widths are shown and how
 * harmonics become filter sections. The storage tests write a band with Stored, read it with
 * Loaded and compare the two. Others walk the table of settings through ForEachBandSetting, so a
 * new row is covered without a new test. The section tests work on a band at 100 Hz, which keeps
 * the expected frequencies easy to follow.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "dsp/equalizer/BandPoint.h"
#include "dsp/equalizer/MPullPointList.h"
#include "dsp/equalizer/MValueQ.h"
#include "dsp/equalizer/bandSettings.h"
#include "support/TemporaryFolder.h"
#include "support/print.h"
#include "support/seed.h"
#include "values/units.h"

namespace {

// The first member of the pair gives Store its direction: true writes the band into the item,
// false reads it back.
template <class Band>
MXMLItem Stored(Band& band) {
  MXMLItem item("point");
  band.Store({true, &item});
  return item;
}

// Takes its own copy of the item, because Store gets a pointer through which it could write.
template <class Band>
Band Loaded(MXMLItem item) {
  Band band;
  band.Store({false, &item});
  return band;
}

TEST(BandPoint, StoresOnlyWhatDiffersFromTheFirstSettings) {
  MPullPointList<MDynamicBandPoint> bands;
  MDynamicBandPoint& band = bands[3];
  // x is the base 10 logarithm of the frequency, so the middle, 2.80103, is about 632 Hz.
  band.x = (MBandPoint::kMinX + MBandPoint::kMaxX) / 2;
  const MXMLItem item = Stored(band);
  const std::pair<const char*, const char*> expected[] = {{"Dynamics.Mode", "Filtered compensated"},
                                                          {"Dynamics.Shape", "Squared"},
                                                          {"q", "0.707107"},
                                                          {"type", "Peak"},
                                                          {"x", "2.80102999566"},
                                                          {"y", "0"}};
  // Six attributes are expected although the test sets x alone. They are compared by index, which
  // also fixes their order.
  ASSERT_EQ(item.GetAttributes().Count(), std::ssize(expected));
  for (int32_t i = 0; i < std::ssize(expected); ++i) {
    EXPECT_EQ(item.GetAttributes()[i].name, expected[i].first);
    EXPECT_EQ(item.GetAttributes()[i].value, expected[i].second);
  }
  ASSERT_EQ(item.GetSubItems().Count(), 2);
  EXPECT_TRUE(item.FindSubItem("Harmonics")->GetAttributes().IsEmpty());
  EXPECT_EQ(item.FindSubItem("DynamicGainShape")->GetSubItems().Count(), 2);
}

TEST(BandPoint, ComesBackAsItWasStored) {
  MDynamicBandPoint band;
  band.x = 2.5;
  band.enabled = band.right = band.harmonicSwitches[3] = false;
  band.type = MBandType::Notch;
  band.order = 0;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  band.dynamics.shape = MDynamicBandEqShape::Logarithmic;
  band.dynamics.release = 0.25;
  band.gainShape.points[0]->y = 0.5;
  MXMLItem item = Stored(band);
  EXPECT_EQ(item.FindSubItem("Harmonics")->GetRequiredAttribute("Item3"), "0");
  MDynamicBandPoint loaded = Loaded<MDynamicBandPoint>(item);
  EXPECT_EQ(loaded.type, MBandType::Notch);
  // The file holds a rounded q, such as 0.707107, so the width comes back nearly but not exactly.
  EXPECT_NEAR(loaded.width, band.width, 1e-6);
  EXPECT_EQ(loaded.gainShape.points[0]->y, 0.5);
  // Storing the loaded band again compares the attributes that have no check of their own above.
  MXMLItem again = Stored(loaded);
  ASSERT_EQ(again.GetAttributes().Count(), item.GetAttributes().Count());
  for (int32_t i = 0; i < item.GetAttributes().Count(); ++i)
    EXPECT_EQ(again.GetAttributes()[i].value, item.GetAttributes()[i].value) << Utf8(item.GetAttributes()[i].name);
}

// The inner cast gets the plain value out of a setting that may be wrapped. The outer one makes a
// bool, number or enum comparable with the numbers in a row.
template <class T>
double ToDouble(const T& setting) {
  return static_cast<double>(static_cast<MUnshared<T>>(setting));
}

// Changes a new band, sends it through an item and compares it row by row with what was loaded.
// The generator comes by reference, so a second call goes on with fresh numbers.
template <class Band>
void ExpectEverySettingToComeBack(std::mt19937& random) {
  Band band;
  ForEachBandSetting(band, [&]<class T>(const MBandSetting& row, T& setting) {
    using Value = MUnshared<T>;
    // A bool is flipped so that it differs from a new band; otherwise a setting that is never
    // stored would pass unseen. Enums keep their first value here.
    if constexpr (std::is_same_v<Value, bool>) {
      setting = !setting;
    } else if constexpr (!std::is_enum_v<Value>) {
      setting = static_cast<Value>(std::uniform_real_distribution(row.low, row.high)(random));
    }
  });
  Band loaded = Loaded<Band>(Stored(band));
  std::vector<double> values;
  ForEachBandSetting(loaded, [&](const MBandSetting&, auto& setting) { values.push_back(ToDouble(setting)); });
  // The counter lives in the lambda and moves on with each row, so both walks must visit the rows
  // in the same order.
  ForEachBandSetting(band, [&, i = 0](const MBandSetting& row, auto& setting) mutable {
    EXPECT_NEAR(ToDouble(setting), values[i++], 1e-5) << (row.attribute ? row.attribute : row.parameterName);
  });
}

TEST(BandPoint, KeepsEverySettingOfItsRows) {
  std::mt19937 random(GetSeed());
  ExpectEverySettingToComeBack<MStaticBandPoint>(random);
  ExpectEverySettingToComeBack<MDynamicBandPoint>(random);
}

// A file leaves out what is as in a new band.
template <class Band>
void ExpectANewBandToBeAsItsRowsSay() {
  Band band;
  ForEachBandSetting(band, [](const MBandSetting& row, auto& setting) {
    EXPECT_EQ(ToDouble(setting), row.initial) << (row.attribute ? row.attribute : row.parameterName);
  });
}

TEST(BandPoint, BeginsAsItsRowsSay) {
  ExpectANewBandToBeAsItsRowsSay<MStaticBandPoint>();
  ExpectANewBandToBeAsItsRowsSay<MDynamicBandPoint>();
}

TEST(BandPoint, HasOneRowForEachParameterOfHosts) {
  MDynamicBandPoint band;
  std::array<int32_t, BandParameter::Count> rows = {};
  ForEachBandSetting(band, [&](const MBandSetting& row, auto&) {
    // Rows without a parameter are skipped before they can index the array.
    if (row.parameter != kNoBandParameter) ++rows[row.parameter];
  });
  // A forgotten parameter would leave 0 here, one with two rows 2.
  EXPECT_THAT(rows, testing::Each(1));
}

TEST(BandPoint, TakesNothingFromAFileThatItCannotBe) {
  MXMLItem item("point");
  for (const char* name :
       {"x", "y", "Order", "Harmonics.Depth", "Harmonics.MaxCount", "Harmonics.Semitones", "Dynamics.Attack",
        "Dynamics.Threshold", "Dynamics.HighPassQ", "Dynamics.LowPassQ", "Dynamics.LevelGain"})
    item.SetAttribute(name, "1000000");
  item.SetAttribute("type", "notch");
  const auto band = Loaded<MDynamicBandPoint>(item);
  EXPECT_EQ(band.x, MBandPoint::kMaxX);
  EXPECT_EQ(band.y, 24);
  EXPECT_EQ(band.order, 9);
  EXPECT_EQ(band.harmonicsDepth, 1);
  EXPECT_EQ(band.harmonicsMaxCount, 16);
  EXPECT_EQ(band.dynamics.threshold, 1);
  EXPECT_EQ(band.dynamics.highPassWidth, 1);
  EXPECT_EQ(band.dynamics.lowPassWidth, 1);
  // Names are found in any letter case. What is missing has its value for files, not that of a new band.
  EXPECT_EQ(band.type, MBandType::Notch);
  EXPECT_EQ(band.dynamics.shape, MDynamicBandEqShape::Linear);
  EXPECT_EQ(band.width, 1);
}

TEST(BandPoint, HasAFileOfItsOwn) {
  const TemporaryFolder folder;
  const MString path = folder.Path("band.veqb");
  MDynamicBandPoint band, loaded;
  band.y = 3;
  SaveBand(band, path);
  LoadBand(loaded, path);
  EXPECT_EQ(loaded.y, 3);
  // A load that fails throws and must leave the band as it was, here with y still 3.
  EXPECT_THROW(LoadBand(loaded, folder.Path("missing")), MException);
  EXPECT_EQ(loaded.y, 3);
}

TEST(BandPoint, ShowsTheWidthAsItsTypeMeansIt) {
  MDynamicBandPoint band;
  MValueQ width(band);
  EXPECT_EQ(width.GetText(), "0.71");
  EXPECT_TRUE(width.SetText("1.5"));
  // The text is a Q, but the value is kept in normalized form and has to be converted for the
  // comparison.
  EXPECT_NEAR(NormalizedToQ(width.Get()), 1.5, 1e-9);
  // A Q beyond the range is accepted and limited to 20.
  EXPECT_TRUE(width.SetText("40"));
  EXPECT_EQ(width.GetText(), "20.00");
  // The same width now reads as a percentage, so 50 becomes 0.5 without a conversion from Q.
  band.type = MBandType::LowShelfHO;
  EXPECT_TRUE(width.SetText("50"));
  EXPECT_EQ(width.Get(), 0.5);
  EXPECT_EQ(width.GetText(), "50.0%");
  width.SetDefault();
  EXPECT_EQ(width.Get(), MBandPoint::kFlatWidth);
}

TEST(BandPoint, HasHarmonicsAsFarAsTheyAreHeard) {
  MStaticBandPoint band;
  band.x = 2;
  const MFilterTypeInfo& peak = GetFilterTypeInfo(band.type);
  std::array<MBandPoint::Section, MBandPoint::kSections> sections;
  EXPECT_EQ(band.GetSections(peak, 48000, 12, sections), 1);
  // Half of the rate is 75 Hz, below the band's 100 Hz.
  EXPECT_EQ(band.GetSections(peak, 150, 12, sections), 0);  // not even the band itself

  band.harmonicsDepth = 0.5;
  // Takes out the first harmonic, 200 Hz. It still counts for those after it: 400 Hz has the part
  // 0.5 * 0.5 = 0.25.
  band.harmonicSwitches[0] = false;
  ASSERT_EQ(band.GetSections(peak, 48000, 12, sections), 7);  // 100, 400, 800 ... 12800 Hz
  EXPECT_NEAR(sections[1].frequency, 400, 1e-9);
  EXPECT_EQ(sections[1].part, 0.25);

  band.harmonicsLinear = true;
  // The band and harmonics 2 to 13. The last has 12 / 2^13 = 0.0015 dB; the next would have 0.0007
  // dB and is left out.
  ASSERT_EQ(band.GetSections(peak, 48000, 12, sections), 13);  // down to 0.001 dB
  EXPECT_NEAR(sections[1].frequency, 300, 1e-9);
  // Each harmonic goes a tenth of the way to a q of 20. Two steps are needed for sections[1],
  // since the harmonic that is switched off narrows too.
  const double q = sections[0].q + (20 - sections[0].q) * 0.1;
  EXPECT_NEAR(sections[1].q, q + (20 - q) * 0.1, 1e-9);

  MStaticBandPoint limited;
  limited.x = 2;
  limited.harmonicsDepth = 1;
  // With full depth nothing fades, and 16 semitones above 100 Hz is only about 252 Hz, so the
  // count is the one limit at work.
  limited.harmonicsSemitones = 1;
  for (int32_t count = 1; count <= MBandPoint::kHarmonics; ++count) {
    limited.harmonicsMaxCount = count;
    ASSERT_EQ(limited.GetSections(peak, 48000, 12, sections), 1 + count);
  }
}

TEST(BandPoint, NarrowsLinearHarmonicsUnlessTheyWouldLiftOnePlaceTogether) {
  using enum MAudioFilterBandType;
  // The narrowing is the share of the way to a q of 20 taken by each harmonic. For shelves it
  // drops from 0.1 over 0.05 to 0 as the depth grows, whatever its sign. Closer harmonics drop
  // sooner: 0.05 comes at a depth of 0.7 for 12 semitones, but at 0.4 for 6.
  const struct {
    MAudioFilterBandType type;
    double depth, semitones, narrowing;
  } cases[] = {{Peak, 1, 1, 0.1},         {LowShelf, 0.6, 12, 0.1}, {HighShelf, -0.6, 24, 0.1},
               {LowShelf, 0.7, 12, 0.05}, {HighShelf, -0.8, 12, 0}, {HighShelf, -0.3, 6, 0.1},
               {LowShelf, 0.4, 6, 0.05},  {LowShelf, 0.5, 6, 0},    {LowShelf, 1, 24, 0},
               {LowPass, 0.2, 12, 0}};
  for (const auto& [type, depth, semitones, narrowing] : cases) {
    MStaticBandPoint band;
    band.x = 2;
    band.harmonicsDepth = depth;
    band.harmonicsSemitones = semitones;
    band.harmonicsLinear = true;
    std::array<MBandPoint::Section, MBandPoint::kSections> sections;
    ASSERT_GT(band.GetSections(GetFilterTypeInfo(type), 48000, 12, sections), 2);
    // Two steps show that the narrowing builds on the section before: at 0.1 a q of 2 would become
    // 3.8, then 5.42.
    for (const int32_t i : {0, 1})
      EXPECT_NEAR(sections[i + 1].q, std::lerp(sections[i].q, 20, narrowing), 1e-9) << depth << ", " << semitones;
  }
}

TEST(BandPoint, ListsAreLoadedInPlace) {
  MPullPointList<MStaticBandPoint> bands;
  for (MStaticBandPoint& band : bands) band.enabled = false;
  MXMLItem item("Graph");
  for (const char* gain : {"1", "2"}) item.AddSubItem("point")->SetAttribute("y", gain);
  bands.Exchange({false, &item});
  EXPECT_EQ(bands[1].y, 2);
  // The point in the file says nothing of enabled, so it takes the value for files, true. The
  // third band has no point and stays off.
  EXPECT_TRUE(bands[1].enabled);
  EXPECT_FALSE(bands[2].enabled);
  bands.Exchange({true, &item});
  // The item still held the two points it was loaded from; six, not eight, means that storing
  // replaces them.
  EXPECT_EQ(item.GetSubItems().Count(), 6);
}

}  // namespace
