// The reader of VAF files, the system's own format: a header, then all samples of the first channel, all of the second,
// and so on, as 32-bit integers whose full scale is the peak level.
#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/streams/MStream.h"
#include "io/audio/MSampleData.h"
#include "io/files/contents.h"

void MSampleData::LoadVAF(MStream& stream) {
  struct Header {
    char magic[4];
    uint8_t reserved1[32];
    int32_t sampleRate;
    int32_t channelCount;
    int32_t length;
    float peakLevel;
    uint8_t reserved2[8];
  } header;
  static_assert(sizeof(Header) == 60);

  Free();
  if (stream.Read(&header, sizeof(header)) != sizeof(header)) ThrowInvalidContents("No VAF header found.");
  if (std::memcmp(header.magic, "VAF1", 4) != 0 || header.sampleRate <= 0 || header.channelCount <= 0 ||
      header.channelCount > kMaxChannels || header.length <= 0) {
    ThrowInvalidContents("Invalid VAF header.");
  }
  if (CountBytesLeft(stream) / (4 * header.channelCount) < header.length) {
    ThrowInvalidContents("Could not load samples.");
  }
  sampleRate = header.sampleRate;
  bitsPerSample = 32;
  peakLevel = std::isfinite(header.peakLevel) ? header.peakLevel : 0;
  const double scale = peakLevel / 2147483647.0;
  Allocate(header.channelCount, header.length);

  int32_t piece[4096];
  for (int32_t channel = 0; channel < channelCount; ++channel) {
    for (int32_t done = 0, count; done < length; done += count) {
      count = std::min<int32_t>(length - done, std::size(piece));
      const auto size = static_cast<int32_t>(count * sizeof(*piece));
      if (stream.Read(piece, size) != size) ThrowInvalidContents("Could not load samples.");
      std::transform(piece, piece + count, channels[channel] + done,
                     [&](int32_t sample) { return static_cast<float>(sample * scale); });
    }
  }
}
