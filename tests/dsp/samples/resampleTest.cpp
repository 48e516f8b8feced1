/*
 * Renders sounds into other buffers and converts their sample rate, then checks the samples. Fill
 * and GetChannel move plain vectors into and out of MSampleData. RenderFrom reads a source from a
 * fractional position, with gain, pan and an optional envelope, while Resample replaces the sound
 * by one at another rate.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/samples/resample.h"

namespace {

using testing::ElementsAre;

// The first channel sets the length for all of them, so there must be at least one, and none may
// be longer.
void Fill(MSampleData& sound, std::vector<std::vector<float>> channels) {
  sound.Allocate(static_cast<int32_t>(channels.size()), static_cast<int64_t>(channels[0].size()));
  for (size_t i = 0; i < channels.size(); ++i) std::copy(channels[i].begin(), channels[i].end(), sound.channels[i]);
}

std::vector<float> GetChannel(const MSampleData& sound, int32_t channel) {
  return {sound.channels[channel], sound.channels[channel] + sound.length};
}

TEST(RenderFrom, PutsSilenceAroundTheSource) {
  MSampleData source, destination;
  Fill(source, {{1, 2, 3, 4, 5, 6, 7, 8}});
  Fill(destination, {std::vector<float>(22, 9)});
  // Output j reads position j - 11.5: index 12 reads 0.5, between 1 and 2, which gives 1.5. The
  // result is the source position where reading ended, and the 9 at either end shows that nothing
  // outside the 20 samples is touched.
  EXPECT_EQ(RenderFrom(destination, {.offset = 1, .count = 20, .source = &source, .start = -10.5}), 6.5);
  EXPECT_THAT(GetChannel(destination, 0),
              ElementsAre(9, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1.5, 2.5, 3.5, 4.5, 5.5, 6.5, 0, 0, 0, 9));
}

TEST(RenderFrom, MatchesTheChannels) {
  const struct {
    int32_t from, to;
    float pan;
    std::vector<float> expected;  // of a source whose channels hold 1, 2 and 3
  } cases[] = {
      {1, 1, 0, {2}},       {2, 1, 0, {2}},    {1, 2, 0, {2, 2}},      {2, 2, 0, {2, 4}},    {2, 2, 1, {0, 6}},
      {1, 2, -0.5, {3, 1}}, {3, 2, 0, {2, 4}}, {3, 3, 0.5, {2, 4, 6}}, {2, 3, 0, {9, 9, 9}},
  };
  // With two channels, panning moves sound across rather than dropping it: fully right gives (1 +
  // 2) * 2 = 6. Three channels ignore the pan, and two into three writes nothing, so the 9 stays.
  for (const auto& [from, to, pan, expected] : cases) {
    SCOPED_TRACE(testing::Message() << from << " to " << to << ", pan " << pan);
    MSampleData source, destination;
    Fill(source, {{1, 1, 1, 1}, {2, 2, 2, 2}, {3, 3, 3, 3}});
    // The other channels still hold their values, which would show in the result if they were
    // read.
    source.channelCount = from;
    Fill(destination, std::vector<std::vector<float>>(to, {9}));
    RenderFrom(destination, {.count = 1, .source = &source, .start = 1, .gain = 2, .pan = pan});
    for (int32_t i = 0; i < to; ++i) EXPECT_EQ(destination.channels[i][0], expected[i]) << i;
  }
}

TEST(RenderFrom, FollowsAnEnvelope) {
  MEnvelope envelope;
  envelope.maxX = 1000;
  envelope.Reset(0, 1);
  MEnvelopeComputer gains(envelope);
  MSampleData source, destination;
  Fill(source, {std::vector<float>(1000, 1)});
  Fill(destination, {std::vector<float>(900)});
  // The envelope follows the position in the source, not in the destination: the last sample reads
  // 50 + 899 = 949 of 1000.
  RenderFrom(destination, {.count = 900, .source = &source, .start = 50, .envelope = &gains});
  EXPECT_NEAR(destination.channels[0][0], 0.05, 1e-6);
  EXPECT_NEAR(destination.channels[0][899], 0.949, 1e-6);
}

TEST(Resample, KeepsTheSound) {
  for (const bool highQuality : {false, true}) {
    SCOPED_TRACE(highQuality);
    MSampleData sound;
    sound.Prepare(2, 48000, 48000, true);
    const auto sine = [](double seconds) { return std::sin(2 * std::numbers::pi * 1000 * seconds); };
    for (int32_t i = 0; i < 48000; ++i) sound.channels[1][i] = static_cast<float>(sine(i / 48000.0));
    Resample(sound, 44100, highQuality);
    EXPECT_EQ(sound.sampleRate, 44100);
    EXPECT_EQ(sound.length, 44099);
    ASSERT_EQ(sound.channelCount, 2);
    // The ends are left out of the comparison. The silent first channel shows that nothing leaks
    // over from the second.
    for (int32_t i = 100; i < 44000; i += 100) {
      ASSERT_NEAR(sound.channels[1][i], sine(i / 44100.0), highQuality ? 5e-5 : 1e-3) << i;
      ASSERT_EQ(sound.channels[0][i], 0);
    }
  }
}

}  // namespace
