#include "io/streams/MConsoleStream.h"

#include <cstring>

void MConsoleStream::Write(const void* data, int32_t size) {
  CheckOpen();
  if (size > 0) (void)std::fwrite(data, 1, size, m_writeFile);
}

int32_t MConsoleStream::Read(void* data, int32_t size) {
  CheckOpen();
  return size > 0 ? static_cast<int32_t>(std::fread(data, 1, size, m_readFile)) : 0;
}

int32_t MConsoleStream::ReadLine(char* buffer, int32_t size) {
  CheckOpen();
  if (!std::fgets(buffer, size, m_readFile)) {
    buffer[0] = '\0';
    return NoMoreLines;
  }
  size_t length = std::strlen(buffer);
  if (length > 0 && buffer[length - 1] == '\n') --length;
  if (length > 0 && buffer[length - 1] == '\r') --length;
  buffer[length] = '\0';
  return LineRead;
}
