// The FFT on registers of 4 floats.
#include "vector/fft/vector-inl.h"

const SimdFftEngine kSimdFftSse2 = kSimdFftEngine<SimdLanes4>;
