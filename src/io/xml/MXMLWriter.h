// Writes trees of items as XML text, in one of two layouts.
#pragma once

#include <cstdint>

class MString;
class MTextWriter;
class MXMLItem;

class MXMLWriter {
 public:
  explicit MXMLWriter(MTextWriter& target) : m_target(target) {}

  // For files that people may read: an element a line, indented by tabs.
  void WriteIndented(const MXMLItem& item, int32_t depth = 0);
  // A line each for the root and for its sub-items.
  void WriteCompact(const MXMLItem& item, int32_t depth = 0);

 private:
  // Writes "<name attributes" and answers whether the element has content.
  bool WriteStart(const MXMLItem& item);
  void WriteLines(const MString& text, const MString& tabs);

  MTextWriter& m_target;
};
