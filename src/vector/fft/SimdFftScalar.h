// The real FFT in plain arithmetic, for processors without vector registers. It needs the tables of level 0.
#pragma once

#include "vector/fft/SimdFftRealSpec.h"

// Transforms the 2^order values at `data` in place, for the orders above those of the direct kernels. The forward
// transform leaves the packed spectrum, which the inverse takes. `work` holds spec.workSize bytes.
template <bool Inverse>
void SimdFftScalarTransform(const SimdFftRealSpec& spec, float* data, void* work);
