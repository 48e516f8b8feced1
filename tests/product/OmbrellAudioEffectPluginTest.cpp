/*
 * Tests an equalizer effect with dynamic bands, pass filters, gains and saturation, mostly by the
 * level of tones sent through it. ProductEffect creates it behind a host object and starts it; a
 * test then writes values straight into the effect, calls Actualise where bands have changed, and
 * plays sound in blocks. A parameter whose previous value is left alone glides to the new one,
 * which the tests about moving gains rely on. Later tests cover storing, loading, random settings
 * and notifications, and the last one runs the effect inside the plug-in to see which channels a
 * band reaches.
 */
#include <gmock/gmock.h>

#include "core/MRandom.h"
#include "core/events/PostToUI.h"
#include "dsp/equalizer/EqShapeGraphModel.h"
#include "dsp/simd/vectors.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/TestEffectPlugin.h"
#include "plugin/TestPlugin.h"
#include "plugin/effect/MPluginHost.h"
#include "product/OmbrellAudioEffectPlugin.h"
#include "support/ByteStream.h"
#include "support/CountAllocations.h"
#include "support/Sound.h"
#include "support/print.h"

namespace {

using Effect = OmbrellAudioEffectPlugin;
using testing::Each;
using testing::FloatNear;

// Turns a state into text, so that two of them can be compared as a whole.
std::string ToText(const MXMLItem& item) {
  ByteStream stream;
  item.SaveToStream(stream, false, "utf-8");
  return stream.bytes;
}

// The effect as its host drives it, at 48 kHz in stereo.
struct ProductEffect : testing::Test {
  ProductEffect() {
    EXPECT_EQ(MPluginSystem::CreatePlugin(PluginEntry<Effect>, "Tessivar", &host), MPluginSystem::Created);
    effect = dynamic_cast<Effect*>(host->GetPluginObject());
    double rate = kRate;
    host->SendCommand(PluginInitProcessing, {2, &rate});
  }

  // Without the way there.
  void Set(Effect::Parameter parameter, double value) {
    // With both values equal there is nothing left to glide. Tests that want the glide write only
    // the first one.
    effect->parameters[parameter].continuous.value = effect->parameters[parameter].continuous.previous = value;
    host->ParameterChanged(parameter);
  }
  // The band sits at 1000 Hz, as x is the decimal logarithm of the frequency. Whoever changes its
  // dynamics through the reference has to call Actualise again.
  MDynamicBandPoint& Band(double gain) {
    MDynamicBandPoint& band = effect->equalizer.bands[3];
    band.x = 3;
    band.y = gain;
    effect->Actualise();
    return band;
  }

  // Both channels get the same; the side-chain is silent unless it is given.
  std::vector<float> Process(std::vector<float> sound, const std::vector<float>& sideChain = {}) {
    std::vector<float> level = sideChain, left(sound.size()), right(sound.size());
    // A side-chain that is shorter than the sound goes on as silence, and a longer one is cut.
    level.resize(sound.size());
    // The last block takes what is left: 1000 samples make three blocks of 256 and one of 232.
    for (size_t done = 0; done < sound.size(); done += 256) {
      float *inputs[16] = {sound.data() + done, sound.data() + done}, *outputs[] = {&left[done], &right[done]};
      // The main inputs are 0 and 1, the side-chain's 8 and 9; the others stay null.
      inputs[8] = inputs[9] = level.data() + done;
      MHostTimeRecord time;
      host->SendCommand(PluginProcess,
                        {&time, inputs, outputs, static_cast<int32_t>(std::min<size_t>(sound.size() - done, 256))});
    }
    EXPECT_EQ(left, right);
    return left;
  }
  // Compares the highest peak in 0.2 seconds of sound with the amplitude that went in: 0.02 out of
  // 0.01 is about 6 dB. The default is quiet, which leaves the dynamics little to react to.
  double GainAt(double frequency, double amplitude = 0.01) {
    return 20 * std::log10(Peak(Process(Sine(frequency, amplitude, 9600))) / amplitude);
  }

  std::unique_ptr<MAudioEffectPluginHost> host;
  // Belongs to what the host object manages and is never deleted here.
  Effect* effect;
};

TEST_F(ProductEffect, HasItsParameters) {
  // The text is what a fresh effect shows, and the value is what the typed text becomes.
  // Percentages turn into fractions, with or without the sign, and frequencies into decimal
  // logarithms: 100 Hz is 2 and 1000 Hz is 3.
  const struct {
    const char *name, *identifier, *text, *typed;
    double value;
  } cases[] = {
      {"Dry/wet", "Depth", "100.0%", "50", 0.5},         {"Input gain", "Gain", "0.00 dB", "-3", -3},
      {"Output gain", "GainOut", "0.00 dB", "+4 dB", 4}, {"Soft saturation", "SoftSaturation", "0.00%", "25%", 0.25},
      {"Smoothness", "smooth", "5.0%", "10", 0.1},       {"High-pass", "High-pass", "20.0 Hz", "100", 2},
      {"Low-pass", "Low-pass", "20.0 kHz", "1000", 3},
  };
  ASSERT_EQ(host->parameterBlock->parameters.Count(), static_cast<int32_t>(std::size(cases)));
  for (int32_t i = 0; i < static_cast<int32_t>(std::size(cases)); ++i) {
    const MPluginParameter& parameter = *host->parameterBlock->parameters[i];
    EXPECT_EQ(parameter.name, cases[i].name);
    EXPECT_EQ(parameter.identifier, cases[i].identifier);
    EXPECT_EQ(parameter.FormatValue(parameter.GetValue()), cases[i].text);
    EXPECT_DOUBLE_EQ(parameter.ParseValue(cases[i].typed), cases[i].value) << cases[i].name;
    // The input gain doesn't count as one, although it is in decibels, too.
    EXPECT_EQ(parameter.isGain, i == Effect::OutputGain);
  }
}

TEST_F(ProductEffect, PassesTheSoundAsItIsUntilItIsSet) {
  const std::vector<float> sound = Sine(1000, 0.5, 1000);
  // Exact equality, so not even rounding may touch the samples.
  EXPECT_EQ(Process(sound), sound);
  EXPECT_EQ(host->GetTailSize(), 1024);
}

TEST_F(ProductEffect, Equalizes) {
  Band(6);
  EXPECT_NEAR(GainAt(1000), 6, 0.01);
  EXPECT_NEAR(GainAt(50), 0, 0.1);
  EXPECT_EQ(host->GetTailSize(), 2048);
  Set(Effect::DryWet, 0.5);
  // The mix scales decibels rather than blending two signals: half of 6 dB is 3 dB.
  EXPECT_NEAR(GainAt(1000), 3, 0.01);
  Set(Effect::HighPass, 2);
  // 10 to the power of 3.7 is 5012 Hz. Both filters are 3 dB down at their corners although the
  // effect is only half wet, so the mix doesn't weaken them.
  Set(Effect::LowPass, 3.7);
  EXPECT_NEAR(GainAt(100), -3, 0.1);
  EXPECT_NEAR(GainAt(5012), -3, 0.3);
}

TEST_F(ProductEffect, MovesItsGainsAsMuchAsItIsWet) {
  Band(6).dynamics.depth = 12;
  constexpr double kLoud = 10;
  // Band() made the effect take over its values before the depth was set.
  effect->Actualise();
  // The tone is loud enough for the full depth: 6 + 12 = 18 dB, and half of that when half wet.
  EXPECT_NEAR(GainAt(1000, kLoud), 18, 0.01);
  Set(Effect::DryWet, 0.5);
  EXPECT_NEAR(GainAt(1000, kLoud), 9, 0.01);
}

TEST_F(ProductEffect, HasAGainAtEitherEnd) {
  MDynamicBandPoint& band = Band(0);
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  band.dynamics.shape = MDynamicBandEqShape::Linear;
  effect->Actualise();
  // The dynamics hear the first one only.
  const double quiet = GainAt(1000);
  Set(Effect::OutputGain, 20);
  // The output gain adds its 20 dB and nothing else, as it comes after the dynamics.
  EXPECT_NEAR(GainAt(1000), 20 + quiet, 0.001);
  Set(Effect::InputGain, 20);
  // The input gain makes the tone ten times as high. The linear shape then moves the band ten
  // times as far, on top of 20 dB from either gain.
  EXPECT_NEAR(GainAt(1000), 40 + 10 * quiet, 0.1);
  // What is dry has no output gain.
  Set(Effect::DryWet, 0);
  // Only the input gain is left.
  EXPECT_NEAR(GainAt(1000), 20, 0.001);
}

TEST_F(ProductEffect, MovesItsGainsThroughTheBlock) {
  // What is set in silence doesn't move.
  effect->parameters[Effect::OutputGain].continuous.value = 20;
  EXPECT_FLOAT_EQ(Process({0.1f})[0], 1);
  Set(Effect::OutputGain, 0);
  effect->parameters[Effect::InputGain].continuous.value = 20;
  const std::vector<float> sound = Process(std::vector<float>(512, 0.1f));
  EXPECT_FLOAT_EQ(sound[0], 0.1f);
  // The factor goes from 1 to 10 in a straight line over 256 samples. Halfway it is 5.5, which
  // makes 0.55 of 0.1; a line in decibels would be at about 0.32.
  EXPECT_NEAR(sound[128], 0.55, 1e-5);
  EXPECT_FLOAT_EQ(sound[256], 1);
  EXPECT_FLOAT_EQ(sound[511], 1);

  // The output has as much gain as it is wet.
  Set(Effect::InputGain, 0);
  Set(Effect::OutputGain, 20);
  // The factor of 10 falls back to 1 as the wet part goes, again over 256 samples and through 5.5
  // in the middle.
  effect->parameters[Effect::DryWet].continuous.value = 0;
  const std::vector<float> drying = Process(std::vector<float>(512, 0.1f));
  EXPECT_FLOAT_EQ(drying[0], 1);
  EXPECT_NEAR(drying[128], 0.55, 1e-5);
  EXPECT_FLOAT_EQ(drying[256], 0.1f);
}

// Events cut blocks anywhere. A straight line in decibels is steeper at its upper end than one in factors.
TEST_F(ProductEffect, MovesItsGainsAtNoHigherPaceInShortParts) {
  // 6 dB as a factor, about 1.995.
  const double factor = std::pow(10, 0.3);
  // Lengths below, at and above the 32 samples that the limit below reckons with, the single
  // sample included.
  for (const size_t part : {1, 7, 31, 32, 100}) {
    Set(Effect::OutputGain, 0);
    // The sound rests at 0 dB before the gain is changed, so the move begins at sample 256.
    std::vector<float> sound = Process(std::vector<float>(256, 0.1f));
    effect->parameters[Effect::OutputGain].continuous.value = 6;
    while (sound.size() < 1500) {
      const std::vector<float> more = Process(std::vector<float>(part, 0.1f));
      sound.insert(sound.end(), more.begin(), more.end());
    }
    // The allowed step is 1.4 times that of a straight line over 32 samples: 1.4 * 0.1 * 0.995 /
    // 32, about 0.0044. A jump within a short part would be far above it.
    for (size_t i = 256; i < sound.size(); ++i)
      ASSERT_LT(sound[i] - sound[i - 1], 1.4 * 0.1 * (factor - 1) / 32) << part << ": " << i;
    // The slower pace may not last either: the full gain is reached one part after those 32
    // samples.
    EXPECT_NEAR(sound[256 + 32 + part], 0.1 * factor, 1e-6) << part;
  }
}

TEST_F(ProductEffect, Saturates) {
  // A block of a single sample shows the curve at one point.
  const auto bend = [&](float x) { return Process({x})[0]; };
  Set(Effect::SoftSaturation, 1);
  EXPECT_FLOAT_EQ(bend(0.5f), 0.7285534f);
  // Beyond 1 the curve stays flat, and it is the same for both signs.
  EXPECT_FLOAT_EQ(bend(-1.5f), -1);
  EXPECT_FLOAT_EQ(bend(1), 1);
  Set(Effect::SoftSaturation, 0.5);
  // The amount blends the curve with the straight line, so a half lies in the middle of 0.7285534
  // and 0.5.
  EXPECT_FLOAT_EQ(bend(0.5f), (0.7285534f + 0.5f) / 2);
  effect->parameters[Effect::SoftSaturation].continuous.value = 1;
  // Halfway through the block the amount is 0.75, between the old 0.5 and the new 1. The curve
  // adds 0.2285534 at this point, of which three quarters are there.
  EXPECT_NEAR(Process(std::vector<float>(256, 0.5f))[128], 0.5f + 0.75f * 0.2285534f, 1e-3);
  Set(Effect::SoftSaturation, 0.5);
  // What is made louder afterwards stays the same.
  Set(Effect::OutputGain, 20);
  // The gain of 10 is applied to the bent 0.6142767, which is the same as 5 times the sum. Before
  // the saturation it would have been flattened.
  EXPECT_FLOAT_EQ(bend(0.5f), 5 * (0.7285534f + 0.5f));
}

TEST_F(ProductEffect, HearsItsSideChain) {
  MDynamicBandPoint& band = Band(0);
  band.dynamics.depth = 12;
  band.dynamics.sideChain = true;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  effect->Actualise();
  const std::vector<float> sound = Sine(1000, 0.1, 9600);
  // The side-chain is silent here, so the band doesn't move, however loud the sound itself is.
  EXPECT_NEAR(Peak(Process(sound)), 0.1, 1e-4);
  // A full side-chain opens the whole depth: 12 dB make 0.1 about 0.4.
  EXPECT_NEAR(Peak(Process(sound, std::vector<float>(9600, 1))), 0.4, 0.01);
}

TEST_F(ProductEffect, MeasuresWhatItPlays) {
  struct : MSpectralAnalyzerDisplay {
    void Invalidate() override {}
  } display;
  effect->autoEqualizer.analyser.SetDisplay(&display);
  // The louder tone goes in, and the other one comes out. An analysis is made without the bands.
  effect->equalizer.highPassType = MHighPassType::HP48;
  // 10 to the power of 3.4 is about 2512 Hz. The tone at 1000 Hz lies 1.3 octaves below, and at 48
  // dB per octave it ends up far under the one at 5000 Hz.
  Set(Effect::HighPass, 3.4);
  std::vector<float> sound = Sine(1000, 0.1, 24000);
  std::ranges::transform(sound, Sine(5000, 0.05, sound.size()), sound.begin(), std::plus());
  // The first toggle starts the analysis and the second one ends it. The side-chain has a tone of
  // its own at 100 Hz, so the loudest frequency tells which signal was measured.
  const auto measure = [&](bool usesSideChain) {
    effect->autoEqualizer.analyser.settings.useSideChain = usesSideChain;
    effect->autoEqualizer.ToggleTargetAnalysis();
    Process(sound, Sine(100, 0.1, sound.size()));
    effect->autoEqualizer.ToggleTargetAnalysis();
    const MSpectrum& spectrum = effect->autoEqualizer.GetTarget().spectrum;
    const auto loudest = std::max_element(spectrum.begin(), spectrum.end()) - spectrum.begin();
    // The points are spread evenly over three decades from 20 Hz to 20 kHz, so the index is turned
    // back into a logarithm first.
    return std::pow(10, MBandPoint::kMinX + 3.0 * loudest / (kSpectrumPoints - 1));
  };
  EXPECT_NEAR(measure(false), 5000, 100);
  EXPECT_NEAR(measure(true), 100, 10);
}

TEST_F(ProductEffect, AllocatesNothingWhileItPlays) {
  // Where allocations aren't counted, the test would pass without proving anything.
  if (!kCountsAllocations) GTEST_SKIP();
  float samples[4][256] = {};
  float *inputs[16] = {samples[0], samples[1]}, *outputs[] = {samples[2], samples[3]};
  const auto play = [&] {
    // Random values reach combinations that nobody would list, and a change before the block makes
    // the effect take them over while it is watched.
    for (int32_t i = 0; i < Effect::kParameterCount; ++i) {
      MPluginParameter& parameter = effect->parameters[i];
      parameter.SetValue(parameter.FromNormalized(MRandom::NextFraction()));
      effect->ParameterChanged(i);
    }
    for (int32_t i = 0; i < effect->bandParameters.GetParameterCount(); ++i)
      effect->bandParameters.SetParameter(i, MRandom::NextFraction(), false);
    effect->Actualise();
    effect->Process(nullptr, inputs, outputs, 256);
  };
  play();
  // The first round may still allocate; what counts is that the later ones don't.
  g_Allocations = 0;
  for (int32_t i = 0; i < 20; ++i) play();
  EXPECT_EQ(g_Allocations, 0);
}

// --- Settings

TEST_F(ProductEffect, KeepsItsSettings) {
  Band(6).dynamics.depth = -3;
  effect->equalizer.bands[6].enabled = true;
  effect->equalizer.highPassType = MHighPassType::HP48;
  effect->autoEqualizer.analyser.settings.freeze = true;
  effect->autoEqualizer.neverAmplify = true;
  effect->isBandsPanelCollapsed = true;
  effect->isAutoEqPanelCollapsed = false;
  Set(Effect::HighPass, 2);
  Set(Effect::Smoothness, 0.125);
  MXMLItem item("effect");
  host->SendCommand(PluginStore, {&item});
  // Frequencies are stored as their logarithm, not in Hz.
  EXPECT_EQ(item.GetAttributeDefault("parameterHigh-pass", ""), "2");

  Effect copy;
  copy.InitProcessing(2, kRate);
  copy.Load(item);
  // What the copy writes has to be the same text, so a setting that is stored but not loaded shows
  // up here, unless it has its default.
  MXMLItem again("effect");
  copy.Store(again);
  EXPECT_EQ(ToText(again), ToText(item));
  EXPECT_EQ(copy.equalizer.bands[3].dynamics.depth, -3);
  // The parameter also reaches the analyser's own settings. As 0.125 is exact in binary, it
  // survives the text unchanged.
  EXPECT_EQ(copy.autoEqualizer.analyser.settings.smoothness, 0.125);
  EXPECT_TRUE(copy.isBandsPanelCollapsed && copy.autoEqualizer.neverAmplify);
  EXPECT_FALSE(copy.isAutoEqPanelCollapsed);

  // The sound has them, too.
  EqShapeGraphModel shape;
  copy.equalizer.TakeShape(shape, 0);
  // One octave below the corner at 100 Hz, a filter of 48 dB per octave is 48 dB down.
  EXPECT_NEAR(shape.GetResponseDb(50), -48, 0.2);
}

TEST_F(ProductEffect, LoadsWhatOthersWrote) {
  // Gives a digit for each band, 1 if it is enabled.
  const auto load = [&](const char* text) {
    MXMLItem item;
    ByteStream stream(text);
    item.LoadFromStream(stream);
    host->SendCommand(PluginLoad, {&item});
    std::string enabled;
    for (const MDynamicBandPoint& band : effect->equalizer.bands) enabled += band.enabled ? '1' : '0';
    return enabled;
  };
  Set(Effect::HighPass, 2);
  // An item without bands leaves none enabled, and the pass filter goes back to its lowest
  // frequency.
  EXPECT_EQ(load("<a/>"), "0000000");
  EXPECT_EQ(effect->parameters[Effect::HighPass].continuous.value, MBandPoint::kMinX);
  // Two points at the same place enable a single band, the fourth, and the first one isn't moved
  // there.
  EXPECT_EQ(load(R"(<a><Graph><point x="2"/><point x="2"/></Graph></a>)"), "0001000");
  EXPECT_NE(effect->equalizer.bands[0].x, 2);
  load(R"(<a HighPassType="hp 48" HighPassF="nan" parameterGain="1e99"/>)");
  // The case of the letters doesn't matter. A name that is unknown, as in the next load, gives
  // HP6.
  EXPECT_EQ(effect->equalizer.highPassType, MHighPassType::HP48);
  load(R"(<a HighPassType="steep"/>)");
  EXPECT_EQ(effect->equalizer.highPassType, MHighPassType::HP6);
  // Neither the frequency that is no number nor the huge gain has left a trace after the last
  // load: a constant sound passes.
  EXPECT_THAT(Process(std::vector<float>(9600, 0.1f)), Each(FloatNear(0.1f, 1e-6f)));
}

// Hosts read all values after a load. What is undone later is new to them.
TEST_F(ProductEffect, KnowsWhatItsHostHasAfterLoading) {
  struct : TestPlugin {
    void SendAutomation(int32_t index, double value) override { sent.emplace_back(index, value); }
    std::vector<std::pair<int32_t, double>> sent;
  } plugin;
  effect->bandParameters.owner = &plugin;
  // The adapter is a member of the effect, so the plug-in may not delete it when it lets go of it.
  effect->bandParameters.deleteOnRemoval = false;
  plugin.AddAutomationAdapter(&effect->bandParameters);
  plugin.RebuildParameterIndex();
  Band(12);
  MXMLItem item;
  host->SendCommand(PluginStore, {&item});
  Band(0);
  // From here on the host is taken to have 0 dB for the band, which is 0.5 between the limits.
  effect->bandParameters.RememberValues();
  host->SendCommand(PluginLoad, {&item});
  // Back to the very value that was remembered before the load. It is sent only if the load has
  // replaced what was remembered by its 12 dB.
  Band(0);
  effect->bandParameters.OnBandChanged(3);
  EXPECT_THAT(plugin.sent, testing::ElementsAre(testing::Pair(3 * BandParameter::Count + BandParameter::Gain, 0.5)));
}

TEST_F(ProductEffect, DrawsItsBandsAtRandom) {
  // The amount limits the gains, to 11.76 dB at 0.49. From 0.5 on, a draw may also enable other
  // bands or change their types.
  const auto draw = [&](double amount) {
    effect->equalizer.ResetBands();
    host->SendCommand(PluginRandomize, {&amount});
    bool changesKinds = false;
    for (int32_t i = 0; i < MDynamicBandPoint::kCount; ++i) {
      const MDynamicBandPoint& band = effect->equalizer.bands[i];
      EXPECT_LE(std::fabs(band.y), 24 * amount);
      EXPECT_NE(band.y, 0);
      // After a reset only band 3 is enabled. The outermost bands, 0 and 6, are left out of the
      // check of types, as i % 6 is 0 for them.
      changesKinds |= band.enabled != (i == 3) || (band.type != MBandType::Peak && i % 6);
    }
    return changesKinds;
  };
  EXPECT_FALSE(draw(0.49));
  // A single draw could happen to change no kind, so there is a second try.
  EXPECT_TRUE(draw(0.5) || draw(0.5));
}

TEST_F(ProductEffect, TellsItsHostWhatTheGraphMoves) {
  std::vector<int32_t> changed;
  MEventTarget listener;
  host->valuesChangedEvent.Connect(&listener, [&](MOnItemParams<int32_t>* params) { changed.push_back(params->item); });
  // Notifications are queued for the thread of the user interface. There is no window system to
  // wake here, so the queue is run by hand below.
  g_WakeWindowSystem = [] {};
  effect->equalizer.NotifyPassFilterChange(false);
  effect->equalizer.NotifyPassFilterChange(true);
  g_WakeWindowSystem = nullptr;
  g_EventProcessor.ExecuteEvents();
  EXPECT_EQ(changed, (std::vector<int32_t>{Effect::HighPass, Effect::LowPass}));
}

TEST_F(ProductEffect, ShowsTheBandsThatTheAutomaticEqualizationSets) {
  struct : MEqualizerEditorLink {
    void RefreshBand(int32_t band) override { bands.push_back(band); }
    void Invalidate() override {}
    std::vector<int32_t> bands;
  } editor;
  effect->equalizer.editor = &editor;
  struct : MSpectralAnalyzerDisplay {
    void Invalidate() override {}
  } display;
  effect->autoEqualizer.analyser.SetDisplay(&display);
  effect->autoEqualizer.ToggleTargetAnalysis();
  // One second of sound gives the analysis something to equalize by.
  Process(Sine(1000, 0.1, 48000));
  effect->autoEqualizer.ToggleTargetAnalysis();
  effect->autoEqualizer.SetDrawing(false);
  effect->autoEqualizer.Equalize();
  // The editor hears of the seven bands once each and in order.
  EXPECT_THAT(editor.bands, testing::ElementsAre(0, 1, 2, 3, 4, 5, 6));
}

// In the plug-in, whose modes leave out channels or swap them.
class ProductPlugin : public testing::Test, protected TestEffectPlugin<> {
 protected:
  // What becomes of a tone that each channel has with an amplitude of its own, in whole dB.
  std::vector<double> GetGains(const std::vector<float>& amplitudes) {
    // Ten periods of the tone at 48 samples each, so the same block can be repeated without a
    // jump.
    constexpr int32_t kBlock = 480;
    TestBuffers block(kBlock);
    const std::vector<float> tone = Sine(1000, 0.01, kBlock);
    // The sound is processed in place and has to be written anew for each round. Only the last
    // block is measured, when the filters have settled.
    for (int32_t i = 0; i < 50; ++i) {
      for (size_t c = 0; c < amplitudes.size(); ++c)
        ScaleVector(block(0, static_cast<int32_t>(c)).data(), tone.data(), kBlock, amplitudes[c]);
      plugin->ProcessBlock(block.pointers, block.pointers, kBlock, true);
    }
    std::vector<double> gains;
    // Adding 0.0 turns a rounded -0 into 0, which reads better when the test fails.
    for (size_t c = 0; c < amplitudes.size(); ++c)
      gains.push_back(std::round(20 * std::log10(Peak(block(0, static_cast<int32_t>(c))) / 0.01)) + 0.0);
    return gains;
  }
};

TEST_F(ProductPlugin, FiltersTheChannelsThatABandIsFor) {
  MAudioPlugin::SetSurround(true);
  // In the modes with a mid and a side, the left half of a band means the mid and the right half
  // the side. Equal channels have only a mid, and {1, -1} only a side, so the half for the missing
  // one changes nothing. In surround, channels 0, 2 and 4 count as left, and a 0 in the text
  // switches the channel at that place off: with 11011111, channel 2 stays as it is.
  const struct {
    MChannelMode mode;
    const char* surround;
    std::vector<float> sound;
    std::vector<double> left, right;  // the gains of a band for that side
  } cases[] = {{MChannelMode::LeftRight, "", {1, 1}, {12, 0}, {0, 12}},
               {MChannelMode::Left, "", {1, 1}, {12, 0}, {0, 0}},
               {MChannelMode::Right, "", {1, 1}, {0, 0}, {0, 12}},
               {MChannelMode::Mid, "", {1, 1}, {12, 12}, {0, 0}},
               {MChannelMode::Side, "", {1, -1}, {0, 0}, {12, 12}},
               {MChannelMode::MidSide, "", {1, -1}, {0, 0}, {12, 12}},
               {MChannelMode::Surround, "11111111", {1, 1, 1, 1, 1, 1}, {12, 0, 12, 0, 12, 0}, {0, 12, 0, 12, 0, 12}},
               {MChannelMode::Surround, "11011111", {1, 1, 1, 1, 1, 1}, {12, 0, 0, 0, 12, 0}, {0, 12, 0, 12, 0, 12}},
               {MChannelMode::Surround, "01010111", {1, 1, 1, 1, 1, 1}, {0, 0, 0, 0, 0, 0}, {0, 12, 0, 12, 0, 12}}};
  Create(PluginEntry<Effect>);
  MDynamicBandPoint& band = dynamic_cast<Effect&>(plugin->GetEffect()).equalizer.bands[3];
  band.x = 3;
  band.y = 12;
  for (const auto& [mode, surround, sound, left, right] : cases) {
    SCOPED_TRACE(testing::Message() << static_cast<int>(mode) << " " << surround);
    const auto channels = static_cast<int32_t>(sound.size());
    plugin->SetChannelConfiguration(channels, channels);
    plugin->channelMode = mode;
    // An empty text leaves the switches alone.
    for (size_t i = 0; surround[i]; ++i) plugin->surroundChannels[i] = surround[i] == '1';
    for (const bool isRight : {false, true}) {
      band.left = !isRight;
      band.right = isRight;
      // The mode and the band were written directly, so the plug-in is started again before it
      // plays.
      plugin->InitProcessing();
      EXPECT_EQ(GetGains(sound), isRight ? right : left) << isRight;
    }
  }
}

}  // namespace
