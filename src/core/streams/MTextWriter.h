// Writes text to a stream in a named encoding.
#pragma once

#include "core/encoding/MEncoding.h"
#include "core/streams/MStreamWriter.h"

class MTextWriter {
 public:
  // Writes the encoding's header, when it has one. Throws for an encoding that nobody knows.
  MTextWriter(MStream& stream, const MString& encoding)
      : m_codec(MEncoding::GetCodec(encoding)), m_writer(stream, 1024) {
    m_codec.WriteHeader(stream);
  }

  void Write(const MString& text) { m_codec.Write(m_writer, text); }
  // The text and a line feed.
  void WriteLine(const MString& text) { m_codec.WriteLine(m_writer, text); }

  // Hands the pending bytes to the stream. Call it behind the last text: the destructor writes what is left, but can't
  // report that the disk is full.
  void Flush() { m_writer.Flush(); }

 private:
  const MEncoding::Codec& m_codec;
  MStreamWriter m_writer;
};
