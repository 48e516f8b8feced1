/*
 * Builds a tree of items from XML text. ParseDocument empties the caller's root, chains reader,
 * tokenizer and parser over the stream, and reports how far the document went. Meanwhile OnElement
 * and OnText hang what they are given on m_current, which goes down at an opening tag and up at a
 * closing one. RequireWhole turns the extents that lack something into exceptions.
 */
#include "io/xml/MXMLParser.h"

#include <algorithm>

#include "core/MException.h"
#include "core/streams/MTextReader.h"
#include "core/text/Translate.h"
#include "io/files/contents.h"
#include "io/xml/MMLTokenizer.h"

namespace {

[[noreturn]] void ThrowNoElements() {
  throw MException("", Translate("The XML does not contain any elements."), MExceptionGeneral);
}

// Of two attributes with the same name the later one comes first.
void SortByName(MList<MAttribute>& attributes) {
  const auto isBefore = [](const MAttribute& a, const MAttribute& b) {
    return MLocale::CompareNoCase(a.name, b.name) < 0;
  };
  const auto isMisplaced = [&](const MAttribute& a, const MAttribute& b) { return !isBefore(a, b); };
  // Equal neighbours count as misplaced too, so a list with duplicates is not left as it is. For
  // b=1, a=2, b=3 the reversal gives b=3, a=2, b=1, and the stable sort a=2, b=3, b=1.
  if (std::adjacent_find(attributes.begin(), attributes.end(), isMisplaced) == attributes.end()) return;
  attributes.Reverse();
  std::stable_sort(attributes.begin(), attributes.end(), isBefore);
}

// Whether more follows a document than comments and processing instructions.
bool IsFollowed(MMLTokenizer& tokenizer) {
  while (const char16_t first = tokenizer.NextNonBlank()) {
    const char16_t second = first == '<' ? tokenizer.NextNonBlank() : 0;
    if (second == '?') {
      tokenizer.ReadUntilText("?>");
    } else if (second == '!' && tokenizer.NextNonBlank() == '-') {
      // Only "<!-" is taken for a comment; a "<!DOCTYPE" here counts as something that follows.
      tokenizer.ReadUntilText("-->");
    } else {
      return true;
    }
  }
  return false;
}

}  // namespace

void MXMLParser::Open(const MString& name) {
  // The root counts as level 1, so level 1000 still passes and 1001 throws.
  if (++m_depth > kDeepest) ThrowInvalidContents("Too many nested elements.");
  if (m_current) {
    m_current = m_current->AddSubItem(name);
  } else {
    m_root.name = name;
    m_current = &m_root;
    m_hasRoot = true;
  }
}

bool MXMLParser::OnElement(const MString& name, MList<MAttribute>& attributes, bool closing) {
  if (!closing) {
    Open(name);
    SortByName(attributes);
    attributes.MoveTo(m_current->m_attributes);
    return false;
  }
  if (!m_current || MLocale::CompareNoCase(m_current->name, name) != 0) {
    ThrowInvalidContents("Invalid closing element name.");
  }
  // The depth decides, not GetParent: the caller's root may itself lie in a larger tree, and its
  // parent must not become current. Closing b in <a><b></b></a> takes the depth from 2 to 1 and
  // returns to a; closing a makes it 0, and the answer true ends the parse.
  m_current = --m_depth > 0 ? m_current->GetParent() : nullptr;
  return !m_current;
}

bool MXMLParser::OnText(const MString& text) {
  const MString trimmed = text.Trimmed();
  if (trimmed.IsEmpty()) return false;
  if (!m_current) throw MException("", Translate("Text outside of any element."), MExceptionGeneral);
  // Pieces of text around sub-items join with one space: " x " and " y " become "x y".
  if (!m_current->text.IsEmpty()) m_current->text.Append(" ");
  m_current->text.Append(trimmed);
  return false;
}

MXMLItem::Extent ParseDocument(MXMLItem& root, MStream& stream, int32_t mostTokens, bool looksBehind) {
  root.Clear();
  MTextReader reader(stream, "utf-8");
  MMLTokenizer tokenizer(reader, mostTokens);
  MXMLParser parser(root);
  if (!parser.Parse(tokenizer)) return MXMLItem::Extent::Blank;
  if (!parser.HasRoot()) ThrowNoElements();
  if (!parser.IsRootClosed()) return MXMLItem::Extent::CutOff;
  // Without looksBehind, Whole says only that the root was closed, not that nothing follows.
  return looksBehind && IsFollowed(tokenizer) ? MXMLItem::Extent::Followed : MXMLItem::Extent::Whole;
}

void RequireWhole(MXMLItem::Extent extent) {
  if (extent == MXMLItem::Extent::Blank) ThrowNoElements();
  if (extent == MXMLItem::Extent::CutOff) ThrowInvalidContents("The XML is cut off.");
}

void ParseWholeDocument(MXMLItem& root, MStream& stream, int32_t mostTokens) {
  RequireWhole(ParseDocument(root, stream, mostTokens));
}
