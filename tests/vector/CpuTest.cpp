/*
 * Checks how processor features become a dispatch level and how the size of the largest data cache
 * is read from cpuid. The pure functions get made-up feature bits or FakeCpuid, so the results do
 * not depend on the machine; one test compares the chosen level with the real processor. FakeCpuid
 * answers from the global processor, which must be set before each search.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "vector/dispatch/cpu.h"
#include "vector/simd.h"

namespace {

// These are the bits of cpuid leaf 1, first those in edx, then those in ecx.
constexpr uint32_t sse = 1u << 25, sse2 = 1u << 26;
constexpr uint32_t sse3 = 1u << 0, ssse3 = 1u << 9, sse41 = 1u << 19, osxsave = 1u << 27, avx = 1u << 28;
constexpr uint32_t all = sse3 | ssse3 | sse41 | osxsave | avx;

TEST(SimdLevel, FollowsTheFeaturesOfTheProcessor) {
  const struct {
    const char* name;
    // AVX needs bits 1 and 2 of xcr0 together, for the SSE and the AVX registers, so 7 will do but
    // 3 and 4 will not. Without osxsave the value does not count at all.
    uint32_t ecx, edx, xcr0;
    int level;
  } cases[] = {
      {"everything", all, sse | sse2, 7, SimdLevelAvx},
      {"the system keeps no AVX registers", all, sse | sse2, 3, SimdLevelSse41},
      {"the system keeps AVX registers only", all, sse | sse2, 4, SimdLevelSse41},
      {"xcr0 cannot be read", all & ~osxsave, sse | sse2, 7, SimdLevelSse41},
      {"SSE4.1 without SSSE3", sse3 | sse41, sse | sse2, 0, SimdLevelSse41},
      {"SSSE3", sse3 | ssse3, sse | sse2, 0, SimdLevelSsse3},
      {"SSE3", sse3, sse | sse2, 0, SimdLevelSse3},
      {"SSE2", 0, sse | sse2, 0, SimdLevelSse2},
      {"SSE alone", 0, sse, 0, SimdLevelGeneric},
  };
  for (const auto& c : cases)
    EXPECT_EQ(SimdLevelForFeatures(SimdCpuFeatureMask(c.ecx, c.edx, c.xcr0)), c.level) << c.name;
}

TEST(SimdLevel, IsChosenBeforeAnyCodeOfTheProgramRuns) {
  uint64_t features = 0;
  ASSERT_EQ(SimdGetCpuFeatures(&features, nullptr), SimdStatusOk);
  EXPECT_EQ(SimdDispatchLevel, SimdLevelForFeatures(features));
  // Either status is right, depending on the machine that runs the test.
  EXPECT_EQ(SimdLibraryInit(), SimdIsGenuineIntel() ? SimdStatusOk : SimdStatusNonIntelProcessor);
  EXPECT_EQ(SimdGetCpuFeatures(nullptr, nullptr), SimdStatusNullPointer);
}

// A processor made up for one test: what cpuid answers for leaf 0, leaf 2 and each sub-leaf of leaf 4.
struct Processor {
  uint32_t maxLeaf;
  const char* vendor;
  uint32_t leaf2[4];
  // Entries not listed are zero, and type 0 ends the list of caches. FakeCpuid does not check the
  // sub-leaf, so a list needs a zero entry after its last cache.
  uint32_t caches[5][4];
};
const Processor* processor;

void FakeCpuid(uint32_t regs[4], uint32_t leaf, uint32_t subLeaf) {
  for (int i = 0; i < 4; i++) regs[i] = leaf == 2 ? processor->leaf2[i] : leaf == 4 ? processor->caches[subLeaf][i] : 0;
  if (leaf != 0) return;
  regs[0] = processor->maxLeaf;
  // The vendor name is spread over ebx, edx and ecx in that order, while regs is ordered eax, ebx,
  // ecx, edx.
  std::memcpy(&regs[1], processor->vendor, 4);
  std::memcpy(&regs[3], processor->vendor + 4, 4);
  std::memcpy(&regs[2], processor->vendor + 8, 4);
}

// Packs ebx of leaf 4, where counts are stored less one. Ways(16, 64) with 8191 in ecx stands for
// 16 * 64 * 8192 bytes, or 8 MiB.
constexpr uint32_t Ways(uint32_t ways, uint32_t line) { return (ways - 1) << 22 | (line - 1); }

TEST(SimdCacheSize, IsThatOfTheLargestDataCache) {
  const char* const intel = "GenuineIntel";
  // In "three levels" the instruction cache, type 2, would be by far the largest and must be
  // skipped. In leaf 2 the low byte of eax counts calls and is no descriptor, and a register with
  // its top bit set is ignored, so 0x4D gives 16 MiB in one case and nothing in another.
  const struct {
    const char* name;
    Processor processor;
    int status;
    int32_t size;
  } cases[] = {
      {"another vendor", {16, "AuthenticAMD", {}, {{1, Ways(8, 64), 63}}}, SimdStatusNoCpuid, 0},
      {"no leaf to ask", {1, intel, {}, {}}, SimdStatusNoCpuid, 0},
      {"three levels",
       {11,
        intel,
        {},
        {{1, Ways(8, 64), 63}, {2, Ways(8, 64), 1 << 20}, {3, Ways(4, 64), 1023}, {3, Ways(16, 64), 8191}}},
       SimdStatusOk,
       8 << 20},
      {"no cache", {11, intel, {}, {}}, SimdStatusNoCacheSize, 0},
      {"descriptor in the table", {2, intel, {0x2C01, 0, 0x7D00, 0}, {}}, SimdStatusOk, 2 << 20},
      {"largest of two", {3, intel, {1, 0x21, 0, 0x4D}, {}}, SimdStatusOk, 16 << 20},
      {"descriptor unknown", {2, intel, {0x2C01, 0, 0, 0}, {}}, SimdStatusNoCacheSize, 0},
      {"register not valid", {2, intel, {1, 0x80004D00, 0, 0x21}, {}}, SimdStatusOk, 256 << 10},
      {"leaf wants two calls", {2, intel, {0x4D02, 0, 0, 0}, {}}, SimdStatusNoCacheSize, 0},
  };
  for (const auto& c : cases) {
    processor = &c.processor;
    const SimdCacheAnswer answer = SimdFindCacheSize(FakeCpuid);
    EXPECT_EQ(answer.status, c.status) << c.name;
    EXPECT_EQ(answer.size, c.size) << c.name;
  }
  EXPECT_EQ(SimdGetCacheSize(nullptr), SimdStatusNullPointer);
}

}  // namespace
