// Samples as files keep them: numbers of some width, the channels of a frame next to each other.
#pragma once

#include <cstddef>
#include <cstdint>

class MStream;

struct PCMFormat {
  int32_t bits = 0;          // 8, 16, 24 or 32
  int32_t channelCount = 0;  // 1 to 8
  bool isFloat = false;      // for 32 bits: the samples are taken as they are
  bool isBigEndian = false;  // 8-bit samples are then signed, otherwise not

  size_t FrameSize() const { return static_cast<size_t>(bits / 8 * channelCount); }
  // Throws when the samples cannot be converted.
  void Check() const;
};

// Writes frames to the channels, from sample `start` on.
void ConvertPCM(const PCMFormat& format, const void* data, size_t frames, float* const* channels, size_t start);

// The same from a stream. Answers false when it ends early.
bool ReadPCM(const PCMFormat& format, MStream& stream, size_t frames, float* const* channels);
