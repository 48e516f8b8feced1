#include "core/streams/MStreamWriter.h"

#include <algorithm>
#include <utility>

#include "core/streams/MStream.h"

MStreamWriter::MStreamWriter(MStream& stream, int32_t bufferSize) : m_stream(stream) {
  m_buffer.Resize(std::max(bufferSize, 1));
}

MStreamWriter::~MStreamWriter() {
  try {
    Flush();
  } catch (...) {
  }
}

void MStreamWriter::Flush() {
  // What a failing stream refuses is not offered again.
  if (const int32_t length = std::exchange(m_length, 0)) m_stream.Write(m_buffer.data, length);
}
