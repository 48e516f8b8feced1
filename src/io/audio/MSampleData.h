// A block of audio: up to 8 channels of float samples at one rate, as the system loads it from files to analyse or
// play.
//
//   MSampleData sound;
//   sound.LoadFromFile(path);
//   Analyse(sound.channels[0], sound.length, sound.sampleRate);
//
// Full scale is 1. Each channel has a 0 in front of its first and one behind its last sample, so that interpolation may
// read one sample too far. One thread at a time fills or reads a block.
#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "core/containers/MUserData.h"
#include "core/memory.h"
#include "core/text/MString.h"

class MStream;

class MSampleData {
 public:
  static constexpr int32_t kMaxChannels = 8;

  MSampleData() = default;
  MSampleData(const MSampleData&) = delete;
  MSampleData& operator=(const MSampleData&) = delete;

  std::array<float*, kMaxChannels> channels = {};  // null beyond the channel count
  int32_t length = 0;                              // samples a channel
  double sampleRate = 44100;
  int32_t channelCount = 1;
  float peakLevel = 0;         // as the file states it; 0 when it states none
  int32_t validLength = 0;     // the length of the last allocation
  int32_t bitsPerSample = 16;  // of the file that the samples come from
  bool isFloatSource = true;   // whether that file held floating-point samples
  MString name;
  MUserDataTable<8> userData;  // what others attach to the block

  // --- Memory

  // Makes room for samples, which are undefined at first. A block of that shape keeps what it has.
  void Allocate(int32_t newChannelCount, int64_t newLength);
  // The same for a rate too. With `clear` all samples are 0.
  void Prepare(int32_t newChannelCount, double newSampleRate, int64_t newLength, bool clear);
  void Free();

  // From the first sample on, takes the other block's samples over and leaves it without any. From a later one, this
  // becomes a view of the other block's samples and must not outlive them.
  void ShareRange(MSampleData& other, int32_t maximumLength, int32_t firstSample);
  void CopyFrom(const MSampleData& other);

  // Fills the block with little-endian samples of 8 (unsigned), 16, 24 or 32 bits, channel by channel in each frame.
  void LoadInterleavedPCM(const void* data, size_t byteCount, int32_t bits, int32_t newChannelCount, bool isFloat);

  // --- Files. Every reader replaces the contents of the block, and throws for a file that is not its own or damaged.

  // Chooses the reader by the extension, or tries them all.
  void LoadFromFile(const MString& fileName);

  void LoadWAVFile(const MString& fileName) { LoadFile(fileName, &MSampleData::LoadWAV); }
  void LoadAIFFFile(const MString& fileName) { LoadFile(fileName, &MSampleData::LoadAIFF); }
  void LoadVAFFile(const MString& fileName) { LoadFile(fileName, &MSampleData::LoadVAF); }
  void LoadFLACFile(const MString& fileName) { LoadFile(fileName, &MSampleData::LoadFLAC); }
  void LoadMPEGFile(const MString& fileName) { LoadFile(fileName, &MSampleData::LoadMPEG); }

  void LoadWAV(MStream& stream);
  void LoadAIFF(MStream& stream);
  void LoadVAF(MStream& stream);
  void LoadFLAC(MStream& stream);
  void LoadMPEG(MStream& stream);

 private:
  struct Release {
    void operator()(float* block) const { MemoryFree(block); }
  };
  void LoadFile(const MString& fileName, void (MSampleData::*reader)(MStream&));

  // The memory behind the channels; a view has none.
  std::array<std::unique_ptr<float[], Release>, kMaxChannels> m_blocks;
};
