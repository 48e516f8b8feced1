#include "io/audio/MSampleData.h"

#include <algorithm>
#include <cmath>

#include "core/MException.h"
#include "io/audio/pcm.h"

void MSampleData::Allocate(int32_t newChannelCount, int64_t newLength) {
  if (newChannelCount == channelCount && newLength == length) return;
  Free();
  if (newChannelCount < 0 || newChannelCount > kMaxChannels || newLength < 0 || newLength > INT32_MAX) {
    throw MException("", "Index out of range.", MExceptionGeneral);
  }
  std::array<std::unique_ptr<float[], Release>, kMaxChannels> blocks;
  const size_t last = static_cast<size_t>(newLength) + 1;
  for (int32_t i = 0; i < newChannelCount; ++i) {
    blocks[i].reset(static_cast<float*>(MemoryAllocate((last + 1) * sizeof(float))));
    blocks[i][0] = blocks[i][last] = 0;
  }
  m_blocks = std::move(blocks);
  for (int32_t i = 0; i < newChannelCount; ++i) channels[i] = m_blocks[i].get() + 1;
  channelCount = newChannelCount;
  length = validLength = static_cast<int32_t>(newLength);
}

void MSampleData::Prepare(int32_t newChannelCount, double newSampleRate, int64_t newLength, bool clear) {
  if (newChannelCount != channelCount || newLength != length || std::abs(newSampleRate - sampleRate) >= 1e-50) {
    Free();
    sampleRate = newSampleRate;
    Allocate(newChannelCount, newLength);
  }
  if (!clear) return;
  for (float* channel : channels) {
    if (channel) std::fill_n(channel, length, 0.0f);
  }
}

void MSampleData::Free() {
  channels = {};
  m_blocks = {};
  length = validLength = 0;
}

void MSampleData::ShareRange(MSampleData& other, int32_t maximumLength, int32_t firstSample) {
  Free();
  firstSample = std::clamp(firstSample, 0, other.length);
  channelCount = other.channelCount;
  sampleRate = other.sampleRate;
  length = validLength = std::clamp(maximumLength, 0, other.length - firstSample);
  for (int32_t i = 0; i < kMaxChannels; ++i) {
    if (other.channels[i]) channels[i] = other.channels[i] + firstSample;
  }
  if (firstSample == 0) {
    m_blocks = std::move(other.m_blocks);
    other.Free();
  }
}

void MSampleData::CopyFrom(const MSampleData& other) {
  if (this == &other) return;
  Free();
  sampleRate = other.sampleRate;
  peakLevel = other.peakLevel;
  bitsPerSample = other.bitsPerSample;
  isFloatSource = other.isFloatSource;
  Allocate(other.channelCount, other.length);
  for (int32_t i = 0; i < kMaxChannels; ++i) {
    if (channels[i] && other.channels[i]) std::copy_n(other.channels[i], length, channels[i]);
  }
}

void MSampleData::LoadInterleavedPCM(const void* data, size_t byteCount, int32_t bits, int32_t newChannelCount,
                                     bool isFloat) {
  const PCMFormat format = {bits, newChannelCount, isFloat};
  format.Check();
  const size_t frames = byteCount / format.FrameSize();
  Allocate(newChannelCount, static_cast<int64_t>(frames));
  ConvertPCM(format, data, frames, channels.data(), 0);
}
