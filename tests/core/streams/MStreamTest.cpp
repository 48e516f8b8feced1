/*
 * Checks what the base stream builds on the few operations of a subclass: reading lines and whole
 * texts, copying, seeking and writing. ByteStream supplies the bytes and can limit how many arrive
 * per read.
 */
#include <gtest/gtest.h>

#include "core/streams/MStream.h"
#include "support/ByteStream.h"
#include "support/print.h"

namespace {

using namespace std::string_literals;

TEST(MStream, RefusesWhatASubclassDoesNotOffer) {
  MStream stream;
  try {
    stream.Flush();
    ADD_FAILURE();
  } catch (const MException& e) {
    EXPECT_EQ(e.GetMessage(), "Service \"flush stream\" is not implemented.");
    EXPECT_EQ(e.GetCode(), MExceptionNotImplemented);
  }
}

TEST(MStream, ReadsLinesIntoABuffer) {
  // Result 0 means a complete line, 1 that more of it follows, 2 the end. A size of 3 holds two
  // characters and the terminator, so abcdef comes in three pieces, then an empty rest.
  const struct {
    std::string bytes;
    int32_t size;
    std::string lines;  // each with its result
  } cases[] = {
      {"ab\r\ncd", 16, "0ab 0cd 2"}, {"abcdef\n", 3, "1ab 1cd 1ef 0 2"}, {"\r", 16, "2"}, {"a\0b"s, 16, "0a 0b 2"}};
  for (const auto& c : cases) {
    ByteStream stream(c.bytes);
    std::string lines;
    for (int32_t result = 0; result != MStream::NoMoreLines;) {
      char line[16];
      result = stream.ReadLine(line, c.size);
      lines += (lines.empty() ? "" : " ") + std::to_string(result) + line;
    }
    EXPECT_EQ(lines, c.lines);
  }
}

TEST(MStream, ReadsTextAndBytesToTheEndHoweverTheyArrive) {
  const std::string content = std::string(5000, 'a') + "\0b\r\n\xAB"s;
  for (const int32_t largestRead : {7, 4096, 100000}) {
    ByteStream stream(content, largestRead);
    MString line;
    EXPECT_TRUE(stream.ReadTextLine(line));
    EXPECT_EQ(line.Length(), 5000);
    // The zero byte ended the line and was consumed, so the rest starts at b.
    EXPECT_EQ(stream.ReadAllHex(false), "620D0AAB");
    EXPECT_FALSE(stream.ReadTextLine(line));

    stream.position = 4998;
    const MString text = stream.ReadAllText(false);
    // Reading all text turns the zero into a line feed and drops the carriage return.
    EXPECT_EQ(text, "aa\nb\n\xAB");

    ByteStream copy;
    stream.position = 0;
    stream.CopyTo(copy);
    EXPECT_EQ(copy.bytes, content);

    stream.position = 0;
    // The qualified call runs the base class version, which goes forward only and stops at the end
    // of the stream.
    stream.MStream::Seek(5001, MStream::FromStart);
    EXPECT_EQ(stream.position, 5001u);
    stream.MStream::Seek(100, MStream::FromCurrent);
    EXPECT_EQ(stream.position, content.size());
    EXPECT_THROW(stream.MStream::Seek(0, MStream::FromStart), MException);
    EXPECT_THROW(stream.MStream::Seek(0, 3), MException);
  }
}

TEST(MStream, WritesTextAsUtf8) {
  ByteStream stream;
  stream.WriteLine(u"aé€");
  stream.WriteZeros(2500);
  EXPECT_EQ(stream.bytes, "a\xC3\xA9\xE2\x82\xAC\n" + std::string(2500, '\0'));
}

}  // namespace
