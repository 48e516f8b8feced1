/*
 * Tests the biquad filters at each SIMD level, with taps in single and in double precision over
 * float signals. Iir picks the entry points that fit the type of the taps, and Reference runs the
 * same recursion in long double for comparison. A state carries its delay line from call to call,
 * so the tests cut signals into pieces, change taps between them and start from given delays. A
 * state has to be created, used and freed through the functions of one precision; those of the
 * other refuse it.
 */
#include <cmath>
#include <limits>
#include <random>
#include <type_traits>

#include "vector/SimdLevelTest.h"
#include "vector/Unaligned.h"

namespace {

using Floats = std::vector<float>;

// The entry points of either precision under one name, at one level.
template <class Tap>
struct Iir {
  static constexpr bool single = std::is_same_v<Tap, float>;
  int level;

  // The taps differ in type between the two tables, so the choice must be made by if constexpr,
  // which leaves the branch that does not fit uncompiled.
  int Create(SimdIirState** state, const Tap* taps, int sections, const Tap* delay = nullptr) const {
    if constexpr (single)
      return SimdIirBiquadInitAlloc32fTable[level](state, taps, sections, delay);
    else
      return SimdIirBiquadInitAlloc64fTable[level](state, taps, sections, delay);
  }
  int SetTaps(const Tap* taps, SimdIirState* state) const {
    if constexpr (single)
      return SimdIirSetTaps32fTable[level](taps, state);
    else
      return SimdIirSetTaps64fTable[level](taps, state);
  }
  // Signals are float in both precisions, so the two tables have one type and a plain conditional
  // can choose.
  int Filter(const float* src, float* dst, int len, SimdIirState* state) const {
    return (single ? SimdIirFilter32fTable : SimdIirFilter32fTaps64fTable)[level](src, dst, len, state);
  }
  int Free(SimdIirState* state) const {
    return (single ? SimdIirFree32fTable : SimdIirFree32fTaps64fTable)[level](state);
  }
};

template <class Tap>
class SimdIir : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(SimdIir, Precisions);

// The recursion as it is defined, in more precision than any level has.
class Reference {
 public:
  explicit Reference(size_t sections) : delay(sections) {}

  // Keeps its delays between calls as a state does, so a signal can come in pieces and with other
  // taps for each. Call it just once per piece.
  template <class Tap>
  Floats Filter(const std::vector<Tap>& taps, const Floats& src) {
    Floats dst;
    for (long double x : src) {
      for (size_t k = 0; k < delay.size(); k++) {
        const Tap* const t = &taps[6 * k];
        auto& [d0, d1] = delay[k];
        // Six taps per section: three for the input, then three for the output, all divided by
        // t[3]. With {2, 1, 0.5, 2, -1, 0.25} and the input 1, 2, the first y is 1 and leaves d0 =
        // (1 + 1) / 2 = 1, so the second is 2 + 1 = 3.
        const long double y = (t[0] * x) / t[3] + d0;
        // Needs the old d1, so it has to come before the line that replaces it.
        d0 = (t[1] * x - t[4] * y) / t[3] + d1;
        d1 = (t[2] * x - t[5] * y) / t[3];
        // The output of this section is the input of the next.
        x = y;
      }
      dst.push_back(static_cast<float>(x));
    }
    return dst;
  }

 private:
  std::vector<std::pair<long double, long double>> delay;
};

// A peak at `frequency`, a fraction of the sampling rate.
template <class Tap>
std::vector<Tap> Peak(double frequency, double q, double gain) {
  // At the peak itself the signal is multiplied by the square of gain: 1.4 gives 1.96, and 0.7
  // gives 0.49, which is a dip.
  const double w = 2 * M_PI * frequency, alpha = std::sin(w) / (2 * q);
  const double taps[] = {1 + alpha * gain, -2 * std::cos(w), 1 - alpha * gain,
                         1 + alpha / gain, -2 * std::cos(w), 1 - alpha / gain};
  return {std::begin(taps), std::end(taps)};
}

Floats Noise(int len) {
  // The fixed seed gives the same values on every run, and a shorter signal is the beginning of a
  // longer one.
  std::minstd_rand random(5);
  std::uniform_real_distribution<float> distribution(-1, 1);
  Floats values(len);
  for (float& value : values) value = distribution(random);
  return values;
}

float LargestDifference(const Floats& a, const Floats& b) {
  float difference = 0;
  // Walks the length of a, so b must have at least as many values.
  for (size_t i = 0; i < a.size(); i++) difference = std::fmax(difference, std::fabs(a[i] - b[i]));
  return difference;
}

// All values of this filter can be written exactly, so every level and every cut gives the same.
TYPED_TEST(SimdIir, GivesExactValuesHoweverTheSignalIsCut) {
  const TypeParam taps[] = {2, 1, 0.5, 2, -1, 0.25};
  const Floats ramp = {1, 2, 3, 4, 5, 6, 7, 8};
  const Floats expected = {1, 3, 5.625, 8.4375, 11.265625, 14.078125, 16.880859375, 19.6806640625};
  for (int level = 0; level < SimdLevelCount; level++)
    for (const std::vector<int>& cut : {std::vector{8}, {1, 2, 5}, {3, 5}, {6, 2}, {1, 7}, {4, 4}}) {
      const Iir<TypeParam> iir{level};
      SimdIirState* state = nullptr;
      ASSERT_EQ(iir.Create(&state, taps, 1), SimdStatusOk);
      Floats y = ramp;
      float* next = y.data();
      for (const int len : cut) {
        // Filters in place, and only the state links one piece to the next; lost delays would show
        // at the first value after a cut.
        EXPECT_EQ(iir.Filter(next, next, len, state), SimdStatusOk);
        next += len;
      }
      EXPECT_EQ(y, expected) << "level " << level << ", first " << cut[0];
      EXPECT_EQ(iir.Free(state), SimdStatusOk);
    }
}

TYPED_TEST(SimdIir, FollowsTheRecursionThroughCascadesAndNewTaps) {
  const float tolerance = std::is_same_v<TypeParam, float> ? 2e-5f : 1e-6f;
  for (int level = 0; level < SimdLevelCount; level++)
    for (const int sections : {1, 2, 3, 14})
      for (size_t offset = 0; offset < 6; offset++) {
        const Iir<TypeParam> iir{level};
        std::vector<TypeParam> taps, otherTaps;
        for (int k = 0; k < sections; k++) {
          // Gains above and below 1 take turns, so that fourteen sections do not pile up. The
          // other set has them the opposite way round, which makes each change of taps a marked
          // one.
          const std::vector<TypeParam> peak = Peak<TypeParam>(0.05 + 0.02 * k, 1, k % 2 ? 0.7 : 1.4);
          const std::vector<TypeParam> other = Peak<TypeParam>(0.06 + 0.02 * k, 2, k % 2 ? 1.4 : 0.7);
          taps.insert(taps.end(), peak.begin(), peak.end());
          otherTaps.insert(otherTaps.end(), other.begin(), other.end());
        }
        SimdIirState* state = nullptr;
        ASSERT_EQ(iir.Create(&state, taps.data(), sections), SimdStatusOk);
        // Lives as long as the state, through all the lengths, because both carry their delays on
        // from one to the next.
        Reference reference(sections);
        for (const int len : {1, 2, 3, 5, 6, 7, 8, 9, 64, 1025, 2051}) {
          const Floats x = Noise(len);
          Unaligned<float> src(x, 3), dst(Floats(len), offset);
          EXPECT_EQ(iir.Filter(src, dst, len, state), SimdStatusOk);
          EXPECT_LT(LargestDifference(dst.Values(), reference.Filter(taps, x)), tolerance)
              << "level " << level << ", " << sections << " sections, " << len << " samples";
          EXPECT_TRUE(dst.BordersUntouched());
          // New taps must leave the delay line alone. The swap then makes `taps` the set in force,
          // which the reference uses for the next length.
          EXPECT_EQ(iir.SetTaps(otherTaps.data(), state), SimdStatusOk);
          std::swap(taps, otherTaps);
        }
        iir.Free(state);
      }
}

// A narrow peak at 20 Hz and 192 kHz, where the poles almost touch the unit circle.
TEST(SimdIirPrecision, HoldsAtTheLowestFrequencies) {
  // Here alpha is about 3.3e-5, and over the gain of 4 that leaves the poles some 8e-6 inside the
  // circle. A rounding error fades over about 100000 samples, so the signal must be that long for
  // errors to gather.
  const std::vector<double> taps = Peak<double>(20.0 / 192000, 10, 4);
  const Floats x = Noise(100000);
  const Floats expected = Reference(1).Filter(taps, x);
  for (int level = 0; level < SimdLevelCount; level++) {
    const Iir<double> iir{level};
    SimdIirState* state = nullptr;
    ASSERT_EQ(iir.Create(&state, taps.data(), 1), SimdStatusOk);
    Floats y(x.size());
    iir.Filter(x.data(), y.data(), static_cast<int>(x.size()), state);
    EXPECT_LT(LargestDifference(y, expected), 1e-6f) << "level " << level;
    iir.Free(state);
  }
}

TYPED_TEST(SimdIir, StartsFromTheDelayLineItIsGiven) {
  // Two delays per section. With silence as input the first section gives 8, then 0.5 * 8 + 4 = 8,
  // then 4, halving from there. The second passes this on and adds its 32 one sample late, as it
  // waits in the second place: 8, 40, 4.
  const TypeParam taps[] = {1, 0, 0, 1, -0.5, 0, 1, 0, 0, 1, 0, 0}, delay[] = {8, 4, 0, 32};
  for (int level = 0; level < SimdLevelCount; level++) {
    const Iir<TypeParam> iir{level};
    SimdIirState* state = nullptr;
    ASSERT_EQ(iir.Create(&state, taps, 2, delay), SimdStatusOk);
    Floats y(7);
    iir.Filter(y.data(), y.data(), 7, state);
    EXPECT_EQ(y, (Floats{8, 40, 4, 2, 1, 0.5, 0.25})) << "level " << level;
    iir.Free(state);
  }
}

// Taps of which the second section refuses its own.
TYPED_TEST(SimdIir, KeepsACascadeWholeOrLoadsItSectionBySection) {
  // The first section of `refused` doubles the signal and could be used; the second has 0 as its
  // first tap, which is refused.
  const TypeParam pass[] = {1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0}, refused[] = {2, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0};
  for (int level = 0; level < SimdLevelCount; level++) {
    const Iir<TypeParam> iir{level};
    SimdIirState* state = nullptr;
    ASSERT_EQ(iir.Create(&state, pass, 2), SimdStatusOk);
    EXPECT_EQ(iir.SetTaps(refused, state), SimdStatusDivisionByZero);
    Floats y(9, 3);
    iir.Filter(y.data(), y.data(), 9, state);
    // These levels load each section as they check it, so the doubling one is already in force
    // when the second fails, and 3 becomes 6. The others change nothing until the whole cascade
    // has passed.
    const bool singly = level == SimdLevelGeneric || (iir.single && level >= SimdLevelSsse3);
    EXPECT_EQ(y, Floats(9, singly ? 6 : 3)) << "level " << level;
    iir.Free(state);
  }
}

TYPED_TEST(SimdIir, RefusesWhatItCannotUse) {
  using Other = std::conditional_t<std::is_same_v<TypeParam, float>, double, float>;
  constexpr TypeParam nan = std::numeric_limits<TypeParam>::quiet_NaN();
  // The minus sign checks that a negative zero counts as zero too.
  const TypeParam pass[] = {1, 0, 0, 1, 0, 0}, noB0[] = {-0.0, 1, 1, 1, 0, 0}, noA0[] = {1, 0, 0, 0, 0, 0};
  const TypeParam unknown[] = {nan, 0, 0, 1, 0, 0};
  const Other otherPass[] = {1, 0, 0, 1, 0, 0};
  for (int level = 0; level < SimdLevelCount; level++) {
    SCOPED_TRACE(level);
    const Iir<TypeParam> iir{level};
    SimdIirState* state = nullptr;
    EXPECT_EQ(iir.Create(nullptr, pass, 1), SimdStatusNullPointer);
    // The count is wrong as well, so the null pointer is looked for first.
    EXPECT_EQ(iir.Create(&state, nullptr, 0), SimdStatusNullPointer);
    EXPECT_EQ(iir.Create(&state, pass, 0), SimdStatusSectionCountError);
    // Only one section of taps exists here, so the count must be refused before the taps are read.
    EXPECT_EQ(iir.Create(&state, pass, std::numeric_limits<int>::max()), SimdStatusNoMemory);
    EXPECT_EQ(iir.Create(&state, noB0, 1), SimdStatusDivisionByZero);
    EXPECT_EQ(iir.Create(&state, noA0, 1), SimdStatusDivisionByZero);
    EXPECT_EQ(state, nullptr);
    // A NaN is no zero, so it is accepted. No sample is filtered before the next line replaces it,
    // so it never gets into the delay line.
    ASSERT_EQ(iir.Create(&state, unknown, 1), SimdStatusOk);
    ASSERT_EQ(iir.SetTaps(pass, state), SimdStatusOk);

    const Iir<Other> other{level};
    float x = 3;
    EXPECT_EQ(iir.Filter(&x, nullptr, 0, state), SimdStatusNullPointer);
    EXPECT_EQ(iir.Filter(&x, &x, 1, nullptr), SimdStatusNullPointer);
    EXPECT_EQ(iir.Filter(&x, &x, 0, state), SimdStatusSizeError);
    // The state knows the precision of its taps. A refused call, even to free it, leaves it usable
    // for the calls below.
    EXPECT_EQ(other.Filter(&x, &x, 1, state), SimdStatusContextMismatch);
    EXPECT_EQ(other.SetTaps(otherPass, state), SimdStatusContextMismatch);
    EXPECT_EQ(other.Free(state), SimdStatusContextMismatch);
    EXPECT_EQ(SimdIirFreeStateII13Table[level](state), SimdStatusContextMismatch);
    EXPECT_EQ(iir.SetTaps(nullptr, state), SimdStatusNullPointer);
    // The old taps stay in force.
    EXPECT_EQ(iir.SetTaps(noA0, state), SimdStatusDivisionByZero);
    EXPECT_EQ(iir.Filter(&x, &x, 1, state), SimdStatusOk);
    EXPECT_EQ(x, 3);
    EXPECT_EQ(iir.Free(nullptr), SimdStatusNullPointer);
    EXPECT_EQ(iir.Free(state), SimdStatusOk);
  }
}

}  // namespace
