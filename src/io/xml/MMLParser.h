// Reads markup from beginning to end and reports it piece by piece: XML documents and rich text.
//
// An empty element is reported twice, as opening and as closing. Attribute values stand between double quotes, or are
// single words; apostrophes quote nothing. Comments, declarations and what begins with '?' are not reported.
#pragma once

#include "io/xml/MXMLItem.h"

class MMLTokenizer;

class MMLParser {
 public:
  virtual ~MMLParser() = default;

  // True when a report asked to stop, else whether there was any markup at all. Throws on faulty markup.
  bool Parse(MMLTokenizer& tokenizer);

 protected:
  // Both answer true to stop. The attributes come in the order in which they are written, and may be taken out of the
  // list.
  virtual bool OnElement(const MString& name, MList<MAttribute>& attributes, bool closing) = 0;
  // Runs of blanks have become one space each.
  virtual bool OnText(const MString& text);

 private:
  bool ParseClosingTag(MMLTokenizer& tokenizer);
  bool ParseDeclaration(MMLTokenizer& tokenizer);
  bool ParseTag(MMLTokenizer& tokenizer);
};
