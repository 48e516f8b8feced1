// The reader of MPEG audio files. They come bare, between tags, in a RIFF file or in an MPEG program stream.
#include <algorithm>
#include <cstring>
#include <memory>
#include <vector>

#include "core/MException.h"
#include "core/streams/MStream.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "io/audio/MSampleData.h"
#include "io/audio/mp3dec.h"
#include "io/audio/pcm.h"
#include "io/files/contents.h"

namespace {

// What has been decoded lies in pieces, and each goes when its samples are converted: a long sound fills the memory
// once.
struct Piece {
  // 1 MiB, or 262144 frames of 16-bit stereo.
  static constexpr int32_t kSize = 1 << 20;

  int32_t GetSpace() const { return kSize - size; }

  // Left without initial values, because only the first size bytes are ever converted.
  std::unique_ptr<char[]> bytes = std::make_unique_for_overwrite<char[]>(kSize);
  int32_t size = 0;
};
constexpr int32_t kMostAtOnce = 65536;  // more than any frame of the file stands for

constexpr char kInvalidHeader[] = "Invalid MPEG header in WAVe file.";

// Leaves the file at the contents of the RIFF file's data chunk and answers their length.
int64_t FindWaveData(mp3dec::binfileMStream& file) {
  // Passes over the RIFF header: two tags with a length between them.
  file.seek(file.tell() + 12);
  for (;;) {
    struct {
      char tag[4];
      int32_t length;
    } chunk;
    // With negative lengths refused, each round moves at least 8 bytes on, so the search comes to
    // an end.
    if (file.read(&chunk, sizeof(chunk)) != sizeof(chunk) || chunk.length < 0) ThrowInvalidContents(kInvalidHeader);
    if (std::memcmp(chunk.tag, "data", 4) == 0) return chunk.length;
    const int64_t next = file.tell() + chunk.length + (chunk.length & 1);
    if (next > file.length()) ThrowInvalidContents(kInvalidHeader);
    file.seek(next);
  }
}

// Where the audio ends: before the tag in the last 128 bytes, when there is one.
int64_t FindEnd(mp3dec::binfileMStream& file) {
  const int64_t position = file.tell();
  const int64_t tagAt = file.length() - 128;
  // Less than 128 bytes are left, so no tag can lie behind the position.
  if (tagAt < position) return file.length();
  char tag[3] = {};
  file.seek(tagAt);
  file.read(tag, sizeof(tag));
  // The caller goes on reading from where the audio begins.
  file.seek(position);
  return std::memcmp(tag, "TAG", 3) == 0 ? tagAt : file.length();
}

// Moves on byte by byte, over 1024 bytes at most, and leaves the file at the first match. When
// there is none it reports nothing, and opening the decoder decides.
void SkipToFrame(mp3dec::binfileMStream& file) {
  for (int32_t skipped = 0; skipped < 1024; ++skipped) {
    uint8_t sync[2];
    if (file.peek(sync, 2) != 2) return;
    const int32_t word = sync[0] << 8 | sync[1];
    // A frame begins with twelve set bits; sixteen are taken for filling. In 00 FF FB the first
    // pair is 0x00FF and is passed over, and the second, 0xFFFB, matches.
    if (word >= 0xFFF0 && word != 0xFFFF) return;
    file.seek(file.tell() + 1);
  }
}

}  // namespace

void MSampleData::LoadMPEG(MStream& stream) {
  Free();
  mp3dec::binfileMStream file(stream);
  mp3dec::mpegsplitstream split;
  int64_t end = file.length();
  bool isSplit = false;

  uint8_t head[10] = {};
  file.peek(head, sizeof(head));
  // The length is given because a tag may hold zero bytes, at which a string comparison would
  // stop.
  const auto begins = [&](const char* tag, size_t length) { return std::memcmp(head, tag, length) == 0; };
  const auto skip = [&](int64_t length) {
    if (length < 0 || length > file.length() - file.tell()) ThrowInvalidContents(kInvalidHeader);
    file.seek(file.tell() + length);
  };
  if (begins("\0\0\1\xBA", 4)) {
    if (!split.open(file, 0xC0)) ThrowInvalidContents("MPEG stream header error.");
    isSplit = true;
  } else if (begins("RIFF", 4)) {
    const int64_t length = FindWaveData(file);
    end = std::min(end, file.tell() + length);
  } else {
    if (begins("INFO", 4)) {
      skip(8 + int64_t{static_cast<int32_t>(head[4] << 24 | head[5] << 16 | head[6] << 8 | head[7])});
    } else if (begins("ID3", 3)) {
      // The size has 7 bits in each byte and leaves out the 10 bytes of the tag's head: 00 00 02
      // 01 is 2 * 128 + 1 = 257, so 267 bytes are skipped.
      skip(10 + (head[6] << 21 | head[7] << 14 | head[8] << 7 | head[9]));
    } else if (head[0] != 0xFF || head[1] < 0xF0) {
      SkipToFrame(file);
    }
    // Comes after the skipping, because FindEnd looks for a closing tag only behind the current
    // position.
    end = FindEnd(file);
  }
  mp3dec::abinfile part(file, end - file.tell());

  // Asked before the decoder is opened, so that a lacking library gets its own message instead of
  // the general one.
  if (!mp3dec::ampegdecoder::isInstalled()) {
    throw MException("",
                     Format(Translate("MP3 files can't be read without the library \"{0}\"."), mp3dec::kLibraryName),
                     MExceptionGeneral);
  }
  mp3dec::ampegdecoder decoder;
  // A program stream is read through its packets. The part, which then goes unused, has read
  // nothing from the file yet.
  if (!decoder.open(isSplit ? static_cast<mp3dec::binfile&>(split) : part)) {
    ThrowInvalidContents("Error initializing MPEG decoder.");
  }
  std::vector<Piece> pieces;
  size_t frames = 0;
  const PCMFormat format = {.bits = 16, .channelCount = decoder.channels()};
  while (true) {
    // A new piece is begun while the old one still has some room, so the decoder always gets space
    // for a whole frame.
    if (pieces.empty() || pieces.back().GetSpace() < kMostAtOnce) pieces.emplace_back();
    Piece& piece = pieces.back();
    const int32_t count = decoder.read(piece.bytes.get() + piece.size, piece.GetSpace());
    if (count < 0) ThrowInvalidContents("Error decompressing MPEG stream.");
    if (count == 0) break;
    piece.size += count;
    frames += count / format.FrameSize();
  }
  sampleRate = decoder.rate();
  bitsPerSample = 16;
  Allocate(format.channelCount, static_cast<int64_t>(frames));
  // Goes from the last piece to the first, so each can be dropped from the end of the list once
  // converted. Counting down gives each piece its start: with pieces of 300 and 200 frames, the
  // total of 500 falls to 300 for the second and to 0 for the first.
  for (; !pieces.empty(); pieces.pop_back()) {
    const size_t count = pieces.back().size / format.FrameSize();
    ConvertPCM(format, pieces.back().bytes.get(), count, channels.data(), frames -= count);
  }
}
