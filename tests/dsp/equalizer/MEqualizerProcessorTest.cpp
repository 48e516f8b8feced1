/*
 * Compares the sound, the curve and the stored settings of an equalizer. The fixture starts with
 * the bands off, and Band switches on those a test needs. GetResponseDb updates the filters before
 * it takes the curve, so a test may change settings and ask at once.
 */
#include <gtest/gtest.h>

#include "dsp/equalizer/EqShapeGraphModel.h"
#include "dsp/equalizer/MEqualizerProcessor.h"
#include "support/Sound.h"

namespace {

// An equalizer with all bands off.
struct SideChainEqualizer : testing::Test {
  SideChainEqualizer() {
    // The two frequencies belong to the fixture; the equalizer only points to them, so tests
    // change them directly.
    equalizer.highPassFrequency = &highPass;
    equalizer.lowPassFrequency = &lowPass;
    for (auto& band : equalizer.bands) band.enabled = false;
    equalizer.Prepare(kRate, 1);
  }

  // Switches a band on, at 1 kHz.
  MStaticBandPoint& Band(MAudioFilterBandType type, double gain, int32_t index = 0) {
    auto& band = equalizer.bands[index];
    band.enabled = true;
    band.type = type;
    band.x = 3;
    band.y = gain;
    return band;
  }

  double GetResponseDb(double frequency) {
    equalizer.UpdateFilters();
    EqShapeGraphModel shape;
    equalizer.TakeShape(shape, 0);
    return shape.GetResponseDb(frequency);
  }

  MShared<double> highPass = MBandPoint::kMinX, lowPass = MBandPoint::kMaxX;
  MEqualizerProcessor equalizer;
};

TEST_F(SideChainEqualizer, FiltersAsItsCurveShows) {
  // About 3162 Hz, so the low-pass also shapes the highest frequency measured below.
  lowPass = 3.5;
  for (int32_t type = 0; type <= static_cast<int32_t>(MAudioFilterBandType::Notch); ++type) {
    SCOPED_TRACE(type);
    auto& band = Band(static_cast<MAudioFilterBandType>(type), 9);
    band.harmonicsDepth = 0.5;
    band.order = 1;
    equalizer.UpdateFilters();
    MEqualizerProcessor::ChannelState channel;
    // Long enough for the filters to ring out, so the measured spectrum can match the curve within
    // 0.01 dB.
    std::vector<float> impulse(1 << 15);
    impulse[0] = 1;
    equalizer.Process(channel, impulse.data(), impulse.data(), static_cast<int32_t>(impulse.size()));
    for (const double f : {300.0, 900.0, 2500.0}) EXPECT_NEAR(MeasureDb(impulse, f), GetResponseDb(f), 0.01) << f;
  }
}

TEST_F(SideChainEqualizer, RepeatsAFilterForItsOrder) {
  auto& band = Band(MAudioFilterBandType::LowPass, 0);
  band.harmonicSwitches[0] = false;
  band.order = 3;
  // An order of 3 means four filters in a row, each 3.0103 dB down at the cut-off.
  EXPECT_NEAR(GetResponseDb(1000), -4 * 3.0103, 0.001);
  equalizer.Prepare(kRate, 0);
  EXPECT_EQ(GetResponseDb(1000), 0);
}

TEST_F(SideChainEqualizer, PlaysABandAloneAsLoudAsItIs) {
  Band(MAudioFilterBandType::Peak, 6);
  Band(MAudioFilterBandType::LowPass, 0, 1);
  equalizer.solo = true;
  equalizer.heldBand = 0;
  // The low-pass of band 1 would take about 3 dB off here, so a full 6 dB shows that it is silent.
  // A peak alone would leave 20 kHz at 0 dB; the drop there comes from playing only the band's
  // surroundings.
  EXPECT_NEAR(GetResponseDb(1000), 6, 1e-6);
  EXPECT_LT(GetResponseDb(20000), -20);
  equalizer.listening = true;
  // Listening takes over from the held band: the passage now lies around 100 Hz, and the 6 dB at 1
  // kHz are gone.
  equalizer.listenFrequency = 100;
  EXPECT_NEAR(GetResponseDb(100), 0, 1e-6);
  EXPECT_LT(GetResponseDb(1000), -40);
}

TEST_F(SideChainEqualizer, KeepsItsSettings) {
  highPass = 1.7;
  equalizer.highPassType = MHighPassType::HP24;
  Band(MAudioFilterBandType::Notch, 5, 1);
  equalizer.areas.AddSubItem("Item")->SetAttribute("Name", "Voice");
  MXMLItem item;
  equalizer.ExchangeSettings({true, &item});
  EXPECT_FALSE(item.HasAttribute("LowPassF"));
  EXPECT_FALSE(item.HasAttribute("AutoListenEnabled"));
  EXPECT_EQ(item.GetRequiredAttribute("HighPassType"), MString("HP 24"));

  // A separate value, so that 1.7 can arrive only through the item and not through a shared
  // pointer.
  MShared<double> otherHighPass = 0;
  MEqualizerProcessor other;
  other.highPassFrequency = &otherHighPass;
  other.ExchangeSettings({false, &item});
  EXPECT_NEAR(otherHighPass, 1.7, 1e-11);
  EXPECT_EQ(other.highPassType, MHighPassType::HP24);
  EXPECT_EQ(other.bands[1].type, MAudioFilterBandType::Notch);
  EXPECT_EQ(other.areas.FindSubItem("Item")->GetRequiredAttribute("Name"), MString("Voice"));

  // Without settings there are the first ones, but all bands are off.
  MXMLItem empty;
  other.ExchangeSettings({false, &empty});
  for (const auto& band : other.bands) EXPECT_FALSE(band.enabled);
  EXPECT_EQ(other.bands[0].type, MAudioFilterBandType::LowShelf);
  // Band 3 begins 4/7 of the way from 20 Hz to 20 kHz: 1.30103 + 3 * 4 / 7 = 3.0153.
  EXPECT_NEAR(std::pow(10, other.bands[3].x), 1035.9, 0.1);
  EXPECT_EQ(otherHighPass, MBandPoint::kMinX);
  // A missing type leaves the one in use, while the missing frequency goes back to its start.
  EXPECT_EQ(other.highPassType, MHighPassType::HP24);
}

}  // namespace
