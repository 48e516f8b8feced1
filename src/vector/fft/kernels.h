// Complex FFT kernels without an entry point: transforms of data whose real and imaginary parts lie in two arrays, and
// transforms done by quarters. They compute with the engine of the real FFT, so the same values give the same bits.
//
// Tables are those for registers of 4 floats (tables.h). Nothing is scaled. Work buffers begin at a multiple of
// 32 bytes. Sizes are powers of two.
#pragma once

#include <cstdint>

// From natural order, for n = 8 or more. The destination is the source or apart from it. `work` holds 2 * n floats.
template <bool Inverse>
void SimdFftGatherPassesSplit(const float* srcRe, const float* srcIm, float* dstRe, float* dstIm, int n,
                              const float* stageTwiddles, const int32_t* indexTable, float* work);
// From bit-reversed order, in place, for n = 32 or more.
template <bool Inverse>
void SimdFftPassesSplit(float* re, float* im, int n, const float* stageTwiddles, float* work);

// The transforms of the values 4j and of the values 4j + 1, j = 0 .. m - 1, one after the other in blocks of 4, for m =
// 32 or more and tables of m. `work`, of 4 * m floats, is used where dst is src.
template <bool Inverse>
void SimdFftQuarterPair(const float* src, float* dst, int m, const float* stageTwiddles, const int32_t* indexTable,
                        float* work);
template <bool Inverse>
void SimdFftQuarterPairSplit(const float* srcRe, const float* srcIm, float* dst, int m, const float* stageTwiddles,
                             const int32_t* indexTable);

// Makes the transform of 4m values of the four that two such calls left in `src`, the second for the values from 2 on:
// the results at k, k + m, k + 2m and k + 3m for k below `count`. `twiddles` are those of the last stage for 4m values.
template <bool Inverse>
void SimdFftQuarterCombine(const float* src, float* dst, int m, int count, const float* twiddles);
template <bool Inverse>
void SimdFftQuarterCombineSplit(const float* src, float* dstRe, float* dstIm, int m, int count, const float* twiddles);
