/*
 * Runs cascades of second-order filters over noise and constant signals, and compares them with a
 * plain double-precision calculation. A cascade holds the coefficients, while the runners passed
 * to Process hold the state that carries a signal from one block to the next. MFilterChain joins
 * the filters of several cascades in one pass over one or two channels. Other tests change the
 * design between blocks and check that the signal goes on without a jump.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "dsp/filters/MFilterCascade.h"
#include "dsp/filters/MFilterChain.h"
#include "vector/simd.h"

using MAudioFilters::Filter;
using MAudioFilters::FilterType;

namespace {

constexpr double kRate = 48000;

// The same noise on each run, from a generator that relies on unsigned wrap-around. The upper 24
// bits fit a float exactly, and dividing by 2^23 and subtracting 1 puts them in the range from -1
// up to, but not including, 1.
std::vector<float> Noise(int32_t n) {
  std::vector<float> noise(n);
  uint32_t seed = 1;
  for (float& sample : noise) sample = static_cast<float>((seed = seed * 1664525 + 1013904223) >> 8) / 0x1p23f - 1;
  return noise;
}

// The difference equation, as it is written.
std::vector<float> Expected(const MFilterCascade& cascade, const std::vector<float>& input) {
  std::vector<double> x(input.begin(), input.end());
  for (int32_t i = 0; i < cascade.Count(); ++i) {
    const Filter& f = cascade[i];
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    for (double& sample : x) {
      const double y = f.b0 * sample + f.b1 * x1 + f.b2 * x2 + f.c1 * y1 + f.c2 * y2;
      // The input has to be saved before the output takes its place in x, where the next filter
      // will read it.
      x2 = std::exchange(x1, sample);
      y2 = std::exchange(y1, y);
      sample = y;
    }
  }
  return {x.begin(), x.end()};
}

void ExpectNear(const std::vector<float>& actual, const std::vector<float>& expected) {
  // A failed ASSERT leaves this helper but not the test that called it, so a second channel is
  // still compared.
  for (size_t i = 0; i < expected.size(); ++i) ASSERT_NEAR(actual[i], expected[i], 1e-6) << i;
}

TEST(MFilterCascade, CutsWithTheSlopeOfItsOrder) {
  for (const int32_t order : {0, 1, 3, 10}) {
    SCOPED_TRACE(order);
    MFilterCascade low, high;
    low.SetupLowPass(1000, kRate, order);
    high.SetupHighPass(1000, kRate, order);
    EXPECT_EQ(low.Count(), std::max(order, 1));
    EXPECT_NEAR(low.GetResponseDb(1000, kRate), -3.01, 0.2);
    EXPECT_NEAR(high.GetResponseDb(1000, kRate), -3.01, 0.3);
    // 100 and 200 Hz are one octave apart, so three filters differ by 36 dB. Order 0 stands for a
    // single filter with 6 dB per octave.
    EXPECT_NEAR(high.GetResponseDb(100, kRate) - high.GetResponseDb(200, kRate), order ? -12 * order : -6,
                0.3 + order * 0.1);
  }
  MFilterCascade third;
  third.SetupLowPass(1000, kRate, 3);
  // At the cutoff the gain is the product of the q values. With about 0.7071 for the middle
  // filter, 1.9319 * 0.7071 * 0.5176 is again 0.7071, or -3.01 dB.
  EXPECT_NEAR(third[0].q, 1.9318516526, 1e-12);
  EXPECT_NEAR(third[2].q, 0.5176380902, 1e-12);
}

// Processors with wide registers run another form of the chain.
class MFilterChainForms : public testing::TestWithParam<int> {
 protected:
  // The level is global, so the destructor has to put it back for later tests. It is only ever
  // lowered: where the processor lacks the wider registers, the second parameter repeats a lower
  // level.
  MFilterChainForms() { SimdDispatchLevel = std::min(GetParam(), m_level); }
  ~MFilterChainForms() override { SimdDispatchLevel = m_level; }

 private:
  // Initialized before the constructor's body runs, so it holds the level from before the change.
  const int m_level = SimdDispatchLevel;
};
INSTANTIATE_TEST_SUITE_P(Levels, MFilterChainForms, testing::Values(SimdLevelSse2, SimdLevelAvx));

TEST_P(MFilterChainForms, GivesTheSameInAnyBlocksAndInPlace) {
  const std::vector<float> input = Noise(2000);
  for (const int32_t order : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}) {
    SCOPED_TRACE(order);
    MFilterCascade cascade;
    cascade.SetupLowPass(3000, kRate, order);
    MIirStageList runners, inPlaceRunners;
    std::vector<float> output(input.size()), inPlace = input;
    int32_t done = 0;
    // The blocks add up to the 2000 samples, and an empty one in between must not disturb the
    // state of the runners.
    for (const int32_t n : {1, 0, 2, 5, 992, 1000}) {
      cascade.Process(runners.Data(), &input[done], &output[done], n);
      cascade.Process(inPlaceRunners.Data(), &inPlace[done], &inPlace[done], n);
      done += n;
    }
    ExpectNear(output, Expected(cascade, input));
    // Exact, unlike the comparison with the reference, which calculates in double and rounds at
    // the end.
    EXPECT_EQ(inPlace, output);
  }
}

TEST(MFilterCascade, PassesTheSignalWhenTheCutLiesAboveHalfTheRate) {
  const std::vector<float> input = Noise(10);
  MFilterCascade cascade;
  // Half the rate is 16000 Hz, below the cut, so the output has to equal the input exactly, even
  // with null for the runners.
  cascade.SetupLowPass(20000, 32000, 2);
  std::vector<float> output(input.size());
  cascade.Process(nullptr, input.data(), output.data(), 10);
  EXPECT_EQ(output, input);
}

TEST_P(MFilterChainForms, RunsTheFiltersOfSeveralOwnersOverBothChannels) {
  MFilterCascade first, second, both;
  first.SetupLowPass(3000, kRate, 4);
  second.SetupHighPass(200, kRate, 2);
  for (const MFilterCascade* cascade : {&first, &second})
    for (int32_t i = 0; i < cascade->Count(); ++i) {
      const Filter& filter = (*cascade)[i];
      both.Add(filter.type, 0, filter.frequency, kRate, filter.q);
    }
  const std::vector<float> left = Noise(500), right = {left.rbegin(), left.rend()};
  std::vector<float> leftOut(500), rightOut(500);
  const float* const inputs[] = {left.data(), right.data()};
  float* const outputs[] = {leftOut.data(), rightOut.data()};
  MIirStageList a, b, c;

  MFilterChain chain(inputs, outputs, 2, 500);
  first.AddTo(chain, a.Data(), b.Data());
  // Null for the second channel leaves it out: the left runs through 4 + 2 filters, the right
  // through the 4 of the first cascade.
  second.AddTo(chain, c.Data(), nullptr);
  // The outputs are compared only after this call has ended the chain.
  chain.Finish();
  ExpectNear(leftOut, Expected(both, left));
  ExpectNear(rightOut, Expected(first, right));
}

TEST(MIIRFilterRunner, KeepsTheSignalWhenTheFilterIsDesignedAnew) {
  MFilterCascade cascade;
  cascade.SetupLowPass(100, kRate, 1);
  MIirStageList runners;
  std::vector<float> block(4800, 1);
  cascade.Process(runners.Data(), block.data(), block.data(), 4800);

  // The runners keep the state of the settled signal. Starting from silence, the next sample would
  // be close to 0 instead of 1.
  cascade.SetupLowPass(112, kRate, 1);
  float sample = 1;
  cascade.Process(runners.Data(), &sample, &sample, 1);
  EXPECT_NEAR(sample, 1, 1e-3);
}

TEST(MFilterCascade, KeepsTheSignalWhenItIsRetuned) {
  for (const double frequency : {50.0, 200.0, 6000.0}) {
    SCOPED_TRACE(frequency);
    MFilterCascade former, cascade;
    former.SetupLowPass(100, kRate, 4);
    cascade.SetupLowPass(frequency, kRate, 4);
    MIirStageList runners;
    std::vector<float> block(4800, 1);
    former.Process(runners.Data(), block.data(), block.data(), 4800);

    // Retune gets the former cascade as well as the new one, and has to come before the new one
    // processes with these runners.
    cascade.Retune(former, runners.Data());
    std::vector<float> next(480, 1);
    cascade.Process(runners.Data(), next.data(), next.data(), 480);
    for (const float sample : next) ASSERT_NEAR(sample, 1, frequency > 1000 ? 1e-4 : 0.01);
  }
}

TEST(MIirStageList, SilencesRunnersThatAreNotUsed) {
  MIirStageList runners;
  runners.Prepare(1);
  runners[0].z1 = 1;
  runners.Prepare(1);
  EXPECT_EQ(runners[0].z1, 1);
  // Asking for the same number keeps the state, as above; going from one runner to two clears it.
  runners.Prepare(2);
  EXPECT_EQ(runners[0].z1, 0);
}

}  // namespace
