/*
 * Converts between MString and bytes in ASCII, UTF-8, UTF-16 and table-driven 8-bit sets. GetCodec
 * picks a constant codec object by name; its methods hand a fresh decoder or encoder to the shared
 * templates DecodeText, ReadTextLine and WriteText. Conversion state therefore lasts for one call
 * and the codecs themselves never change. Encode stands apart: three codecs leave it to MString,
 * and the table codec fills a buffer itself.
 */
#include "core/encoding/MEncoding.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#include "core/MException.h"
#include "core/streams/MStream.h"
#include "core/streams/MStreamReader.h"
#include "core/streams/MStreamWriter.h"
#include "core/text/MFormat.h"
#include "core/text/MLocale.h"
#include "core/text/MStringAppender.h"
#include "core/text/Translate.h"
#include "core/text/characters.h"
#include "core/text/utf8.h"

// Every encoding is a decoder and an encoder that see one byte or one unit at a time:
//
//   decoder.Put(byte, put)   calls put(char16_t) for the units that the byte completes; false when it ends the text
//   encoder.Put(unit, put)   calls put(uint8_t) for the bytes that the unit completes
//
// Whole texts, lines and buffered writing follow from these.
namespace MEncoding {
namespace {

// Most text is ASCII. UTF-8 leaves it as it is, so these let it through eight characters at a time.
constexpr int32_t kBlock = 8;
using ByteBlock = uint8_t __attribute__((vector_size(kBlock)));
using UnitBlock = uint16_t __attribute__((vector_size(kBlock * sizeof(char16_t))));

// Takes what is in the reader's buffer, up to a block with a line end, another control character or a long sequence.
void ReadAscii(const Utf8Decoder& decoder, MStreamReader& reader, MStringAppender& units) {
  // Inside a multi-byte character the next bytes belong to the decoder, which must see them one by
  // one.
  if (!decoder.IsBetweenCharacters()) return;
  for (; reader.CountBuffered() >= kBlock; reader.SkipBuffered(kBlock)) {
    uint64_t bytes;
    std::memcpy(&bytes, reader.GetBuffered(), kBlock);
    constexpr uint64_t kEach = 0x0101010101010101;
    // Tests eight bytes at once. A byte from 0x80 has its high bit set already; one below 0x20
    // gets it from the subtraction, as 0x0A - 0x20 gives 0xEA, while 0x41 - 0x20 gives 0x21 and
    // passes. A borrow can disturb a neighbour only in a block that is refused anyway. A refused
    // block stays in the reader for the decoder.
    if ((bytes | (bytes - ' ' * kEach)) & 0x80 * kEach) return;
    char16_t block[kBlock];
    const auto widened = __builtin_convertvector(std::bit_cast<ByteBlock>(bytes), UnitBlock);
    std::memcpy(block, &widened, sizeof(block));
    units.AddBlock(block);
  }
}

// Overload for the other decoders: it takes nothing, so every byte goes through Put.
template <class Decoder>
void ReadAscii(const Decoder&, MStreamReader&, MStringAppender&) {}

// Answers the number of characters written.
int32_t WriteAscii(const Utf8Encoder& encoder, MStreamWriter& writer, const char16_t* units, int32_t count) {
  if (!encoder.IsBetweenCharacters()) return 0;
  int32_t written = 0;
  for (; written + kBlock <= count; written += kBlock) {
    uint64_t halves[2];
    std::memcpy(halves, units + written, sizeof(halves));
    // The mask covers all but the low seven bits of each of the eight units, so a single character
    // from 0x80 sends the block to the encoder.
    if ((halves[0] | halves[1]) & 0xFF80FF80FF80FF80) break;
    const auto narrowed = __builtin_convertvector(std::bit_cast<UnitBlock>(halves), ByteBlock);
    writer.WriteBytes(&narrowed, kBlock);
  }
  return written;
}

// Chosen for the other encoders, and for UTF-8 when the units are not char16_t. Zero written means
// that the caller encodes each unit itself.
template <class Encoder, class Unit>
int32_t WriteAscii(const Encoder&, MStreamWriter&, const Unit*, int32_t) {
  return 0;
}

template <class Decoder>
MString DecodeText(Decoder decoder, const MSharedBuffer& bytes) {
  MString text;
  MStringAppender units(text);
  const auto add = [&](char16_t unit) { units.Add(unit); };
  // The condition does the work: it decodes a byte and stops at the end of the buffer or at the
  // first byte that ends the text.
  for (int32_t i = 0; i < bytes.Size() && decoder.Put(bytes.Data()[i], add); ++i) {
  }
  units.Flush();
  return text;
}

// A line ends at a line feed, a zero or the end of the input. Carriage returns are dropped
// wherever they stand, so "a\r\n" gives "a".
template <class Decoder>
bool ReadTextLine(Decoder decoder, MStreamReader& reader, MString& line) {
  line.Clear();
  MStringAppender units(line);
  bool isEnded = false;
  const auto add = [&](char16_t unit) {
    if (unit == '\n' || unit == 0) {
      isEnded = true;
    } else if (unit != '\r') {
      units.Add(unit);
    }
  };
  while (!isEnded) {
    // Tried before every byte, so that the fast way resumes after a character that had to be
    // decoded singly.
    ReadAscii(decoder, reader, units);
    uint8_t byte;
    if (!reader.ReadByte(byte)) break;
    if (!decoder.Put(byte, add)) isEnded = true;
  }
  units.Flush();
  // An empty line that was ended counts as a line, and so does a last line without a line feed.
  // False means that the input ended with nothing read.
  return isEnded || !line.IsEmpty();
}

template <class Encoder>
void WriteText(Encoder encoder, MStreamWriter& writer, const MString& text) {
  const auto put = [&](uint8_t byte) { writer.WriteByte(byte); };
  const int32_t length = text.Length();
  text.VisitText([&](auto* units) {
    for (int32_t i = 0; i < length; ++i) {
      // Moves i past the blocks written. Of 20 plain UTF-16 units, 16 go out as two blocks and Put
      // takes the last four one by one. The blocks may reach the end of the text, hence the test
      // that follows.
      i += WriteAscii(encoder, writer, units + i, length - i);
      if (i < length) encoder.Put(Widen(units[i]), put);
    }
  });
}

// --- ASCII: bytes from 0x80 are kept as MString keeps them in literals.

struct AsciiDecoder {
  template <class Sink>
  bool Put(uint8_t byte, Sink&& put) {
    if (byte) put(Widen(static_cast<char>(byte)));
    return byte != 0;
  }
};

struct AsciiEncoder {
  template <class Sink>
  void Put(char16_t unit, Sink&& put) {
    // Keeps the low byte only: U+0141 is written as 0x41.
    put(static_cast<uint8_t>(unit));
  }
};

class ASCIICodec final : public Codec {
 public:
  MString GetName() const override { return "ascii"; }
  MString Decode(const MSharedBuffer& bytes) const override { return DecodeText(AsciiDecoder(), bytes); }
  MSharedBuffer Encode(const MString& text, bool zeroTerminate) const override {
    return text.CopyToAnsiBuffer(zeroTerminate);
  }
  bool ReadLine(MStreamReader& reader, MString& line) const override {
    return ReadTextLine(AsciiDecoder(), reader, line);
  }
  void Write(MStreamWriter& writer, const MString& text) const override { WriteText(AsciiEncoder(), writer, text); }
};

// --- UTF-8

class UTF8Codec final : public Codec {
 public:
  MString GetName() const override { return "utf8"; }
  MString Decode(const MSharedBuffer& bytes) const override { return DecodeText(Utf8Decoder(), bytes); }
  MSharedBuffer Encode(const MString& text, bool zeroTerminate) const override {
    return text.ToUTF8Buffer(zeroTerminate);
  }
  bool ReadLine(MStreamReader& reader, MString& line) const override {
    return ReadTextLine(Utf8Decoder(), reader, line);
  }
  void Write(MStreamWriter& writer, const MString& text) const override { WriteText(Utf8Encoder(), writer, text); }
};

// --- UTF-16, low byte first

struct Utf16Decoder {
  template <class Sink>
  bool Put(uint8_t byte, Sink&& put) {
    // The first byte of a pair just waits here, so a zero byte alone doesn't end the text; only a
    // zero unit does. An odd byte at the end of the input is dropped.
    if (!hasLow) {
      low = byte;
      hasLow = true;
      return true;
    }
    hasLow = false;
    // The second byte is the high one: 0xAC and then 0x20 give U+20AC.
    const auto unit = static_cast<char16_t>(low | byte << 8);
    if (unit) put(unit);
    return unit != 0;
  }

  uint8_t low = 0;
  bool hasLow = false;
};

struct Utf16Encoder {
  template <class Sink>
  void Put(char16_t unit, Sink&& put) {
    put(static_cast<uint8_t>(unit));
    put(static_cast<uint8_t>(unit >> 8));
  }
};

class UTF16Codec final : public Codec {
 public:
  MString GetName() const override { return "utf16"; }
  MString Decode(const MSharedBuffer& bytes) const override { return DecodeText(Utf16Decoder(), bytes); }
  MSharedBuffer Encode(const MString& text, bool zeroTerminate) const override {
    return text.CopyToWideBuffer(zeroTerminate);
  }
  // Consumes two bytes and throws unless they are the mark that WriteHeader puts out.
  void ReadHeader(MStream& stream) const override {
    std::array<uint8_t, 2> header;
    stream.ReadExactly(header.data(), header.size());
    if (header != kHeader) throw MException("", "Invalid UTF8 header.", MExceptionGeneral);
  }
  void WriteHeader(MStream& stream) const override { stream.Write(kHeader.data(), kHeader.size()); }
  bool ReadLine(MStreamReader& reader, MString& line) const override {
    return ReadTextLine(Utf16Decoder(), reader, line);
  }
  void Write(MStreamWriter& writer, const MString& text) const override { WriteText(Utf16Encoder(), writer, text); }

 private:
  static constexpr std::array<uint8_t, 2> kHeader = {0xFF, 0xFE};
};

// --- 8-bit character sets

struct CharsetTable {
  const char* names[7];  // ended by the first null
  char16_t upper[128];   // the characters of the bytes from 0x80
};

constexpr CharsetTable kCharsets[] = {
#include "core/encoding/charsets.inc"
};
constexpr size_t kCharsetCount = std::size(kCharsets);

// The characters of an upper half in ascending order, each with its byte.
struct CodePair {
  char16_t character;
  uint8_t byte;
};
using ReverseMap = std::array<CodePair, 128>;

// Built at compile time from the tables and sorted by character, because TableEncoder searches it
// by halving.
constexpr auto kReverseMaps = [] {
  std::array<ReverseMap, kCharsetCount> maps{};
  for (size_t table = 0; table < kCharsetCount; ++table) {
    for (int i = 0; i < 128; ++i) maps[table][i] = {kCharsets[table].upper[i], static_cast<uint8_t>(0x80 + i)};
    std::sort(maps[table].begin(), maps[table].end(),
              [](const CodePair& a, const CodePair& b) { return a.character < b.character; });
  }
  return maps;
}();

struct TableDecoder {
  template <class Sink>
  bool Put(uint8_t byte, Sink&& put) {
    // The lower half is ASCII in every set. Byte 0xE9 reads upper[0x69]; a zero byte puts nothing
    // and ends the text.
    if (byte) put(byte < 0x80 ? byte : table.upper[byte - 0x80]);
    return byte != 0;
  }

  const CharsetTable& table;
};

struct TableEncoder {
  template <class Sink>
  void Put(char16_t unit, Sink&& put) {
    if (unit < 0x80) {
      put(static_cast<uint8_t>(unit));
      return;
    }
    // Finds the first entry not below the character, which may be a greater one or the end, so
    // both are checked. A character the set doesn't have is left out without an error.
    const auto* found = std::lower_bound(map.begin(), map.end(), unit,
                                         [](const CodePair& pair, char16_t sought) { return pair.character < sought; });
    if (found != map.end() && found->character == unit) put(found->byte);
  }

  const ReverseMap& map;
};

class TableCodec final : public Codec {
 public:
  constexpr explicit TableCodec(size_t index) : m_table(&kCharsets[index]), m_map(&kReverseMaps[index]) {}

  MString GetName() const override { return m_table->names[0]; }
  MString Decode(const MSharedBuffer& bytes) const override { return DecodeText(TableDecoder{*m_table}, bytes); }
  MSharedBuffer Encode(const MString& text, bool zeroTerminate) const override {
    // Enough room, since the encoder puts at most one byte for a unit.
    MSharedBuffer bytes(text.Length() + zeroTerminate);
    int32_t size = 0;
    TableEncoder encoder{*m_map};
    for (int32_t i = 0; i < text.Length(); ++i) {
      encoder.Put(text[i], [&](uint8_t byte) { bytes->data[size++] = byte; });
    }
    if (zeroTerminate) bytes->data[size++] = 0;
    // Cuts off the room of characters that were left out. Five units of which two have no byte,
    // plus the terminator, take 6 bytes at first and 4 in the end.
    bytes->Resize(size);
    return bytes;
  }
  bool ReadLine(MStreamReader& reader, MString& line) const override {
    return ReadTextLine(TableDecoder{*m_table}, reader, line);
  }
  void Write(MStreamWriter& writer, const MString& text) const override {
    WriteText(TableEncoder{*m_map}, writer, text);
  }

  bool HasName(const MString& name) const {
    for (const char* own : m_table->names) {
      if (!own) break;
      if (MLocale::CompareNoCase(own, name) == 0) return true;
    }
    return false;
  }

 private:
  const CharsetTable* m_table;
  const ReverseMap* m_map;
};

constexpr ASCIICodec kAscii;
constexpr UTF8Codec kUtf8;
constexpr UTF16Codec kUtf16;
// Makes one codec for each table, in table order, with the index that its constructor needs.
constexpr auto kTableCodecs = []<size_t... index>(std::index_sequence<index...>) {
  return std::array{TableCodec(index)...};
}
(std::make_index_sequence<kCharsetCount>());

}  // namespace

void Codec::WriteLine(MStreamWriter& writer, const MString& text) const {
  Write(writer, text);
  // Goes through the codec too, so the line end has the right width: 0x0A 0x00 in UTF-16.
  Write(writer, "\n");
}

// An empty name means ASCII. Letter case is ignored, the first table with a matching name wins,
// and an unknown name throws. The codec lives as long as the program, so callers may keep the
// reference.
const Codec& GetCodec(const MString& name) {
  const auto isNamed = [&](const char* codecName) { return MLocale::CompareNoCase(name, codecName) == 0; };
  if (name.IsEmpty()) return kAscii;
  if (isNamed("utf8") || isNamed("utf-8")) return kUtf8;
  if (isNamed("utf16") || isNamed("utf-16")) return kUtf16;
  for (const TableCodec& codec : kTableCodecs) {
    if (codec.HasName(name)) return codec;
  }
  throw MException("", Format(Translate("No codec found for encoding {0}."), name), MExceptionGeneral);
}

}  // namespace MEncoding
