/*
 * Turns samples that lie interleaved in a file or in memory into one float array for each channel.
 * ReadPCM takes the stream piece by piece and hands each piece to ConvertPCM, which picks a
 * conversion loop for the format. The format should have passed Check before: its frame size
 * serves as a divisor, and widths other than 8, 16 and 24 are converted as 32 bits. The caller
 * provides the channels, with room for all frames from the start position on.
 */
#include "io/audio/pcm.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <type_traits>

#include "core/MException.h"
#include "core/streams/MStream.h"
#include "io/audio/MSampleData.h"
#include "vector/simd.h"

namespace {

// Full scale is the largest positive number, so the lowest one lies just below -1.
template <int32_t Bits>
constexpr float kScale = 1.0f / static_cast<float>((int64_t{1} << (Bits - 1)) - 1);

template <int32_t Bits, bool IsBig>
float ReadInteger(const uint8_t* at) {
  if constexpr (Bits == 8) {
    return static_cast<float>(IsBig ? static_cast<int8_t>(*at) : *at - 127) * kScale<Bits>;
  } else if constexpr (Bits == 24) {
    // The highest byte is widened with its sign and the others are laid below it: FF FF FE,
    // highest first, gives -65536 | 0xFFFE = -2.
    const int32_t sample = at[IsBig ? 2 : 0] | at[1] << 8 | static_cast<int8_t>(at[IsBig ? 0 : 2]) * 0x10000;
    return static_cast<float>(sample) * kScale<Bits>;
  } else {
    std::conditional_t<Bits == 16, int16_t, int32_t> sample;
    // Copied, because a sample may lie at an address that its type doesn't allow.
    std::memcpy(&sample, at, sizeof(sample));
    // The swapped bits go back into the signed type, so FF FE is -2 and not 65534.
    if constexpr (IsBig) sample = Bits == 16 ? __builtin_bswap16(sample) : __builtin_bswap32(sample);
    return static_cast<float>(sample) * kScale<Bits>;
  }
}

float ReadFloat(const uint8_t* at) {
  float sample;
  std::memcpy(&sample, at, sizeof(sample));
  // Infinities and NaN become silence, else they would spread through all later sums. Finite
  // values beyond full scale are kept.
  return std::isfinite(sample) ? sample : 0.0f;
}

// The reading function is a template argument, so the compiler can build it into the loop instead
// of calling it for each sample.
template <float (*Read)(const uint8_t*)>
void Convert(const PCMFormat& format, const uint8_t* data, size_t frames, float* const* channels, size_t start) {
  const size_t step = format.FrameSize();
  for (int32_t channel = 0; channel < format.channelCount; ++channel) {
    // In 16-bit stereo the second channel begins at byte 2, and its samples follow every 4 bytes.
    const uint8_t* from = data + channel * (format.bits / 8);
    float* to = channels[channel] + start;
    for (size_t i = 0; i < frames; ++i) to[i] = Read(from + i * step);
  }
}

template <int32_t Bits>
constexpr auto ConvertIntegers(bool isBig) {
  // Makes the choice of byte order once for a whole run, not for each sample.
  return isBig ? Convert<ReadInteger<Bits, true>> : Convert<ReadInteger<Bits, false>>;
}

}  // namespace

void PCMFormat::Check() const {
  if (channelCount < 1 || channelCount > MSampleData::kMaxChannels) {
    throw MException("", "Index out of range.", MExceptionGeneral);
  }
  if (bits != 8 && bits != 16 && bits != 24 && bits != 32) {
    throw MException("", "Invalid source bitrate.", MExceptionGeneral);
  }
}

void ConvertPCM(const PCMFormat& format, const void* data, size_t frames, float* const* channels, size_t start) {
  if (format.channelCount == 1 && !format.isBigEndian && !format.isFloat && format.bits % 16 == 0) {
    // All samples lie next to each other.
    float* const to = channels[0] + start;
    const auto count = static_cast<int32_t>(frames);
    if (format.bits == 16) {
      SimdConvert16sTo32f(static_cast<const int16_t*>(data), to, count);
    } else {
      SimdConvert32sTo32f(static_cast<const int32_t*>(data), to, count);
    }
    // The integers already stand in the target as floats. The factor is that of ReadInteger, so a
    // sample gets the same value here as in a stereo file.
    SimdMulConstInPlace32f(format.bits == 16 ? kScale<16> : kScale<32>, to, count);
    return;
  }
  const auto convert = format.bits == 8    ? ConvertIntegers<8>(format.isBigEndian)
                       : format.bits == 16 ? ConvertIntegers<16>(format.isBigEndian)
                       : format.bits == 24 ? ConvertIntegers<24>(format.isBigEndian)
                       : format.isFloat    ? Convert<ReadFloat>
                                           : ConvertIntegers<32>(format.isBigEndian);
  convert(format, static_cast<const uint8_t*>(data), frames, channels, start);
}

bool ReadPCM(const PCMFormat& format, MStream& stream, size_t frames, float* const* channels) {
  // Small enough to stay in the processor's cache between reading and converting.
  uint8_t piece[32768];
  // Only whole frames, so none is split between two reads: frames of 6 bytes give 5461 in a piece,
  // or 32766 bytes.
  const size_t most = sizeof(piece) / format.FrameSize();
  for (size_t done = 0; done < frames;) {
    const size_t count = std::min(frames - done, most);
    const auto size = static_cast<int32_t>(count * format.FrameSize());
    // The frames converted so far stay in the channels, and the caller decides what a short stream
    // means.
    if (stream.Read(piece, size) != size) return false;
    ConvertPCM(format, piece, count, channels, done);
    done += count;
  }
  return true;
}
