// One second-order section of a filter: y[n] = b0 x[n] + b1 x[n-1] + b2 x[n-2] - a1 y[n-1] - a2 y[n-2].
//
// Between calls it keeps its past as the two delay values of the transposed direct form II, so that its taps can change
// while it runs. Longer blocks are computed four samples at a time: the four outputs are weighted sums of the two
// inputs and outputs before them and of the four inputs, with weights that are prepared when the taps come. That breaks
// the chain in which every output waits for the one before it.
#pragma once

#include "vector/dispatch/loop.h"

// Four numbers, single or double, under the operations that a section needs.
template <class Tap>
struct SimdFour;

template <>
struct SimdFour<float> {
  __m128 all;

  static SimdFour All(float value) { return {_mm_set1_ps(value)}; }
  static SimdFour Load(const float* p) { return {_mm_loadu_ps(p)}; }
  void Store(float* p) const { _mm_storeu_ps(p, all); }
  float First() const { return _mm_cvtss_f32(all); }
  // Column i everywhere.
  template <int i>
  SimdFour Spread() const {
    return {_mm_shuffle_ps(all, all, _MM_SHUFFLE(i, i, i, i))};
  }
  // Adds b where only its last two columns can differ from 0.
  SimdFour AddLastTwo(SimdFour b) const { return *this + b; }
  friend SimdFour operator+(SimdFour a, SimdFour b) { return {_mm_add_ps(a.all, b.all)}; }
  friend SimdFour operator*(SimdFour a, SimdFour b) { return {_mm_mul_ps(a.all, b.all)}; }
};

template <>
struct SimdFour<double> {
  __m128d low, high;

  static SimdFour All(double value) { return {_mm_set1_pd(value), _mm_set1_pd(value)}; }
  static SimdFour Load(const double* p) { return {_mm_loadu_pd(p), _mm_loadu_pd(p + 2)}; }
  static SimdFour Load(const float* p) {
    const __m128 x = _mm_loadu_ps(p);
    return {_mm_cvtps_pd(x), _mm_cvtps_pd(_mm_movehl_ps(x, x))};
  }
  double First() const { return _mm_cvtsd_f64(low); }
  void Store(double* p) const {
    _mm_storeu_pd(p, low);
    _mm_storeu_pd(p + 2, high);
  }
  void Store(float* p) const { _mm_storeu_ps(p, _mm_movelh_ps(_mm_cvtpd_ps(low), _mm_cvtpd_ps(high))); }
  template <int i>
  SimdFour Spread() const {
    const __m128d half = i < 2 ? low : high;
    const __m128d spread = i % 2 ? _mm_unpackhi_pd(half, half) : _mm_unpacklo_pd(half, half);
    return {spread, spread};
  }
  SimdFour AddLastTwo(SimdFour b) const { return {low, _mm_add_pd(high, b.high)}; }
  friend SimdFour operator+(SimdFour a, SimdFour b) { return {_mm_add_pd(a.low, b.low), _mm_add_pd(a.high, b.high)}; }
  friend SimdFour operator*(SimdFour a, SimdFour b) { return {_mm_mul_pd(a.low, b.low), _mm_mul_pd(a.high, b.high)}; }
};

template <class Tap>
class SimdIirSection {
 public:
  // Taps are b0, b1, b2, a0, a1, a2. A zero a0 or b0 is refused.
  static bool Takes(const Tap* taps) {
    Tap t[6];
    std::memcpy(t, taps, sizeof t);
    return t[0] != 0 && t[3] != 0;
  }

  // Divides the taps by a0. Keeps its old ones when it refuses these.
  bool LoadTaps(const Tap* taps) {
    if (!Takes(taps)) return false;
    Tap t[6];
    std::memcpy(t, taps, sizeof t);
    const double scale = 1.0 / t[3];
    m_b0 = static_cast<Tap>(t[0] * scale);
    m_b1 = static_cast<Tap>(t[1] * scale);
    m_b2 = static_cast<Tap>(t[2] * scale);
    m_a1 = static_cast<Tap>(t[4] * scale);
    m_a2 = static_cast<Tap>(t[5] * scale);
    PrepareWeights();
    return true;
  }

  void SetDelayLine(const Tap* two) {
    std::memcpy(&m_d0, two, sizeof m_d0);
    std::memcpy(&m_d1, two + 1, sizeof m_d1);
  }

  // One sample.
  double Step(double x) {
    const double y = m_b0 * x + m_d0;
    m_d0 = static_cast<Tap>((m_b1 * x + m_d1) - m_a1 * y);
    m_d1 = static_cast<Tap>(m_b2 * x - m_a2 * y);
    return y;
  }

  // Runs a block through `Count` sections, one after the other, from and to floats or the doubles between two calls.
  // `in` and `out` may be the same.
  template <int Count, class In, class Out>
  static void Filter(SimdIirSection* sections, const In* in, Out* out, int len) {
    // The first samples go singly, so that whole groups of four are left.
    const int singles = len < 6 ? len : 2 + (len - 2) % 4;
    Past past[Count] = {};
    for (int i = 0; i < singles; i++) {
      double x = Get(in + i);
      for (int k = 0; k < Count; k++) {
        const double y = sections[k].Step(x);
        past[k] = {past[k].x1, static_cast<Tap>(x), past[k].y1, static_cast<Tap>(y)};
        x = y;
      }
      Put(out + i, x);
    }
    if (singles == len) return;
    Groups groups[Count];
    for (int k = 0; k < Count; k++) groups[k].Begin(sections[k].m_weights, past[k]);
    for (int i = singles; i < len; i += 4) {
      Four x = Four::Load(in + i);
      for (int k = 0; k < Count; k++) x = groups[k].Next(x);
      x.Store(out + i);
    }
    for (int k = 0; k < Count; k++) sections[k].TakeDelayLine(groups[k].End());
  }

 private:
  using Four = SimdFour<Tap>;

  // The last two inputs and outputs, the older first.
  struct Past {
    Tap x2, x1, y2, y1;
  };

  // The section as it computes four samples at a time.
  struct Groups {
    const Tap (*weights)[4];
    Four x2, x1, y2, y1;

    void Begin(const Tap (*itsWeights)[4], const Past& past) {
      weights = itsWeights;
      x2 = Four::All(past.x2);
      x1 = Four::All(past.x1);
      y2 = Four::All(past.y2);
      y1 = Four::All(past.y1);
    }
    Four Next(Four x) {
      const auto w = [this](int known) { return Four::Load(weights[known]); };
      const Four a = x.template Spread<0>(), b = x.template Spread<1>();
      const Four c = x.template Spread<2>(), d = x.template Spread<3>();
      // The outputs before are the last to be known, so they come last.
      const Four y =
          ((x2 * w(0) + x1 * w(1)) + (a * w(2) + b * w(3))).AddLastTwo(c * w(4) + d * w(5)) + (y2 * w(6) + y1 * w(7));
      x2 = c;
      x1 = d;
      y2 = y.template Spread<2>();
      y1 = y.template Spread<3>();
      return y;
    }
    Past End() const { return {x2.First(), x1.First(), y2.First(), y1.First()}; }
  };

  static double Get(const SimdFloat* p) { return *p; }
  static double Get(const double* p) { return *p; }
  static void Put(SimdFloat* p, double value) { *p = static_cast<float>(value); }
  static void Put(double* p, double value) { *p = value; }

  // A weight is what a known value of 1 leaves in an output when all others are 0: the recursion run over it alone.
  void PrepareWeights() {
    const double b[] = {m_b0, m_b1, m_b2};
    for (int known = 0; known < 8; known++) {
      double y2 = known == 6, y1 = known == 7;
      for (int i = 0; i < 4; i++) {
        const int age = i - (known - 2);
        const double y = (known < 6 && age >= 0 && age < 3 ? b[age] : 0) - m_a1 * y1 - m_a2 * y2;
        m_weights[known][i] = static_cast<Tap>(y);
        y2 = y1;
        y1 = y;
      }
    }
  }

  void TakeDelayLine(const Past& past) {
    m_d0 = (m_b1 * past.x1 + m_b2 * past.x2) - m_a1 * past.y1 - m_a2 * past.y2;
    m_d1 = m_b2 * past.x1 - m_a2 * past.y1;
  }

  // The weights, in the four outputs of a group, of x[-2], x[-1], x[0] to x[3], y[-2] and y[-1].
  alignas(16) Tap m_weights[8][4];
  Tap m_b0, m_b1, m_b2, m_a1, m_a2;
  Tap m_d0, m_d1;
};
