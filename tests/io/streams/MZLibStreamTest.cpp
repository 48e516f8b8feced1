/*
 * Sends bytes through a compressing and a decompressing stream and checks the round trip, the
 * header and the failures. One helper writes, finishes and closes in that order; the other copies
 * a compressed string out until its end. Data pass between them as plain strings, so a test can
 * cut, extend or damage them on the way.
 */
#include <gtest/gtest.h>

#include "io/streams/MZLibStream.h"
#include "support/ByteStream.h"
#include "support/throws.h"

namespace {

std::string Compressed(const std::string& bytes, int32_t quality = 100) {
  ByteStream target;
  MZLibStream zlib(&target, true, quality);
  zlib.Write(bytes.data(), static_cast<int32_t>(bytes.size()));
  zlib.Finish();
  EXPECT_EQ(zlib.GetPosition(), static_cast<int64_t>(bytes.size()));
  // Close has to follow Finish: on a stream that was written to but not finished it throws.
  zlib.Close();
  return target.bytes;
}

std::string Decompressed(const std::string& bytes, int32_t largestRead = INT32_MAX) {
  ByteStream source(bytes, largestRead);
  MZLibStream zlib(&source, false);
  ByteStream target;
  zlib.CopyTo(target);
  char byte;
  // At the end of the data a read gives 0 bytes, not an error.
  EXPECT_EQ(zlib.Read(&byte, 1), 0);
  return target.bytes;
}

TEST(MZLibStream, ReturnsWhatWasWritten) {
  for (size_t size : {0, 1, 4095, 4096, 8192, 100000}) {
    std::string bytes(size, 'x');
    for (size_t i = 0; i < size; i += 7) bytes[i] = static_cast<char>(i * i >> 5);
    const std::string compressed = Compressed(bytes);
    EXPECT_EQ(compressed.substr(0, 2), "\x78\xDA");
    EXPECT_EQ(Decompressed(compressed), bytes);
    EXPECT_EQ(Decompressed(compressed, 3), bytes);
    // Compressed data mark their own end, so bytes that follow them must not reach the result.
    EXPECT_EQ(Decompressed(compressed + "behind"), bytes);
  }
}

TEST(MZLibStream, CompressesByQuality) {
  const std::string text(1000, 'x');
  // The header tells how hard the compressor tried.
  EXPECT_EQ(Compressed(text, 10).substr(0, 2), "\x78\x01");
  // More bytes than the 1000 of the text mean that zlib stored them instead of deflating, and
  // added its header and checksum.
  EXPECT_GT(Compressed(text, 10).size(), text.size());
  EXPECT_EQ(Compressed(text, -5), Compressed(text, 10));
  EXPECT_EQ(Compressed(text, 55).substr(0, 2), "\x78\x5E");
  EXPECT_EQ(Compressed(text, 200), Compressed(text, 100));
}

TEST(MZLibStream, RefusesDamagedData) {
  const std::string message = "Source compressed stream has invalid content.";
  const std::string compressed = Compressed(std::string(500, 'x'));
  // Data that end too early give code 0; data that contradict the format, as below, give 256.
  EXPECT_THROWS(Decompressed(compressed.substr(0, compressed.size() - 1)), message.c_str(), 0);
  EXPECT_THROWS(Decompressed(""), message.c_str(), 0);
  EXPECT_THROWS(Decompressed("<xml/>"), message.c_str(), 256);
  std::string wrongChecksum = compressed;
  // The last byte belongs to the checksum, so the data still unpack and the comparison at the end
  // fails.
  ++wrongChecksum.back();
  EXPECT_THROWS(Decompressed(wrongChecksum), message.c_str(), 256);
}

TEST(MZLibStream, OnlyAnExplicitCloseAsksForFinish) {
  ByteStream target;
  MZLibStream zlib(&target, true);
  zlib.Write("x", 1);
  EXPECT_THROWS(zlib.Close(), "ZLIB stream has not been terminated.", 256);
  EXPECT_THROWS(zlib.Read(&target, 1), "Service \"read from stream\" is not implemented.", 1);
  // Nothing is written here, so Close asks for no Finish.
  MZLibStream closed(nullptr, true);
  closed.Close();
  EXPECT_THROWS(closed.Write("x", 1), "Service \"write to stream\" is not implemented.", 1);
}

}  // namespace
