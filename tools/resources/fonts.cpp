// Prepares a TrueType file for a style: without the tables of kerning and ligatures, which no text of ours uses, and
// with wider blanks, and with the black circle that stands for the characters of a password.
#include <bit>
#include <map>
#include <stdexcept>
#include <vector>

#include "contents.h"

namespace {

constexpr uint32_t kBullet = 0x2022, kBlackCircle = 0x25CF;

// All numbers of the format have their high byte first.
uint32_t Read(const std::string& bytes, size_t offset, int size) {
  uint32_t number = 0;
  for (int i = 0; i < size; ++i) number = number << 8 | static_cast<uint8_t>(bytes.at(offset + i));
  return number;
}

std::string Numbers(int size, std::initializer_list<size_t> numbers) {
  std::string bytes;
  for (const size_t number : numbers) {
    for (int i = size - 1; i >= 0; --i) bytes += static_cast<char>(number >> 8 * i);
  }
  return bytes;
}

uint32_t Checksum(const std::string& padded) {
  uint32_t sum = 0;
  for (size_t offset = 0; offset < padded.size(); offset += 4) sum += Read(padded, offset, 4);
  return sum;
}

// The glyph of each character, from the table's map of format 12: ranges of {first, last, first glyph}.
std::map<uint32_t, uint32_t> ReadCharacterMap(const std::string& table) {
  for (size_t i = 0; i < Read(table, 2, 2); ++i) {
    const size_t start = Read(table, 8 + 8 * i, 4);
    if (Read(table, start, 2) != 12) continue;
    std::map<uint32_t, uint32_t> glyphs;
    for (size_t k = 0; k < Read(table, start + 12, 4); ++k) {
      const size_t range = start + 16 + 12 * k;
      uint32_t glyph = Read(table, range + 8, 4);
      for (uint32_t c = Read(table, range, 4); c <= Read(table, range + 4, 4); ++c) glyphs[c] = glyph++;
    }
    return glyphs;
  }
  throw std::runtime_error("the font has no character map of format 12");
}

std::string WriteCharacterMap(const std::map<uint32_t, uint32_t>& glyphs) {
  struct Range {
    uint32_t first, last, glyph;
  };
  std::vector<Range> ranges;
  for (const auto& [character, glyph] : glyphs) {
    Range* open = ranges.empty() ? nullptr : &ranges.back();
    if (open && character == open->last + 1 && glyph == open->glyph + character - open->first) {
      open->last = character;
    } else {
      ranges.push_back({character, character, glyph});
    }
  }
  // One map, for all of Unicode (platform 3, encoding 10), right behind this header.
  std::string table = Numbers(2, {0, 1, 3, 10}) + Numbers(4, {12});
  table += Numbers(2, {12, 0}) + Numbers(4, {16 + 12 * ranges.size(), 0, ranges.size()});
  for (const Range& range : ranges) table += Numbers(4, {range.first, range.last, range.glyph});
  return table;
}

using Tables = std::map<std::string, std::string>;

Tables ReadTables(const std::string& file) {
  Tables tables;
  for (size_t i = 0; i < Read(file, 4, 2); ++i) {
    const size_t entry = 12 + 16 * i;
    tables[file.substr(entry, 4)] = file.substr(Read(file, entry + 8, 4), Read(file, entry + 12, 4));
  }
  return tables;
}

std::string WriteTables(Tables tables) {
  constexpr size_t kAdjustment = 8;  // in "head": the word that gives the whole file a fixed sum
  tables.at("head").replace(kAdjustment, 4, 4, '\0');

  const size_t count = tables.size(), power = std::bit_floor(count), dataStart = 12 + 16 * count;
  std::string directory = Numbers(4, {0x10000});
  directory += Numbers(2, {count, 16 * power, size_t(std::countr_zero(power)), 16 * (count - power)});
  std::string data;
  size_t head = 0;
  for (const auto& [tag, table] : tables) {
    const std::string padded = table + std::string(-table.size() % 4, '\0');
    if (tag == "head") head = dataStart + data.size();
    directory += tag + Numbers(4, {Checksum(padded), dataStart + data.size(), table.size()});
    data += padded;
  }
  std::string file = directory + data;
  return file.replace(head + kAdjustment, 4, Numbers(4, {0xB1B0AFBA - Checksum(file)}));
}

// The fonts have blanks for print. At the sizes of an editor those are three pixels wide, and words run together.
void WidenBlank(Tables& tables, size_t blank) {
  constexpr size_t kCount = 34;  // in "hhea": how many glyphs have a width of their own
  if (blank >= Read(tables.at("hhea"), kCount, 2)) throw std::runtime_error("the font's blank has no width of its own");
  std::string& widths = tables.at("hmtx");
  widths.replace(4 * blank, 2, Numbers(2, {Read(widths, 4 * blank, 2) * 4 / 3}));
}

}  // namespace

std::string PrepareFont(const std::string& file) {
  Tables tables = ReadTables(file);
  for (const char* tag : {"GDEF", "GPOS", "GSUB"}) tables.erase(tag);
  auto glyphs = ReadCharacterMap(tables.at("cmap"));
  WidenBlank(tables, glyphs.at(' '));
  glyphs.emplace(kBlackCircle, glyphs.at(kBullet));
  tables["cmap"] = WriteCharacterMap(glyphs);
  return WriteTables(std::move(tables));
}
