// Finds where a rising or falling curve reaches a value.
#pragma once

#include <cmath>

// An x in lo..hi at which the curve is within `tolerance` of the target. Where it jumps over the target, the last x in
// front of the jump.
template <class Curve>
double SolveByBisection(double target, double lo, double hi, Curve curve, double tolerance) {
  double atLo = curve(lo);
  while (std::fabs(atLo - target) > tolerance) {
    const double mid = (lo + hi) * 0.5;
    // Not before the numbers between the two have run out.
    if (!(lo < mid && mid < hi)) break;
    const double atMid = curve(mid);
    if ((atLo < target) == (atMid > target)) {
      hi = mid;
    } else {
      lo = mid;
      atLo = atMid;
    }
  }
  return lo;
}
