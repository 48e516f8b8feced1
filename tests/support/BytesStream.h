// Reads from a text's bytes, as from a file.
#pragma once

#include <algorithm>
#include <cstring>
#include <string>

#include "core/streams/MStream.h"

// Reads copy from an owned string and advance a position that Seek stores unclamped, so it may lie
// past the end.
class BytesStream : public MStream {
 public:
  explicit BytesStream(std::string bytes) : m_bytes(std::move(bytes)) {}

  int32_t Read(void* data, int32_t size) override {
    // Past the end the difference is negative and becomes 0. With 10 bytes and position 8, a
    // request for 5 gets 2.
    const auto count = static_cast<int32_t>(std::clamp<int64_t>(GetSize() - m_position, 0, size));
    std::memcpy(data, m_bytes.data() + m_position, count);
    m_position += count;
    return count;
  }
  void Seek(int64_t offset, int32_t origin) override {
    m_position = (origin == FromStart ? 0 : origin == FromCurrent ? m_position : GetSize()) + offset;
  }
  int64_t GetPosition() override { return m_position; }
  int64_t GetSize() override { return static_cast<int64_t>(m_bytes.size()); }

 private:
  std::string m_bytes;
  int64_t m_position = 0;
};
