/*
 * Carries out a real FFT of 2^order values as a complex one of half that many, and makes and
 * releases the specs it reads. The in-place entry points pass through SimdFftRealForwardTo32f or
 * SimdFftRealInverseTo32f to one Transform, which picks a direct kernel or the level's engine. A
 * spec has to be made first and for the same level, since its tables are laid out for that level's
 * registers.
 */
#include "vector/fft/real.h"

#include <cstring>

#include "vector/dispatch/variants.h"
#include "vector/fft/complex.h"
#include "vector/fft/direct.h"
#include "vector/fft/level.h"
#include "vector/fft/tables.h"
#include "vector/memory/alloc.h"

namespace {

template <int Level>
int SimdFftRealInitAlloc32fAt(SimdFftRealSpec** result, int order, int flag, int hint) {
  if (result == nullptr) return SimdStatusNullPointer;
  SimdFftRealSizes sizes;
  int status = SimdFftRealSpecSize(Level, order, flag, &sizes);
  if (status != SimdStatusOk) return status;

  void* const block = SimdMalloc(sizes.spec);
  void* const scratch = SimdMalloc(sizes.scratch);
  SimdFftRealSpec* spec = nullptr;
  // A null scratch is a failure only if bytes were asked for; small orders need none.
  status = block == nullptr || (scratch == nullptr && sizes.scratch > 0)
               ? int{SimdStatusNoMemory}
               : SimdFftRealSpecInit(&spec, Level, order, flag, hint, block, scratch);
  SimdFree(scratch);
  if (status != SimdStatusOk) {
    SimdFree(block);
    return status;
  }
  // Set after the init, which clears the whole header. Without it the block would not be freed
  // with the spec.
  spec->ownsMemory = 1;
  *result = spec;
  return SimdStatusOk;
}

template <int>
int SimdFftRealFree32fAt(SimdFftRealSpec* spec) {
  if (spec == nullptr) return SimdStatusNullPointer;
  if (spec->tag != kSimdFftRealTag) return SimdStatusContextMismatch;
  spec->tag = 0;
  // Frees by the spec's own address, which is the block's only if SimdMalloc returns multiples of
  // 32.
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

template <bool Inverse>
int Transform(const SimdFftLevel& level, const float* src, float* dst, const SimdFftRealSpec* spec, uint8_t* buffer) {
  if (spec == nullptr) return SimdStatusNullPointer;
  if (spec->tag != kSimdFftRealTag) return SimdStatusContextMismatch;
  if (src == nullptr || dst == nullptr) return SimdStatusNullPointer;
  const SimdFftDirectKernels& direct = SimdFftDirectTable[Inverse];
  // The factor goes down into the kernels, so the split steps here leave the scale alone.
  const float factor = (Inverse ? spec->inverseScaled : spec->forwardScaled) ? spec->scale : 1;
  if (spec->order <= level.directReal) {
    direct.real[spec->order](src, dst, factor);
    return SimdStatusOk;
  }

  void* own = nullptr;
  if (spec->workSize > 0 && buffer == nullptr) {
    // No room for aligning is added here, unlike in a caller's buffer, which takes 32 bytes more.
    own = SimdMalloc(spec->workSize);
    if (own == nullptr) return SimdStatusNoMemory;
  }
  float* const work = reinterpret_cast<float*>(own != nullptr ? own : SimdFftAlign(buffer));
  if (src != dst) std::memcpy(dst, src, sizeof(float) << spec->order);

  // Two values at a time are taken as one complex number. What its transform holds of both is told apart by symmetry.
  const SimdFftEngine& engine = level.engine;
  const ptrdiff_t half = ptrdiff_t{1} << (spec->order - 1);
  SimdComplex& first = *reinterpret_cast<SimdComplex*>(dst);
  // Both ends of the spectrum are real and share the first pair: (3, 1) becomes (4, 2), the sum
  // and the alternating sum. A second call gives (6, 2), twice the start. The inverse needs this
  // before its transform, the forward after it.
  const auto mixFirst = [&first] { first = {first.re + first.im, first.re - first.im}; };
  if (Inverse) {
    mixFirst();
    engine.preProcess(dst, half, spec->inverseSplitTable);
  }
  // Up to order 6 the complex transform has at most 32 values, and the spec holds neither pass
  // tables nor a work size for it.
  if (spec->order <= 6) {
    direct.complex[spec->order - 1](dst, dst, factor);
  } else {
    (Inverse ? engine.inverse : engine.forward)(*spec, level, dst, work, factor);
  }
  if (!Inverse) {
    mixFirst();
    engine.postProcess(dst, half, spec->forwardSplitTable);
  }
  SimdFree(own);
  return SimdStatusOk;
}

template <int Level>
int SimdFftRealForward32fAt(float* srcDst, const SimdFftRealSpec* spec, uint8_t* buffer) {
  return SimdFftRealForwardTo32f(Level, srcDst, srcDst, spec, buffer);
}

template <int Level>
int SimdFftRealInverse32fAt(float* srcDst, const SimdFftRealSpec* spec, uint8_t* buffer) {
  return SimdFftRealInverseTo32f(Level, srcDst, srcDst, spec, buffer);
}

}  // namespace

int SimdFftRealForwardTo32f(int level, const float* src, float* dst, const SimdFftRealSpec* spec, uint8_t* buffer) {
  return Transform<false>(kSimdFftLevels[level], src, dst, spec, buffer);
}

int SimdFftRealInverseTo32f(int level, const float* src, float* dst, const SimdFftRealSpec* spec, uint8_t* buffer) {
  return Transform<true>(kSimdFftLevels[level], src, dst, spec, buffer);
}

#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/fft/fft.def"
#undef SIMD_ENTRY
