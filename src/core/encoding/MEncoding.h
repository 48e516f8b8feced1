// Text inside the system is MString; codecs turn it into the bytes of files, XML documents and network bodies, and
// back.
//
// There is one constant codec for each encoding, found by name. A conversion never fails: characters that the encoding
// lacks are dropped, malformed bytes are dropped or replaced.
#pragma once

#include "core/containers/MSharedBuffer.h"
#include "core/text/MString.h"

class MStream;
class MStreamReader;
class MStreamWriter;

namespace MEncoding {

class Codec {
 public:
  virtual MString GetName() const = 0;

  // Whole texts. A zero ends what is decoded; with `zeroTerminate` one follows what is encoded.
  virtual MString Decode(const MSharedBuffer& bytes) const = 0;
  virtual MSharedBuffer Encode(const MString& text, bool zeroTerminate) const = 0;

  // The bytes that a stream in this encoding begins with: only UTF-16 has some, and throws when others are there.
  virtual void ReadHeader(MStream&) const {}
  virtual void WriteHeader(MStream&) const {}

  // Text streams; MTextReader and MTextWriter put them together. ASCII writes the low byte of each character as it is.
  virtual bool ReadLine(MStreamReader& reader, MString& line) const = 0;
  virtual void Write(MStreamWriter& writer, const MString& text) const = 0;
  void WriteLine(MStreamWriter& writer, const MString& text) const;

 protected:
  ~Codec() = default;
};

// "utf8", "utf-16", "latin2", "windows-1250" ... in any letter case; the empty name is ASCII. Throws when nobody has
// the name.
const Codec& GetCodec(const MString& name);

}  // namespace MEncoding
