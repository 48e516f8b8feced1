#include "core/text/MString.h"

#include <locale.h>

#include <algorithm>
#include <bit>
#include <cerrno>
#include <charconv>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <cstring>

#include "core/containers/MSharedBuffer.h"
#include "core/memory.h"
#include "core/text/MCharFilter.h"
#include "core/text/MLocale.h"
#include "core/text/utf8.h"

namespace {

constexpr char16_t Widen(char c) { return static_cast<char16_t>(static_cast<signed char>(c)); }
constexpr char16_t Widen(char16_t c) { return c; }
constexpr char16_t Lower(char16_t c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; }
constexpr char16_t Upper(char16_t c) { return c >= 'a' && c <= 'z' ? c - 32 : c; }
constexpr bool IsBlank(char16_t c) { return c <= 32; }
constexpr bool IsDigit(char16_t c) { return c >= '0' && c <= '9'; }

template <class Unit>
void CopyUnits(const Unit* from, char16_t* to, int32_t count) {
  if constexpr (sizeof(Unit) == sizeof(char16_t)) {
    std::memcpy(to, from, static_cast<size_t>(count) * sizeof(char16_t));
  } else {
    std::transform(from, from + count, to, [](char c) { return Widen(c); });
  }
}

}  // namespace

// --- Storage

char16_t* MString::NewBuffer(int32_t units) {
  const size_t capacity = std::bit_ceil(sizeof(MStringBuffer) + static_cast<size_t>(units) * sizeof(char16_t));
  auto* buffer = static_cast<MStringBuffer*>(MemoryAllocate(capacity));
  buffer->capacity = static_cast<int32_t>(capacity);
  new (&buffer->count) std::atomic<int32_t>(1);
  return reinterpret_cast<char16_t*>(buffer + 1);
}

void MString::Release() noexcept {
  MStringBuffer* buffer = Buffer();
  if (buffer->count.fetch_sub(1, std::memory_order_acq_rel) == 1) std::free(buffer);
}

void MString::EnsureWritable(int32_t units) {
  if (!m_isLiteral && Buffer()->count.load(std::memory_order_acquire) == 1) {
    const size_t needed = sizeof(MStringBuffer) + static_cast<size_t>(units) * sizeof(char16_t);
    if (static_cast<size_t>(Buffer()->capacity) < needed) {
      const size_t capacity = std::bit_ceil(needed);
      auto* buffer = static_cast<MStringBuffer*>(MemoryReallocate(Buffer(), capacity));
      buffer->capacity = static_cast<int32_t>(capacity);
      m_units = reinterpret_cast<char16_t*>(buffer + 1);
    }
    return;
  }
  char16_t* copy = NewBuffer(units);
  const int32_t length = std::min(m_length, units - 1);
  VisitText([&](auto* text) { CopyUnits(text, copy, length); });
  if (!m_isLiteral) Release();
  m_units = copy;
  m_isLiteral = false;
  SetLength(length);
}

MString::MString(const char16_t* text) : MString() {
  if (text) *this = CopyWideString(text);
}

MString& MString::operator=(MString&& other) noexcept {
  if (this != &other) {
    if (!m_isLiteral) Release();
    m_literal = other.m_literal;
    m_length = other.m_length;
    m_isLiteral = other.m_isLiteral;
    other.BecomeEmpty();
  }
  return *this;
}

MString& MString::Assign(const MString& other) noexcept {
  MString copy(other);  // takes its reference before ours is released: both may be the same text
  return *this = std::move(copy);
}

void MString::Clear() noexcept {
  if (!m_isLiteral) Release();
  BecomeEmpty();
}

MString MString::CopyCString(const char* text) {
  MString result(text);
  result.EnsureWritable(result.m_length + 1);
  return result;
}

MString MString::CopyCStringOrEmpty(const char* text) { return text ? CopyCString(text) : MString(); }

MString MString::CopyWideString(const char16_t* text) {
  return FromUnits(text, static_cast<int32_t>(std::char_traits<char16_t>::length(text)));
}

MString MString::FromUnits(const char16_t* units, int32_t count) {
  MString result;
  result.m_units = NewBuffer(count + 1);
  result.m_isLiteral = false;
  CopyUnits(units, result.m_units, count);
  result.SetLength(count);
  return result;
}

// --- Reading

bool MString::operator==(const MString& other) const {
  if (m_length != other.m_length) return false;
  if (m_isLiteral == other.m_isLiteral) {
    return m_literal == other.m_literal ||
           std::memcmp(m_literal, other.m_literal, m_isLiteral ? m_length : m_length * sizeof(char16_t)) == 0;
  }
  const MString& literal = m_isLiteral ? *this : other;
  const MString& owned = m_isLiteral ? other : *this;
  return std::equal(literal.m_literal, literal.m_literal + m_length, owned.m_units,
                    [](char a, char16_t b) { return Widen(a) == b; });
}

MString MString::Trimmed() const {
  MString result(*this);
  result.Trim();
  return result;
}

MString MString::Mid(int32_t index, int32_t count) const {
  if (index < 0 || index >= m_length || count <= 0) return {};
  count = std::min(count, m_length - index);
  if (index == 0 && count == m_length) return *this;
  MString result;
  result.m_units = NewBuffer(count + 1);
  result.m_isLiteral = false;
  VisitText([&](auto* text) { CopyUnits(text + index, result.m_units, count); });
  result.SetLength(count);
  return result;
}

template <class Map>
MString MString::Mapped(Map map) const {
  MString result(*this);
  result.EnsureWritable(m_length + 1);
  std::transform(result.m_units, result.m_units + m_length, result.m_units, map);
  return result;
}

MString MString::ToLower() const { return Mapped(Lower); }
MString MString::ToUpper() const { return Mapped(Upper); }

int32_t MString::IndexOf(char16_t c, int32_t start) const {
  if (start >= m_length) return -1;
  return VisitText([&](auto* text) -> int32_t {
    const auto* end = text + m_length;
    const auto* found = std::find_if(text + std::max(start, 0), end, [&](auto unit) { return Widen(unit) == c; });
    return found == end ? -1 : static_cast<int32_t>(found - text);
  });
}

int32_t MString::LastIndexOf(char16_t c, int32_t start) const {
  int32_t i = std::min(start, m_length - 1);
  while (i >= 0 && (*this)[i] != c) --i;
  return std::max(i, -1);
}

int32_t MString::FindString(const MString& s, int32_t start) const {
  if (s.m_length == 0 || start > m_length) return -1;
  return VisitText([&](auto* text) {
    return s.VisitText([&](auto* sought) -> int32_t {
      const auto* end = text + m_length;
      const auto* found = std::search(text + std::max(start, 0), end, sought, sought + s.m_length,
                                      [](auto a, auto b) { return Widen(a) == Widen(b); });
      return found == end ? -1 : static_cast<int32_t>(found - text);
    });
  });
}

int32_t MString::FindNoCase(const MString& s, int32_t start) const {
  if (s.m_length == 0 || start > m_length) return -1;
  return VisitText([&](auto* text) {
    return s.VisitText([&](auto* sought) -> int32_t {
      const auto* end = text + m_length;
      const auto* found = std::search(text + std::max(start, 0), end, sought, sought + s.m_length,
                                      [](auto a, auto b) { return Lower(Widen(a)) == Lower(Widen(b)); });
      return found == end ? -1 : static_cast<int32_t>(found - text);
    });
  });
}

bool MString::IsDigitsOnly() const {
  return VisitText(
      [&](auto* text) { return std::all_of(text, text + m_length, [](auto unit) { return IsDigit(Widen(unit)); }); });
}

// Tables keep their entries by this value: it must not change. Long texts are told apart by two characters only.
int32_t MString::HashNoCase() const {
  const int32_t step = m_length < 16 ? 1 : 4;
  const int32_t end = m_length < 16 ? m_length : std::min(m_length / 4, 8);
  uint32_t hash = 0;
  for (int32_t i = 0; i < end; i += step) {
    hash ^= static_cast<uint32_t>(static_cast<int32_t>(static_cast<int8_t>(Lower((*this)[i])))) << i;
  }
  return static_cast<int32_t>(hash);
}

uint32_t MString::ToFourCC() const {
  uint32_t code = 0;
  for (int32_t i = 0; i < std::min(m_length, 4); ++i) code |= static_cast<uint32_t>((*this)[i] & 0xFF) << (8 * i);
  return code;
}

// --- Changing in place

void MString::Append(const MString& other) {
  const MString added(other);  // `other` may be this string
  EnsureWritable(m_length + added.m_length + 1);
  added.VisitText([&](auto* text) { CopyUnits(text, m_units + m_length, added.m_length); });
  SetLength(m_length + added.m_length);
}

void MString::AppendCString(const char* text) { Append(MString(text)); }

void MString::AppendNewLine() { AppendRepeated('\n', 1); }

void MString::AppendRepeated(char16_t c, int32_t count) {
  if (count <= 0) return;
  EnsureWritable(m_length + count + 1);
  std::fill_n(m_units + m_length, count, c);
  SetLength(m_length + count);
}

void MString::AppendUnits(const char16_t* units, int32_t count) {
  if (count <= 0) return;
  EnsureWritable(m_length + count + 1);
  CopyUnits(units, m_units + m_length, count);
  SetLength(m_length + count);
}

void MString::Insert(int32_t pos, const MString& other) {
  const MString added(other);
  pos = std::clamp(pos, 0, m_length);
  EnsureWritable(m_length + added.m_length + 1);
  std::copy_backward(m_units + pos, m_units + m_length, m_units + m_length + added.m_length);
  added.VisitText([&](auto* text) { CopyUnits(text, m_units + pos, added.m_length); });
  SetLength(m_length + added.m_length);
}

void MString::InsertChar(int32_t pos, char16_t c) { Insert(pos, FromChar(c)); }

void MString::Delete(int32_t index, int32_t count) {
  if (index < 0 || index >= m_length || count <= 0) return;
  count = std::min(count, m_length - index);
  EnsureWritable(m_length + 1);
  std::copy(m_units + index + count, m_units + m_length, m_units + index);
  SetLength(m_length - count);
}

int32_t MString::ReplaceChar(char16_t c, const MString& with) {
  const int32_t first = IndexOf(c);
  if (first < 0) return 0;
  const MString text(*this);
  const MString inserted(with);
  int32_t count = 0;
  int32_t from = 0;
  MString result;
  result.EnsureWritable(m_length + inserted.m_length + 1);
  for (int32_t at = first; at >= 0; at = text.IndexOf(c, from)) {
    result.Append(text.Mid(from, at - from));
    result.Append(inserted);
    from = at + 1;
    ++count;
  }
  result.Append(text.Mid(from));
  *this = std::move(result);
  return count;
}

int32_t MString::ReplaceAllNoCase(const MString& find, const MString& with) {
  const MString text(*this);
  const MString sought(find);
  const MString inserted(with);
  int32_t count = 0;
  int32_t from = 0;
  MString result;
  for (int32_t at; (at = text.FindNoCase(sought, from)) >= 0; ++count) {
    result.Append(text.Mid(from, at - from));
    result.Append(inserted);
    from = at + sought.m_length;
  }
  if (count) {
    result.Append(text.Mid(from));
    *this = std::move(result);
  }
  return count;
}

template <class Drop>
void MString::TrimWhere(bool left, bool right, Drop drop) {
  int32_t begin = 0;
  int32_t end = m_length;
  while (left && begin < end && drop((*this)[begin])) ++begin;
  while (right && begin < end && drop((*this)[end - 1])) --end;
  if (begin > 0 || end < m_length) *this = Mid(begin, end - begin);
}

void MString::TrimLeft() { TrimWhere(true, false, IsBlank); }
void MString::TrimRight() { TrimWhere(false, true, IsBlank); }
void MString::Trim() { TrimWhere(true, true, IsBlank); }
void MString::TrimLeftDigitsAndSpaces() {
  TrimWhere(true, false, [](char16_t c) { return IsBlank(c) || IsDigit(c); });
}
void MString::TrimRightDigitsAndSpaces() {
  TrimWhere(false, true, [](char16_t c) { return IsBlank(c) || IsDigit(c); });
}

template <class Keep>
void MString::KeepWhere(Keep keep) {
  EnsureWritable(m_length + 1);
  const char16_t* end = std::remove_if(m_units, m_units + m_length, [&](char16_t c) { return !keep(c); });
  SetLength(static_cast<int32_t>(end - m_units));
}

void MString::RemoveControlCharacters() {
  KeepWhere([](char16_t c) { return !((c >= 1 && c <= 8) || (c >= 11 && c <= 31)); });
}
void MString::RemoveWhitespace() {
  KeepWhere([](char16_t c) { return !IsBlank(c); });
}
void MString::ApplyFilter(const MCharFilter::Interface& filter) {
  KeepWhere([&](char16_t c) { return filter.Accepts(c); });
}
void MString::ControlsToSpaces() {
  *this = Mapped([](char16_t c) -> char16_t { return IsBlank(c) ? ' ' : c; });
}

MString MString::Concat(const MString& a, const MString& b) {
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
  static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
  return locale;
}

}  // namespace

MString MString::FromPrintf(const char* format, ...) {
  char text[8192];
  va_list arguments;
  va_start(arguments, format);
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
  while (i < text.m_length && isSpace(text[i])) ++i;
  if (i < text.m_length && text[i] == '+') ++i;
  for (; i < text.m_length; ++i) {
    const char16_t c = text[i];
    if (!IsDigit(c) && c != '-' && c != '+' && c != '.' && c != 'e' && c != 'E') break;
    digits.push_back(static_cast<char>(c));
  }
  double value = 0.0;
  const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  if (result.ec == std::errc::result_out_of_range) return strtod_l(digits.c_str(), nullptr, CLocale());
  return value;
}

// --- Bytes

void MString::AssignFromBytes(const MSharedBuffer& bytes) {
  const auto* begin = reinterpret_cast<const char*>(bytes.Data());
  const int32_t length = begin ? static_cast<int32_t>(strnlen(begin, std::max(bytes.Size(), 0))) : 0;
  MString text;
  text.EnsureWritable(length + 1);
  CopyUnits(begin, text.m_units, length);
  text.SetLength(length);
  *this = std::move(text);
}

void MString::AssignFromUTF16Bytes(const MSharedBuffer& bytes) { *this = FromUTF16Buffer(bytes); }

MString MString::FromUTF16Buffer(const MSharedBuffer& bytes) {
  const int32_t count = bytes.Size() / 2;
  MString text;
  text.EnsureWritable(count + 1);
  int32_t length = 0;
  for (; length < count; ++length) {
    char16_t unit;
    std::memcpy(&unit, bytes.Data() + 2 * static_cast<size_t>(length), sizeof(unit));
    if (!unit) break;
    text.m_units[length] = unit;
  }
  text.SetLength(length);
  return text;
}

MSharedBuffer MString::CopyToWideBuffer(bool terminate) const {
  MSharedBuffer buffer((m_length + terminate) * static_cast<int32_t>(sizeof(char16_t)));
  for (int32_t i = 0; i < m_length + terminate; ++i) {
    const char16_t unit = (*this)[i];
    std::memcpy(buffer->data + 2 * static_cast<size_t>(i), &unit, sizeof(unit));
  }
  return buffer;
}

MSharedBuffer MString::CopyToAnsiBuffer(bool terminate) const {
  MSharedBuffer buffer(m_length + terminate);
  for (int32_t i = 0; i < m_length + terminate; ++i) {
    buffer->data[i] = static_cast<uint8_t>(MapDiacriticToBase((*this)[i]));
  }
  return buffer;
}

MSharedBuffer MString::ToUTF8Buffer(bool terminate) const {
  std::string bytes;
  bytes.reserve(m_length + terminate);
  Utf8Encoder encoder;
  VisitText([&](auto* text) {
    for (int32_t i = 0; i < m_length; ++i) encoder.Put(Widen(text[i]), [&](uint8_t byte) { bytes.push_back(byte); });
  });
  if (terminate) bytes.push_back('\0');
  return MSharedBuffer::Copy(bytes.data(), static_cast<int32_t>(bytes.size()));
}

MSharedBuffer MString::ToWideBuffer(bool terminate) const {
  if (m_isLiteral) return CopyToWideBuffer(terminate);
  return MSharedBuffer::Borrow(m_units, (m_length + terminate) * static_cast<int32_t>(sizeof(char16_t)));
}

MSharedBuffer MString::ToAnsiBuffer(bool terminate) const {
  if (!m_isLiteral) return CopyToAnsiBuffer(terminate);
  return MSharedBuffer::Borrow(m_literal, m_length + terminate);
}

MString GetLastErrorText() {
  char text[512];
  const int code = errno;
  if (code == 0) return "No error description available.";
  // The message ends with a line break, as the callers expect of the operating system's texts.
  return MString::CopyCString(strerror_r(code, text, sizeof(text))) + "\r\n";
}
