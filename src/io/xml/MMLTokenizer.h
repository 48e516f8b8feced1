// Cuts markup into words and delimiters, line by line. Tokens never cross the end of a line.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "core/text/MString.h"

class MTextReader;

class MMLTokenizer {
 public:
  // Every element and every attribute takes a token, and each of them a hundred bytes or more. What is packed can stand
  // for far more of them than its own size tells.
  static constexpr int32_t kMostTokens = 10'000'000, kMostUnpackedTokens = 500'000;

  // Reads lines on demand; the reader must outlive the tokenizer.
  explicit MMLTokenizer(MTextReader& reader, int32_t mostTokens = kMostTokens)
      : m_reader(&reader), m_tokensLeft(mostTokens) {}
  // Reads one text as if it were a line.
  explicit MMLTokenizer(const MString& text) : m_text(text) { StartLine(); }
  MMLTokenizer(const MMLTokenizer&) = delete;
  MMLTokenizer& operator=(const MMLTokenizer&) = delete;

  // Separators end a word and are skipped, blanks and control characters always; delimiters are tokens of their own.
  void SetClasses(const char* separators, const char* delimiters);
  // The encoding of the lines that follow.
  void SetEncoding(const MString& encoding);

  // Whether a call has run into the end of the text.
  bool IsAtEnd() const { return m_isAtEnd; }
  // Makes sure that the current line has unread characters, or is a new one; false at the end of the text.
  bool FetchLine();

  // The next word; or a delimiter, which stays where it is; or the empty string at the end. Throws when there have been
  // more than any document needs.
  MString NextToken();
  // Takes the next delimiter; 0 when a word comes first, or nothing.
  char16_t NextDelimiter();
  // Takes the next character that is no blank; 0 at the end.
  char16_t NextNonBlank();

  // The text up to the terminator, which is taken and dropped. Runs of blanks and line ends become one space.
  MString ReadUntil(char16_t terminator);
  // The same, or every character as it stands, with lines joined directly. Throws when the text ends first.
  MString ReadUntilRequired(char16_t terminator, bool normalise);
  // The words up to a terminator of several characters. Throws when the text ends first.
  MString ReadUntilText(const MString& terminator);

 private:
  enum Class : uint8_t { Ordinary, Separator, Delimiter };

  void StartLine();
  Class ClassOf(char16_t c) const { return c < m_classes.size() ? m_classes[c] : Ordinary; }
  template <class IsPassed>
  bool Pass(IsPassed isPassed);
  template <class IsSkipped>
  bool Skip(IsSkipped isSkipped, bool* hasSkipped = nullptr);
  template <class IsEnd>
  std::u16string_view TakeUntil(IsEnd isEnd);
  [[noreturn]] static void RaiseNoTerminator();

  MTextReader* m_reader = nullptr;
  std::array<Class, 256> m_classes{};
  MString m_text;
  std::u16string_view m_line;  // the characters of m_text
  size_t m_position = 0;
  int32_t m_tokensLeft = kMostTokens;
  bool m_isAtEnd = false;
};
