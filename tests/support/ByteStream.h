// A stream over a std::string, which can hand out its bytes in small pieces, as sockets do, and refuse to be written.
#pragma once

#include <algorithm>
#include <string>
#include <utility>

#include "core/MException.h"
#include "core/streams/MStream.h"

// Reads advance a position, while writes go to the end of the string and leave that position
// alone, so a test can read back from the start what was just written without a seek.
class ByteStream : public MStream {
 public:
  explicit ByteStream(std::string content = {}, int32_t largestRead = INT32_MAX)
      : bytes(std::move(content)), m_largestRead(largestRead) {}

  int32_t Read(void* data, int32_t size) override {
    // At the end of the string copy() yields 0 bytes. With m_largestRead at 3, a request for 10
    // gets at most 3.
    const size_t read = bytes.copy(static_cast<char*>(data), std::min(size, m_largestRead), position);
    position += read;
    return static_cast<int32_t>(read);
  }
  void Write(const void* data, int32_t size) override {
    if (isFull) throw MException("", "Disk full.", MExceptionStreamData);
    bytes.append(static_cast<const char*>(data), size);
  }
  void Seek(int64_t offset, int32_t origin) override {
    const int64_t from = origin == FromStart ? 0 : origin == FromCurrent ? GetPosition() : GetSize();
    // The target is clamped to the content: with 10 bytes, 4 beyond the end becomes 10.
    position = static_cast<size_t>(std::clamp<int64_t>(from + offset, 0, GetSize()));
  }
  int64_t GetPosition() override { return static_cast<int64_t>(position); }
  int64_t GetSize() override { return static_cast<int64_t>(bytes.size()); }
  void Flush() override {}

  std::string bytes;
  size_t position = 0;
  bool isFull = false;

 private:
  int32_t m_largestRead;
};
