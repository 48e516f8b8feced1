// Reads the lines of a stream in a named encoding.
#pragma once

#include "core/encoding/MEncoding.h"
#include "core/streams/MStreamReader.h"

class MTextReader {
 public:
  // Reads the encoding's header, when it has one. Throws for an encoding that nobody knows.
  MTextReader(MStream& stream, const MString& encoding, int32_t bufferSize = 1024)
      : m_codec(&MEncoding::GetCodec(encoding)), m_reader(stream, bufferSize) {
    m_codec->ReadHeader(stream);
  }

  // A line ends at a line feed or a zero byte; carriage returns are dropped. False only when the stream had ended
  // before the line.
  bool ReadLine(MString& line) { return m_codec->ReadLine(m_reader, line); }

  // For the lines that follow.
  void SetEncoding(const MString& encoding) { m_codec = &MEncoding::GetCodec(encoding); }

 private:
  const MEncoding::Codec* m_codec;
  MStreamReader m_reader;
};
