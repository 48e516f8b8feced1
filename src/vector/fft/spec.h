// What a real FFT of one length and normalisation needs: a header and, behind it in the same block, every table that
// the transforms read. Made once, then only read, so any number of threads may transform with it at a time.
//
// The transform of N = 2^order real values is carried by a complex one of M = N/2; the tables serve that one and the
// split that turns its result into the real spectrum.
#pragma once

#include <cstdint>

#include "vector/simd.h"

constexpr int32_t kSimdFftRealTag = 6;

struct SimdFftRealSpec {
  int32_t tag;  // kSimdFftRealTag while the spec is valid
  int32_t order;
  int32_t forwardScaled;  // whether a direction multiplies its result by `scale`
  int32_t inverseScaled;
  float scale;
  int32_t accuracyHint;  // kept for the caller
  int32_t workSize;      // bytes of work buffer that a transform needs, 0 for none
  int32_t ownsMemory;    // whether releasing the spec frees its block
  int32_t reserved;
  const int32_t* bitReverseTable;
  const float* passTwiddles;
  const float* combineTwiddles;
  const float* outerCombineTwiddles;  // never needed: no level leaves so long a transform in one piece
  const float* forwardSplitTable;
  const float* inverseSplitTable;
  // For transforms split into rows and columns, by the depth of the split.
  const float* columnPassTwiddles[3];
  const float* columnTwiddles[3];
};

struct SimdFftRealSizes {
  int32_t spec;     // bytes of the block that holds the spec, with room to align it
  int32_t scratch;  // bytes needed only while the spec is made
  int32_t work;     // bytes of work buffer, with room to align it
};

// Both refuse a bad order, flag or pointer with a SimdStatus and then write nothing to their result.
int SimdFftRealSpecSize(int level, int order, int flag, SimdFftRealSizes* sizes);
// Builds a spec in memory of the sizes above; the spec begins at the first multiple of 32 in it.
int SimdFftRealSpecInit(SimdFftRealSpec** spec, int level, int order, int flag, int hint, void* memory, void* scratch);
