/*
 * Passes data through zlib between the caller and another stream, in one direction for each Open.
 * The codec holds zlib's state and a block of 4096 bytes, which carries compressed data both ways.
 * Without a codec, Write and Read both refuse. A compressor has to go through Finish before Close
 * or another Open, which otherwise throw and leave it as it was.
 */
#include "io/streams/MZLibStream.h"

#include <zlib.h>

#include <algorithm>

#include "core/MException.h"
#include "core/text/Translate.h"
#include "io/files/contents.h"

// The direction decides which end function fits the state. Starting with zeros lets that function
// run even when the initialization failed, as zlib then just returns an error.
struct MZLibStream::Codec {
  explicit Codec(bool compresses) : isCompressing(compresses) {}
  ~Codec() { isCompressing ? deflateEnd(&zlib) : inflateEnd(&zlib); }

  z_stream zlib = {};
  const bool isCompressing;
  bool isEnded = false;
  uint8_t block[4096];
};

namespace {

[[noreturn]] void RaiseInvalidContent(int32_t code) {
  throw MException("", Translate("Source compressed stream has invalid content."), code);
}

}  // namespace

MZLibStream::MZLibStream() = default;
MZLibStream::MZLibStream(MStream* stream, bool compress, int32_t quality) { Open(stream, compress, quality); }
MZLibStream::~MZLibStream() = default;

void MZLibStream::Open(MStream* stream, bool compress, int32_t quality) {
  Close();
  m_total = 0;
  if (!stream) return;
  auto codec = std::make_unique<Codec>(compress);
  if (compress) {
    // Maps 1 to 100 onto zlib's levels 0 to 9: 100 gives 9, 55 gives 5, and up to 10 gives 0,
    // which stores without compressing.
    if (deflateInit(&codec->zlib, std::clamp((quality - 1) / 10, 0, 9)) != Z_OK) {
      throw MException("", Translate("Could not initialize deflating."), MExceptionOpenFailed);
    }
  } else if (inflateInit(&codec->zlib) != Z_OK) {
    throw MException("", Translate("Could not initialize inflating."), MExceptionOpenFailed);
  }
  // Set only after zlib is ready, so a failed Open leaves the stream closed. Only the pointer
  // moves, because zlib's state refers back to the address of its z_stream.
  m_codec = std::move(codec);
  m_stream = stream;
}

void MZLibStream::Close() {
  if (m_codec && m_codec->isCompressing) {
    throw MException("", "ZLIB stream has not been terminated.", MExceptionStreamData);
  }
  m_codec.reset();
  m_stream = nullptr;
}

void MZLibStream::Flush() { m_stream ? m_stream->Flush() : MStream::Flush(); }
bool MZLibStream::IsEnd() { return m_stream ? m_stream->IsEnd() : MStream::IsEnd(); }

void MZLibStream::Deflate(int flush) {
  z_stream& zlib = m_codec->zlib;
  do {
    zlib.next_out = m_codec->block;
    zlib.avail_out = sizeof(m_codec->block);
    deflate(&zlib, flush);
    const auto produced = static_cast<int32_t>(sizeof(m_codec->block) - zlib.avail_out);
    // A full block may mean that more output is waiting. Once room is left over, zlib has used up
    // all input, so nothing refers to the caller's data after Write.
    if (produced > 0) m_stream->Write(m_codec->block, produced);
  } while (zlib.avail_out == 0);
}

void MZLibStream::Write(const void* data, int32_t size) {
  if (!m_codec || !m_codec->isCompressing) RaiseNotImplemented("write to stream");
  if (size <= 0) return;
  m_codec->zlib.next_in = const_cast<Bytef*>(static_cast<const Bytef*>(data));
  m_codec->zlib.avail_in = size;
  Deflate(Z_NO_FLUSH);
  m_total += size;
}

void MZLibStream::Finish() {
  if (!m_codec || !m_codec->isCompressing) return;
  Deflate(Z_FINISH);
  // Dropping the codec lets Close pass and makes further writing fail. The other stream stays set,
  // so Flush still reaches it.
  m_codec.reset();
}

int32_t MZLibStream::Read(void* data, int32_t size) {
  if (!m_codec || m_codec->isCompressing) RaiseNotImplemented("read from stream");
  if (size <= 0) return 0;
  z_stream& zlib = m_codec->zlib;
  zlib.next_out = static_cast<Bytef*>(data);
  zlib.avail_out = size;
  while (zlib.avail_out > 0 && !m_codec->isEnded) {
    // Input that is left over waits in the block for the next call, so the source is read only
    // when the block is used up.
    if (zlib.avail_in == 0) {
      const int32_t read = m_stream->Read(m_codec->block, sizeof(m_codec->block));
      // The source ended before the compressed data did.
      if (read <= 0) RaiseInvalidContent(MExceptionGeneral);
      zlib.next_in = m_codec->block;
      zlib.avail_in = read;
    }
    const int result = inflate(&zlib, Z_SYNC_FLUSH);
    if (result == Z_STREAM_END) {
      m_codec->isEnded = true;
    } else if (result != Z_OK && result != Z_BUF_ERROR) {
      RaiseInvalidContent(MExceptionStreamData);
    }
  }
  const auto read = static_cast<int32_t>(size - zlib.avail_out);
  m_total += read;
  // The total runs over all calls since Open, so many small reads meet the same limit as a large
  // one.
  if (m_total > limit) ThrowInvalidContents("The document is too large.");
  return read;
}
