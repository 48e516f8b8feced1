/*
 * Tapers rows of real or complex floats with symmetric Bartlett, Hann and Blackman windows. A
 * small generator yields the weights in order from the edge inwards, and Weigh applies each to an
 * element at the front and its mirror image at the back. Generators carry state from one weight to
 * the next, so every pass needs a fresh one. The in-place functions check their arguments first
 * and differ by level in how they treat the two ends; the copying ones check nothing.
 */
#include "vector/math/window.h"

#include <cmath>
#include <cstddef>
#include <numbers>

#include "vector/dispatch/loop.h"
#include "vector/dispatch/variants.h"

namespace {

// Each weight is worked out once, from the one before it, and serves both ends. `parts` floats make an element.
template <int parts, class Weights>
void Weigh(const SimdFloat* src, SimdFloat* dst, int len, Weights weights) {
  // Indices count floats, not elements: 4 complex elements pair 0 with 6 and 2 with 4. Each float
  // is read before its own place is written, so src and dst may be the same array.
  ptrdiff_t front = 0, back = (ptrdiff_t{len} - 1) * parts;
  for (; front < back; front += parts, back -= parts) {
    const double weight = weights.Next();
    for (int part = 0; part < parts; part++) {
      dst[front + part] = static_cast<float>(src[front + part] * weight);
      dst[back + part] = static_cast<float>(src[back + part] * weight);
    }
  }
  // An odd length leaves the middle element, where all three windows have weight 1, so it is
  // copied unchanged.
  if (front == back)
    for (int part = 0; part < parts; part++) dst[front + part] = src[front + part];
}

// Rises in a straight line and never falls, as Weigh asks only for the first half: for len 5 the
// weights are 0 and 0.5.
class BartlettWeights {
 public:
  explicit BartlettWeights(int len) : m_step(2. / (len - 1)) {}
  double Next() { return m_k++ * m_step; }

 private:
  const double m_step;
  int m_k = 0;
};

// The cosines of 0, x, 2x ... by rotation.
class Cosines {
 public:
  explicit Cosines(double x) : m_stepCos(std::cos(x)), m_stepSin(std::sin(x)) {}
  double Next() {
    // Both new values need the old cosine, so it is kept before m_cos is overwritten.
    const double now = m_cos;
    m_cos = m_stepCos * now - m_stepSin * m_sin;
    m_sin = m_stepCos * m_sin + m_stepSin * now;
    return now;
  }

 private:
  const double m_stepCos, m_stepSin;
  double m_cos = 1, m_sin = 0;
};

// For len 5 the weights are 0 and 0.5. The first is exactly 0, because the cosines start at
// exactly 1.
class HannWeights {
 public:
  explicit HannWeights(int len) : m_cosines(2 * std::numbers::pi / (len - 1)) {}
  double Next() { return 0.5 * (1 - m_cosines.Next()); }

 private:
  Cosines m_cosines;
};

class BlackmanWeights {
 public:
  BlackmanWeights(int len, double alpha) : m_cosines(2 * std::numbers::pi / (len - 1)), m_alpha(alpha) {}
  double Next() {
    // The cosine of the doubled angle follows from the first one, which saves a second rotation.
    const double cos = m_cosines.Next(), cosOfTwice = 2 * cos * cos - 1;
    return (m_alpha + 1) / 2 - 0.5 * cos - m_alpha / 2 * cosOfTwice;
  }

 private:
  Cosines m_cosines;
  const double m_alpha;
};

// Where an end is not finite or below 0, it shows whether it was multiplied by 0 or replaced by it.
void ClearEnds(SimdFloat* dst, ptrdiff_t len, int parts = 1) {
  for (int part = 0; part < parts; part++) dst[part] = dst[(len - 1) * parts + part] = 0;
}

// The callers return any answer but 0 at once. A length of at least 3 also keeps the divisor len -
// 1 above 0.
int Check(const float* srcDst, int len) {
  if (!srcDst) return SimdStatusNullPointer;
  return len < 3 ? SimdStatusSizeError : SimdStatusOk;
}

template <SimdLevel level>
int SimdWindowBartlett32fAt(float* srcDst, int len) {
  if (const int status = Check(srcDst, len)) return status;
  SimdWindowBartlettCopy(srcDst, srcDst, len);
  // Elsewhere the ends stay products with 0, so a negative end gives -0 and a NaN stays NaN.
  if (level == SimdLevelGeneric || len == 3) ClearEnds(srcDst, len);
  return SimdStatusOk;
}

template <SimdLevel level>
int SimdWindowHann32fAt(float* srcDst, int len) {
  if (const int status = Check(srcDst, len)) return status;
  SimdWindowHannCopy(srcDst, srcDst, len);
  if (len == 3) ClearEnds(srcDst, len);
  return SimdStatusOk;
}

template <SimdLevel level>
int SimdWindowBlackmanAlpha32fAt(float* srcDst, int len, float alpha) {
  if (const int status = Check(srcDst, len)) return status;
  Weigh<1>(srcDst, srcDst, len, BlackmanWeights(len, alpha));
  // The opposite choice of levels to Bartlett. The generic level keeps the product with the first
  // weight, which rounding may leave slightly off 0.
  if (level != SimdLevelGeneric || len == 3) ClearEnds(srcDst, len);
  return SimdStatusOk;
}

template <SimdLevel level>
int SimdWindowBlackman32fAt(float* srcDst, int len) {
  // This alpha gives the weights 0.42 - 0.5 cos x + 0.08 cos 2x.
  return SimdWindowBlackmanAlpha32fAt<level>(srcDst, len, -0.16f);
}

}  // namespace

void SimdWindowBartlettCopy(const float* src, float* dst, int len) { Weigh<1>(src, dst, len, BartlettWeights(len)); }
void SimdWindowBartlettComplexCopy(const float* src, float* dst, int len) {
  Weigh<2>(src, dst, len, BartlettWeights(len));
}

void SimdWindowHannCopy(const float* src, float* dst, int len) { Weigh<1>(src, dst, len, HannWeights(len)); }
void SimdWindowHannComplexCopy(const float* src, float* dst, int len) { Weigh<2>(src, dst, len, HannWeights(len)); }

void SimdWindowBlackmanCopy(const float* src, float* dst, int len, float alpha) {
  Weigh<1>(src, dst, len, BlackmanWeights(len, alpha));
  ClearEnds(dst, len);
}
void SimdWindowBlackmanComplexCopy(const float* src, float* dst, int len, float alpha) {
  Weigh<2>(src, dst, len, BlackmanWeights(len, alpha));
  // Two parts, so that the real and the imaginary float are cleared at both ends.
  ClearEnds(dst, len, 2);
}

int (*const SimdWindowBlackmanAlpha32fTable[])(float* srcDst, int len,
                                               float alpha) = SIMD_ALL_LEVELS(SimdWindowBlackmanAlpha32fAt);

#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/math/window.def"
#undef SIMD_ENTRY
