/*
 * Checks the searches for minimum and maximum, the elementwise maximum and the magnitude of
 * complex numbers at the level under test. The standard algorithms or numbers that come out exact
 * give the expected results, and the kernels are reached through the dispatch tables with
 * GetParam() as index. Ties, NaN, signed zeros and denormals get their own checks, because there
 * the result depends on how a kernel compares and not only on the values.
 */
#include <sys/mman.h>
#include <unistd.h>
#include <xmmintrin.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>

#include "vector/SimdLevelTest.h"
#include "vector/Unaligned.h"

namespace {

class SimdExtremes : public SimdLevelTest {};
SIMD_EVERY_LEVEL(SimdExtremes);

using Floats = std::vector<float>;
const float nan = std::numeric_limits<float>::quiet_NaN();
const float infinity = std::numeric_limits<float>::infinity();

TEST_P(SimdExtremes, AreFoundAtTheirFirstPlace) {
  const int level = GetParam();
  std::minstd_rand random(9);
  for (const int len : {1, 2, 7, 8, 15, 16, 33, 34, 35, 100, 2048, 2056, 2090, 5000})
    for (int round = 0; round < 40; round++) {
      // Few different values, so that most extremes occur more than once.
      Floats values(len);
      // Odd rounds draw from 40 values, -20 to 19, and even rounds from 100000. All are whole
      // numbers that a float holds exactly.
      for (float& value : values) value = static_cast<float>(random() % (round % 2 ? 40 : 100000)) - 20;
      // Both standard algorithms return the first of several equal extremes, which is the place
      // the kernels must report.
      const int smallest = std::min_element(values.begin(), values.end()) - values.begin();
      const int largest = std::max_element(values.begin(), values.end()) - values.begin();
      Unaligned<float> src(values, round % 16);
      SCOPED_TRACE(testing::Message() << len << " elements, round " << round);

      float min = 0, max = 0;
      int index = -1;
      EXPECT_EQ(SimdMin32fTable[level](src, len, &min), SimdStatusOk);
      EXPECT_EQ(SimdMax32fTable[level](src, len, &max), SimdStatusOk);
      EXPECT_EQ(min, values[smallest]);
      EXPECT_EQ(max, values[largest]);
      // Cleared so that results left by the two calls before cannot pass for those of the combined
      // kernel.
      min = max = 0;
      EXPECT_EQ(SimdMinMax32fTable[level](src, len, &min, &max), SimdStatusOk);
      EXPECT_EQ(min, values[smallest]);
      EXPECT_EQ(max, values[largest]);
      EXPECT_EQ(SimdMinIndex32fTable[level](src, len, &min, &index), SimdStatusOk);
      EXPECT_EQ(min, values[smallest]);
      EXPECT_EQ(index, smallest);
      EXPECT_EQ(SimdMaxIndex32fTable[level](src, len, &max, &index), SimdStatusOk);
      EXPECT_EQ(max, values[largest]);
      ASSERT_EQ(index, largest);
    }
}

TEST_P(SimdExtremes, KeepNanAtTheStartAsTheExtreme) {
  for (const int len : {1, 20, 100}) {
    Floats values(len, 2);
    // No comparison with NaN is true, so nothing that follows can replace it as the smallest so
    // far.
    values[0] = nan;
    float min = 0;
    int index = -1;
    SimdMinIndex32fTable[GetParam()](values.data(), len, &min, &index);
    EXPECT_TRUE(std::isnan(min));
    EXPECT_EQ(index, 0);
  }
}

// Audio hosts let their threads treat denormals as zero, and then the maximum of a vector can be a zero that it does
// not hold. The vector ends where its memory does, so that a search past its end would crash.
TEST_P(SimdExtremes, AreFoundWhereDenormalsAreZero) {
  const size_t page = sysconf(_SC_PAGESIZE);
  char* const memory =
      static_cast<char*>(mmap(nullptr, 2 * page, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
  ASSERT_NE(memory, MAP_FAILED);
  // The second page may not be touched at all. The 64 floats end exactly where it begins, so
  // reading even one element too many stops the test.
  ASSERT_EQ(mprotect(memory + page, page, PROT_NONE), 0);
  float* const values = reinterpret_cast<float*>(memory + page) - 64;
  std::fill_n(values, 64, 1e-40f);
  // The first element is smaller than the rest, so the maximum is first found at index 1 and not
  // at the initial place.
  values[0] = -1;

  const unsigned control = _mm_getcsr();
  // 0x0040 is the bit of MXCSR that makes the thread read denormals such as 1e-40 as zero. It is
  // taken back right after the call, before the expectations run.
  _mm_setcsr(control | 0x0040);
  float max = -2;
  int index = -1;
  const int status = SimdMaxIndex32fTable[GetParam()](values, 64, &max, &index);
  _mm_setcsr(control);

  EXPECT_EQ(status, SimdStatusOk);
  EXPECT_EQ(index, 1);
  munmap(memory, 2 * page);
}

TEST_P(SimdExtremes, MaxEveryKeepsWhatIsNotSmaller) {
  // At least four elements are needed, as the special cases take the first four places.
  for (const int len : {4, 12, 40}) {
    Floats src(len, 3), dst(len, 5), expected(len, 5);
    src[0] = 7, expected[0] = 7;
    // An element is replaced only if the source compares greater. NaN on either side therefore
    // leaves dst alone, and so does 0 against -0.0, as the two are equal.
    src[1] = nan;
    dst[2] = nan, expected[2] = nan;
    src[3] = 0, dst[3] = -0.0f, expected[3] = -0.0f;
    EXPECT_EQ(SimdMaxEveryInPlace32fTable[GetParam()](src.data(), dst.data(), len), SimdStatusOk);
    EXPECT_TRUE(SameBits(dst, expected));
  }
}

TEST_P(SimdExtremes, MagnitudeTakesPairsAtAnyAddress) {
  for (int len = 1; len < 18; len++)
    for (size_t offset = 0; offset < 16; offset++) {
      Floats pairs, expected;
      for (int i = 0; i < len; i++) {
        // 3, 4 and 5 times the same number form a right triangle, so each magnitude is a whole
        // number and can be compared exactly.
        pairs.insert(pairs.end(), {3.0f * i, -4.0f * i});
        expected.push_back(5.0f * i);
      }
      Unaligned<float> src(pairs, 15 - offset), dst(Floats(len), offset);
      EXPECT_EQ(SimdMagnitude32fcTable[GetParam()](src, dst, len), SimdStatusOk);
      EXPECT_EQ(dst.Values(), expected);
      EXPECT_TRUE(dst.BordersUntouched());
    }
  // An infinite part makes the magnitude infinite whatever its sign. 1e30 squared is 1e60, far
  // beyond the largest float of about 3.4e38.
  const float odd[] = {nan, 1, -infinity, 1, 1e30f, 0};
  float result[3];
  SimdMagnitude32fcTable[GetParam()](odd, result, 3);
  EXPECT_TRUE(std::isnan(result[0]));
  EXPECT_EQ(result[1], infinity);
  // The generic level squares in double precision.
  EXPECT_EQ(result[2], GetParam() == SimdLevelGeneric ? 1e30f : infinity);
}

TEST_P(SimdExtremes, RefuseNullBeforeLengths) {
  const int level = GetParam();
  float x = 7, y = 7;
  int index = 7;
  EXPECT_EQ(SimdMin32fTable[level](&x, 0, nullptr), SimdStatusNullPointer);
  EXPECT_EQ(SimdMax32fTable[level](nullptr, 0, &y), SimdStatusNullPointer);
  EXPECT_EQ(SimdMinMax32fTable[level](&x, 0, &y, nullptr), SimdStatusNullPointer);
  EXPECT_EQ(SimdMaxIndex32fTable[level](&x, 0, nullptr, &index), SimdStatusNullPointer);
  EXPECT_EQ(SimdMaxEveryInPlace32fTable[level](&x, nullptr, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdMagnitude32fcTable[level](nullptr, &y, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdMinMax32fTable[level](&x, 0, &y, &y), SimdStatusSizeError);
  EXPECT_EQ(SimdMaxIndex32fTable[level](&x, 0, &y, &index), SimdStatusSizeError);
  // The index is optional: without it the call goes on to check the length, and the last call of
  // this test succeeds. The pointer for the value is required.
  EXPECT_EQ(SimdMaxIndex32fTable[level](&x, 0, &y, nullptr), SimdStatusSizeError);
  EXPECT_EQ(SimdMagnitude32fcTable[level](&x, &y, -1), SimdStatusSizeError);
  // Neither result may be written by a refused call, so both still hold their first values.
  EXPECT_EQ(y, 7);
  EXPECT_EQ(index, 7);
  EXPECT_EQ(SimdMaxIndex32fTable[level](&x, 1, &y, nullptr), SimdStatusOk);
}

}  // namespace
