// Chooses the processor level when the module is loaded.
#include "vector/dispatch/cpu.h"
#include "vector/simd.h"

int SimdDispatchLevel = SimdLevelGeneric;

int SimdLibraryInit() {
  uint64_t features = 0;
  const int status = SimdGetCpuFeatures(&features, nullptr);
  SimdDispatchLevel = status == SimdStatusOk ? SimdLevelForFeatures(features) : SimdLevelGeneric;
  return SimdHasCpuid() && SimdIsGenuineIntel() ? SimdStatusOk : SimdStatusNonIntelProcessor;
}

// Before all static objects, so that none of them makes a filter state or an FFT spec at a level that changes later.
__attribute__((constructor(101))) static void ChooseLevelAtLoad() { SimdLibraryInit(); }
