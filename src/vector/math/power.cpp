#include "vector/math/power.h"

#include <array>

#include "vector/math/table.h"

namespace {

// 2^(j/128).
SIMD_TABLE std::array<double, 128> kPowers = [] {
  std::array<double, 128> powers{};
  for (int j = 0; j < 128; j++) powers[j] = __builtin_exp2(j / 128.);
  return powers;
}();

// ln(1 + k/256) and 1 / (1 + k/256): what brings a logarithm near to that of 1.
struct LogarithmRow {
  double ln, reciprocal;
};
SIMD_TABLE std::array<LogarithmRow, 257> kLogarithms = [] {
  std::array<LogarithmRow, 257> rows{};
  for (int k = 0; k <= 256; k++) rows[k] = {__builtin_log(1 + k / 256.), 1 / (1 + k / 256.)};
  return rows;
}();

bool IsInteger(float y) { return std::trunc(y) == y; }
bool IsOdd(float y) { return std::fmod(y, 2.f) != 0; }

// Not SimdLog2, which is ten times as exact: large powers of numbers next to 1 keep the last digits that they have had.
double Logarithm(double x) {
  const auto bits = std::bit_cast<uint64_t>(x);
  const double exponent = static_cast<double>(static_cast<int>(bits >> 52) - 1023);
  const double mantissa = std::bit_cast<double>((bits & 0x000FFFFFFFFFFFFF) | 0x3FF0000000000000);
  const int k = static_cast<int>(((bits >> 43 & 0x1FF) + 1) >> 1);
  const double r = (mantissa - (1 + k / 256.)) * kLogarithms[k].reciprocal;
  return ((0.33333333333238757 * r - 0.4999999999992423) * r * r + r) +
         (exponent * 0.6931471805599453 + kLogarithms[k].ln);
}

}  // namespace

float SimdPowSpecial32f(float x, float y, int& status) {
  // These two give 1 even with a NaN on the other side.
  if (x == 1 || y == 0) return 1;
  if (std::isnan(x)) return x;
  if (std::isnan(y)) return y;
  if (x < 0 && std::isfinite(x) && std::isfinite(y) && !IsInteger(y)) {
    status = SimdStatusDomain;
    return SimdDefaultNan;
  }
  if (x == 0 && y < 0) status = SimdStatusDomain;
  return static_cast<float>(std::pow(static_cast<double>(x), static_cast<double>(y)));
}

float SimdPowElement32f(float x, float y, int& status) {
  if (!std::isfinite(x) || !std::isfinite(y) || x == 0 || y == 0 || (x < 0 && !IsInteger(y)))
    return SimdPowSpecial32f(x, y, status);
  const double sign = x < 0 && IsOdd(y) ? -1 : 1;

  // Subnormal numbers are taken e^23 times as large.
  const double a = std::abs(x);
  const double logarithm = a < 0x1p-126 ? Logarithm(a * 9744803446.248903) - 23 : Logarithm(a);
  const double t = y * logarithm;
  if (std::abs(t) > 708) return static_cast<float>(sign) * (t < 0 ? 0 : SimdInfinity);

  constexpr double rounder = 0x1.8p52;  // Leaves the nearest integer in the low bits.
  const double rounded = t * 184.6649652337873 + rounder;
  const auto n = static_cast<int32_t>(std::bit_cast<uint64_t>(rounded));
  const double f = t - (rounded - rounder) * 0.0054152123481245725;
  const double polynomial = ((f * (1 / 6.) + 0.5) * f) * f + f;
  const double power = std::bit_cast<double>(std::bit_cast<uint64_t>(kPowers[n & 127]) + (uint64_t(n >> 7) << 52));
  return static_cast<float>(sign * (power + power * polynomial));
}
