/*
 * Writes an item and all below it by recursion, either compactly or indented. Both layouts begin
 * with WriteStart, which leaves the tag open, so that its answer can decide between "/>" and a
 * closing tag. Names go out as they are; only attribute values and text pass through the entity
 * encoding.
 */
#include "io/xml/MXMLWriter.h"

#include <algorithm>

#include "core/MException.h"
#include "core/streams/MTextWriter.h"
#include "core/text/Translate.h"
#include "io/xml/MMLEntityTable.h"
#include "io/xml/MXMLItem.h"

namespace {

constexpr int32_t kDeepestIndent = 32;
constexpr int32_t kLineLength = 60;

}  // namespace

bool MXMLWriter::WriteStart(const MXMLItem& item) {
  if (item.name.IsEmpty()) throw MException("", Translate("XML entity cannot have empty name."), MExceptionGeneral);
  m_target.Write("<");
  m_target.Write(item.name);
  for (const MAttribute& attribute : item.GetAttributes()) {
    m_target.Write(" ");
    m_target.Write(attribute.name);
    m_target.Write("=\"");
    m_target.Write(MMLEntityTable::Encode(attribute.value));
    m_target.Write("\"");
  }
  return !item.text.IsEmpty() || !item.GetSubItems().IsEmpty();
}

void MXMLWriter::WriteCompact(const MXMLItem& item, int32_t depth) {
  if (WriteStart(item)) {
    m_target.Write(">");
    m_target.Write(MMLEntityTable::Encode(item.text));
    for (const MXMLItem* sub : item.GetSubItems()) WriteCompact(*sub, depth + 1);
    m_target.Write("</");
    m_target.Write(item.name);
    m_target.Write(">");
  } else {
    m_target.Write("/>");
  }
  // Sub-items of the root end their line, deeper ones don't: r with a and b gives "<r><a/>",
  // "<b/>" and "</r>" on three lines.
  if (depth <= 1) m_target.Write("\n");
}

void MXMLWriter::WriteIndented(const MXMLItem& item, int32_t depth) {
  MString tabs;
  tabs.AppendRepeated('\t', depth);
  m_target.Write(tabs);
  if (!WriteStart(item)) {
    m_target.WriteLine("/>");
    return;
  }
  m_target.WriteLine(">");
  WriteLines(MMLEntityTable::Encode(item.text), tabs);
  // The indent stops growing at 32 tabs, though the recursion goes on.
  for (const MXMLItem* sub : item.GetSubItems()) WriteIndented(*sub, std::min(depth + 1, kDeepestIndent));
  m_target.Write(tabs);
  m_target.Write("</");
  m_target.Write(item.name);
  m_target.WriteLine(">");
}

// Breaks the text at spaces.
void MXMLWriter::WriteLines(const MString& text, const MString& tabs) {
  for (int32_t start = 0; start < text.Length();) {
    // The search starts 60 characters in, so each line but the last has at least 60 and no word is
    // split. With spaces at 30 and 70, the first line takes 70 characters and the next starts at
    // 71; the line break stands for the space.
    const int32_t space = text.IndexOf(' ', start + kLineLength);
    const int32_t end = space < 0 ? text.Length() : space;
    m_target.Write(tabs);
    m_target.Write("\t");
    m_target.WriteLine(text.Mid(start, end - start));
    start = end + 1;
  }
}
