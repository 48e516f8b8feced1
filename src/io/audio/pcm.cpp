#include "io/audio/pcm.h"

#include <algorithm>
#include <cstring>
#include <type_traits>

#include "core/MException.h"
#include "core/streams/MStream.h"
#include "io/audio/MSampleData.h"

namespace {

template <class T>
T Load(const uint8_t* at) {
  T value;
  std::memcpy(&value, at, sizeof(value));
  return value;
}

// How a sample of each kind reads. Full scale is the largest positive number, so the lowest one lies just below -1.
constexpr auto kUnsigned8 = [](const uint8_t* at) { return static_cast<float>(*at - 127) * (1.0f / 127); };
constexpr auto kSigned8 = [](const uint8_t* at) { return static_cast<float>(static_cast<int8_t>(*at)) * (1.0f / 127); };
constexpr auto kSigned16 = [](const uint8_t* at) { return static_cast<float>(Load<int16_t>(at)) * (1.0f / 32767); };
constexpr auto kSigned16Big = [](const uint8_t* at) {
  return static_cast<float>(static_cast<int16_t>(__builtin_bswap16(Load<uint16_t>(at)))) * (1.0f / 32767);
};
constexpr auto kSigned24 = [](const uint8_t* at) {
  const int32_t sample = at[0] | at[1] << 8 | static_cast<int8_t>(at[2]) * 0x10000;
  return static_cast<float>(sample) * (1.0f / 8388607);
};
constexpr auto kSigned24Big = [](const uint8_t* at) {
  const int32_t sample = at[2] | at[1] << 8 | static_cast<int8_t>(at[0]) * 0x10000;
  return static_cast<float>(sample) * (1.0f / 8388607);
};
constexpr auto kSigned32 = [](const uint8_t* at) {
  return static_cast<float>(Load<int32_t>(at)) * (1.0f / 2147483647);
};
constexpr auto kSigned32Big = [](const uint8_t* at) {
  return static_cast<float>(static_cast<int32_t>(__builtin_bswap32(Load<uint32_t>(at)))) * (1.0f / 2147483647);
};
constexpr auto kFloat = [](const uint8_t* at) { return Load<float>(at); };

template <size_t Bytes, class Read>
void Convert(const uint8_t* data, int32_t channelCount, size_t frames, float* const* channels, size_t start,
             Read read) {
  const size_t step = channelCount * Bytes;
  for (int32_t channel = 0; channel < channelCount; ++channel) {
    const uint8_t* from = data + channel * Bytes;
    float* to = channels[channel] + start;
    for (size_t i = 0; i < frames; ++i) to[i] = read(from + i * step);
  }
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
  const auto convert = [&]<size_t Bytes>(std::integral_constant<size_t, Bytes>, auto little, auto big) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    if (format.isBigEndian) {
      Convert<Bytes>(bytes, format.channelCount, frames, channels, start, big);
    } else {
      Convert<Bytes>(bytes, format.channelCount, frames, channels, start, little);
    }
  };
  switch (format.bits) {
    case 8: return convert(std::integral_constant<size_t, 1>(), kUnsigned8, kSigned8);
    case 16: return convert(std::integral_constant<size_t, 2>(), kSigned16, kSigned16Big);
    case 24: return convert(std::integral_constant<size_t, 3>(), kSigned24, kSigned24Big);
    default:
      if (format.isFloat) return convert(std::integral_constant<size_t, 4>(), kFloat, kFloat);
      return convert(std::integral_constant<size_t, 4>(), kSigned32, kSigned32Big);
  }
}

bool ReadPCM(const PCMFormat& format, MStream& stream, size_t frames, float* const* channels) {
  // Small enough to stay in the processor's cache between reading and converting.
  uint8_t piece[32768];
  const size_t most = sizeof(piece) / format.FrameSize();
  for (size_t done = 0; done < frames;) {
    const size_t count = std::min(frames - done, most);
    const auto size = static_cast<int32_t>(count * format.FrameSize());
    if (stream.Read(piece, size) != size) return false;
    ConvertPCM(format, piece, count, channels, done);
    done += count;
  }
  return true;
}
