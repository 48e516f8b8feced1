// The FFT on registers of 4 floats.
#include "vector/fft/SimdFftVector-inl.h"

void SimdFftForwardSse2(const SimdFftRealSpec& spec, const SimdFftLevel& level, float* data, float* work) {
  SimdFftTransformReal<SimdLanes4, false>(spec, level, data, work);
}

void SimdFftInverseSse2(const SimdFftRealSpec& spec, const SimdFftLevel& level, float* data, float* work) {
  SimdFftTransformReal<SimdLanes4, true>(spec, level, data, work);
}
