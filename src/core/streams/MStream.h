// The one byte stream of the system. Files, memory, compressed data, sockets and HTTP replies are all read and written
// through it.
//
// A subclass overrides what its medium can do. What is left either works through the other operations (ReadLine, Seek
// forward, WriteString) or throws "Service "{0}" is not implemented.". Readers detect the end by a Read that yields 0
// or less, never by IsEnd, which not every stream can answer.
#pragma once

#include <cstdint>

#include "core/MObject.h"
#include "core/text/MString.h"

class MStream : public MObject {
 public:
  enum Origin : int32_t { FromStart = 0, FromCurrent = 1, FromEnd = 2 };

  // The results of ReadLine.
  enum LineResult : int32_t { LineRead = 0, BufferFull = 1, NoMoreLines = 2 };

  // The stream that this one reads from or writes to.
  virtual MStream* GetSubStream();
  virtual void Write(const void* data, int32_t size);
  virtual void WriteZeros(int32_t count);
  // Answers how many bytes were read; 0 or less at the end.
  virtual int32_t Read(void* data, int32_t size);
  // Reads 8-bit text up to a line feed or a zero byte, drops carriage returns, and ends the buffer with a zero byte.
  virtual int32_t ReadLine(char* buffer, int32_t size);
  virtual void WriteString(const MString& text);  // as UTF-8
  virtual void WriteLine(const MString& text);
  virtual void Seek(int64_t offset, int32_t origin);
  virtual int64_t GetPosition();
  virtual void Flush();
  virtual bool IsEnd();
  virtual void Truncate();
  virtual int64_t GetSize();
  virtual bool IsOpen();

  // Copies the rest of this stream.
  void CopyTo(MStream& target);
  // A whole line of any length; false only when the stream had ended before it.
  bool ReadTextLine(MString& line);
  // The same for a line that must be there: throws at the end.
  MString ReadRequiredLine();
  // The rest of the stream, or all of it: as text, zero bytes read as line feeds; and as hexadecimal text.
  MString ReadAllText(bool rewind);
  MString ReadAllHex(bool rewind);

  // Fills `data` or throws.
  void ReadExactly(void* data, int32_t size);
  [[noreturn]] static void RaiseReadError();

 protected:
  [[noreturn]] static void RaiseNotImplemented(const char* service);
};

// The base of streams that sit on top of another, which the user keeps alive.
class MDispatchStream : public MStream {
 public:
  explicit MDispatchStream(MStream& target) : m_target(&target) {}

 protected:
  MStream* m_target;
};
