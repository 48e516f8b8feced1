// A growable stream in memory, the scratch space of the whole system. Its bytes lie in a counted block, which goes in
// and out without being copied; who writes to a shared or borrowed block gets a copy first.
#pragma once

#include <cstdint>

#include "core/containers/MSharedBuffer.h"
#include "core/streams/MStream.h"

class MMemoryStream : public MStream {
 public:
  MMemoryStream() = default;
  // Reads memory that the caller keeps alive.
  MMemoryStream(const void* data, int32_t size) { AttachBuffer(data, size); }
  explicit MMemoryStream(const MSharedBuffer& buffer) { ShareBuffer(buffer); }

  // These replace the content, and go to its start.
  void AttachBuffer(const void* data, int32_t size);
  void ShareBuffer(const MSharedBuffer& buffer);
  void Clear();

  // The block holds as many bytes as the capacity: call Compact first to have the content alone.
  MSharedBuffer GetSharedBuffer() const { return m_buffer; }
  void Compact();
  // At least doubles the capacity when it is too small. Content beyond the given capacity is cut off.
  void Reserve(int32_t capacity);

  void Write(const void* data, int32_t size) override;
  int32_t Read(void* data, int32_t size) override;
  // Unlike in other streams a zero byte is part of the line.
  int32_t ReadLine(char* buffer, int32_t size) override;
  // Goes to the nearest end when the place lies outside.
  void Seek(int64_t offset, int32_t origin) override;
  int64_t GetPosition() override { return m_position; }
  void Flush() override {}
  bool IsEnd() override { return m_position >= m_size; }
  int64_t GetSize() override { return m_size; }
  virtual const uint8_t* GetCurrentData() const { return m_buffer.Data() + m_position; }

  // Writes the bytes that pairs of hexadecimal digits spell; an odd last digit is ignored. Throws for other characters.
  void WriteHexText(const MString& hex);

 private:
  // Makes room for more bytes at the position.
  uint8_t* Extend(int32_t count);
  void Advance(int32_t count);

  MSharedBuffer m_buffer;
  int32_t m_size = 0;
  int32_t m_position = 0;
};
