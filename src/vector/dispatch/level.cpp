#include "vector/dispatch/cpu.h"
#include "vector/simd.h"

int SimdDispatchLevel = SimdLevelGeneric;

int SimdLibraryInit() {
  uint64_t features = 0;
  const int status = SimdGetCpuFeatures(&features, nullptr);
  SimdDispatchLevel = status == SimdStatusOk ? SimdLevelForFeatures(features) : SimdLevelGeneric;
  return SimdHasCpuid() && SimdIsGenuineIntel() ? SimdStatusOk : SimdStatusNonIntelProcessor;
}

// Before all static objects: a filter state that one of them made at level 0 would be useless at the level chosen
// later by the module entry.
__attribute__((constructor(101))) static void ChooseLevelAtLoad() { SimdLibraryInit(); }
