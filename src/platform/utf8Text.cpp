/*
 * Converts text between UTF-16 units and UTF-8 bytes and shortens UTF-8 without splitting a
 * character. FromUtf8 checks each sequence and keeps a byte that fits none as one unit of its own,
 * which ToUtf8 turns back into that byte. Both directions share the offset kRawByte for this.
 */
#include "platform/utf8Text.h"

#include <cstdint>

namespace {

// The lead byte takes the top bits and each tail byte six more: 0x20AC has two tails and becomes
// E2 82 AC.
void AppendUtf8(std::string& out, uint32_t c) {
  if (c < 0x80) {
    out += static_cast<char>(c);
    return;
  }
  const int tails = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
  constexpr uint8_t kLead[] = {0, 0xC0, 0xE0, 0xF0};
  out += static_cast<char>(kLead[tails] | c >> 6 * tails);
  for (int i = tails - 1; i >= 0; --i) out += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
}

// File names on this system are bytes. One that is no UTF-8 keeps its bytes as units U+DC80 to U+DCFF, so that the way
// back gives the same name.
constexpr char16_t kRawByte = 0xDC00;

}  // namespace

std::string ToUtf8(std::u16string_view text) {
  std::string bytes;
  for (size_t i = 0; i < text.size(); ++i) {
    const char16_t unit = text[i];
    if (unit >= 0xD800 && unit <= 0xDBFF && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] <= 0xDFFF) {
      // D83D DE00 gives 0xF400 + 0x200 + 0x10000 = 0x1F600.
      AppendUtf8(bytes, ((unit - 0xD800u) << 10) + (text[++i] - 0xDC00u) + 0x10000);
    } else if (unit >= kRawByte + 0x80 && unit <= kRawByte + 0xFF) {
      bytes += static_cast<char>(unit - kRawByte);
    } else {
      AppendUtf8(bytes, unit);
    }
  }
  return bytes;
}

std::u16string FromUtf8(std::string_view text) {
  std::u16string result;
  for (size_t i = 0; i < text.size();) {
    const auto lead = static_cast<uint8_t>(text[i]);
    const int tails = lead < 0x80             ? 0
                      : (lead & 0xE0) == 0xC0 ? 1
                      : (lead & 0xF0) == 0xE0 ? 2
                      : (lead & 0xF8) == 0xF0 ? 3
                                              : -1;
    uint32_t c = tails <= 0 ? lead : lead & (0x3F >> tails);
    bool isWhole = tails >= 0 && i + tails < text.size();
    for (int t = 1; isWhole && t <= tails; ++t) {
      const auto tail = static_cast<uint8_t>(text[i + t]);
      isWhole = (tail & 0xC0) == 0x80;
      c = c << 6 | (tail & 0x3F);
    }
    constexpr uint32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};
    // isWhole is tested first, because tails may be -1 here. Overlong forms are refused too: C0 80
    // gives 0, below 0x80.
    if (!isWhole || c < kSmallest[tails] || c > 0x10FFFF || (c >= 0xD800 && c <= 0xDFFF)) {
      result += static_cast<char16_t>(kRawByte + lead);
      // One byte only, so that the next one is tried as a lead.
      ++i;
      continue;
    }
    if (c > 0xFFFF) {
      result += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
      result += static_cast<char16_t>(0xDC00 + ((c - 0x10000) & 0x3FF));
    } else {
      result += static_cast<char16_t>(c);
    }
    i += tails + 1;
  }
  return result;
}

// Steps back while the first byte left out is a tail: E2 82 AC cut at 2 gives nothing.
std::string_view CutUtf8(std::string_view text, size_t bytes) {
  if (text.size() <= bytes) return text;
  while (bytes > 0 && (text[bytes] & 0xC0) == 0x80) --bytes;
  return text.substr(0, bytes);
}
