// What the mathematics routines share: the floating-point modes of a call, the warnings, and the loop over a vector.
//
// A routine is an operation: a class with
//   int Element<packed>(arrays, i)   works out element i alone, whatever it is, and answers its warning or 0.
// The levels above the generic one call it with `packed`, and use a quicker way where the operation has one:
//   SimdInt4 Special(x)              tells which of four elements that way does not suit;
//   State Begin(src, x)              makes a start on four others: x, which stand at src. 1 is never special;
//   void Packed(state, results)      works them out.
#pragma once

#include <emmintrin.h>

#include <algorithm>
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

  using State = __m128;
  [[gnu::always_inline]] static State Begin(const float* /*src*/, __m128 x) { return x; }
};

// A row of a table in which each element looks something up, and the numbers in the rows of four elements.
struct alignas(8) SimdTableRow {
  float first, second;
};
struct SimdTableRows {
  [[gnu::always_inline]] SimdTableRows(const SimdTableRow& a, const SimdTableRow& b, const SimdTableRow& c,
                                       const SimdTableRow& d) {
    const __m128 low = Two(a, b), high = Two(c, d);
    first = _mm_shuffle_ps(low, high, _MM_SHUFFLE(2, 0, 2, 0));
    second = _mm_shuffle_ps(low, high, _MM_SHUFFLE(3, 1, 3, 1));
  }
  __m128 first, second;

 private:
  [[gnu::always_inline]] static __m128 Two(const SimdTableRow& a, const SimdTableRow& b) {
    const __m128 low = _mm_loadl_pi(_mm_setzero_ps(), reinterpret_cast<const __m64*>(&a));
    return _mm_loadh_pi(low, reinterpret_cast<const __m64*>(&b));
  }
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
  explicit SimdMathModes(SimdLevel level) : m_level(level), m_saved(_mm_getcsr()) {
    if (m_saved & (arithmetic | denormalsAreZero)) _mm_setcsr(m_saved & ~(arithmetic | denormalsAreZero));
  }
  ~SimdMathModes() {
    // Exception flags raised by the call stay, except where its arithmetic was not the caller's.
    if (m_level == SimdLevelGeneric || m_saved & arithmetic)
      _mm_setcsr(m_saved);
    else if (m_saved & denormalsAreZero)
      _mm_setcsr(_mm_getcsr() | denormalsAreZero);
  }
  SimdMathModes(const SimdMathModes&) = delete;
  SimdMathModes& operator=(const SimdMathModes&) = delete;

 private:
  static constexpr unsigned arithmetic = 0xE000;  // Rounding and flush to zero.
  static constexpr unsigned denormalsAreZero = 0x0040;

  const SimdLevel m_level;
  const unsigned m_saved;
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

// One call of an operation, at the generic level, at SimdLevelAvx or at SimdLevelSse2 for those between.
template <class Operation, SimdLevel level>
class SimdMathCall {
 public:
  SimdMathCall(const Operation& operation, const SimdMathArrays& arrays, SimdMathHook* hook, const void* tag)
      : m_operation(operation), m_arrays(arrays), m_hook(hook), m_tag(tag) {}

  // Never inlined: the compiler would move arithmetic across the change of the floating-point modes.
  [[gnu::noinline]] int Run(int len) {
    int i = 0;
    if constexpr (packed && requires { Operation::results; }) {
      while (i < len) {
        i = level == SimdLevelAvx ? OrdinaryAvx(m_arrays, i, len) : Ordinary(m_arrays, i, len);
        const int count = std::min(len - i, 8);
        if (count > 0) Mixed(i, count);
        i += count;
      }
    } else {
      for (; i < len; i++) Element(i);
    }
    return m_status;
  }

 private:
  static constexpr bool packed = level != SimdLevelGeneric;

  // Works out the whole blocks of eight from element i on, up to the first that holds a special value, and answers
  // where it stopped. A loop that calls nothing, so that the constants stay in registers.
  //
  // Each half of a block is begun before the same half of the block before is finished. A half is one long chain of
  // operations that wait for one another; so the processor always has others to go on with.
  [[gnu::always_inline]] static int Ordinary(const SimdMathArrays arrays, int i, int len) {
    const float* const src = arrays.src;
    __m128 x[2];
    if (!LoadOrdinary(src + i, len - i, x)) return i;
    auto low = Operation::Begin(src + i, x[0]), high = Operation::Begin(src + i + 4, x[1]);
    for (i += 8; LoadOrdinary(src + i, len - i, x); i += 8) {
      const auto nextLow = Operation::Begin(src + i, x[0]);
      Finish(arrays, i - 8, low);
      low = nextLow;
      const auto nextHigh = Operation::Begin(src + i + 4, x[1]);
      Finish(arrays, i - 4, high);
      high = nextHigh;
    }
    Finish(arrays, i - 8, low);
    Finish(arrays, i - 4, high);
    return i;
  }
  // The same in the instructions of AVX, of which it takes fewer.
  [[gnu::target("avx")]] static int OrdinaryAvx(const SimdMathArrays arrays, int i, int len) {
    return Ordinary(arrays, i, len);
  }

  // Reads the next block, if there is a whole one without a special value.
  [[gnu::always_inline]] static bool LoadOrdinary(const float* src, int len, __m128* x) {
    if (len < 8) return false;
    x[0] = SimdLoad4(src);
    x[1] = SimdLoad4(src + 4);
    if constexpr (requires { Operation::AnySpecial(x[0], x[1]); })
      return !Operation::AnySpecial(x[0], x[1]);
    else
      return !_mm_movemask_ps((__m128)(Operation::Special(x[0]) | Operation::Special(x[1])));
  }
  template <class State>
  [[gnu::always_inline]] static void Finish(const SimdMathArrays& arrays, int i, const State& state) {
    __m128 results[Operation::results];
    Operation::Packed(state, results);
    SimdStore4(arrays.dst + i, results[0]);
    if constexpr (Operation::results == 2) SimdStore4(arrays.dst2 + i, results[1]);
  }

  void Element(int i) {
    const int warning = m_operation.template Element<packed>(m_arrays, i);
    if (warning == SimdStatusOk) return;
    m_hook(warning, i, m_arrays.src, m_arrays.src2, m_arrays.dst, m_arrays.dst2, m_tag);
    m_status = warning;
  }

  // A block that is not whole or holds a special value.
  [[gnu::noinline]] void Mixed(int first, int count) {
    float x[8], y[Operation::results][8];
    for (int k = 0; k < 8; k++) x[k] = k < count ? m_arrays.src[first + k] : 1;
    int alone = _mm_movemask_ps((__m128)Operation::Special(SimdLoad4(x))) |
                _mm_movemask_ps((__m128)Operation::Special(SimdLoad4(x + 4))) << 4;
    if (Operation::exactAmongSpecial && alone && count == 8) alone = 0xFF;
    for (int k = 0; k < 8; k++)
      if (alone >> k & 1) x[k] = 1;
    for (int half = 0; half < 8; half += 4) {
      __m128 results[Operation::results];
      Operation::Packed(Operation::Begin(x + half, SimdLoad4(x + half)), results);
      for (int r = 0; r < Operation::results; r++) SimdStore4(y[r] + half, results[r]);
    }
    for (int k = 0; k < count; k++) {
      if (alone >> k & 1) {
        Element(first + k);
      } else {
        m_arrays.dst[first + k] = y[0][k];
        if constexpr (Operation::results == 2) m_arrays.dst2[first + k] = y[1][k];
      }
    }
  }

  const Operation& m_operation;
  const SimdMathArrays m_arrays;
  SimdMathHook* const m_hook;
  const void* const m_tag;
  int m_status = SimdStatusOk;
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
  constexpr SimdLevel instructions = packed && level != SimdLevelAvx ? SimdLevelSse2 : level;
  return SimdMathCall<Operation, instructions>(operation, arrays, SimdMathErrorHook<level>, tag).Run(len);
}
