/*
 * Runs float kernels at the level under test, which GetParam() gives as an index into the dispatch
 * tables, and compares them with scalar arithmetic, mostly bit for bit. The operations table
 * brings kernels of different signatures to one form, so that the tests of addresses and of
 * refused arguments can loop over them. The other tests call the tables directly, for behaviour
 * that depends on length, special constants, overlapping buffers or the order of additions. Where
 * levels give different results, the test picks its expectation by level.
 */
#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <random>

#include "vector/SimdLevelTest.h"
#include "vector/Unaligned.h"
#include "vector/memory/copiesAndThresholds.h"

namespace {

class SimdArithmetic : public SimdLevelTest {};
SIMD_EVERY_LEVEL(SimdArithmetic);

using Floats = std::vector<float>;
const float nan = std::numeric_limits<float>::quiet_NaN();
const float infinity = std::numeric_limits<float>::infinity();

// The same seed gives the same values again, so two sources need two seeds to differ.
Floats Noise(int len, int seed) {
  std::minstd_rand random(seed);
  std::uniform_real_distribution<float> distribution(-4, 4);
  Floats values(len);
  for (float& value : values) value = distribution(random);
  return values;
}

// Every operation as one that takes two sources and leaves its result in dst, which begins as a copy of b.
struct Operation {
  const char* name;
  int (*run)(int level, const float* a, const float* b, float* dst, int len);
  float (*expected)(float a, float b);
};
// The subtractions take the first source from the second: a = 1 and b = 3 give 2. In-place kernels
// get no b, since dst already holds its values; those that also ignore a work on dst alone.
const Operation operations[] = {
    {"Add", [](int l, auto a, auto b, auto dst, int len) { return SimdAdd32fTable[l](a, b, dst, len); },
     [](float a, float b) { return a + b; }},
    {"Sub", [](int l, auto a, auto b, auto dst, int len) { return SimdSub32fTable[l](a, b, dst, len); },
     [](float a, float b) { return b - a; }},
    {"AddInPlace", [](int l, auto a, auto, auto dst, int len) { return SimdAddInPlace32fTable[l](a, dst, len); },
     [](float a, float b) { return a + b; }},
    {"SubInPlace", [](int l, auto a, auto, auto dst, int len) { return SimdSubInPlace32fTable[l](a, dst, len); },
     [](float a, float b) { return b - a; }},
    {"AddConst", [](int l, auto a, auto, auto dst, int len) { return SimdAddConst32fTable[l](a, 0.3f, dst, len); },
     [](float a, float) { return a + 0.3f; }},
    {"AddConstInPlace",
     [](int l, auto, auto, auto dst, int len) { return SimdAddConstInPlace32fTable[l](0.3f, dst, len); },
     [](float, float b) { return b + 0.3f; }},
    {"MulConstInPlace",
     [](int l, auto, auto, auto dst, int len) { return SimdMulConstInPlace32fTable[l](0.3f, dst, len); },
     [](float, float b) { return b * 0.3f; }},
    {"Abs", [](int l, auto a, auto, auto dst, int len) { return SimdAbs32fTable[l](a, dst, len); },
     [](float a, float) { return std::fabs(a); }},
    {"AbsInPlace", [](int l, auto, auto, auto dst, int len) { return SimdAbsInPlace32fTable[l](dst, len); },
     [](float, float b) { return std::fabs(b); }},
    {"Square", [](int l, auto a, auto, auto dst, int len) { return SimdSquare32fTable[l](a, dst, len); },
     [](float a, float) { return a * a; }},
    {"SquareInPlace", [](int l, auto, auto, auto dst, int len) { return SimdSquareInPlace32fTable[l](dst, len); },
     [](float, float b) { return b * b; }},
    {"ThresholdBelow",
     [](int l, auto, auto, auto dst, int len) { return SimdThresholdBelowInPlace32fTable[l](dst, len, 1); },
     [](float, float b) { return b < 1 ? 1 : b; }},
    {"ThresholdAbove",
     [](int l, auto, auto, auto dst, int len) { return SimdThresholdAboveInPlace32fTable[l](dst, len, 1); },
     [](float, float b) { return b > 1 ? 1 : b; }},
};

// The offsets are in bytes, so most of them split even a single float across its natural boundary.
// The second source and dst move in opposite directions: with offset 3, dst is 3 bytes off and b
// 12, so aligning one does not align the other.
TEST_P(SimdArithmetic, GivesEveryElementAtAnyAddress) {
  for (const Operation& operation : operations)
    for (const int len : {1, 2, 3, 4, 10, 11, 12, 19, 100})
      for (size_t offset = 0; offset < 16; offset++) {
        const Floats x = Noise(len, 1), y = Noise(len, 2);
        Unaligned<float> a(x, 0), b(y, 15 - offset), dst(y, offset);
        EXPECT_EQ(operation.run(GetParam(), a, b, dst, len), SimdStatusOk);
        Floats expected(len);
        for (int i = 0; i < len; i++) expected[i] = operation.expected(x[i], y[i]);
        ASSERT_TRUE(SameBits(dst.Values(), expected) && dst.BordersUntouched())
            << operation.name << ", " << len << " elements, " << offset << " bytes off";
      }
}

TEST_P(SimdArithmetic, RefusesNullBeforeLengths) {
  float x[2] = {3, 4};
  for (const Operation& operation : operations) {
    EXPECT_EQ(operation.run(GetParam(), nullptr, nullptr, nullptr, 0), SimdStatusNullPointer) << operation.name;
    EXPECT_EQ(operation.run(GetParam(), x, x, x, 0), SimdStatusSizeError) << operation.name;
    EXPECT_EQ(operation.run(GetParam(), x, x, x, -1), SimdStatusSizeError) << operation.name;
  }
  // A factor of 1 or a summand of 0 leaves the elements as they are, but the length must still be
  // checked before such a shortcut returns success.
  EXPECT_EQ(SimdMulConstInPlace32fTable[GetParam()](1, x, 0), SimdStatusSizeError);
  EXPECT_EQ(SimdAddConstInPlace32fTable[GetParam()](0, x, 0), SimdStatusSizeError);
  EXPECT_EQ(x[0], 3);
}

// Long sums are written past the cache; 43,696 and 87,384 elements are the first that are.
TEST_P(SimdArithmetic, SumsLongVectors) {
  // One length just below each limit and one three elements above its first long length, so that a
  // remainder follows the long path too.
  for (const int len : {43695, 43699, 87383, 87387}) {
    const Floats x = Noise(len, 3), y = Noise(len, 4);
    // The extra element stays 0 in both vectors, so a write one place past the end shows up as a
    // difference.
    Floats sum(len + 1), expected(len + 1);
    for (int i = 0; i < len; i++) expected[i] = x[i] + y[i];
    SimdAdd32fTable[GetParam()](x.data(), y.data(), sum.data(), len);
    EXPECT_TRUE(SameBits(sum, expected)) << len;
  }
}

TEST_P(SimdArithmetic, TreatsSpecialConstantsApart) {
  const Floats odd = {-0.0f, nan, -infinity, 2, std::bit_cast<float>(0xFFC12345u), 0, 1, -1, 3, 4, 5, 6, 7};
  const int len = static_cast<int>(odd.size()), level = GetParam();
  // Adding a zero must not touch the elements: real addition would turn -0.0 + 0.0 into +0.0.
  // Multiplying by a zero of either sign must give +0.0 everywhere, even for NaN and infinity,
  // where real multiplication would give NaN.
  for (const float zero : {0.0f, -0.0f}) {
    Floats x = odd, y(len);
    SimdAddConstInPlace32fTable[level](zero, x.data(), len);
    SimdAddConst32fTable[level](odd.data(), zero, y.data(), len);
    EXPECT_TRUE(SameBits(x, odd) && SameBits(y, odd));
    SimdMulConstInPlace32fTable[level](zero, x.data(), len);
    EXPECT_TRUE(SameBits(x, Floats(len)));
  }
  Floats x = odd;
  SimdMulConstInPlace32fTable[level](1, x.data(), len);
  EXPECT_TRUE(SameBits(x, odd));
  SimdMulConstInPlace32fTable[level](nan, x.data(), len);
  for (const float value : x) EXPECT_TRUE(std::isnan(value));
  x = odd;
  SimdAbsInPlace32fTable[level](x.data(), len);
  // Only the sign bit goes: -0.0 becomes +0.0, and the NaN 0xFFC12345 keeps its payload as
  // 0x7FC12345.
  EXPECT_EQ(std::bit_cast<uint32_t>(x[0]), 0u);
  EXPECT_EQ(x[2], infinity);
  EXPECT_EQ(std::bit_cast<uint32_t>(x[4]), 0x7FC12345u);
}

TEST_P(SimdArithmetic, AddsProductsInAscendingOrder) {
  const auto addProduct = SimdAddProduct32fTable[GetParam()];
  // The exact square of 1 + e is 1 + 2e + e*e. Adding -(1 + 2e) leaves e*e, which is 2^-46 as e is
  // 2^-23. If the product is first rounded to float, e*e is lost and the sum is 0.
  const float e = std::numeric_limits<float>::epsilon();
  for (const int len : {1, 30}) {
    const Floats a(len, 1 + e);
    Floats sum(len, -(1 + 2 * e));
    addProduct(a.data(), a.data(), sum.data(), len);
    // The generic level rounds once, the others after the product too.
    EXPECT_TRUE(SameBits(sum, Floats(len, GetParam() == SimdLevelGeneric ? 0x1p-46f : 0.0f)));
  }
  // Each step sees what the one before it wrote.
  Floats x(41, 1);
  // The destination lies one element behind the source, so x[1] = 1 + 1 = 2, then x[2] = 1 + 2 =
  // 3, and so on to 41. A kernel that loaded several elements before storing would read old ones
  // and give 2 for x[2]. The second round repeats this with the other source overlapping.
  const Floats ones(40, 1);
  addProduct(x.data(), ones.data(), x.data() + 1, 40);
  for (int k = 0; k <= 40; k++) EXPECT_EQ(x[k], k + 1);
  x.assign(41, 1);
  addProduct(ones.data(), x.data(), x.data() + 1, 40);
  for (int k = 0; k <= 40; k++) EXPECT_EQ(x[k], k + 1);
  // Here the sources are one element ahead of the destination, so each step must read values not
  // yet changed: 2 + 2 * 2 = 6. Going downwards would read sums already written. The last element
  // is only read and stays 2.
  x.assign(41, 2);
  addProduct(x.data() + 1, x.data() + 1, x.data(), 40);
  EXPECT_TRUE(std::all_of(x.begin(), x.end() - 1, [](float value) { return value == 6; }));
}

TEST_P(SimdArithmetic, ThresholdsTreatNanAndZeroByLevel) {
  const bool generic = GetParam() == SimdLevelGeneric;
  Floats x = {-0.0f, nan, -3, 7};
  // The generic level replaces an element only if it compares below the limit, so -0.0 and NaN
  // stay. The others act like a maximum instruction with the limit as second operand, which
  // returns that operand for NaN and for two zeros.
  const Floats raised = generic ? Floats{-0.0f, x[1], 0, 7} : Floats{0, 0, 0, 7};
  SimdThresholdBelowInPlace32fTable[GetParam()](x.data(), 4, 0);
  EXPECT_TRUE(SameBits(x, raised));

  x = {-0.0f, -3, 7, infinity};
  SimdThresholdAboveInPlace32fTable[GetParam()](x.data(), 4, 0);
  EXPECT_TRUE(SameBits(x, Floats{generic ? -0.0f : 0.0f, -3, 0, 0}));

  x.assign(20, 5);
  // Nothing compares above NaN, so the generic level keeps every 5, while the others return the
  // limit itself.
  SimdThresholdAboveInPlace32fTable[GetParam()](x.data(), 20, nan);
  for (const float value : x) EXPECT_EQ(std::isnan(value), !generic);
}

TEST_P(SimdArithmetic, ThresholdsKnowTwoRelations) {
  // The relation is checked last: a null pointer or a bad length is reported even when the
  // relation is refused too.
  const auto threshold = SimdThresholdInPlace32fTable[GetParam()];
  Floats x = {1, 3};
  for (const int relation : {-1, 1, 2, 3, 5}) {
    EXPECT_EQ(threshold(nullptr, 0, 2, relation), SimdStatusNullPointer);
    EXPECT_EQ(threshold(x.data(), 0, 2, relation), SimdStatusSizeError);
    EXPECT_EQ(threshold(x.data(), 2, 2, relation), SimdStatusBadArgument);
  }
  EXPECT_EQ(x, (Floats{1, 3}));
}

// 16777216 swallows every 1 that is added to it alone, so the sum tells which products were added together.
TEST_P(SimdArithmetic, DotProductAddsInTheOrderOfItsLevel) {
  struct {
    int len;
    size_t a, b;
    // The generic sum is the exact one rounded to float. For 16 elements that is 16777231, halfway
    // between two floats, and it goes to the even one, 16777232. The other columns depend on the
    // addresses as well: the same 16 elements give SSE2 16777230 or 16777216.
    float generic, sse2, sse3, later;
  } const cases[] = {
      {1, 0, 0, 16777216, 16777216, 16777216, 16777216},  {15, 0, 0, 16777230, 16777224, 16777224, 16777224},
      {15, 1, 7, 16777230, 16777224, 16777224, 16777224}, {16, 0, 0, 16777232, 16777230, 16777230, 16777230},
      {16, 1, 1, 16777232, 16777216, 16777216, 16777224}, {33, 0, 4, 16777248, 16777240, 16777236, 16777244},
  };
  for (const auto& c : cases) {
    Floats x(c.len, 1);
    x[0] = 16777216;
    Unaligned<float> a(x, c.a), b(Floats(c.len, 1), c.b);
    float result = 0;
    EXPECT_EQ(SimdDotProduct32fTable[GetParam()](a, b, c.len, &result), SimdStatusOk);
    // The level is the index here, so the order must be that of the dispatch tables, and a new
    // level needs its own entry.
    const float expected[] = {c.generic, c.sse2, c.sse3, c.later, c.later, c.later};
    EXPECT_EQ(result, expected[GetParam()]) << c.len << " elements at " << c.a << " and " << c.b;
  }
}

TEST_P(SimdArithmetic, DotProductTakesEveryElementOnce) {
  // One counter holds both addresses: 37 puts the first source 37 / 16 = 2 bytes off and the
  // second 37 % 16 = 5. All products are small whole numbers, so the sum is exact in whatever
  // order a level adds, and can be compared with the integer one.
  for (int len = 1; len < 70; len++)
    for (size_t offset = 0; offset < 256; offset += len % 2 ? 3 : 4) {
      Floats x(len), y(len);
      int expected = 0;
      for (int i = 0; i < len; i++) {
        x[i] = static_cast<float>(i + 1);
        y[i] = static_cast<float>(i % 7 - 2);
        expected += (i + 1) * (i % 7 - 2);
      }
      Unaligned<float> a(x, offset / 16), b(y, offset % 16);
      float result = 0;
      SimdDotProduct32fTable[GetParam()](a, b, len, &result);
      ASSERT_EQ(result, expected) << len << " elements at " << offset / 16 << " and " << offset % 16;
    }
  float result = 7;
  EXPECT_EQ(SimdDotProduct32fTable[GetParam()](&result, &result, 0, nullptr), SimdStatusNullPointer);
  EXPECT_EQ(SimdDotProduct32fTable[GetParam()](&result, &result, 0, &result), SimdStatusSizeError);
  EXPECT_EQ(result, 7);
}

}  // namespace
