// Copies and fills rectangles of pixels row by row, large ones past the cache.
#include <algorithm>

#include "vector/dispatch/cpu.h"
#include "vector/dispatch/variants.h"
#include "vector/math/pixelrow.h"

namespace {

constexpr int64_t KiB = 1024;
constexpr int64_t MiB = 1024 * KiB;

// Rows that follow one another without a gap are one long row.
struct Rows {
  // The products are taken in 64 bits, so a large image can't overflow an int. An image of 100 by
  // 50 pixels without gaps becomes one row of 20000 bytes, otherwise 50 rows of 400.
  Rows(int width, int height, bool withoutGap)
      : bytes(withoutGap ? int64_t{4} * width * height : int64_t{4} * width), count(withoutGap ? 1 : height) {}
  const int64_t bytes;
  const int count;
};

// The largest cache that the processor names by a descriptor, or 0. Only caches from 512 KiB count here.
int64_t DescriptorCacheSize() {
  // Looked up once, at the first call. A 0 makes CopyBypassesCache keep to the ordinary copy.
  static const int64_t size = SimdIsGenuineIntel() ? SimdGetCacheSizeLeaf2(SimdCacheDescriptorTable) : 0;
  return size < 512 * KiB ? 0 : size;
}

template <SimdLevel level>
bool CopyBypassesCache(int64_t total, int64_t rowBytes) {
  if (level == SimdLevelGeneric) return false;
  if (level <= SimdLevelSse3) return total > MiB;
  // rowBytes is the length after joining, so narrow rows without gaps still pass the test for 64.
  // With a cache of 4 MiB, copies bypass it from 2 MiB on.
  const int64_t cache = total >= 2 * MiB && rowBytes >= 64 ? DescriptorCacheSize() : 0;
  return cache > 0 && total >= cache / 2;
}

template <SimdLevel level>
bool SetBypassesCache(int64_t total) {
  if (level == SimdLevelGeneric || total <= (level == SimdLevelSse2 ? 512 * KiB : MiB)) return false;
  // Read only after the query has succeeded; if it fails, the fill goes through the cache.
  int32_t cache;
  return SimdGetCacheSize(&cache) == SimdStatusOk && total >= cache;
}

template <SimdLevel level>
int SimdCopy2D32uAt(const void* src, int srcStep, void* dst, int dstStep, int width, int height) {
  if (!src || !dst) return SimdStatusNullPointer;
  if (width <= 0 || height <= 0) return SimdStatusSizeError;
  const int64_t rowBytes = int64_t{4} * width;
  const Rows rows(width, height, srcStep == rowBytes && dstStep == rowBytes);
  // Decided once from the size of the whole image, so every row is copied the same way.
  const bool nonTemporal = CopyBypassesCache<level>(rowBytes * height, rows.bytes);
  for (ptrdiff_t row = 0; row < rows.count; row++)
    SimdCopyRow(static_cast<const char*>(src) + row * srcStep, static_cast<char*>(dst) + row * dstStep, rows.bytes,
                nonTemporal);
  return SimdStatusOk;
}

template <SimdLevel level>
int SimdSet2D32uAt(const void* value, void* dst, int dstStep, int width, int height) {
  if (!dst || !value) return SimdStatusNullPointer;
  if (width <= 0 || height <= 0) return SimdStatusSizeError;
  const int64_t rowBytes = int64_t{4} * width;
  const Rows rows(width, height, dstStep == rowBytes);
  const bool nonTemporal = SetBypassesCache<level>(rowBytes * height);
  // SimdSetRow may start up to 15 bytes into the pattern and reads 16 from there, so 16 bytes
  // would not do.
  char pattern[32];
  for (int i = 0; i < 32; i += 4) std::memcpy(pattern + i, value, 4);
  for (ptrdiff_t row = 0; row < rows.count; row++)
    SimdSetRow32u(pattern, static_cast<char*>(dst) + row * dstStep, rows.bytes, nonTemporal);
  return SimdStatusOk;
}

}  // namespace

void SimdCopyRow(const void* src, void* dst, size_t bytes, bool nonTemporal) {
  if (!nonTemporal) {
    std::memcpy(dst, src, bytes);
    return;
  }
  const char* from = static_cast<const char*>(src);
  char* to = static_cast<char*>(dst);
  // Bytes up to the next multiple of 16, which _mm_stream_si128 needs: 11 for an address that ends
  // in 5, 0 for an aligned one. A shorter row ends here.
  const size_t lead = std::min<size_t>(bytes, -reinterpret_cast<uintptr_t>(to) % 16);
  std::memcpy(to, from, lead);
  size_t i = lead;
  for (; i + 64 <= bytes; i += 64) {
    __m128i values[4];
    // The source may still be unaligned, hence memcpy.
    std::memcpy(values, from + i, 64);
    for (int k = 0; k < 4; k++) _mm_stream_si128(reinterpret_cast<__m128i*>(to + i) + k, values[k]);
  }
  _mm_sfence();
  // At most 63 bytes are left: of 200 with a lead of 11, two blocks reach 139 and 61 remain.
  std::memcpy(to + i, from + i, bytes - i);
}

#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/math/pixel.def"
#undef SIMD_ENTRY
