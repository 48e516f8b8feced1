// Compresses what is written to another stream, or decompresses what is read from one (RFC 1950). The other stream
// stays with the caller; after reading, its position is anywhere behind the compressed data.
//
// A few bytes from a stranger can stand for gigabytes. So reading throws behind a limit, which fits every document that
// the system keeps; who reads something else sets another.
#pragma once

#include <memory>

#include "core/streams/MStream.h"

class MZLibStream : public MStream {
 public:
  // A thousand times the state of the plug-in.
  static constexpr int64_t kLargestDocument = 16 << 20;

  MZLibStream();
  MZLibStream(MStream* stream, bool compress, int32_t quality = 100);
  // An unfinished compressor is dropped without a word, and what it wrote is worth nothing.
  ~MZLibStream() override;

  // The quality runs from 1 to 100, which compresses best. Without a stream the object stays closed.
  void Open(MStream* stream, bool compress, int32_t quality = 100);
  // Writes what the compressor still holds. Nothing can be written afterwards.
  virtual void Finish();
  // Throws when a compressor has not been finished.
  virtual void Close();

  int64_t limit = kLargestDocument;  // of uncompressed bytes to read

  MStream* GetSubStream() override { return m_stream; }
  void Write(const void* data, int32_t size) override;
  int32_t Read(void* data, int32_t size) override;
  // Counts uncompressed bytes.
  int64_t GetPosition() override { return m_total; }
  void Flush() override;
  bool IsEnd() override;

 private:
  struct Codec;  // the library's state, and the bytes between it and the other stream

  void Deflate(int flush);

  MStream* m_stream = nullptr;
  std::unique_ptr<Codec> m_codec;
  int64_t m_total = 0;
};
