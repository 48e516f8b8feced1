/*
 * Hands each fuzzer input to the VAF loader of MSampleData.
 */
#include "FuzzReader.h"
#include "io/audio/MSampleData.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  return FuzzReader(data, size, &MSampleData::LoadVAF);
}
