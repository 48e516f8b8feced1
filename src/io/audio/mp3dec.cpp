#include "io/audio/mp3dec.h"

#include <mpg123.h>

#include <algorithm>
#include <memory>

#include "core/streams/MStream.h"
#include "platform/libraries.h"

namespace mp3dec {

namespace {

// The other libraries are part of the module. This one comes as a shared library alone: it is loaded for the first
// file, and machines without it read no MPEG audio.
void* GetLibrary() {
  static const std::unique_ptr<void, void (*)(void*)> library(LoadPrivateLibrary(kLibraryName),
                                                              [](void* loaded) { FreeSharedLibrary(loaded); });
  return library.get();
}

template <class Function>
Function* FindFunction(const char* name) {
  return reinterpret_cast<Function*>(FindSharedFunction(GetLibrary(), name));
}

// The header gives some functions other names, which the text must have too. Each is looked up once.
#define MPG123_TEXT(name) #name
#define MPG123(name)                                                              \
  ([] {                                                                           \
    static const auto function = FindFunction<decltype(name)>(MPG123_TEXT(name)); \
    return function;                                                              \
  }())

}  // namespace

// --- Files

int32_t binfileMStream::read(void* data, int32_t size) { return std::max(m_stream.Read(data, size), 0); }

int32_t binfileMStream::peek(void* data, int32_t size) {
  const int32_t count = read(data, size);
  m_stream.Seek(-count, MStream::FromCurrent);
  return count;
}

int64_t binfileMStream::seek(int64_t position) {
  m_stream.Seek(position, MStream::FromStart);
  return tell();
}

int64_t binfileMStream::tell() { return m_stream.GetPosition(); }
int64_t binfileMStream::length() { return m_stream.GetSize(); }

int32_t abinfile::read(void* data, int32_t size) {
  const int32_t count = m_file.read(data, static_cast<int32_t>(std::min<int64_t>(size, m_left)));
  m_left -= count;
  return count;
}

// --- Program streams

bool mpegsplitstream::open(binfile& file, uint8_t streamId) {
  m_file = &file;
  m_streamId = streamId;
  return NextPacket();
}

int32_t mpegsplitstream::read(void* data, int32_t size) {
  int32_t done = 0;
  while (done < size && (m_left > 0 || NextPacket())) {
    const int32_t count = m_file->read(static_cast<char*>(data) + done, std::min(size - done, m_left));
    if (count == 0) break;
    m_left -= count;
    done += count;
  }
  return done;
}

bool mpegsplitstream::Skip(int32_t count) {
  uint8_t skipped[256];
  for (int32_t piece; count > 0; count -= piece) {
    piece = std::min<int32_t>(count, sizeof(skipped));
    if (m_file->read(skipped, piece) != piece) return false;
  }
  return true;
}

int32_t mpegsplitstream::ReadStartCode() {
  uint8_t code[4];
  return m_file->read(code, 4) == 4 && code[0] == 0 && code[1] == 0 && code[2] == 1 ? code[3] : -1;
}

// The clock and the rate, which nobody needs. The first bits tell the two versions of MPEG apart.
bool mpegsplitstream::SkipPackHeader() {
  uint8_t header[10];
  if (m_file->read(header, 8) != 8) return false;
  if (header[0] >> 4 == 2) return true;
  return header[0] >> 6 == 1 && m_file->read(header + 8, 2) == 2 && Skip(header[9] & 7);
}

// Stuffing, buffer sizes and time stamps in front of the packet's data.
bool mpegsplitstream::SkipPacketHeader() {
  uint8_t byte;
  const auto next = [&] {
    --m_left;
    return m_left >= 0 && m_file->read(&byte, 1) == 1;
  };
  const auto skip = [&](int32_t count) {
    m_left -= count;
    return m_left >= 0 && Skip(count);
  };
  do {
    if (!next()) return false;
  } while (byte == 0xFF);
  if (byte >> 6 == 2) return skip(1) && next() && skip(byte);
  if (byte >> 6 == 1 && !(skip(1) && next())) return false;
  return byte >> 4 == 2 ? skip(4) : byte >> 4 == 3 ? skip(9) : byte == 0x0F;
}

// Goes to the data of the next packet of our stream.
bool mpegsplitstream::NextPacket() {
  constexpr int32_t kPack = 0xBA, kEnd = 0xB9;
  for (;;) {
    const int32_t code = ReadStartCode();
    if (code < 0 || code == kEnd) return false;
    if (code == kPack) {
      if (!SkipPackHeader()) return false;
      continue;
    }
    uint8_t length[2];
    if (m_file->read(length, 2) != 2) return false;
    m_left = length[0] << 8 | length[1];
    if (code == m_streamId) {
      if (!SkipPacketHeader()) return false;
      if (m_left > 0) return true;
    } else if (!Skip(m_left)) {
      return false;
    }
  }
}

// --- The decoder

ampegdecoder::ampegdecoder() : m_decoder(GetLibrary() ? MPG123(mpg123_new)(nullptr, nullptr) : nullptr) {}
ampegdecoder::~ampegdecoder() {
  if (m_decoder) MPG123(mpg123_delete)(m_decoder);
}

bool ampegdecoder::isInstalled() { return GetLibrary() != nullptr; }

bool ampegdecoder::open(binfile& input) {
  m_input = &input;
  // Encoders begin with a frame about the file. It counts as audio, else the first frame would not be at the start.
  constexpr long kFlags = MPG123_QUIET | MPG123_IGNORE_INFOFRAME;
  if (!m_decoder || MPG123(mpg123_param)(m_decoder, MPG123_ADD_FLAGS, kFlags, 0) != MPG123_OK ||
      MPG123(mpg123_format_none)(m_decoder) != MPG123_OK ||
      MPG123(mpg123_format2)(m_decoder, 0, MPG123_MONO | MPG123_STEREO, MPG123_ENC_SIGNED_16) != MPG123_OK ||
      MPG123(mpg123_open_feed)(m_decoder) != MPG123_OK) {
    return false;
  }
  if (read(nullptr, 0) != 0 || m_rate == 0) return false;
  // The decoder looks for the first frame behind other things too.
  if (MPG123(mpg123_framepos)(m_decoder) != 0) return false;
  // What is no audio between and behind the frames is passed over, however long it is; and frames of another form are
  // brought into that of the first.
  return MPG123(mpg123_param)(m_decoder, MPG123_RESYNC_LIMIT, -1, 0) == MPG123_OK &&
         MPG123(mpg123_format_none)(m_decoder) == MPG123_OK &&
         MPG123(mpg123_format)(m_decoder, m_rate, m_channels, MPG123_ENC_SIGNED_16) == MPG123_OK;
}

int32_t ampegdecoder::read(void* data, int32_t size) {
  uint8_t input[2048];
  int32_t fed = 0;
  for (;;) {
    size_t done = 0;
    const int result = MPG123(mpg123_decode)(m_decoder, input, fed, data, size, &done);
    fed = 0;
    if (result == MPG123_NEW_FORMAT && m_rate == 0) {
      long rate;
      int encoding;
      if (MPG123(mpg123_getformat)(m_decoder, &rate, &m_channels, &encoding) != MPG123_OK) return -1;
      m_rate = static_cast<int32_t>(rate);
      return 0;
    }
    if (done > 0 || result == MPG123_DONE) return static_cast<int32_t>(done);
    if (result == MPG123_NEED_MORE) {
      fed = m_input->read(input, sizeof(input));
      if (fed == 0) return 0;
    } else if (result != MPG123_OK && result != MPG123_NEW_FORMAT) {
      return -1;
    }
  }
}

}  // namespace mp3dec
