// The binary logarithm and exponential of two doubles at once, for whoever needs more places than a float has.
#pragma once

#include <emmintrin.h>

#include <array>
#include <bit>
#include <cstdint>

#include "vector/math/table.h"

using SimdUint2 = uint64_t __attribute__((vector_size(16)));

// What brings a logarithm near to that of 1: 1/c and log2 c for a c in each 256th from 1 to 2, the first being 1
// itself.
struct alignas(16) SimdLog2Row {
  double reciprocal, logarithm;
};
inline SIMD_TABLE std::array<SimdLog2Row, 256> SimdLog2Rows = [] {
  std::array<SimdLog2Row, 256> rows{};
  rows[0] = {1, 0};
  for (int j = 1; j < 256; ++j) rows[j] = {1 / (1 + (j + 0.5) / 256), __builtin_log2(1 + (j + 0.5) / 256)};
  return rows;
}();

// The patterns of 2^(j/128), less j * 2^45, so that n * 2^45 makes them 2^(n/128) for every n that ends in j.
inline SIMD_TABLE std::array<uint64_t, 128> SimdExp2Rows = [] {
  std::array<uint64_t, 128> powers{};
  for (uint64_t j = 0; j < 128; ++j) powers[j] = std::bit_cast<uint64_t>(__builtin_exp2(j / 128.0)) - (j << 45);
  return powers;
}();

// log2 x, right to a few 1e-13. That of 0 is -1000, and negative numbers count as 0.
[[gnu::always_inline]] inline __m128d SimdLog2(__m128d x) {
  const SimdUint2 bits = (SimdUint2)_mm_max_pd(x, _mm_set1_pd(0x1p-1000));
  const __m128d power = (__m128d)((bits >> 52) | 0x4330000000000000) - (0x1p52 + 1023);
  const __m128d mantissa = (__m128d)((bits & 0x000FFFFFFFFFFFFF) | 0x3FF0000000000000);
  const auto place = (__m128i)(bits >> 44);
  const __m128d low = _mm_load_pd(&SimdLog2Rows[_mm_extract_epi16(place, 0) & 0xFF].reciprocal);
  const __m128d high = _mm_load_pd(&SimdLog2Rows[_mm_extract_epi16(place, 4) & 0xFF].reciprocal);
  const __m128d r = mantissa * _mm_unpacklo_pd(low, high) - 1.0;
  const __m128d series = (((-0.25 * r + 1 / 3.0) * r - 0.5) * r + 1.0) * r;
  return series * 1.4426950408889634 + (power + _mm_unpackhi_pd(low, high));
}

// 2^x for x below 1000, right to a few 1e-12 of it. Below -1000 it stays the same.
[[gnu::always_inline]] inline __m128d SimdExp2(__m128d x) {
  constexpr double rounder = 0x1.8p52;  // Leaves the nearest integer in the low bits.
  const __m128d t = _mm_max_pd(x, _mm_set1_pd(-1000)) * 128.0, rounded = t + rounder;
  const auto n = (__m128i)rounded;
  const SimdUint2 fraction = {SimdExp2Rows[_mm_extract_epi16(n, 0) & 127], SimdExp2Rows[_mm_extract_epi16(n, 4) & 127]};
  const __m128d power = (__m128d)(fraction + ((SimdUint2)n << 45));
  const __m128d r = (t - (rounded - rounder)) * (0.6931471805599453 / 128);
  return power + power * (((r * (1 / 6.0) + 0.5) * r + 1.0) * r);
}

// One number alone, with the same result.
[[gnu::always_inline]] inline double SimdLog2(double x) {
  const auto bits = std::bit_cast<uint64_t>(x > 0x1p-1000 ? x : 0x1p-1000);
  const double power = static_cast<double>(static_cast<int32_t>(bits >> 52) - 1023);
  const double mantissa = std::bit_cast<double>((bits & 0x000FFFFFFFFFFFFF) | 0x3FF0000000000000);
  const SimdLog2Row& row = SimdLog2Rows[bits >> 44 & 0xFF];
  const double r = mantissa * row.reciprocal - 1;
  return (((-0.25 * r + 1 / 3.0) * r - 0.5) * r + 1) * r * 1.4426950408889634 + (power + row.logarithm);
}
[[gnu::always_inline]] inline double SimdExp2(double x) {
  constexpr double rounder = 0x1.8p52;
  const double t = (x > -1000 ? x : -1000) * 128, rounded = t + rounder;
  const auto n = std::bit_cast<uint64_t>(rounded);
  const auto power = std::bit_cast<double>(SimdExp2Rows[n & 127] + (n << 45));
  const double r = (t - (rounded - rounder)) * (0.6931471805599453 / 128);
  return power + power * (((r * (1 / 6.0) + 0.5) * r + 1) * r);
}
