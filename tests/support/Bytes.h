// Puts together the bytes of a file: Bytes("RIFF").Little32(size).Text("WAVE") ...
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Each appending call changes the string itself and returns the same object, so calls chain and
// the result passes as a std::string.
class Bytes : public std::string {
 public:
  Bytes() = default;
  explicit Bytes(const std::string& text) : std::string(text) {}

  Bytes& Text(const std::string& text) { return append(text), *this; }
  Bytes& Fill(size_t count, char byte = 0) { return append(count, byte), *this; }
  Bytes& Little(uint64_t value, int count) {
    // Lowest byte first: Little(0x1234, 2) appends 34 12, where Big appends 12 34. Bits above
    // count bytes are dropped; count may be at most 8.
    for (int i = 0; i < count; ++i) push_back(static_cast<char>(value >> 8 * i));
    return *this;
  }
  Bytes& Big(uint64_t value, int count) {
    for (int i = count - 1; i >= 0; --i) push_back(static_cast<char>(value >> 8 * i));
    return *this;
  }
  Bytes& Little16(uint64_t value) { return Little(value, 2); }
  Bytes& Little32(uint64_t value) { return Little(value, 4); }
  Bytes& Big16(uint64_t value) { return Big(value, 2); }
  Bytes& Big32(uint64_t value) { return Big(value, 4); }
};
