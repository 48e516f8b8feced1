// The FFT on registers of 4 floats.
#include "vector/fft/SimdFftVector-inl.h"

const SimdFftEngine kSimdFftSse2 = kSimdFftEngine<SimdLanes4>;
