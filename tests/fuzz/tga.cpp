/*
 * Hands each fuzzer input to the TGA loader of MPixelImage.
 */
#include "FuzzReader.h"
#include "io/image/MPixelImage.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  return FuzzReader(data, size, &MPixelImage::LoadTGA);
}
