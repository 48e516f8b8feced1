// The real FFT on vector registers. One engine, SimdFftVector-inl.h, is compiled for registers of 4 and of 8 floats.
#pragma once

#include "vector/fft/SimdFftRealSpec.h"

// Transforms the 2^order values at `data` in place, for the orders above those of the direct kernels. The forward
// transform leaves the packed spectrum, which the inverse takes. `work` holds spec.workSize bytes from a multiple
// of 32. The spec must be of the same level.
using SimdFftTransform = void(const SimdFftRealSpec& spec, const SimdFftLevel& level, float* data, float* work);

SimdFftTransform SimdFftForwardSse2, SimdFftInverseSse2;
SimdFftTransform SimdFftForwardAvx, SimdFftInverseAvx;
