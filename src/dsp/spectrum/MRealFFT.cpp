/*
 * Wraps the SIMD library's real transform. SetSize prepares a plan and a work buffer that both
 * directions share, so it has to come first.
 */
#include "dsp/spectrum/MRealFFT.h"

#include <bit>

void MRealFFT::SetSize(int32_t size) {
  if (size == m_size) return;
  SimdFftRealSpec* spec = nullptr;
  int bufferSize = 0;
  // The library takes the exponent: 4096 has a bit width of 13, so its order is 12.
  const int order = std::bit_width(static_cast<uint32_t>(size)) - 1;
  SimdFftRealInitAlloc32f(&spec, order, SimdFftNormInverse, 1);
  m_spec.reset(spec);
  SimdFftRealGetBufferSize32f(spec, &bufferSize);
  m_buffer.reset(static_cast<uint8_t*>(SimdMalloc(bufferSize)));
  m_size = size;
}

void MRealFFT::Forward(float* block) {
  SimdFftRealForward32f(block, m_spec.get(), m_buffer.get());
  SimdAddConstInPlace32f(1e-15f, block, m_size);
}

void MRealFFT::Inverse(float* block) { SimdFftRealInverse32f(block, m_spec.get(), m_buffer.get()); }

void MultiplySpectra(float* values, const float* factors, int32_t size) {
  values[0] *= factors[0];
  values[1] *= factors[1];
  // The first two floats are separate real terms. For a size of 8, the 3 complex pairs after them
  // are left.
  SimdMulComplex32fc(values + 2, factors + 2, values + 2, size / 2 - 1);
}
