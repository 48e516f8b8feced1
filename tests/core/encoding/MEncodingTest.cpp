/*
 * Checks the codecs in both directions and the text reader and writer built on them. The codec
 * tests go through Decode and Encode, which look a codec up by name and turn its buffers into
 * plain strings. The reader and writer tests use a ByteStream in memory that can limit the size of
 * a read or act as a full disk, so that split characters, buffering and failures can be provoked.
 */
#include <gtest/gtest.h>

#include "core/encoding/MEncoding.h"
#include "core/streams/MTextReader.h"
#include "core/streams/MTextWriter.h"
#include "support/ByteStream.h"
#include "support/print.h"

namespace {

using MEncoding::GetCodec;
using namespace std::string_literals;

MString Decode(const MString& encoding, const std::string& bytes) {
  return GetCodec(encoding).Decode(MSharedBuffer::Copy(bytes.data(), static_cast<int32_t>(bytes.size())));
}

std::string Encode(const MString& encoding, const MString& text, bool zeroTerminate = false) {
  const MSharedBuffer bytes = GetCodec(encoding).Encode(text, zeroTerminate);
  // The size is passed along because the bytes may contain zeros, as UTF-16 does, and these must
  // not end the string.
  return {reinterpret_cast<const char*>(bytes.Data()), static_cast<size_t>(bytes.Size())};
}

TEST(MEncoding, FindsCodecsByAnyOfTheirNames) {
  EXPECT_EQ(GetCodec("").GetName(), "ascii");
  EXPECT_EQ(GetCodec("UTF-8").GetName(), "utf8");
  EXPECT_EQ(GetCodec("Utf16").GetName(), "utf16");
  // The addresses are compared because both names must lead to the same codec object.
  EXPECT_EQ(&GetCodec("LATIN2"), &GetCodec("iso-ir-101"));
  EXPECT_EQ(GetCodec("ISO-8859-1").GetName(), "windows-1252");
  EXPECT_EQ(GetCodec("HP-ROMAN8").GetName(), "roman8");
  // The default codec calls itself ascii, yet it is found by the empty name only; asking for ascii
  // is an error like any unknown name.
  for (const char* unknown : {"klingon", "ascii"}) {
    try {
      GetCodec(unknown);
      ADD_FAILURE() << unknown;
    } catch (const MException& e) {
      EXPECT_EQ(e.GetMessage(), MString("No codec found for encoding ") + unknown + ".");
    }
  }
}

TEST(MEncoding, DecodesBytes) {
  // Without an encoding a byte is widened with its sign, so E9 becomes U+FFE9. A zero ends the
  // text, as does a zero unit in UTF-16, where an odd last byte is dropped. In the long UTF-8 case
  // the byte order mark in the middle, the stray 80 and the unfinished E2 82 yield nothing. Bytes
  // that a character set leaves undefined become U+FFFD.
  const struct {
    const char* encoding;
    std::string bytes;
    std::u16string text;
  } cases[] = {
      {"", "a\xE9\0b"s, u"a\xFFE9"},
      {"utf8", "\xEF\xBB\xBF"s + "A", u"A"},
      {"utf8", "\xC3"s + "A", u"\x0001"},
      {"utf8", "\xF0\x9F\x98\x80", u"\U0001F600"},
      {"utf8", "A\0B"s, u"A"},
      {"utf8", "\x41\xEF\xBB\xBF\xC3\x41\x80\xF0\x9F\x98\x80\xE2\x82", u"A\x0001\U0001F600"},
      {"utf16", "A\0\xAC\x20\0\0B\0"s, u"A€"},
      {"utf16", "A\0B"s, u"A"},
      {"KOI8-R", "\xC0", u"\x044E"},
      {"windows-1251", "\xC0", u"\x0410"},
      {"IBM866", "\xC0", u"\x2514"},
      {"ISO-8859-1", "\x80", u"€"},
      {"ISO-8859-7", "\xA4\xA1", u"\xFFFD\x2018"},
      {"ISO-8859-8", "\xAF", u"\x203E"},
      {"roman8", "\x80\xA1", u"\xFFFDÀ"},
      {"windows-1252", "a\0b"s, u"a"},
  };
  for (const auto& c : cases) EXPECT_EQ(Decode(c.encoding, c.bytes), c.text.c_str()) << c.encoding;
}

TEST(MEncoding, EncodesTextAndDropsWhatTheEncodingLacks) {
  // ISO-8859-1 shares the table of windows-1252, where byte 80 is the euro sign; U+0080 therefore
  // has no byte and is dropped. The default encoding writes é as a plain e.
  const struct {
    const char* encoding;
    const char16_t* text;
    std::string bytes;
  } cases[] = {
      {"", u"é\xFFE9", "e\xE9"},           {"utf8", u"é", "\xC3\xA9"},   {"utf16", u"A€", "A\0\xAC\x20"s},
      {"windows-1252", u"é€", "\xE9\x80"}, {"ISO-8859-2", u"a€b", "ab"}, {"ISO-8859-1", u"\x0080", ""},
      {"ISO-8859-8", u"\x00AF", ""},
  };
  for (const auto& c : cases) EXPECT_EQ(Encode(c.encoding, c.text), c.bytes) << c.encoding;
  // The euro sign is missing from latin2, so only the terminator is left. In UTF-16 the terminator
  // takes two bytes.
  EXPECT_EQ(Encode("latin2", u"€", true), "\0"s);
  EXPECT_EQ(Encode("utf16", "", true), "\0\0"s);
}

TEST(MEncoding, EveryCharacterOfACharacterSetComesBack) {
  const char* names[] = {"KOI8-R",       "KOI8-U",       "ISO-8859-2",   "ISO-8859-3",   "ISO-8859-4",   "ISO-8859-5",
                         "ISO-8859-6",   "ISO-8859-7",   "ISO-8859-8",   "ISO-8859-9",   "ISO-8859-10",  "ISO-8859-13",
                         "ISO-8859-14",  "ISO-8859-16",  "IBM850",       "IBM874",       "IBM866",       "windows-1250",
                         "windows-1251", "windows-1252", "windows-1253", "windows-1254", "windows-1255", "windows-1256",
                         "windows-1257", "windows-1258", "Apple Roman",  "roman8"};
  for (const char* name : names) {
    // Zero is left out because decoding ends there.
    for (int byte = 1; byte < 256; ++byte) {
      const std::string bytes(1, static_cast<char>(byte));
      const MString character = Decode(name, bytes);
      ASSERT_EQ(character.Length(), 1);
      // Undefined bytes all decode to U+FFFD, so there is no way back from it to the byte.
      if (character[0] == 0xFFFD) continue;
      ASSERT_EQ(Encode(name, character), bytes) << name;
    }
  }
}

TEST(MTextReader, ReadsLinesWhateverTheEncodingAndTheSizeOfTheReads) {
  const std::string longLine(1000, 'x');
  const std::string plain = "ab\r\ncd\n\n" + longLine + "\n\xC3\xA9";
  std::string wide = "\xFF\xFE";
  // Each unit is written low byte first, which is the order that the mark FF FE announces.
  for (const char16_t unit : u"ab\r\ncd\n\n" + std::u16string(1000, u'x') + u"\né") {
    wide += {static_cast<char>(unit), static_cast<char>(unit >> 8)};
  }
  const struct {
    const char* encoding;
    const std::string& bytes;
  } cases[] = {{"utf-8", plain}, {"utf-16", wide}};
  for (const auto& c : cases) {
    for (const int bufferSize : {1, 7, 1024}) {
      // The stream hands out at most 5 bytes at a time. Together with buffers of 1 and 7 bytes
      // this splits characters and the pair of carriage return and line feed between reads.
      ByteStream stream(c.bytes, 5);
      MTextReader reader(stream, c.encoding, bufferSize);
      MString line;
      for (const MString& expected :
           {MString("ab"), MString("cd"), MString(), MString(longLine.c_str()), MString(u"é")}) {
        EXPECT_TRUE(reader.ReadLine(line));
        EXPECT_EQ(line, expected) << c.encoding << bufferSize;
      }
      // The last line counts although no line feed follows it; only the call after it fails, and
      // that call also clears the line.
      EXPECT_FALSE(reader.ReadLine(line));
      EXPECT_TRUE(line.IsEmpty());
    }
  }
}

TEST(MTextReader, TakesNoMoreThanItsBufferFromTheStreamAndCanChangeTheEncoding) {
  ByteStream stream("header\n\xE9\nbody");
  // With a buffer of one byte nothing behind the line feed has been taken yet, so the new encoding
  // applies from the next line on, and the stream still holds the body for other readers.
  MTextReader reader(stream, "utf-8", 1);
  MString line;
  reader.ReadLine(line);
  reader.SetEncoding("latin2");
  reader.ReadLine(line);
  EXPECT_EQ(line, u"é");
  EXPECT_EQ(stream.bytes.substr(stream.position), "body");
}

TEST(MTextReader, RefusesAWrongHeader) {
  // The first stream starts with the mark for the opposite byte order, the second has only half a
  // mark.
  ByteStream wrong("\xFE\xFF");
  ByteStream missing("\xFF");
  EXPECT_THROW(MTextReader(wrong, "utf-16"), MException);
  EXPECT_THROW(MTextReader(missing, "utf-16"), MException);
}

TEST(MTextWriter, WritesWhatTheReaderReads) {
  for (const char* encoding : {"utf-8", "utf-16", "windows-1250"}) {
    ByteStream stream;
    {
      // The inner scope matters: the writer's destructor writes out what is still buffered, and
      // the reader needs all of it.
      MTextWriter writer(stream, encoding);
      for (int i = 0; i < 500; ++i) writer.Write(u"é€");
      writer.WriteLine("");
      writer.WriteLine("end");
    }
    MTextReader reader(stream, encoding);
    MString line;
    EXPECT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line.Length(), 1000);
    EXPECT_EQ(line.Mid(998), u"é€");
    EXPECT_TRUE(reader.ReadLine(line));
    EXPECT_EQ(line, "end");
  }
}

TEST(MTextWriter, ReportsAFullDiskWhenFlushedAndSwallowsItWhenDestroyed) {
  ByteStream stream;
  stream.isFull = true;
  {
    MTextWriter writer(stream, "utf-8");
    writer.Write("text");
    EXPECT_THROW(writer.Flush(), MException);
    // This leaves text in the buffer, so the destructor meets the full disk too. An exception
    // leaving it would end the program.
    writer.Write("text");
  }
  EXPECT_EQ(stream.bytes, "");
}

}  // namespace
