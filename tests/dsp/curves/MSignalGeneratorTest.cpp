/*
 * Compares the cycle that a generator renders with curves worked out independently. A test writes
 * into the public settings and then has the table rebuilt through UpdateWaveform, RequestUpdate
 * with ApplyPendingUpdate, GenerateHarmonics or LoadSettings, since writing a field rebuilds
 * nothing by itself. Expected curves are divided by their own peak, because the generator brings
 * its cycle to a peak of 1. Positions count the samples of a cycle of 8192, so a quarter of a
 * cycle is 2048. The last test covers the link that decides which generator is edited.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "dsp/curves/MSignalGenerator.h"
#include "dsp/curves/MSignalGeneratorLink.h"
#include "io/xml/MXMLItem.h"
#include "support/CountAllocations.h"
#include "support/throws.h"

namespace {

class MSignalGeneratorTest : public testing::Test {
 protected:
  // Reads the table without wrapping, so sample may run from 0 to kCycleLength, where one extra
  // entry repeats the first.
  float At(int32_t sample) const { return generator->GetTable()[sample]; }
  // Hands over a mono sample at 44100 Hz. The generator gets shared ownership, so the sample
  // outlives this call.
  void SetSample(const std::vector<float>& samples) {
    const auto sample = std::make_shared<MSampleData>();
    sample->Prepare(1, 44100, static_cast<int64_t>(samples.size()), false);
    std::ranges::copy(samples, sample->channels[0]);
    generator->SetSample("sound.wav", sample);
  }

  const std::unique_ptr<MSignalGenerator> generator = std::make_unique<MSignalGenerator>();
  // Refers into the generator and has to be declared after it, because members are initialized in
  // the order of their declaration.
  MSignalGeneratorSettings& settings = generator->settings;
};

TEST_F(MSignalGeneratorTest, StartsAsASineAndInterpolates) {
  EXPECT_FLOAT_EQ(generator->GetValue(0.25), 1);
  // 7.75 lies in the eighth cycle, and just its fraction 0.75 counts.
  EXPECT_FLOAT_EQ(generator->GetValue(7.75), -1);
  // 0.123 * 8192 is 1007.6, which falls between two entries of the table.
  EXPECT_NEAR(generator->GetValue(0.123), std::sin(2 * M_PI * 0.123), 1e-6);
  // Thanks to this extra entry a value after sample 8191 can be interpolated without wrapping the
  // index.
  EXPECT_EQ(At(kCycleLength), At(0));
}

// Each source is tested at full strength or next to none. Shape 13.5 means equal parts of shapes
// 13 and 14, and 99 is held at the last shape, 15. The default envelope is a triangle through 0,
// 1, 0 and -1 at the quarters of the cycle, and the default steps are eight stretches of 1024
// samples that alternate between 1 and -1. Envelope depths within 0.000005 of either end have to
// give the pure source.
TEST_F(MSignalGeneratorTest, BlendsItsSources) {
  const auto sine = [](int32_t k) { return BuiltInShapes[5][k]; };
  const struct {
    const char* name;
    std::function<void(MSignalGeneratorSettings&)> set;
    std::function<double(int32_t)> expected;
  } cases[] = {
      {"two shapes", [](auto& s) { s.shape = 13.5; },
       [](int32_t k) { return 0.5 * BuiltInShapes[13][k] + 0.5 * BuiltInShapes[14][k]; }},
      {"beyond the last shape", [](auto& s) { s.shape = 99; }, [](int32_t k) { return BuiltInShapes[15][k]; }},
      {"envelope", [](auto& s) { s.envelopeDepth = 0.999995; },
       [](int32_t k) { return 1 - std::fabs(std::fmod(k / 2048.0 + 1, 4) - 2); }},
      {"too little of it", [](auto& s) { s.envelopeDepth = 0.000005; }, sine},
      {"steps", [](auto& s) { s.stepDepth = 1; }, [](int32_t k) { return k / 1024 % 2 ? -1 : 1; }},
      {"no sample", [](auto& s) { s.customSampleDepth = 1; }, sine},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    generator->Reset();
    // Written out, so that each case starts from the sine whatever Reset leaves here.
    settings.shape = kDefaultShape;
    test.set(settings);
    generator->UpdateWaveform();
    // The peak comes from the whole cycle, although fewer samples are compared below. Otherwise
    // the scale would depend on which samples were picked.
    double peak = 0;
    for (int32_t k = 0; k < kCycleLength; ++k) peak = std::max(peak, std::fabs(test.expected(k)));
    // A stride of 97 does not divide 8192, so the 85 samples compared fall on varying places
    // within the steps.
    for (int32_t k = 0; k < kCycleLength; k += 97) ASSERT_NEAR(At(k), test.expected(k) / peak, 1e-5) << k;
  }
  // Reads what the last case left behind: without a sample to blend in, the update has put the
  // depth back from 1 to 0. That case has to stay last.
  EXPECT_EQ(settings.customSampleDepth, 0);
}

// Three steps share 8192 samples, 2730.67 each, and their starts are rounded down to 0, 2730 and
// 5461. A step runs between the base -1 and its own value, as -1 + (value + 1) * shape. The second
// one has the value -0.5 and a rising shape, so it goes from -1 at 2730 to -0.5 at 5460. Sample
// 7000 reads entry 577 of the last step's shape: 2 * (577 / 1023)^2 - 1 is -0.363746.
TEST_F(MSignalGeneratorTest, RendersSteps) {
  settings.steps.count = 3;
  settings.steps.SetStep(0, 0.5, 0);
  settings.steps.SetStep(1, -0.5, 1);
  settings.steps.SetStep(2, 1, 3);
  settings.stepDepth = 1;
  generator->UpdateWaveform();
  const std::pair<int32_t, double> expected[] = {{0, 0.5},     {2729, 0.5},       {2730, -1},
                                                 {5460, -0.5}, {7000, -0.363746}, {8191, 1}};
  for (const auto& [sample, value] : expected) EXPECT_NEAR(At(sample), value, 1e-6) << sample;
}

// Each operation is expressed as the position in the sine from which sample k is taken. Several of
// these maps run from 0 to kLast rather than to kCycleLength, so that both ends of the cycle stay
// in place.
TEST_F(MSignalGeneratorTest, ReworksTheCycle) {
  using Operations = MSignalGeneratorSettings::Operations;
  // Takes fractional and negative positions too, and the sine wraps them by itself.
  const auto sine = [](double position) { return std::sin(2 * M_PI * position / kCycleLength); };
  constexpr double kLast = kCycleLength - 1;
  const struct {
    const char* name;
    std::function<void(Operations&)> set;
    std::function<double(int32_t)> expected;
  } cases[] = {
      {"late", [](auto& o) { o.phase = 0.25; }, [=](int32_t k) { return sine(k - 2048); }},
      {"early", [](auto& o) { o.phase = -0.25; }, [=](int32_t k) { return sine(k + 2048); }},
      {"a whole cycle late", [](auto& o) { o.phase = 1; }, sine},
      {"skew", [](auto& o) { o.skew = 1; },
       [=](int32_t k) {
         // With u = k / kLast this is 4u^3 - 6u^2 + 3u. It keeps 0, 0.5 and 1 in place and never
         // runs backwards, as its slope is 3 * (2u - 1)^2: three times the speed at the ends and a
         // standstill in the middle. The full skew below is a power instead. Since 0.30103 is the
         // decimal logarithm of 2, the exponent is 2, and the negative value mirrors that curve.
         // Halving by -0.5 squeezes the first half of the cycle into samples 0 to 2048 and
         // stretches the second over the rest.
         return sine(kLast * (4 * std::pow(k / kLast, 3) - 6 * std::pow(k / kLast, 2) + 3 * k / kLast));
       }},
      {"full skew", [](auto& o) { o.fullSkew = 0.30103; }, [=](int32_t k) { return sine(k * k / kLast); }},
      {"full skew back", [](auto& o) { o.fullSkew = -0.30103; },
       [=](int32_t k) { return sine(kLast - (kLast - k) * (kLast - k) / kLast); }},
      {"halves", [](auto& o) { o.halve = -0.5; },
       [=](int32_t k) { return sine(k < 2049 ? k * 4095 / 2048.0 : 4096 + (k - 2049) * 4095 / 6142.0); }},
      {"octave", [](auto& o) { o.harmonicLevels[0] = 0.5, o.harmonicPhases[0] = 0.25; },
       [=](int32_t k) { return (sine(k) + 0.5 * sine(2048 + 2 * k)) / 1.5 * 1.5; }},
      {"transform", [](auto& o) { o.transformEnable = true; },
       [=](int32_t k) { return sine(kCycleLength * k / kLast); }},
      {"amplitude", [](auto& o) { o.amplitudeTransformEnable = true; }, sine},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    // Drops what the case before has set, so operations are tested one at a time.
    settings.operations = {};
    test.set(settings.operations);
    generator->UpdateWaveform();
    double peak = 0;
    for (int32_t k = 0; k < kCycleLength; ++k) peak = std::max(peak, std::fabs(test.expected(k)));
    for (int32_t k = 0; k < kCycleLength; k += 97) ASSERT_NEAR(At(k), test.expected(k) / peak, 1e-4) << k;
  }
}

// The rectangle leaps in the middle of the cycle and again where the end meets the start.
// Smoothing has to treat both leaps alike and therefore must read across the ends of the table. If
// it stopped there, sample 0 would stay near 1.
TEST_F(MSignalGeneratorTest, SmoothsTheCycleAllAround) {
  settings.shape = 11;  // a rectangle
  settings.smoothness = 0.5;
  generator->UpdateWaveform();
  EXPECT_NEAR(At(0), 0, 0.02);
  EXPECT_NEAR(At(4096), 0, 0.02);
  // 32 samples to either side of the seam the curve has to be the same with the opposite sign.
  EXPECT_NEAR(At(32), -At(8192 - 32), 0.02);
  // Far from both leaps the level is untouched.
  EXPECT_NEAR(At(2048), 1, 1e-5);
}

// The default harmonics are a single sine. The second half goes the other way, from a cycle to its
// harmonics, and checks that these render the same cycle again.
TEST_F(MSignalGeneratorTest, AddsUpHarmonics) {
  settings.mode = MSignalGeneratorMode::Harmonics;
  generator->UpdateWaveform();
  for (int32_t k = 0; k < kCycleLength; k += 97) ASSERT_NEAR(At(k), std::sin(2 * M_PI * k / kCycleLength), 1e-5) << k;
  settings.magnitudes[0] = 0;
  generator->UpdateWaveform();
  // With the last harmonic gone the peak is 0. The cycle has to be silence then, not the NaN of a
  // division by that peak, which would fail this comparison.
  EXPECT_EQ(generator->GetValue(0.25), 0);

  // A cycle that was taken apart sounds the same.
  const auto wave = [](int32_t k) {
    const double t = 2 * M_PI * k / kCycleLength;
    return std::sin(t) + 0.5 * std::sin(2 * t + 1) + 0.25 * std::cos(5 * t);
  };
  float cycle[kCycleLength];
  double peak = 0;
  for (int32_t k = 0; k < kCycleLength; ++k) {
    // The factor 0.3 has to vanish, since levels are relative to the peak.
    cycle[k] = static_cast<float>(0.3 * wave(k));
    peak = std::max(peak, std::fabs(wave(k)));
  }
  settings.mode = MSignalGeneratorMode::Normal;
  // Changes the mode and renders the table itself, so no update follows before the comparison.
  generator->SetHarmonicsFromWaveform(cycle);
  EXPECT_EQ(settings.mode, MSignalGeneratorMode::Harmonics);
  EXPECT_EQ(settings.phases[0], 0);
  for (int32_t k = 0; k < kCycleLength; k += 97) ASSERT_NEAR(At(k), wave(k) / peak, 1e-2) << k;
}

// Sizes on both sides of what an analysis needs; the address sanitizer watches the ends.
TEST_F(MSignalGeneratorTest, MakesHarmonicsFromASample) {
  // 8192 samples suffice where the sine of 441 Hz crosses zero, one less does not. An offset of 2
  // keeps the signal between 0.3 and 0.9, without a crossing: 20000 samples are enough for that,
  // 9000 are not. Frequency and offset 0 make pure silence, which has no pitch.
  const struct {
    const char* name;
    int32_t length;
    double frequency, offset;
    const char* log;
  } cases[] = {
      {"sine", 44100, 441, 0, "Detected pitch"},         {"short sine", 8192, 441, 0, "Detected pitch"},
      {"too short", 8191, 441, 0, "too short"},          {"never crosses zero", 20000, 441, 2, "Detected pitch"},
      {"neither, and short", 9000, 441, 2, "too short"}, {"silence", 20000, 0, 0, "Unable to detect"},
  };
  settings.harmonics.samplePosition = 1;
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    std::vector<float> samples(test.length);
    for (int32_t i = 0; i < test.length; ++i) {
      samples[i] = static_cast<float>(0.3 * (std::sin(2 * M_PI * test.frequency * i / 44100) + test.offset));
    }
    SetSample(samples);
    generator->GenerateHarmonics();
    // FindString answers a position, so 0 or more means that the text was found. On failure the
    // whole log is printed.
    EXPECT_GE(generator->GetAnalysisLog().FindString(test.log), 0) << Utf8(generator->GetAnalysisLog());
  }
}

// The preset is saved before there is a sample, so it names none. Loading it has to drop the
// sample and the log of its analysis, or both would seem to belong to the preset.
TEST_F(MSignalGeneratorTest, ForgetsTheSampleThatAPresetDoesNotName) {
  MXMLItem preset("preset");
  settings.mode = MSignalGeneratorMode::Harmonics;
  generator->SaveSettings(&preset);
  SetSample(std::vector<float>(20000, 0.1f));
  generator->GenerateHarmonics();
  generator->LoadSettings(&preset);
  EXPECT_EQ(generator->GetLoadedSample().length, 0);
  EXPECT_TRUE(generator->GetAnalysisLog().IsEmpty());
}

// ApplyPendingUpdate tells whether there was anything to do and uses the request up, so a second
// call answers false.
TEST_F(MSignalGeneratorTest, UpdatesOnRequest) {
  EXPECT_FALSE(generator->ApplyPendingUpdate());
  settings.shape = 13;
  generator->RequestUpdate(false);
  EXPECT_TRUE(generator->ApplyPendingUpdate());
  // Shape 13 starts at 1, while the sine it replaces starts at 0.
  EXPECT_EQ(At(0), 1);
  EXPECT_FALSE(generator->ApplyPendingUpdate());

  // One that follows takes nothing back.
  settings.harmonics.fullness = 1;
  // The argument asks for new harmonics as well. The second request wants less, but the two are
  // merged until they are applied, so the harmonics still have to be made.
  generator->RequestUpdate(true);
  generator->RequestUpdate(false);
  EXPECT_TRUE(generator->ApplyPendingUpdate());
  EXPECT_GT(settings.magnitudes[1], 0);
}

// A host may automate everything that it sees.
TEST_F(MSignalGeneratorTest, MakesTheSameWaveAside) {
  settings.shape = 13.5;
  settings.envelopeDepth = 0.3;
  settings.operations.transformEnable = true;
  settings.smoothness = 0.2;
  generator->UpdateWaveformAside();
  // Copied with the extra entry at the end, because the next update renders the cycle again.
  // GetTable is asked anew afterwards, so the comparison does not rely on the table staying at its
  // address.
  const std::vector<float> aside(generator->GetTable(), generator->GetTable() + kCycleLength + 1);
  generator->UpdateWaveform();
  EXPECT_TRUE(std::equal(aside.begin(), aside.end(), generator->GetTable()));
}

// The sample is set and analysed once before the counter is cleared, so first-time allocations do
// not count. After that, requests have to manage with the memory that is there, in both modes.
TEST_F(MSignalGeneratorTest, AllocatesNothingOnRequest) {
  if (!kCountsAllocations) GTEST_SKIP();
  std::vector<float> samples(20000);
  for (int32_t i = 0; i < 20000; ++i) samples[i] = static_cast<float>(0.3 * std::sin(2 * M_PI * 441 * i / 44100));
  SetSample(samples);
  generator->GenerateHarmonics();
  g_Allocations = 0;
  for (const auto mode : {MSignalGeneratorMode::Harmonics, MSignalGeneratorMode::Normal}) {
    settings.mode = mode;
    // Differs in each pass, so neither can rely on a smoothing prepared by the one before.
    settings.smoothness = settings.smoothness + 0.5;
    settings.envelopeDepth = settings.stepDepth = 0.5;
    settings.operations.transformEnable = settings.operations.amplitudeTransformEnable = true;
    generator->RequestUpdate(mode == MSignalGeneratorMode::Harmonics);
    EXPECT_TRUE(generator->ApplyPendingUpdate());
  }
  EXPECT_EQ(g_Allocations, 0);
}

// Goes through saving and loading three times: the defaults, then a changed generator in Normal
// mode, then Harmonics mode. The same loaded generator is kept, to show what a preset of one mode
// leaves alone in the other.
TEST_F(MSignalGeneratorTest, StoresWhatItsModeNeeds) {
  MXMLItem item;
  generator->SaveSettings(&item);
  EXPECT_EQ(item.GetRequiredAttribute("Mode"), "Normal");
  EXPECT_EQ(item.GetRequiredAttribute("value"), "5");
  MXMLItem* step = item.GetRequiredSubItem("Step");
  // Several values that equal their defaults are left out, while the levels of the eight steps are
  // written, Item0 to Item7.
  EXPECT_FALSE(step->HasAttribute("StepBaseLowest"));
  EXPECT_EQ(step->GetRequiredAttribute("Item7"), "-1.000000");
  EXPECT_FALSE(step->HasAttribute("Item8"));
  EXPECT_FALSE(step->HasAttribute("Types0"));
  EXPECT_FALSE(item.HasSubItem("CustomSample"));
  EXPECT_EQ(item.GetRequiredSubItem("Operations")->GetAttributes().Count(), 0);

  settings.shape = 2.5;
  settings.stepDepth = 0.25;
  settings.steps.types[3] = 12;
  settings.steps.baseLowest = false;
  settings.operations.halve = 0.5;
  settings.operations.harmonicLevels[6] = -0.5;
  settings.transform.points[0]->c = 0.5;
  MSampleData sample;
  sample.Prepare(1, 44100, 4, true);
  sample.channels[0][2] = -0.5f;
  generator->SetCustomSample(sample);
  settings.customSampleDepth = 0.5;
  generator->UpdateWaveform();
  // The item still holds the defaults from above, so the new values have to replace them for the
  // loaded table to match.
  generator->SaveSettings(&item);
  const auto loaded = std::make_unique<MSignalGenerator>();
  loaded->LoadSettings(&item);
  EXPECT_TRUE(std::equal(loaded->GetTable(), loaded->GetTable() + kCycleLength + 1, generator->GetTable()));
  EXPECT_EQ(loaded->settings.steps.types[3], 12);
  // The four frames are spread over the cycle, so sample 4096 is frame 2. Its -0.5 is the peak and
  // is scaled to -1.
  EXPECT_EQ(loaded->settings.customSample[4096], -1);

  // The other mode leaves all that alone.
  settings.mode = MSignalGeneratorMode::Harmonics;
  settings.harmonicCount = 3;
  settings.magnitudes[2] = 0.5f;
  settings.harmonics.seed = -5;
  settings.sampleFilePath = "C:/sound.wav";
  MXMLItem harmonics;
  generator->SaveSettings(&harmonics);
  loaded->LoadSettings(&harmonics);
  EXPECT_EQ(loaded->settings.magnitudes[2], 0.5f);
  EXPECT_EQ(loaded->settings.harmonics.seed, -5);
  EXPECT_EQ(loaded->settings.sampleFilePath, settings.sampleFilePath);
  // Still the shape from the Normal preset, as the Harmonics preset does not carry one.
  EXPECT_EQ(loaded->settings.shape, 2.5);

  // Modes are read without regard to case. A harmonic that the item does not mention becomes 0
  // instead of keeping the 0.5 loaded before.
  MXMLItem older;
  older.SetAttribute("Mode", "harmonics");
  older.AddSubItem("Harmonics")->SetAttribute("X1", "0.25");
  loaded->LoadSettings(&older);
  EXPECT_EQ(loaded->settings.magnitudes[1], 0.25f);
  EXPECT_EQ(loaded->settings.magnitudes[2], 0);
}

// Values that are huge, infinite, not a number or beyond a table have to be brought into range
// while loading. Nothing but the rendered cycle and the step count is examined.
TEST_F(MSignalGeneratorTest, SurvivesHostileSettings) {
  MXMLItem item;
  const auto set = [](MXMLItem* target, std::initializer_list<std::pair<const char*, const char*>> attributes) {
    for (const auto& [name, value] : attributes) target->SetAttribute(name, value);
  };
  set(&item, {{"EnvelopeDepth", "0.5"}, {"Smoothness", "-1e9"}, {"value", "inf"}});
  MXMLItem* envelope = item.AddSubItem("Envelope");
  set(envelope->AddSubItem("Point"), {{"fixed", "1"}});
  set(envelope->AddSubItem("Point"), {{"x", "0.3"}, {"y", "1"}});
  set(envelope->AddSubItem("Point"), {{"x", "0.6"}, {"SmoothX1", "5"}});
  set(envelope->AddSubItem("Point"), {{"x", "1"}, {"y", "1"}});
  set(item.AddSubItem("Step"),
      {{"StepDepth", "0.5"}, {"StepItemCount", "1000000"}, {"Types0", "200"}, {"Item1", "1e300"}});
  set(item.AddSubItem("Operations"), {{"Phase", "nan"}, {"Halve", "-1e300"}, {"Harmonic2", "1e300"}});
  generator->LoadSettings(&item);
  EXPECT_EQ(settings.steps.count, 32);
  // A NaN fails this comparison as well, and the extra last entry is included.
  for (int32_t k = 0; k <= kCycleLength; ++k) ASSERT_LE(std::fabs(At(k)), 1) << k;

  // Unlike a number out of range, a custom sample that cannot be read makes the load fail.
  item.AddSubItem("CustomSample")->text = "12";
  EXPECT_THROW(generator->LoadSettings(&item), MException);
}

// Without a sample the harmonics come from the seed, and the same seed has to give exactly the
// same ones. Magnitudes are scaled so that the largest is 1.
TEST_F(MSignalGeneratorTest, SynthesizesHarmonicsFromTheirSeed) {
  settings.harmonics.seed = 42;
  generator->GenerateHarmonics();
  // A copy, since the next call overwrites the array in place.
  const auto first = std::to_array(settings.magnitudes);
  EXPECT_EQ(*std::max_element(first.begin(), first.end()), 1);
  EXPECT_EQ(settings.phases[0], 0);
  EXPECT_GT(settings.phases[1], 0);
  generator->GenerateHarmonics();
  EXPECT_EQ(std::to_array(settings.magnitudes), first);
  settings.harmonics.seed = 43;
  generator->GenerateHarmonics();
  EXPECT_NE(std::to_array(settings.magnitudes), first);

  // A sparse spectrum is mostly empty, a full one is not.
  settings.harmonics.harmonicity = settings.harmonics.slope = 0;
  const auto countSilent = [&](double fullness) {
    settings.harmonics.fullness = fullness;
    generator->GenerateHarmonics();
    return std::count(std::begin(settings.magnitudes), std::end(settings.magnitudes), 0.0f);
  };
  // About 212 of 256 harmonics are silent, and 188 to 237 are accepted because they are drawn at
  // random.
  EXPECT_NEAR(countSilent(0), 256 * 0.83, 25);
  EXPECT_LT(countSilent(1), 3);
}

// An amount of 0.5 varies the settings but keeps the seed, and 1 replaces the seed too. The 200
// rounds build on each other, so a drift out of the range from -1 to 1 would add up and show.
TEST_F(MSignalGeneratorTest, RandomizesWithinTheRanges) {
  const int64_t seed = settings.harmonics.seed;
  for (int32_t i = 0; i < 200; ++i) generator->RandomizeHarmonicsSettings(0.5);
  EXPECT_EQ(settings.harmonics.seed, seed);
  generator->RandomizeHarmonicsSettings(1);
  EXPECT_NE(settings.harmonics.seed, seed);
  for (const double value : {settings.harmonics.harmonicity, settings.harmonics.slope, settings.harmonics.sharpen}) {
    EXPECT_LE(std::fabs(value), 1);
  }
}

TEST_F(MSignalGeneratorTest, TakesSamplesAsCustomShapes) {
  // The check for an empty sample has to come before anything is marked as loaded.
  EXPECT_THROWS(generator->SetCustomSample({}), "Specified sample is empty", MExceptionGeneral);
  EXPECT_FALSE(settings.customSampleLoaded);
}

TEST(MSignalGeneratorLink, EditsTheGivenGeneratorOrOneOfItsOwn) {
  // Declared before the link that points to it, so it is destroyed after it.
  const auto generator = std::make_unique<MSignalGenerator>();
  MSignalGeneratorLink link;
  link.Attach({.target = generator.get()});
  EXPECT_EQ(link.target, generator.get());
  EXPECT_FALSE(link.local);

  MSignalGeneratorLink own;
  own.Attach({});
  ASSERT_NE(own.target, nullptr);
  own.target->settings.shape = 13;
  own.target->UpdateWaveform();
  own.linked = true;
  // The link now gets a generator other than the one in own, with the same cycle and the same
  // lock. Shape 13 starts at 1, which tells the copy from a fresh sine.
  link.Attach(own);
  EXPECT_NE(link.target, own.target);
  EXPECT_EQ(link.target->GetValue(0), 1);
  EXPECT_EQ(link.target->lockRef, own.target->lockRef);
}

}  // namespace
