// How much of each pixel something covers, from 0 to 255: a glyph, a symbol on a button, the shape of a window. A
// colour is drawn through it with MBitmap::FillAlphaMask.
#pragma once

#include <optional>
#include <vector>

#include "core/containers/MList.h"
#include "graphics/MBaseBitmap.h"
#include "graphics/MColor.h"

class MStream;

class MAlphaMask : public MBaseBitmap {
 public:
  // Pixels of a row that are not 0, the last one included.
  struct Span {
    int32_t row, first, last;
  };

  // All 0 afterwards, and without spans.
  void SetSize(int32_t width, int32_t height);
  void Free() { SetSize(0, 0); }

  uint8_t* GetRow(int32_t y) { return m_values.data() + int64_t{y} * GetWidth(); }
  const uint8_t* GetRow(int32_t y) const { return m_values.data() + int64_t{y} * GetWidth(); }

  // Lists what is not 0, row by row. With this list only these pixels are drawn, else all of them: drawing nothing over
  // a pixel still darkens it a little.
  void BuildSpans();
  const MList<Span>* GetSpans() const { return m_spans ? &*m_spans : nullptr; }

  // A picture of the colour, as opaque as the mask says.
  void ToBitmap(MBitmap& bitmap, MColor color) const;
  // The pixels that reach the threshold, as rectangles one row high.
  MList<MRect> ToRegion(int32_t threshold) const;

  // Reads the stored form:
  //
  //   int32 width, height; 12 bytes that don't matter
  //   for each square of 16 by 16 pixels, row by row: int32 0 and one value for all, in 4 bytes; or int32 1 and 256
  //   values "MASK"
  //
  // Throws for a damaged one. What was read until then stays.
  void Load(MStream& stream);
  void LoadFromMemory(const void* data, int32_t size);

 private:
  std::vector<uint8_t> m_values;  // row after row
  std::optional<MList<Span>> m_spans;
};
