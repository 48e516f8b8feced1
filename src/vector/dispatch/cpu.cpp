/*
 * Turns the answers of cpuid into a mask of features, a dispatch level and the size of the largest
 * data cache. The mask joins the bits of leaf 1 with what the operating system has enabled, and
 * SimdLevelForFeatures picks the level from it. The cache size comes from leaf 4, or from the
 * descriptor bytes of leaf 2 where leaf 4 does not exist. SimdDetectCpuFeatures and
 * SimdGetCacheSize keep their first answer in a local static, while the functions that take a
 * cpuid function ask it anew on every call.
 */
#include "vector/dispatch/cpu.h"

#include <cpuid.h>

#include <algorithm>
#include <cstring>

#include "vector/simd.h"

namespace {

constexpr int32_t KiB = 1024;
constexpr int32_t MiB = 1024 * KiB;

constexpr uint32_t kOsxsave = 1u << 27;
constexpr uint32_t kAvx = 1u << 28;

// A feature has its bit in one of the two registers; the mask for the other is 0 and can never
// match.
struct FeatureBit {
  SimdCpuFeature feature;
  uint32_t ecx;
  uint32_t edx;
};
constexpr FeatureBit kFeatureBits[] = {
    {SimdCpuMmx, 0, 1u << 23},    {SimdCpuSse, 0, 1u << 25},   {SimdCpuSse2, 0, 1u << 26},
    {SimdCpuSse3, 1u << 0, 0},    {SimdCpuSsse3, 1u << 9, 0},  {SimdCpuMovbe, 1u << 22, 0},
    {SimdCpuSse41, 1u << 19, 0},  {SimdCpuSse42, 1u << 20, 0}, {SimdCpuAvx, kAvx, 0},
    {SimdCpuAes, 1u << 25, 0},    {SimdCpuPclmulqdq, 1u << 1, 0},
};

// May run only where leaf 1 reports OSXSAVE, since the instruction faults otherwise. EDX is
// overwritten as well, so it must be named as an output although only the low half is used.
uint32_t ReadXcr0() {
  uint32_t low, high;
  asm volatile("xgetbv" : "=a"(low), "=d"(high) : "c"(0));
  return low;
}

uint64_t ReadFeatures() {
  uint32_t regs[4];
  SimdCpuid(regs, 1, 0);
  return SimdCpuFeatureMask(regs[2], regs[3], regs[2] & kOsxsave ? ReadXcr0() : 0);
}

// Walks the caches of leaf 4 and answers the size of the largest that holds data, or 0.
int32_t CacheSizeLeaf4(SimdCpuidFunction* cpuid) {
  constexpr uint32_t noCache = 0, instructionCache = 2;
  int32_t largest = 0;
  // The bound ends the walk even if the cpuid function passed in never answers type 0.
  for (uint32_t subLeaf = 0; subLeaf < 32; subLeaf++) {
    uint32_t regs[4];
    cpuid(regs, 4, subLeaf);
    const uint32_t type = regs[0] & 31;
    if (type == noCache) break;
    if (type == instructionCache) continue;
    // The fields hold their counts less one. Stored values of 7 ways, 0 partitions, 63 for the
    // line and 63 for the sets in ECX mean 8 * 1 * 64 * 64 = 32768 bytes.
    const uint32_t ways = (regs[1] >> 22) + 1, partitions = (regs[1] >> 12 & 1023) + 1, line = (regs[1] & 4095) + 1;
    largest = std::max(largest, static_cast<int32_t>(ways * partitions * line * (regs[2] + 1)));
  }
  return largest;
}

}  // namespace

const SimdCacheDescriptor SimdCacheDescriptorTable[] = {
    {0xEC, 24 * MiB},  {0xEB, 18 * MiB},  {0x4D, 16 * MiB},  {0xEA, 12 * MiB},  {0x4C, 12 * MiB},  {0xE4, 8 * MiB},
    {0xDE, 8 * MiB},   {0x4B, 8 * MiB},   {0x47, 8 * MiB},   {0x4E, 6 * MiB},   {0x4A, 6 * MiB},   {0xE3, 4 * MiB},
    {0xDD, 4 * MiB},   {0xD8, 4 * MiB},   {0x49, 4 * MiB},   {0x29, 4 * MiB},   {0x46, 4 * MiB},   {0x48, 3 * MiB},
    {0xE2, 2 * MiB},   {0xDC, 2 * MiB},   {0xD7, 2 * MiB},   {0xD2, 2 * MiB},   {0x25, 2 * MiB},   {0x7D, 2 * MiB},
    {0x85, 2 * MiB},   {0x45, 2 * MiB},   {0xD6, 1 * MiB},   {0xD1, 1 * MiB},   {0x23, 1 * MiB},   {0x87, 1 * MiB},
    {0x7C, 1 * MiB},   {0x78, 1 * MiB},   {0x84, 1 * MiB},   {0x44, 1 * MiB},   {0xD0, 512 * KiB}, {0x22, 512 * KiB},
    {0x7B, 512 * KiB}, {0x80, 512 * KiB}, {0x86, 512 * KiB}, {0x3E, 512 * KiB}, {0x7F, 512 * KiB}, {0x83, 512 * KiB},
    {0x43, 512 * KiB}, {0x3D, 384 * KiB}, {0x21, 256 * KiB}, {0x7A, 256 * KiB}, {0x82, 256 * KiB}, {0x3C, 256 * KiB},
    {0x3F, 256 * KiB}, {0x42, 256 * KiB}, {0x3A, 192 * KiB}, {0x79, 128 * KiB}, {0x39, 128 * KiB}, {0x3B, 128 * KiB},
    {0x41, 128 * KiB}, {0, 0},
};

void SimdCpuid(uint32_t regs[4], uint32_t leaf, uint32_t subLeaf) {
  __cpuid_count(leaf, subLeaf, regs[0], regs[1], regs[2], regs[3]);
}

// Every 64-bit processor has the instruction; the leaf it answers is never 0 there.
int SimdHasCpuid() { return __get_cpuid_max(0, nullptr) != 0; }

uint32_t SimdGetMaxCpuidLeaf(SimdCpuidFunction* cpuid) {
  uint32_t regs[4];
  cpuid(regs, 0, 0);
  return regs[0];
}

int SimdIsGenuineIntel(SimdCpuidFunction* cpuid) {
  uint32_t regs[4];
  cpuid(regs, 0, 0);
  // The vendor's name lies in EBX, EDX, ECX, hence the order 1, 3, 2. The twelve bytes have no
  // terminator, so they are compared by size.
  const uint32_t vendor[3] = {regs[1], regs[3], regs[2]};
  return std::memcmp(vendor, "GenuineIntel", sizeof vendor) == 0;
}

uint64_t SimdCpuFeatureMask(uint32_t leaf1Ecx, uint32_t leaf1Edx, uint32_t xcr0) {
  uint64_t mask = 0;
  for (const FeatureBit& bit : kFeatureBits)
    if ((leaf1Ecx & bit.ecx) || (leaf1Edx & bit.edx)) mask |= bit.feature;
  constexpr uint32_t sseAndAvxState = 6;
  // AVX registers are usable only if the system saves both the SSE and the AVX state, so both bits
  // must be set; one alone does not count.
  if ((leaf1Ecx & kOsxsave) && (leaf1Ecx & kAvx) && (xcr0 & sseAndAvxState) == sseAndAvxState)
    mask |= SimdCpuAvxEnabled;
  return mask;
}

// The mask must not be null here; SimdGetCpuFeatures checks it first.
int SimdDetectCpuFeatures(uint64_t* mask) {
  if (!SimdHasCpuid()) return 0;
  static const uint64_t features = ReadFeatures();
  *mask = features;
  return 1;
}

int SimdGetCpuFeatures(uint64_t* mask, uint32_t* regs) {
  if (!SimdHasCpuid()) return SimdStatusNoCpuid;
  if (!mask) return SimdStatusNullPointer;
  SimdDetectCpuFeatures(mask);
  if (regs) SimdCpuid(regs, 1, 0);
  return SimdStatusOk;
}

// Tested from the highest level down. A processor with AVX whose system has not enabled it falls
// through to SSE4.1.
int SimdLevelForFeatures(uint64_t mask) {
  if ((mask & SimdCpuAvx) && (mask & SimdCpuAvxEnabled)) return SimdLevelAvx;
  if (mask & SimdCpuSse41) return SimdLevelSse41;
  if (mask & SimdCpuSsse3) return SimdLevelSsse3;
  if (mask & SimdCpuSse3) return SimdLevelSse3;
  if (mask & SimdCpuSse2) return SimdLevelSse2;
  return SimdLevelGeneric;
}

int SimdGetCacheSizeLeaf2(const SimdCacheDescriptor* table, SimdCpuidFunction* cpuid) {
  uint32_t regs[4];
  cpuid(regs, 2, 0);
  // The lowest byte says how often the leaf must be asked; only one call is supported.
  if ((regs[0] & 255) != 1) return -1;
  // The count byte is not a descriptor and must not be looked up as one.
  regs[0] &= ~255u;
  // The table is the outer loop, so its order decides and not that of the registers: if 0x43 and
  // 0x7D are both reported, 0x7D is met first and 2 MiB is the answer.
  for (; table->descriptor; table++)
    for (uint32_t reg : regs) {
      // A set top bit marks a register that holds no descriptors.
      if (reg >> 31) continue;
      for (; reg; reg >>= 8)
        if ((reg & 255) == table->descriptor) return table->size;
    }
  return -1;
}

SimdCacheAnswer SimdFindCacheSize(SimdCpuidFunction* cpuid) {
  const uint32_t maxLeaf = SimdGetMaxCpuidLeaf(cpuid);
  if (maxLeaf < 2 || !SimdIsGenuineIntel(cpuid)) return {SimdStatusNoCpuid, 0};
  const int32_t size = maxLeaf < 4 ? SimdGetCacheSizeLeaf2(SimdCacheDescriptorTable, cpuid) : CacheSizeLeaf4(cpuid);
  // Both ways of failing, -1 from leaf 2 and 0 from leaf 4, become size 0 here.
  if (size <= 0) return {SimdStatusNoCacheSize, 0};
  return {SimdStatusOk, size};
}

int SimdGetCacheSize(int32_t* outSize) {
  if (!outSize) return SimdStatusNullPointer;
  // A failure is kept like a success, and its size of 0 is still written to outSize.
  static const SimdCacheAnswer answer = SimdFindCacheSize(SimdCpuid);
  *outSize = answer.size;
  return answer.status;
}
