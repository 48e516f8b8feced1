/*
 * Works out once, when a segment is made, the constants that its evaluation needs later. The
 * polynomial kinds store coefficients for powers of x - a.x, so the rise is divided by the width
 * once for each power. b.x must lie to the right of a.x, because the width serves as a divisor.
 */
#include "dsp/curves/MEnvelopeItems.h"

MEnvelopeComputer::ItemLinear::ItemLinear(const MCurvePosition& a, const MCurvePosition& b) : ItemPolynomial(a.x) {
  m_c[0] = a.y;
  m_c[1] = (b.y - a.y) / (b.x - a.x);
}

MEnvelopeComputer::ItemQuadratic::ItemQuadratic(const MCurvePosition& a, const MCurvePosition& b, double c)
    : ItemPolynomial(a.x) {
  const double slope = (b.y - a.y) / (b.x - a.x);
  m_c[0] = a.y;
  // At c = 0.5 the curve leaves a with half the chord's slope and reaches b with 1.5 times it.
  m_c[1] = slope * (1 - c);
  m_c[2] = slope * c / (b.x - a.x);
}

MEnvelopeComputer::ItemFourthOrder::ItemFourthOrder(const MCurvePosition& a, const MCurvePosition& b, double c)
    : ItemPolynomial(a.x) {
  // From 0 to 1 on both axes: u + c (u⁴ - u), and its mirror image for the other direction.
  const double positive[] = {0, 1 - c, 0, 0, c};
  // Halfway, c = 1 gives 0.0625 of the rise and c = -1 gives 0.9375.
  const double negative[] = {0, 1 - 3 * c, 6 * c, -4 * c, c};
  double scale = b.y - a.y;
  for (size_t i = 0; i < std::size(m_c); ++i) {
    m_c[i] = (c > 0 ? positive : negative)[i] * scale;
    scale /= b.x - a.x;
  }
  m_c[0] = a.y;
}

MEnvelopeComputer::ItemCubic::ItemCubic(const MCurvePosition& a, double slopeA, const MCurvePosition& b, double slopeB)
    : ItemPolynomial(a.x) {
  const double dx = b.x - a.x, chord = (b.y - a.y) / dx;
  m_c[0] = a.y;
  m_c[1] = slopeA;
  // This and the next coefficient vanish when both slopes equal the chord's, which leaves a line.
  m_c[2] = (3 * chord - 2 * slopeA - slopeB) / dx;
  m_c[3] = (slopeA + slopeB - 2 * chord) / (dx * dx);
}

MEnvelopeComputer::ItemExponencial::ItemExponencial(const MCurvePosition& a, const MCurvePosition& b, double c)
    : m_a(a), m_perX(1 / (b.x - a.x)), m_height(b.y - a.y), m_exponent(std::exp(3 * c)) {}

MEnvelopeComputer::ItemBezier::ItemBezier(const MCurvePosition& a, const MCurvePosition& control,
                                          const MCurvePosition& b)
    : m_x0(a.x),
      m_width(b.x - a.x),
      m_reach(control.x - a.x),
      m_bend(m_width - 2 * m_reach),
      m_c{a.y, 2 * (control.y - a.y), a.y - 2 * control.y + b.y} {
  // Fill divides by the bend, so a tiny one is set to 0, which selects the branch with t linear in
  // x.
  if (std::fabs(m_bend) < 1e-7 * m_width) m_bend = 0;
}

MEnvelopeComputer::ItemBezier::ItemBezier(const MCurvePosition& a, const MCurvePosition& b, double cx, double c)
    : ItemBezier(a, {a.x + (b.x - a.x) * (cx + 1) / 2, a.y + (b.y - a.y) * (c + 1) / 2}, b) {}

// Opposite curvatures make the slopes agree in the middle: at c = 0.5 both are 2.5 times the
// chord's.
MEnvelopeComputer::ItemDouble::ItemDouble(const MCurvePosition& a, const MCurvePosition& b, double c)
    : m_middle((a.x + b.x) / 2),
      m_first(a, {m_middle, (a.y + b.y) / 2}, c),
      m_second({m_middle, (a.y + b.y) / 2}, b, -c) {}

// Four steps from 0 to 1 stay at 0, 0.25, 0.5 and 0.75; b.y comes only at b.x.
MEnvelopeComputer::ItemStairs::ItemStairs(const MCurvePosition& a, const MCurvePosition& b, double c)
    : ItemSteps(a.x, b.x, StepCount(c)), m_first(a.y), m_height((b.y - a.y) / StepCount(c)) {}

MEnvelopeComputer::ItemPulses::ItemPulses(const MCurvePosition& a, const MCurvePosition& b, double c)
    : ItemSteps(a.x, b.x, 2 * StepCount(c)), m_even(c > 1e-20 ? b.y : a.y), m_odd(c > 1e-20 ? a.y : b.y) {}
