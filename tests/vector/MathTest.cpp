/*
 * Tests the vector maths routines, from logarithms, exponential and square root to powers, sine
 * and cosine, at each SIMD level and mostly in an accurate and a fast flavour. The routines come
 * from tables indexed by level and return a status, 0 if there is nothing to report. Special
 * values are compared bit by bit, while Deviate and the loops over random or evenly spaced values
 * measure errors against the double functions of the standard library. Where the generic level
 * answers differently from the vector ones, the expected value hangs on `generic`. Argument
 * checks, calls in place, the caller's floating-point modes and the exception flags have tests of
 * their own.
 */
#include <gmock/gmock.h>
#include <xmmintrin.h>

#include <bit>
#include <cfenv>
#include <cmath>
#include <cstring>
#include <functional>
#include <limits>
#include <random>
#include <vector>

#include "SimdLevelTest.h"
#include "vector/math/flavours.h"
#include "vector/math/sincos.h"

namespace {

using testing::ElementsAre;

constexpr float infinity = std::numeric_limits<float>::infinity();

// Comparing bits tells 0 from -0 and lets a NaN equal itself, with its payload, which == does not.
uint32_t Bits(float x) { return std::bit_cast<uint32_t>(x); }
float Float(uint32_t bits) { return std::bit_cast<float>(bits); }

class SimdMathTest : public SimdLevelTest {
 protected:
  // Read when the fixture is made for each test, and declared before `generic`, which is worked
  // out from it.
  const int level = GetParam();
  const bool generic = level == SimdLevelGeneric;
};
SIMD_EVERY_LEVEL(SimdMathTest);

struct SpecialValue {
  // Bit patterns rather than floats, since a literal cannot spell out the payload of a NaN.
  uint32_t x, result;
  int status = 0;
};

// A special value must come out the same alone, inside a block and after the last one, and leave its neighbours alone.
void ExpectSpecialValues(SimdMathFunction* routine, const std::vector<SpecialValue>& cases) {
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << std::hex << "0x" << c.x);
    // One below, at and above 8, and 17 to leave a single value after two blocks of 8.
    for (const int len : {1, 7, 8, 9, 17}) {
      for (const int position : {0, len / 2, len - 1}) {
        std::vector<float> x(len, 1), undisturbed(len), result(len);
        // What the ones give on their own, to compare the neighbours with below.
        ASSERT_EQ(routine(x.data(), undisturbed.data(), len), 0);
        x[position] = Float(c.x);
        EXPECT_EQ(routine(x.data(), result.data(), len), c.status);
        EXPECT_EQ(Bits(result[position]), c.result) << std::hex << Bits(result[position]) << " expected " << c.result;
        // The special result has been checked above. Taking it over lets one comparison of bytes
        // cover all the neighbours, even if the result is a NaN.
        undisturbed[position] = result[position];
        EXPECT_EQ(std::memcmp(result.data(), undisturbed.data(), len * sizeof(float)), 0) << len << " " << position;
      }
    }
  }
}

TEST_P(SimdMathTest, SpecialValuesOfLogarithms) {
  // Shared by both logarithms: 1 gives 0, either zero gives minus infinity, anything below zero
  // down to the smallest subnormal gives the default NaN, and a quiet NaN comes back with its
  // payload.
  std::vector<SpecialValue> cases = {
      {0x3F800000, 0},
      {0, 0xFF800000, SimdStatusSingularity},
      {0x80000000, 0xFF800000, SimdStatusSingularity},
      {0xBF800000, 0xFFC00000, SimdStatusDomain},
      {0x80000001, 0xFFC00000, SimdStatusDomain},
      {0xFF800000, 0xFFC00000, SimdStatusDomain},
      {0x7F800000, 0x7F800000},
      {0x7FC12345, 0x7FC12345},
      {0xFFC12345, 0xFFC12345},
  };
  std::vector<SpecialValue> ln = cases, log10 = cases;
  // The first is a signalling NaN, which comes back quiet, that is with bit 0x00400000 set. The
  // second is the smallest subnormal, 2 to the -149, whose logarithm is about -103.28.
  ln.insert(ln.end(), {{0x7F812345, 0x7FC12345}, {0x00000001, 0xC2CE8ED0}});
  log10.insert(log10.end(), {{0x7F812345, generic ? 0x7FC12345u : 0x7F812345u}, {0x00000001, 0xC23369F4}});
  ExpectSpecialValues(SimdLn32fTable[level], ln);
  ExpectSpecialValues(SimdLn32fFastTable[level], ln);
  ExpectSpecialValues(SimdLog1032fTable[level], log10);
  // Entry 9 is the signalling NaN, the first after the nine shared cases; the fast flavour makes
  // it quiet at every level. A new shared case would move the index.
  log10[9].result = 0x7FC12345;
  ExpectSpecialValues(SimdLog1032fFastTable[level], log10);
}

TEST_P(SimdMathTest, SpecialValuesOfTheExponential) {
  const std::vector<SpecialValue> cases = {
      {0, 0x3F800000},
      {0x80000000, 0x3F800000},
      {0x7F800000, 0x7F800000},
      {0xFF800000, 0},
      {0x7FC12345, 0x7FC12345},
      {0x42B17218, 0x7F800000, SimdStatusOverflow},
      {0x42C80000, 0x7F800000, SimdStatusOverflow},
      {0x7F7FFFFF, 0x7F800000, SimdStatusOverflow},
      {0xC2AEAC50, 0x007FFFE6, SimdStatusUnderflow},
      {0xC2CF0000, generic ? 1u : 0u, SimdStatusUnderflow},
      {0xC2CFF1B4, generic ? 1u : 0u, SimdStatusUnderflow},
      {0xC2CFF1B5, 0, SimdStatusUnderflow},
      {0xFF7FFFFF, 0, SimdStatusUnderflow},
  };
  ExpectSpecialValues(SimdExp32fTable[level], cases);
  std::vector<SpecialValue> fast = cases;
  // Entries 9 and 10 lie where the true value is between half and all of the smallest subnormal:
  // at -103.5 it is about 0.8 of it. The fast flavour rounds up to 1 at every level, the accurate
  // one only at the generic level.
  fast[9].result = fast[10].result = 1;
  fast.push_back({0x7F812345, generic ? 0x7FC12345u : 0x7F812345u});
  ExpectSpecialValues(SimdExp32fFastTable[level], fast);
}

TEST_P(SimdMathTest, SpecialValuesOfTheSquareRoot) {
  const std::vector<SpecialValue> cases = {
      {0, 0},
      {0x80000000, 0x80000000},
      {0x7F800000, 0x7F800000},
      {0xBF800000, 0xFFC00000, SimdStatusDomain},
      {0x80000001, 0xFFC00000, SimdStatusDomain},
      {0xFF800000, 0xFFC00000, SimdStatusDomain},
      {0x7FC12345, 0x7FC12345},
      {0xFFC12345, 0xFFC12345},
      {0x7F812345, 0x7FC12345},
  };
  ExpectSpecialValues(SimdSqrt32fFastTable[level], cases);
  std::vector<SpecialValue> accurate = cases;
  // Only asked of the accurate flavour: subnormal input and the largest float. The pattern 2
  // stands for 2 to the -148, and its root, 2 to the -74, is 0x1A800000.
  accurate.insert(accurate.end(), {{0x00000002, 0x1A800000}, {0x00000001, 0x1A3504F3}, {0x7F7FFFFF, 0x5F7FFFFF}});
  ExpectSpecialValues(SimdSqrt32fTable[level], accurate);
}

// How far the results are off, in units of the last place and absolutely, over the given range and all of its parts.
struct Deviation {
  double units = 0, absolute = 0, relative = 0;
};
Deviation Deviate(SimdMathFunction* routine, double (*exact)(double), float from, float to) {
  constexpr int len = 100003;
  // A fixed seed, so that each level and each run sees the same values.
  std::mt19937 random(1);
  // By bit pattern, so that all magnitudes take part; ranges on both sides of 0 evenly.
  std::vector<float> x(len), y(len);
  std::uniform_int_distribution<uint32_t> pattern(Bits(from), Bits(to));
  std::uniform_real_distribution<float> even(from, to);
  // Positive floats are ordered like their bit patterns, so drawing patterns gives 1 to 2 as many
  // values as 1024 to 2048. An even draw would almost never reach the small magnitudes.
  for (float& value : x) value = from > 0 ? Float(pattern(random)) : even(random);
  EXPECT_EQ(routine(x.data(), y.data(), len), 0);
  Deviation most;
  for (int i = 0; i < len; i++) {
    const double expected = exact(x[i]), off = std::abs(y[i] - expected);
    // Also keeps a zero that was hit exactly, such as the logarithm of 1, away from ilogb and from
    // the division below.
    if (off == 0) continue;
    // The spacing of floats around the expected value: 2 to the -20 for 10, whose exponent is 3.
    // Below 2 to the -126 the spacing stays at that of the subnormals, 2 to the -149.
    const double unit = std::ldexp(1, std::max(std::ilogb(expected), -126) - 23);
    most.units = std::max(most.units, off / unit);
    most.absolute = std::max(most.absolute, off);
    most.relative = std::max(most.relative, off / std::abs(expected));
  }
  return most;
}

TEST_P(SimdMathTest, AccurateToTheLastPlace) {
  // A half is the nearest float.
  const double nearest = 0.5001, packed = generic ? nearest : 0.6;
  EXPECT_LT(Deviate(SimdLn32fTable[level], std::log, 0x1p-149f, 0x1.fffffep127f).units, packed);
  // Around 1 the logarithm comes close to 0, where a small absolute error is many units of the
  // last place.
  EXPECT_LT(Deviate(SimdLn32fTable[level], std::log, 0.9f, 1.1f).units, packed);
  EXPECT_LT(Deviate(SimdExp32fTable[level], std::exp, -87.33f, 88.72f).units, packed);
  EXPECT_LT(Deviate(SimdExp32fTable[level], std::exp, 1e-9f, 1).units, packed);
  // Root and decimal logarithm must give the nearest float at every level. The bound lies a little
  // above a half to allow for rounding in the double values.
  EXPECT_LT(Deviate(SimdSqrt32fTable[level], std::sqrt, 0x1p-149f, 0x1.fffffep127f).units, nearest);
  EXPECT_LT(Deviate(SimdLog1032fTable[level], std::log10, 0x1p-149f, 0x1.fffffep127f).units, nearest);
}

TEST_P(SimdMathTest, FastFlavoursKeepTheirBounds) {
  // Logarithms are bounded absolutely, since a relative error has no limit where they pass through
  // 0. The exponential and the root never do so on these ranges and are bounded relatively.
  EXPECT_LT(Deviate(SimdLn32fFastTable[level], std::log, 0x1p-126f, 0x1.fffffep127f).absolute, 2.6e-5);
  EXPECT_LT(Deviate(SimdLog1032fFastTable[level], std::log10, 0x1p-126f, 0x1.fffffep127f).absolute, 1.3e-5);
  EXPECT_LT(Deviate(SimdExp32fFastTable[level], std::exp, -87, 88.7f).relative, 2.7e-4);
  EXPECT_LT(Deviate(SimdSqrt32fFastTable[level], std::sqrt, 0x1p-149f, 0x1.fffffep127f).relative, 1.5 / 4096);
}

TEST_P(SimdMathTest, KnownResults) {
  const auto one = [](SimdMathFunction* routine, float x) {
    float y;
    EXPECT_EQ(routine(&x, &y, 1), 0);
    return y;
  };
  // `!generic` serves as the tolerance in units of the last place: 0 at the generic level, 1 at
  // the others.
  EXPECT_NEAR(Bits(one(SimdLn32fTable[level], 10)), 0x40135D8E, !generic);
  EXPECT_NEAR(Bits(one(SimdLn32fTable[level], Float(0x3F814001))), 0x3C1F39CA, !generic);
  // These powers of ten are exact as floats, so their logarithms must be exact whole numbers.
  for (int power = 0; power <= 7; power++)
    EXPECT_EQ(one(SimdLog1032fTable[level], std::pow(10.f, static_cast<float>(power))), power);
  EXPECT_EQ(one(SimdExp32fTable[level], 1), 2.7182817f);
  // The largest argument that stays finite; the next float, 0x42B17218, overflows among the
  // special values above.
  EXPECT_NEAR(one(SimdExp32fTable[level], Float(0x42B17217)), 3.40280e38f, 1e33f);
  EXPECT_EQ(one(SimdExp32fFastTable[level], 1), generic ? 2.7182817f : 2.7182307f);
}

TEST_P(SimdMathTest, AnswersTheLastWarning) {
  std::vector<float> x(17, 1), y(17);
  x[3] = -1;
  x[7] = 0;
  // Both values get a warning and the later one decides: the zero at 7 comes after the -1 at 3.
  EXPECT_EQ(SimdLn32fTable[level](x.data(), y.data(), 17), SimdStatusSingularity);
  // With 7 values the zero at index 7 is out of reach, which leaves the warning of the -1.
  EXPECT_EQ(SimdLn32fTable[level](x.data(), y.data(), 7), SimdStatusDomain);
  // Index 16 is the one value after two blocks of 8, so the rule has to hold across that step too.
  x[16] = -2;
  EXPECT_EQ(SimdLn32fTable[level](x.data(), y.data(), 17), SimdStatusDomain);
}

TEST_P(SimdMathTest, ChecksTheLengthFirst) {
  float x = 1, y = 2;
  // The pointers are null as well, yet the length decides the answer.
  EXPECT_EQ(SimdLn32fTable[level](nullptr, nullptr, 0), SimdStatusSizeError);
  EXPECT_EQ(SimdSqrt32fTable[level](&x, &y, -1), SimdStatusSizeError);
  EXPECT_EQ(SimdExp32fTable[level](nullptr, &y, 1), SimdStatusNullPointer);
  EXPECT_EQ(SimdExp32fTable[level](&x, nullptr, 1), SimdStatusNullPointer);
  EXPECT_EQ(SimdSinCos32fTable[level](&x, &y, nullptr, 1), SimdStatusNullPointer);
  EXPECT_EQ(SimdPow32fTable[level](&x, nullptr, &y, 1), SimdStatusNullPointer);
  // None of the refused calls may write to an output that it was given.
  EXPECT_EQ(y, 2);
}

TEST_P(SimdMathTest, WorksInPlaceAndAtOddAddresses) {
  constexpr int len = 21;
  std::vector<float> x(len), expected(len);
  // Runs from -1 to 5, so the logarithm and the root give NaNs for the first four. That is why
  // results are compared as bytes.
  for (int i = 0; i < len; i++) x[i] = 0.3f * static_cast<float>(i) - 1;
  for (SimdMathFunction* routine : {SimdLn32fTable[level], SimdExp32fTable[level], SimdSqrt32fTable[level]}) {
    routine(x.data(), expected.data(), len);
    std::vector<char> bytes(len * sizeof(float) + 1);
    std::memcpy(bytes.data() + 1, x.data(), len * sizeof(float));
    // One byte into the vector, so no float lies on a multiple of 4, and source and destination
    // are the same.
    auto* const odd = reinterpret_cast<float*>(bytes.data() + 1);
    routine(odd, odd, len);
    EXPECT_EQ(std::memcmp(bytes.data() + 1, expected.data(), len * sizeof(float)), 0);
  }
}

// The modes of a host's audio thread: subnormal numbers flushed, and here rounding towards 0 as well.
TEST_P(SimdMathTest, SetsTheModesOfTheCallerAside) {
  const float x[] = {Float(1), 10, -1};
  float y[3], half;
  const float tiny = -88;
  const unsigned before = _mm_getcsr();
  // In MXCSR terms, the first value flushes subnormal results and reads subnormal inputs as 0, the
  // second does only the latter, and the third flushes results and rounds towards 0.
  for (const unsigned modes : {0x9FC0u, 0x1FC0u, 0xFF80u}) {
    _mm_setcsr(modes);
    const int status = SimdLn32fTable[level](x, y, 3);
    // Read straight after the logarithm, before the exponential can change anything.
    const unsigned after = _mm_getcsr();
    SimdExp32fTable[level](&tiny, &half, 1);
    // Restores the modes before any check runs, so that the comparisons are not made under the
    // modes being tested.
    _mm_setcsr(before);
    EXPECT_EQ(status, SimdStatusDomain);
    // The smallest subnormal gets its own logarithm. Read as 0, it would have given minus
    // infinity.
    EXPECT_EQ(Bits(y[0]), 0xC2CE8ED0);
    EXPECT_NEAR(Bits(y[1]), 0x40135D8E, !generic);
    // The exponential of -88 is subnormal, so it would be 0 if the caller's flushing were in
    // force.
    EXPECT_EQ(Bits(half), 0x0041EDC4);
    // The low six bits are sticky exception flags, which the routine may raise; all the mode bits
    // must be as before.
    EXPECT_EQ(after & ~0x3F, modes);
  }
}

// The highest levels raise the flags in the vector unit, the others in the x87 unit.
TEST_P(SimdMathTest, RaisesTheExceptionOfAWarning) {
  const struct {
    SimdMathFunction* routine;
    float x;
    int exception;
  } cases[] = {
      {SimdLn32fTable[level], -1, FE_INVALID},
      {SimdLn32fTable[level], 0, FE_DIVBYZERO},
      {SimdExp32fTable[level], 100, FE_OVERFLOW},
      {SimdExp32fTable[level], -100, FE_UNDERFLOW},
  };
  for (const auto& c : cases) {
    // Flags stay set until they are cleared, so what the checks or the previous case left must go
    // first.
    std::feclearexcept(FE_ALL_EXCEPT);
    float y;
    c.routine(&c.x, &y, 1);
    uint16_t x87;
    asm volatile("fnstsw %0" : "=m"(x87));
    // The FE_ constants have the same bit positions in the x87 status word and in MXCSR, so one
    // mask reads either.
    const unsigned unit = level >= SimdLevelSse41 ? _mm_getcsr() : x87;
    // The inexact flag is left out, since nearly every rounded result raises it.
    EXPECT_EQ(unit & (FE_INVALID | FE_DIVBYZERO | FE_OVERFLOW | FE_UNDERFLOW), static_cast<unsigned>(c.exception))
        << c.x;
    std::feclearexcept(FE_ALL_EXCEPT);
  }
}

TEST_P(SimdMathTest, SineAndCosine) {
  const struct {
    float x, sin, cos;
  } cases[] = {
      {0, 0, 1},
      {-0.f, -0.f, 1},
      {1, 0.84147096f, 0.5403023f},
      {1.5707964f, 1, -4.371139e-08f},
      {3.1415927f, -8.742278e-08f, -1},
      {10000, -0.30561438f, -0.95215535f},
      {10000.001f, -0.3065441f, -0.95185643f},
      {131072, -0.9991138f, 0.042090815f},
      {1e6f, -0.3499935f, 0.93675214f},
      {1073741824, -0.61732644f, 0.7867071f},
      {-1e20f, -0.6565767f, 0.7542593f},
      {3.4028235e38f, -0.5218765f, 0.853021f},
  };
  for (const auto& c : cases) {
    // Compared by bits below, so the sine of -0 has to be -0 and large angles have to be right to
    // the last place.
    float sin, cos;
    EXPECT_EQ(SimdSinCos32fTable[level](&c.x, &sin, &cos, 1), 0);
    EXPECT_EQ(Bits(sin), Bits(c.sin)) << c.x;
    EXPECT_EQ(Bits(cos), Bits(c.cos)) << c.x;
  }

  std::vector<float> x(16, 1), sin(16), cos(16);
  x[3] = Float(0x7FC12345);
  x[5] = -infinity;
  EXPECT_EQ(SimdSinCos32fTable[level](x.data(), sin.data(), cos.data(), 16), SimdStatusDomain);
  for (const auto& result : {sin, cos}) {
    // A NaN passes through with its payload, while infinity has no sine and becomes the default
    // NaN, with the warning.
    EXPECT_EQ(Bits(result[3]), 0x7FC12345);
    EXPECT_EQ(Bits(result[5]), 0xFFC00000);
  }
  EXPECT_EQ(sin[15], 0.84147096f);
  // The cosines come last.
  EXPECT_EQ(SimdSinCos32fTable[level](&x[0], &x[0], &x[0], 1), 0);
  EXPECT_EQ(x[0], 0.5403023f);
}

TEST_P(SimdMathTest, FastSineAndCosine) {
  constexpr int len = 40003;
  std::vector<float> x(len), sin(len), cos(len);
  // Steps of a half from -10000.5 to 10000.5, each exact as a float.
  for (int i = 0; i < len; i++) x[i] = 0.5f * static_cast<float>(i - len / 2);
  EXPECT_EQ(SimdSinCos32fFastTable[level](x.data(), sin.data(), cos.data(), len), 0);
  for (int i = 0; i < len; i++) {
    ASSERT_NEAR(sin[i], std::sin(double{x[i]}), 1.5e-5) << x[i];
    ASSERT_NEAR(cos[i], std::cos(double{x[i]}), 1.5e-5) << x[i];
  }
  // Among values that it cannot take, the others come out exact.
  x.assign(8, 1);
  x[7] = infinity;
  EXPECT_EQ(SimdSinCos32fFastTable[level](x.data(), sin.data(), cos.data(), 8), SimdStatusDomain);
  // The same value that the accurate flavour gives for 1.
  EXPECT_EQ(sin[0], 0.84147096f);
}

// Against values worked out to 1400 bits.
TEST(SimdSinCosReduce, KeepsWhatIsLeftOfALargeAngle) {
  const struct {
    double x;
    // The number of quarter turns modulo 4. The angle 2 to the 17 is 83443 quarter turns and about
    // 0.042 more, which leaves 3; its negative has -83443, which leaves 1, and the rest changes
    // sign.
    int quarters;
    double high, low;
  } cases[] = {
      {0x1p17, 3, 0x1.58e8ec12c0aa8p-5, 0x1.95c955afd3e7bp-59},
      {-0x1p17, 1, -0x1.58e8ec12c0aa8p-5, -0x1.95c955afd3e7bp-59},
      {0x1.fffffep22, 1, 0x1.3f6445c27d071p-1, 0x1.130482e620ef5p-58},
      {0x1p23, 2, -0x1.c9b6498c1137fp-2, -0x1.2643605c762f1p-59},
      {0x1.fffffep29, 3, -0x1.0cfeafe837e50p-2, 0x1.5a29518088935p-56},
      {0x1p30, 0, -0x1.54a767d1830eep-1, -0x1.c66f1d081359ap-55},
      {-0x1.5af1d8p66, 0, -0x1.6ebb159070a98p-1, 0x1.3df61c6a91d8dp-55},
      {0x1.f37c8ap95, 1, 0x1.bbdd52a58eafbp-30, 0x1.69b8f2fd86363p-84},
      {0x1.fffffep127, 0, -0x1.191cfe681daf7p-1, 0x1.27fb0413a1020p-55},
      {0x1.fffffffffffffp1023, 2, -0x1.453020ff06b39p-8, -0x1.afad1027849e8p-62},
  };
  for (const auto& c : cases) {
    double rest[2];
    EXPECT_EQ(SimdSinCosReduce64f(c.x, rest), c.quarters) << c.x;
    // The large parts almost cancel, so they are subtracted first and the small ones added after.
    // Adding high and low beforehand would round away the digits that this bound is about.
    EXPECT_NEAR((rest[0] - c.high) + (rest[1] - c.low), 0, 1e-23) << c.x;
  }
}

struct PowerCase {
  float x, y;
  // Bits of the result, as for the special values.
  uint32_t result;
  int status = 0;
};

TEST_P(SimdMathTest, Powers) {
  // `minus` is the sign bit alone: by itself it is -0, and joined to `infinite` it gives minus
  // infinity.
  constexpr uint32_t nan = 0xFFC00000, one = 0x3F800000, infinite = 0x7F800000, minus = 0x80000000;
  // The status warns only of a zero to a negative power and of a negative base to a fraction.
  // Overflow goes without one: 2 to the 128 is infinity with status 0. The sign follows the parity
  // of the exponent, so -2 to the 16777216, an even number, is plus infinity.
  const PowerCase cases[] = {
      {-2, 3, Bits(-8)},
      {-2, 16777216, infinite},
      {-1, 16777218, one},
      {2, 127, 0x7F000000},
      {2, 128, infinite},
      {2, -140, 0x00000200},
      {2, -149, 1},
      {2, -151, 0},
      {Float(2), 0.5f, 0x1A800000},
      {Float(1), -1, infinite},
      {0x1p-126f, -1, 0x7E800000},
      {10, 0.3f, 0x3FFF64C2},
      {10, 39, infinite},
      {10, -46, 0},
      // Zeros.
      {0, 0.5f, 0},
      {-0.f, 0.5f, 0},
      {-0.f, 3, minus},
      {0, -1, infinite, SimdStatusDomain},
      {-0.f, -1, infinite | minus, SimdStatusDomain},
      {-0.f, -2, infinite, SimdStatusDomain},
      {-0.f, -infinity, infinite, SimdStatusDomain},
      // Infinities.
      {-1, infinity, one},
      {0.5f, infinity, 0},
      {0.5f, -infinity, infinite},
      {-3, -infinity, 0},
      {-infinity, 3, infinite | minus},
      {-infinity, -3, minus},
      {-infinity, 0.5f, infinite},
      // Outside the domain.
      {-8, 1 / 3.f, nan, SimdStatusDomain},
      {-1, 0.5f, nan, SimdStatusDomain},
      // NaN.
      {Float(0x7FC12345), 0, one},
      {1, Float(0x7FC12345), one},
      {-1, Float(0x7FC12345), 0x7FC12345},
      {Float(0x7FC12345), 2.5f, 0x7FC12345},
      {Float(0x7F812345), 0.5f, generic ? 0x7FC12345u : 0x7F812345u},
      // Where the quicker logarithm of the higher levels shows.
      {1.0019246339797974f, 43973.00390625f, generic ? 0x7C7C9A76u : 0x7C7C9A79u},
      {Float(0x3F803D4E), Float(0x47339503), generic ? 0x7D7AAAD2u : 0x7D7AAAD5u},
  };
  for (const auto& c : cases) {
    // One slot for each routine: constant or separate exponents, each accurate and fast. All four
    // must give the same bits.
    float result[4];
    EXPECT_EQ(SimdPowConst32fTable[level](&c.x, c.y, &result[0], 1), c.status);
    EXPECT_EQ(SimdPowConst32fFastTable[level](&c.x, c.y, &result[1], 1), c.status);
    EXPECT_EQ(SimdPow32fTable[level](&c.x, &c.y, &result[2], 1), c.status);
    EXPECT_EQ(SimdPow32fFastTable[level](&c.x, &c.y, &result[3], 1), c.status);
    for (const float r : result) EXPECT_EQ(Bits(r), c.result) << c.x << " to " << c.y << std::hex << " " << Bits(r);
  }
}

TEST_P(SimdMathTest, PowersAreAccurate) {
  std::mt19937 random(1);
  // The extremes are 100 to the 8 and its inverse, 1e16 and 1e-16. All results are normal floats,
  // so the unit below needs no floor for subnormals.
  std::uniform_real_distribution<float> base(0.01f, 100), exponent(-8, 8);
  constexpr int len = 20001;
  std::vector<float> x(len), y(len), r(len);
  for (int i = 0; i < len; i++) x[i] = base(random), y[i] = exponent(random);
  EXPECT_EQ(SimdPow32fTable[level](x.data(), y.data(), r.data(), len), 0);
  for (int i = 0; i < len; i++) {
    const double exact = std::pow(double{x[i]}, double{y[i]});
    ASSERT_LT(std::abs(r[i] - exact), 0.55 * std::ldexp(1, std::ilogb(exact) - 23)) << x[i] << " to " << y[i];
  }
}

TEST_P(SimdMathTest, SmallPowersAreProducts) {
  // The third value has a square of 9e38, beyond the largest float, so it must give infinity
  // without a warning.
  const float x[] = {-infinity, -0.f, 3e19f, -3};
  float r[4];
  EXPECT_EQ(SimdPowConst32fTable[level](x, 2, r, 4), 0);
  EXPECT_THAT(r, ElementsAre(infinity, 0, infinity, 9));
  // A product has no rule for zero; the general way would warn of it.
  EXPECT_EQ(SimdPowConst32fTable[level](x, -2, r, 4), SimdStatusDomain);
  EXPECT_EQ(SimdPowConst32fFastTable[level](x, 3, r, 4), 0);
  // ElementsAre compares by value, so the 0 here also accepts the -0 that the cube of -0 gives.
  EXPECT_THAT(r, ElementsAre(-infinity, 0, infinity, -27));
  EXPECT_EQ(SimdPowConst32fFastTable[level](x, 4, r, 4), 0);
  EXPECT_THAT(r, ElementsAre(infinity, 0, infinity, 81));
}

}  // namespace
