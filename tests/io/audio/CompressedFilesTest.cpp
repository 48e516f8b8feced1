// FLAC and MPEG audio. The files are made here: FLAC with its own encoder, MPEG frame by frame.
#include <FLAC/stream_encoder.h>
#include <dlfcn.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <iostream>

#include "core/text/paths.h"
#include "io/audio/loading.h"
#include "support/Bytes.h"
#include "support/throws.h"

static bool g_hasDecoder = true;
// Takes the place of the C library's dlopen for the whole test program, so that a test can pretend
// that the decoder is not installed. The real function is looked up with RTLD_NEXT, since calling
// dlopen by name would end up here again. A null path is legal and must not reach strstr.
extern "C" void* dlopen(const char* path, int mode) {
  if (!g_hasDecoder && path && std::strstr(path, "mpg123")) return nullptr;
  return reinterpret_cast<decltype(&dlopen)>(dlsym(RTLD_NEXT, "dlopen"))(path, mode);
}

namespace {

using testing::ElementsAre;
using testing::FloatEq;
using testing::FloatNear;

// --- FLAC

std::string EncodeFlac(int bits, int rate, int channels, const std::vector<FLAC__int32>& samples) {
  std::string file;
  FLAC__StreamEncoder* encoder = FLAC__stream_encoder_new();
  FLAC__stream_encoder_set_bits_per_sample(encoder, bits);
  FLAC__stream_encoder_set_sample_rate(encoder, rate);
  FLAC__stream_encoder_set_channels(encoder, channels);
  // The subset would refuse unusual forms, such as the 4 bits a sample used below.
  FLAC__stream_encoder_set_streamable_subset(encoder, false);
  // No seek callback is given, so the encoder cannot go back and fill in the header at the end.
  // The count has to be known now, per channel: six values in two channels make 3.
  FLAC__stream_encoder_set_total_samples_estimate(encoder, samples.size() / channels);
  const auto write = [](const FLAC__StreamEncoder*, const FLAC__byte data[], size_t size, uint32_t, uint32_t,
                        void* target) {
    static_cast<std::string*>(target)->append(reinterpret_cast<const char*>(data), size);
    return FLAC__STREAM_ENCODER_WRITE_STATUS_OK;
  };
  EXPECT_EQ(FLAC__stream_encoder_init_stream(encoder, write, nullptr, nullptr, nullptr, &file),
            FLAC__STREAM_ENCODER_INIT_STATUS_OK);
  FLAC__stream_encoder_process_interleaved(encoder, samples.data(), samples.size() / channels);
  FLAC__stream_encoder_finish(encoder);
  FLAC__stream_encoder_delete(encoder);
  return file;
}

TEST(FlacFiles, HaveTheSameLevelAtEveryWidth) {
  for (const int bits : {8, 12, 16, 20, 24, 32}) {
    // Half of full scale, which is 1 << (bits - 1): 64 of 128 at 8 bits, 16384 of 32768 at 16.
    // Dividing by 32767 instead would miss 0.5 by more than FloatEq allows.
    const int32_t half = 1 << (bits - 2);
    MSampleData block;
    Load(block, &MSampleData::LoadFLAC, EncodeFlac(bits, 48000, 2, {half, 0, -half, half, 0, -half}));
    EXPECT_THAT(Channel(block, 0), ElementsAre(FloatEq(0.5f), FloatEq(-0.5f), 0)) << bits;
    EXPECT_THAT(Channel(block, 1), ElementsAre(0, FloatEq(0.5f), FloatEq(-0.5f))) << bits;
    EXPECT_EQ(block.sampleRate, 48000);
    EXPECT_EQ(block.bitsPerSample, bits);
  }
}

TEST(FlacFiles, UnusableOnesAreRefused) {
  const std::vector<FLAC__int32> samples(100, 5);
  std::string noSamples = EncodeFlac(16, 44100, 1, samples);
  // The marker and the block header take 8 bytes, and the low 32 bits of the count start 14 bytes
  // into the block: 8 + 14 = 22.
  noSamples.replace(22, 4, 4, '\0');  // the count in the stream information
  // Frames of one channel behind a header that promises two.
  std::string lessChannels = EncodeFlac(16, 44100, 2, samples);
  // The stream information ends at 42, which is 4 + 4 + 34, so the two-channel header stays and
  // everything behind it comes from the other file.
  lessChannels.replace(42, std::string::npos, EncodeFlac(16, 44100, 1, samples).substr(42));
  // The last two are proper FLAC files, refused for their rate of 8000 and their width of 4 bits.
  for (const std::string& file : {std::string(), std::string("fLaC"), std::string(1000, 'x'), noSamples, lessChannels,
                                  EncodeFlac(16, 8000, 1, samples), EncodeFlac(4, 44100, 1, samples)}) {
    MSampleData block;
    EXPECT_THROWS(Load(block, &MSampleData::LoadFLAC, file), "Could not load flac file.", 0);
  }
}

// --- MPEG audio

// Frames of layer I, MPEG-2, 128 kbit/s, 22050 Hz, whose lowest band holds a constant level.
std::string MpegFrames(int count, int channels, double level) {
  // The frame is collected as text of zeros and ones, highest bit first, because its fields do not
  // end on byte borders.
  std::string bits;
  const auto put = [&](uint32_t value, int width) {
    for (int i = width - 1; i >= 0; --i) bits += static_cast<char>('0' + (value >> i & 1));
  };
  put(0xFFF7, 16);  // sync, MPEG-2, layer I, no checksum
  put(0x80, 8);     // 128 kbit/s, 22050 Hz
  put(channels == 2 ? 0 : 0xC0, 8);
  for (int band = 0; band < 32; ++band) {
    for (int i = 0; i < channels; ++i) put(band == 0 ? 14 : 0, 4);  // 15 bits a sample
  }
  for (int i = 0; i < channels; ++i) put(3, 6);  // a scale factor of 1
  // Each channel has 12 samples in the band. They are stored around a middle of 16384, so a level
  // of 0.5 gives 24576; the level must stay below 1 to fit into 15 bits.
  for (int i = 0; i < 12 * channels; ++i) put(static_cast<uint32_t>(16384 + 16384 * level), 15);
  // The length is counted in slots of 4 bytes and rounded down: 12 * 128000 / 22050 is 69, which
  // makes 276 bytes. Zeros fill the rest, as the next frame must start exactly there.
  bits.resize(8 * 4 * (12 * 128000 / 22050), '0');
  std::string frame;
  for (size_t i = 0; i < bits.size(); i += 8) frame += static_cast<char>(std::stoi(bits.substr(i, 8), nullptr, 2));
  std::string frames;
  while (count-- > 0) frames += frame;
  return frames;
}

TEST(MpegFiles, ReadInEveryWrapping) {
  const std::string audio = MpegFrames(10, 1, 0.5);
  const std::string tag = "TAG" + std::string(125, 'x');
  const Bytes junk = Bytes().Fill(1000);
  const auto packet = [](int id, const std::string& data) {
    // A start code that ends in the id, then the length of the data in 16 bits.
    return Bytes().Big32(0x100 | id).Big16(data.size()) + data;
  };
  // Follows a head byte to make a five-byte time stamp. After the head 0x31 there are two stamps,
  // hence nine bytes more.
  const std::string stamps(4, 0x21);
  // The size in an ID3 tag has 7 bits a byte: 1000 is 7 * 128 + 104. In the first program stream
  // the audio is cut at 300 and 1300, inside frames of 276 bytes, so the pieces must be joined
  // before decoding. Its 0xE0 packet is a video stream that also holds the audio; reading it would
  // give too many samples.
  const struct {
    const char* name;
    std::string file;
  } cases[] = {
      {"bare", audio},
      {"bare, tag behind", audio + tag},
      {"tags on both sides",
       Bytes("ID3\4").Fill(4).Little(1000 >> 7, 1).Little(1000 & 127, 1).Fill(1000, 'x') + audio + tag},
      {"junk in front", junk + audio + tag},
      {"junk everywhere", audio.substr(0, audio.size() / 2) + std::string(5000, 'x') + audio.substr(audio.size() / 2) +
                              std::string(5000, 'x')},
      {"INFO", Bytes("INFO").Big32(7).Fill(7, 'x') + audio + tag},
      {"WAVE", Bytes("RIFF")
                       .Fill(4)
                       .Text("WAVEfmt ")
                       .Little32(3)
                       .Fill(4)
                       .Text("fact")
                       .Little32(4)
                       .Fill(4)
                       .Text("data")
                       .Little32(audio.size()) +
                   audio + "LIST"},
      {"MPEG-1 program stream", Bytes().Big32(0x1BA).Fill(1, 0x21).Fill(7) + packet(0xBB, "abc") +
                                    packet(0xC0, "\xFF\xFF\x21" + stamps + audio.substr(0, 300)) + packet(0xE0, audio) +
                                    packet(0xC0, "\x40\x20\x31" + stamps + stamps + "x" + audio.substr(300, 1000)) +
                                    packet(0xC0, "\x0F" + audio.substr(1300)) + Bytes().Big32(0x1B9)},
      {"MPEG-2 program stream", Bytes().Big32(0x1BA).Fill(1, 0x44).Fill(8).Fill(1, 2).Fill(2, -1) +
                                    packet(0xC0, Bytes().Fill(1, -128).Fill(1).Fill(1, 5).Fill(5) + audio)},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    MSampleData block;
    ASSERT_NO_THROW(Load(block, &MSampleData::LoadMPEG, test.file));
    // Ten frames of 32 bands with 12 samples each. Wrappings must neither cost a frame nor add
    // one.
    ASSERT_EQ(block.length, 10 * 384);
    EXPECT_EQ(block.channelCount, 1);
    EXPECT_EQ(block.sampleRate, 22050);
    // The filter takes a while to settle.
    EXPECT_THAT(Channel(block, 0)[600], FloatNear(0.5f, 0.01f));
  }
}

TEST(MpegFiles, ReadWhatAnEncoderWrote) {
  MSampleData block;
  // The name has no extension, so the format has to be found from the contents.
  block.LoadFromFile(PathFromNative(SOURCE_FOLDER "/tests/fuzz/seeds/mpeg/with-info-frame"));
  EXPECT_EQ(block.sampleRate, 22050);
  EXPECT_NEAR(std::ranges::max(Channel(block, 0)), 0.125, 0.02);
}

TEST(MpegFiles, KeepTheFormOfTheFirstFrame) {
  MSampleData block;
  Load(block, &MSampleData::LoadMPEG, MpegFrames(5, 2, 0.25) + MpegFrames(5, 1, 0.25));
  EXPECT_EQ(block.channelCount, 2);
  EXPECT_EQ(block.length, 10 * 384);
  // The last sample comes from a mono frame, so it shows that mono is spread over both channels
  // once the first frame was stereo.
  EXPECT_THAT(Channel(block, 1).back(), FloatNear(0.25f, 0.01f));
}

TEST(MpegFiles, OthersAreRefused) {
  // 1025 zero bytes in front are too many, while the 1000 of the test above are accepted. The
  // lengths of -1, 100 and -9 all point outside their files.
  const struct {
    std::string file;
    const char* message;
  } cases[] = {
      {"", "Error initializing MPEG decoder."},
      {Bytes().Fill(1025) + MpegFrames(10, 1, 0.5), "Error initializing MPEG decoder."},
      {std::string(5000, 'x'), "Error initializing MPEG decoder."},
      {Bytes().Big32(0x1BA), "MPEG stream header error."},
      {Bytes("RIFF").Fill(8).Text("data").Little32(-1), "Invalid MPEG header in WAVe file."},
      {Bytes("RIFF").Fill(8).Text("fmt ").Little32(100), "Invalid MPEG header in WAVe file."},
      {Bytes("INFO").Big32(-9).Fill(20), "Invalid MPEG header in WAVe file."},
  };
  for (const auto& test : cases) {
    MSampleData block;
    EXPECT_THROWS(Load(block, &MSampleData::LoadMPEG, test.file), "Invalid file contents. " + MString(test.message),
                  256);
  }
}

TEST(MpegFiles, SayWhatIsMissingOnAMachineWithoutTheDecoder) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a fresh process, which has looked for no library yet
  const auto load = [] {
    // Set in the child process before the first load, so the other tests keep their decoder.
    g_hasDecoder = false;
    MSampleData block;
    try {
      Load(block, &MSampleData::LoadMPEG, MpegFrames(10, 1, 0.5));
    } catch (const MException& error) {
      std::cerr << Utf8(error.GetMessage());
      // Leaves at once, without exit handlers. A load that throws nothing does not get here, and
      // the death test then fails.
      _exit(0);
    }
  };
  EXPECT_EXIT(load(), testing::ExitedWithCode(0), "without the library .libmpg123");
}

}  // namespace
