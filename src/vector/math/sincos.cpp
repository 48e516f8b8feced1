#include "vector/math/sincos.h"

#include <array>

namespace {

int BiasedExponent(double x) { return static_cast<int>(std::bit_cast<uint64_t>(x) >> 52 & 0x7FF); }

// The sum of two numbers, with what its rounding lost added to `rest`.
double Add(double a, double b, double& rest) {
  const double sum = a + b;
  rest += (a - sum) + b;
  return sum;
}

// Sines of the multiples of pi/32 up to pi/2, in two parts.
constexpr double kSines[17][2] = {
    {0, 0},
    {0x1.917a6bc29b42cp-4, -0x1.e2718ep-60},
    {0x1.8f8b83c69a60bp-3, -0x1.26d19cp-57},
    {0x1.294062ed59f06p-2, -0x1.5d28dap-56},
    {0x1.87de2a6aea963p-2, -0x1.72cedep-57},
    {0x1.e2b5d3806f63bp-2, 0x1.e0d892p-58},
    {0x1.1c73b39ae68c8p-1, 0x1.b25dd2p-55},
    {0x1.44cf325091dd6p-1, 0x1.8076a2p-57},
    {0x1.6a09e667f3bcdp-1, -0x1.bdd342p-55},
    {0x1.8bc806b151741p-1, -0x1.2c5e12p-55},
    {0x1.a9b66290ea1a3p-1, 0x1.9f630ep-60},
    {0x1.c38b2f180bdb1p-1, -0x1.6e0b18p-56},
    {0x1.d906bcf328d46p-1, 0x1.457e62p-56},
    {0x1.e9f4156c62ddap-1, 0x1.760b1ep-55},
    {0x1.f6297cff75cb0p-1, 0x1.562172p-56},
    {0x1.fd88da3d12526p-1, -0x1.87df64p-55},
    {1, 0},
};

// Sine and cosine of j * pi/32. cosHigh is the nearest power of two, so that its products are exact.
struct Angle {
  double cosLow, sinHigh, sinLow, cosHigh;
};
constexpr std::array<Angle, 64> kAngles = [] {
  std::array<Angle, 64> angles{};
  for (int j = 0; j < 64; j++) {
    const int within = j % 32 <= 16 ? j % 32 : 32 - j % 32;
    const double sinSign = j < 32 ? 1 : -1, cosSign = (j + 16) % 64 < 32 ? 1 : -1;
    const double(&sin)[2] = kSines[within], (&cos)[2] = kSines[16 - within];
    double power = within == 16 ? 0 : 1;
    while (power > cos[0] / 0.75) power /= 2;
    angles[j] = {cosSign * (cos[0] - power + cos[1]), sinSign * sin[0], sinSign * sin[1], cosSign * power};
  }
  return angles;
}();

// sin(angle j + r + rest), given the polynomials sin r - r and cos r - 1. The order of the operations decides the
// last bits.
double NearAngle(int j, double r, double rest, double sinPolynomial, double cosPolynomial) {
  const Angle& angle = kAngles[j & 63];
  const double cos = angle.cosLow + angle.cosHigh;
  const double u1 = angle.sinHigh + angle.cosHigh * r;
  const double u2 = u1 + angle.cosLow * r;
  const double e1 = (cos - angle.sinHigh * r) * rest + angle.sinLow;
  const double e2 = cos * sinPolynomial + angle.sinHigh * cosPolynomial;
  const double e3 = (angle.sinHigh - u1) + angle.cosHigh * r;
  const double e4 = (u1 - u2) + angle.cosLow * r;
  return u2 + (((e1 + e2) + e3) + e4);
}

// 4/pi in slices of 25 bits, scaled so that an angle times 2^-200 times a slice gives eighths of a turn. Slice 0 is
// empty.
constexpr std::array<double, 50> kFourByPi = [] {
  constexpr int32_t slices[49] = {
      0x145F306, 0x1B93910, 0x0A94FE1, 0x0757D1F, 0x0A69BB8, 0x036D8A5, 0x0CC9E21, 0x19041FE, 0x0A2C757, 0x17AEF15,
      0x10DB923, 0x0E3A424, 0x1BA5C00, 0x1924BBA, 0x104E8C9, 0x01CFE1D, 0x1D63962, 0x0A69CFB, 0x14411AF, 0x152EBB4,
      0x0909D33, 0x11C09AD, 0x02FBF20, 0x13991D6, 0x07306A6, 0x0E7D272, 0x022FC5D, 0x1DF9283, 0x163FF12, 0x1FFF781,
      0x0CC07F7, 0x12F118B, 0x0B414DA, 0x07DB4D9, 0x1F6793E, 0x0B09B74, 0x1E8C7EC, 0x1A797FA, 0x116BA93, 0x1BAC7EB,
      0x1CBE2F6, 0x0F41CE7, 0x1BC5294, 0x12EA6BF, 0x16BF623, 0x1E35742, 0x02B0198, 0x046FC7B, 0x0D757E1,
  };
  std::array<double, 50> table{};
  double scale = 0x1p176;
  for (int k = 0; k < 49; k++, scale *= 0x1p-25) table[k + 1] = slices[k] * scale;
  return table;
}();

// Below 2^30: subtracts the multiple of pi/4 piece by piece. The pieces but the last are short, so that their products
// are exact. Answers the quarter turns.
int32_t ReduceMedium(double a, double& high, double& low) {
  const auto eighths = static_cast<int32_t>(a * 1.2732395447351628);
  const double even = eighths + eighths % 2;
  if (a < 0x1p23) {
    const double h1 = a - even * 0x1.921fb54p-1;
    const double h2 = h1 - even * 0x1.10b4612p-31;
    const double h3 = h2 - even * -0x1.676733cp-61;
    const double error1 = (h1 - h2) - even * 0x1.10b4612p-31;
    const double error2 = (h2 - h3) - even * -0x1.676733cp-61;
    high = h3;
    low = (error1 + error2) - even * 0x1.1701b839a252p-89;
  } else {
    const double h1 = a - even * 0x1.921fap-1;
    const double h2 = h1 - even * 0x1.54443p-21;
    const double h3 = h2 - even * -0x1.73dcap-44;
    const double error1 = (h1 - h2) - even * 0x1.54443p-21;
    const double error2 = (h2 - h3) - even * -0x1.73dcap-44;
    const double errors = error1 + error2;
    const double h4 = h3 + errors;
    const double error3 = (h3 - h4) + errors;
    const double h5 = h4 - even * -0x1.3b39ap-64;
    const double error4 = (h4 - h5) - even * -0x1.3b39ap-64;
    high = h5;
    low = (error3 + error4) - even * 0x1.45c06e0e68948p-87;
  }
  return (eighths + 1) / 2;
}

// From 2^30: multiplies by as many bits of 4/pi as matter to the fraction of a turn.
int32_t ReduceLarge(double a, double& high, double& low) {
  const double scaled = a * 0x1p-200;
  const double xh = std::bit_cast<double>(std::bit_cast<uint64_t>(scaled) & ~uint64_t{0x7FFFFFF});
  const double xl = scaled - xh;
  // The slices before the window give whole turns only.
  const int exponent = BiasedExponent(a) - 1052, first = (exponent - 1) / 25;
  const double* const slice = &kFourByPi[first];

  double rest = 0;
  double sum = Add(slice[0] * xl, xh * slice[1], rest);
  const uint64_t belowTurns = (uint64_t{1} << (38 - (exponent - 25 * first))) - 1;
  sum -= std::bit_cast<double>(std::bit_cast<uint64_t>(sum + rest) & ~belowTurns);
  sum = Add(sum, slice[1] * xl, rest);
  sum = Add(sum, xh * slice[2], rest);
  const auto eighths = static_cast<int32_t>(((sum + rest) + slice[2] * xl) + xh * slice[3]);
  sum -= eighths;

  // From here on the fraction is measured from the nearest even eighth.
  double errors = 0;
  double fraction = Add(sum, rest, errors) - eighths % 2;
  for (int i = 2; i <= 4; i++) {
    fraction = Add(fraction, slice[i] * xl, errors);
    fraction = Add(fraction, xh * slice[i + 1], errors);
  }
  for (int i = 5; i <= 6; i++) fraction = Add(fraction, slice[i] * xl + xh * slice[i + 1], errors);
  const double last = slice[7] * xl + xh * slice[8];
  const double whole = fraction + last;

  const double spread = whole * 0x1.8p26;
  const double wholeHigh = (whole + spread) - spread;
  const double wholeLow = (last + (fraction - wholeHigh)) + errors;
  constexpr double quarterPiHigh = 0x1.921fb4p-1, quarterPiLow = 0x1.4442d18469899p-25;
  const double lowPart = quarterPiHigh * wholeLow + (wholeHigh + wholeLow) * quarterPiLow;
  const double highPart = wholeHigh * quarterPiHigh;
  high = highPart + lowPart;
  low = (highPart - high) + lowPart;
  return (eighths + 1) / 2;
}

}  // namespace

int SimdSinCosReduce64f(double x, double* out) {
  const double a = std::abs(x), sign = x < 0 ? -1 : 1;
  double high, low;
  const int32_t quarters = a < 0x1p30 ? ReduceMedium(a, high, low) : ReduceLarge(a, high, low);
  out[0] = high * sign + low * sign;
  out[1] = low * sign + (high * sign - out[0]);
  return (x < 0 ? -quarters : quarters) & 3;
}

void SimdSinCosKernel64f(double x, double* sinOut, double* cosOut) {
  if (!std::isfinite(x)) {
    // Infinity becomes the default NaN, a NaN stays itself.
    *sinOut = *cosOut = std::isinf(x) ? x * 0 : x + x;
    return;
  }
  if (BiasedExponent(x) < 0x303) {
    *sinOut = x;
    *cosOut = 1;
    return;
  }
  double reduced[2] = {x, 0};
  int quarters = 0;
  if (std::abs(x) >= 0x1p17) quarters = SimdSinCosReduce64f(x, reduced);

  // The nearest multiple of pi/32, and what is left: r + rest.
  constexpr double rounder = 0x1.8p52;
  const double rounded = reduced[0] * 10.185916357881302 + rounder;
  const double n = rounded - rounder;
  const double a = reduced[0] - n * 0x1.921fb544p-4;
  const double r = a - n * 0x1.0b4611a6p-38;
  const double rest = (((a - r) - n * 0x1.0b4611a6p-38) - n * 0x1.3198a2e037073p-73) + reduced[1];

  const double z = r * r;
  const double sinPolynomial = ((((1 / 362880. * z + -1 / 5040.) * z + 1 / 120.) * z + -1 / 6.) * z) * r;
  const double cosPolynomial = z * ((((1 / 40320. * z + -1 / 720.) * z + 1 / 24.) * z) + -0.5);
  const int j = static_cast<int>(std::bit_cast<uint64_t>(rounded)) + 16 * quarters;
  *sinOut = NearAngle(j, r, rest, sinPolynomial, cosPolynomial);
  // cos x = sin(x + pi/2).
  *cosOut = NearAngle(j + 16, r, rest, sinPolynomial, cosPolynomial);
}
