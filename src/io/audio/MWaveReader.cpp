/*
 * Walks the chunks of a RIFF stream up to the sample data, then converts the samples into the
 * float channels of a block. ReadHeader keeps the address of the stream, and ReadFormat and
 * ReadSamples go on reading from it, so ReadHeader comes first and the stream has to outlive the
 * reading. What ties the steps together is m_remaining, the sample bytes still to be read, from
 * which GetLength works out the frames.
 */
#include "io/audio/MWaveReader.h"

#include <algorithm>
#include <cstring>

#include "core/streams/MStream.h"
#include "io/audio/MSampleData.h"
#include "io/files/contents.h"

namespace {

// Copies bytes straight into the record, so its fields must lie as in the file, without padding,
// and in the machine's byte order.
template <class Record>
Record ReadOrThrow(MStream& stream, const char* message) {
  Record record;
  if (stream.Read(&record, sizeof(record)) != sizeof(record)) ThrowInvalidContents(message);
  return record;
}

struct Tag {
  char text[4];
  bool operator==(const char* other) const { return std::memcmp(text, other, sizeof(text)) == 0; }
};

}  // namespace

void MWaveReader::ReadHeader(MStream& stream) {
  struct RiffHeader {
    Tag riff;
    uint32_t size;
    Tag type;
  };
  m_stream = &stream;
  m_format = {};
  const auto header = ReadOrThrow<RiffHeader>(stream, "No WAVe header found.");
  if (header.riff != "RIFF") ThrowInvalidContents("The stream is not a RIFF standard file.");
  if (header.type != "WAVE") ThrowInvalidContents("Note a WAVe file.");

  for (;;) {
    const Tag tag = ReadOrThrow<Tag>(stream, "No chunk identifier found.");
    if (tag == "fmt ") {
      ReadFormat();
    } else if (tag == "data") {
      m_remaining = ReadOrThrow<int32_t>(stream, "No data chunk length found.");
      // The length is read as signed, so one of 2 GiB or more comes out negative and is refused
      // here.
      if (m_remaining <= 0) ThrowInvalidContents("Invalid data chunk length.");
      break;
    } else {
      const int64_t length = ReadOrThrow<uint32_t>(stream, "No unknown chunk length found.");
      // Chunks are padded to an even length: one of 5 bytes takes 6. The sum is made in 64 bits,
      // since 0xFFFFFFFF + 1 would wrap to 0 in 32.
      SkipBytes(stream, length + (length & 1));
    }
  }
  // ReadFormat refuses widths below 8, so 0 means that no format came before the data. GetLength
  // could not divide by the frame size then.
  if (m_format.bits == 0) ThrowInvalidContents("No format chunk found.");
}

void MWaveReader::ReadFormat() {
  struct FormatChunk {
    uint32_t length;
    uint16_t tag;
    uint16_t channelCount;
    uint32_t sampleRate;
    uint32_t byteRate;
    uint16_t blockAlignment;
    uint16_t bits;
  };
  enum : uint16_t { kIntegers = 1, kFloats = 3 };
  const auto chunk = ReadOrThrow<FormatChunk>(*m_stream, "No format chunk found.");
  if ((chunk.tag != kIntegers && chunk.tag != kFloats) || chunk.channelCount < 1 ||
      chunk.channelCount > MSampleData::kMaxChannels || chunk.sampleRate == 0 || chunk.bits < 8) {
    ThrowInvalidContents("Invalid WAVe file format tag contents.");
  }
  m_format = {chunk.bits, chunk.channelCount, chunk.tag == kFloats};
  m_format.Check();
  m_sampleRate = chunk.sampleRate;
  // A length below 16 stands for a very large one, and leads to the end.
  SkipBytes(*m_stream, static_cast<uint32_t>(chunk.length - 16));
}

void MWaveReader::ReadSamples(MSampleData& block) {
  if (m_remaining == 0) return block.Free();
  const int32_t frames = std::min(block.length, GetLength());
  if (!ReadPCM(m_format, *m_stream, frames, block.channels.data())) {
    ThrowInvalidContents("Could not load WAV samples.");
  }
  // With 1000 bytes left and frames of 4 bytes, a block of 100 frames leaves 600 bytes, and
  // GetLength then answers 150.
  m_remaining -= frames * static_cast<int32_t>(m_format.FrameSize());
}

void MSampleData::LoadWAV(MStream& stream) {
  Free();
  MWaveReader reader;
  reader.ReadHeader(stream);
  const PCMFormat& format = reader.GetFormat();
  bitsPerSample = format.bits;
  isFloatSource = format.isFloat;
  // The stream stands at the first sample now. A length that the stream can't fill is refused
  // before the block is prepared for it.
  if (CountBytesLeft(stream) < static_cast<int64_t>(format.FrameSize()) * reader.GetLength()) {
    ThrowInvalidContents("Could not load WAV samples.");
  }
  Prepare(format.channelCount, reader.GetSampleRate(), reader.GetLength(), false);
  reader.ReadSamples(*this);
}
