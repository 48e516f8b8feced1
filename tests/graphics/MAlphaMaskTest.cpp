/*
 * Loads alpha masks from bytes in memory and checks what is derived from their rows: spans, a
 * region, a bitmap and the mask taken back from it. The loading tests share one valid byte string
 * and damage copies of it. Spans reflect the rows at the time of BuildSpans, so the last test
 * calls it again after filling them.
 */
#include <gtest/gtest.h>

#include "graphics/MAlphaMask.h"
#include "graphics/MBitmap.h"
#include "support/ByteStream.h"
#include "support/Bytes.h"
#include "support/printGraphics.h"
#include "support/throws.h"

namespace {

// 17 by 18 pixels in four squares: the first counts up, the others have one value each.
Bytes StoredMask() {
  Bytes bytes;
  // The header takes 20 bytes. Squares of 16 by 16 follow, each led by its state: 1 brings 256
  // bytes, 0 a single value.
  bytes.Little32(17).Little32(18).Little16(99).Little16(99).Little32(0).Little32(0).Little32(1);
  for (int i = 0; i < 256; ++i) bytes.push_back(static_cast<char>(i));
  return bytes.Little32(0).Little32(7).Little32(0).Little32(0).Little32(0).Little32(0xFFFFFF09).Text("MASK");
}

void Load(MAlphaMask& mask, const std::string& bytes) {
  mask.LoadFromMemory(bytes.data(), static_cast<int32_t>(bytes.size()));
}

TEST(MAlphaMask, IsReadFromItsStoredForm) {
  MAlphaMask mask;
  Load(mask, StoredMask());
  EXPECT_EQ(mask.GetClipRect(), MRect(0, 0, 16, 17));
  EXPECT_EQ(mask.GetRow(0)[0], 0);
  EXPECT_EQ(mask.GetRow(2)[15], 47);
  EXPECT_EQ(mask.GetRow(15)[16], 7);
  EXPECT_EQ(mask.GetRow(17)[15], 0);
  // Just the low byte of the stored 0xFFFFFF09 counts.
  EXPECT_EQ(mask.GetRow(17)[16], 9);
}

TEST(MAlphaMask, RefusesDamagedForms) {
  MAlphaMask mask;
  const Bytes whole = StoredMask();
  // These stop before the header, one byte short of its end, inside the first square and inside
  // the terminator.
  for (const size_t size : {size_t{0}, size_t{19}, size_t{100}, whole.size() - 1}) {
    EXPECT_THROWS(Load(mask, whole.substr(0, size)), "Could not read required data from stream.", MExceptionStreamData);
  }
  EXPECT_THROWS(Load(mask, Bytes(whole).replace(whole.size() - 1, 1, "k")),
                "Invalid file contents. No alpha mask terminator found.", MExceptionStreamData);
  // Offset 280 is the second square's state, behind 20 bytes of header, 4 of state and 256 of
  // pixels.
  EXPECT_THROWS(Load(mask, Bytes(whole).replace(280, 1, "\2")), "Invalid file contents. Invalid sector state.",
                MExceptionStreamData);
  EXPECT_THROWS(Load(mask, Bytes().Little32(INT32_MAX).Little32(1).Fill(500)),
                "Could not read required data from stream.", MExceptionStreamData);
  // A negative width gives an empty mask with no squares to read, so the terminator follows the
  // header at once.
  Load(mask, Bytes().Little32(-5).Little32(40).Fill(12).Text("MASK"));
  EXPECT_TRUE(mask.IsEmpty());
}

TEST(MAlphaMask, ListsWhatItCovers) {
  MAlphaMask mask;
  mask.SetSize(5, 3);
  EXPECT_FALSE(mask.GetSpans());
  mask.BuildSpans();
  ASSERT_TRUE(mask.GetSpans());  // a mask that covers nothing has an empty list, not none
  EXPECT_TRUE(mask.GetSpans()->IsEmpty());
  EXPECT_TRUE(mask.ToRegion(100).IsEmpty());

  const uint8_t rows[3][5] = {{1, 200, 0, 100, 100}, {0, 0, 0, 0, 0}, {99, 0, 0, 0, 255}};
  for (int y = 0; y < 3; ++y) std::copy_n(rows[y], 5, mask.GetRow(y));
  mask.BuildSpans();
  const auto& spans = *mask.GetSpans();
  const int32_t expected[][3] = {{0, 0, 1}, {0, 3, 4}, {2, 0, 0}, {2, 4, 4}};
  ASSERT_EQ(spans.Count(), 4);
  for (int i = 0; i < 4; ++i) {
    EXPECT_EQ(spans[i].row, expected[i][0]);
    EXPECT_EQ(spans[i].first, expected[i][1]);
    EXPECT_EQ(spans[i].last, expected[i][2]);
  }

  // The threshold itself counts: 100 is covered, 99 isn't.
  const MList<MRect> region = mask.ToRegion(100);
  const MRect rects[] = {{1, 0, 1, 0}, {3, 0, 4, 0}, {4, 2, 4, 2}};
  EXPECT_TRUE(std::equal(region.begin(), region.end(), std::begin(rects), std::end(rects)));

  MBitmap bitmap;
  // The colour's alpha caps the values and doesn't scale them: 100 stays 100, 255 becomes 127.
  mask.ToBitmap(bitmap, {10, 20, 30, 127});
  EXPECT_EQ(bitmap.GetPixel(1, 0), MColor(10, 20, 30, 100));
  EXPECT_EQ(bitmap.GetPixel(0, 1), MColor(10, 20, 30, 0));

  MAlphaMask back;
  bitmap.ExtractAlphaMask(back);
  EXPECT_EQ(back.GetRow(2)[4], 127);
  EXPECT_EQ(back.GetRow(2)[3], 0);
}

}  // namespace
