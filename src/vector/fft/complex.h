// A complex number as it lies in the caller's data: at any address, the real part first.
#pragma once

// For kernels that only become fast as one piece of code with their caller.
#define SIMD_INLINE inline __attribute__((always_inline))

struct [[gnu::packed, gnu::may_alias]] SimdComplex {
  float re, im;
};

inline SimdComplex operator+(SimdComplex a, SimdComplex b) { return {a.re + b.re, a.im + b.im}; }
inline SimdComplex operator-(SimdComplex a, SimdComplex b) { return {a.re - b.re, a.im - b.im}; }
inline SimdComplex operator*(SimdComplex a, float factor) { return {a.re * factor, a.im * factor}; }
inline SimdComplex Conjugate(SimdComplex a) { return {a.re, -a.im}; }

// The two rotations of an FFT. Tables hold the forward direction, e^(-i*angle); the inverse turns the other way.
template <bool Inverse>
inline SimdComplex Rotate(SimdComplex a, SimdComplex w) {
  if (Inverse) return {a.re * w.re + a.im * w.im, a.im * w.re - a.re * w.im};
  return {a.re * w.re - a.im * w.im, a.im * w.re + a.re * w.im};
}
template <bool Inverse>
inline SimdComplex RotateQuarter(SimdComplex a) {
  if (Inverse) return {-a.im, a.re};
  return {a.im, -a.re};
}
