// A picture as its file has it: what the readers of PNG and TGA fill, and what is written as PNG. MBitmap takes its
// pixels from here and draws them.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

class MStream;
class MString;

class MPixelImage {
 public:
  using Color = std::array<uint8_t, 4>;  // blue, green, red, alpha

  int32_t width = 0;
  int32_t height = 0;
  // Whether a pixel is one byte, the place of its colour in the palette, or the colour itself.
  bool isIndexed = false;
  size_t rowStep = 0;           // bytes from one row to the next
  std::vector<uint8_t> pixels;  // rows from the top
  std::array<Color, 256> palette = {};

  uint8_t* Row(int32_t y) { return pixels.data() + y * rowStep; }
  const uint8_t* Row(int32_t y) const { return pixels.data() + y * rowStep; }

  // As many as the largest screens have. A few bytes can claim to be a picture of any size.
  static constexpr int64_t kMostPixels = 1 << 25;
  // Throws for a larger picture.
  static void CheckSize(int64_t newWidth, int64_t newHeight, int64_t longestSide = kMostPixels);
  // Makes room for an image of that size, all bytes 0.
  void SetSize(int32_t newWidth, int32_t newHeight, bool indexed);

  // The readers throw for damaged files, and leave the image empty.
  void LoadPNG(MStream& stream) { LoadPNG(stream, INT32_MAX); }
  void LoadPNG(MStream& stream, int32_t longestSide);  // a larger one counts as damaged
  void LoadPNGFile(const MString& fileName);
  void LoadTGA(MStream& stream);

  void SavePNG(MStream& stream) const;
  void SaveToFile(const MString& fileName) const;  // as PNG
};
