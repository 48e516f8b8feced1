// Smallest and largest elements, their positions, and the magnitude of complex values.
#include <algorithm>
#include <bit>
#include <cmath>

#include "vector/dispatch/loop.h"
#include "vector/dispatch/variants.h"

namespace {

// When an element replaces the best one so far: never when it is equal, nor when one of them is NaN. The vector form
// gives x where it is better than y, and y otherwise.
struct Smaller {
  static bool Than(float x, float y) { return x < y; }
  static __m128 Of(__m128 x, __m128 y) { return _mm_min_ps(x, y); }
};
struct Larger {
  static bool Than(float x, float y) { return x > y; }
  static __m128 Of(__m128 x, __m128 y) { return _mm_max_ps(x, y); }
};

struct Found {
  float value;
  int index;
};

// Goes on from `best` with the elements from `first` on.
template <class Order>
Found Scan(const SimdFloat* src, int first, int len, Found best) {
  for (int i = first; i < len; i++)
    if (Order::Than(src[i], best.value)) best = {src[i], i};
  return best;
}
template <class Order>
Found Scan(const SimdFloat* src, int len) {
  return Scan<Order>(src, 1, len, {src[0], 0});
}

// The best element of a vector, kept in sixteen columns that do not wait for each other.
template <class Order>
class Best {
 public:
  explicit Best(const SimdFloat* first) { std::fill_n(m_columns, 4, _mm_set1_ps(*first)); }

  template <int Vectors>
  void Take(const float* src) {
    for (int v = 0; v < Vectors; v++) m_columns[v] = Order::Of(m_columns[v], SimdLoad4(src + 4 * v));
  }
  void TakeOne(const SimdFloat* src) { m_columns[0] = Order::Of(m_columns[0], _mm_set1_ps(*src)); }

  float Value() const {
    const __m128 four = Order::Of(Order::Of(m_columns[0], m_columns[2]), Order::Of(m_columns[1], m_columns[3]));
    const __m128 two = Order::Of(four, _mm_movehl_ps(four, four));
    return _mm_cvtss_f32(Order::Of(two, _mm_shuffle_ps(two, two, 1)));
  }

 private:
  __m128 m_columns[4];
};

template <class... Order>
void TakeAll(const float* src, int len, Best<Order>&... best) {
  int i = 0;
  for (; i + 16 <= len; i += 16) (best.template Take<4>(src + i), ...);
  for (; i + 4 <= len; i += 4) (best.template Take<1>(src + i), ...);
  for (; i < len; i++) (best.TakeOne(src + i), ...);
}

template <int Level, class Order>
int FindValue(const float* src, int len, float* value) {
  if (!src || !value) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  if (Level == SimdLevelGeneric) {
    *value = Scan<Order>(src, len).value;
  } else {
    Best<Order> best(src);
    TakeAll(src, len, best);
    *value = best.Value();
  }
  return SimdStatusOk;
}

// The position of the first element with the bits of `value`; `len` is a multiple of 4. Where the thread treats
// denormals as zero, the best element may have come out as a zero that no element holds: then the first equal one.
int SimdFindFirst32f(const float* src, int len, float value) {
  const __m128i bits = _mm_castps_si128(_mm_set1_ps(value));
  for (int i = 0; i < len; i += 4) {
    const __m128i same = _mm_cmpeq_epi32(_mm_castps_si128(SimdLoad4(src + i)), bits);
    const unsigned found = _mm_movemask_ps(_mm_castsi128_ps(same));
    if (found) return i + std::countr_zero(found);
  }
  const SimdFloat* x = src;
  int i = 0;
  while (i < len - 1 && x[i] != value) i++;
  return i;
}

// Long vectors go block by block without their positions; only a block that improves on the best one is searched.
template <class Order>
Found FindInBlocks(const SimdFloat* src, int len) {
  Found best = {src[0], 0};
  const int whole = len & ~7;
  for (int done = 0; done < whole; done += 2048) {
    const float* const block = src + done;
    const int size = std::min(2048, whole - done);
    Best<Order> blockBest(block);
    TakeAll(block, size, blockBest);
    const float value = blockBest.Value();
    if (Order::Than(value, best.value)) best = {value, done + SimdFindFirst32f(block, size, value)};
  }
  return Scan<Order>(src, whole, len, best);
}

template <int Level, class Order>
int FindIndex(const float* src, int len, float* value, int* index) {
  if (!index) return FindValue<Level, Order>(src, len, value);
  if (!src || !value) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  const bool singly = Level == SimdLevelGeneric || len < 34;
  const Found found = singly ? Scan<Order>(src, len) : FindInBlocks<Order>(src, len);
  *value = found.value;
  *index = found.index;
  return SimdStatusOk;
}

template <int Level>
int SimdMin32fAt(const float* src, int len, float* min) {
  return FindValue<Level, Smaller>(src, len, min);
}

template <int Level>
int SimdMax32fAt(const float* src, int len, float* max) {
  return FindValue<Level, Larger>(src, len, max);
}

template <int Level>
int SimdMinMax32fAt(const float* src, int len, float* min, float* max) {
  if (!src || !min || !max) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  if (Level == SimdLevelGeneric) {
    SimdMin32fAt<Level>(src, len, min);
    SimdMax32fAt<Level>(src, len, max);
  } else {
    Best<Smaller> smallest(src);
    Best<Larger> largest(src);
    TakeAll(src, len, smallest, largest);
    *min = smallest.Value();
    *max = largest.Value();
  }
  return SimdStatusOk;
}

template <int Level>
int SimdMinIndex32fAt(const float* src, int len, float* min, int* index) {
  return FindIndex<Level, Smaller>(src, len, min, index);
}

template <int Level>
int SimdMaxIndex32fAt(const float* src, int len, float* max, int* index) {
  return FindIndex<Level, Larger>(src, len, max, index);
}

template <int>
int SimdMaxEveryInPlace32fAt(const float* src, float* srcDst, int len) {
  return SimdMap(
      srcDst, len, [](__m128 x, __m128 y) { return Larger::Of(x, y); }, src, srcDst);
}

// The magnitudes of the complex values of x, then of y.
__m128 Magnitude(__m128 x, __m128 y) {
  const __m128 xx = _mm_mul_ps(x, x), yy = _mm_mul_ps(y, y);
  const __m128 real = _mm_shuffle_ps(xx, yy, _MM_SHUFFLE(2, 0, 2, 0));
  const __m128 imaginary = _mm_shuffle_ps(xx, yy, _MM_SHUFFLE(3, 1, 3, 1));
  return _mm_sqrt_ps(_mm_add_ps(real, imaginary));
}

template <int Level>
int SimdMagnitude32fcAt(const float* src, float* dst, int len) {
  if (!src || !dst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  if (Level == SimdLevelGeneric) {
    const SimdFloat* x = src;
    SimdFloat* y = dst;
    for (int i = 0; i < len; i++) {
      const double real = x[2 * i], imaginary = x[2 * i + 1];
      y[i] = static_cast<float>(std::sqrt(real * real + imaginary * imaginary));
    }
  } else {
    int i = 0;
    for (; i + 4 <= len; i += 4) SimdStore4(dst + i, Magnitude(SimdLoad4(src + 2 * i), SimdLoad4(src + 2 * i + 4)));
    for (; i < len; i++) SimdStore1(dst + i, Magnitude(SimdLoad2(src + 2 * i), _mm_setzero_ps()));
  }
  return SimdStatusOk;
}

}  // namespace

#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/arithmetic/extremes.def"
#undef SIMD_ENTRY
