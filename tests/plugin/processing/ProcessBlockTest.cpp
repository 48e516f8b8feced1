#include <gmock/gmock.h>

#include "plugin/TestPlugin.h"

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;

constexpr int32_t kCount = 16;

void Fill(std::vector<float>& buffer, float value) { std::fill(buffer.begin(), buffer.end(), value); }

// Doubles the channels that it is given, but clears them all first.
std::function<void(float**, float**, int32_t)> Double(int32_t channels) {
  return [channels](float** inputs, float** outputs, int32_t count) {
    for (int32_t c = 0; c < channels; ++c) std::fill_n(outputs[c], count, 0.0f);
    for (int32_t c = 0; c < channels; ++c) {
      for (int32_t i = 0; i < count; ++i) outputs[c][i] += 2 * inputs[c][i];
    }
  };
}

TEST(ProcessBlock, RunsTheEffectInPlaceToo) {
  TestPlugin plugin;
  plugin.effect = Double(2);
  TestBuffers in(kCount), out(kCount);
  Fill(in(0, 0), 0.5f);
  Fill(in(0, 1), 0.25f);
  Fill(out(0, 0), 9);
  Fill(out(0, 1), 9);
  plugin.ProcessBlock(in.pointers, out.pointers, kCount, true);
  EXPECT_THAT(out(0, 0), Each(1));
  EXPECT_THAT(out(0, 1), Each(0.5f));
  plugin.ProcessBlock(in.pointers, out.pointers, kCount, false);
  EXPECT_THAT(out(0, 0), Each(2));
  EXPECT_THAT(in(0, 0), Each(0.5f));
  plugin.ProcessBlock(in.pointers, in.pointers, kCount, true);
  EXPECT_THAT(in(0, 0), Each(1));
  EXPECT_THAT(in(0, 1), Each(0.5f));
}

}  // namespace
