/*
 * Walks through text one line at a time and hands out words, delimiters and stretches of text from
 * it. FetchLine brings m_text up to date, m_line is a view into it, and m_position counts the
 * characters already taken. Pass moves within the line, Skip goes on across lines, and TakeUntil
 * cuts a piece out of the current one. The public calls share this position, so each starts where
 * the last one stopped.
 */
#include "io/xml/MMLTokenizer.h"

#include <algorithm>

#include "core/streams/MTextReader.h"
#include "core/text/characters.h"
#include "io/files/contents.h"

namespace {

void Append(MString& text, std::u16string_view units) {
  text.AppendUnits(units.data(), static_cast<int32_t>(units.size()));
}

MString TextOf(std::u16string_view units) {
  return units.empty() ? MString() : MString::FromUnits(units.data(), static_cast<int32_t>(units.size()));
}

}  // namespace

// Delimiters are entered last and win when a character is in both sets. Codes 0 to 32 start as
// separators but can be made delimiters here; either argument may be null. Until the first call
// every character is Ordinary, blanks included.
void MMLTokenizer::SetClasses(const char* separators, const char* delimiters) {
  m_classes.fill(Ordinary);
  std::fill_n(m_classes.begin(), ' ' + 1, Separator);
  const auto set = [&](const char* characters, Class value) {
    for (; characters && *characters; ++characters) m_classes[static_cast<uint8_t>(*characters)] = value;
  };
  set(separators, Separator);
  set(delimiters, Delimiter);
}

void MMLTokenizer::SetEncoding(const MString& encoding) {
  if (m_reader) m_reader->SetEncoding(encoding);
}

// Must run after each change of m_text, since m_line points into its characters. The visitor sets
// m_line for 16-bit units alone, hence the conversion before it.
void MMLTokenizer::StartLine() {
  if (m_text.IsLiteral()) m_text.EnsureWritable(m_text.Length() + 1);  // becomes 16-bit text
  m_text.VisitText([&](auto* units) {
    if constexpr (sizeof(*units) == sizeof(char16_t)) m_line = {units, static_cast<size_t>(m_text.Length())};
  });
}

bool MMLTokenizer::FetchLine() {
  if (m_position < m_line.size()) return true;
  // The old view is dropped before the reader overwrites the text under it. An empty line counts
  // as success, so callers must loop until they find a character.
  m_line = {};
  m_position = 0;
  m_isAtEnd = !m_reader || !m_reader->ReadLine(m_text);
  if (m_isAtEnd) return false;
  StartLine();
  return true;
}

// Moves on while the characters of the line are of a kind; false when the line ends first.
template <class IsPassed>
bool MMLTokenizer::Pass(IsPassed isPassed) {
  size_t position = m_position;  // a local variable stays in its register
  while (position < m_line.size() && isPassed(m_line[position])) ++position;
  m_position = position;
  return position < m_line.size();
}

// Goes to the next character that is not skipped, through as many lines as it takes; false at the end of the text.
template <class IsSkipped>
bool MMLTokenizer::Skip(IsSkipped isSkipped, bool* hasSkipped) {
  const size_t start = m_position;
  // The position alone does not tell whether anything was skipped. From the end of "abc", position
  // 3, to the "d" of a next line "   d", it is 3 again.
  bool hasLeftLine = false;
  while (!Pass(isSkipped)) {
    if (!FetchLine()) return false;
    hasLeftLine = true;
  }
  if (hasSkipped) *hasSkipped = hasLeftLine || m_position != start;
  return true;
}

// The characters before the first that ends them, or the rest of the line.
template <class IsEnd>
std::u16string_view MMLTokenizer::TakeUntil(IsEnd isEnd) {
  const size_t start = m_position;
  Pass([&](char16_t c) { return !isEnd(c); });
  return m_line.substr(start, m_position - start);
}

MString MMLTokenizer::NextToken() {
  // Each call counts, also one that meets the same delimiter again or finds the end.
  if (--m_tokensLeft < 0) ThrowInvalidContents("Too many elements.");
  if (!Skip([&](char16_t c) { return ClassOf(c) == Separator; })) return {};
  if (ClassOf(m_line[m_position]) == Delimiter) return MString::FromChar(m_line[m_position]);
  const MString word = TextOf(TakeUntil([&](char16_t c) { return ClassOf(c) != Ordinary; }));
  // One separator goes with the word, so text read next does not begin with it. After "a" in "a
  // b" the position is 2, on the second space.
  if (m_position < m_line.size() && ClassOf(m_line[m_position]) == Separator) ++m_position;
  return word;
}

char16_t MMLTokenizer::NextDelimiter() {
  if (!Skip([&](char16_t c) { return ClassOf(c) == Separator; })) return 0;
  return ClassOf(m_line[m_position]) == Delimiter ? m_line[m_position++] : 0;
}

char16_t MMLTokenizer::NextNonBlank() { return Skip(IsBlank) ? m_line[m_position++] : 0; }

MString MMLTokenizer::ReadUntil(char16_t terminator) {
  MString text;
  // Starting at the end of a line, this moves to the next one first, so that line end does not
  // become a space.
  if (!FetchLine()) return text;
  for (bool hasBlanks; Skip(IsBlank, &hasBlanks);) {
    // Leading blanks count too: "  a  b<" read up to '<' gives " a b".
    if (hasBlanks) Append(text, u" ");
    Append(text, TakeUntil([&](char16_t c) { return IsBlank(c) || c == terminator; }));
    if (m_position < m_line.size() && m_line[m_position] == terminator) {
      ++m_position;
      break;
    }
  }
  return text;
}

MString MMLTokenizer::ReadUntilRequired(char16_t terminator, bool normalise) {
  if (!FetchLine()) return {};
  if (normalise) {
    MString text = ReadUntil(terminator);
    // A terminator that is the very last character leaves the flag false, because the end shows
    // only when another line is asked for.
    if (m_isAtEnd) RaiseNoTerminator();
    return text;
  }
  const auto isEnd = [&](char16_t c) { return c == terminator; };
  MString text = TextOf(TakeUntil(isEnd));
  // Reaching the end of the line means that no terminator was in it. The lines "ab" and "c;" read
  // up to ';' give "abc".
  while (m_position == m_line.size()) {
    if (!FetchLine()) RaiseNoTerminator();
    Append(text, TakeUntil(isEnd));
  }
  ++m_position;
  return text;
}

MString MMLTokenizer::ReadUntilText(const MString& terminator) {
  MString text;
  if (!FetchLine()) return text;
  const auto isTerminator = [&](std::u16string_view units) {
    for (int32_t i = 0; i < terminator.Length(); ++i) {
      if (static_cast<size_t>(i) == units.size() || Lower(units[i]) != Lower(terminator[i])) return false;
    }
    return true;
  };
  for (;;) {
    if (!Skip(IsBlank)) RaiseNoTerminator();
    // Looks no further than the terminator: thousands of comments may follow on the line.
    const size_t start = m_position;
    size_t end = start;
    bool isFound = false;
    while (end < m_line.size() && !IsBlank(m_line[end]) && !(isFound = isTerminator(m_line.substr(end)))) ++end;
    // The space is put between words only, so blanks before the terminator leave no trace: "a  b
    // -->" read up to "-->" gives "a b".
    if (end > start && !text.IsEmpty()) text.Append(" ");
    Append(text, m_line.substr(start, end - start));
    m_position = end;
    if (isFound) {
      m_position += terminator.Length();
      return text;
    }
  }
}

void MMLTokenizer::RaiseNoTerminator() { ThrowInvalidContents("No ending delimiter found."); }
