// Turns the template `int NameAt<level>(...)` of every entry point of a family into the six variants, the table by
// level and the entry point itself. A family's source defines its templates, then:
//
//   #define SIMD_ENTRY SIMD_DEFINE_VARIANTS
//   #include "vector/memory/memory.def"
//   #undef SIMD_ENTRY
#pragma once

#include "vector/simd.h"

#define SIMD_DEFINE_VARIANTS(name, parameters, arguments)                                        \
  int name##Generic parameters { return name##At<SimdLevelGeneric> arguments; }                  \
  int name##Sse2 parameters { return name##At<SimdLevelSse2> arguments; }                        \
  int name##Sse3 parameters { return name##At<SimdLevelSse3> arguments; }                        \
  int name##Ssse3 parameters { return name##At<SimdLevelSsse3> arguments; }                      \
  int name##Sse41 parameters { return name##At<SimdLevelSse41> arguments; }                      \
  int name##Avx parameters { return name##At<SimdLevelAvx> arguments; }                          \
  int(*const name##Table[SimdLevelCount])                                                        \
      parameters = {name##Generic, name##Sse2, name##Sse3, name##Ssse3, name##Sse41, name##Avx}; \
  int name parameters { return name##Table[SimdDispatchLevel] arguments; }

// The instances of the template `name` by level, for the table of a routine that has no entry point.
#define SIMD_ALL_LEVELS(name)                                                                                     \
  {                                                                                                               \
    name<SimdLevelGeneric>, name<SimdLevelSse2>, name<SimdLevelSse3>, name<SimdLevelSsse3>, name<SimdLevelSse41>, \
        name<SimdLevelAvx>                                                                                        \
  }
