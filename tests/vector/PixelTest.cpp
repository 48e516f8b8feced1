/*
 * Checks the copying and filling of pixel rectangles and of the single rows below them. The
 * rectangle tests go through the fixture, which takes the copy and set entries of the level under
 * test. The row tests call the row functions directly, with the nonTemporal choice passed in where
 * there is one, and the typed ones repeat for several pixel sizes. Most results are compared as
 * whole buffers prefilled with 0xEE, so a stray write on either side counts as a failure too.
 */
#include <gmock/gmock.h>

#include <cstring>
#include <vector>

#include "SimdLevelTest.h"
#include "vector/math/pixelrow.h"

namespace {

using testing::ElementsAre;

std::vector<uint8_t> Counting(size_t size) {
  std::vector<uint8_t> bytes(size);
  // A period that is no power of two, so that nothing fits by chance.
  for (size_t i = 0; i < size; i++) bytes[i] = static_cast<uint8_t>(i % 251);
  return bytes;
}

class SimdPixelTest : public SimdLevelTest {
 protected:
  // Looked up while the fixture is constructed, which is before SetUp can skip the level. Only the
  // pointer is read here; the call waits for the test body.
  const decltype(&SimdCopy2D32u) copy = SimdCopy2D32uTable[GetParam()];
  const decltype(&SimdSet2D32u) set = SimdSet2D32uTable[GetParam()];
};
SIMD_EVERY_LEVEL(SimdPixelTest);

TEST_P(SimdPixelTest, CopiesARectangleAndNothingElse) {
  // Steps are in bytes and widths in pixels of 4 bytes. Neither step is a multiple of 4, so the
  // alignment changes from row to row, and the widest row, 21 * 4 = 84 bytes, still leaves a gap
  // of 13 before the next one in dst.
  constexpr int srcStep = 103, dstStep = 97, height = 3;
  const auto src = Counting(srcStep * height);
  for (const int width : {1, 3, 15, 16, 21}) {
    for (const int offset : {0, 1, 4}) {
      std::vector<uint8_t> dst(dstStep * height + 8, 0xEE), expected = dst;
      for (int row = 0; row < height; row++)
        std::memcpy(&expected[offset + row * dstStep], &src[row * srcStep], width * 4);
      EXPECT_EQ(copy(src.data(), srcStep, &dst[offset], dstStep, width, height), 0);
      ASSERT_EQ(dst, expected) << width << " " << offset;
    }
  }
}

TEST_P(SimdPixelTest, FollowsNegativeSteps) {
  const uint32_t src[] = {1, 2, 3, 4, 5, 6};
  uint32_t dst[6] = {};
  // Starts at the last row of dst and goes back 8 bytes, or two pixels, per row: 1, 2 land at
  // index 4, then 3, 4 at index 2 and 5, 6 at index 0.
  EXPECT_EQ(copy(src, 8, dst + 4, -8, 2, 3), 0);
  EXPECT_THAT(dst, ElementsAre(5, 6, 3, 4, 1, 2));
  const uint32_t value = 9;
  // A width of 1 touches only the first pixel of each row, indices 4, 2 and 0, so 6, 4 and 2
  // survive from the copy above.
  EXPECT_EQ(set(&value, dst + 4, -8, 1, 3), 0);
  EXPECT_THAT(dst, ElementsAre(9, 6, 9, 4, 9, 2));
}

TEST_P(SimdPixelTest, CopiesAndFillsLargeBlocks) {
  constexpr int width = 1000, height = 601;
  const auto src = Counting(width * height * 4);
  // The steps equal the row length, so the rows leave no gaps and the one extra byte is the only
  // guard behind the block.
  std::vector<uint8_t> dst(src.size() + 1, 0xEE);
  EXPECT_EQ(copy(src.data(), width * 4, dst.data(), width * 4, width, height), 0);
  EXPECT_EQ(std::memcmp(dst.data(), src.data(), src.size()), 0);
  // Four different bytes, so a fill that starts at the wrong byte of the pixel is noticed.
  const uint32_t value = 0x44332211;
  EXPECT_EQ(set(&value, dst.data(), width * 4, width, height), 0);
  for (size_t i = 0; i < src.size(); i += 4) ASSERT_EQ(std::memcmp(&dst[i], &value, 4), 0) << i;
  EXPECT_EQ(dst.back(), 0xEE);
}

TEST_P(SimdPixelTest, ChecksPointersBeforeSizes) {
  uint32_t src = 1, dst = 2;
  EXPECT_EQ(copy(nullptr, 4, &dst, 4, 0, 0), SimdStatusNullPointer);
  EXPECT_EQ(copy(&src, 4, nullptr, 4, 1, 1), SimdStatusNullPointer);
  EXPECT_EQ(copy(&src, 4, &dst, 4, 0, 1), SimdStatusSizeError);
  EXPECT_EQ(copy(&src, 4, &dst, 4, 1, -1), SimdStatusSizeError);
  EXPECT_EQ(set(nullptr, &dst, 4, 0, 1), SimdStatusNullPointer);
  EXPECT_EQ(set(&src, nullptr, 4, 1, 1), SimdStatusNullPointer);
  EXPECT_EQ(set(&src, &dst, 4, -1, 1), SimdStatusSizeError);
  EXPECT_EQ(set(&src, &dst, 4, 1, 0), SimdStatusSizeError);
  EXPECT_EQ(dst, 2u);
}

// Which of the two a block takes depends on the processor's cache; the rows must not.
TEST(SimdPixelRow, CopiesPastTheCacheToo) {
  const auto src = Counting(400);
  for (const bool nonTemporal : {false, true}) {
    // Covers every position within 16 bytes, and 16 once more as the next aligned one. The longest
    // row ends at 16 + 300, well inside the 400 bytes.
    for (size_t offset = 0; offset < 17; offset++) {
      for (const size_t bytes : {0, 1, 15, 16, 79, 80, 81, 300}) {
        std::vector<uint8_t> dst(400, 0xEE), expected = dst;
        std::memcpy(&expected[offset], &src[3], bytes);
        SimdCopyRow(&src[3], &dst[offset], bytes, nonTemporal);
        ASSERT_EQ(dst, expected) << offset << " " << bytes;
      }
    }
  }
}

template <class Size>
class SimdPixelRowOf : public testing::Test {};
using Sizes =
    testing::Types<std::integral_constant<int, 1>, std::integral_constant<int, 2>, std::integral_constant<int, 3>,
                   std::integral_constant<int, 4>, std::integral_constant<int, 6>, std::integral_constant<int, 8>,
                   std::integral_constant<int, 12>, std::integral_constant<int, 16>>;
TYPED_TEST_SUITE(SimdPixelRowOf, Sizes);

TYPED_TEST(SimdPixelRowOf, FillsInStep) {
  constexpr int size = TypeParam::value;
  // Sizes that divide 16 get 32 bytes of pattern; 3, 6 and 12 get 64, which ends in the middle of
  // a pixel. The values run from 1 to size and so never equal the 0xEE around them.
  std::vector<uint8_t> pattern(16 % size == 0 ? 32 : 64);
  for (size_t i = 0; i < pattern.size(); i++) pattern[i] = static_cast<uint8_t>(i % size + 1);
  for (const bool nonTemporal : {false, true}) {
    for (size_t offset = 0; offset < 17; offset++) {
      for (size_t bytes = 0; bytes < 240; bytes += size) {
        std::vector<uint8_t> dst(300, 0xEE), expected = dst;
        // The pattern starts with the row, whatever its address: with size 3 and offset 5, bytes
        // 5, 6 and 7 become 1, 2 and 3.
        for (size_t i = 0; i < bytes; i++) expected[offset + i] = pattern[i % size];
        SimdSetRow<size>(pattern.data(), &dst[offset], bytes, nonTemporal);
        ASSERT_EQ(dst, expected) << offset << " " << bytes;
      }
    }
  }
}

TYPED_TEST(SimdPixelRowOf, CopiesAndFillsWhatTheMaskSelects) {
  constexpr int size = TypeParam::value;
  // Any nonzero byte selects its pixel. 1 and 0x80 have no bit in common, so testing just the
  // lowest or just the highest bit would miss one of them.
  const uint8_t mask[] = {0, 1, 0x80, 0, 0xFF};
  const auto src = Counting(5 * size);
  std::vector<uint8_t> copied(5 * size, 0xEE), filled = copied, expectedCopy = copied, expectedFill = copied;
  for (const int i : {1, 2, 4}) {
    std::memcpy(&expectedCopy[i * size], &src[i * size], size);
    // A fill repeats the first pixel of src, where the copy takes the pixel at the same index.
    std::memcpy(&expectedFill[i * size], &src[0], size);
  }
  SimdCopyRowMasked<size>(src.data(), copied.data(), 5, mask);
  EXPECT_EQ(copied, expectedCopy);
  SimdSetRowMasked<size>(src.data(), filled.data(), 5, mask);
  EXPECT_EQ(filled, expectedFill);
}

TEST(SimdPixelRow, KeepsTheFourthChannel) {
  const uint8_t bytes[] = {1, 2, 3, 4, 5, 6, 7, 8};
  uint8_t to[8] = {};
  SimdCopyRowFirst3Of4x8u(bytes, to, 8);
  EXPECT_THAT(to, ElementsAre(1, 2, 3, 0, 5, 6, 7, 0));
  const uint16_t values[] = {1, 2, 3, 4, 5, 6, 7, 8};
  uint16_t toValues[8] = {};
  // The length counts channel values and not bytes: 8 values are two pixels here as in the 8-bit
  // call.
  SimdCopyRowFirst3Of4x16u(values, toValues, 8);
  EXPECT_THAT(toValues, ElementsAre(1, 2, 3, 0, 5, 6, 7, 0));
}

TEST(SimdPixelRow, MovesOneChannel) {
  uint8_t pixels[] = {1, 2, 3, 4, 5, 6, 7, 8};
  uint8_t channel[2];
  // The start address picks the channel and the length counts pixels: from pixels + 1 in steps of
  // 4 come 2 and 6.
  SimdExtractChannel8u(pixels + 1, channel, 2);
  EXPECT_THAT(channel, ElementsAre(2, 6));
  const uint8_t changed[] = {20, 60};
  SimdInsertChannel8u(changed, pixels + 3, 2);
  EXPECT_THAT(pixels, ElementsAre(1, 2, 3, 20, 5, 6, 7, 60));
}

}  // namespace
