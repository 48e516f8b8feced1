// Whole blocks of a polynomial, or of another curve, at equal steps: the segments of drawn curves are made of them.
//
// Value k is the curve's at x = start + k * step. Everything is computed in double and then stored as float or double.
// A count below 1 does nothing.
#pragma once

#include <cstddef>
#include <cstdint>

// c[0] + c[1] x + c[2] x² + ..., for 2 to 5 coefficients.
template <class T, size_t N>
void FillPolynomial(T* out, double start, double step, int32_t count, const double (&c)[N]);

// u = sqrt(max(a x + b, 0)) scale + offset
struct SquareRootWarp {
  double a, b, scale, offset;
};

// The quadratic c of u in place of x.
template <class T>
void FillWarpedQuadratic(T* out, double start, double step, int32_t count, const double (&c)[3],
                         const SquareRootWarp& warp);

// y + height (1 - (1 - x^exponent)^(1/exponent)), with x limited to 0 to 1. Within 1e-10 of the height, but for places
// where the curve is so steep that the last digits of x decide.
template <class T>
void FillPowerCurve(T* out, double start, double step, int32_t count, double y, double height, double exponent);
