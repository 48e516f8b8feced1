#include "core/streams/MStreamReader.h"

#include <algorithm>

#include "core/streams/MStream.h"

MStreamReader::MStreamReader(MStream& stream, int32_t bufferSize) : m_stream(stream) {
  m_buffer.Resize(std::max(bufferSize, 1));
}

bool MStreamReader::Fill() {
  m_position = 0;
  m_filled = 0;  // also when the stream throws
  m_filled = std::max(m_stream.Read(m_buffer.data, m_buffer.size), 0);
  return m_filled > 0;
}
