// Reads a RIFF/WAVE file into a sample block: first the header, then the samples.
#pragma once

#include <cstdint>

#include "io/audio/pcm.h"

class MSampleData;
class MStream;

class MWaveReader {
 public:
  // Leaves the stream at the first sample.
  void ReadHeader(MStream& stream);
  // Fills the block, which has the channels that the header tells of and at most its length.
  void ReadSamples(MSampleData& block);

  const PCMFormat& GetFormat() const { return m_format; }
  uint32_t GetSampleRate() const { return m_sampleRate; }
  int32_t GetLength() const { return m_remaining / static_cast<int32_t>(m_format.FrameSize()); }

 private:
  void ReadFormat();

  MStream* m_stream = nullptr;
  PCMFormat m_format = {};
  uint32_t m_sampleRate = 0;
  int32_t m_remaining = 0;  // bytes of samples
};
