#include "core/streams/MStream.h"

#include <algorithm>

#include "core/MException.h"
#include "core/containers/MSharedBuffer.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/characters.h"

void MStream::RaiseNotImplemented(const char* service) {
  throw MException("", Format(Translate("Service \"{0}\" is not implemented."), service), MExceptionNotImplemented);
}

void MStream::RaiseReadError() {
  throw MException("", Translate("Could not read required data from stream."), MExceptionStreamData);
}

MStream* MStream::GetSubStream() { RaiseNotImplemented("return substream"); }
void MStream::Write(const void*, int32_t) { RaiseNotImplemented("write to stream"); }
int32_t MStream::Read(void*, int32_t) { RaiseNotImplemented("read from stream"); }
int64_t MStream::GetPosition() { RaiseNotImplemented("get stream position"); }
void MStream::Flush() { RaiseNotImplemented("flush stream"); }
bool MStream::IsEnd() { RaiseNotImplemented("end of stream test"); }
void MStream::Truncate() { RaiseNotImplemented("truncate stream"); }
int64_t MStream::GetSize() { RaiseNotImplemented("stream size detection"); }
bool MStream::IsOpen() { return true; }

void MStream::WriteZeros(int32_t count) {
  static constexpr char kZeros[1024] = {};
  for (; count > 0; count -= static_cast<int32_t>(sizeof(kZeros))) {
    Write(kZeros, std::min<int32_t>(count, sizeof(kZeros)));
  }
}

int32_t MStream::ReadLine(char* buffer, int32_t size) {
  int32_t result = NoMoreLines;
  int32_t length = 0;
  while (length < size - 1) {
    char byte;
    if (Read(&byte, 1) <= 0) {
      buffer[length] = '\0';
      return result;
    }
    if (byte == '\0' || byte == '\n') {
      buffer[length] = '\0';
      return LineRead;
    }
    if (byte == '\r') continue;
    buffer[length++] = byte;
    result = LineRead;
  }
  buffer[length] = '\0';
  return BufferFull;
}

void MStream::WriteString(const MString& text) {
  const MSharedBuffer bytes = text.ToUTF8Buffer(false);
  Write(bytes.Data(), bytes.Size());
}

void MStream::WriteLine(const MString& text) {
  WriteString(text);
  Write("\n", 1);
}

void MStream::Seek(int64_t offset, int32_t origin) {
  int64_t distance;
  switch (origin) {
    case FromStart: distance = offset - GetPosition(); break;
    case FromCurrent: distance = offset; break;
    case FromEnd: distance = GetSize() + offset - GetPosition(); break;
    default: throw MException("", "Invalid seek origin.", MExceptionBadArgument);
  }
  if (distance < 0) RaiseNotImplemented("backward seek in a stream");
  char skipped[1024];
  while (distance > 0) {
    const int32_t read = Read(skipped, static_cast<int32_t>(std::min<int64_t>(distance, sizeof(skipped))));
    if (read <= 0) return;
    distance -= read;
  }
}

void MStream::CopyTo(MStream& target) {
  // A short read is not the end: connections deliver what has come so far.
  char block[4096];
  for (int32_t read; (read = Read(block, sizeof(block))) > 0;) target.Write(block, read);
}

bool MStream::ReadTextLine(MString& line) {
  line.Clear();
  char piece[256];
  int32_t result;
  do {
    result = ReadLine(piece, sizeof(piece));
    line.AppendCString(piece);
  } while (result == BufferFull);
  return result != NoMoreLines || !line.IsEmpty();
}

MString MStream::ReadRequiredLine() {
  MString line;
  if (!ReadTextLine(line)) throw MException("", Translate("Could not load a line from stream."), MExceptionStreamData);
  return line;
}

MString MStream::ReadAllText(bool rewind) {
  if (rewind) Seek(0, FromStart);
  MString text;
  char block[256];
  for (int32_t read; (read = Read(block, sizeof(block))) > 0;) {
    char16_t units[sizeof(block)];
    std::transform(block, block + read, units, [](char byte) { return byte ? Widen(byte) : u'\n'; });
    text.AppendUnits(units, read);
  }
  text.RemoveControlCharacters();
  return text;
}

MString MStream::ReadAllHex(bool rewind) {
  if (rewind) Seek(0, FromStart);
  MString text;
  uint8_t block[128];
  for (int32_t read; (read = Read(block, sizeof(block))) > 0;) {
    char16_t digits[2 * sizeof(block)];
    for (int32_t i = 0; i < read; ++i) {
      digits[2 * i] = static_cast<char16_t>("0123456789ABCDEF"[block[i] >> 4]);
      digits[2 * i + 1] = static_cast<char16_t>("0123456789ABCDEF"[block[i] & 15]);
    }
    text.AppendUnits(digits, 2 * read);
  }
  return text;
}

void MStream::ReadExactly(void* data, int32_t size) {
  auto* at = static_cast<char*>(data);
  while (size > 0) {
    const int32_t read = Read(at, size);
    if (read <= 0) RaiseReadError();
    at += read;
    size -= read;
  }
}
