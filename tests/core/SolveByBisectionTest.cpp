/*
 * Runs the solver over a table of curves between 0 and 1 and compares each answer with a known
 * place.
 */
#include <gtest/gtest.h>

#include "core/SolveByBisection.h"

namespace {

TEST(SolveByBisection, FindsWhereACurveReachesAValue) {
  const struct {
    const char* name;
    double (*curve)(double);
    double target, tolerance, expected;
  } cases[] = {
      {"rising", [](double x) { return x; }, 0.3, 1e-6, 0.3},
      {"falling", [](double x) { return 1 - x * x; }, 0.75, 1e-6, 0.5},
      {"near enough at the start", [](double x) { return x; }, 0.3, 0.5, 0},
      {"jumping over it", [](double x) { return x < 0.3 ? 0.0 : 1.0; }, 0.5, 1e-6, 0.3},
      {"never there", [](double) { return 0.0; }, 0.5, 1e-6, 1},
  };
  // The jumping curve yields 0 or 1, so no value comes within 1e-6 of 0.5; the search must still
  // end, at the jump.
  for (const auto& c : cases)
    EXPECT_NEAR(SolveByBisection(c.target, 0, 1, c.curve, c.tolerance), c.expected, 1e-5) << c.name;
}

}  // namespace
