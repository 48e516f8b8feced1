/*
 * Covers the memory stream's growth, sharing, seeking and line reading, and the hexadecimal stream
 * that spells bytes as digits on top of another stream. Buffers may be shared or borrowed, so
 * several checks look at the source after the stream was written to.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "io/streams/MHexaStream.h"
#include "io/streams/MMemoryStream.h"
#include "support/ByteStream.h"
#include "support/throws.h"

namespace {

std::string Content(MMemoryStream& stream) {
  stream.Seek(0, MStream::FromStart);
  return {reinterpret_cast<const char*>(stream.GetCurrentData()), static_cast<size_t>(stream.GetSize())};
}

TEST(MMemoryStream, DoublesItsCapacity) {
  MMemoryStream stream;
  std::string capacities;
  // The totals are 1, 2, 3, 8 and 108 bytes, each rounded up to a power of two.
  for (int size : {1, 1, 1, 5, 100}) {
    stream.WriteZeros(size);
    capacities += std::to_string(stream.GetSharedBuffer().Size()) + " ";
  }
  EXPECT_EQ(capacities, "1 2 4 8 128 ");
  // Asking for less keeps the block of 128 but cuts the content, and the position with it, to five
  // bytes. Compact is what gives the memory back.
  stream.Reserve(5);
  EXPECT_EQ(stream.GetSharedBuffer().Size(), 128);
  EXPECT_EQ(stream.GetSize(), 5);
  EXPECT_EQ(stream.GetPosition(), 5);
  stream.Compact();
  EXPECT_EQ(stream.GetSharedBuffer().Size(), 5);
}

TEST(MMemoryStream, CopiesAForeignBlockBeforeItChanges) {
  MMemoryStream stream;
  stream.Write("abc", 3);
  const MSharedBuffer taken = stream.GetSharedBuffer();
  stream.Write("d", 1);
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(taken.Data()), 3), "abc");

  const char borrowed[] = "xyz";
  // Whether the bytes are borrowed or shared, reading works in place, and the first write must
  // move to a private copy.
  for (MMemoryStream reader : {MMemoryStream(borrowed, 3), MMemoryStream(taken)}) {
    char bytes[8];
    EXPECT_EQ(reader.Read(bytes, sizeof(bytes)), 3);
    reader.Seek(0, MStream::FromStart);
    reader.Write("!", 1);
    EXPECT_EQ(Content(reader).substr(0, 1), "!");
  }
  EXPECT_STREQ(borrowed, "xyz");
  EXPECT_EQ(taken.Data()[0], 'a');
}

TEST(MMemoryStream, StaysInsideWhenItSeeks) {
  MMemoryStream stream("0123456789", 10);
  const auto at = [&](int64_t offset, int32_t origin) {
    stream.Seek(offset, origin);
    return stream.GetPosition();
  };
  EXPECT_EQ(at(4, MStream::FromStart), 4);
  EXPECT_EQ(at(-10, MStream::FromCurrent), 0);
  EXPECT_EQ(at(-3, MStream::FromEnd), 7);
  // Cut to 32 bits this offset would be -1 and lead to 6; it has to stop at the end, 10.
  EXPECT_EQ(at(0xFFFFFFFF, MStream::FromCurrent), 10);
  EXPECT_EQ(at(INT64_MIN, MStream::FromCurrent), 0);
  EXPECT_THROWS(stream.Seek(5, 7), "Invalid seek origin.", 2);
}

TEST(MMemoryStream, KeepsZeroBytesInLines) {
  const char text[] = "a\0b\r\nlong\n\nend";
  MMemoryStream stream(text, sizeof(text) - 1);
  std::string lines;
  for (int32_t result = 0; result != MStream::NoMoreLines;) {
    // Room for three characters and the closing zero. Result 1 means the line goes on, 0 that it
    // ended, 2 that nothing is left.
    char line[4] = "???";
    result = stream.ReadLine(line, sizeof(line));
    // For the line with a zero byte, strlen would stop after the "a", so its length is given.
    lines += std::string(line, line[0] == 'a' ? 3 : std::strlen(line)) + std::to_string(result) + " ";
  }
  EXPECT_EQ(lines, std::string("a\0b1 0 lon1 g0 0 end1 2 ", 24));
}

TEST(MMemoryStream, RefusesToGrowBeyondItsLimit) {
  MMemoryStream stream("", 0);
  stream.AttachBuffer("", INT32_MAX);  // only its size is looked at
  // At position INT32_MAX one more byte no longer fits the 32-bit size, so the write must throw
  // before it touches the block.
  stream.Seek(0, MStream::FromEnd);
  EXPECT_THROWS(stream.Write("x", 1), "Out of memory.", 0);
}

TEST(MHexaStream, SpellsBytesAndReadsThemAgain) {
  ByteStream digits;
  MHexaStream hexa(digits);
  std::string bytes;
  for (int i = 0; i < 300; ++i) bytes += static_cast<char>(i);
  hexa.Write(bytes.data(), 300);
  EXPECT_EQ(digits.bytes.substr(0, 8), "00010203");
  // Byte 255 sits at digits 510 and 511; after it the values start again from 0.
  EXPECT_EQ(digits.bytes.substr(510, 2), "FF");
  EXPECT_EQ(hexa.GetSize(), 300);

  std::string read(400, '?');
  EXPECT_EQ(hexa.Read(read.data(), 400), 300);
  EXPECT_EQ(read.substr(0, 300), bytes);

  MMemoryStream memory;
  // The fifth digit has no partner and is dropped.
  memory.WriteHexText("0a1B2");
  EXPECT_EQ(memory.ReadAllHex(true), "0A1B");
  EXPECT_THROWS(memory.WriteHexText("ff0g"), "Invalid character to be converted to a number.", 0);
  // The pair before the bad one has already been written and stays.
  EXPECT_EQ(memory.ReadAllHex(true), "0A1BFF");

  ByteStream odd("414");
  char byte;
  EXPECT_EQ(MHexaStream(odd).Read(&byte, 1), 1);
  ByteStream foreign("4\x80");
  EXPECT_THROWS(MHexaStream(foreign).Read(&byte, 1), "Invalid character to be converted to a number.", 0);
}

}  // namespace
