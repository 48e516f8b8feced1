// What the mathematics routines share: the floating-point modes of a call, the warnings, and the loop over a vector.
//
// A routine is an operation: a class with
//   int Element<packed>(arrays, i)   works out element i alone, whatever it is, and answers its warning or 0.
// The levels above the generic one call it with `packed`, and use a quicker way where the operation has one:
//   SimdInt4 Special(x)              tells which of four elements that way does not suit;
//   void Packed(x, results)          works out four elements, none of them special. 1 never is.
#pragma once

#include <emmintrin.h>

#include <bit>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "vector/dispatch/loop.h"
#include "vector/simd.h"

// The vectors of one call; a routine with one source or one result has it twice.
struct SimdMathArrays {
  const SimdFloat* src;
  const SimdFloat* src2;
  SimdFloat* dst;
  SimdFloat* dst2;
};

// Four columns, for arithmetic on the bit patterns of floats. Comparisons give all ones where they hold.
using SimdUint4 = uint32_t __attribute__((vector_size(16)));
using SimdInt4 = int32_t __attribute__((vector_size(16)));

// What an operation with a quicker way begins with.
struct SimdPackedOperation {
  static constexpr int results = 1;
  // Whether a special element keeps its whole block of eight from the quicker way.
  static constexpr bool exactAmongSpecial = false;
};

// The bit patterns of four columns, two to a word, to look up tables with: cheaper than taking out each of them.
struct SimdColumns {
  explicit SimdColumns(__m128 x)
      : low(_mm_cvtsi128_si64((__m128i)x)), high(_mm_cvtsi128_si64((__m128i)_mm_movehl_ps(x, x))) {}
  uint64_t low, high;
};

// What a result outside the function's domain becomes: the NaN that the processor makes itself.
inline constexpr float SimdDefaultNan = std::bit_cast<float>(0xFFC00000u);
inline constexpr float SimdInfinity = std::numeric_limits<float>::infinity();

// Where an element is anything but a positive, normal, finite number. One signed comparison does it, with the ordinary
// patterns moved to the low end.
inline SimdInt4 SimdIsNotPositiveNormal(__m128 x) {
  return (SimdInt4)((SimdUint4)x - 0x80800000) > static_cast<int32_t>(0xFEFFFFFF);
}

// For the length of a call: rounding to nearest, and subnormal numbers counted as what they are, whatever the host
// has set for its audio thread.
class SimdMathModes {
 public:
  explicit SimdMathModes(SimdLevel level) : level(level), saved(_mm_getcsr()) {
    if (saved & (arithmetic | denormalsAreZero)) _mm_setcsr(saved & ~(arithmetic | denormalsAreZero));
  }
  ~SimdMathModes() {
    // Exception flags raised by the call stay, except where its arithmetic was not the caller's.
    if (level == SimdLevelGeneric || saved & arithmetic)
      _mm_setcsr(saved);
    else if (saved & denormalsAreZero)
      _mm_setcsr(_mm_getcsr() | denormalsAreZero);
  }
  SimdMathModes(const SimdMathModes&) = delete;
  SimdMathModes& operator=(const SimdMathModes&) = delete;

 private:
  static constexpr unsigned arithmetic = 0xE000;  // Rounding and flush to zero.
  static constexpr unsigned denormalsAreZero = 0x0040;

  const SimdLevel level;
  const unsigned saved;
};

// Called for each element that raised a warning, after its result was stored. Raises the exception flag that belongs
// to the status: at the two highest levels in the vector unit, below in the x87 unit. The other arguments tell a
// breakpoint which element of which vectors it was, and in which variant.
template <SimdLevel level>
[[gnu::noinline, gnu::cold]] void SimdMathErrorHook(int status, int /*index*/, const SimdFloat* /*src*/,
                                                    const SimdFloat* /*src2*/, SimdFloat* /*dst*/, SimdFloat* /*dst2*/,
                                                    const void* /*tag*/) {
  using Number = std::conditional_t<(level >= SimdLevelSse41), double, long double>;
  volatile Number zero = 0, one = 1, most = std::numeric_limits<double>::max();
  volatile Number least = std::bit_cast<double>(0x0010000000000001);
  // Overflow and underflow happen when the product is stored as a double.
  volatile double discarded = 0;
  if (status == SimdStatusDomain) discarded = static_cast<double>(zero / zero);
  if (status == SimdStatusSingularity) discarded = static_cast<double>(one / zero);
  if (status == SimdStatusOverflow) discarded = static_cast<double>(most * most);
  if (status == SimdStatusUnderflow) discarded = static_cast<double>(least * least);
  (void)discarded;
}

using SimdMathHook = decltype(SimdMathErrorHook<SimdLevelGeneric>);

// One call of an operation. `packed` is false at the generic level, which takes the elements one by one.
template <class Operation, bool packed>
class SimdMathCall {
 public:
  SimdMathCall(const Operation& operation, const SimdMathArrays& arrays, SimdMathHook* hook, const void* tag)
      : operation(operation), arrays(arrays), hook(hook), tag(tag) {}

  // Never inlined: the compiler would move arithmetic across the change of the floating-point modes.
  [[gnu::noinline]] int Run(int len) {
    int i = 0;
    if constexpr (packed && requires { Operation::results; }) {
      const float* const src = arrays.src;
      float *const dst = arrays.dst, *const dst2 = arrays.dst2;
      for (; len - i >= 8; i += 8) {
        const __m128 a = SimdLoad4(src + i), b = SimdLoad4(src + i + 4);
        if (_mm_movemask_ps((__m128)(Operation::Special(a) | Operation::Special(b)))) [[unlikely]] {
          Mixed(i, 8);
          continue;
        }
        __m128 low[Operation::results], high[Operation::results];
        Operation::Packed(a, low);
        Operation::Packed(b, high);
        SimdStore4(dst + i, low[0]);
        SimdStore4(dst + i + 4, high[0]);
        if constexpr (Operation::results == 2) {
          SimdStore4(dst2 + i, low[1]);
          SimdStore4(dst2 + i + 4, high[1]);
        }
      }
      if (i < len) Mixed(i, len - i);
    } else {
      for (; i < len; i++) Element(i);
    }
    return status;
  }

 private:
  void Element(int i) {
    const int warning = operation.template Element<packed>(arrays, i);
    if (warning == SimdStatusOk) return;
    hook(warning, i, arrays.src, arrays.src2, arrays.dst, arrays.dst2, tag);
    status = warning;
  }

  // A block that is not whole or holds a special value.
  [[gnu::noinline]] void Mixed(int first, int count) {
    float x[8], y[Operation::results][8];
    for (int k = 0; k < 8; k++) x[k] = k < count ? arrays.src[first + k] : 1;
    int alone = _mm_movemask_ps((__m128)Operation::Special(SimdLoad4(x))) |
                _mm_movemask_ps((__m128)Operation::Special(SimdLoad4(x + 4))) << 4;
    if (Operation::exactAmongSpecial && alone && count == 8) alone = 0xFF;
    for (int k = 0; k < 8; k++)
      if (alone >> k & 1) x[k] = 1;
    for (int half = 0; half < 8; half += 4) {
      __m128 results[Operation::results];
      Operation::Packed(SimdLoad4(x + half), results);
      for (int r = 0; r < Operation::results; r++) SimdStore4(y[r] + half, results[r]);
    }
    for (int k = 0; k < count; k++) {
      if (alone >> k & 1) {
        Element(first + k);
      } else {
        arrays.dst[first + k] = y[0][k];
        if constexpr (Operation::results == 2) arrays.dst2[first + k] = y[1][k];
      }
    }
  }

  const Operation& operation;
  const SimdMathArrays arrays;
  SimdMathHook* const hook;
  const void* const tag;
  int status = SimdStatusOk;
};

// Answers the warning of the last element that raised one.
template <SimdLevel level, class Operation>
int SimdMathRun(const Operation& operation, const SimdMathArrays& arrays, int len) {
  if (len < 1) return SimdStatusSizeError;
  if (!arrays.src || !arrays.src2 || !arrays.dst || !arrays.dst2) return SimdStatusNullPointer;
  constexpr bool packed = level != SimdLevelGeneric;
  static constexpr int32_t word = 0;
  const void* tag = &word;
  if constexpr (packed && requires { Operation::name; }) tag = Operation::name;
  const SimdMathModes modes(level);
  return SimdMathCall<Operation, packed>(operation, arrays, SimdMathErrorHook<level>, tag).Run(len);
}
