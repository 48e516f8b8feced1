/*
 * Feeds known samples through a delay in blocks of uneven size and compares the output with the
 * input moved by the length. It also covers a change of length on the way and the time of a
 * one-pole smoother.
 */
#include <gtest/gtest.h>

#include <numeric>
#include <vector>

#include "dsp/filters/Delay.h"
#include "dsp/filters/MOnePoleSmoother.h"

namespace {

TEST(Delay, GivesTheInputSoManySamplesLater) {
  for (const int length : {1, 7, 15, 16, 200, 1000}) {
    SCOPED_TRACE(length);
    MAudioFilters::Delay delay;
    delay.SetLength(length);
    std::vector<float> input(3000), output(3000);
    // Counting from 1 keeps input apart from the zeros that a new delay gives first.
    std::iota(input.begin(), input.end(), 1.0f);
    int i = 0;
    // The blocks add up to 3000. Odd ones use separate buffers, even ones work in place.
    for (const int n : {1, 300, 15, 64, 1500, 2, 200, 918}) {
      if (n % 2) {
        delay.Process(&input[i], &output[i], n);
      } else {
        std::copy_n(&input[i], n, &output[i]);
        delay.Process(&output[i], n);
      }
      i += n;
    }
    for (int k = 0; k < 3000; ++k) ASSERT_EQ(output[k], k < length ? 0 : input[k - length]);
  }
}

TEST(Delay, StretchesWhatIsOnItsWay) {
  MAudioFilters::Delay delay;
  delay.SetLength(3);
  std::vector<float> samples = {9, 0, 10, 20, 0, 0, 0, 0, 0};
  delay.Process(samples.data(), 4);  // 0, 10 and 20 are on their way, in two pieces
  delay.SetLength(5);
  delay.Process(&samples[4], 5);
  // The three waiting samples are spread over five places, with 5 and 15 filled in between.
  EXPECT_EQ(std::vector<float>(samples.begin() + 4, samples.end()), (std::vector<float>{0, 5, 10, 15, 20}));
}

TEST(MOnePoleSmoother, FollowsWithinItsTime) {
  MOnePoleSmoother smoother(100);
  for (int i = 0; i < 100; ++i) smoother.Step(1);
  // After its time of 100 steps the smoother has covered 1 - 1/e of the way, about 63 %.
  EXPECT_NEAR(smoother.state, 1 - std::exp(-1), 1e-12);
  smoother.SetTime(0);
  EXPECT_EQ(smoother.Step(5), 5);
}

}  // namespace
