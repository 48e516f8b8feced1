// For tables of exponentials and logarithms. GCC works them out while it compiles; Clang, which builds the fuzz
// targets, can't, and leaves that to the start of the program.
#pragma once

#ifdef __clang__
#define SIMD_TABLE const
#else
#define SIMD_TABLE constexpr
#endif
