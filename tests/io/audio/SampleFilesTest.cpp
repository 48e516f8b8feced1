/*
 * Builds small WAV, AIFF and VAF files in memory, loads them and compares the samples, rate and
 * length that come out. The builders return bytes that are joined like strings and handed to Load
 * with the reader to use, or written to a folder when LoadFromFile has to choose the reader. The
 * first tests cover the block itself: when it keeps, shares or drops its samples. Damaged files
 * must fail with a fixed message and leave the block empty.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <bit>
#include <cmath>

#include "core/text/shownPath.h"
#include "io/audio/aiff.h"
#include "io/audio/loading.h"
#include "support/Bytes.h"
#include "support/TemporaryFolder.h"
#include "support/throws.h"

namespace {

using testing::ElementsAre;
using testing::FloatEq;

// --- The block

TEST(SampleData, KeepsItsSamplesWhileTheShapeStays) {
  MSampleData block;
  block.Prepare(2, 48000, 3, true);
  EXPECT_THAT(Channel(block, 1), ElementsAre(0, 0, 0));
  float* const first = block.channels[0];
  first[0] = 5;
  // A channel has a zero sample in front of it and one behind it, which may be read.
  EXPECT_EQ(first[-1], 0);
  EXPECT_EQ(first[3], 0);
  block.Allocate(2, 3);
  // The sum is exactly 48000, as 1e-60 is far below what a double can resolve there. The shape is
  // therefore the same, and without clearing the 5 has to survive.
  block.Prepare(2, 48000 + 1e-60, 3, false);
  EXPECT_EQ(block.channels[0], first);
  EXPECT_EQ(first[0], 5);
  block.Prepare(2, 44100, 3, true);
  EXPECT_THAT(Channel(block, 0), ElementsAre(0, 0, 0));
  EXPECT_THROWS(block.Allocate(9, 1), "Index out of range.", 0);
  // The length is passed in 64 bits, so that one too large is refused and not cut down to a small
  // number.
  EXPECT_THROWS(block.Allocate(1, int64_t{1} << 33), "Index out of range.", 0);
  // A refused allocation leaves the block empty; the three samples from before are gone.
  EXPECT_EQ(block.length, 0);
}

TEST(SampleData, SharesFromALaterSampleAndMovesFromTheFirst) {
  MSampleData source, view, copy;
  source.Prepare(1, 96000, 4, true);
  for (int i = 0; i < 4; ++i) source.channels[0][i] = static_cast<float>(i);
  copy.CopyFrom(source);
  // The length comes before the start. 100 is cut to the three samples that remain after sample 0.
  view.ShareRange(source, 100, 1);
  EXPECT_THAT(Channel(view, 0), ElementsAre(1, 2, 3));
  {
    // The inner view ends with this scope and must not take the samples with it, as source is used
    // again below.
    MSampleData viewOfView;
    viewOfView.ShareRange(view, 2, 0);
    EXPECT_THAT(Channel(viewOfView, 0), ElementsAre(1, 2));
  }
  MSampleData target;
  target.ShareRange(source, 3, 0);
  // target began at sample 0 and must keep its samples and rate when source is freed. view began
  // later and is not read after this.
  source.Free();
  EXPECT_THAT(Channel(target, 0), ElementsAre(0, 1, 2));
  EXPECT_EQ(target.sampleRate, 96000);
  EXPECT_THAT(Channel(copy, 0), ElementsAre(0, 1, 2, 3));
}

// --- Sample formats

// The same three samples in every format that a WAV file may have.
TEST(SampleFormats, FullScaleIsOne) {
  const float one = 1;
  // Integers are divided by their largest positive value, so the lowest 16-bit sample lands just
  // below -1 and is not clipped. Samples of 8 bits are unsigned around 127: 0 gives -1 and 255
  // gives 128 / 127.
  const struct {
    int bits;
    bool isFloat;
    std::string bytes;
    float low, middle, high;
  } cases[] = {
      {8, false, Bytes().Little(0, 1).Little(127, 1).Little(255, 1), -1, 0, 128 / 127.0f},
      {16, false, Bytes().Little16(-32768).Little16(0).Little16(32767), -32768 / 32767.0f, 0, 1},
      {24, false, Bytes().Little(-8388607, 3).Little(0, 3).Little(4194304, 3), -1, 0, 0.5f},
      {32, false, Bytes().Little32(-2147483647).Little32(0).Little32(1 << 30), -1, 0, 0.5f},
      {32, true, Bytes().Little32(std::bit_cast<uint32_t>(-one)).Little32(0).Little32(std::bit_cast<uint32_t>(one)), -1,
       0, 1},
  };
  for (const auto& test : cases) {
    MSampleData block;
    block.LoadInterleavedPCM(test.bytes.data(), test.bytes.size(), test.bits, 1, test.isFloat);
    EXPECT_THAT(Channel(block, 0), ElementsAre(FloatEq(test.low), test.middle, FloatEq(test.high))) << test.bits;
    // The same three samples now make one frame of three channels, so the last channel holds the
    // high one.
    block.LoadInterleavedPCM(test.bytes.data(), test.bytes.size(), test.bits, 3, test.isFloat);
    EXPECT_THAT(Channel(block, 2), ElementsAre(FloatEq(test.high))) << test.bits;
  }
  MSampleData block;
  EXPECT_THROWS(block.LoadInterleavedPCM("", 0, 12, 1, false), "Invalid source bitrate.", 0);
  block.LoadInterleavedPCM(std::string(1000, 0).data(), 1000, 24, 2, false);
  // A frame takes 6 bytes, so 1000 bytes hold 166 frames and the last 4 bytes are dropped.
  EXPECT_EQ(block.length, 166);
}

// --- WAV

Bytes WaveFormat(int tag, int channels, int bits, const std::string& extension = "") {
  // The byte rate and the frame size are left at zero, so a reader has to derive them from
  // channels and bits.
  return Bytes("fmt ")
      .Little32(16 + extension.size())
      .Little16(tag)
      .Little16(channels)
      .Little32(44100)
      .Little32(0)
      .Little16(0)
      .Little16(bits)
      .Text(extension);
}

// The total length is zero as well; the tests count on readers that go by the chunks.
Bytes Wave(const std::string& chunks) { return Bytes("RIFF").Little32(0).Text("WAVE").Text(chunks); }

// Adds no padding byte after an odd number of bytes.
Bytes Data(const std::string& samples) { return Bytes("data").Little32(samples.size()).Text(samples); }

TEST(WaveFiles, ReadBetweenOtherChunks) {
  MSampleData block;
  // Two whole frames and one loose byte, which must not become a third frame.
  const std::string samples = Bytes().Little16(32767).Little16(0).Little16(-32767).Little16(16384).Little(1, 1);
  // The first chunk has an odd length of 5 and so takes 6 bytes; without skipping the padding, the
  // format chunk would be missed. The format's two extra bytes must be skipped too.
  Load(block, &MSampleData::LoadWAV,
       Wave(Bytes("LIST").Little32(5).Fill(6) + WaveFormat(1, 2, 16, std::string(2, 0)) + Data(samples)));
  EXPECT_THAT(Channel(block, 0), ElementsAre(1, -1));
  EXPECT_THAT(Channel(block, 1), ElementsAre(0, FloatEq(16384 / 32767.0f)));
  EXPECT_EQ(block.sampleRate, 44100);
  EXPECT_EQ(block.bitsPerSample, 16);
  EXPECT_FALSE(block.isFloatSource);
}

TEST(WaveFiles, LongOnesAreReadWhole) {
  Bytes samples;
  // Floats hold whole numbers of this size exactly, so the comparison below needs no tolerance.
  for (int i = 0; i < 100000; ++i) samples.Little32(std::bit_cast<uint32_t>(static_cast<float>(i)));
  for (const int channels : {1, 2, 5}) {
    MSampleData block;
    Load(block, &MSampleData::LoadWAV, Wave(WaveFormat(3, channels, 32) + Data(samples)));
    ASSERT_EQ(block.length, 100000 / channels);
    // With five channels, frame 2 ends in sample 2 * 5 + 4 = 14. Such a frame has 20 bytes, which
    // does not divide a power of two, so a reader that works in blocks must take care not to split
    // one.
    for (int i = 0; i < block.length; ++i) ASSERT_EQ(block.channels[channels - 1][i], i * channels + channels - 1);
  }
}

// --- AIFF

constexpr uint64_t kRate44100 = 0xAC44000000000000;  // the mantissa, with an exponent of 15

Bytes Common(int channels, int bits, uint64_t mantissa = kRate44100, int exponent = 16383 + 15) {
  // The fields take 2 + 4 + 2 + 10 = 18 bytes. The frame count is zero, so the length has to come
  // from the sound chunk. Exponents are stored with 16383 added.
  return Bytes("COMM").Big32(18).Big16(channels).Big32(0).Big16(bits).Big16(exponent).Big(mantissa, 8);
}

Bytes Aiff(const std::string& chunks) { return Bytes("FORM").Big32(0).Text("AIFF").Text(chunks); }

Bytes Sound(const std::string& samples, int offset = 0) {
  // The chunk's length includes the 8 bytes of the offset and block size fields, and the filler
  // that the offset skips.
  return Bytes("SSND").Big32(8 + offset + samples.size()).Big32(offset).Big32(0).Fill(offset).Text(samples);
}

TEST(AiffFiles, ReadBigEndianSamplesInEitherOrderOfChunks) {
  const std::string odd = Bytes("NAME").Big32(3).Fill(4, 'x');
  const std::string samples = Bytes().Big16(32767).Big16(0).Big16(-32767).Big16(16384);
  // In the second order the samples come before their format, so the reader cannot convert them as
  // it meets them. The first order also has an offset of 4 to skip.
  for (const std::string& chunks : {odd + Common(2, 16) + Sound(samples, 4), Sound(samples) + odd + Common(2, 16)}) {
    MSampleData block;
    Load(block, &MSampleData::LoadAIFF, Aiff(chunks));
    EXPECT_THAT(Channel(block, 0), ElementsAre(1, -1));
    EXPECT_THAT(Channel(block, 1), ElementsAre(0, FloatEq(16384 / 32767.0f)));
    EXPECT_EQ(block.sampleRate, 44100);
  }
  // Samples of 8 bits are signed here, unlike those in WAV files.
  const struct {
    int bits;
    std::string bytes;
  } cases[] = {{8, Bytes().Big(-127, 1).Big(127, 1)},
               {24, Bytes().Big(-8388607, 3).Big(8388607, 3)},
               {32, Bytes().Big32(-2147483647).Big32(2147483647)}};
  for (const auto& test : cases) {
    MSampleData block;
    Load(block, &MSampleData::LoadAIFF, Aiff(Common(1, test.bits) + Sound(test.bytes)));
    EXPECT_THAT(Channel(block, 0), ElementsAre(-1, 1)) << test.bits;
  }
}

TEST(AiffFiles, ReadTheirRateAsAnExtendedNumber) {
  const auto value = [](int head, uint64_t mantissa) {
    // The temporary bytes live until the end of the full expression, which is long enough for the
    // call.
    return ExtendedToDouble(reinterpret_cast<const uint8_t*>(Bytes().Big16(head).Big(mantissa, 8).data()));
  };
  EXPECT_EQ(value(16383 + 15, kRate44100), 44100);
  // The mantissa is 1 and the exponent 0; bit 15 of the head is the sign.
  EXPECT_EQ(value(0x8000 | 16383, uint64_t{1} << 63), -1);
  EXPECT_EQ(value(0, 0), 0);
  EXPECT_EQ(value(0x7FFF, uint64_t{1} << 63), INFINITY);
  MSampleData block;
  Load(block, &MSampleData::LoadAIFF, Aiff(Common(1, 16, 0xAC45000000000000, 16383 + 14) + Sound("ab")));
  // 0xAC45 is 44101, and an exponent of 14 halves it. The rate is rounded to a whole number, here
  // upwards.
  EXPECT_EQ(block.sampleRate, 22051);  // 22050.5
}

// --- VAF

Bytes VafHeader(int rate, int channels, int length, float peak) {
  // 60 bytes in total, which is why 59 zeros are reported below as a missing header and 60 as an
  // invalid one.
  return Bytes("VAF1")
      .Fill(32)
      .Little32(rate)
      .Little32(channels)
      .Little32(length)
      .Little32(std::bit_cast<uint32_t>(peak))
      .Fill(8);
}

TEST(VafFiles, ScaleToTheirPeakLevel) {
  // The channels are stored one after the other, not interleaved: the first three samples are the
  // left ones.
  const Bytes samples =
      Bytes().Little32(2147483647).Little32(0).Little32(-2147483647).Little32(1 << 30).Little32(0).Little32(0);
  MSampleData block;
  Load(block, &MSampleData::LoadVAF, VafHeader(48000, 2, 3, 0.5f) + samples);
  EXPECT_THAT(Channel(block, 0), ElementsAre(0.5f, 0, -0.5f));
  // 1 << 30 is half of full scale, and the peak level of 0.5 halves it again.
  EXPECT_THAT(Channel(block, 1), ElementsAre(0.25f, 0, 0));
  EXPECT_EQ(block.sampleRate, 48000);
  EXPECT_EQ(block.peakLevel, 0.5f);
  // A peak level that is no finite number gives silence; multiplying by infinity would turn the
  // zeros into NaN.
  for (const float noLevel : {NAN, INFINITY}) {
    Load(block, &MSampleData::LoadVAF, VafHeader(48000, 2, 3, noLevel) + samples);
    EXPECT_THAT(Channel(block, 0), ElementsAre(0, 0, 0));
  }
}

// --- Choosing the reader

TEST(SampleFiles, AreChosenByTheirExtensionOrTried) {
  const TemporaryFolder folder;
  const std::string wave = Wave(WaveFormat(1, 1, 16) + Data("abcd")), aiff = Aiff(Common(1, 16) + Sound("abcd"));
  // Extensions count in either case. Those without a reader of their own, like the ogg here, have
  // the contents tried. The dot in the last folder's name must not be taken for the start of an
  // extension.
  for (const auto& [name, content] : {std::pair("TAKE.WAV", wave),
                                      {"take.aifc", aiff},
                                      {"take.ogg", aiff},
                                      {"take.VAF", VafHeader(44100, 1, 1, 1) + "abcd"},
                                      {"no.dot/take", wave}}) {
    MSampleData block;
    EXPECT_NO_THROW(block.LoadFromFile(folder.Write(name, content))) << name;
    EXPECT_GT(block.length, 0);
  }
  MSampleData block;
  // A known extension settles the reader: this AIFF file is refused, not tried with the others.
  EXPECT_THROWS(block.LoadFromFile(folder.Write("aiff.wav", aiff)),
                "Invalid file contents. The stream is not a RIFF standard file.", 256);
  // One byte is less than a 16-bit sample, so the file is well formed but yields no samples.
  EXPECT_THROWS(block.LoadFromFile(folder.Write("short.wav", Wave(WaveFormat(1, 1, 16) + Data("a")))),
                "Empty audio file.", 0);
  const MString text = folder.Write("notes.txt", "text");
  EXPECT_THROWS(block.LoadFromFile(text), "Unknown audio format " + ToShownPath(text) + ".", 0);
  EXPECT_THROWS(block.LoadFromFile(folder.Path("missing.mp3")),
                "File \"" + ToShownPath(folder.Path("missing.mp3")) + "\" could not be open. Make sure it exists.",
                257);
}

// --- Damage

TEST(SampleFiles, DamagedOnesAreRefused) {
  const std::string format = WaveFormat(1, 1, 16), common = Common(1, 16), sound = Sound("ab");
  // A null message stands for a stream that ends too early. Lengths that are negative or larger
  // than the file must be refused before they are used. In the sound chunk of length 9, the fields
  // take 8 bytes, which leaves one for an offset of 2. The last case asks for 8 channels of
  // 0x7FFFFFFF samples, more bytes than 32 bits can count.
  const struct {
    Reader reader;
    std::string file;
    const char* message;
  } cases[] = {
      {&MSampleData::LoadWAV, "RIFF", "No WAVe header found."},
      {&MSampleData::LoadWAV, Bytes("RIFX").Fill(8), "The stream is not a RIFF standard file."},
      {&MSampleData::LoadWAV, Bytes("RIFF").Fill(8), "Note a WAVe file."},
      {&MSampleData::LoadWAV, Wave(""), "No chunk identifier found."},
      {&MSampleData::LoadWAV, Wave("fmt "), "No format chunk found."},
      {&MSampleData::LoadWAV, Wave(WaveFormat(0xFFFE, 1, 16)), "Invalid WAVe file format tag contents."},
      {&MSampleData::LoadWAV, Wave(WaveFormat(1, 0, 16)), "Invalid WAVe file format tag contents."},
      {&MSampleData::LoadWAV, Wave(WaveFormat(1, 9, 16)), "Invalid WAVe file format tag contents."},
      {&MSampleData::LoadWAV, Wave(WaveFormat(1, 1, 7)), "Invalid WAVe file format tag contents."},
      {&MSampleData::LoadWAV, Wave(Data("abcd")), "No format chunk found."},
      {&MSampleData::LoadWAV, Wave(format + "data"), "No data chunk length found."},
      {&MSampleData::LoadWAV, Wave(format + Data("")), "Invalid data chunk length."},
      {&MSampleData::LoadWAV, Wave(format + "LIST"), "No unknown chunk length found."},
      {&MSampleData::LoadWAV, Wave(Bytes("LIST").Little32(-8) + format), "No chunk identifier found."},
      {&MSampleData::LoadWAV, Wave(Bytes("fmt ").Little32(8) + format.substr(8) + format),
       "No chunk identifier found."},
      {&MSampleData::LoadWAV, Wave(format + Bytes("data").Little32(0x7FFFFFFF)), "Could not load WAV samples."},
      {&MSampleData::LoadAIFF, "", "The stream is not an AIFF standard file."},
      {&MSampleData::LoadAIFF, Bytes("FORM").Big32(0).Text("AIFC"), "The stream is not an AIFF standard file."},
      {&MSampleData::LoadAIFF, Aiff(common), nullptr},
      {&MSampleData::LoadAIFF, Aiff(sound), nullptr},
      {&MSampleData::LoadAIFF, Aiff(common.substr(0, 20)), nullptr},
      {&MSampleData::LoadAIFF, Aiff(Common(0, 16) + sound), "The stream is not an AIFF standard file."},
      {&MSampleData::LoadAIFF, Aiff(Common(1, 16, 1 << 31, 0x7FFF) + sound),
       "The stream is not an AIFF standard file."},
      {&MSampleData::LoadAIFF, Aiff(common + Bytes("SSND").Big32(9).Big32(2).Fill(9)), "Could not load AIFF samples."},
      {&MSampleData::LoadAIFF, Aiff(common + Bytes("SSND").Big32(-1).Big32(0).Fill(9)), "Could not load AIFF samples."},
      {&MSampleData::LoadAIFF, Aiff(common + Bytes("SSND").Big32(9).Big32(-9).Fill(9)), "Could not load AIFF samples."},
      {&MSampleData::LoadVAF, std::string(59, 0), "No VAF header found."},
      {&MSampleData::LoadVAF, std::string(60, 0), "Invalid VAF header."},
      {&MSampleData::LoadVAF, VafHeader(48000, 9, 1, 1) + std::string(36, 0), "Invalid VAF header."},
      {&MSampleData::LoadVAF, VafHeader(48000, 8, 0x7FFFFFFF, 1), "Could not load samples."},
  };
  for (const auto& test : cases) {
    // Prints the bytes of the file with a failure, since the cases have no names.
    SCOPED_TRACE(testing::PrintToString(test.file));
    MSampleData block;
    EXPECT_THROWS(Load(block, test.reader, test.file),
                  test.message ? "Invalid file contents. " + MString(test.message)
                               : MString("Could not read required data from stream."),
                  256);
    // A reader that gives up after allocating has to empty the block again.
    EXPECT_EQ(block.length, 0);
  }
}

TEST(MSampleData, TakesSamplesThatAreNoNumbersAsSilence) {
  // NaN and infinity become 0 one by one; the sample between them keeps its value.
  const float samples[] = {NAN, 0.5f, -INFINITY};
  MSampleData block;
  block.LoadInterleavedPCM(samples, sizeof(samples), 32, 1, true);
  EXPECT_THAT(Channel(block, 0), ElementsAre(0, 0.5f, 0));
}

}  // namespace
