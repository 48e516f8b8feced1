// Rows of pixels, each pixel a unit of 1 to 16 bytes that nothing interprets. SimdCopy2D32u and SimdSet2D32u use the
// first two; the rest serves other sizes of pixels, masks and single channels.
//
// Rows may begin at any address and must not overlap; nothing is checked.
#pragma once

#include <emmintrin.h>

#include <cstddef>
#include <cstdint>
#include <cstring>

// Large blocks bypass the cache, which they would only sweep clean. Ends with a fence, so that another thread that is
// handed the pixels sees them.
void SimdCopyRow(const void* src, void* dst, size_t bytes, bool nonTemporal);

// Fills a row with a pixel of `size` bytes. `pattern` holds it over and over: 32 bytes of it for a size that divides
// 16, else 64.
template <int size>
void SimdSetRow(const void* pattern, void* dst, size_t bytes, bool nonTemporal) {
  // So many bytes hold whole pixels and whole vectors.
  constexpr size_t period = 16 % size == 0 ? 16 : 48;
  constexpr size_t vectors = period / 16;
  const char* from = static_cast<const char*>(pattern);
  char* to = static_cast<char*>(dst);
  char* const end = to + bytes;

  if (bytes >= period + 16) {
    // From the next multiple of 16 on, the pattern goes in at the place that it has reached there.
    _mm_storeu_si128(reinterpret_cast<__m128i*>(to), _mm_loadu_si128(reinterpret_cast<const __m128i*>(from)));
    const size_t lead = 16 - reinterpret_cast<uintptr_t>(to) % 16;
    from += lead % period;
    to += lead;
    __m128i values[vectors];
    std::memcpy(values, from, period);
    const auto fill = [&](auto store) {
      constexpr size_t atOnce = 64 / period * vectors;
      for (; static_cast<size_t>(end - to) >= 16 * atOnce; to += 16 * atOnce)
        for (size_t i = 0; i < atOnce; i++) store(reinterpret_cast<__m128i*>(to) + i, values[i % vectors]);
      for (; static_cast<size_t>(end - to) >= period; to += period)
        for (size_t i = 0; i < vectors; i++) store(reinterpret_cast<__m128i*>(to) + i, values[i]);
    };
    if (nonTemporal) {
      fill([](__m128i* p, __m128i value) { _mm_stream_si128(p, value); });
      _mm_sfence();
    } else {
      fill([](__m128i* p, __m128i value) { _mm_store_si128(p, value); });
    }
  }
  std::memcpy(to, from, end - to);
}
inline constexpr auto& SimdSetRow8u = SimdSetRow<1>;
inline constexpr auto& SimdSetRow16u = SimdSetRow<2>;
inline constexpr auto& SimdSetRow24u = SimdSetRow<3>;
inline constexpr auto& SimdSetRow32u = SimdSetRow<4>;
inline constexpr auto& SimdSetRow48u = SimdSetRow<6>;
inline constexpr auto& SimdSetRow64u = SimdSetRow<8>;
inline constexpr auto& SimdSetRow96u = SimdSetRow<12>;
inline constexpr auto& SimdSetRow128u = SimdSetRow<16>;

// Copies the pixels whose byte in `mask` is not 0.
template <int size>
void SimdCopyRowMasked(const void* src, void* dst, int count, const uint8_t* mask) {
  for (ptrdiff_t i = 0; i < count; i++)
    if (mask[i]) std::memcpy(static_cast<char*>(dst) + i * size, static_cast<const char*>(src) + i * size, size);
}
inline constexpr auto& SimdCopyRowMasked8u = SimdCopyRowMasked<1>;
inline constexpr auto& SimdCopyRowMasked16u = SimdCopyRowMasked<2>;
inline constexpr auto& SimdCopyRowMasked24u = SimdCopyRowMasked<3>;
inline constexpr auto& SimdCopyRowMasked32u = SimdCopyRowMasked<4>;
inline constexpr auto& SimdCopyRowMasked48u = SimdCopyRowMasked<6>;
inline constexpr auto& SimdCopyRowMasked96u = SimdCopyRowMasked<12>;

// Sets the pixels whose byte in `mask` is not 0 to the one at `pixel`.
template <int size>
void SimdSetRowMasked(const void* pixel, void* dst, int count, const uint8_t* mask) {
  for (ptrdiff_t i = 0; i < count; i++)
    if (mask[i]) std::memcpy(static_cast<char*>(dst) + i * size, pixel, size);
}
inline constexpr auto& SimdSetRowMasked8u = SimdSetRowMasked<1>;
inline constexpr auto& SimdSetRowMasked16u = SimdSetRowMasked<2>;
inline constexpr auto& SimdSetRowMasked24u = SimdSetRowMasked<3>;
inline constexpr auto& SimdSetRowMasked32u = SimdSetRowMasked<4>;
inline constexpr auto& SimdSetRowMasked48u = SimdSetRowMasked<6>;
inline constexpr auto& SimdSetRowMasked96u = SimdSetRowMasked<12>;

// Copy three of the four channels and leave the fourth alone: pixels of four bytes, their length in bytes, and pixels
// of four 16-bit values, their length in values.
inline void SimdCopyRowFirst3Of4x8u(const void* src, void* dst, int bytes) {
  for (ptrdiff_t i = 0; i < bytes; i += 4)
    std::memcpy(static_cast<char*>(dst) + i, static_cast<const char*>(src) + i, 3);
}
inline void SimdCopyRowFirst3Of4x16u(const void* src, void* dst, int values) {
  for (ptrdiff_t i = 0; i < ptrdiff_t{values} * 2; i += 8)
    std::memcpy(static_cast<char*>(dst) + i, static_cast<const char*>(src) + i, 6);
}

// Between one channel of 4-byte pixels, addressed in the first of them, and a row of bytes.
inline void SimdInsertChannel8u(const uint8_t* src, uint8_t* dst, int count) {
  for (ptrdiff_t i = 0; i < count; i++) dst[i * 4] = src[i];
}
inline void SimdExtractChannel8u(const uint8_t* src, uint8_t* dst, int count) {
  for (ptrdiff_t i = 0; i < count; i++) dst[i] = src[i * 4];
}
