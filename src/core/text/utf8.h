// UTF-8 to and from 16-bit text, one unit or byte at a time. Malformed input is dropped or replaced, never refused.
#pragma once

#include <cstdint>

class Utf8Encoder {
 public:
  // Calls put(uint8_t) for the bytes that the unit completes. Halves of a surrogate pair without their partner go.
  template <class Sink>
  void Put(char16_t unit, Sink&& put) {
    const bool isLow = unit >= 0xDC00 && unit <= 0xDFFF;
    if (m_high) {
      const uint32_t high = m_high;
      m_high = 0;
      if (isLow) PutCodePoint(((high - 0xD800) << 10) + (unit - 0xDC00u) + 0x10000, put);
    } else if (unit >= 0xD800 && unit <= 0xDBFF) {
      m_high = unit;
    } else if (!isLow) {
      PutCodePoint(unit, put);
    }
  }

  bool IsBetweenCharacters() const { return m_high == 0; }

 private:
  template <class Sink>
  static void PutCodePoint(uint32_t c, Sink&& put) {
    const auto tail = [&](int shift) { put(static_cast<uint8_t>(0x80 | (c >> shift & 0x3F))); };
    if (c < 0x80) {
      put(static_cast<uint8_t>(c));
    } else if (c < 0x800) {
      put(static_cast<uint8_t>(0xC0 | c >> 6));
      tail(0);
    } else if (c <= 0xFFFF) {
      put(static_cast<uint8_t>(0xE0 | c >> 12));
      tail(6);
      tail(0);
    } else if (c >= 0x10FE01 && c <= 0x10FEFF) {
      put(static_cast<uint8_t>(c));  // stands for one raw byte
    } else {
      put(static_cast<uint8_t>(0xF0 | c >> 18));
      tail(12);
      tail(6);
      tail(0);
    }
  }

  char16_t m_high = 0;
};

class Utf8Decoder {
 public:
  // Calls put(char16_t) for the units that the byte completes. The byte that breaks a sequence goes with it, and U+0001
  // stands in their place; byte-order marks are dropped. Answers false for the zero byte that ends a text.
  template <class Sink>
  bool Put(uint8_t byte, Sink&& put) {
    if (m_pending == 0) {
      if (byte == 0) return false;
      if (byte < 0x80) {
        put(static_cast<char16_t>(byte));
      } else if ((byte & 0xE0) == 0xC0) {
        Start(byte & 0x1F, 1);
      } else if ((byte & 0xF0) == 0xE0) {
        Start(byte & 0x0F, 2);
      } else if ((byte & 0xF8) == 0xF0) {
        Start(byte & 0x07, 3);
      }
    } else if ((byte & 0xC0) != 0x80) {
      m_pending = 0;
      put(u'\x0001');
    } else {
      m_value = m_value << 6 | (byte & 0x3F);
      if (--m_pending == 0) {
        if (m_value > 0xFFFF) {
          put(static_cast<char16_t>(0xD800 + ((m_value - 0x10000) >> 10)));
          put(static_cast<char16_t>(0xDC00 + ((m_value - 0x10000) & 0x3FF)));
        } else if (m_value != 0xFEFF) {
          put(static_cast<char16_t>(m_value));
        }
      }
    }
    return true;
  }

  bool IsBetweenCharacters() const { return m_pending == 0; }

 private:
  void Start(uint32_t value, int pending) {
    m_value = value;
    m_pending = pending;
  }

  uint32_t m_value = 0;
  int m_pending = 0;
};
