/*
 * Manages the memory of a block of samples and fills it from raw PCM or from files. Allocate makes
 * the memory for Prepare, CopyFrom and LoadInterleavedPCM, Free lets go of it, and ShareRange
 * takes it from another block or only points into it. The pointers in `channels` lie inside the
 * memory that `m_blocks` owns, or inside another block's for a view, so both must change together.
 * LoadFromFile chooses a reader, which LoadFile runs on the opened stream.
 */
#include "io/audio/MSampleData.h"

#include <algorithm>
#include <cmath>

#include "core/MException.h"
#include "core/text/MFormat.h"
#include "core/text/MLocale.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "core/text/shownPath.h"
#include "io/audio/pcm.h"
#include "io/streams/MStdFileStream.h"
#include "platform/memory.h"

void MSampleData::Allocate(int32_t newChannelCount, int64_t newLength) {
  if (newChannelCount == channelCount && newLength == length) return;
  Free();
  // The old samples are already gone here, so a refused shape leaves the block without any.
  if (newChannelCount < 0 || newChannelCount > kMaxChannels || newLength < 0 || newLength > INT32_MAX) {
    throw MException("", "Index out of range.", MExceptionGeneral);
  }
  // Collected in a local array first: should the loop throw, what it has allocated is freed and
  // the members stay empty.
  std::array<std::unique_ptr<float[], Release>, kMaxChannels> blocks;
  // The index of the closing 0. A length of 4 takes 6 floats: zeros at 0 and 5, samples at 1 to 4.
  const size_t last = static_cast<size_t>(newLength) + 1;
  for (int32_t i = 0; i < newChannelCount; ++i) {
    const size_t size = (last + 1) * sizeof(float);
    blocks[i].reset(static_cast<float*>(MemoryAllocate(size)));
    PreferLargePages(blocks[i].get(), size);
    blocks[i][0] = blocks[i][last] = 0;
  }
  m_blocks = std::move(blocks);
  // Steps over the leading 0, so that index -1 and index `length` of a channel are both readable.
  for (int32_t i = 0; i < newChannelCount; ++i) channels[i] = m_blocks[i].get() + 1;
  channelCount = newChannelCount;
  length = validLength = static_cast<int32_t>(newLength);
}

void MSampleData::Prepare(int32_t newChannelCount, double newSampleRate, int64_t newLength, bool clear) {
  // The tolerance is so small that practically every change of the rate counts. Free sets the
  // length to 0, without which Allocate would keep the old samples when only the rate differs.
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

// Keeps the channel count, the rate and the other descriptions. A view owns no memory, so here it
// only loses its pointers.
void MSampleData::Free() {
  channels = {};
  m_blocks = {};
  length = validLength = 0;
}

void MSampleData::ShareRange(MSampleData& other, int32_t maximumLength, int32_t firstSample) {
  Free();
  // Limited before the length is worked out, so that the rest can't be negative. With 1000
  // samples, a start at 900 and a maximum of 500, the length becomes 100.
  firstSample = std::clamp(firstSample, 0, other.length);
  channelCount = other.channelCount;
  sampleRate = other.sampleRate;
  length = validLength = std::clamp(maximumLength, 0, other.length - firstSample);
  for (int32_t i = 0; i < kMaxChannels; ++i) {
    if (other.channels[i]) channels[i] = other.channels[i] + firstSample;
  }
  // Moving the owners doesn't move the memory, so the pointers set above stay valid. Freeing the
  // other block then clears its pointers and length.
  if (firstSample == 0) {
    m_blocks = std::move(other.m_blocks);
    other.Free();
  }
}

void MSampleData::CopyFrom(const MSampleData& other) {
  // Otherwise Free would drop the samples that are to be copied.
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

// Checks the format before its frame size serves as the divisor and before the old samples go. An
// incomplete last frame is dropped: with frames of 4 bytes, 10 bytes give 2. The rate and the
// description of the source are left to the caller.
void MSampleData::LoadInterleavedPCM(const void* data, size_t byteCount, int32_t bits, int32_t newChannelCount,
                                     bool isFloat) {
  const PCMFormat format = {bits, newChannelCount, isFloat};
  format.Check();
  const size_t frames = byteCount / format.FrameSize();
  Allocate(newChannelCount, static_cast<int64_t>(frames));
  ConvertPCM(format, data, frames, channels.data(), 0);
}

// The stream is open only while the reader runs, so a reader can't keep it for later.
void MSampleData::LoadFile(const MString& fileName, void (MSampleData::*reader)(MStream&)) {
  MStdFileStream file(fileName, MStdFileStream::ForReading);
  (this->*reader)(file);
}

void MSampleData::LoadFromFile(const MString& fileName) {
  // The order of the rows is also the order in which the readers are tried for an unknown
  // extension.
  constexpr struct {
    const char* extension;
    void (MSampleData::*load)(const MString&);
  } kReaders[] = {
      {"wav", &MSampleData::LoadWAVFile},   {"aif", &MSampleData::LoadAIFFFile}, {"vaf", &MSampleData::LoadVAFFile},
      {"flac", &MSampleData::LoadFLACFile}, {"mp3", &MSampleData::LoadMPEGFile},
  };
  MString extension = GetFileExtension(fileName);
  // "aiff", "aifc" ...
  if (MLocale::CompareNoCase(extension.Mid(0, 3), "aif") == 0) extension = "aif";

  const auto* reader = std::find_if(std::begin(kReaders), std::end(kReaders), [&](const auto& candidate) {
    return MLocale::CompareNoCase(extension, candidate.extension) == 0;
  });
  // A known extension settles the choice: if its reader throws, the exception goes to the caller
  // and no other reader is tried.
  if (reader != std::end(kReaders)) {
    (this->*reader->load)(fileName);
  } else {
    // Stops at the first reader that doesn't throw. Each attempt opens the file anew through
    // LoadFile, so none depends on where the previous one stopped.
    const bool isLoaded = std::any_of(std::begin(kReaders), std::end(kReaders), [&](const auto& candidate) {
      try {
        (this->*candidate.load)(fileName);
        return true;
      } catch (const MException&) {
        return false;
      }
    });
    if (!isLoaded)
      throw MException("", Format(Translate("Unknown audio format {0}."), ToShownPath(fileName)), MExceptionGeneral);
  }
  // Holds for both ways above: a reader may accept a file that has no samples.
  if (length < 1) throw MException("", "Empty audio file.", MExceptionGeneral);
}
