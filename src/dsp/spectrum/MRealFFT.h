// The real Fourier transform, in place, of blocks whose length is a power of two. Inverse undoes Forward.
//
// A spectrum of n values is packed into n floats: the constant term, the one of half the sample rate, then the real and
// imaginary parts of those between. An object belongs to one thread.
#pragma once

#include <cstdint>
#include <memory>

#include "vector/memory/alloc.h"
#include "vector/simd.h"

class MRealFFT {
 public:
  // Allocates when the size is new.
  void SetSize(int32_t size);
  int32_t GetSize() const { return m_size; }

  // Need a size. Every value of the spectrum is raised by 1e-15, which keeps denormal numbers out.
  void Forward(float* block);
  void Inverse(float* block);

 private:
  struct Free {
    void operator()(SimdFftRealSpec* spec) const { SimdFftRealFree32f(spec); }
    void operator()(uint8_t* buffer) const { SimdFree(buffer); }
  };

  int32_t m_size = 0;
  std::unique_ptr<SimdFftRealSpec, Free> m_spec;
  std::unique_ptr<uint8_t, Free> m_buffer;
};

// values = values * factors, for packed spectra.
void MultiplySpectra(float* values, const float* factors, int32_t size);
