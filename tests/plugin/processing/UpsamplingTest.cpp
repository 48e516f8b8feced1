/*
 * Checks what the host hears and is told when the effect runs at a multiple of the host's sample
 * rate. A test sets the effect as a lambda, lets Start prepare the plugin, feeds it a known wave
 * in blocks and compares the output with that wave shifted by the reported latency. The plugin
 * carries sound over between blocks, so the first few thousand samples are left out of the checks.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "plugin/TestPlugin.h"

namespace {

class Upsampling : public testing::Test {
 protected:
  // The settings go in before InitProcessing. Tests call this repeatedly on one plugin, so other
  // changes, such as isBypassed, carry over to the next case.
  void Start(double rate, int32_t factor, bool highQuality) {
    m_plugin.highQualityUpsampling = highQuality;
    m_plugin.SetSampleRate(rate);
    m_plugin.SetUpsamplingFactor(factor);
    m_plugin.InitProcessing();
  }

  // A sine on the left, half of it on the right, in blocks of all lengths.
  static float Input(int32_t i) { return std::sin(0.1f * static_cast<float>(i)); }
  std::array<std::vector<float>, 2> Run(int32_t count) {
    std::array<std::vector<float>, 2> result;
    // Lengths run 1, 8, 57, 400, 801 and so on, up to 1000 at most. The last block may reach past
    // count, so the result can be longer than asked for.
    for (int32_t first = 0, n = 1; first < count; first += n, n = n * 7 % 1000 + 1) {
      TestBuffers block(n);
      for (int32_t i = 0; i < n; ++i) {
        block(0, 0)[i] = Input(first + i);
        block(0, 1)[i] = Input(first + i) / 2;
      }
      m_plugin.ProcessBlock(block.pointers, block.pointers, n, true);
      for (int32_t c = 0; c < 2; ++c) result[c].insert(result[c].end(), block(0, c).begin(), block(0, c).end());
    }
    return result;
  }

  TestPlugin m_plugin;
};

TEST_F(Upsampling, DelaysByWhatItReportsAndChangesNothingElse) {
  // Doubles the signal, and adds a tone above the host's band.
  m_plugin.effect = [tone = 0.5f](float** inputs, float** outputs, int32_t count) mutable {
    // Flipping the sign each sample puts the tone at half the processing rate, 44100 Hz for 88200.
    // It must be filtered out, or the output would miss the tolerance below.
    for (int32_t i = 0; i < count; ++i) outputs[0][i] = 2 * inputs[0][i] + (tone = -tone);
  };
  m_plugin.channelMode = MChannelMode::Left;
  const struct {
    double rate;
    // The first three cases delay by 1536 samples at the processing rate, such as 768 * 2 or 512 *
    // 3.
    int32_t factor, latency;
  } cases[] = {{44100, 2, 768}, {44100, 3, 512}, {48000, 4, 384}, {96000, 4, 1536}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.rate * c.factor);
    Start(c.rate, c.factor, true);
    ASSERT_EQ(m_plugin.GetLatency(), c.latency);
    EXPECT_EQ(m_plugin.processingRate, c.rate * c.factor);
    const auto output = Run(8000);
    for (int32_t i = 3000; i < 8000; ++i) {
      ASSERT_NEAR(output[0][i], 2 * Input(i - c.latency), 3e-4) << i;
      ASSERT_NEAR(output[1][i], Input(i - c.latency) / 2, 3e-4) << i;
    }
    m_plugin.isBypassed = true;
    const auto bypassed = Run(4000);
    // Run starts its sine again at 0, so the end of the previous run comes out first. 2000 lies
    // past the longest latency, 1536.
    for (int32_t i = 2000; i < 4000; ++i) ASSERT_NEAR(bypassed[0][i], Input(i - c.latency), 1e-6) << i;
    m_plugin.isBypassed = false;
  }
}

TEST_F(Upsampling, GoesOverToBypassAndBackWithoutAHoleOrAClick) {
  m_plugin.effect = [](float** inputs, float** outputs, int32_t count) {
    for (int32_t c = 0; c < 2; ++c)
      for (int32_t i = 0; i < count; ++i) outputs[c][i] = 2 * inputs[c][i];
  };
  for (const auto& [factor, highQuality] : {std::pair(1, true), std::pair(2, true), std::pair(2, false)}) {
    SCOPED_TRACE(testing::Message() << factor << ", " << highQuality);
    Start(48000, factor, highQuality);
    std::vector<float> sound;
    for (int32_t first = 0; first < 48000; first += 480) {
      m_plugin.isBypassed = first / 4800 % 2;
      TestBuffers block(480);
      for (int32_t i = 0; i < 480; ++i)
        block(0, 0)[i] = block(0, 1)[i] = std::cos(0.01f * static_cast<float>(first + i));
      m_plugin.ProcessBlock(block.pointers, block.pointers, 480, true);
      sound.insert(sound.end(), block(0, 0).begin(), block(0, 0).end());
    }
    // The second difference of the doubled cosine is at most 2 * 0.01 * 0.01 = 2e-4, so a jump at
    // a switch would exceed 1e-3.
    for (size_t i = 4000; i + 1 < sound.size(); ++i)
      ASSERT_LT(std::fabs(sound[i + 1] - 2 * sound[i] + sound[i - 1]), 1e-3) << i;
    // Each window spans a whole period of about 628 samples, so its peak is near 1 in bypass and
    // near 2 with the effect.
    for (size_t i = 4000; i + 628 < sound.size(); i += 314)
      EXPECT_GT(*std::max_element(&sound[i], &sound[i + 628]), 0.95) << i;
  }
}

TEST_F(Upsampling, HasNoLatencyInLowQuality) {
  m_plugin.effect = [](float** inputs, float** outputs, int32_t count) {
    for (int32_t c = 0; c < 2; ++c) std::copy_n(inputs[c], count, outputs[c]);
  };
  Start(44100, 2, false);
  EXPECT_EQ(m_plugin.GetLatency(), 0);
  const auto output = Run(8000);
  double power = 0;
  for (int32_t i = 4000; i < 8000; ++i) power += output[0][i] * output[0][i] / 4000;
  EXPECT_NEAR(power, 0.5, 0.01);
}

// In the host's time, and earlier by what the way to the effect takes.
TEST_F(Upsampling, KnowsItsPlaceInTheSong) {
  Start(48000, 4, true);
  m_plugin.isPlaying = true;
  m_plugin.position = 8;
  m_plugin.tempo = 90;
  int32_t done = 0;
  m_plugin.effect = [&](float**, float**, int32_t count) {
    MHostTimeRecord time;
    m_plugin.GetHostTime(&time);
    // At tempo 90 a beat lasts 32000 host samples. done / 4 is in host samples and 192 is half the
    // latency of 384, so the first call sees 7.994.
    EXPECT_NEAR(time.position, 8 + (done / 4.0 - 192) / 32000, 1e-9) << done;
    done += count;
  };
  m_plugin.AddEvent({.kind = MBlockEvent::Controller, .offset = 5000});
  TestBuffers block(8000);
  for (const int32_t channel : {0, 1}) block(0, channel);
  m_plugin.ProcessBlock(block.pointers, block.pointers, 8000, true);
  EXPECT_EQ(done, 32000);
}

TEST_F(Upsampling, TellsTheHostOfItsLatencyAndTail) {
  struct Host : MAudioPluginAdapter {
    void SendAutomation(int32_t, double) override {}
    void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
    void ReportLatency() override { ++reports; }
    int reports = 0;
  } host;
  m_plugin.hostAdapter = &host;
  EXPECT_EQ(m_plugin.GetHostTailLength(), -1);
  Start(44100, 2, true);
  m_plugin.UpdateLatency();
  m_plugin.UpdateLatency();
  EXPECT_EQ(host.reports, 1);
  EXPECT_EQ(m_plugin.GetHostTailLength(), -1);
  m_plugin.tail = 1000;
  // The effect counts its tail at the processing rate, so at factor 2 its 1000 samples are 500 for
  // the host.
  EXPECT_EQ(m_plugin.GetHostTailLength(), 500 + 16384);
}

}  // namespace
