// The entry points of the real FFT.
#include "vector/dispatch/alloc.h"
#include "vector/dispatch/variants.h"
#include "vector/fft/SimdFftDirect.h"
#include "vector/fft/SimdFftRealSpec.h"
#include "vector/fft/SimdFftScalar.h"
#include "vector/fft/SimdFftTables.h"
#include "vector/fft/SimdFftVector.h"

namespace {

// The caller's pointer is written only on success. The spec keeps one block for its lifetime; the
// scratch block serves the initialization alone and is released whether that succeeds or not.
template <int Level>
int SimdFftRealInitAlloc32fAt(SimdFftRealSpec** result, int order, int flag, int hint) {
  if (result == nullptr) return SimdStatusNullPointer;
  SimdFftRealSizes sizes;
  int status = SimdFftRealSpecSize(Level, order, flag, &sizes);
  if (status != SimdStatusOk) return status;

  void* const block = SimdMalloc(sizes.spec);
  void* const scratch = SimdMalloc(sizes.scratch);
  SimdFftRealSpec* spec = nullptr;
  // A null scratch block is a failure only if scratch memory was asked for.
  status = block == nullptr || (scratch == nullptr && sizes.scratch > 0)
               ? int{SimdStatusNoMemory}
               : SimdFftRealSpecInit(&spec, Level, order, flag, hint, block, scratch);
  SimdFree(scratch);
  if (status != SimdStatusOk) {
    SimdFree(block);
    return status;
  }
  // Tells SimdFftRealFree32fAt to release the block. It passes the spec's own address, so the spec
  // must lie at the start of the block.
  spec->ownsMemory = 1;
  *result = spec;
  return SimdStatusOk;
}

// The level makes no difference here, but the variants macro names every template with one.
template <int>
int SimdFftRealFree32fAt(SimdFftRealSpec* spec) {
  if (spec == nullptr) return SimdStatusNullPointer;
  if (spec->tag != kSimdFftRealTag) return SimdStatusContextMismatch;
  // A spec in the caller's own memory outlives this call; without its tag, later calls answer
  // SimdStatusContextMismatch.
  spec->tag = 0;
  if (spec->ownsMemory) SimdFree(spec);
  return SimdStatusOk;
}

template <int>
int SimdFftRealGetBufferSize32fAt(const SimdFftRealSpec* spec, int* size) {
  if (spec == nullptr || size == nullptr) return SimdStatusNullPointer;
  if (spec->tag != kSimdFftRealTag) return SimdStatusContextMismatch;
  *size = spec->workSize > 0 ? spec->workSize + 32 : 0;
  return SimdStatusOk;
}

template <int Level, bool Inverse>
int Transform(float* data, const SimdFftRealSpec* spec, uint8_t* buffer) {
  if (spec == nullptr) return SimdStatusNullPointer;
  if (spec->tag != kSimdFftRealTag) return SimdStatusContextMismatch;
  if (data == nullptr) return SimdStatusNullPointer;
  // Small orders go to the direct kernels and need no work memory, so a buffer is ignored.
  if (spec->order <= kSimdFftLevels[Level].directReal) {
    const float factor = (Inverse ? spec->inverseScaled : spec->forwardScaled) ? spec->scale : 1;
    SimdFftDirectTable[Inverse].real[spec->order](data, data, factor);
    return SimdStatusOk;
  }
  void* own = nullptr;
  if (spec->workSize > 0 && buffer == nullptr) {
    own = SimdMalloc(spec->workSize);
    if (own == nullptr) return SimdStatusNoMemory;
  }
  // Only the caller's buffer is moved up to a multiple of 32; an own block is used as allocated,
  // without spare bytes. With no work memory and no buffer, null stays null.
  void* const work = own != nullptr ? own : SimdFftAlign(buffer);
  const SimdFftLevel& level = kSimdFftLevels[Level];
  // SSE2 to SSE4.1 share one implementation and differ only in the level entry passed along.
  if constexpr (Level == SimdLevelGeneric) {
    SimdFftScalarTransform<Inverse>(*spec, data, work);
  } else if constexpr (Level == SimdLevelAvx) {
    (Inverse ? SimdFftInverseAvx : SimdFftForwardAvx)(*spec, level, data, static_cast<float*>(work));
  } else {
    (Inverse ? SimdFftInverseSse2 : SimdFftForwardSse2)(*spec, level, data, static_cast<float*>(work));
  }
  SimdFree(own);
  return SimdStatusOk;
}

template <int Level>
int SimdFftRealForward32fAt(float* srcDst, const SimdFftRealSpec* spec, uint8_t* buffer) {
  return Transform<Level, false>(srcDst, spec, buffer);
}

template <int Level>
int SimdFftRealInverse32fAt(float* srcDst, const SimdFftRealSpec* spec, uint8_t* buffer) {
  return Transform<Level, true>(srcDst, spec, buffer);
}

}  // namespace

#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/fft/fft.def"
#undef SIMD_ENTRY
