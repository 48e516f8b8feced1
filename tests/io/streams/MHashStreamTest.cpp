/*
 * Checks MD5 against known digests, then the block handling of MHashStream through a tiny subclass
 * whose result can be worked out by hand. Data goes in through Write, Finish closes the last
 * block, and the digest is read afterwards.
 */
#include <gtest/gtest.h>

#include "io/streams/MMD5Stream.h"
#include "support/throws.h"

namespace {

MString Digest(const std::string& text, int32_t piece = INT32_MAX) {
  MMD5Stream md5;
  // Empty text never enters the loop, so Finish has to cope without any Write.
  for (size_t at = 0; at < text.size(); at += piece) {
    const std::string part = text.substr(at, piece);
    md5.Write(part.data(), static_cast<int32_t>(part.size()));
  }
  md5.Finish();
  EXPECT_EQ(md5.GetDigestText(), md5.GetDigestText());
  return md5.GetDigestText();
}

TEST(MMD5Stream, GivesThePublishedDigests) {
  EXPECT_EQ(Digest(""), "D41D8CD98F00B204E9800998ECF8427E");
  EXPECT_EQ(Digest("abc"), "900150983CD24FB0D6963F7D28E17F72");
  EXPECT_EQ(Digest("message digest"), "F96B697D7CB7938D525A2F31AAF161D0");
  EXPECT_EQ(Digest("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789"),
            "D174AB98D277D9F5A5611C2C9F419D9F");
  std::string eighty;
  for (int i = 0; i < 8; ++i) eighty += "1234567890";
  // The pieces end just before, on and just after the 64-byte block.
  for (int32_t piece : {1, 63, 64, 65, 80}) EXPECT_EQ(Digest(eighty, piece), "57EDF4A22BE3C955AC49DA2E2107B67A");
  // A marker byte and eight length bytes follow the text: 55 + 9 fills one block exactly, while 56
  // needs a second.
  EXPECT_EQ(Digest(std::string(55, 'a')), "EF1772B6DFF9A122358552954AD0DF65");
  EXPECT_EQ(Digest(std::string(56, 'a')), "3B0C8AC703F828B04C6C197006D17218");
}

// Adds up the bytes of each block, and tells the blocks apart.
class Sum : public MHashStream {
 public:
  explicit Sum(int32_t blockSize) : MHashStream(blockSize), m_blockSize(blockSize) {}
  void WriteDigest(MStream& target) override { target.Write(digest.data(), GetDigestLength()); }
  int32_t GetDigestLength() const override { return static_cast<int32_t>(digest.size()); }
  std::string digest;

 protected:
  void ProcessBlock(const uint8_t* block) override {
    char sum = 0;
    for (int32_t i = 0; i < m_blockSize; ++i) sum += block[i];
    digest += sum;
  }

 private:
  int32_t m_blockSize;
};

TEST(MHashStream, HandsOverWholeBlocksAndFillsTheLastWithZeros) {
  Sum sum(4);
  // Nine bytes make the blocks 1111, 2222 and 3000, hence 04, 08 and 03. The first spans both
  // writes, and the second Finish must add nothing.
  sum.Write("\1\1", 2);
  sum.Write("\1\1\2\2\2\2\3", 7);
  sum.Finish();
  sum.Finish();
  EXPECT_EQ(sum.GetDigestText(), "040803");
  EXPECT_THROWS(Sum(0).Write("x", 1), "Cryptographic hash stream has not been initialized.", 0);
  EXPECT_THROWS(sum.Seek(0, 0), "Service \"get stream position\" is not implemented.", 1);
}

}  // namespace
