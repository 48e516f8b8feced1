/*
 * Keeps the content in a shared block with two marks, the size and the position, and the position
 * does not pass the size. Writers call Extend for room in a block of their own, fill in the bytes,
 * and then call Advance to move the marks. Reading moves only the position and leaves the block
 * shared.
 */
#include "io/streams/MMemoryStream.h"

#include <algorithm>
#include <cstring>

#include "core/MException.h"
#include "core/text/MCharFilter.h"
#include "core/text/Translate.h"

void MMemoryStream::AttachBuffer(const void* data, int32_t size) {
  m_buffer = MSharedBuffer::Borrow(data, size);
  m_size = size;
  m_position = 0;
}

void MMemoryStream::ShareBuffer(const MSharedBuffer& buffer) {
  m_buffer = buffer;
  m_size = buffer.Size();
  m_position = 0;
}

void MMemoryStream::Clear() { ShareBuffer({}); }

void MMemoryStream::Compact() {
  if (m_size == m_buffer.Size()) return;
  m_buffer.MakePrivate();
  m_buffer->Resize(m_size);
}

void MMemoryStream::Reserve(int32_t capacity) {
  const int32_t old = m_buffer.Size();
  if (capacity == old) return;
  // Grows from 100 to 400 when 250 are asked for. An empty block takes the capacity as it is,
  // since doubling zero would never end, and 64 bits keep the doubling from overflowing.
  int64_t grown = old > 0 ? old : capacity;
  while (grown < capacity) grown *= 2;
  if (grown != old) {
    m_buffer.MakePrivate();
    m_buffer->Resize(static_cast<int32_t>(std::min<int64_t>(grown, INT32_MAX)));
  }
  // A smaller capacity leaves the block alone and only pulls back the marks.
  m_size = std::min(m_size, capacity);
  m_position = std::min(m_position, capacity);
}

uint8_t* MMemoryStream::Extend(int32_t count) {
  const int64_t needed = int64_t{m_position} + count;
  if (needed > INT32_MAX) throw MException("", Translate("Out of memory."), MExceptionGeneral);
  if (needed > m_buffer.Size()) Reserve(static_cast<int32_t>(needed));
  // Needed even when there is room, since the block may be shared or borrowed. The pointer
  // returned holds only until the block changes again.
  m_buffer.MakePrivate();
  return m_buffer->data + m_position;
}

void MMemoryStream::Advance(int32_t count) {
  m_position += count;
  m_size = std::max(m_size, m_position);
}

void MMemoryStream::Write(const void* data, int32_t size) {
  if (size <= 0) return;
  std::memmove(Extend(size), data, size);
  Advance(size);
}

int32_t MMemoryStream::Read(void* data, int32_t size) {
  const int32_t count = std::min(size, m_size - m_position);
  if (count <= 0) return 0;
  std::memcpy(data, GetCurrentData(), count);
  m_position += count;
  return count;
}

int32_t MMemoryStream::ReadLine(char* buffer, int32_t size) {
  buffer[0] = '\0';
  if (m_position >= m_size) return NoMoreLines;
  for (int32_t length = 0; length < size - 1;) {
    // The end of the content counts as a line feed, so a last line without one is still reported
    // as read.
    const char byte = m_position < m_size ? static_cast<char>(m_buffer.Data()[m_position++]) : '\n';
    if (byte == '\n') return LineRead;
    if (byte == '\r') continue;
    buffer[length++] = byte;
    buffer[length] = '\0';
  }
  // The line feed has not been looked at yet: with a size of 4, "abc\n" gives "abc" here and an
  // empty line in the next call.
  return BufferFull;
}

void MMemoryStream::Seek(int64_t offset, int32_t origin) {
  if (origin < FromStart || origin > FromEnd) throw MException("", "Invalid seek origin.", MExceptionBadArgument);
  const int32_t from = origin == FromStart ? 0 : origin == FromCurrent ? m_position : m_size;
  // Limits the offset before adding, so a huge one cannot overflow. At position 4 of 10, an offset
  // of 100 from the current place becomes 6 and leads to 10.
  m_position = static_cast<int32_t>(std::clamp<int64_t>(offset, -from, m_size - from) + from);
}

void MMemoryStream::WriteHexText(const MString& hex) {
  const int32_t count = hex.Length() / 2;
  if (count == 0) return;
  uint8_t* bytes = Extend(count);
  for (int32_t i = 0; i < count; ++i) {
    bytes[i] = static_cast<uint8_t>(HexDigitValue(hex[2 * i]) << 4 | HexDigitValue(hex[2 * i + 1]));
    // Moves on byte by byte, so that the bytes before a wrong character stay in the content when
    // HexDigitValue throws.
    Advance(1);
  }
}
