/*
 * Checks conversions between integers, floats and half floats, and also complex products, phases
 * and reversal. The SimdConvertTest cases go through the dispatch tables at the level under test,
 * while the rest call kernels or functions directly, with Widened and Narrowed supplying the
 * destination vectors. Expected values are mostly exact, because rounding, limiting and the
 * treatment of NaN are part of what callers get; phases are given a small tolerance except where
 * the sign of a zero matters.
 */
#include <gmock/gmock.h>
#include <xmmintrin.h>

#include <bit>
#include <climits>
#include <cmath>
#include <limits>
#include <numbers>
#include <numeric>
#include <vector>

#include "SimdLevelTest.h"
#include "Unaligned.h"
#include "vector/convert/half.h"
#include "vector/convert/narrow.h"
#include "vector/convert/phase.h"
#include "vector/convert/reverse.h"
#include "vector/convert/widen.h"

namespace {

using testing::ElementsAre;

constexpr float infinity = std::numeric_limits<float>::infinity();
constexpr float nan = std::numeric_limits<float>::quiet_NaN();

class SimdConvertTest : public SimdLevelTest {
 protected:
  // The parameter is already set when the fixture is constructed, so a member initializer may read
  // it.
  const int level = GetParam();
};
SIMD_EVERY_LEVEL(SimdConvertTest);

TEST_P(SimdConvertTest, IntegersBecomeFloats) {
  for (int len = 1; len <= 20; len++) {
    std::vector<int16_t> shorts(len);
    std::vector<int32_t> integers(len);
    std::vector<float> expected(len);
    // The assignments run from right to left, so each vector gets the same number. The largest
    // index, 19, gives 14503, which still fits 16 bits.
    for (int i = 0; i < len; i++) expected[i] = integers[i] = shorts[i] = static_cast<int16_t>(i * 1237 - 9000);
    for (const size_t offset : {0, 1, 4}) {
      Unaligned<float> dst(std::vector<float>(len), offset);
      EXPECT_EQ(SimdConvert16sTo32fTable[level](Unaligned<int16_t>(shorts, offset), dst, len), 0);
      EXPECT_EQ(dst.Values(), expected);
      // Source and destination elements are both four bytes wide, so the floats may replace the
      // integers they come from. The bytes are compared afterwards, because the buffer now holds
      // floats behind an integer pointer.
      Unaligned<int32_t> inPlace(integers, offset);
      int32_t* const integer = inPlace;
      EXPECT_EQ(SimdConvert32sTo32fTable[level](integer, reinterpret_cast<float*>(integer), len), 0);
      EXPECT_EQ(std::memcmp(integer, expected.data(), len * sizeof(float)), 0);
      EXPECT_TRUE(dst.BordersUntouched() && inPlace.BordersUntouched());
    }
  }
  const int16_t shorts[] = {-32768, 32767};
  // Above 2^24 a float holds only even numbers. 16777217 and 16777219 are both halfway cases and
  // go to the neighbour with the even last bit, 16777216 and 16777220. INT32_MAX rounds up to
  // 2^31.
  const int32_t integers[] = {16777217, 16777219, INT32_MAX, INT32_MIN};
  float floats[4];
  SimdConvert16sTo32fTable[level](shorts, floats, 2);
  EXPECT_THAT(std::vector(floats, floats + 2), ElementsAre(-32768, 32767));
  SimdConvert32sTo32fTable[level](integers, floats, 4);
  EXPECT_THAT(floats, ElementsAre(16777216, 16777220, 0x1p31f, -0x1p31f));
}

TEST_P(SimdConvertTest, ComplexProducts) {
  for (int len = 1; len <= 9; len++) {
    std::vector<float> a(2 * len), b(2 * len), expected(2 * len);
    // Small whole numbers keep every product and sum exact. For one pair, (1 + 2i)(3 + 2i) gives 3
    // - 4 = -1 and 2 + 6 = 8.
    for (int i = 0; i < 2 * len; i++) a[i] = static_cast<float>(i + 1), b[i] = static_cast<float>(3 - i);
    for (int i = 0; i < 2 * len; i += 2) {
      expected[i] = a[i] * b[i] - a[i + 1] * b[i + 1];
      expected[i + 1] = a[i] * b[i + 1] + a[i + 1] * b[i];
    }
    for (const size_t offset : {0, 1, 8}) {
      // The product overwrites its first factor, so a kernel has to read both parts of a number
      // before it stores either.
      Unaligned<float> product(a, offset);
      EXPECT_EQ(SimdMulComplex32fcTable[level](product, b.data(), product, len), 0);
      EXPECT_EQ(product.Values(), expected);
      EXPECT_TRUE(product.BordersUntouched());
    }
  }
}

TEST_P(SimdConvertTest, PhasesOfAllQuadrantsAndMagnitudes) {
  constexpr int len = 4003;
  std::vector<float> x(2 * len), angle(len);
  for (int i = 0; i < len; i++) {
    // The exponents run through all values from -125 to 124, as 7 and 250 have no common factor.
    // At both ends the square of a component would leave the range of float, so a phase worked out
    // through squares would fail here. The direction grows by 0.37 radians a step and goes round
    // the circle many times.
    const double size = std::ldexp(1.5, i * 7 % 250 - 125), direction = i * 0.37;
    x[2 * i] = static_cast<float>(size * std::cos(direction));
    x[2 * i + 1] = static_cast<float>(size * std::sin(direction));
  }
  EXPECT_EQ(SimdPhase32fcTable[level](x.data(), angle.data(), len), 0);
  // The reference starts from the floats already rounded, not from direction, so that only the
  // error of the kernel is measured.
  for (int i = 0; i < len; i++) ASSERT_NEAR(angle[i], std::atan2(double{x[2 * i + 1]}, double{x[2 * i]}), 1e-6) << i;
  // The results may take the place of the first numbers.
  EXPECT_EQ(SimdPhase32fcTable[level](x.data(), x.data(), len), 0);
  // Only the first half of x holds angles; what follows is left of the old input.
  x.resize(len);
  EXPECT_EQ(x, angle);
}

TEST_P(SimdConvertTest, PhasesOfSpecialNumbers) {
  constexpr float pi = std::numbers::pi_v<float>;
  const struct {
    float re, im, angle;
  } cases[] = {
      {0, 0, 0},       {0, -0.f, -0.f}, {-0.f, 0, pi},  {-0.f, -0.f, -pi},   {-5, 0, pi},
      {-5, -0.f, -pi}, {5, -0.f, -0.f}, {0, 3, pi / 2}, {-0.f, -3, -pi / 2},
  };
  // The case under test is always the last pair and the ones before it are (1, 1), whose angle is
  // pi / 4. As the length grows, the case falls into different places of a vector or into the
  // remainder.
  for (int len = 1; len <= 9; len++) {
    for (const auto& c : cases) {
      std::vector<float> x(2 * len, 1), angle(len);
      x[2 * len - 2] = c.re;
      x[2 * len - 1] = c.im;
      EXPECT_EQ(SimdPhase32fcTable[level](x.data(), angle.data(), len), 0);
      // Bits are compared because 0 and -0 are equal as floats, yet the sign of a zero imaginary
      // part decides between pi and -pi.
      EXPECT_EQ(std::bit_cast<uint32_t>(angle.back()), std::bit_cast<uint32_t>(c.angle)) << c.re << " " << c.im;
      EXPECT_NEAR(angle[0], len == 1 ? c.angle : pi / 4, 1e-6);
    }
  }
  for (const auto& [re, im] : {std::pair(infinity, 1.f), {1.f, -infinity}, {infinity, infinity}, {nan, 0.f}}) {
    const float x[] = {re, im};
    float angle;
    EXPECT_EQ(SimdPhase32fcTable[level](x, &angle, 1), 0);
    // The generic level finds an angle for infinite parts, whereas the others give NaN. A NaN part
    // gives NaN at every level.
    EXPECT_EQ(std::isnan(angle), level != SimdLevelGeneric || std::isnan(re)) << re << " " << im;
  }
}

TEST_P(SimdConvertTest, ChecksThePointersFirst) {
  const int16_t shorts[] = {1};
  const int32_t integer = 1;
  float x[] = {7, 7};
  EXPECT_EQ(SimdConvert16sTo32fTable[level](nullptr, x, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdConvert16sTo32fTable[level](shorts, x, 0), SimdStatusSizeError);
  EXPECT_EQ(SimdConvert32sTo32fTable[level](&integer, nullptr, 1), SimdStatusNullPointer);
  EXPECT_EQ(SimdConvert32sTo32fTable[level](&integer, x, -1), SimdStatusSizeError);
  EXPECT_EQ(SimdMulComplex32fcTable[level](x, nullptr, x, 1), SimdStatusNullPointer);
  EXPECT_EQ(SimdMulComplex32fcTable[level](x, x, x, 0), SimdStatusSizeError);
  EXPECT_EQ(SimdPhase32fcTable[level](nullptr, x, 1), SimdStatusNullPointer);
  EXPECT_EQ(SimdPhase32fcTable[level](x, x, 0), SimdStatusSizeError);
  // Refused calls must leave the destination as it was.
  EXPECT_THAT(x, ElementsAre(7, 7));
}

TEST(SimdPhase, TakesSeparateParts) {
  const float re[] = {1, -1, 0, 2, 1}, im[] = {0, 0, 1, 2, -1};
  float angle[5];
  SimdPhase32fKernel(re, im, angle, 5);
  for (int i = 0; i < 5; i++) EXPECT_NEAR(angle[i], std::atan2(im[i], re[i]), 1e-6);
}

// A braced list tells the compiler nothing about its element type, so From and To are both taken
// from the kernel, and the values are converted to what it reads.
template <class From, class To>
std::vector<To> Widened(void (&kernel)(const From*, To*, int), std::vector<From> src) {
  std::vector<To> dst(src.size());
  kernel(src.data(), dst.data(), static_cast<int>(src.size()));
  return dst;
}

TEST(SimdWiden, KeepsTheSign) {
  EXPECT_THAT(Widened(SimdConvert8sTo32fKernel, {-128, -1, 127}), ElementsAre(-128, -1, 127));
  // 128 and 32768 have the top bit set and would come out negative if the unsigned types were
  // widened as signed ones.
  EXPECT_THAT(Widened(SimdConvert8uTo32fKernel, {0, 128, 255}), ElementsAre(0, 128, 255));
  EXPECT_THAT(Widened(SimdConvert16uTo32fKernel, {0, 32768, 65535}), ElementsAre(0, 32768, 65535));
  EXPECT_THAT(Widened(SimdConvert32sTo64fKernel, {INT32_MIN, INT32_MAX}), ElementsAre(-2147483648., 2147483647.));
}

// The source is multiplied by 2 to the power of -scaleFactor before it is rounded, so a positive
// factor makes the results smaller.
template <class From, class To>
std::vector<To> Narrowed(void (&kernel)(const From*, To*, int, int, int), std::vector<From> src, int roundMode,
                         int scaleFactor = 0) {
  std::vector<To> dst(src.size());
  kernel(src.data(), dst.data(), static_cast<int>(src.size()), roundMode, scaleFactor);
  return dst;
}

TEST(SimdNarrow, RoundsScalesAndLimits) {
  // 2.5 and 3.5 are ties that go to the even neighbours 2 and 4, while 2.9 tells rounding from
  // cutting off.
  const std::vector<float> halves = {2.5f, 3.5f, -2.5f, 2.9f, -2.9f};
  EXPECT_THAT(Narrowed(SimdConvert32fTo16sKernel, halves, SimdRoundNear), ElementsAre(2, 4, -2, 3, -3));
  EXPECT_THAT(Narrowed(SimdConvert32fTo16sKernel, halves, SimdRoundZero), ElementsAre(2, 3, -2, 2, -2));
  // 5 and 7 are halved to 2.5 and 3.5 before rounding. In the next check 1.3 is multiplied by 4,
  // and 5.2 gives 5.
  EXPECT_THAT(Narrowed(SimdConvert32fTo16sKernel, {5, 7}, SimdRoundNear, 1), ElementsAre(2, 4));
  EXPECT_THAT(Narrowed(SimdConvert32fTo16sKernel, {1.3f}, SimdRoundNear, -2), ElementsAre(5));
  // INT_MIN has no positive counterpart in an int, so negating the factor would overflow. The
  // result must still be the limit on the side of the sign, and INT_MAX must give 0.
  EXPECT_THAT(Narrowed(SimdConvert32fTo16sKernel, {1, -1}, SimdRoundNear, INT_MIN), ElementsAre(32767, -32768));
  EXPECT_THAT(Narrowed(SimdConvert32fTo16sKernel, {1}, SimdRoundNear, INT_MAX), ElementsAre(0));

  // Values beyond the target type stop at its nearest limit, and NaN of either sign becomes 0.
  // 40000 is too large for a signed 16-bit number but fits an unsigned one.
  const std::vector<float> large = {40000, -40000, 3e9f, -3e9f, infinity, -infinity, nan, -nan};
  EXPECT_THAT(Narrowed(SimdConvert32fTo8sKernel, large, SimdRoundNear),
              ElementsAre(127, -128, 127, -128, 127, -128, 0, 0));
  EXPECT_THAT(Narrowed(SimdConvert32fTo8uKernel, large, SimdRoundNear), ElementsAre(255, 0, 255, 0, 255, 0, 0, 0));
  EXPECT_THAT(Narrowed(SimdConvert32fTo16sKernel, large, SimdRoundZero),
              ElementsAre(32767, -32768, 32767, -32768, 32767, -32768, 0, 0));
  EXPECT_THAT(Narrowed(SimdConvert32fTo16uKernel, large, SimdRoundNear),
              ElementsAre(40000, 0, 65535, 0, 65535, 0, 0, 0));
  EXPECT_THAT(Narrowed(SimdConvert32fTo32sKernel, large, SimdRoundNear),
              ElementsAre(40000, -40000, INT32_MAX, INT32_MIN, INT32_MAX, INT32_MIN, 0, 0));
  // 2147483520 is the largest float below 2^31 and must pass unchanged, while 2^31 itself has to
  // be limited.
  EXPECT_THAT(Narrowed(SimdConvert32fTo32sKernel, {2147483520, 0x1p31f, -0x1p31f}, SimdRoundNear),
              ElementsAre(2147483520, INT32_MAX, INT32_MIN));
  // 2147483647.5 rounds up to 2^31 and is limited, but -2147483648.5 goes to the even -2147483648,
  // which fits. Towards zero, 2147483647.9 is simply cut to the maximum.
  EXPECT_THAT(
      Narrowed(SimdConvert64fTo32sKernel, {2147483647.5, -2147483648.5, -2147483649, 1e300, nan, 2.5}, SimdRoundNear),
      ElementsAre(INT32_MAX, INT32_MIN, INT32_MIN, INT32_MAX, 0, 2));
  EXPECT_THAT(Narrowed(SimdConvert64fTo32sKernel, {2147483647.9, -2147483648.9, -2.9}, SimdRoundZero),
              ElementsAre(INT32_MAX, INT32_MIN, -2));
}

TEST(SimdNarrow, GivesTheThreadItsModesBack) {
  // 0x6000 are the rounding bits of MXCSR, here set towards zero, and the remaining bits mask the
  // exceptions. Bit 0 is the flag of an invalid operation.
  constexpr unsigned towardsZero = 0x7F80, invalid = 1;
  const float x[] = {2.7f, nan, 1e30f};
  int16_t y[3];
  const unsigned before = _mm_getcsr();
  _mm_setcsr(towardsZero);
  // The requested mode must win over that of the thread, so 2.7 gives 3. Afterwards the thread
  // must have its own rounding back, with no invalid flag left behind by NaN or 1e30.
  SimdConvert32fTo16sKernel(x, y, 3, SimdRoundNear, 0);
  const unsigned after = _mm_getcsr();
  // Restored before any expectation is checked, so that later code does not run with the changed
  // rounding.
  _mm_setcsr(before);
  EXPECT_THAT(y, ElementsAre(3, 0, 32767));
  EXPECT_EQ(after & (0x6000 | invalid), towardsZero & 0x6000);
}

TEST(SimdHalf, ComesBackFromFloat) {
  std::vector<uint16_t> halves(65536), back(65536);
  std::iota(halves.begin(), halves.end(), 0);
  std::vector<float> floats(65536);
  // All 65536 bit patterns are converted. A float holds each half exactly, so numbers must return
  // unchanged in both modes.
  SimdConvert16fTo32fKernel(halves.data(), floats.data(), 65536);
  EXPECT_EQ(floats[1], 0x1p-24f);
  EXPECT_EQ(floats[0x7BFF], 65504);
  EXPECT_EQ(std::bit_cast<uint32_t>(floats[0xFE01]), 0xFFC02000);
  for (const int mode : {SimdRoundNear, SimdRoundZero}) {
    SimdConvert32fTo16fKernel(floats.data(), back.data(), 65536, mode);
    for (int i = 0; i < 65536; i++) {
      // An exponent of all ones is 0x7C00 without the sign; anything above it has mantissa bits
      // and is NaN.
      const bool isNan = (i & 0x7FFF) > 0x7C00;
      // Near sets all bits below the sign, while zero only sets the quiet bit and keeps the
      // payload: 0xFC01 returns as 0xFFFF or as 0xFE01.
      ASSERT_EQ(back[i], !isNan ? i : mode == SimdRoundNear ? i | 0x7FFF : i | 0x0200) << std::hex << i;
    }
  }
}

TEST(SimdHalf, RoundsFloatsAndIntegers) {
  const struct {
    // Given as bits so that the NaN patterns can be written exactly. 1.00048828125 lies halfway
    // between the halves 0x3C00 and 0x3C01 and goes to the even one. 65520 is halfway from 65504,
    // the largest half, to 65536 and becomes infinity, whereas rounding towards zero stops at
    // 65504.
    uint32_t x;
    uint16_t near, zero;
  } cases[] = {
      {std::bit_cast<uint32_t>(1.00048828125f), 0x3C00, 0x3C00},
      {std::bit_cast<uint32_t>(1.00146484375f), 0x3C02, 0x3C01},
      {std::bit_cast<uint32_t>(0.1f), 0x2E66, 0x2E66},
      {std::bit_cast<uint32_t>(65519.f), 0x7BFF, 0x7BFF},
      {std::bit_cast<uint32_t>(65520.f), 0x7C00, 0x7BFF},
      {std::bit_cast<uint32_t>(-1e5f), 0xFC00, 0xFBFF},
      {std::bit_cast<uint32_t>(infinity), 0x7C00, 0x7C00},
      {0x7F800001, 0x7FFF, 0x7E00},
      {0x7FA00000, 0x7FFF, 0x7F00},
      {0x33000108, 0x0000, 0x0000},  // Rounded twice.
      {std::bit_cast<uint32_t>(0x3p-25f), 0x0002, 0x0001},
  };
  for (const auto& c : cases) {
    const float x = std::bit_cast<float>(c.x);
    uint16_t near, zero;
    SimdConvert32fTo16fKernel(&x, &near, 1, SimdRoundNear);
    SimdConvert32fTo16fKernel(&x, &zero, 1, SimdRoundZero);
    EXPECT_EQ(near, c.near) << std::hex << c.x;
    EXPECT_EQ(zero, c.zero) << std::hex << c.x;
  }
  // From 2048 on halves are 2 apart, so 2051 becomes 2052 or, towards zero, 2050. 32767 becomes
  // 32768 or 32752, as the step there is 16.
  const int16_t integers[] = {0, 1, -1, 2051, 32767, -32768};
  uint16_t halves[6];
  SimdConvert16sTo16fKernel(integers, halves, 6, SimdRoundNear);
  EXPECT_THAT(halves, ElementsAre(0, 0x3C00, 0xBC00, 0x6802, 0x7800, 0xF800));
  SimdConvert16sTo16fKernel(integers, halves, 6, SimdRoundZero);
  EXPECT_THAT(halves, ElementsAre(0, 0x3C00, 0xBC00, 0x6801, 0x77FF, 0xF800));
}

TEST(SimdHalf, BecomesAnInteger) {
  const struct {
    uint16_t half;
    // Divides by 2 to this power before rounding: 65504 with a factor of 16 is just below 1 and
    // gives 1 or 0. With -24 the smallest half, 2^-24, becomes exactly 1. Infinities stay at the
    // limits and NaN stays 0 whatever the factor.
    int scaleFactor;
    int16_t near, zero;
  } cases[] = {
      {0x3C00, 0, 1, 1},         {0x3800, 0, 0, 0},   {0x3E00, 0, 2, 1},          {0x7BFF, 0, 32767, 32767},
      {0x7BFF, 1, 32752, 32752}, {0x7BFF, 16, 1, 0},  {0x7BFF, 17, 0, 0},         {0x0001, -24, 1, 1},
      {0x0001, -23, 0, 0},       {0x8000, -20, 0, 0}, {0x7C00, 17, 32767, 32767}, {0xFC00, -20, -32768, -32768},
      {0x7E00, 5, 0, 0},
  };
  for (const auto& c : cases) {
    int16_t near, zero;
    SimdConvert16fTo16sKernel(&c.half, &near, 1, SimdRoundNear, c.scaleFactor);
    SimdConvert16fTo16sKernel(&c.half, &zero, 1, SimdRoundZero, c.scaleFactor);
    EXPECT_EQ(near, c.near) << std::hex << c.half << " " << c.scaleFactor;
    EXPECT_EQ(zero, c.zero) << std::hex << c.half << " " << c.scaleFactor;
  }
}

template <class Element>
class SimdReverseOf : public testing::Test {};
using Elements = testing::Types<uint8_t, uint16_t, uint32_t>;
TYPED_TEST_SUITE(SimdReverseOf, Elements);

TYPED_TEST(SimdReverseOf, TurnsVectorsOfAnyLengthAround) {
  // The longest vector counts from 1 to 140, which still fits a byte, so no value occurs twice and
  // a misplaced element is noticed. Odd lengths have a middle element that must stay where it is.
  for (const int len : {1, 2, 3, 16, 33, 140}) {
    std::vector<TypeParam> x(len);
    std::iota(x.begin(), x.end(), 1);
    const std::vector<TypeParam> reversed(x.rbegin(), x.rend());
    Unaligned<TypeParam> copy(std::vector<TypeParam>(len), 1), inPlace(x, 3);
    SimdReverse<TypeParam>(x.data(), copy, len);
    SimdReverseInPlace<TypeParam>(inPlace, len);
    EXPECT_EQ(copy.Values(), reversed);
    EXPECT_EQ(inPlace.Values(), reversed);
    EXPECT_TRUE(copy.BordersUntouched() && inPlace.BordersUntouched());
  }
}

TEST(SimdReverse, Checks) {
  uint32_t x[] = {1, 2}, y[2];
  EXPECT_EQ(SimdReverse32u(nullptr, y, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdReverse32u(x, y, 0), SimdStatusSizeError);
  EXPECT_EQ(SimdReverse32u(x, y, 2), 0);
  EXPECT_THAT(y, ElementsAre(2, 1));
  EXPECT_EQ(SimdReverseInPlace32u(nullptr, 1), SimdStatusNullPointer);
  EXPECT_EQ(SimdReverseInPlace32u(x, -1), SimdStatusSizeError);
  // y was filled from x by the call above, so x may now be turned around itself.
  EXPECT_EQ(SimdReverseInPlace32u(x, 2), 0);
  EXPECT_THAT(x, ElementsAre(2, 1));
}

}  // namespace
