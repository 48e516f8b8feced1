/*
 * Checks that zeroing, setting, copying and moving arrays keep the exact bits, by running the
 * table entry of each level against results built with the standard library. Unaligned arrays
 * carry the data in the first test, so that it can vary the addresses and look at the borders
 * afterwards. The other tests cover overlapping moves and the order in which bad arguments are
 * refused.
 */
#include <algorithm>
#include <bit>
#include <numeric>

#include "vector/SimdLevelTest.h"
#include "vector/Unaligned.h"
#include "vector/memory/copiesAndThresholds.h"

namespace {

class SimdMemory : public SimdLevelTest {};
SIMD_EVERY_LEVEL(SimdMemory);

// NaNs with the quiet bit clear. Arithmetic on one sets that bit, so a routine that does more than
// carry the bits shows up in SameBits.
const float signalling = std::bit_cast<float>(0x7FA12345u);
const double signalling64 = std::bit_cast<double>(0x7FF4123456789ABCu);

std::vector<float> Ramp(int len) {
  std::vector<float> values(len);
  std::iota(values.begin(), values.end(), 1.0f);
  if (len > 3) values[3] = signalling;
  return values;
}

TEST_P(SimdMemory, FillsAndCopiesAtAnyAddress) {
  const int level = GetParam();
  for (const int len : {1, 2, 3, 7, 10, 11, 15, 16, 17, 64, 1000})
    for (size_t offset = 0; offset < 16; offset++) {
      SCOPED_TRACE(testing::Message() << len << " elements, " << offset << " bytes off");
      const std::vector<float> ramp = Ramp(len);
      // The two offsets add up to 15, an odd number, so source and destination are never equally
      // far off: 15 and 0, 14 and 1, and so on.
      Unaligned<float> source(ramp, 15 - offset), dst(ramp, offset);
      Unaligned<double> dst64(std::vector<double>(len, 7), offset);

      EXPECT_EQ(SimdZero32fTable[level](dst, len), SimdStatusOk);
      EXPECT_TRUE(SameBits(dst.Values(), std::vector<float>(len)));
      EXPECT_EQ(SimdSet32fTable[level](signalling, dst, len), SimdStatusOk);
      EXPECT_TRUE(SameBits(dst.Values(), std::vector<float>(len, signalling)));
      EXPECT_EQ(SimdCopy32fTable[level](source, dst, len), SimdStatusOk);
      EXPECT_TRUE(SameBits(dst.Values(), ramp));

      EXPECT_EQ(SimdZero64fTable[level](dst64, len), SimdStatusOk);
      EXPECT_TRUE(SameBits(dst64.Values(), std::vector<double>(len)));
      EXPECT_EQ(SimdSet64fTable[level](signalling64, dst64, len), SimdStatusOk);
      EXPECT_TRUE(SameBits(dst64.Values(), std::vector<double>(len, signalling64)));
      // Widening the signalling float to double makes it quiet, so the copy is compared with
      // source64's own values and not with ramp.
      Unaligned<double> source64(std::vector<double>(ramp.begin(), ramp.end()), 15 - offset);
      EXPECT_EQ(SimdCopy64fTable[level](source64, dst64, len), SimdStatusOk);
      EXPECT_TRUE(SameBits(dst64.Values(), source64.Values()));

      EXPECT_TRUE(dst.BordersUntouched() && dst64.BordersUntouched());
    }
}

TEST_P(SimdMemory, MovesWithinOneArray) {
  const std::vector<float> ramp = Ramp(200);
  for (const int len : {1, 15, 16, 17, 100})
    for (const int from : {0, 1, 5, 40, 100})
      for (const int to : {0, 1, 3, 41, 100}) {
        std::vector<float> moved = ramp, expected = ramp;
        // Reads from the untouched ramp, so expected is right for overlaps in both directions,
        // such as 100 elements from 0 to 1 or from 5 to 3. The farthest case, 100 from 100, ends
        // exactly at element 200.
        std::copy_n(ramp.begin() + from, len, expected.begin() + to);
        EXPECT_EQ(SimdMove32fTable[GetParam()](&moved[from], &moved[to], len), SimdStatusOk);
        EXPECT_TRUE(SameBits(moved, expected)) << len << " elements from " << from << " to " << to;
      }
}

TEST_P(SimdMemory, RefusesNullBeforeLengths) {
  const int level = GetParam();
  float x = 1;
  double y = 1;
  // With a null pointer and a length of 0 both wrong, the pointer decides the status.
  EXPECT_EQ(SimdZero32fTable[level](nullptr, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdSet32fTable[level](2, nullptr, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdSet64fTable[level](2, nullptr, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdCopy32fTable[level](&x, nullptr, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdMove32fTable[level](nullptr, &x, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdCopy64fTable[level](&y, nullptr, 0), SimdStatusNullPointer);
  EXPECT_EQ(SimdZero32fTable[level](&x, 0), SimdStatusSizeError);
  EXPECT_EQ(SimdZero64fTable[level](&y, -1), SimdStatusSizeError);
  EXPECT_EQ(SimdSet32fTable[level](2, &x, 0), SimdStatusSizeError);
  EXPECT_EQ(SimdMove32fTable[level](&x, &x, -1), SimdStatusSizeError);
  EXPECT_EQ(x, 1);
  EXPECT_EQ(y, 1);
}

}  // namespace
