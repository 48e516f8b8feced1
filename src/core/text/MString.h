// The text value of the whole system: names, messages, paths, XML, parameter displays.
//
// Small and copied freely. Text of up to 11 characters lies in the string itself; longer text lies in a counted buffer
// that copies share, and that a holder copies before it writes. A string made from a literal points straight at the
// literal and copies it only when somebody modifies it. Characters are UTF-16 code units. Different threads may hold,
// change and release copies of one text; one MString object belongs to one thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <cstring>
#include <string>
#include <utility>

class MSharedBuffer;
class MStringList;
namespace MCharFilter {
class Interface;
}

class MString {
 public:
  constexpr MString() noexcept = default;

  // Refers to `text`, which must live as long as the program: pass literals and constant tables, never a buffer (use
  // CopyCString for those). Bytes from 0x80 read as U+FF80 and up, so text beyond ASCII needs the u"" form.
  constexpr MString(const char* text) noexcept {
    if (text) {
      m_text.literal = text;
      m_text.length = static_cast<int32_t>(std::char_traits<char>::length(text));
    }
  }

  MString(char* buffer) = delete;

  // Copies the text; null gives the empty string.
  MString(const char16_t* text);

  MString(const MString& other) noexcept : m_text(other.m_text) { AddReference(); }
  MString(MString&& other) noexcept : m_text(other.m_text) { other.m_text = Text(); }
  constexpr ~MString() {
    if (m_text.form == Form::Shared) Release();
  }

  MString& operator=(const MString& other) noexcept { return Assign(other); }
  MString& operator=(MString&& other) noexcept {
    if (this != &other) {
      if (m_text.form == Form::Shared) Release();
      m_text = std::exchange(other.m_text, Text());
    }
    return *this;
  }
  MString& Assign(const MString& other) noexcept {
    const Text text = other.m_text;
    other.AddReference();  // before ours is released: both may be the same text
    if (m_text.form == Form::Shared) Release();
    m_text = text;
    return *this;
  }
  friend void swap(MString& a, MString& b) noexcept { std::swap(a.m_text, b.m_text); }
  void AssignLiteral(const char* text) noexcept { *this = MString(text); }
  void Clear() noexcept {
    if (m_text.form == Form::Shared) Release();
    m_text = Text();
  }

  // Owned copies of 8-bit text (bytes widened) and of 16-bit text.
  static MString CopyCString(const char* text);
  static MString CopyCStringOrEmpty(const char* text);
  static MString CopyWideString(const char16_t* text);
  static MString CopyUtf16Text(const char16_t* text) { return CopyWideString(text); }
  static MString FromUnits(const char16_t* units, int32_t count);

  // --- Reading

  int32_t Length() const { return m_text.length; }
  bool IsEmpty() const { return m_text.length == 0; }
  bool IsLiteral() const { return m_text.form == Form::Literal; }

  // The character at an index below the length; at the length itself it is 0.
  char16_t operator[](int32_t index) const {
    return IsLiteral() ? static_cast<char16_t>(static_cast<signed char>(m_text.literal[index])) : Units()[index];
  }

  // Calls visitor(const char*) for a literal, visitor(const char16_t*) for owned text. For loops that must be fast.
  template <class Visitor>
  decltype(auto) VisitText(Visitor&& visitor) const {
    return IsLiteral() ? visitor(m_text.literal) : visitor(Units());
  }

  // Exactly the same characters. Names are compared with MLocale::CompareNoCase instead.
  bool operator==(const MString& other) const { return Length() == other.Length() && HasSameCharacters(other); }

  MString Trimmed() const;
  // `count` characters from `index`; what lies outside the text is left out. A negative index gives the empty string.
  MString Mid(int32_t index, int32_t count = INT32_MAX) const;
  MString ToLower() const;  // A-Z only
  MString ToUpper() const;  // a-z only

  // These answer -1 when there is no match.
  int32_t IndexOf(char16_t c, int32_t start = 0) const;
  int32_t LastIndexOf(char16_t c, int32_t start = INT32_MAX) const;
  int32_t FindString(const MString& s, int32_t start = 0) const;
  int32_t FindNoCase(const MString& s, int32_t start = 0) const;  // ignores the case of A-Z

  bool IsDigitsOnly() const;
  int32_t HashNoCase() const;  // the same for texts that differ in the case of A-Z
  uint32_t ToFourCC() const;   // the first character in the lowest byte

  // --- Changing in place

  void Append(const MString& other);
  void AppendCString(const char* text);
  void AppendNewLine() { AppendChar('\n'); }
  void AppendChar(char16_t c) {
    const int32_t length = m_text.length;
    char16_t* units = MakeRoom(length + 1);
    units[length] = c;
    units[length + 1] = 0;
    m_text.length = length + 1;
  }
  void AppendRepeated(char16_t c, int32_t count);
  void AppendUnits(const char16_t* units, int32_t count);
  void Insert(int32_t pos, const MString& other);
  void InsertChar(int32_t pos, char16_t c);
  void Delete(int32_t index, int32_t count);
  int32_t ReplaceChar(char16_t c, const MString& with);                // answers the number of replacements
  int32_t ReplaceAllNoCase(const MString& find, const MString& with);  // the same
  void TrimLeft();
  void TrimRight();
  void Trim();
  void TrimLeftDigitsAndSpaces();
  void TrimRightDigitsAndSpaces();
  void RemoveControlCharacters();  // tab and line feed stay
  void RemoveWhitespace();
  void ControlsToSpaces();
  void ApplyFilter(const MCharFilter::Interface& filter);  // keeps what the filter accepts

  // Makes the text owned, unshared and large enough for `units` characters, terminator included.
  void EnsureWritable(int32_t units) { MakeRoom(units - 1); }

  // --- Joining and splitting

  static MString Concat(const MString& a, const MString& b);
  static MString ConcatCString(const char* a, const MString& b) { return Concat(a, b); }
  friend MString operator+(const MString& a, const MString& b) { return Concat(a, b); }

  // Both append the pieces to the list; a separator at the end adds no last piece. Split skips leading separators.
  void Split(char16_t separator, MStringList& list) const;
  void SplitByString(const MString& separator, MStringList& list) const;

  // How well the words of two names match; INT32_MAX when all of them do.
  int32_t WordMatchScore(const MString& other) const;

  // --- Numbers. The host's locale never matters.

  static MString FromInt64(int64_t value, int32_t base = 10, int32_t width = 0, char16_t pad = ' ');
  static MString FromUInt64(uint64_t value, int32_t base = 10, int32_t width = 0, char16_t pad = ' ');
  // Below 10 the precision is digits after the point, from 10 on it is significant digits.
  static MString FromDouble(double value, int32_t precision);
  static MString FromChar(char16_t c);
  static MString FromPrintf(const char* format, ...) __attribute__((format(printf, 1, 2)));
  // The number at the start of the text; 0 when there is none, and for "nan", "inf" and hexadecimal forms.
  static double ToDouble(const MString& text);

  // --- Bytes. With `terminate` a zero unit or byte follows the text.

  void AssignFromBytes(const MSharedBuffer& bytes);
  void AssignFromUTF16Bytes(const MSharedBuffer& bytes);
  static MString FromUTF16Buffer(const MSharedBuffer& bytes);
  MSharedBuffer CopyToWideBuffer(bool terminate) const;
  MSharedBuffer CopyToAnsiBuffer(bool terminate) const;  // accented letters become their base letters
  MSharedBuffer ToUTF8Buffer(bool terminate) const;
  // These two may refer to this string's own memory: it must stay alive and unchanged while the buffer is used.
  MSharedBuffer ToWideBuffer(bool terminate) const;
  MSharedBuffer ToAnsiBuffer(bool terminate) const;

 private:
  static constexpr int32_t kInlineUnits = 12;

  enum class Form : int32_t { Literal, Inline, Shared };
  struct Text {
    constexpr Text() noexcept : literal(""), length(0), form(Form::Literal) {}
    // Copies what the form uses: reading a whole text that has just been made in pieces would stall the processor.
    Text(const Text& other) noexcept { *this = other; }
    Text& operator=(const Text& other) noexcept {
      if (other.form == Form::Inline) {
        std::memcpy(own, other.own, sizeof(own));
      } else {
        shared = other.shared;
      }
      length = other.length;
      form = other.form;
      return *this;
    }

    union {
      const char* literal;
      char16_t* shared;  // behind the MStringBuffer
      char16_t own[kInlineUnits];
    };
    int32_t length;
    Form form;
  };

  // The head of a shared buffer; the characters and a zero unit follow it.
  struct MStringBuffer {
    int32_t capacity;  // in units, the terminator included
    std::atomic<int32_t> count;
  };

  MStringBuffer* Buffer() const { return reinterpret_cast<MStringBuffer*>(m_text.shared) - 1; }
  const char16_t* Units() const { return m_text.form == Form::Inline ? m_text.own : m_text.shared; }
  char16_t* Units() { return m_text.form == Form::Inline ? m_text.own : m_text.shared; }

  // Makes the text writable, with room for `length` characters, and answers its characters.
  char16_t* MakeRoom(int32_t length) {
    return FindRoom(length, [&] { return MakeWritable(length + 1); });
  }
  // Answers the characters if that is so already.
  template <class Otherwise>
  char16_t* FindRoom(int32_t length, Otherwise otherwise) {
    if (m_text.form == Form::Shared) {
      const MStringBuffer* buffer = Buffer();
      if (length < buffer->capacity && buffer->count.load(std::memory_order_acquire) == 1) return m_text.shared;
    } else if (m_text.form == Form::Inline && length < kInlineUnits) {
      return m_text.own;
    }
    return otherwise();
  }
  void SetLength(int32_t length) {
    m_text.length = length;
    Units()[length] = 0;
  }
  char16_t* MakeWritable(int32_t units);
  void AddReference() const noexcept {
    if (m_text.form == Form::Shared) Buffer()->count.fetch_add(1, std::memory_order_relaxed);
  }
  void Release() noexcept;
  bool HasSameCharacters(const MString& other) const;  // of the same length

  void AppendPart(const MString& other, int32_t index, int32_t count);
  template <class Find>
  int32_t ReplaceWhere(Find find, int32_t size, const MString& with);
  template <class Keep>
  void KeepWhere(Keep keep);
  template <class Drop>
  void TrimWhere(bool left, bool right, Drop drop);
  template <class Map>
  MString Mapped(Map map) const;

  Text m_text;
};

// The operating system's message for the calling thread's last error, or "No error description available.".
MString GetLastErrorText();
