// The reader of AIFF files. All their numbers are big-endian.
#include "io/audio/aiff.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/streams/MStream.h"
#include "io/audio/MSampleData.h"
#include "io/audio/pcm.h"
#include "io/files/contents.h"

namespace {

// Puts the number together byte by byte, so the machine's own byte order doesn't matter: AC 44
// gives 44100.
uint16_t Big16(const uint8_t* at) { return static_cast<uint16_t>(at[0] << 8 | at[1]); }
uint32_t Big32(const uint8_t* at) { return static_cast<uint32_t>(Big16(at)) << 16 | Big16(at + 2); }

bool IsTag(const uint8_t* at, const char* tag) { return std::memcmp(at, tag, 4) == 0; }

}  // namespace

double ExtendedToDouble(const uint8_t bytes[10]) {
  // The top bit is the sign, and the other 15 are the exponent with 16383 added. The mantissa
  // holds its leading 1, so its lowest bit counts 2^-63. For 40 0E AC 44 and zeros, the exponent
  // is 16398 - 16383 = 15, and 0xAC44 * 2^48 * 2^(15 - 63) is 44100.
  const int exponent = Big16(bytes) & 0x7FFF;
  const uint64_t mantissa = static_cast<uint64_t>(Big32(bytes + 2)) << 32 | Big32(bytes + 6);
  const double magnitude =
      exponent == 0x7FFF ? INFINITY : std::ldexp(static_cast<double>(mantissa), exponent - 16383 - 63);
  return bytes[0] & 0x80 ? -magnitude : magnitude;
}

void MSampleData::LoadAIFF(MStream& stream) {
  Free();
  // Zeros stand in for bytes that a short stream doesn't deliver. The tag is compared before the
  // count, so a stream of another kind is named as such even when it is short.
  uint8_t header[12] = {};
  const int32_t read = stream.Read(header, sizeof(header));
  if (!IsTag(header, "FORM")) ThrowInvalidContents("The stream is not an AIFF standard file.");
  if (read != sizeof(header)) MStream::RaiseReadError();
  if (!IsTag(header + 8, "AIFF")) ThrowInvalidContents("The stream is not an AIFF standard file.");

  // The samples mean nothing before the format is known, and their chunk may come first.
  PCMFormat format = {.isBigEndian = true};
  int64_t samplesAt = -1;
  int64_t samplesLength = 0;
  // Goes on until both chunks have been seen, in either order.
  while (format.bits == 0 || samplesAt < 0) {
    uint8_t chunk[8];
    stream.ReadExactly(chunk, sizeof(chunk));
    const int64_t length = Big32(chunk + 4);
    const int64_t start = stream.GetPosition();
    if (IsTag(chunk, "COMM")) {
      uint8_t common[18];
      stream.ReadExactly(common, sizeof(common));
      format.channelCount = Big16(common);
      format.bits = Big16(common + 6);
      // Rounds to the nearest whole rate: 22254.54 becomes 22255. An infinite rate fails the range
      // test below.
      const double rate = std::floor(ExtendedToDouble(common + 8) + 0.5);
      if (format.channelCount < 1 || format.channelCount > kMaxChannels || format.bits < 8 ||
          !(rate >= 1 && rate <= INT32_MAX)) {
        ThrowInvalidContents("The stream is not an AIFF standard file.");
      }
      format.Check();
      channelCount = format.channelCount;
      bitsPerSample = format.bits;
      isFloatSource = false;
      sampleRate = rate;
    } else if (IsTag(chunk, "SSND")) {
      uint8_t layout[8];  // where the samples begin behind it, and the size of blocks that nobody uses
      stream.ReadExactly(layout, sizeof(layout));
      const int64_t offset = Big32(layout);
      samplesAt = start + 8 + offset;
      // The 8 bytes of layout and the offset count towards the chunk's length. An offset that is
      // too large makes this negative, which is refused behind the loop.
      samplesLength = length - 8 - offset;
    }
    // Counted from the chunk's start, so it doesn't matter how much of the chunk was read. The
    // seek stops at the end of the stream, where the last padding byte may be lacking.
    const int64_t next = start + length + (length & 1);
    if (samplesAt < 0 || format.bits == 0) stream.Seek(std::min(next, stream.GetSize()), MStream::FromStart);
  }

  // When samplesAt lies behind the end, the difference is negative and even a length of 0 is
  // refused.
  if (samplesLength < 0 || samplesLength > stream.GetSize() - samplesAt) {
    ThrowInvalidContents("Could not load AIFF samples.");
  }
  stream.Seek(samplesAt, MStream::FromStart);
  // Bytes that make no whole frame are dropped: 10 bytes with frames of 4 give 2 frames.
  const int64_t frames = samplesLength / static_cast<int64_t>(format.FrameSize());
  Allocate(format.channelCount, frames);
  if (!ReadPCM(format, stream, frames, channels.data())) ThrowInvalidContents("Could not load AIFF samples.");
}
