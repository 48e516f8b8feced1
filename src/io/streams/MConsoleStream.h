// Standard input and output as a stream. Nobody may be there to read or to write: what can't be written is dropped.
#pragma once

#include "io/streams/MStdFileStream.h"

class MConsoleStream : public MStdFileStream {
 public:
  MConsoleStream() : MStdFileStream(stdin, stdout) {}
  ~MConsoleStream() override { Detach(); }
  void Close() override { Detach(); }

  void Write(const void* data, int32_t size) override;
  int32_t Read(void* data, int32_t size) override;
  // A line that is longer than the buffer is answered in pieces, each as a line of its own.
  int32_t ReadLine(char* buffer, int32_t size) override;
};
