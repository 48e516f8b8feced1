/*
 * Runs tones, noise, impulses and silence through a multiband dynamic equalizer and compares what
 * comes out with its own curve, with worked gains or with a second run. A test edits the bands
 * directly; the fixture's Process then takes the settings over with UpdateFilters and passes the
 * sound on to ProcessBlock in pieces. TakeShape reads the curve as it stands after that, including
 * what the dynamics have added. Filters and detectors keep their memory from one call to the next,
 * so tests that compare two runs clear it in between.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <functional>

#include "dsp/dynamics/OmbrellProcessor.h"
#include "dsp/equalizer/EqShapeGraphModel.h"
#include "dsp/simd/vectors.h"
#include "support/CountAllocations.h"
#include "support/Sound.h"
#include "support/print.h"
#include "values/units.h"

namespace {

// An equalizer with all bands off, and two channels of sound for it.
struct Equalizer : testing::Test {
  // The processor reads both cut frequencies through pointers, so a test just assigns to highPass
  // or lowPass. At the ends of the range, as here, the cuts do nothing.
  Equalizer() {
    processor.lock = &lock;
    processor.highPassFrequency = &highPass;
    processor.lowPassFrequency = &lowPass;
    processor.SetChannelCount(2);
    for (auto& band : processor.bands) band.enabled = false;
    processor.Prepare(kRate, 1);
  }

  // Switches a band on, at 1 kHz.
  OmbrellProcessor::BandPoint& Band(MBandType type, double gain, int32_t index = 0) {
    // The position is the base-ten logarithm of the frequency, so 3 means 1000 Hz. Width,
    // harmonics and dynamics keep whatever the test has set before.
    auto& band = processor.bands[index];
    band.type = type;
    band.x = 3;
    band.y = gain;
    band.enabled = true;
    return band;
  }

  // Filters both channels in place, in blocks that the equalizer has to divide unless the test says otherwise.
  void Process(std::vector<float>& left, std::vector<float>& right) {
    // Edits made directly on the bands reach the sound through this call.
    processor.UpdateFilters();
    const MLockGuard guard(&lock);
    // The side-chain is a constant on both channels, which gives the detectors a level that can be
    // worked out by hand.
    const std::vector<float> level(left.size(), sideChain);
    // With 24000 samples and the usual 700 there are 34 full blocks and a last one of 200.
    for (size_t done = 0; done < left.size(); done += longestBlock) {
      float* const channels[] = {left.data() + done, right.data() + done};
      const float* const sideChains[] = {level.data() + done, level.data() + done};
      processor.ProcessBlock(channels, sideChains, channels,
                             static_cast<int32_t>(std::min(left.size() - done, longestBlock)));
    }
  }
  std::vector<float> Process(std::vector<float> left) {
    // Both channels get the same sound and the left one is returned, so a test that treats them
    // differently has to use the other overload.
    std::vector<float> right = left;
    Process(left, right);
    return left;
  }

  // What the dynamics add to the first band's gain in dB when a tone has played for a while.
  double MeasureAdded(double frequency) {
    struct : MMeterInput {
      void AddPeak(int32_t, double, int32_t) override {}
      // A later value replaces the one before, so what remains belongs to the end of the tone,
      // when the detector has settled.
      void AddSecondPeak(int32_t, double value, int32_t) override { latest = value; }
      double latest = 0;
    } meter;
    processor.gainMeter = &meter;
    processor.meteredBand = 0;
    Process(Sine(frequency, 0.1, 24000));
    // The meter lives on this function's stack, and the processor must not keep a pointer to it.
    processor.gainMeter = nullptr;
    return meter.latest;
  }

  // The response to an impulse on the left, after silence.
  std::vector<float> Impulse() {
    processor.SetChannelCount(2);
    // The long tail gives narrow and low filters time to fade out, or the measured response would
    // be cut short.
    std::vector<float> left(1 << 16), right(1 << 16);
    left[0] = 1;
    Process(left, right);
    return left;
  }

  // These stand before the processor because members are destroyed in reverse order, and it holds
  // pointers to them until its end.
  MLock lock;
  MShared<double> highPass = MBandPoint::kMinX, lowPass = MBandPoint::kMaxX;
  OmbrellProcessor processor;
  float sideChain = 0;
  size_t longestBlock = 700;
};

TEST_F(Equalizer, FiltersAsItsCurveShows) {
  EqShapeGraphModel shape;
  for (int32_t type = 0; type <= static_cast<int32_t>(MBandType::AllPass); ++type) {
    SCOPED_TRACE(Utf8(EnumToString(static_cast<MBandType>(type))));
    // The harmonics bring further filters into the comparison, not just the one at 1 kHz.
    Band(static_cast<MBandType>(type), 9).harmonicsDepth = 0.3;
    const std::vector<float> impulse = Impulse();
    processor.TakeShape(shape, 0);
    // Below the noise of the sound's own numbers there is nothing to compare.
    for (const double f : {30.0, 300.0, 900.0, 2500.0, 15000.0})
      EXPECT_NEAR(std::max(MeasureDb(impulse, f), -90.0), std::max(shape.GetResponseDb(f), -90.0), 0.01) << f;
  }
}

TEST_F(Equalizer, MovesItsGainWithTheLevel) {
  auto& band = Band(MBandType::Peak, 0);
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  band.dynamics.sideChain = true;
  const auto measure = [&] { return 20 * std::log10(Peak(Process(Sine(1000, 0.1, 24000))) / 0.1); };

  // A power of twice the squared level, and its root.
  sideChain = 0.25;
  // The power is 2 * 0.25^2 = 0.125 and its root 0.3536, so the linear shape adds 12 * 0.3536 =
  // 4.24 dB.
  band.dynamics.shape = MDynamicBandEqShape::Linear;
  EXPECT_NEAR(measure(), 12 * 0.25 * std::sqrt(2), 0.001);
  // This shape takes the root once more: 0.5946 of the depth, or 7.1352 dB.
  band.dynamics.shape = MDynamicBandEqShape::Squared;
  EXPECT_NEAR(measure(), 7.1352, 0.001);
  band.dynamics.threshold = 0.25;
  EXPECT_NEAR(measure(), 7.1352 - 12 * 0.25, 0.001);
  band.dynamics.shape = MDynamicBandEqShape::Logarithmic;
  // The threshold is the root of a level. The shape above subtracts it as it is, while this one
  // and the linear one square it first, so 0.1 puts the start of the logarithmic scale at 0.01.
  band.dynamics.threshold = std::sqrt(0.01);
  EXPECT_NEAR(measure(), 12 * (1 - std::log(0.25 * std::sqrt(2)) / std::log(0.01)), 0.001);

  band.dynamics.shape = MDynamicBandEqShape::Linear;
  band.dynamics.threshold = 0.5;
  EXPECT_NEAR(measure(), 12 * (0.25 * std::sqrt(2) - 0.25), 0.001);
  // About 6 dB double the level before the threshold is subtracted: 0.7071 - 0.25 leaves 0.4571 of
  // the depth.
  band.dynamics.levelGain = 6.0206;
  EXPECT_NEAR(measure(), 12 * (0.5 * std::sqrt(2) - 0.25), 0.001);
  band.dynamics.gainShapeEnabled = true;
  // The drawn line falls from one to zero, so 0.4571 becomes 0.5429.
  band.gainShape.Reset(1, 0);
  EXPECT_NEAR(measure(), 12 * (1 - (0.5 * std::sqrt(2) - 0.25)), 0.001);
  band.dynamics.gainShapeEnabled = false;

  // Never farther than the depth, in both directions.
  sideChain = 4;
  EXPECT_NEAR(measure(), 12, 0.001);
  band.dynamics.depth = -6;
  band.y = 10;
  EXPECT_NEAR(measure(), 4, 0.001);
  EqShapeGraphModel shape;
  processor.TakeShape(shape, 0);
  EXPECT_NEAR(shape.GetResponseDb(1000), 4, 0.001);

  // Also where a drawn shape turns the direction around.
  band.dynamics.gainShapeEnabled = true;
  // At full level the falling line gives zero, and shift and scale push that below minus one. It
  // is held there, so the depth of -6 turns into +6 on top of the band's 10 dB.
  band.dynamics.gainShapeShift = -1;
  band.dynamics.gainShapeScale = 4;
  EXPECT_NEAR(measure(), 16, 0.001);
  band.dynamics.gainShapeEnabled = false;

  // A side-chain that isn't there is silent.
  sideChain = 0;
  EXPECT_NEAR(measure(), 10, 0.001);
}

// Two of them may sound when the next one is drawn.
TEST_F(Equalizer, FollowsADrawnGainShapeThatKeepsChanging) {
  auto& band = Band(MBandType::Peak, 0);
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  band.dynamics.sideChain = band.dynamics.gainShapeEnabled = true;
  sideChain = 0.25;
  for (int32_t i = 0; i < 40; ++i) {
    // The frequency jumps with each new drawing, and 300 samples later the next one comes. The
    // last pass ends at 1 kHz with a flat line at one, which asks for the full 12 dB at whatever
    // level.
    band.x = i % 2 ? 3 : 2;
    band.gainShape.Reset(i / 39.0, i / 39.0);
    Process(Sine(1000, 0.1, 300));
  }
  EXPECT_NEAR(20 * std::log10(Peak(Process(Sine(1000, 0.1, 24000))) / 0.1), 12, 0.001);
}

// At the end of its way it is the same as a band whose gain stands there.
TEST_F(Equalizer, MovesHarmonicsAsItsOwnGain) {
  auto& band = Band(MBandType::Peak, 12);
  band.harmonicsDepth = 0.5;
  EqShapeGraphModel still, moved;
  processor.UpdateFilters();
  // This curve has to be taken before the gain moves into the dynamics, since TakeShape shows the
  // present state.
  processor.TakeShape(still, 0);
  band.y = 0;
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  band.dynamics.sideChain = true;
  sideChain = 4;
  Process(Sine(1000, 0.1, 24000));
  processor.TakeShape(moved, 0);
  for (const double f : {1000.0, 2000.0, 4000.0})
    EXPECT_NEAR(moved.GetResponseDb(f), still.GetResponseDb(f), 0.01) << f;
}

// As a new band does: the lower it is, the slower.
TEST_F(Equalizer, FollowsTheLevelInTimeWithItsFrequency) {
  auto& band = Band(MBandType::Peak, 0);
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  band.dynamics.sideChain = true;
  // The part of the depth that is reached so many periods after the side-chain has got another level.
  const auto getPartAfter = [&](double periods, float level) {
    sideChain = level;
    // Half a period is 5 ms at 100 Hz but 0.5 ms at 1 kHz, so the same expectations hold for both
    // only if the detector's speed goes with the frequency.
    Process(std::vector<float>(static_cast<size_t>(periods * kRate / std::pow(10, band.x))));
    EqShapeGraphModel shape;
    processor.TakeShape(shape, 0);
    return shape.GetResponseDb(std::pow(10, band.x)) / 12;
  };
  for (const double x : {2.0, 3.0}) {
    SCOPED_TRACE(x);
    band.x = x;
    // A long silence lets the detector fall back to zero after the band has moved.
    getPartAfter(100, 0);
    // The default shape takes the root of the detected 0.5 * sqrt(2), about 0.84. A quarter of the
    // level therefore halves the part, as the last expectation has it.
    const double whole = std::sqrt(0.5 * std::sqrt(2));
    EXPECT_NEAR(getPartAfter(0.5, 0.5f), 0.6 * whole, 0.2 * whole);
    EXPECT_NEAR(getPartAfter(3, 0.5f), whole, 0.03);
    EXPECT_NEAR(getPartAfter(10, 0.125f), whole / 2, 0.1);
  }
}

TEST_F(Equalizer, MeasuresOnlyWhatTheBandIsAbout) {
  auto& band = Band(MBandType::Peak, 0);
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::Filtered;
  band.dynamics.shape = MDynamicBandEqShape::Linear;
  const auto measure = [&](double frequency) {
    return 20 * std::log10(Peak(Process(Sine(frequency, 0.25, 24000))) / 0.25);
  };
  const double gain = measure(1000);
  EXPECT_GT(gain, 2);
  EXPECT_LT(measure(100), 0.2);
  // A new band makes up for what its detector leaves out.
  band.dynamics.mode = MDynamicBandEqMode::FilteredCompensated;
  EXPECT_NEAR(measure(1000), gain * 2 * std::sqrt(std::sqrt(0.5)), 0.01);
  band.dynamics.mode = MDynamicBandEqMode::Filtered;
  band.dynamics.bandPassEnabled = true;
  // The detector now starts above 3 kHz and hardly hears the tone, although the band itself still
  // stands on it.
  band.dynamics.highPass = 3.5;
  EXPECT_LT(measure(1000), 1);
  // At its frequency a filter passes as much as it is wide.
  band.dynamics.highPass = MBandPoint::kMinX;
  band.dynamics.lowPass = 3;
  const double broad = measure(1000);
  // At its corner a low-pass has a gain equal to its Q, and with the linear shape the added dB
  // follow the detected level, so both change by the same ratio.
  const double factor = NormalizedToQ(0.7) / NormalizedToQ(band.dynamics.lowPassWidth);
  band.dynamics.lowPassWidth = 0.7;
  EXPECT_NEAR(measure(1000) / broad, factor, 0.1 * factor);
  // The band makes up for the decades that they leave out.
  band.dynamics.attack = band.dynamics.release = 1e-9;
  band.dynamics.lowPass = MBandPoint::kMaxX;
  const double whole = measure(1000);
  band.dynamics.highPass = 2;
  // Each decade cut off below adds 45 percent to the level.
  EXPECT_NEAR(measure(1000) / whole, 1 + 0.45 * (2 - MBandPoint::kMinX), 0.01);

  // The same goes for the end of the spectrum that a shelf leaves as it is.
  band.dynamics = {.depth = 12, .shape = MDynamicBandEqShape::Linear};
  const double decadesBelow = band.x - MBandPoint::kMinX, decadesAbove = MBandPoint::kMaxX - band.x;
  const struct {
    MBandType type;
    double moved, other;  // frequencies
    // A low shelf leaves out the decades above it, at 30 percent each, and a high shelf those
    // below it, at 45 percent each.
    double loss;
  } shelves[] = {
      {MBandType::LowShelf, 100, 10000, 1 + 0.3 * decadesAbove},
      {MBandType::LowShelfHO, 100, 10000, 1 + 0.3 * decadesAbove},
      {MBandType::LowSlope, 100, 10000, 1 + 0.3 * decadesAbove},
      {MBandType::HighShelf, 10000, 100, 1 + 0.45 * decadesBelow},
      {MBandType::HighShelfHO, 10000, 100, 1 + 0.45 * decadesBelow},
      {MBandType::HighSlope, 10000, 100, 1 + 0.45 * decadesBelow},
  };
  for (const auto& [type, moved, other, loss] : shelves) {
    SCOPED_TRACE(Utf8(EnumToString(type)));
    band.type = type;
    band.dynamics.mode = MDynamicBandEqMode::Filtered;
    const double measured = MeasureAdded(moved);
    // The tone on the shelf's own side has to count far more than the one a decade to the other
    // side.
    EXPECT_GT(measured, 5 * MeasureAdded(other));
    band.dynamics.mode = MDynamicBandEqMode::FilteredCompensated;
    EXPECT_NEAR(MeasureAdded(moved) / measured, loss, 0.01);
  }
}

TEST_F(Equalizer, KeepsBandsApart) {
  auto& second = Band(MBandType::Peak, 0, 4);
  second.dynamics.depth = 12;
  second.dynamics.bandPassEnabled = true;
  second.dynamics.highPass = 2.5;
  const std::vector<float> sound = Sine(1000, 0.25, 24000), alone = Process(sound);
  EXPECT_GT(Peak(alone), 0.4);

  // The second run has to start from the same empty memory as the first, because the two are
  // compared sample by sample.
  processor.SetChannelCount(2);
  auto& first = Band(MBandType::Peak, 0, 1);
  first.dynamics = second.dynamics;
  first.dynamics.highPass = 1.5;
  first.dynamics.lowPass = 2;
  // The first band keeps a gain of zero behind this threshold, so a difference could come only
  // from its detector getting into the other's.
  first.dynamics.threshold = 1;
  const std::vector<float> together = Process(sound);
  for (size_t i = 0; i < sound.size(); ++i) ASSERT_NEAR(together[i], alone[i], 1e-6) << i;
}

TEST_F(Equalizer, LinksTheLevelsOfItsChannels) {
  auto& band = Band(MBandType::Peak, 0);
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  band.dynamics.shape = MDynamicBandEqShape::Linear;
  band.dynamics.attack = band.dynamics.release = 1e-9;
  const struct {
    double link;
    // Separately the powers are 2 * 0.5^2 = 0.5 and 2 * 0.25^2 = 0.125. Full linking gives both
    // channels the mean, 0.3125, and half linking goes halfway there: 0.40625 and 0.21875.
    double left, right;  // powers, for 0.5 on the left and 0.25 on the right
  } cases[] = {{1, 0.3125, 0.3125}, {0, 0.5, 0.125}, {0.5, 0.40625, 0.21875}};
  for (const auto& [link, left, right] : cases) {
    band.dynamics.linkChannels = link;
    std::vector<float> sounds[] = {std::vector<float>(9600, 0.5f), std::vector<float>(9600, 0.25f)};
    Process(sounds[0], sounds[1]);
    for (const int32_t channel : {0, 1}) {
      EqShapeGraphModel shape;
      processor.TakeShape(shape, channel);
      EXPECT_NEAR(shape.GetResponseDb(1000), 12 * std::sqrt(channel ? right : left), 0.001) << link;
    }
  }
}

TEST_F(Equalizer, IsEditedWithoutAClick) {
  auto& band = Band(MBandType::LowShelfHO, 12, 3);
  band.x = 2.3;
  auto& dynamic = Band(MBandType::Peak, 3, 5);
  dynamic.x = 2;
  dynamic.dynamics.depth = -6;
  dynamic.dynamics.sideChain = true;
  auto& shelf = Band(MBandType::HighShelf, 12, 6);
  sideChain = 0.1f;
  longestBlock = 60;  // much shorter than the way from one setting to the next
  // Each leaves everything on.
  const std::function<void(int32_t)> edits[] = {
      [&](int32_t i) { band.y = 12 * std::cos(i * 0.05); },
      [&](int32_t i) { band.x = 2.3 + 0.5 * std::sin(i * 0.02); },
      [&](int32_t i) { band.width = 0.6 - 0.4 * std::cos(i * 0.01); },
      [&](int32_t i) { band.harmonicsDepth = 0.5 * std::sin(i * 0.05); },
      [&](int32_t i) { dynamic.dynamics.depth = 12 * std::sin(i * 0.05); },
      [&](int32_t i) { dynamic.dynamics.mode = static_cast<MDynamicBandEqMode>(i / 10 % 3); },
      [&](int32_t i) { dynamic.enabled = i / 10 % 2; },
      [&](int32_t i) { shelf.enabled = i / 10 % 2; },
      [&](int32_t i) { shelf.left = i / 10 % 2; },
      [&](int32_t i) { band.right = i / 10 % 2; },
      [&](int32_t i) { shelf.y = i / 10 % 2 ? 12 : -12; },
      [&](int32_t i) { shelf.x = i / 10 % 2 ? 3 : 2; },
      [&](int32_t i) { highPass = i / 10 % 2 ? 2 : MBandPoint::kMinX; },
      [&](int32_t i) { processor.highPassType = static_cast<MHighPassType>(i / 10 % 11); },
      [&](int32_t i) {
        processor.solo = i / 10 % 2 == 0;
        processor.heldBand = 3;
      },
      [&](int32_t i) { processor.listening = i / 10 % 2 == 0; },
      [&](int32_t i) { processor.processesBands = i / 10 % 2; },
      [&](int32_t i) { processor.monitoredBand = i / 10 % 2 ? -1 : 5; },
      [&](int32_t i) { band.type = static_cast<MBandType>(i / 10 % 14); },
  };
  const std::vector<float> sound = Sine(100, 0.1, 256 * 300 * std::size(edits));
  double previous[2][2] = {};
  for (int32_t i = 0; i < 300 * std::ssize(edits); ++i) {
    // An edit runs for 300 blocks, and those that switch do so every ten. In the last block i / 10
    // is 29, which is odd, so the switches end in the position that leaves the bands sounding.
    edits[i / 300](i % 300);
    std::vector<float> blocks[2];
    for (std::vector<float>& block : blocks) block.assign(sound.begin() + i * 256, sound.begin() + (i + 1) * 256);
    Process(blocks[0], blocks[1]);
    // A sound without a click bends slowly, once it has begun.
    for (const int32_t channel : {0, 1}) {
      // The last two samples are kept across blocks and edits, so a jump at a joint shows as well.
      // The very first block is exempt, as nothing comes before it.
      auto& [last, oneBefore] = previous[channel];
      for (const float x : blocks[channel]) {
        const double bend = i > 0 ? std::fabs(x - 2 * last + oneBefore) : 0;
        ASSERT_LT(bend, 0.003) << "edit " << i / 300 << " at " << i % 300 << ", channel " << channel;
        oneBefore = std::exchange(last, x);
      }
    }
  }
}

// Every second one undoes what the one before it does.
TEST_F(Equalizer, MovesAlternatingHarmonicsTogether) {
  auto& band = Band(MBandType::HighShelf, 12);
  band.x = 2;
  band.harmonicsDepth = -1;
  const std::function<void()> changes[] = {[&] { band.y = -12; }, [&] { band.enabled = false; },
                                           [&] { band.enabled = true; }};
  const std::vector<float> noise = Noise(0.1, 4800);
  for (const auto& change : changes) {
    Process(noise);
    change();
    // The peak covers the way over itself: harmonics that moved one after another would not cancel
    // meanwhile and would come out much louder than the noise.
    EXPECT_LT(FindPeakAbsolute(Process(noise).data(), 4800), 0.7);
  }
}

TEST_F(Equalizer, GivesFiltersWithoutAGainTheHarmonicsOfTheDynamics) {
  auto& band = Band(MBandType::Notch, 0);
  band.harmonicsDepth = 0.5;
  band.harmonicsSemitones = 3;
  processor.UpdateFilters();
  // A notch has no gain that its harmonics could take a share of, so the harmonics depth adds no
  // sections until the dynamics have a depth.
  EXPECT_EQ(processor.GetSectionCount(), 4);
  band.dynamics.depth = -12;
  processor.UpdateFilters();
  EXPECT_EQ(processor.GetSectionCount(), 14);
}

TEST_F(Equalizer, LiftsNothingWithTheHarmonicsOfWhatOnlyLowers) {
  EqShapeGraphModel shape;
  for (const MBandType type : {MBandType::LowPass, MBandType::HighPass, MBandType::LowShelf, MBandType::HighShelf})
    for (const double semitones : {5.0, 12.0, 19.0}) {
      auto& band = Band(type, -6);
      band.order = 1;
      band.harmonicsDepth = 1;
      band.harmonicsSemitones = semitones;
      band.harmonicsLinear = true;
      processor.UpdateFilters();
      processor.TakeShape(shape, 0);
      // Steps of five percent are fine enough to find a narrow bump between the harmonics.
      for (double f = 20; f < 20000; f *= 1.05)
        ASSERT_LT(shape.GetResponseDb(f), 0.1) << Utf8(EnumToString(type)) << ", " << semitones << ": " << f;
    }
}

TEST_F(Equalizer, ForgetsWhatItHeardBeforeItWasOff) {
  // It rings for long.
  auto& band = Band(MBandType::Peak, 24);
  band.x = 2;
  band.width = 0.05;
  const std::function<void(bool)> switches[] = {
      [&](bool isOn) { processor.processesBands = isOn; },
      [&](bool isOn) { band.enabled = isOn; },
      [&](bool isOn) { band.left = isOn; },
      [&](bool isOn) { processor.monitoredBand = isOn ? -1 : 0; },
  };
  for (const auto& turn : switches) {
    Process(Sine(100, 0.5, 24000));
    turn(false);
    // A filter that merely stood still while it was off would go on ringing from the tone once it
    // is back.
    Process(std::vector<float>(48000));
    turn(true);
    EXPECT_LT(Peak(Process(std::vector<float>(1000))), 1e-6);
  }
}

// A modulator moves on while the song is stopped, and each export would begin differently.
TEST_F(Equalizer, BeginsWithWhatWasSetInSilence) {
  auto& band = Band(MBandType::Peak, 12);
  const std::vector<float> expected = Process(Noise(0.3, 4800));
  processor.Reset();
  for (const double x : {1.5, 4.0, 3.0}) {
    band.x = x;
    // So faint a sound counts as silence, in which a new setting is taken at once instead of being
    // approached. The last position is the one of the first run, and equality to the last bit
    // shows that nothing of the way remains.
    Process(std::vector<float>(500, 1e-15f));
  }
  EXPECT_EQ(Process(Noise(0.3, 4800)), expected);
}

// What is heard may be silent from the beginning of a song on.
TEST_F(Equalizer, GoesOverFromASilentSideChainToTheSound) {
  Band(MBandType::Peak, 6).dynamics.sideChain = true;
  processor.monitoredBand = 0;
  const std::vector<float> sound(4800, 0.5f);
  EXPECT_LT(Peak(Process(sound)), 1e-9);
  processor.monitoredBand = -1;
  // The first sample stays near zero, because going back from the monitored silence to the sound
  // is a fade and not a step to 0.5.
  EXPECT_NEAR(Process(sound)[0], 0, 1e-3);
}

// Modulators may set dozens of them for each block.
TEST_F(Equalizer, TakesSettingsAsFastInSilenceAsWithSound) {
  using Clock = std::chrono::steady_clock;
  Band(MBandType::LowShelfHO, 6).harmonicsDepth = 0.5;
  const auto measure = [&](float level) {
    Clock::duration shortest = Clock::duration::max();
    for (int32_t i = 0; i < 100; ++i) {
      // This puts the processor into silence or sound before the clock starts, so just the updates
      // are timed.
      Process(std::vector<float>(64, level));
      const Clock::time_point start = Clock::now();
      for (int32_t k = 1; k <= 20; ++k) {
        processor.bands[0].x = 2 + 0.01 * k;
        processor.UpdateFilters();
      }
      // The shortest of a hundred runs is the one least disturbed by whatever else the machine
      // does.
      shortest = std::min(shortest, Clock::now() - start);
    }
    return shortest;
  };
  const Clock::duration inSilence = measure(0);
  EXPECT_LT(inSilence, 2 * measure(0.1f));
}

TEST_F(Equalizer, ForgetsTheLevelWhileTheDynamicsAreOff) {
  auto& band = Band(MBandType::Peak, 6);
  // With so long a release the level would outlast the silent blocks below, so the gain can be
  // back at 6 dB only if it was dropped.
  band.dynamics.release = 10;
  band.dynamics.depth = 12;
  Process(Sine(1000, 0.5, 4800));
  for (const bool isOn : {false, true}) {
    band.dynamics.enabled = isOn;
    Process(std::vector<float>(4800));
  }
  EqShapeGraphModel shape;
  processor.TakeShape(shape, 0);
  EXPECT_NEAR(shape.GetResponseDb(1000), 6, 0.01);
}

TEST_F(Equalizer, AllocatesNothingWhileSoundRuns) {
  if (!kCountsAllocations) GTEST_SKIP();
  for (auto& band : processor.bands) {
    band.enabled = band.dynamics.gainShapeEnabled = true;
    band.dynamics.depth = 6;
    band.harmonicsDepth = 0.5;
  }
  processor.UpdateFilters();
  // The first setup allocates, which shows that the counter works before a zero is expected of it.
  EXPECT_GT(g_Allocations, 0);
  std::vector<float> left = Sine(100, 0.1, 3000), right = left;
  float* const channels[] = {left.data(), right.data()};
  // Counting starts after the buffers exist. The loop calls the processor directly because the
  // fixture's Process allocates vectors of its own.
  g_Allocations = 0;
  for (int32_t i = 0; i < 100; ++i) {
    processor.bands[i % 7].type = static_cast<MBandType>(i % 14);
    processor.bands[i % 5].enabled = i % 3;
    processor.bands[i % 6].dynamics.linkChannels = i % 2;
    processor.listening = i % 10 == 0;
    processor.UpdateFilters();
    // The lengths run from 0 to 2970 and so include an empty block, and they stay within the 3000
    // samples of the buffers.
    processor.ProcessBlock(channels, channels, channels, 30 * i);
  }
  EXPECT_EQ(g_Allocations, 0);
}

TEST_F(Equalizer, PlaysAPartOfTheSound) {
  Band(MBandType::Peak, 6, 3);
  Band(MBandType::Peak, 6, 4).x = 2;
  EqShapeGraphModel shape;
  const auto responses = [&] {
    processor.UpdateFilters();
    processor.TakeShape(shape, 0);
    return std::pair(shape.GetResponseDb(100), shape.GetResponseDb(1000));
  };
  // A band alone, as loud as it is: what it adds to the sound.
  processor.solo = true;
  EXPECT_NEAR(responses().second, 6, 0.2);
  // Holding a band takes the other one out of the solo, so the 6 dB at 100 Hz are gone too.
  processor.heldBand = 3;
  EXPECT_NEAR(responses().second, 6, 1e-6);
  EXPECT_LT(responses().first, -10);

  processor.listening = true;
  // This frequency is in hertz, unlike the positions of the bands. Listening takes precedence over
  // the solo, which is still on.
  processor.listenFrequency = 100;
  EXPECT_NEAR(responses().first, 0, 1e-6);
  EXPECT_LT(responses().second, -40);
  processor.listening = processor.solo = false;

  // What a band measures: its side-chain, within its limits.
  auto& band = processor.bands[3];
  band.dynamics.sideChain = band.dynamics.bandPassEnabled = true;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  processor.monitoredBand = 3;
  // The constant side-chain comes out instead of the tone, until a high-pass at 100 Hz takes the
  // constant away.
  sideChain = 0.5;
  EXPECT_NEAR(Peak(Process(Sine(1000, 0.1, 4800))), 0.5, 1e-6);
  band.dynamics.highPass = 2;
  EXPECT_NEAR(Peak(Process(Sine(1000, 0.1, 48000))), 0, 1e-6);
}

// What it measures is set by ear before it does anything.
TEST_F(Equalizer, LetsAnIdleBandBeMonitored) {
  for (const bool isOn : {false, true}) {
    // With neither a gain nor a depth the band changes nothing, yet its detector filter has to be
    // there, whether it is enabled or not.
    Band(MBandType::Peak, 0, 2).enabled = isOn;
    processor.monitoredBand = 2;
    const std::vector<float> impulse = Impulse();
    EXPECT_NEAR(MeasureDb(impulse, 1000), 0, 0.1);
    EXPECT_LT(MeasureDb(impulse, 50), -10);
    processor.monitoredBand = -1;
    EXPECT_NEAR(MeasureDb(Impulse(), 50), 0, 1e-6);
  }
}

TEST_F(Equalizer, HasCutsBetweenTheEndsOfTheRange) {
  // Just inside the ends of the range the cuts still count as open, and the curve is exactly zero
  // even beyond them.
  highPass = std::log10(20.9);
  lowPass = std::log10(19999.5);
  EqShapeGraphModel shape;
  processor.UpdateFilters();
  processor.TakeShape(shape, 0);
  EXPECT_EQ(shape.GetResponseDb(10), 0);
  EXPECT_EQ(shape.GetResponseDb(22000), 0);
  highPass = 2;
  lowPass = 3;
  processor.lowPassType = MLowPassType::LP24;
  const std::vector<float> impulse = Impulse();
  EXPECT_NEAR(MeasureDb(impulse, 100), -3.01, 0.01);
  // An octave past the corner a second-order cut has lost about 12.3 dB and a fourth-order one
  // about 24.
  EXPECT_NEAR(MeasureDb(impulse, 50), -12.3, 0.1);
  EXPECT_NEAR(MeasureDb(impulse, 2000), -24.2, 0.1);
}

TEST_F(Equalizer, LeavesOutWhatTheSampleRateCannotHold) {
  for (int32_t type = 0; type <= static_cast<int32_t>(MBandType::AllPass); ++type) {
    auto& band = Band(static_cast<MBandType>(type), 12);
    band.x = std::log10(18000);
    band.dynamics.depth = 12;
    band.harmonicsDepth = 1;
    // At this rate the sound ends at 16 kHz, below the band at 18 kHz. The harmonics lie out of
    // reach as well, and a tone at 1 kHz must not come out twice as loud.
    processor.Prepare(32000, 1);
    EXPECT_LT(Peak(Process(Sine(1000, 0.1, 48000))), 0.2);
  }
}

// Keeps the latest peaks of each channel and adds up the samples of both, so the count for two
// channels is twice the length of the sound.
struct RecordingMeter : MMeterInput {
  void AddPeak(int32_t channel, double value, int32_t samples) override { peaks[channel] = value, count += samples; }
  void AddSecondPeak(int32_t channel, double value, int32_t) override { seconds[channel] = value; }
  double peaks[2] = {}, seconds[2] = {};
  int32_t count = 0;
};

TEST_F(Equalizer, TellsMetersOfOneBand) {
  RecordingMeter level, gain;
  processor.levelMeter = &level;
  processor.gainMeter = &gain;
  processor.meteredBand = 2;
  for (const int32_t i : {1, 2}) {
    auto& band = Band(MBandType::Peak, 3, i);
    // Another active band pushes the opposite way, so a mix-up would show in the sign: the metered
    // one adds -12 * 0.3536 = -4.24 dB. Its own 3 dB are not part of that.
    band.dynamics.depth = i == 1 ? 12 : -12;
    band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
    band.dynamics.shape = MDynamicBandEqShape::Linear;
    band.dynamics.sideChain = true;
  }
  sideChain = 0.25;
  Process(Sine(1000, 0.1, 24000));
  for (const int32_t channel : {0, 1}) {
    EXPECT_NEAR(level.peaks[channel], 0.25 * std::sqrt(2), 1e-4);
    EXPECT_NEAR(gain.peaks[channel], -3 * std::sqrt(2), 1e-3);
    EXPECT_NEAR(gain.seconds[channel], -3 * std::sqrt(2), 1e-3);
  }
  EXPECT_EQ(level.count, 2 * 24000);
  // While it goes over to another frequency, too.
  processor.bands[2].x = 2;
  level.count = 0;
  Process(Sine(1000, 0.1, 2000));
  // During the change the old and the new filter may both run, but the samples are to be reported
  // once.
  EXPECT_EQ(level.count, 2 * 2000);
  processor.bands[2].enabled = false;
  level.count = 0;
  Process(Sine(1000, 0.1, 1000));
  EXPECT_EQ(level.count, 0);
}

TEST_F(Equalizer, MakesNoRumbleOfTrebleWhileAShelfMoves) {
  constexpr int32_t kBlock = 256, kBlocks = 47;
  for (const MBandType type : {MBandType::BandShelfHO, MBandType::HighShelf}) {
    SCOPED_TRACE(Utf8(EnumToString(type)));
    processor.SetChannelCount(2);
    auto& band = Band(type, 0);
    band.x = 2;
    const std::vector<float> sine = Sine(5030, 0.1, 3 * kBlocks * kBlock);
    std::vector<float> sound;
    for (int32_t i = 0; i < 3 * kBlocks; ++i) {
      // The gain rests at 0 dB for 47 blocks, slides to -12 dB over the next 47 and stays there.
      // At block 70 it is -12 * 23 / 47, about -5.9 dB.
      band.y = -12.0 * std::clamp(i - kBlocks, 0, kBlocks) / kBlocks;
      const std::vector<float> block = Process({sine.begin() + i * kBlock, sine.begin() + (i + 1) * kBlock});
      sound.insert(sound.end(), block.begin(), block.end());
    }
    MFilterCascade lowPass;
    // The tone lies two octaves above this corner, so what gets through in strength was made by
    // the moving filter.
    lowPass.SetupLowPass(1250, kRate, 4);
    std::vector<float> low(sound.size());
    lowPass.Process(MIirStageList().Data(), sound.data(), low.data(), static_cast<int32_t>(low.size()));
    // The first third is skipped, since the sudden start of the tone has low parts of its own.
    for (size_t i = kBlocks * kBlock; i < sound.size(); ++i) {
      ASSERT_LT(std::fabs(sound[i]), 0.105) << i;
      ASSERT_LT(std::fabs(low[i]), 0.001) << i;
    }
  }
}

}  // namespace
