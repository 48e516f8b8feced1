// Reads a stream byte by byte through a buffer.
#pragma once

#include <cstdint>

#include "core/containers/MSharedBuffer.h"

class MStream;

class MStreamReader {
 public:
  // The stream must outlive the reader. With a buffer of 1 byte the reader takes nothing from the stream but what it
  // hands out.
  MStreamReader(MStream& stream, int32_t bufferSize);

  // False at the end of the stream.
  bool ReadByte(uint8_t& byte) {
    if (m_position == m_filled && !Fill()) return false;
    byte = m_buffer.data[m_position++];
    return true;
  }

  // What lies in the buffer, for loops that take many bytes at once.
  int32_t CountBuffered() const { return m_filled - m_position; }
  const uint8_t* GetBuffered() const { return m_buffer.data + m_position; }
  void SkipBuffered(int32_t count) { m_position += count; }

 private:
  bool Fill();

  MStream& m_stream;
  MBuffer m_buffer;
  int32_t m_filled = 0;
  int32_t m_position = 0;
};
