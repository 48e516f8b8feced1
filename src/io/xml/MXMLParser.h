// Builds a tree of items from an XML document, and stops behind its root element.
#pragma once

#include "io/xml/MMLParser.h"

class MXMLParser : public MMLParser {
 public:
  // Trees are copied, written and deleted by recursion. Documents come from strangers and must not exhaust the stack.
  static constexpr int32_t kDeepest = 1000;

  // The item becomes the root.
  explicit MXMLParser(MXMLItem& root) : m_root(root) {}

  bool HasRoot() const { return m_hasRoot; }
  bool IsRootClosed() const { return m_hasRoot && !m_current; }

 protected:
  bool OnElement(const MString& name, MList<MAttribute>& attributes, bool closing) override;
  bool OnText(const MString& text) override;

 private:
  void Open(const MString& name);

  MXMLItem& m_root;
  MXMLItem* m_current = nullptr;  // the innermost open element
  int32_t m_depth = 0;
  bool m_hasRoot = false;
};

// Replaces the whole item by what the stream holds; see MXMLItem's Load operations, which all come here. Throws when
// that takes more tokens than told. Looks behind the root element only when asked: a stream may end much later.
MXMLItem::Extent ParseDocument(MXMLItem& root, MStream& stream, int32_t mostTokens, bool looksBehind = false);
// Throws for what is cut off, or nothing.
void RequireWhole(MXMLItem::Extent extent);
void ParseWholeDocument(MXMLItem& root, MStream& stream, int32_t mostTokens);
