/*
 * Keeps a coverage mask as one byte a pixel and turns it into other forms: spans, a picture or a
 * list of rectangles. BuildSpans and ToRegion share one scan for runs and differ in the threshold
 * and in what they collect. The spans are a snapshot, so they have to be built after the values
 * are written. SetSize drops them, and so does Load, which begins by freeing the mask.
 */
#include "graphics/MAlphaMask.h"

#include <algorithm>
#include <string_view>

#include "graphics/MBitmap.h"
#include "io/files/contents.h"
#include "io/streams/MMemoryStream.h"

namespace {

// Calls visit(row, first, last) for the longest runs of values that reach the threshold, row by row.
template <class Visit>
void ForEachRun(const MAlphaMask& mask, int32_t threshold, Visit visit) {
  for (int32_t y = 0; y < mask.GetHeight(); ++y) {
    const uint8_t* const row = mask.GetRow(y);
    for (int32_t x = 0; x < mask.GetWidth(); ++x) {
      // With a threshold of 1, the row 0 5 9 0 7 gives the runs 1 to 2 and 4 to 4. A threshold of
      // 0 takes whole rows.
      if (row[x] < threshold) continue;
      const int32_t first = x;
      while (x + 1 < mask.GetWidth() && row[x + 1] >= threshold) ++x;
      visit(y, first, x);
    }
  }
}

}  // namespace

void MAlphaMask::SetSize(int32_t width, int32_t height) {
  m_spans.reset();
  SetExtent(width, height);
  // A new vector instead of a resize, which would keep old values. The size is read back because
  // SetExtent turns negative sizes into 0.
  m_values = std::vector<uint8_t>(static_cast<size_t>(GetWidth()) * GetHeight());
}

void MAlphaMask::BuildSpans() {
  MList<Span>& spans = m_spans.emplace();
  ForEachRun(*this, 1, [&](int32_t row, int32_t first, int32_t last) { spans.Append({row, first, last}); });
}

void MAlphaMask::ToBitmap(MBitmap& bitmap, MColor color) const {
  bitmap.SetSize(GetWidth(), GetHeight(), true);
  bitmap.Fill(color);
  for (int32_t y = 0; y < GetHeight(); ++y) {
    for (int32_t x = 0; x < GetWidth(); ++x) {
      // The added 1 lets an opaque colour keep the mask's value: 200 * 256 >> 8 is 200, while 200
      // * 255 >> 8 would be 199.
      bitmap.GetRow(y)[x].alpha = static_cast<uint8_t>(GetRow(y)[x] * (color.alpha + 1) >> 8);
    }
  }
}

MList<MRect> MAlphaMask::ToRegion(int32_t threshold) const {
  MList<MRect> region;
  ForEachRun(*this, threshold, [&](int32_t row, int32_t first, int32_t last) {
    region.Append({first, row, last, row});
  });
  return region;
}

void MAlphaMask::Load(MStream& stream) {
  constexpr int32_t kSquare = 16;
  Free();
  int32_t header[5];
  stream.ReadExactly(header, sizeof(header));
  const int32_t width = header[0], height = header[1];
  // The squares are counted in 16 bits.
  if (std::max(width, height) > INT16_MAX * kSquare) MStream::RaiseReadError();

  for (int32_t top = 0; top < height; top += kSquare) {
    // Memory is taken only for what has arrived.
    SetExtent(width, std::min(top + kSquare, height));
    // The width is the same each time, so the rows read so far stay in place as the vector grows.
    m_values.resize(static_cast<size_t>(GetWidth()) * GetHeight());
    for (int32_t left = 0; left < width; left += kSquare) {
      int32_t state;
      uint8_t values[kSquare * kSquare];
      stream.ReadExactly(&state, sizeof(state));
      if (state == 0) {
        stream.ReadExactly(values, 4);
        // Only the first of the four bytes counts.
        std::fill(std::begin(values) + 1, std::end(values), values[0]);
      } else if (state == 1) {
        stream.ReadExactly(values, sizeof(values));
      } else {
        ThrowInvalidContents("Invalid sector state.");
      }
      // Squares at the edges are stored whole, but only what lies inside the mask is copied: with
      // a width of 20 the second square gives 4 columns. The rows end at the height set above.
      const int32_t columns = std::min(kSquare, width - left);
      for (int32_t y = top; y < GetHeight(); ++y) {
        std::copy_n(values + (y - top) * kSquare, columns, GetRow(y) + left);
      }
    }
  }

  char terminator[4];
  stream.ReadExactly(terminator, sizeof(terminator));
  if (std::string_view(terminator, sizeof(terminator)) != "MASK")
    ThrowInvalidContents("No alpha mask terminator found.");
}

void MAlphaMask::LoadFromMemory(const void* data, int32_t size) {
  MMemoryStream stream(data, size);
  Load(stream);
}
