// Sums, products, squares, thresholds and the dot product.
#include <algorithm>

#include "vector/dispatch/loop.h"
#include "vector/dispatch/variants.h"
#include "vector/memory/copiesAndThresholds.h"

namespace {

// Sums of this many steps of 8 elements are written past the cache.
template <int Level>
constexpr int kStreamAbove = Level == SimdLevelGeneric ? 0
                             : Level == SimdLevelSse2  ? 5461
                                                       : 10922;

constexpr auto Add = [](__m128 x, __m128 y) { return _mm_add_ps(x, y); };
constexpr auto Subtract = [](__m128 x, __m128 y) { return _mm_sub_ps(x, y); };
constexpr auto Square = [](__m128 x) { return _mm_mul_ps(x, x); };
// -0.0f has only the sign bit set, and andnot clears that bit in x, so -0 becomes +0.
constexpr auto Absolute = [](__m128 x) { return _mm_andnot_ps(_mm_set1_ps(-0.0f), x); };

template <int Level>
int SimdAdd32fAt(const float* a, const float* b, float* dst, int len) {
  return SimdMap<kStreamAbove<Level>>(dst, len, Add, a, b);
}

template <int Level>
int SimdSub32fAt(const float* a, const float* b, float* dst, int len) {
  // The first argument is what is taken away: a = 1 and b = 5 give 4. In SimdSubInPlace32fAt that
  // is src.
  return SimdMap<kStreamAbove<Level>>(dst, len, Subtract, b, a);
}

template <int>
int SimdAddInPlace32fAt(const float* src, float* srcDst, int len) {
  return SimdMap(srcDst, len, Add, srcDst, src);
}

template <int>
int SimdSubInPlace32fAt(const float* src, float* srcDst, int len) {
  return SimdMap(srcDst, len, Subtract, srcDst, src);
}

template <int Level>
int SimdAddConst32fAt(const float* src, float value, float* dst, int len) {
  // Adding 0 would turn -0 into +0.
  if (value == 0) return SimdCopy32fTable[Level](src, dst, len);
  return SimdMap(
      dst, len, [value = _mm_set1_ps(value)](__m128 x) { return _mm_add_ps(x, value); }, src);
}

template <int Level>
int SimdAddConstInPlace32fAt(float value, float* srcDst, int len) {
  // Checked here because the early return for 0 would otherwise answer Ok to a null pointer or a
  // length of 0.
  if (!srcDst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  if (value == 0) return SimdStatusOk;
  return SimdAddConst32fAt<Level>(srcDst, value, srcDst, len);
}

template <int Level>
int SimdMulConstInPlace32fAt(float value, float* srcDst, int len) {
  if (!srcDst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  if (value == 1) return SimdStatusOk;
  // Silence, also where the elements are infinite or no numbers.
  if (value == 0) return SimdZero32fTable[Level](srcDst, len);
  return SimdMap(
      srcDst, len, [value = _mm_set1_ps(value)](__m128 x) { return _mm_mul_ps(x, value); }, srcDst);
}

// Whether an ascending loop that writes dst reads elements of src that it wrote before.
bool ReadsItsResults(const float* src, const float* dst, int len) {
  // If dst lies before src, the unsigned difference wraps to a huge number and the answer is no.
  // For 8 elements, dst two floats past src gives 8 < 32, yes. The same address gives 0, no, since
  // each element is read before it is written.
  const uintptr_t ahead = reinterpret_cast<uintptr_t>(dst) - reinterpret_cast<uintptr_t>(src);
  return ahead > 0 && ahead < len * sizeof(float);
}

template <int Level>
int SimdAddProduct32fAt(const float* a, const float* b, float* srcDst, int len) {
  if (!a || !b || !srcDst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  const SimdFloat *x = a, *y = b;
  SimdFloat* sum = srcDst;
  if (Level == SimdLevelGeneric) {
    // The product of two floats is exact in double precision, so rounding starts with the sum.
    for (int i = 0; i < len; i++) sum[i] = static_cast<float>(double{x[i]} * y[i] + sum[i]);
  } else if (ReadsItsResults(a, srcDst, len) || ReadsItsResults(b, srcDst, len)) {
    // One element at a time, because a later step has to read what an earlier one wrote; a vector
    // would have loaded the old values.
    for (int i = 0; i < len; i++) sum[i] += x[i] * y[i];
  } else {
    const auto addProduct = [](__m128 sum, __m128 x, __m128 y) { return _mm_add_ps(sum, _mm_mul_ps(x, y)); };
    SimdMap(srcDst, len, addProduct, srcDst, a, b);
  }
  return SimdStatusOk;
}

template <int>
int SimdAbs32fAt(const float* src, float* dst, int len) {
  return SimdMap(dst, len, Absolute, src);
}

template <int>
int SimdAbsInPlace32fAt(float* srcDst, int len) {
  return SimdMap(srcDst, len, Absolute, srcDst);
}

template <int>
int SimdSquare32fAt(const float* src, float* dst, int len) {
  return SimdMap(dst, len, Square, src);
}

template <int>
int SimdSquareInPlace32fAt(float* srcDst, int len) {
  return SimdMap(srcDst, len, Square, srcDst);
}

// The levels differ where nothing is to be replaced: the generic one keeps NaN and the sign of a zero, the others write
// `level` unless the element is on its right side.
template <int Level>
int SimdThresholdInPlace32fAt(float* srcDst, int len, float level, int relation) {
  if (!srcDst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  if (relation != SimdRelationLess && relation != SimdRelationGreater) return SimdStatusBadArgument;
  const bool raises = relation == SimdRelationLess;
  if (Level == SimdLevelGeneric) {
    SimdFloat* x = srcDst;
    for (int i = 0; i < len; i++)
      if (raises ? x[i] < level : x[i] > level) x[i] = level;
    return SimdStatusOk;
  }
  const __m128 limit = _mm_set1_ps(level);
  // _mm_max_ps answers its second operand when either is not a number or both are zeros. With the
  // limit second, a NaN in x becomes the limit; the other order would keep it. The same holds for
  // _mm_min_ps.
  const auto raise = [limit](__m128 x) { return _mm_max_ps(x, limit); };
  const auto cut = [limit](__m128 x) { return _mm_min_ps(x, limit); };
  return raises ? SimdMap(srcDst, len, raise, srcDst) : SimdMap(srcDst, len, cut, srcDst);
}

template <int Level>
int SimdThresholdBelowInPlace32fAt(float* srcDst, int len, float level) {
  return SimdThresholdInPlace32fAt<Level>(srcDst, len, level, SimdRelationLess);
}

template <int Level>
int SimdThresholdAboveInPlace32fAt(float* srcDst, int len, float level) {
  return SimdThresholdInPlace32fAt<Level>(srcDst, len, level, SimdRelationGreater);
}

// The dot product of the levels above the generic one. Products are added in single precision to sixteen partial sums;
// which of them a product joins decides the last bits of the result, so every level keeps to its own order of steps.
class DotProduct {
 public:
  DotProduct(const float* a, const float* b, int len) : a(a), b(b), m_left(len) {}

  // Adds blocks of 4 * Vectors elements while at least `atLeast` are left.
  template <int Vectors>
  void Blocks(int atLeast = 4 * Vectors) {
    while (m_left >= atLeast) Block<Vectors>();
  }
  // Doesn't check m_left: 4 * Vectors elements must be there, and Vectors is at most 4, the size
  // of m_sums. Vector v of a block adds to sum v.
  template <int Vectors>
  void Block() {
    for (int v = 0; v < Vectors; v++)
      m_sums[v] = _mm_add_ps(m_sums[v], _mm_mul_ps(SimdLoad4(a + 4 * v), SimdLoad4(b + 4 * v)));
    Advance(4 * Vectors);
  }
  // Adds to the lowest lane of the first sum; the other lanes stay as they are.
  void Single() {
    m_sums[0] = _mm_add_ss(m_sums[0], _mm_mul_ss(SimdLoad1(a), SimdLoad1(b)));
    Advance(1);
  }
  // `anchor` is the `a` or the `b` of this object, which moves on with every element.
  void SinglesUntilAligned(const float* const& anchor) {
    while (m_left > 0 && !SimdIsAligned(anchor, 16)) Single();
  }
  void Tail() {
    // Takes what the blocks left, or the whole product where no block ran.
    while (m_left >= 2) {
      m_sums[0] = _mm_add_ps(m_sums[0], _mm_mul_ps(SimdLoad2(a), SimdLoad2(b)));
      Advance(2);
    }
    if (m_left) Single();
  }
  float Sum() const {
    float r[4];
    SimdStore4(r, _mm_add_ps(_mm_add_ps(m_sums[0], m_sums[1]), _mm_add_ps(m_sums[2], m_sums[3])));
    // Regrouping these additions, or those of the four sums above, could change the last bits.
    return (r[1] + r[3]) + (r[0] + r[2]);
  }

  const float *a, *b;

 private:
  void Advance(int count) {
    a += count;
    b += count;
    m_left -= count;
  }

  int m_left;
  __m128 m_sums[4] = {};
};

float ShortDotProduct(const SimdFloat* a, const SimdFloat* b, int len) {
  float even = 0, odd = 0;
  int i = 0;
  for (; i + 2 <= len; i += 2) {
    even += a[i] * b[i];
    odd += a[i + 1] * b[i + 1];
  }
  // The last element of an odd length joins the odd sum although its index is even: with three
  // elements, odd holds the products 1 and 2.
  if (i < len) odd += a[i] * b[i];
  return odd + even;
}

template <int Level>
float LongDotProduct(const float* a, const float* b, int len) {
  DotProduct product(a, b, len);
  if (Level >= SimdLevelSsse3) {
    // Addresses off the 4-byte grid get no blocks, and Tail does all the work.
    if (SimdIsAligned(a, 4) && SimdIsAligned(b, 4)) {
      if (!SimdIsAligned(a, 16)) product.SinglesUntilAligned(product.b);
      if (SimdIsAligned(product.a, 16) && SimdIsAligned(product.b, 16)) {
        product.Blocks<4>();
      } else {
        // At most 3 singles came before and len is at least 16, so this block has its 4 elements.
        // The threes stop below 16, not below 12: without singles, a length of 40 goes to 36, 24
        // and 12, and Tail adds the last 12.
        product.Block<1>();
        product.Blocks<3>(16);
      }
    }
  } else {
    // The anchor is b unless only a is on the 4-byte grid. If neither is, no step of 4 bytes
    // reaches a multiple of 16, and the singles use up the whole length.
    const bool anchorIsA = !SimdIsAligned(b, 4) && SimdIsAligned(a, 4);
    product.SinglesUntilAligned(anchorIsA ? product.a : product.b);
    // Read after the singles, since both pointers have moved on. At the SSE2 level its offset
    // picks the block size: 4 or 12 bytes past a multiple of 16 give two vectors, 8 bytes give
    // three.
    const float* const partner = anchorIsA ? product.b : product.a;
    if (Level == SimdLevelSse3 || SimdIsAligned(partner, 16))
      product.Blocks<4>();
    else if (SimdIsAligned(partner, 4) && !SimdIsAligned(partner, 8))
      product.Blocks<2>();
    else
      product.Blocks<3>();
  }
  product.Tail();
  return product.Sum();
}

template <int Level>
int SimdDotProduct32fAt(const float* a, const float* b, int len, float* result) {
  // On an error *result keeps what it held.
  if (!a || !b || !result) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  float sum;
  if (Level == SimdLevelGeneric) {
    const SimdFloat *x = a, *y = b;
    // Summed in double precision and rounded to float just once, at the end.
    double exact = 0;
    for (int i = 0; i < len; i++) exact += double{x[i]} * y[i];
    sum = static_cast<float>(exact);
  } else {
    // Levels 3 to 5 share one order.
    sum = len < 16 ? ShortDotProduct(a, b, len) : LongDotProduct<std::min<int>(Level, SimdLevelSsse3)>(a, b, len);
  }
  *result = sum;
  return SimdStatusOk;
}

}  // namespace

decltype(&SimdThresholdInPlace32fAt<0>) const SimdThresholdInPlace32fTable[] =
    SIMD_ALL_LEVELS(SimdThresholdInPlace32fAt);

// arithmetic.def is read with SIMD_ENTRY standing for SIMD_DEFINE_VARIANTS, so its entries and the
// templates above have to fit together.
#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/arithmetic/arithmetic.def"
#undef SIMD_ENTRY
