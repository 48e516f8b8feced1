#include "io/image/MPixelImage.h"

#include "io/files/contents.h"

void MPixelImage::CheckSize(int64_t newWidth, int64_t newHeight, int64_t longestSide) {
  if (newWidth > longestSide || newHeight > longestSide || newWidth * newHeight > kMostPixels) {
    ThrowInvalidContents("The picture is too large.");
  }
}

void MPixelImage::SetSize(int32_t newWidth, int32_t newHeight, bool indexed) {
  width = newWidth;
  height = newHeight;
  isIndexed = indexed;
  rowStep = static_cast<size_t>(width) * (indexed ? 1 : 4);
  pixels.assign(rowStep * static_cast<size_t>(height), 0);
}
