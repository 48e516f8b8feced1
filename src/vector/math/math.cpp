// The variants of every mathematics routine, made from the operations in the headers beside it.
#include "vector/dispatch/variants.h"
#include "vector/math/elementwise.h"
#include "vector/math/exponential.h"
#include "vector/math/flavours.h"
#include "vector/math/logarithm.h"
#include "vector/math/power.h"
#include "vector/math/root.h"
#include "vector/math/sincos.h"

namespace {

// One source and one destination fill both slots of the arrays, since SimdMathRun refuses a null
// in any of the four; a null `src` or `dst` is thus still reported.
template <class Operation, SimdLevel level>
int Map(const float* src, float* dst, int len) {
  return SimdMathRun<level>(Operation(), {src, src, dst, dst}, len);
}
// Here the second slot is real: what an operation puts in results[1] is stored at `dst2`.
template <class Operation, SimdLevel level>
int MapToTwo(const float* src, float* dst, float* dst2, int len) {
  return SimdMathRun<level>(Operation(), {src, src, dst, dst2}, len);
}

// Binding the operation leaves the level as the only parameter, the same shape as the function
// templates further down, so that SIMD_ALL_LEVELS can be given either.
template <SimdLevel level>
constexpr auto& SimdLn32fAt = Map<SimdLn, level>;
template <SimdLevel level>
constexpr auto& SimdLn32fFastAt = Map<SimdLnFast, level>;
template <SimdLevel level>
constexpr auto& SimdLog1032fAt = Map<SimdLog10, level>;
template <SimdLevel level>
constexpr auto& SimdLog1032fFastAt = Map<SimdLog10Fast, level>;
template <SimdLevel level>
constexpr auto& SimdExp32fAt = Map<SimdExp, level>;
template <SimdLevel level>
constexpr auto& SimdExp32fFastAt = Map<SimdExpFast, level>;
template <SimdLevel level>
constexpr auto& SimdSqrt32fAt = Map<SimdSqrt, level>;
template <SimdLevel level>
constexpr auto& SimdSqrt32fFastAt = Map<SimdSqrtFast, level>;
template <SimdLevel level>
constexpr auto& SimdSinCos32fAt = MapToTwo<SimdSinCos, level>;
template <SimdLevel level>
constexpr auto& SimdSinCos32fFastAt = MapToTwo<SimdSinCosFast, level>;

template <SimdLevel level>
int SimdPow32fAt(const float* x, const float* y, float* r, int len) {
  return SimdMathRun<level>(SimdPow(), {x, y, r, r}, len);
}
template <SimdLevel level>
int SimdPowConst32fAt(const float* src, float exponent, float* dst, int len) {
  // Squares go by SimdPowSmall at every level, the generic one too. A NaN exponent equals nothing
  // and so reaches SimdPowConst.
  if (exponent == 2) return Map<SimdPowSmall<2>, level>(src, dst, len);
  return SimdMathRun<level>(SimdPowConst(exponent), {src, src, dst, dst}, len);
}
template <SimdLevel level>
int SimdPowConst32fFastAt(const float* src, float exponent, float* dst, int len) {
  // At the generic level both tests fail, so an exponent of 3 ends in SimdPowConst(3) there, as it
  // does without `Fast`. An exponent of 2 is left to the call below.
  if (level != SimdLevelGeneric && exponent == 3) return Map<SimdPowSmall<3>, level>(src, dst, len);
  if (level != SimdLevelGeneric && exponent == 4) return Map<SimdPowSmall<4>, level>(src, dst, len);
  return SimdPowConst32fAt<level>(src, exponent, dst, len);
}

}  // namespace

// The extern declarations in flavours.h give these const tables external linkage. They also fix
// the length: a list with other than SimdLevelCount entries does not compile.
SimdMathFunction* const SimdLog1032fTable[] = SIMD_ALL_LEVELS(SimdLog1032fAt);
int (*const SimdPow32fTable[])(const float* x, const float* y, float* r, int len) = SIMD_ALL_LEVELS(SimdPow32fAt);
SimdMathFunction* const SimdLn32fFastTable[] = SIMD_ALL_LEVELS(SimdLn32fFastAt);
SimdMathFunction* const SimdLog1032fFastTable[] = SIMD_ALL_LEVELS(SimdLog1032fFastAt);
SimdMathFunction* const SimdExp32fFastTable[] = SIMD_ALL_LEVELS(SimdExp32fFastAt);
SimdMathFunction* const SimdSqrt32fFastTable[] = SIMD_ALL_LEVELS(SimdSqrt32fFastAt);
decltype(&SimdSinCos32f) const SimdSinCos32fFastTable[] = SIMD_ALL_LEVELS(SimdSinCos32fFastAt);
decltype(&SimdPowConst32f) const SimdPowConst32fFastTable[] = SIMD_ALL_LEVELS(SimdPowConst32fFastAt);

// Each SIMD_ENTRY in math.def becomes a SIMD_DEFINE_VARIANTS here.
#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/math/math.def"
#undef SIMD_ENTRY
