// The vector library: every routine that runs over whole blocks of numbers.
//
// Each entry point exists in six variants, one a processor level. SimdLibraryInit chooses the level once, when the
// module is loaded; from then on a call is one load and one jump. The entry points stand in the .def files included
// below, a file a family, with their arguments. All of them accept any address, take `len` in elements, check their
// arguments and answer a SimdStatus: 0 done, negative refused, positive done with a remark.
//
// States and FFT specs carry tables of the level that made them: never pass one to another level's variant.
#pragma once

#include <cstdint>

enum SimdStatus : int {
  SimdStatusOk = 0,
  SimdStatusBadArgument = -5,
  SimdStatusSizeError = -6,
  SimdStatusNullPointer = -8,
  SimdStatusNoMemory = -9,
  SimdStatusDivisionByZero = -10,
  SimdStatusFftOrderError = -15,
  SimdStatusFftFlagError = -16,
  SimdStatusContextMismatch = -17,
  SimdStatusSectionCountError = -25,
  SimdStatusOverflow = 12,
  SimdStatusUnderflow = 17,
  SimdStatusSingularity = 18,
  SimdStatusDomain = 19,
  SimdStatusNonIntelProcessor = 20,
  SimdStatusNoCpuid = 36,
  SimdStatusNoCacheSize = 37,
};

enum SimdLevel : int {
  SimdLevelGeneric = 0,
  SimdLevelSse2 = 1,
  SimdLevelSse3 = 2,
  SimdLevelSsse3 = 3,
  SimdLevelSse41 = 4,
  SimdLevelAvx = 5,
  SimdLevelCount = 6,
};

// The normalisations of the real FFT, of which one is given when a spec is made.
enum SimdFftFlag : int {
  SimdFftNormForward = 1,  // the forward transform divides by the length
  SimdFftNormInverse = 2,  // the inverse one does
  SimdFftNormSqrt = 4,     // both divide by its root
  SimdFftNormNone = 8,
};

struct SimdIirState;
struct SimdFftRealSpec;

// The level in force. Written by SimdLibraryInit alone.
extern int SimdDispatchLevel;

// Chooses the level for this processor. Answers SimdStatusNonIntelProcessor on others than Intel's; the level is
// chosen all the same.
int SimdLibraryInit();

// For each entry point: itself, its six variants, and the table of them by level.
#define SIMD_ENTRY(name, parameters, arguments) \
  int name parameters;                          \
  int name##Generic parameters;                 \
  int name##Sse2 parameters;                    \
  int name##Sse3 parameters;                    \
  int name##Ssse3 parameters;                   \
  int name##Sse41 parameters;                   \
  int name##Avx parameters;                     \
  extern int(*const name##Table[SimdLevelCount]) parameters;
#include "vector/arithmetic/arithmetic.def"
#include "vector/arithmetic/extremes.def"
#include "vector/convert/convert.def"
#include "vector/fft/fft.def"
#include "vector/iir/iir.def"
#include "vector/math/math.def"
#include "vector/math/pixel.def"
#include "vector/math/window.def"
#include "vector/memory/memory.def"
#undef SIMD_ENTRY
