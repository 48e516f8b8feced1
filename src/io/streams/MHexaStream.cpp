/*
 * Spells each byte as two digits on the way to the target stream and puts pairs together again on
 * the way back. Both directions work in pieces of up to 128 bytes with a buffer on the stack, so
 * no digits are kept between calls.
 */
#include "io/streams/MHexaStream.h"

#include <algorithm>

#include "core/text/MCharFilter.h"

namespace {

constexpr int32_t kBytesAtOnce = 128;

}  // namespace

void MHexaStream::Write(const void* data, int32_t size) {
  const auto* bytes = static_cast<const uint8_t*>(data);
  for (; size > 0; size -= kBytesAtOnce, bytes += kBytesAtOnce) {
    char digits[2 * kBytesAtOnce];
    const int32_t count = std::min(size, kBytesAtOnce);
    for (int32_t i = 0; i < count; ++i) {
      // The high half comes first: 0x3F becomes '3' and then 'F'.
      digits[2 * i] = "0123456789ABCDEF"[bytes[i] >> 4];
      digits[2 * i + 1] = "0123456789ABCDEF"[bytes[i] & 15];
    }
    m_target->Write(digits, 2 * count);
  }
}

int32_t MHexaStream::Read(void* data, int32_t size) {
  auto* bytes = static_cast<uint8_t*>(data);
  int32_t total = 0;
  while (total < size) {
    uint8_t digits[2 * kBytesAtOnce];
    const int32_t wanted = std::min(size - total, kBytesAtOnce);
    const int32_t pairs = m_target->Read(digits, 2 * wanted) / 2;
    for (int32_t i = 0; i < pairs; ++i) {
      *bytes++ = static_cast<uint8_t>(HexDigitValue(digits[2 * i]) << 4 | HexDigitValue(digits[2 * i + 1]));
    }
    // A negative result of the target counts as nothing read and must not lower the total.
    total += std::max(pairs, 0);
    if (pairs < wanted) break;
  }
  return total;
}
