// What the processor can do: its features, asked once, and the size of its largest cache.
//
// The questions that depend on a processor take the cpuid instruction as an argument, so that processors other than
// this machine's can be tried.
#pragma once

#include <cstdint>

// Executes cpuid and stores EAX, EBX, ECX and EDX in that order.
void SimdCpuid(uint32_t regs[4], uint32_t leaf, uint32_t subLeaf);
using SimdCpuidFunction = decltype(SimdCpuid);

int SimdHasCpuid();
// The highest standard leaf.
uint32_t SimdGetMaxCpuidLeaf(SimdCpuidFunction* cpuid = SimdCpuid);
int SimdIsGenuineIntel(SimdCpuidFunction* cpuid = SimdCpuid);

enum SimdCpuFeature : uint64_t {
  SimdCpuMmx = 1 << 0,
  SimdCpuSse = 1 << 1,
  SimdCpuSse2 = 1 << 2,
  SimdCpuSse3 = 1 << 3,
  SimdCpuSsse3 = 1 << 4,
  SimdCpuMovbe = 1 << 5,
  SimdCpuSse41 = 1 << 6,
  SimdCpuSse42 = 1 << 7,
  SimdCpuAvx = 1 << 8,
  // The operating system keeps the AVX registers when it switches threads.
  SimdCpuAvxEnabled = 1 << 9,
  SimdCpuAes = 1 << 10,
  SimdCpuPclmulqdq = 1 << 11,
};

// The features that leaf 1 and the extended control register 0 tell of. The register counts only where leaf 1 says
// that it can be read.
uint64_t SimdCpuFeatureMask(uint32_t leaf1Ecx, uint32_t leaf1Edx, uint32_t xcr0);

// Writes the features of this processor. Answers 0, with nothing written, when they cannot be asked, else 1.
int SimdDetectCpuFeatures(uint64_t* mask);
// The same with a SimdStatus; `regs`, which may be null, receives the registers of leaf 1.
int SimdGetCpuFeatures(uint64_t* mask, uint32_t* regs);

// The highest SimdLevel that these features allow.
int SimdLevelForFeatures(uint64_t mask);

struct SimdCacheDescriptor {
  uint32_t descriptor;
  int32_t size;
};
// The caches that leaf 2 names by a byte, the largest first, ended by descriptor 0.
extern const SimdCacheDescriptor SimdCacheDescriptorTable[];

// The first size in `table` whose descriptor leaf 2 reports, or -1.
int SimdGetCacheSizeLeaf2(const SimdCacheDescriptor* table, SimdCpuidFunction* cpuid = SimdCpuid);

struct SimdCacheAnswer {
  int status;
  int32_t size;
};
SimdCacheAnswer SimdFindCacheSize(SimdCpuidFunction* cpuid);

// The size in bytes of the largest data or unified cache. Where it is not known the size is 0 and the status
// SimdStatusNoCpuid (no Intel processor) or SimdStatusNoCacheSize. The processor is asked once.
int SimdGetCacheSize(int32_t* outSize);
