/*
 * Puts an equalizer's bands behind a plug-in's automatable parameters and checks both directions.
 * Values from the host go through the plug-in and the adapter into the bands, from there into the
 * sound, and to the editor only when the plug-in updates its editors. Changes made to a band
 * directly are announced with OnBandChanged, which compares them with the values last known to the
 * host, sends what differs and refreshes the editor. The plug-in and the editor here only record
 * what they are told. One plain parameter stands before the adapter's, so plug-in indices are
 * shifted by one.
 */
#include <gtest/gtest.h>

#include "dsp/equalizer/EqShapeGraphModel.h"
#include "plugin/TestPlugin.h"
#include "plugin/effect/MPluginParameter.h"
#include "product/MBandAutomationAdapter.h"
#include "support/print.h"

namespace {

using Sent = std::vector<std::pair<int32_t, double>>;

struct RecordingPlugin : TestPlugin {
  void SendAutomation(int32_t index, double value) override { sent.emplace_back(index, value); }
  Sent sent;
};

struct RecordingEditor : MEqualizerEditorLink {
  void RefreshBand(int32_t band) override { bands.push_back(band); }
  void Invalidate() override {}
  std::vector<int32_t> bands;
};

// The adapter of the product's equalizer, behind another parameter of its plug-in.
struct BandAutomation : testing::Test {
  BandAutomation() {
    equalizer.Prepare(48000, 1);
    equalizer.editor = &editor;
    plugin.Add({0});
    adapter.owner = &plugin;
    // The adapter is a member of the fixture, so the plug-in must not delete it.
    adapter.deleteOnRemoval = false;
    plugin.AddAutomationAdapter(&adapter);
    // Comes after both have been added, so that the adapter's parameters get the indices from 1
    // on.
    plugin.RebuildParameterIndex();
  }

  // Bands count from 0 here but from 1 in the names: parameter 4 of band 2 is 1 + 2 * 11 + 4 = 27,
  // the type of "band 3".
  static int32_t IndexOf(int32_t band, int32_t parameter) { return 1 + band * BandParameter::Count + parameter; }

  RecordingEditor editor;
  OmbrellProcessor equalizer;
  MBandAutomationAdapter<OmbrellProcessor> adapter{equalizer};
  RecordingPlugin plugin;  // lets go of the adapter before that goes
};

TEST_F(BandAutomation, SpreadsTheSettingsOfABand) {
  // The rows follow the parameters' numbers, as the row is used as the number. Typed values beyond
  // the range end at its limit: 30000 Hz gives 1. Q runs backwards, so 0 shows 20 and a number far
  // too low gives 1.
  const struct {
    const char* name;
    double value;
    const char* text;
    const char* typed;
    double parsed;
  } cases[] = {
      {"Equalizer band 3 - Enable 3", 1, "On", "0", 0},
      {"Equalizer band 3 - Frequency 3", 0, "20.0 Hz", "30000", 1},
      {"Equalizer band 3 - Gain 3", 27.0 / 48, "+3.00 dB", "24", 1},
      {"Equalizer band 3 - Q 3", 0, "20.000000", "-60", 1},
      {"Equalizer band 3 - Type 3", 0.5, "Low-slope", "Notch", 10.0 / 13},
      {"Equalizer band 3 - Harmonics 3", 0.75, "50.0%", "-50", 0.25},
      {"Equalizer band 3 - Harmonics semitones 3", 11.0 / 47, "12.00", "48", 1},
      {"Equalizer band 3 - Dynamics 3", 0.5, "0.00 dB", "-100", 0},
      {"Equalizer band 3 - Attack 3", 0.5, "63 ms", "1000", 1},
      {"Equalizer band 3 - Release 3", 0, "Auto", "10000 ms", 1},
      {"Equalizer band 3 - Threshold 3", 0.5, "-12.0 dB", "20", 1},
  };
  // The plain parameter and 7 bands of 11.
  ASSERT_EQ(plugin.GetParameterCount(), 78);
  for (int32_t i = 0; i < std::ssize(cases); ++i) {
    const auto& c = cases[i];
    SCOPED_TRACE(c.name);
    const int32_t index = IndexOf(2, i);
    EXPECT_EQ(plugin.GetParameterName(index), c.name);
    EXPECT_EQ(plugin.GetParameterValueNameFrom01(index, c.value), c.text);
    plugin.SetParameter(index, c.value, false);
    EXPECT_EQ(plugin.GetParameterValueName(index), c.text);
    // Types are steps of 1/13, so 0.5 is 6.5 steps and settles on the seventh, 7/13. The others
    // keep the value they were given.
    EXPECT_NEAR(plugin.GetParameter(index), i == 4 ? 7.0 / 13 : c.value, 1e-12);
    // The shown text can be rounded: an attack of 62.5 ms reads "63 ms". Typing it unchanged must
    // still give back the exact value.
    EXPECT_NEAR(plugin.ParseParameterValueName(index, c.text), plugin.GetParameter(index), 1e-12);
    EXPECT_NEAR(plugin.ParseParameterValueName(index, c.typed), c.parsed, 1e-12);
  }
  EXPECT_EQ(equalizer.bands[2].type, MBandType::LowSlope);
  EXPECT_EQ(plugin.GetParameterType(1 + BandParameter::Enable), MPluginParameter::Switch);
  EXPECT_NEAR(equalizer.bands[2].dynamics.attack, 0.0625, 1e-12);
}

TEST_F(BandAutomation, KeepsATypeWhoseNameIsTyped) {
  equalizer.bands[0].type = MBandType::BandShelfOrderHO;
  equalizer.bands[0].order = 5;
  const int32_t index = IndexOf(0, BandParameter::Type);
  // The parameter holds the type but not the order, so the name with 72 dB/oct and the one with 12
  // stand for the same value.
  const double type = plugin.GetParameter(index);
  const MString steep = plugin.GetParameterValueName(index);
  EXPECT_EQ(steep, "Band-shelf B (72 dB/oct)");
  EXPECT_EQ(steep, plugin.GetParameterValueNameFrom01(index, type));
  const MString usual = "Band-shelf B (12 dB/oct)";
  EXPECT_EQ(plugin.ParseParameterValueName(index, steep), type);
  EXPECT_EQ(plugin.ParseParameterValueName(index, usual), type);
  // An unknown name gives NaN, which no real value can be mistaken for.
  EXPECT_TRUE(std::isnan(plugin.ParseParameterValueName(index, "Nothing")));
  for (int32_t i = 0; i <= 13; ++i) {
    const MString name = plugin.GetParameterValueNameFrom01(index, i / 13.0);
    // Compared exactly, so no two of the 14 types may share a name.
    EXPECT_EQ(plugin.ParseParameterValueName(index, name), i / 13.0) << Utf8(name);
  }
}

TEST_F(BandAutomation, ReachesTheSoundAndTheEditor) {
  EqShapeGraphModel shape;
  // Takes the shape afresh and reads it at the band's own frequency, whose logarithm to base 10 is
  // x.
  const auto peak = [&] {
    equalizer.TakeShape(shape, 0);
    return shape.GetResponseDb(std::pow(10, equalizer.bands[3].x));
  };
  // With true the value doesn't get to the sound yet. The same value with false does, as 0.75 * 48
  // - 24 = 12 dB.
  plugin.SetParameter(IndexOf(3, BandParameter::Gain), 0.75, true);
  EXPECT_NEAR(peak(), 0, 1e-9);
  const uint32_t changes = *adapter.GetChangeCounter();
  plugin.SetParameter(IndexOf(3, BandParameter::Gain), 0.75, false);
  EXPECT_NE(*adapter.GetChangeCounter(), changes);
  EXPECT_NEAR(peak(), 12, 1e-9);
  // Setting a parameter leaves the editor alone. It is refreshed later, by UpdateEditors, with one
  // call for each of the 7 bands.
  EXPECT_TRUE(editor.bands.empty());
  plugin.UpdateEditors();
  EXPECT_EQ(editor.bands.size(), 7u);
}

// In a long block another band's gain moves, unless a filter begins with it that was elsewhere before.
TEST_F(BandAutomation, LetsAllJumpWithAFilterThatIsSwitched) {
  std::vector<double> heard;
  // The effect runs once for each part of a block, so the list shows both how the block was split
  // and which gain each part had.
  plugin.effect = [&](float**, float**, int32_t) { heard.push_back(equalizer.bands[3].y); };
  TestBuffers block(512);
  block(0, 0);
  const auto play = [&] { plugin.ProcessBlock(block.pointers, block.pointers, 512, true); };
  // The first block takes in the initial state, so that later differences count as changes.
  play();
  const struct {
    const char* name;
    int32_t parameter;
    double value;
    bool isSwitch;
  } cases[] = {
      {"on", BandParameter::Enable, 1, true},           {"on already", BandParameter::Enable, 0.6, false},
      {"another type", BandParameter::Type, 0.5, true}, {"nearly another type", BandParameter::Type, 0.51, false},
      {"another width", BandParameter::Q, 0.5, false},  {"another threshold", BandParameter::Threshold, 1, false},
  };
  for (const auto& c : cases) {
    plugin.SetParameter(IndexOf(3, BandParameter::Gain), 0.5, false);
    play();
    heard.clear();
    plugin.SetParameter(IndexOf(2, c.parameter), c.value, false);
    plugin.SetParameter(IndexOf(3, BandParameter::Gain), 0.75, false);
    play();
    // A glide from 0 to 12 dB splits the block in two, heard at 0 and 6. After a switch the whole
    // block is one part at 12.
    EXPECT_EQ(heard, c.isSwitch ? std::vector<double>({12}) : std::vector<double>({0, 6})) << c.name;
  }
  // An editor has loaded it.
  equalizer.bands[2].enabled = false;
  // The last case left this gain on its way to 12 dB. The value written directly must hold from
  // the start of the block, without a glide.
  equalizer.bands[3].y = 0;
  adapter.OnBandChanged(2);
  heard.clear();
  play();
  EXPECT_EQ(heard, std::vector<double>({0}));
}

TEST_F(BandAutomation, TellsTheHostWhatIsNew) {
  // From here on the adapter knows what the host knows, and only differences from that are sent.
  adapter.RememberValues();
  equalizer.bands[1].y = 12;
  // Naming one parameter limits the comparison to it, so the changed gain isn't sent yet.
  adapter.OnBandChanged(1, BandParameter::Frequency);
  EXPECT_EQ(plugin.sent, Sent());
  adapter.OnBandChanged(1);
  EXPECT_EQ(plugin.sent, (Sent{{IndexOf(1, BandParameter::Gain), 0.75}}));
  adapter.OnBandChanged(1);
  EXPECT_EQ(plugin.sent.size(), 1u);
  // The editor is refreshed each time, even when there is nothing to tell the host.
  EXPECT_EQ(editor.bands, (std::vector<int32_t>{1, 1, 1}));

  // What the host has set it knows.
  plugin.SetParameter(IndexOf(1, BandParameter::Gain), 0.25, false);
  adapter.OnBandChanged(1);
  EXPECT_EQ(plugin.sent.size(), 1u);
  // 12 dB was sent before, but the host's 0.25 has since taken its place as the known value, so it
  // is news again.
  equalizer.bands[1].y = 12;
  adapter.OnBandChanged(1);
  EXPECT_EQ(plugin.sent.size(), 2u);
}

TEST(SideChainBandAutomation, HasSevenParametersABand) {
  MEqualizerProcessor equalizer;
  MBandAutomationAdapter<MEqualizerProcessor> adapter(equalizer);
  // 6 bands of 7 parameters. No plain parameter stands before them here, so 41 = 5 * 7 + 6 is the
  // last one of band 6.
  ASSERT_EQ(adapter.GetParameterCount(), 42);
  EXPECT_EQ(adapter.GetParameterName(41), "Equalizer band 6 - Harmonics semitones 6");
  // 0.9375 lies halfway between the steps 7/8 and 1 and still has to settle on one type.
  adapter.SetParameter(4, 0.9375, false);
  EXPECT_EQ(equalizer.bands[0].type, MAudioFilterBandType::Notch);
  adapter.SetParameter(4, 3.0 / 8, false);
  EXPECT_EQ(adapter.GetParameterValueName(4), "Low-pass (12 dB/oct)");
  adapter.OnBandChanged(0);  // without a plug-in, no one hears
}

}  // namespace
