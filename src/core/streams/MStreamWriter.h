// Writes a stream byte by byte through a buffer.
#pragma once

#include <cstdint>
#include <cstring>

#include "core/containers/MSharedBuffer.h"

class MStream;

class MStreamWriter {
 public:
  // The stream must outlive the writer.
  MStreamWriter(MStream& stream, int32_t bufferSize);
  MStreamWriter(const MStreamWriter&) = delete;
  MStreamWriter& operator=(const MStreamWriter&) = delete;
  // Writes what is pending, but can't report a failure: call Flush when the last byte is written.
  ~MStreamWriter();

  void WriteByte(uint8_t byte) {
    if (m_length == m_buffer.size) Flush();
    m_buffer.data[m_length++] = byte;
  }

  void WriteBytes(const void* bytes, int32_t count) {
    if (m_buffer.size - m_length < count) {
      for (int32_t i = 0; i < count; ++i) WriteByte(static_cast<const uint8_t*>(bytes)[i]);
    } else {
      std::memcpy(m_buffer.data + m_length, bytes, count);
      m_length += count;
    }
  }

  // Hands the pending bytes to the stream.
  void Flush();

 private:
  MStream& m_stream;
  MBuffer m_buffer;
  int32_t m_length = 0;
};
