// The reader of FLAC files, over libFLAC.
#include <FLAC/stream_decoder.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "core/MException.h"
#include "core/streams/MStream.h"
#include "io/audio/MSampleData.h"
#include "io/files/contents.h"

namespace {

// What the decoder's callbacks work on. They run below C frames, so no exception leaves them: they tell the decoder to
// stop instead.
struct FLACLoadContext {
  explicit FLACLoadContext(MStream& stream) : source(stream) {}

  MStream& source;
  // Grows frame by frame in Write. Its length, not totalSamples, decides how long the loaded sound
  // is.
  std::array<std::vector<float>, MSampleData::kMaxChannels> channels;
  uint64_t totalSamples = 0;
  uint32_t sampleRate = 0;
  // This and its neighbours stay 0 until ReadMetadata has run, and LoadFLAC takes those zeros for
  // a failed load.
  uint32_t channelCount = 0;
  uint32_t bitsPerSample = 0;
};

// Finds the context behind the client pointer and runs the body on it. Whatever the body throws
// ends here and becomes the failure value, whose type is also the callback's result type.
template <class Result, class Body>
Result Guarded(void* client, Result failure, Body body) noexcept {
  try {
    return body(*static_cast<FLACLoadContext*>(client));
  } catch (...) {
    return failure;
  }
}

FLAC__StreamDecoderReadStatus Read(const FLAC__StreamDecoder*, FLAC__byte* data, size_t* size, void* client) {
  return Guarded(client, FLAC__STREAM_DECODER_READ_STATUS_ABORT, [&](FLACLoadContext& context) {
    // A request for no bytes could never get the decoder further, so it ends the decoding.
    if (*size == 0) return FLAC__STREAM_DECODER_READ_STATUS_ABORT;
    // MStream counts in 32 bits. A larger request is cut down, which does no harm, as the decoder
    // asks again for what it lacks.
    const int32_t read = context.source.Read(data, static_cast<int32_t>(std::min<size_t>(*size, INT32_MAX)));
    *size = std::max(read, 0);
    // A negative count is handled like 0, as the end of the stream.
    return read > 0 ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
  });
}

FLAC__StreamDecoderSeekStatus Seek(const FLAC__StreamDecoder*, FLAC__uint64 offset, void* client) {
  return Guarded(client, FLAC__STREAM_DECODER_SEEK_STATUS_ERROR, [&](FLACLoadContext& context) {
    context.source.Seek(static_cast<int64_t>(offset), MStream::FromStart);
    return FLAC__STREAM_DECODER_SEEK_STATUS_OK;
  });
}

FLAC__StreamDecoderTellStatus Tell(const FLAC__StreamDecoder*, FLAC__uint64* offset, void* client) {
  return Guarded(client, FLAC__STREAM_DECODER_TELL_STATUS_ERROR, [&](FLACLoadContext& context) {
    *offset = context.source.GetPosition();
    return FLAC__STREAM_DECODER_TELL_STATUS_OK;
  });
}

FLAC__StreamDecoderLengthStatus Length(const FLAC__StreamDecoder*, FLAC__uint64* length, void* client) {
  return Guarded(client, FLAC__STREAM_DECODER_LENGTH_STATUS_ERROR, [&](FLACLoadContext& context) {
    *length = context.source.GetSize();
    return FLAC__STREAM_DECODER_LENGTH_STATUS_OK;
  });
}

FLAC__bool IsEnd(const FLAC__StreamDecoder*, void* client) {
  // When the position can't be told, the answer is that the end is reached, so the decoder stops
  // asking.
  return Guarded(client, true, [](FLACLoadContext& context) { return CountBytesLeft(context.source) == 0; });
}

FLAC__StreamDecoderWriteStatus Write(const FLAC__StreamDecoder*, const FLAC__Frame* frame,
                                     const FLAC__int32* const samples[], void* client) {
  return Guarded(client, FLAC__STREAM_DECODER_WRITE_STATUS_ABORT, [&](FLACLoadContext& context) {
    // Each frame tells its own channel count. With fewer than the stream information announced,
    // the loop below would read pointers that samples doesn't have; channels beyond the announced
    // ones are ignored.
    if (frame->header.channels < context.channelCount) return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
    // Full scale is that of 32 bits, whatever the width of the samples.
    const float scale = std::ldexp(1.0f / 2147483647.0f, 32 - static_cast<int>(context.bitsPerSample));
    for (uint32_t i = 0; i < context.channelCount; ++i) {
      std::vector<float>& channel = context.channels[i];
      const size_t length = channel.size();
      // Growing may move the samples, so the place to write to is found from the old length
      // afterwards.
      channel.resize(length + frame->header.blocksize);
      std::transform(samples[i], samples[i] + frame->header.blocksize, channel.begin() + length,
                     [&](FLAC__int32 sample) { return static_cast<float>(sample) * scale; });
    }
    return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
  });
}

// The stream information comes before the audio frames, so Write already finds the channel count
// and the width here. This callback isn't guarded, but it only copies numbers and can't throw.
void ReadMetadata(const FLAC__StreamDecoder*, const FLAC__StreamMetadata* metadata, void* client) {
  if (metadata->type != FLAC__METADATA_TYPE_STREAMINFO) return;
  const FLAC__StreamMetadata_StreamInfo& info = metadata->data.stream_info;
  auto& context = *static_cast<FLACLoadContext*>(client);
  context.totalSamples = info.total_samples;
  context.sampleRate = info.sample_rate;
  context.channelCount = info.channels;
  context.bitsPerSample = info.bits_per_sample;
}

// A damaged frame is left out and decoding goes on.
void IgnoreError(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void*) {}

[[noreturn]] void Fail(const char* message) { throw MException("", message, MExceptionGeneral); }

}  // namespace

void MSampleData::LoadFLAC(MStream& stream) {
  Free();
  // The pointer deletes the decoder on every way out, also when Fail throws.
  const std::unique_ptr<FLAC__StreamDecoder, decltype(&FLAC__stream_decoder_delete)> decoder(
      FLAC__stream_decoder_new(), FLAC__stream_decoder_delete);
  if (!decoder) Fail("Error allocating flac decoder.");
  FLACLoadContext context(stream);
  if (FLAC__stream_decoder_init_stream(decoder.get(), Read, Seek, Tell, Length, IsEnd, Write, ReadMetadata, IgnoreError,
                                       &context) != FLAC__STREAM_DECODER_INIT_STATUS_OK) {
    Fail("Error initializing flac decoder.");
  }
  // This one call runs all the callbacks, from the metadata to the last frame. The fields of the
  // context can be judged only afterwards, and the sound is refused if any of them is out of
  // range.
  if (!FLAC__stream_decoder_process_until_end_of_stream(decoder.get()) || context.bitsPerSample < 8 ||
      context.totalSamples == 0 || context.sampleRate < 11000 || context.channelCount < 1 ||
      context.channelCount > kMaxChannels) {
    Fail("Could not load flac file.");
  }
  bitsPerSample = static_cast<int32_t>(context.bitsPerSample);
  // Takes the length that was really decoded, since frames may have been left out. The first
  // channel speaks for all: Write adds the same number of samples to each.
  Prepare(static_cast<int32_t>(context.channelCount), context.sampleRate, context.channels[0].size(), false);
  for (uint32_t i = 0; i < context.channelCount; ++i) {
    std::copy(context.channels[i].begin(), context.channels[i].end(), channels[i]);
    context.channels[i] = {};
  }
}
