// Copying that only the library itself needs, and that is not dispatched.
#pragma once

// The arrays must not overlap.
int SimdCopy64f(const double* src, double* dst, int len);
