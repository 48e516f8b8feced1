/*
 * Runs ProcessBlock of a TestPlugin with small effects whose result can be worked out by hand. The
 * first part covers the way of the sound: channel modes, latency, bypass, missing channels, gain
 * compensation, locks and exceptions. The Interpolation fixture then records each part into which
 * a block is divided, with the value the effect hears there. Settings such as the channel mode and
 * the compensation are followed by InitProcessing before the next block, and much of the state,
 * such as gains and parameter positions, carries over from block to block.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <latch>
#include <numeric>
#include <thread>

#include "plugin/TestPlugin.h"
#include "plugin/automation/MPluginParameterAdapter.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;

constexpr int32_t kCount = 16;

// Two groups of stereo channels: main and side-chain.
struct Block : TestBuffers {
  // The values go to main left, main right, side-chain left and side-chain right in turn, as many
  // as are given. In the pointers, the side-chain begins at index 8.
  explicit Block(std::vector<float> values, int32_t count = kCount) : TestBuffers(count) {
    for (size_t i = 0; i < values.size(); ++i) {
      auto& buffer = (*this)(static_cast<int32_t>(i) / 2, static_cast<int32_t>(i) % 2);
      std::fill(buffer.begin(), buffer.end(), values[i]);
    }
  }
};

// Multiplies its channels by 2, 3 and so on. It clears all outputs before it reads an input.
void Amplify(TestPlugin& plugin) {
  plugin.effect = [&plugin](float** inputs, float** outputs, int32_t count) {
    const int32_t channels = plugin.GetProcessedOutputChannels();
    // When the host uses the same buffers for input and output, this would wipe the input, unless
    // the plug-in gives the effect inputs of their own.
    for (int32_t c = 0; c < channels; ++c) std::fill_n(outputs[c], count, 0.0f);
    for (int32_t c = 0; c < channels; ++c) {
      for (int32_t i = 0; i < count; ++i) outputs[c][i] += static_cast<float>(c + 2) * inputs[c][i];
    }
  };
}

TEST(ProcessBlock, ProcessesTheChannelsOfTheMode) {
  const struct {
    const char* name;
    MChannelMode mode;
    // For an input of 0.5 and 0.25. Mid is 0.375 and side 0.125: doubling mid gives 0.75 + 0.125 =
    // 0.875 on the left and 0.75 - 0.125 = 0.625 on the right. A mode with a single channel uses
    // factor 2 even for the right one.
    float left, right;
  } cases[] = {
      {"left + right", MChannelMode::LeftRight, 1, 0.75},
      {"left", MChannelMode::Left, 1, 0.25},
      {"right", MChannelMode::Right, 0.5, 0.5},
      {"mid", MChannelMode::Mid, 0.875, 0.625},
      {"side", MChannelMode::Side, 0.625, 0.125},
      {"mid + side", MChannelMode::MidSide, 1.125, 0.375},
      {"right negated", MChannelMode::LeftRightNegative, 1, -0.75},
      {"surround", MChannelMode::Surround, 1, 0.75},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    TestPlugin plugin;
    Amplify(plugin);
    plugin.channelMode = c.mode;
    plugin.InitProcessing();
    Block in({0.5, 0.25}), out({9, 9});
    plugin.ProcessBlock(in.pointers, out.pointers, kCount, true);
    EXPECT_THAT(out(0, 0), Each(c.left));
    EXPECT_THAT(out(0, 1), Each(c.right));
    EXPECT_THAT(in(0, 0), Each(0.5f));  // the host's own
    EXPECT_THAT(in(0, 1), Each(0.25f));
    // With false as the last argument, the result is added to what the output holds, so the second
    // pass doubles it.
    plugin.ProcessBlock(in.pointers, out.pointers, kCount, false);
    EXPECT_THAT(out(0, 0), Each(2 * c.left));
    plugin.ProcessBlock(in.pointers, in.pointers, kCount, true);
    EXPECT_THAT(in(0, 0), Each(c.left));
    EXPECT_THAT(in(0, 1), Each(c.right));

    plugin.outputDifference = true;
    // Now the input is taken away from the output: where 0.5 became 1, 0.5 is left.
    Block difference({0.5, 0.25});
    plugin.ProcessBlock(difference.pointers, difference.pointers, kCount, true);
    EXPECT_THAT(difference(0, 0), Each(FloatNear(c.left - 0.5f, 1e-6f)));
  }
}

TEST(ProcessBlock, DelaysWhatPassesTheEffect) {
  constexpr int32_t kLatency = 5;
  TestPlugin plugin;
  plugin.latency = kLatency;
  plugin.channelMode = MChannelMode::Left;
  plugin.InitProcessing();
  EXPECT_EQ(plugin.GetLatency(), kLatency);

  // The right channel never goes through the effect, and in bypass the left one doesn't either, as soon as it is there.
  constexpr int32_t kPassage = 256 / kCount;
  // The change to bypass takes 256 samples, here 16 blocks. It begins with block 2, so block 18 is
  // the first one checked as fully bypassed.
  for (int32_t block = 0; block < kPassage + 3; ++block) {
    plugin.isBypassed = block >= 2;
    Block in({1, 1}), out({9, 9});
    // A ramp that goes on from block to block makes each sample tell its own position: 1, 2, 3 and
    // so on.
    std::iota(in(0, 0).begin(), in(0, 0).end(), block * kCount + 1.0f);
    in(0, 1) = in(0, 0);
    plugin.ProcessBlock(in.pointers, out.pointers, kCount, true);
    for (int32_t i = 0; i < kCount; ++i) {
      // With a latency of 5, sample 5 of the first block has the value 1, and the samples before
      // it are silent.
      const float expected = std::max(0, block * kCount + 1 + i - kLatency);
      ASSERT_FLOAT_EQ(out(0, 1)[i], expected) << block;
      if (block < 2) {
        // This plug-in has no effect that writes, so the output keeps the 9 it started with.
        ASSERT_EQ(out(0, 0)[i], 9) << block;
      } else if (block >= kPassage + 2) {
        ASSERT_FLOAT_EQ(out(0, 0)[i], expected) << block;
      }
    }
  }
}

// A render, in its long blocks, does the same.
TEST(ProcessBlock, RestsInBypassAsSoonAsTheSoundHasGoneOver) {
  for (const int32_t length : {100, 1000}) {
    TestPlugin plugin;
    int32_t played = 0;
    plugin.effect = [&](float**, float**, int32_t count) { played += count; };
    for (int32_t done = 0; done < 3000; done += length) {
      plugin.isBypassed = done / 1000 == 1;
      Block block({0.5, 0.5}, length);
      plugin.ProcessBlock(block.pointers, block.pointers, length, true);
    }
    // The first 1000 samples, 256 more while the sound goes over to bypass, and the last 1000.
    // With blocks of 100, the third bypassed block has to be cut after 56 samples to reach this
    // exact number.
    EXPECT_EQ(played, 2256) << length;
  }
}

TEST(ProcessBlock, PassesDisabledSurroundChannelsThrough) {
  TestPlugin plugin(8);
  Amplify(plugin);
  plugin.channelMode = MChannelMode::Surround;
  // Five channels take part: 0, 2, 4, 6 and 7. The effect sees them without gaps and multiplies
  // them by 2 to 6, while the other three keep their 1.
  plugin.surroundChannels = {true, false, true, false, true, false, true, true};
  plugin.InitProcessing();
  EXPECT_EQ(plugin.GetProcessedOutputChannels(), 5);
  TestBuffers in(kCount), out(kCount);
  for (int32_t c = 0; c < 8; ++c) {
    std::fill(in(0, c).begin(), in(0, c).end(), 1.0f);
    // Only creates the output buffer, so that its pointer is there for the plug-in.
    out(0, c);
  }
  plugin.ProcessBlock(in.pointers, out.pointers, kCount, true);
  std::vector<float> first;
  for (int32_t c = 0; c < 8; ++c) first.push_back(out(0, c)[0]);
  EXPECT_THAT(first, ElementsAre(2, 1, 3, 1, 4, 1, 5, 6));

  // The modes of a pair leave the other six alone.
  plugin.channelMode = MChannelMode::Mid;
  plugin.InitProcessing();
  plugin.ProcessBlock(in.pointers, out.pointers, kCount, true);
  // Both sides are 1, so mid is 1 and side 0, and a doubled mid gives 2 on each side.
  for (int32_t c = 0; c < 8; ++c) EXPECT_EQ(out(0, c)[0], c < 2 ? 2 : 1);

  plugin.channelMode = MChannelMode::Surround;
  // With no channel enabled, the whole input passes through.
  plugin.surroundChannels = {};
  plugin.InitProcessing();
  plugin.ProcessBlock(in.pointers, out.pointers, kCount, true);
  for (int32_t c = 0; c < 8; ++c) EXPECT_EQ(out(0, c)[0], 1);
}

TEST(ProcessBlock, CompletesTheHostsChannels) {
  TestPlugin plugin(2, 2);
  std::vector<float> heard;
  plugin.effect = [&](float** inputs, float** outputs, int32_t count) {
    heard = {inputs[0][0], inputs[1][0], inputs[8][0], inputs[9][0]};
    std::copy_n(inputs[0], count, outputs[0]);
    std::copy_n(inputs[1], count, outputs[1]);
  };
  // A missing input counts as silence, but not necessarily as an exact 0, so a tiny value is
  // accepted.
  const auto near = [](float value) { return FloatNear(value, 1e-14f); };

  Block in({0.5, 0.25, 0.1, 0.2}), out({9, 9});
  plugin.ProcessBlock(in.pointers, out.pointers, kCount, true);
  EXPECT_THAT(heard, ElementsAre(0.5, 0.25, 0.1f, 0.2f));

  // A mono host is heard on both sides, whatever stands in the place of its second channel.
  plugin.SetChannelConfiguration(1, 2);
  plugin.ProcessBlock(in.pointers, out.pointers, kCount, true);
  EXPECT_THAT(heard, ElementsAre(0.5, 0.5, 0.1f, 0.1f));
  EXPECT_THAT(out(0, 1), Each(0.5));
  plugin.SetChannelConfiguration(2, 2);

  // A missing right channel is filled from the left one, while a side-chain that is missing
  // altogether becomes silent.
  in.pointers[1] = in.pointers[8] = in.pointers[9] = nullptr;
  plugin.ProcessBlock(in.pointers, out.pointers, kCount, true);
  EXPECT_THAT(heard, ElementsAre(0.5, 0.5, near(0), near(0)));
  plugin.ProcessBlock(nullptr, out.pointers, kCount, true);
  EXPECT_THAT(heard, Each(near(0)));

  // The right channel doesn't end up in the left one's buffer.
  Block left({0.5, 0.25}), wanted({9});
  plugin.ProcessBlock(left.pointers, wanted.pointers, kCount, true);
  EXPECT_THAT(wanted(0, 0), Each(0.5));
}

TEST(ProcessBlock, MakesTheOutputAsLoudAsTheInput) {
  TestPlugin plugin;
  Amplify(plugin);
  plugin.automaticGainCompensation = true;
  plugin.InitProcessing();
  constexpr int32_t kBlock = 441;
  Block in({0, 0}, kBlock), out({0, 0}, kBlock);
  for (int32_t i = 0; i < kBlock; ++i) in(0, 0)[i] = in(0, 1)[i] = std::sin(0.1f * static_cast<float>(i));
  for (int32_t i = 0; i < 100; ++i) plugin.ProcessBlock(in.pointers, out.pointers, kBlock, true);
  // Both inputs have the same power p, so 2p goes in and (4 + 9)p comes out. The gain is the root
  // of 2/13, about 0.39, and applies to both channels, so the left one ends at 0.78 of its input.
  const float gain = std::sqrt(2.0f / (4 + 9));
  for (int32_t i = 0; i < kBlock; ++i) ASSERT_NEAR(out(0, 0)[i], 2 * gain * in(0, 0)[i], 0.01);

  // Other settings soon have a gain of their own.
  plugin.effect = [](float** inputs, float** outputs, int32_t count) {
    for (int32_t c = 0; c < 2; ++c) {
      for (int32_t i = 0; i < count; ++i) outputs[c][i] = 20 * inputs[c][i];
    }
  };
  plugin.InitProcessing();
  // Seven blocks are 3087 samples, far fewer than the 100 blocks given to the first gain. In them
  // it has to go from 0.39 to 1/20.
  for (int32_t i = 0; i < 7; ++i) plugin.ProcessBlock(in.pointers, out.pointers, kBlock, true);
  for (int32_t i = 0; i < kBlock; ++i) ASSERT_NEAR(out(0, 0)[i], in(0, 0)[i], 0.01);
}

// Settings without a compensation follow. The former ones may be heard a little longer, but not after a bypass.
TEST(ProcessBlock, KeepsTheGainWhileItsSettingsAreHeard) {
  constexpr int32_t kBlock = 441;
  Block in({0, 0}, kBlock), out({0, 0}, kBlock);
  for (int32_t i = 0; i < kBlock; ++i) in(0, 0)[i] = in(0, 1)[i] = std::sin(0.1f * static_cast<float>(i));
  for (const bool isBypassed : {false, true}) {
    TestPlugin plugin;
    Amplify(plugin);
    // Plays some blocks and returns the gain of the left channel, read from a single sample of the
    // last one. Sample 100 is the sine of 10, well away from 0.
    const auto play = [&](int32_t blocks) {
      for (int32_t i = 0; i < blocks; ++i) plugin.ProcessBlock(in.pointers, out.pointers, kBlock, true);
      return out(0, 0)[100] / in(0, 0)[100];
    };
    plugin.automaticGainCompensation = true;
    plugin.InitProcessing();
    const float compensated = play(100);
    EXPECT_LT(compensated, 1);
    plugin.automaticGainCompensation = false;
    plugin.InitProcessing();
    // The compensation is already off, but for these two blocks the old gain still holds.
    EXPECT_NEAR(play(2), compensated, 0.01);
    plugin.isBypassed = isBypassed;
    play(2);
    plugin.isBypassed = false;
    play(1);
    // By now both runs have to be at the plain factor 2 of the left channel, whether or not they
    // went through a bypass.
    EXPECT_NEAR(play(1), 2, 1e-5);
  }
}

// Better too quiet for a moment than too loud: the next settings may be heard at once.
TEST(ProcessBlock, EndsAGainThatLiftsBeforeTheNextSettings) {
  constexpr int32_t kBlock = 441;
  Block in({0, 0}, kBlock), out({0, 0}, kBlock);
  for (int32_t i = 0; i < kBlock; ++i) in(0, 0)[i] = in(0, 1)[i] = std::sin(0.1f * static_cast<float>(i));
  TestPlugin plugin;
  float factor = 0.25;
  plugin.effect = [&](float** inputs, float** outputs, int32_t count) {
    for (int32_t c = 0; c < 2; ++c) {
      for (int32_t i = 0; i < count; ++i) outputs[c][i] = factor * inputs[c][i];
    }
  };
  plugin.automaticGainCompensation = true;
  plugin.InitProcessing();
  for (int32_t i = 0; i < 300; ++i) plugin.ProcessBlock(in.pointers, out.pointers, kBlock, true);
  EXPECT_NEAR(out(0, 0)[300], in(0, 0)[300], 0.01);
  plugin.automaticGainCompensation = false;
  // The effect reads the factor by reference, so the new settings sound at once. The old gain was
  // about 4 for a factor of 0.25, and keeping it for even one block would make the output four
  // times too loud.
  factor = 1;
  plugin.InitProcessing();
  plugin.ProcessBlock(in.pointers, out.pointers, kBlock, true);
  EXPECT_NEAR(out(0, 0)[300], in(0, 0)[300], 0.01);
}

// Catches the gain that ComputeOutputGainByAGC arrives at, so that the tests can read it.
struct CorrectedPlugin : TestPlugin {
  bool ApplyGainCorrection(double factor) override {
    correction = factor;
    return true;
  }
  double correction = 0;
};

TEST(ProcessBlock, FindsTheGainThatMakesTheOutputAsLoud) {
  // On the heap, because the last check destroys the plug-in in the middle of a search.
  auto plugin = std::make_unique<CorrectedPlugin>();
  Amplify(*plugin);
  constexpr int32_t kBlock = 4410;
  Block in({0, 0}, kBlock), out({0, 0}, kBlock);
  for (int32_t i = 0; i < kBlock; ++i) in(0, 0)[i] = in(0, 1)[i] = std::sin(0.1f * static_cast<float>(i));
  int32_t waits = 0;
  // The search calls this while it waits. It stands in for the host's playback by processing one
  // block, and returning false, at the 50th call, stops the search.
  const auto play = [&] {
    plugin->ProcessBlock(in.pointers, out.pointers, kBlock, true);
    EXPECT_FALSE(plugin->automaticGainCompensation) << "the host may be saving";
    return ++waits < 50;
  };
  EXPECT_TRUE(plugin->ComputeOutputGainByAGC(play));
  // 40 blocks of 4410 samples are four seconds at 44100 samples a second.
  EXPECT_EQ(waits, 40);
  EXPECT_NEAR(plugin->correction, std::sqrt(2.0 / (4 + 9)), 0.01);
  EXPECT_FALSE(plugin->automaticGainCompensation);

  // The playback may begin late, and the output be too quiet.
  plugin->effect = [](float** inputs, float** outputs, int32_t count) {
    for (int32_t c = 0; c < 2; ++c) {
      for (int32_t i = 0; i < count; ++i) outputs[c][i] = 0.25f * inputs[c][i];
    }
  };
  waits = 0;
  // The first 30 waits play nothing, and play would stop the search at the 50th, so the result has
  // to come from fewer blocks than before. An output at a quarter of the input needs a gain of 4.
  EXPECT_TRUE(plugin->ComputeOutputGainByAGC([&] { return waits < 30 ? ++waits > 0 : play(); }));
  EXPECT_NEAR(plugin->correction, 4, 0.01);

  plugin->correction = 0;
  // The callback never asks to stop, so the search has to give up by itself, here without a block
  // and below with nothing but silence.
  EXPECT_FALSE(plugin->ComputeOutputGainByAGC([] { return true; }));  // no blocks
  Block silence({0, 0}, kBlock);
  EXPECT_FALSE(plugin->ComputeOutputGainByAGC([&] {
    plugin->ProcessBlock(silence.pointers, out.pointers, kBlock, true);
    return true;
  }));
  // The count of waits goes on from the earlier search, so play returns false before there is a
  // result.
  EXPECT_FALSE(plugin->ComputeOutputGainByAGC(play));  // stopped
  // None of the failed searches may have applied a gain.
  EXPECT_EQ(plugin->correction, 0);
  EXPECT_FALSE(plugin->automaticGainCompensation);
  // The plug-in is gone when the callback returns, and the search has to end without touching it
  // again.
  EXPECT_FALSE(plugin->ComputeOutputGainByAGC([&] { return plugin = nullptr, true; }));
}

// Of a drum loop that the effect limits, each moment would have a gain of its own.
TEST(ProcessBlock, FindsTheSameGainEachTime) {
  for (const bool isCompensated : {false, true}) {
    CorrectedPlugin plugin;
    plugin.effect = [](float** inputs, float** outputs, int32_t count) {
      for (int32_t c = 0; c < 2; ++c) {
        for (int32_t i = 0; i < count; ++i) outputs[c][i] = 2 * std::clamp(inputs[c][i], -0.1f, 0.1f);
      }
    };
    plugin.automaticGainCompensation = isCompensated;
    plugin.InitProcessing();
    constexpr int32_t kBlock = 4410;
    int32_t played = 0;
    const auto play = [&] {
      // One block in five is loud. A quiet one stays below the limit and is doubled, which alone
      // would give a gain of 0.5, while a loud one is cut to 0.1 and needs far more. The loud
      // blocks have most of the power, so the common gain is above 2.
      const float level = played++ % 5 ? 0.05f : 1.0f;
      Block in({0, 0}, kBlock), out({0, 0}, kBlock);
      for (int32_t i = 0; i < kBlock; ++i) in(0, 0)[i] = in(0, 1)[i] = level * std::sin(0.1f * static_cast<float>(i));
      plugin.ProcessBlock(in.pointers, out.pointers, kBlock, true);
      return true;
    };
    std::vector<double> gains;
    // The extra block between two searches moves the start of the next one within the pattern of
    // five, and the gains still have to agree within 5 percent.
    for (int32_t press = 0; press < 5; ++press, play()) {
      EXPECT_TRUE(plugin.ComputeOutputGainByAGC(play));
      gains.push_back(plugin.correction);
    }
    const auto [lowest, highest] = std::ranges::minmax(gains);
    EXPECT_GT(lowest, 2);
    EXPECT_LT(highest, 1.05 * lowest);
    // A search has to leave the setting as it found it, on or off.
    EXPECT_EQ(plugin.automaticGainCompensation, isCompensated);
  }
}

TEST(ProcessBlock, IsSilentWhenItCannotProcess) {
  TestPlugin plugin;
  TestAdapter* adapter = plugin.Add({0}, true);
  plugin.effect = [](float** inputs, float** outputs, int32_t count) { std::copy_n(inputs[0], count, outputs[0]); };
  Block in({0.5, 0.5}, 300), out({9, 9}, 300);
  std::latch isHeld(1), isProcessed(1);
  // The lock has to be held by another thread to be in the way. The latches make sure that it is
  // held before the block starts and until the block is done. Were ProcessBlock to wait for the
  // lock, neither thread would go on.
  std::thread other([&] {
    const MLockGuard guard(&plugin.stateLock);
    isHeld.count_down();
    isProcessed.wait();
  });
  isHeld.wait();
  plugin.ProcessBlock(in.pointers, out.pointers, 300, true);
  isProcessed.count_down();
  other.join();
  EXPECT_THAT(out(0, 0), Each(0));
  EXPECT_THAT(out(0, 1), Each(0));

  TestPlugin throwing;
  adapter = throwing.Add({0}, true);
  // A block before the change, so that the parameter has a place to move from when the effect
  // throws.
  throwing.ProcessBlock(in.pointers, out.pointers, 300, true);
  throwing.effect = [](float**, float**, int32_t) { throw MException("", "", 0); };
  adapter->SetParameter(0, 1, false);
  out(0, 0)[0] = 9;
  throwing.ProcessBlock(in.pointers, out.pointers, 300, true);
  EXPECT_THAT(out(0, 0), Each(0));
  EXPECT_EQ(adapter->values[0], 1);  // it isn't left on its way

  // A bypass goes around what is broken.
  throwing.isBypassed = true;
  // The first block goes over from the failing effect to the input, which takes 256 of its 300
  // samples. The second is the input alone.
  for (int32_t i = 0; i < 2; ++i) throwing.ProcessBlock(in.pointers, out.pointers, 300, true);
  EXPECT_THAT(out(0, 0), Each(0.5));
}

// The host won't tell of the end of what was held before.
TEST(ProcessBlock, StartsWithoutNotesAndPedals) {
  TestPlugin plugin;
  const auto play = [&](std::initializer_list<uint8_t> message) { plugin.ProcessMIDIEvent(0, message.begin()); };
  play({0xB0, 64, 127});
  play({0x90, 60, 100});
  // Has to forget the note and the pedal. Were the pedal still down, the release of note 61 below
  // would leave it held.
  plugin.StartProcessing();
  EXPECT_EQ(plugin.heldNotes[0][60], 0);
  play({0x90, 61, 100});
  play({0x80, 61, 0});
  EXPECT_EQ(plugin.heldNotes[0][61], 0);
}

// Everything that the user interface's thread changes while audio runs.
TEST(ProcessBlock, RunsBesideChanges) {
  TestPlugin plugin;
  plugin.Add({0}, true);
  Amplify(plugin);
  std::atomic<bool> isOver = false;
  std::thread audio([&] {
    Block block({0.5, 0.5}, 300);
    while (!isOver) {
      plugin.ProcessBlock(block.pointers, block.pointers, 300, true);
      std::this_thread::sleep_for(std::chrono::microseconds(50));  // a host leaves room, too
    }
  });
  for (int32_t i = 0; i < 80; ++i) {
    plugin.SetSampleRate(44100 + i);
    // Each setting repeats after a different number of rounds, so many combinations meet the
    // running audio.
    plugin.channelMode = static_cast<MChannelMode>(i % 8);
    plugin.latency = i % 3 * 50;
    plugin.SetUpsamplingFactor(1 + i % 2);
    plugin.SetChannelConfiguration(1 + i % 2, 2);
    plugin.isBypassed = i % 5 == 0;
    plugin.Add({0, 0}, true)->isTemporary = true;
    plugin.DestroyTemporaryAutomationAdapters();
    plugin.UpdateLatency();
  }
  isOver = true;
  audio.join();
  EXPECT_EQ(plugin.GetTotalParameterCount(), 1);
}

// What the effect hears of a parameter in each part of a block.
class Interpolation : public testing::Test {
 protected:
  Interpolation() {
    m_parameter.DefineContinuous("Parameter", "Parameter", "", 0, 1, 0);
    m_parameter.isInterpolated = true;
    m_plugin.AddAutomationAdapter(std::make_unique<MPluginParameterAdapter>(m_plugin, m_parameter, "", 0));
    m_plugin.RebuildParameterIndex();
    m_plugin.effect = [this](float**, float**, int32_t count) { Note(count); };
    // A first block settles the parameter at 0. Without it, the first change would have no earlier
    // value to move from.
    Run(300);
  }
  // Returns the length of each part of the block and the value heard in it, in order.
  std::vector<std::pair<int32_t, double>> Run(int32_t count) {
    m_parts.clear();
    Block block({0, 0}, count);
    m_plugin.ProcessBlock(block.pointers, block.pointers, count, true);
    return m_parts;
  }
  void Note(int32_t count) { m_parts.emplace_back(count, m_parameter.GetProcessedValue()); }
  static auto Part(int32_t count, double value) { return testing::Pair(count, testing::DoubleNear(value, 1e-12)); }

  // Stands before the plug-in and so outlives it, since the plug-in's adapter refers to this
  // parameter.
  MPluginParameter m_parameter;
  TestPlugin m_plugin;
  std::vector<std::pair<int32_t, double>> m_parts;
};

TEST_F(Interpolation, MovesAChangedParameterThroughALongBlock) {
  m_plugin.SetParameter(0, 1, false);
  // A part hears the value that the line has at its start. The last sample is at 256/257 of the
  // way, and only after the block is the parameter at 1.
  EXPECT_THAT(Run(257), ElementsAre(Part(256, 0), Part(1, 256 / 257.0)));
  EXPECT_EQ(m_parameter.GetProcessedValue(), 1);
  EXPECT_THAT(Run(257), ElementsAre(Part(257, 1)));
  // So small a change isn't worth dividing the block for.
  m_plugin.SetParameter(0, 1 - 1e-6, false);
  EXPECT_THAT(Run(257), ElementsAre(Part(257, 1 - 1e-6)));
}

// Renders give them.
TEST_F(Interpolation, ArrivesLongBeforeTheEndOfAVeryLongBlock) {
  m_plugin.SetParameter(0, 1, false);
  // The movement takes at most 1024 samples, here four parts in steps of 0.25. The rest of the
  // block hears the final value.
  EXPECT_THAT(Run(1536),
              ElementsAre(Part(256, 0), Part(256, 0.25), Part(256, 0.5), Part(256, 0.75), Part(256, 1), Part(256, 1)));
  EXPECT_THAT(Run(1536), ElementsAre(Part(1536, 1)));
}

TEST_F(Interpolation, LetsEverythingJumpWithWhatHadBetter) {
  struct Jumping : TestAdapter {
    using TestAdapter::TestAdapter;
    // Only a rise by more than 0.5 counts as a jump.
    bool IsJump(int32_t, double from, double to) override { return to > from + 0.5; }
  };
  auto adapter = std::make_unique<Jumping>(std::vector<double>{0}, true);
  // The reference stays valid after the move below, which hands over the ownership and leaves the
  // object in its place.
  Jumping& jumping = *adapter;
  m_plugin.AddAutomationAdapter(std::move(adapter));
  m_plugin.RebuildParameterIndex();
  Run(300);
  m_plugin.SetParameter(0, 1, false);
  m_plugin.SetParameter(1, 0.4, false);
  // A rise to 0.4 is no jump, so parameter 0 moves as usual.
  EXPECT_THAT(Run(512), ElementsAre(Part(256, 0), Part(256, 0.5)));
  m_plugin.SetParameter(0, 0, false);
  m_plugin.SetParameter(1, 1, false);
  // From 0.4 to 1 is a jump, and it takes parameter 0 along: the block stays whole and hears the
  // new values from its start.
  EXPECT_THAT(Run(512), ElementsAre(Part(512, 0)));
  EXPECT_EQ(jumping.values[0], 1);
  m_plugin.SetParameter(0, 1, false);
  EXPECT_THAT(Run(512), ElementsAre(Part(256, 0), Part(256, 0.5)));
}

TEST_F(Interpolation, GoesOnFromAShortBlock) {
  m_plugin.SetParameter(0, 1, false);
  // A block of 256 samples is a single part, too short for a movement, so it hears the new value
  // at once. The next block then has nothing left to make up for.
  EXPECT_THAT(Run(256), ElementsAre(Part(256, 1)));
  EXPECT_THAT(Run(512), ElementsAre(Part(512, 1)));
  m_plugin.SetParameter(0, 0.5, false);
  EXPECT_THAT(Run(512), ElementsAre(Part(256, 1), Part(256, 0.75)));
}

TEST_F(Interpolation, StartsAgainWhenItIsTold) {
  m_plugin.SetParameter(0, 1, false);
  // The next block takes the new value as its start instead of moving to it. A bypass has the same
  // effect, as the second half shows.
  m_plugin.restartInterpolation = true;
  EXPECT_THAT(Run(512), ElementsAre(Part(512, 1)));
  m_plugin.isBypassed = true;
  Run(512);
  m_plugin.SetParameter(0, 0, false);
  m_plugin.isBypassed = false;
  EXPECT_THAT(Run(512), ElementsAre(Part(512, 0)));
}

TEST_F(Interpolation, KeepsWhatIsSetDuringTheBlock) {
  std::thread user;
  m_plugin.effect = [&](float**, float**, int32_t) {
    // Started once, in the first part. It is joined only after the block, so the test doesn't
    // depend on whether SetParameter waits for the processing to end.
    if (!user.joinable()) user = std::thread([this] { m_plugin.SetParameter(0, 0.5, false); });
    m_plugin.SetParameter(0, 0.7, false);  // a modulator, for this part only
    Note(256);
  };
  m_plugin.SetParameter(0, 1, false);
  EXPECT_THAT(Run(512), ElementsAre(Part(256, 0.7), Part(256, 0.7)));
  user.join();
  // The value from the other thread survives. Neither the 0.7 of the effect nor the 1 that the
  // block was moving to may overwrite it.
  EXPECT_EQ(m_plugin.GetParameter(0), 0.5);
  m_plugin.effect = [this](float**, float**, int32_t count) { Note(count); };
  // The movement starts at 1, where the last block was to arrive, and not at the 0.7 that was
  // valid for its parts only.
  EXPECT_THAT(Run(512), ElementsAre(Part(256, 1), Part(256, 0.75)));
}

TEST_F(Interpolation, BringsAdaptersWithoutATargetOfTheirOwnToTheEnd) {
  TestAdapter* adapter = m_plugin.Add({0}, true);
  Run(300);
  m_plugin.effect = [&](float**, float**, int32_t count) { m_parts.emplace_back(count, adapter->values[0]); };
  // Index 1 is the plain adapter, after the parameter of the fixture. Its stored value itself is
  // moved through the block, and has to be at the target afterwards.
  m_plugin.SetParameter(1, 1, false);
  EXPECT_THAT(Run(512), ElementsAre(Part(256, 0), Part(256, 0.5)));
  EXPECT_EQ(adapter->values[0], 1);
}

TEST_F(Interpolation, KeepsToTheLargestPart) {
  m_plugin.maximumSubBlock = 100;
  // The limit divides a block even when no parameter moves.
  EXPECT_THAT(Run(250), ElementsAre(Part(100, 0), Part(100, 0), Part(50, 0)));
  m_plugin.SetParameter(0, 1, false);
  EXPECT_THAT(Run(400), ElementsAre(Part(100, 0), Part(100, 0.25), Part(100, 0.5), Part(100, 0.75)));
  // With neither length set, parts of 256 samples remain.
  m_plugin.maximumSubBlock = m_plugin.interpolationBlock = 0;
  EXPECT_THAT(Run(300), ElementsAre(Part(256, 1), Part(44, 1)));
}

TEST_F(Interpolation, TellsEachPartItsPlaceInTheSong) {
  std::vector<double> positions;
  m_plugin.effect = [&](float**, float**, int32_t) { positions.push_back(m_plugin.position); };
  m_plugin.maximumSubBlock = 22050;
  m_plugin.position = 4;
  Run(44101);
  // At 120 beats per minute and 44100 samples a second, 22050 samples are one beat. The block
  // holds two such parts and one more sample, which starts at 4 + 2 = 6.
  EXPECT_THAT(positions, ElementsAre(4, 5, 6));
}

}  // namespace
