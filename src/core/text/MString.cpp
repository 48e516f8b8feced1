/*
 * Stores, searches, edits and converts reference-counted text. Editing starts by asking MakeRoom
 * for units that may be written; when the text is a literal, shared or too small, MakeWritable
 * supplies the memory. The units are then moved or filled, and the new length and zero terminator
 * are set last, because the steps before still read the old length. A pointer to the units taken
 * before such a request may be stale after it. Reading mostly goes through VisitText, so that one
 * lambda serves both 8-bit literals and 16-bit owned text, with Widen making their characters
 * comparable.
 */
#include "core/text/MString.h"

#include <locale.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cerrno>
#include <charconv>
#include <cstdarg>
#include <cstdio>
#include <cstring>

#include "core/containers/MSharedBuffer.h"
#include "core/memory.h"
#include "core/text/MCharFilter.h"
#include "core/text/MLocale.h"
#include "core/text/characters.h"
#include "core/text/utf8.h"

namespace {

// Most texts are short, and calling memcpy or memcmp for them costs more than the work. A block at each end, which may
// overlap, covers 2 to 16 units, and two of them 32.
using Block2 = uint32_t;
using Block4 = uint64_t;
using Block8 = std::array<uint64_t, 2>;
constexpr int32_t kShort = 32;

// Goes through memcpy because `from` need not be aligned for Block, and reading it through a Block
// pointer would break the aliasing rules.
template <class Block>
Block Load(const char16_t* from) {
  Block block;
  std::memcpy(&block, from, sizeof(block));
  return block;
}

// `count` must lie between one block and two. With Block8 and 11 units `behind` is 3, so units 0
// to 7 and 3 to 10 are copied. Both blocks are loaded before either is stored.
template <class Block>
void CopyEnds(const char16_t* from, char16_t* to, int32_t count) {
  const int32_t behind = count - sizeof(Block) / sizeof(char16_t);
  const Block first = Load<Block>(from);
  const Block last = Load<Block>(from + behind);
  std::memcpy(to, &first, sizeof(first));
  std::memcpy(to + behind, &last, sizeof(last));
}

// Same range of `count` as CopyEnds; units in the overlap are merely compared twice.
template <class Block>
bool HaveSameEnds(const char16_t* a, const char16_t* b, int32_t count) {
  const int32_t behind = count - sizeof(Block) / sizeof(char16_t);
  return Load<Block>(a) == Load<Block>(b) && Load<Block>(a + behind) == Load<Block>(b + behind);
}

[[gnu::always_inline]] inline void CopyShort(const char16_t* from, char16_t* to, int32_t count) {
  // For 17 to 32 units: with 20, the first call copies units 0 to 15 and the second 4 to 19.
  if (count > 16) {
    CopyEnds<Block8>(from, to, 16);
    CopyEnds<Block8>(from + count - 16, to + count - 16, 16);
  } else if (count >= 8) {
    CopyEnds<Block8>(from, to, count);
  } else if (count >= 4) {
    CopyEnds<Block4>(from, to, count);
  } else if (count >= 2) {
    CopyEnds<Block2>(from, to, count);
  } else if (count == 1) {
    *to = *from;
  }
}

[[gnu::always_inline]] inline void CopyUnits(const char16_t* from, char16_t* to, int32_t count) {
  if (count <= kShort) {
    CopyShort(from, to, count);
  } else {
    std::memcpy(to, from, static_cast<size_t>(count) * sizeof(char16_t));
  }
}

// Widens bytes with their sign, eight at a time: 0x41 becomes 0x0041 and 0x80 becomes 0xFF80. This
// must agree with Widen, which handles the last 0 to 7 bytes, and with operator[], or a text would
// change when it is copied from its literal.
void CopyUnits(const char* from, char16_t* to, int32_t count) {
  using Chars = signed char __attribute__((vector_size(8)));
  using Units = int16_t __attribute__((vector_size(16)));
  for (; count >= 8; count -= 8, from += 8, to += 8) {
    Chars chars;
    std::memcpy(&chars, from, sizeof(chars));
    const auto units = __builtin_convertvector(chars, Units);
    std::memcpy(to, &units, sizeof(units));
  }
  std::transform(from, from + count, to, [](char c) { return Widen(c); });
}

bool AreEqual(const char16_t* a, const char16_t* b, int32_t count) {
  // Two blocks reach from 4 to 16 units, 4 to 7 with Block4 and 8 to 16 with Block8; other lengths
  // go to memcmp.
  if (count < 4 || count > 16) return std::memcmp(a, b, static_cast<size_t>(count) * sizeof(char16_t)) == 0;
  return count < 8 ? HaveSameEnds<Block4>(a, b, count) : HaveSameEnds<Block8>(a, b, count);
}

}  // namespace

// --- Storage

void MString::Release() noexcept {
  // Valid only for the Shared form, which callers check first. The acquire load makes the writes
  // of holders that have already let go visible before the memory is freed.
  MStringBuffer* buffer = Buffer();
  // The only holder needs no interlocked decrement.
  if (buffer->count.load(std::memory_order_acquire) == 1 ||
      buffer->count.fetch_sub(1, std::memory_order_acq_rel) == 1) {
    std::free(buffer);
  }
}

// `units` includes the terminator. Afterwards the text is Inline, or Shared with a count of 1, and
// keeps as many of its characters as fit. The length is left for the caller to update.
char16_t* MString::MakeWritable(int32_t units) {
  // The limit keeps every size that is computed from a length within 32 bits.
  constexpr int32_t kMostUnits = 1 << 29;
  if (units < 1 || units > kMostUnits) RaiseOutOfMemory();
  const size_t needed = sizeof(MStringBuffer) + static_cast<size_t>(units) * sizeof(char16_t);
  // A text that is changed may go on growing. A new one takes what it needs, rounded up as the allocator does.
  const size_t size = IsEmpty() ? ((needed + 7) & ~size_t{15}) + 8 : std::bit_ceil(needed);
  // The head takes 8 bytes, so 21 units need 50. An empty text gets 56 bytes and a capacity of 24;
  // one with characters gets 64 bytes and a capacity of 28. Rounding up to powers of two keeps
  // repeated appends from reallocating each time.
  const auto capacity = static_cast<int32_t>((size - sizeof(MStringBuffer)) / sizeof(char16_t));

  // A sole holder can enlarge its buffer without a second one. The characters and the count of 1
  // come along, but the address may change, so m_text.shared is set anew.
  if (m_text.form == Form::Shared && Buffer()->count.load(std::memory_order_acquire) == 1) {
    auto* buffer = static_cast<MStringBuffer*>(MemoryReallocate(Buffer(), size));
    buffer->capacity = capacity;
    return m_text.shared = reinterpret_cast<char16_t*>(buffer + 1);
  }

  // Built apart from m_text, whose inline units and pointer share one union: writing there
  // directly would destroy the source of the copy.
  Text copy;
  if (units <= kInlineUnits) {
    copy.form = Form::Inline;
  } else {
    auto* buffer = static_cast<MStringBuffer*>(MemoryAllocate(size));
    buffer->capacity = capacity;
    // The memory is raw, so the atomic has to be constructed before anybody counts with it.
    new (&buffer->count) std::atomic<int32_t>(1);
    copy.shared = reinterpret_cast<char16_t*>(buffer + 1);
    copy.form = Form::Shared;
  }
  // Room for fewer characters than the text has cuts it off; one unit stays reserved for the
  // terminator.
  const int32_t length = std::min(m_text.length, units - 1);
  char16_t* to = copy.form == Form::Inline ? copy.own : copy.shared;
  VisitText([&](auto* text) { CopyUnits(text, to, length); });
  to[length] = 0;
  copy.length = length;
  // Released only after copying, since this may have become the last reference to the old units.
  // The assignment below adds no reference: the new buffer already counts this string.
  if (m_text.form == Form::Shared) Release();
  m_text = copy;
  return Units();
}

MString::MString(const char16_t* text) : MString() {
  if (text) *this = CopyWideString(text);
}

// Refers to `text` as if it were a literal just long enough for EnsureWritable to copy it, so a
// temporary buffer may be passed. Null gives an empty text.
MString MString::CopyCString(const char* text) {
  MString result(text);
  result.EnsureWritable(result.Length() + 1);
  return result;
}

MString MString::CopyCStringOrEmpty(const char* text) { return text ? CopyCString(text) : MString(); }

// `text` must not be null and must end with a zero unit.
MString MString::CopyWideString(const char16_t* text) {
  return FromUnits(text, static_cast<int32_t>(std::char_traits<char16_t>::length(text)));
}

MString MString::FromUnits(const char16_t* units, int32_t count) {
  MString result;
  if (count >= 0 && count < kInlineUnits) {
    result.m_text.form = Form::Inline;  // has room, and nothing to keep
  } else {
    // A negative count also comes here and is refused by MakeWritable, as `units` is then below 1.
    result.MakeRoom(count);
  }
  CopyUnits(units, result.Units(), count);
  result.SetLength(count);
  return result;
}

// --- Reading

bool MString::HasSameCharacters(const MString& other) const {
  const int32_t length = Length();
  // Two literals widen alike, so comparing their bytes is enough.
  if (IsLiteral() && other.IsLiteral()) return std::memcmp(m_text.literal, other.m_text.literal, length) == 0;
  if (!IsLiteral() && !other.IsLiteral()) {
    const char16_t* own = Units();
    const char16_t* others = other.Units();
    // Copies that share a buffer have the same address and need no comparison.
    return own == others || AreEqual(own, others, length);
  }
  const char* literal = IsLiteral() ? m_text.literal : other.m_text.literal;
  const char16_t* units = IsLiteral() ? other.Units() : Units();
  return std::equal(literal, literal + length, units, [](char a, char16_t b) { return Widen(a) == b; });
}

MString MString::Trimmed() const {
  MString result(*this);
  result.Trim();
  return result;
}

MString MString::Mid(int32_t index, int32_t count) const {
  if (index < 0 || index >= Length() || count <= 0) return {};
  // Subtracting avoids the overflow that index + count would have with the default count of
  // INT32_MAX.
  count = std::min(count, Length() - index);
  // The whole text is answered as a copy, which shares a long text's buffer instead of duplicating
  // it.
  if (index == 0 && count == Length()) return *this;
  MString result;
  result.AppendPart(*this, index, count);
  return result;
}

template <class Map>
MString MString::Mapped(Map map) const {
  MString result(*this);
  // `result` still shares the buffer of this string here; MakeRoom separates them, so the original
  // stays unchanged while the units are mapped in place.
  char16_t* units = result.MakeRoom(Length());
  std::transform(units, units + Length(), units, map);
  return result;
}

MString MString::ToLower() const { return Mapped(Lower); }
MString MString::ToUpper() const { return Mapped(Upper); }

int32_t MString::IndexOf(char16_t c, int32_t start) const {
  if (start >= Length()) return -1;
  return VisitText([&](auto* text) -> int32_t {
    const auto* end = text + Length();
    const auto* found = std::find_if(text + std::max(start, 0), end, [&](auto unit) { return Widen(unit) == c; });
    return found == end ? -1 : static_cast<int32_t>(found - text);
  });
}

int32_t MString::LastIndexOf(char16_t c, int32_t start) const {
  // The default start is brought down to the last character; an empty text gives -1 and skips the
  // loop.
  int32_t i = std::min(start, Length() - 1);
  while (i >= 0 && (*this)[i] != c) --i;
  // A start below -1 would otherwise be answered as it is.
  return std::max(i, -1);
}

namespace {

// Two characters are the same when `fold` makes them so.
template <class Fold>
int32_t Find(const MString& text, const MString& sought, int32_t start, Fold fold) {
  // An empty sought text never matches. ReplaceWhere depends on this: with a size of 0 it would
  // find the same place forever. A negative start counts as 0.
  if (sought.IsEmpty() || start > text.Length()) return -1;
  return text.VisitText([&](auto* units) {
    return sought.VisitText([&](auto* soughtUnits) -> int32_t {
      const auto* end = units + text.Length();
      const auto* found = std::search(units + std::max(start, 0), end, soughtUnits, soughtUnits + sought.Length(),
                                      [&](auto a, auto b) { return fold(Widen(a)) == fold(Widen(b)); });
      return found == end ? -1 : static_cast<int32_t>(found - units);
    });
  });
}

}  // namespace

int32_t MString::FindString(const MString& s, int32_t start) const {
  return Find(*this, s, start, [](char16_t c) { return c; });
}

int32_t MString::FindNoCase(const MString& s, int32_t start) const {
  return Find(*this, s, start, [](char16_t c) { return Lower(c); });
}

// True for the empty string as well.
bool MString::IsDigitsOnly() const {
  return VisitText(
      [&](auto* text) { return std::all_of(text, text + Length(), [](auto unit) { return IsDigit(Widen(unit)); }); });
}

// Tables keep their entries by this value: it must not change. Long texts are told apart by two characters only.
int32_t MString::HashNoCase() const {
  // Below 16 characters all of them count. From 16 to 19 `end` is 4 and only character 0 counts;
  // from 20 on it is characters 0 and 4.
  const int32_t step = Length() < 16 ? 1 : 4;
  const int32_t end = Length() < 16 ? Length() : std::min(Length() / 4, 8);
  uint32_t hash = 0;
  for (int32_t i = 0; i < end; i += step) {
    // The low byte is taken with its sign, so one from 0x80 up also sets the bits above it. "ab"
    // and "AB" both give 0x61 ^ (0x62 << 1) = 0xA5.
    hash ^= static_cast<uint32_t>(static_cast<int32_t>(static_cast<int8_t>(Lower((*this)[i])))) << i;
  }
  return static_cast<int32_t>(hash);
}

uint32_t MString::ToFourCC() const {
  uint32_t code = 0;
  // "ABCD" gives 0x44434241; a shorter text leaves the upper bytes 0.
  for (int32_t i = 0; i < std::min(Length(), 4); ++i) code |= static_cast<uint32_t>((*this)[i] & 0xFF) << (8 * i);
  return code;
}

// --- Changing in place

// `other` may be this string, which has other units but the same text once there is room.
inline void MString::AppendPart(const MString& other, int32_t index, int32_t count) {
  const int32_t length = Length();
  char16_t* units = MakeRoom(length + count);
  other.VisitText([&](auto* text) { CopyUnits(text + index, units + length, count); });
  units[length + count] = 0;
  m_text.length = length + count;
}

// Short pieces, which fit most of the time, cost less where nothing is called.
void MString::Append(const MString& other) {
  const int32_t count = other.Length(), length = Length() + count;
  // CopyShort takes 16-bit units and at most kShort of them, so literals and longer texts go the
  // general way.
  if (other.IsLiteral() || count > kShort) return AppendPart(other, 0, count);
  // Only asks whether there is room: the null answer replaces MakeWritable, and AppendPart then
  // does the allocating.
  char16_t* units = FindRoom(length, [] { return nullptr; });
  if (!units) return AppendPart(other, 0, count);
  CopyShort(other.Units(), units + Length(), count);
  units[length] = 0;
  m_text.length = length;
}

// The temporary refers to `text` only during the call, and Append copies the characters, so a
// buffer may be passed here.
void MString::AppendCString(const char* text) { Append(MString(text)); }

void MString::AppendRepeated(char16_t c, int32_t count) {
  if (count <= 0) return;
  const int32_t length = Length();
  std::fill_n(MakeRoom(length + count) + length, count, c);
  SetLength(length + count);
}

void MString::AppendUnits(const char16_t* units, int32_t count) {
  if (count <= 0) return;
  const int32_t length = Length();
  // `units` must not point into this string, whose memory MakeRoom may move or free before the
  // copy.
  CopyUnits(units, MakeRoom(length + count) + length, count);
  SetLength(length + count);
}

void MString::Insert(int32_t pos, const MString& other) {
  // For a shared text this extra reference also makes MakeRoom take a new buffer, so `added` keeps
  // the old characters.
  const MString added(other);  // `other` may be this string
  pos = std::clamp(pos, 0, Length());
  const int32_t length = Length() + added.Length();
  char16_t* units = MakeRoom(length);
  // The tail moves right first, from its end, because source and target may overlap. Inserting
  // "XY" at 1 into "abc" moves "bc" to 3 and then fills 1 and 2, giving "aXYbc".
  std::copy_backward(units + pos, units + Length(), units + length);
  added.VisitText([&](auto* text) { CopyUnits(text, units + pos, added.Length()); });
  SetLength(length);
}

void MString::InsertChar(int32_t pos, char16_t c) { Insert(pos, FromChar(c)); }

void MString::Delete(int32_t index, int32_t count) {
  if (index < 0 || index >= Length() || count <= 0) return;
  count = std::min(count, Length() - index);
  char16_t* units = MakeRoom(Length());
  // The tail moves left over the gap, for which copying forwards is right. Length() is still the
  // old length until SetLength.
  std::copy(units + index + count, units + Length(), units + index);
  SetLength(Length() - count);
}

// find(text, from) answers where the next piece to replace begins, which is `size` characters long.
template <class Find>
int32_t MString::ReplaceWhere(Find find, int32_t size, const MString& with) {
  int32_t at = find(*this, 0);
  // Without a match the text is left alone, shared or literal as it was.
  if (at < 0) return 0;
  MString result;
  // Room for one replacement in addition to the whole text; further ones let `result` grow.
  result.EnsureWritable(Length() + with.Length() + 1);
  int32_t count = 0;
  int32_t from = 0;
  for (; at >= 0; at = find(*this, from)) {
    result.AppendPart(*this, from, at - from);
    result.Append(with);
    // The search goes on behind the piece in the unchanged original, so replacements are not
    // searched again: "a" to "aa" in "banana" gives "baanaanaa" and a count of 3. As this string
    // changes only at the end, `with` may be this string.
    from = at + size;
    ++count;
  }
  result.AppendPart(*this, from, Length() - from);
  *this = std::move(result);
  return count;
}

int32_t MString::ReplaceChar(char16_t c, const MString& with) {
  return ReplaceWhere([&](const MString& text, int32_t from) { return text.IndexOf(c, from); }, 1, with);
}

int32_t MString::ReplaceAllNoCase(const MString& find, const MString& with) {
  return ReplaceWhere([&](const MString& text, int32_t from) { return text.FindNoCase(find, from); }, find.Length(),
                      with);
}

template <class Drop>
void MString::TrimWhere(bool left, bool right, Drop drop) {
  int32_t begin = 0;
  int32_t end = Length();
  while (left && begin < end && drop((*this)[begin])) ++begin;
  while (right && begin < end && drop((*this)[end - 1])) --end;
  // "  ab " gives begin 2 and end 4, hence Mid(2, 2). If everything is dropped, begin equals end
  // and Mid answers the empty string. If nothing is, the text keeps its memory.
  if (begin > 0 || end < Length()) *this = Mid(begin, end - begin);
}

void MString::TrimLeft() { TrimWhere(true, false, IsBlank); }
void MString::TrimRight() { TrimWhere(false, true, IsBlank); }
void MString::Trim() { TrimWhere(true, true, IsBlank); }
// Digits and blanks may alternate: "01 2 Kick 3" becomes "Kick 3".
void MString::TrimLeftDigitsAndSpaces() {
  TrimWhere(true, false, [](char16_t c) { return IsBlank(c) || IsDigit(c); });
}
void MString::TrimRightDigitsAndSpaces() {
  TrimWhere(false, true, [](char16_t c) { return IsBlank(c) || IsDigit(c); });
}

template <class Keep>
void MString::KeepWhere(Keep keep) {
  // Unshares the text before it is compacted in place, or other holders of the buffer would lose
  // characters too.
  char16_t* units = MakeRoom(Length());
  const char16_t* end = std::remove_if(units, units + Length(), [&](char16_t c) { return !keep(c); });
  SetLength(static_cast<int32_t>(end - units));
}

void MString::RemoveControlCharacters() {
  // Carriage return, 13, is among those removed, so "\r\n" becomes "\n". A zero unit is kept.
  KeepWhere([](char16_t c) { return !((c >= 1 && c <= 8) || (c >= 11 && c <= 31)); });
}
void MString::RemoveWhitespace() {
  KeepWhere([](char16_t c) { return !IsBlank(c); });
}
void MString::ApplyFilter(const MCharFilter::Interface& filter) {
  KeepWhere([&](char16_t c) { return filter.Accepts(c); });
}
// Replaces one for one, so the length and all positions stay the same.
void MString::ControlsToSpaces() {
  *this = Mapped([](char16_t c) -> char16_t { return IsBlank(c) ? ' ' : c; });
}

MString MString::Concat(const MString& a, const MString& b) {
  // Starts out sharing a long text's buffer with `a`; Append then finds it shared and gives the
  // result its own, which leaves `a` untouched.
  MString result(a);
  result.Append(b);
  return result;
}

// --- Numbers

MString MString::FromInt64(int64_t value, int32_t base, int32_t width, char16_t pad) {
  return MLocale::Int64ToString(value, base, width, pad);
}
MString MString::FromUInt64(uint64_t value, int32_t base, int32_t width, char16_t pad) {
  return MLocale::UInt64ToString(value, base, width, pad);
}
MString MString::FromDouble(double value, int32_t precision) { return MLocale::DoubleToString(value, precision); }
MString MString::FromChar(char16_t c) { return FromUnits(&c, 1); }

namespace {

// The C library's number formats follow the host's locale unless the thread is told otherwise.
locale_t CLocale() {
  // Made once, on first use, and kept for the life of the program.
  static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
  return locale;
}

}  // namespace

MString MString::FromPrintf(const char* format, ...) {
  // Longer output is cut to 8191 characters, since vsnprintf keeps one byte for the terminator.
  char text[8192];
  va_list arguments;
  va_start(arguments, format);
  // Switches only the calling thread, and must be undone before returning so that the caller's own
  // formatting is unaffected.
  const locale_t old = uselocale(CLocale());
  const int written = std::vsnprintf(text, sizeof(text), format, arguments);
  uselocale(old);
  va_end(arguments);
  return written < 0 ? MString() : CopyCString(text);
}

double MString::ToDouble(const MString& text) {
  std::string digits;
  int32_t i = 0;
  const auto isSpace = [](char16_t c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
  while (i < text.Length() && isSpace(text[i])) ++i;
  // from_chars accepts no leading plus, so it is skipped here. In "+-5" it stays, which makes the
  // conversion fail and give 0 instead of -5.
  if (i + 1 < text.Length() && text[i] == '+' && text[i + 1] != '-') ++i;
  for (; i < text.Length(); ++i) {
    const char16_t c = text[i];
    // Collects only what a decimal number can consist of: "12.5kg" leaves "12.5", and "0x1F"
    // leaves "0". from_chars then reads the longest valid beginning, so "1-2" gives 1.
    if (!IsDigit(c) && c != '-' && c != '+' && c != '.' && c != 'e' && c != 'E') break;
    digits.push_back(static_cast<char>(c));
  }
  double value = 0.0;
  const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  // from_chars leaves `value` untouched when out of range. strtod_l tells the cases apart: "1e999"
  // gives infinity, "1e-999" a result at or near 0.
  if (result.ec == std::errc::result_out_of_range) return strtod_l(digits.c_str(), nullptr, CLocale());
  return value;
}

// --- Bytes

void MString::AssignFromBytes(const MSharedBuffer& bytes) {
  const auto* begin = reinterpret_cast<const char*>(bytes.Data());
  // The text ends at the first zero byte or at the end of the buffer, which therefore needs no
  // terminator. A buffer without memory gives the empty string.
  const int32_t length = begin ? static_cast<int32_t>(strnlen(begin, std::max(bytes.Size(), 0))) : 0;
  MString text;
  CopyUnits(begin, text.MakeRoom(length), length);
  text.SetLength(length);
  *this = std::move(text);
}

// The new text is complete before the old one is released, so `bytes` may come from this string's
// own ToWideBuffer.
void MString::AssignFromUTF16Bytes(const MSharedBuffer& bytes) { *this = FromUTF16Buffer(bytes); }

MString MString::FromUTF16Buffer(const MSharedBuffer& bytes) {
  // An odd last byte is ignored: 7 bytes give at most 3 units.
  const int32_t count = bytes.Size() / 2;
  MString text;
  char16_t* units = text.MakeRoom(count);
  int32_t length = 0;
  for (; length < count; ++length) {
    char16_t unit;
    // memcpy, because the bytes need not be aligned for 16-bit units.
    std::memcpy(&unit, bytes.Data() + 2 * static_cast<size_t>(length), sizeof(unit));
    if (!unit) break;
    units[length] = unit;
  }
  text.SetLength(length);
  return text;
}

MSharedBuffer MString::CopyToWideBuffer(bool terminate) const {
  const int32_t count = Length() + terminate;
  MSharedBuffer buffer(count * static_cast<int32_t>(sizeof(char16_t)));
  if (count == 0) return buffer;  // has no memory
  // With `terminate`, `count` reaches one past the text and takes along the zero that follows both
  // literals and owned units.
  VisitText([&](auto* text) { CopyUnits(text, reinterpret_cast<char16_t*>(buffer->data), count); });
  return buffer;
}

MSharedBuffer MString::CopyToAnsiBuffer(bool terminate) const {
  MSharedBuffer buffer(Length() + terminate);
  for (int32_t i = 0; i < Length() + terminate; ++i) {
    // At index Length() operator[] answers 0, which becomes the terminator. A character still
    // above 0xFF after mapping keeps only its low byte.
    buffer->data[i] = static_cast<uint8_t>(MapDiacriticToBase((*this)[i]));
  }
  return buffer;
}

MSharedBuffer MString::ToUTF8Buffer(bool terminate) const {
  // A surrogate pair takes four bytes for its two units, so it stays within this bound as well.
  // Resize below cuts the buffer to what was written.
  MSharedBuffer buffer(3 * Length() + terminate);  // a unit becomes three bytes at most
  uint8_t* end = buffer->data;
  const auto put = [&](uint8_t byte) { *end++ = byte; };
  Utf8Encoder encoder;
  VisitText([&](auto* text) {
    for (int32_t i = 0; i < Length(); ++i) encoder.Put(Widen(text[i]), put);
  });
  if (terminate) put(0);
  buffer->Resize(static_cast<int32_t>(end - buffer->data));
  return buffer;
}

MSharedBuffer MString::ToWideBuffer(bool terminate) const {
  // Inline units lie in the string object and a literal has 8-bit characters, so only a shared
  // buffer is lent out; the other forms are copied.
  if (m_text.form != Form::Shared) return CopyToWideBuffer(terminate);
  return MSharedBuffer::Borrow(m_text.shared, (Length() + terminate) * static_cast<int32_t>(sizeof(char16_t)));
}

MSharedBuffer MString::ToAnsiBuffer(bool terminate) const {
  if (!IsLiteral()) return CopyToAnsiBuffer(terminate);
  // The literal is lent byte for byte, without the mapping of accented letters, and its own zero
  // serves as the terminator.
  return MSharedBuffer::Borrow(m_text.literal, Length() + terminate);
}

MString GetLastErrorText() {
  char text[512];
  // Read before anything else is called, since library calls may change errno.
  const int code = errno;
  if (code == 0) return "No error description available.";
  // The message ends with a line break, as the callers expect of the operating system's texts.
  return MString::CopyCString(strerror_r(code, text, sizeof(text))) + "\r\n";
}
