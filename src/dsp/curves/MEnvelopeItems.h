// The segment kinds of MEnvelopeComputer: each is one curve from a point to the next.
//
// x is counted from the segment's own start, because envelopes over samples reach numbers whose fourth power leaves
// nothing of the curve.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <variant>

#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/simd/polynomials.h"

// What all kinds have in common: slopes from two values, and filling value by value. A kind that knows a better way has
// its own.
template <class Kind>
class MEnvelopeComputer::ItemOf {
 public:
  // Just to the left and to the right of x.
  double GetSlopeBefore(double x) const {
    const double before = x - SlopeStep(x);
    return (Self().GetValue(x) - Self().GetValue(before)) / (x - before);
  }
  double GetSlopeAfter(double x) const {
    const double after = x + SlopeStep(x);
    return (Self().GetValue(after) - Self().GetValue(x)) / (after - x);
  }
  template <class T>
  void Fill(T* out, double start, double step, int32_t count) const {
    for (int32_t k = 0; k < count; ++k) out[k] = static_cast<T>(Self().GetValue(start + k * step));
  }

 private:
  const Kind& Self() const { return static_cast<const Kind&>(*this); }
  // Wide enough to change an x of any size.
  static double SlopeStep(double x) { return 1e-10 * std::max(1.0, std::fabs(x)); }
};

class MEnvelopeComputer::ItemConstant : public ItemOf<ItemConstant> {
 public:
  explicit ItemConstant(double value) : m_value(value) {}
  double GetValue(double) const { return m_value; }
  double GetSlopeBefore(double) const { return 0; }
  double GetSlopeAfter(double) const { return 0; }
  template <class T>
  void Fill(T* out, double, double, int32_t count) const {
    std::fill_n(out, count, static_cast<T>(m_value));
  }

 private:
  double m_value;
};

// N coefficients, from the constant one on.
template <size_t N>
class MEnvelopeComputer::ItemPolynomial : public ItemOf<ItemPolynomial<N>> {
 public:
  double GetValue(double x) const {
    double y = m_c[N - 1];
    for (size_t i = N - 1; i-- > 0;) y = y * (x - m_x0) + m_c[i];
    return y;
  }
  double GetSlopeBefore(double x) const { return GetSlope(x); }
  double GetSlopeAfter(double x) const { return GetSlope(x); }
  template <class T>
  void Fill(T* out, double start, double step, int32_t count) const {
    FillPolynomial(out, start - m_x0, step, count, m_c);
  }

 protected:
  explicit ItemPolynomial(double start) : m_x0(start) {}

  double GetSlope(double x) const {
    double slope = 0;
    for (size_t i = N - 1; i > 0; --i) slope = slope * (x - m_x0) + i * m_c[i];
    return slope;
  }

  double m_x0;
  double m_c[N] = {};
};

class MEnvelopeComputer::ItemLinear : public ItemPolynomial<2> {
 public:
  ItemLinear(const MCurvePosition& a, const MCurvePosition& b);
};

class MEnvelopeComputer::ItemQuadratic : public ItemPolynomial<3> {
 public:
  ItemQuadratic(const MCurvePosition& a, const MCurvePosition& b, double c);
};

class MEnvelopeComputer::ItemFourthOrder : public ItemPolynomial<5> {
 public:
  ItemFourthOrder(const MCurvePosition& a, const MCurvePosition& b, double c);
};

// Leaves a and reaches b with given slopes.
class MEnvelopeComputer::ItemCubic : public ItemPolynomial<4> {
 public:
  ItemCubic(const MCurvePosition& a, double slopeA, const MCurvePosition& b, double slopeB);
};

// A power curve, steep at one end and flat at the other. Two powers a value.
class MEnvelopeComputer::ItemExponencial : public ItemOf<ItemExponencial> {
 public:
  ItemExponencial(const MCurvePosition& a, const MCurvePosition& b, double c);
  double GetValue(double x) const {
    const double u = std::max((x - m_a.x) * m_perX, 0.0);
    return m_a.y + m_height * (1 - std::pow(std::max(0.0, 1 - std::pow(u, m_exponent)), 1 / m_exponent));
  }
  template <class T>
  void Fill(T* out, double start, double step, int32_t count) const {
    FillPowerCurve(out, (start - m_a.x) * m_perX, step * m_perX, count, m_a.y, m_height, m_exponent);
  }

 private:
  MCurvePosition m_a;
  double m_perX, m_height, m_exponent;
};

// A quadratic Bezier curve, drawn towards its control point.
class MEnvelopeComputer::ItemBezier : public ItemOf<ItemBezier> {
 public:
  ItemBezier(const MCurvePosition& a, const MCurvePosition& control, const MCurvePosition& b);
  // The control point at a place between a and b: -1 to 1 on each axis.
  ItemBezier(const MCurvePosition& a, const MCurvePosition& b, double cx, double c);

  double GetValue(double x) const {
    x -= m_x0;
    // This form of the root loses no digits when the curve is nearly even in x.
    const double divisor = m_bend == 0 ? m_width : m_reach + std::sqrt(std::max(0.0, m_reach * m_reach + m_bend * x));
    const double t = x == 0 ? 0 : x / divisor;
    return (m_c[2] * t + m_c[1]) * t + m_c[0];
  }
  template <class T>
  void Fill(T* out, double start, double step, int32_t count) const {
    start -= m_x0;
    if (m_bend == 0) {
      FillPolynomial(out, start / m_width, step / m_width, count, m_c);
    } else {
      FillWarpedQuadratic(out, start, step, count, m_c, {m_bend, m_reach * m_reach, 1 / m_bend, -m_reach / m_bend});
    }
  }

 private:
  double m_x0, m_width;
  // x = x0 + 2 reach t + bend t² for t from 0 to 1. A bend of 0 stands for every one that can't be told from it.
  double m_reach, m_bend;
  double m_c[3];  // of y in t
};

// Two curves of fourth order, the second the mirror image of the first.
class MEnvelopeComputer::ItemDouble : public ItemOf<ItemDouble> {
 public:
  ItemDouble(const MCurvePosition& a, const MCurvePosition& b, double c);

  double GetValue(double x) const { return (x < m_middle ? m_first : m_second).GetValue(x); }
  template <class T>
  void Fill(T* out, double start, double step, int32_t count) const {
    // Both halves meet in the middle, so that the sample there may come from either.
    const double samples = std::ceil((m_middle - start) / step);
    const int32_t first = samples < count ? static_cast<int32_t>(std::max(samples, 0.0)) : count;
    m_first.Fill(out, start, step, first);
    m_second.Fill(out + first, start + first * step, step, count - first);
  }

 private:
  double m_middle;
  ItemFourthOrder m_first, m_second;
};

// The kinds that stay at a level for a step, and then at the next. Kind has GetLevel(step).
template <class Kind>
class MEnvelopeComputer::ItemSteps : public ItemOf<Kind> {
 public:
  double GetValue(double x) const { return GetLevel(GetStep(x)); }
  double GetSlopeBefore(double) const { return 0; }
  double GetSlopeAfter(double) const { return 0; }

 protected:
  ItemSteps(double start, double end, int32_t steps) : m_x0(start), m_perX(steps / (end - start)) {}

 private:
  double GetStep(double x) const { return std::trunc((x - m_x0) * m_perX); }
  double GetLevel(double step) const { return static_cast<const Kind*>(this)->GetLevel(step); }

  double m_x0, m_perX;
};

class MEnvelopeComputer::ItemStairs : public ItemSteps<ItemStairs> {
 public:
  ItemStairs(const MCurvePosition& a, const MCurvePosition& b, double c);
  double GetLevel(double step) const { return m_first + step * m_height; }

 private:
  double m_first, m_height;
};

class MEnvelopeComputer::ItemPulses : public ItemSteps<ItemPulses> {
 public:
  ItemPulses(const MCurvePosition& a, const MCurvePosition& b, double c);
  double GetLevel(double step) const { return step == 2 * std::trunc(step / 2) ? m_even : m_odd; }

 private:
  double m_even, m_odd;
};

// The kinds that swing between the values of both points, starting from the first one, or from the second when the
// curvature is negative. Kind has GetShape(u), from 0 to 1.
template <class Kind>
class MEnvelopeComputer::ItemPeriodic : public ItemOf<Kind> {
 public:
  double GetValue(double x) const { return m_from + m_range * Kind::GetShape((x - m_x0) * m_perX); }

 protected:
  ItemPeriodic(const MCurvePosition& a, const MCurvePosition& b, double c, int32_t lengths)
      : m_x0(a.x),
        m_perX(lengths / (b.x - a.x)),
        m_from(c >= -1e-50 ? a.y : b.y),
        m_range(c >= -1e-50 ? b.y - a.y : a.y - b.y) {}

 private:
  double m_x0, m_perX;
  double m_from, m_range;
};

class MEnvelopeComputer::ItemSaw : public ItemPeriodic<ItemSaw> {
 public:
  ItemSaw(const MCurvePosition& a, const MCurvePosition& b, double c) : ItemPeriodic(a, b, c, StepCount(c)) {}
  static double GetShape(double u) { return u - std::trunc(u); }
};

class MEnvelopeComputer::ItemTriangles : public ItemPeriodic<ItemTriangles> {
 public:
  ItemTriangles(const MCurvePosition& a, const MCurvePosition& b, double c)
      : ItemPeriodic(a, b, c, 2 * StepCount(c) - 1) {}
  static double GetShape(double u) { return 1 - std::fabs(u - 2 * std::trunc(u / 2) - 1); }
};

class MEnvelopeComputer::ItemSines : public ItemPeriodic<ItemSines> {
 public:
  ItemSines(const MCurvePosition& a, const MCurvePosition& b, double c) : ItemPeriodic(a, b, c, 2 * StepCount(c) - 1) {}
  // 0.5 - 0.5 cos(pi u), which is 1 - sin(pi/2 t)^2 with t from -1 to 1. The series is right to 1e-11 and takes half
  // the time of the library's cosine.
  static double GetShape(double u) {
    double t = u - 2 * std::trunc(u / 2) - 1;
    if (t < -1) t += 2;
    const double x = t * (std::numbers::pi / 2);
    const double s = x * x;
    const double high = 1 / 362880.0 + s * (-1 / 39916800.0 + s * (1 / 6227020800.0 + s * (-1 / 1307674368000.0)));
    const double low = 1 + s * (-1 / 6.0 + s * (1 / 120.0 + s * (-1 / 5040.0)));
    const double sine = x * (low + s * s * (s * s) * high);
    return 1 - sine * sine;
  }
};

struct MEnvelopeComputer::Item {
  // The lines and cubics among the polynomials are told by the number of their coefficients alone.
  using Curve =
      std::variant<ItemConstant, ItemPolynomial<2>, ItemPolynomial<3>, ItemPolynomial<4>, ItemPolynomial<5>,
                   ItemExponencial, ItemBezier, ItemDouble, ItemStairs, ItemPulses, ItemSaw, ItemTriangles, ItemSines>;

  double xEnd;
  Curve curve;

  double GetValue(double x) const {
    return std::visit([x](const auto& kind) { return kind.GetValue(x); }, curve);
  }
  double GetSlopeBefore(double x) const {
    return std::visit([x](const auto& kind) { return kind.GetSlopeBefore(x); }, curve);
  }
  double GetSlopeAfter(double x) const {
    return std::visit([x](const auto& kind) { return kind.GetSlopeAfter(x); }, curve);
  }
  template <class T>
  void Fill(T* out, double start, double step, int32_t count) const {
    std::visit([=](const auto& kind) { kind.Fill(out, start, step, count); }, curve);
  }
};
