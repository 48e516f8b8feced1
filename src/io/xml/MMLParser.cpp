/*
 * Splits markup into texts and tags and reports them through OnText and OnElement. Parse takes the
 * text up to the next '<', and the delimiter behind that picks the method for a closing tag, a
 * declaration or an opening tag. A handler that answers true stops everything, and Parse returns
 * true; otherwise the result tells whether there was any markup. Wrong syntax goes to
 * ThrowInvalidContents.
 */
#include "io/xml/MMLParser.h"

#include "core/text/MLocale.h"
#include "io/files/contents.h"
#include "io/xml/MMLEntityTable.h"
#include "io/xml/MMLTokenizer.h"

namespace {

// Reads the attributes up to the end of the tag; answers whether the element is empty.
bool ReadAttributes(MMLTokenizer& tokenizer, MList<MAttribute>& attributes) {
  for (;;) {
    switch (tokenizer.NextDelimiter()) {
      case '>': return false;
      case '/':
        if (tokenizer.NextDelimiter() != '>') ThrowInvalidContents("Invalid element finishing sequence.");
        return true;
      // No delimiter is next, so a name should follow.
      case 0: break;
      default: ThrowInvalidContents("Special character found where attribute expected.");
    }
    MString name = tokenizer.NextToken();
    // The end of a tag such as <?xml ... ?> arrives as a token, because '?' is not among the
    // delimiters that Parse sets.
    if (name == "?") {
      if (tokenizer.NextDelimiter() != '>') ThrowInvalidContents("Invalid special element sequence.");
      return true;
    }
    if (tokenizer.NextDelimiter() != '=') {
      ThrowInvalidContents("Invalid character found where attribute expected.");
    }
    const bool isQuoted = tokenizer.NextDelimiter() == '"';
    MString value = isQuoted ? tokenizer.ReadUntilRequired('"', false) : tokenizer.NextToken();
    // References are decoded only after the value has been cut out, so an &quot; inside does not
    // end it.
    attributes.Append(MAttribute{std::move(name), MMLEntityTable::Decode(std::move(value))});
  }
}

}  // namespace

// By default text is passed over and parsing goes on.
bool MMLParser::OnText(const MString&) { return false; }

bool MMLParser::Parse(MMLTokenizer& tokenizer) {
  tokenizer.SetClasses(nullptr, "<>\"/!=");
  bool hasMarkup = false;
  for (;;) {
    MString text = tokenizer.ReadUntil('<');
    if (!text.IsEmpty() && OnText(MMLEntityTable::Decode(std::move(text)))) return true;
    // Tested after OnText, so that text behind the last tag is still reported.
    if (tokenizer.IsAtEnd()) return hasMarkup;
    bool isStopped = false;
    switch (tokenizer.NextDelimiter()) {
      case '/': isStopped = ParseClosingTag(tokenizer); break;
      case '!': isStopped = ParseDeclaration(tokenizer); break;
      case 0: isStopped = ParseTag(tokenizer); break;
      default: break;
    }
    if (isStopped) return true;
    hasMarkup = true;
  }
}

bool MMLParser::ParseClosingTag(MMLTokenizer& tokenizer) {
  const MString name = tokenizer.NextToken();
  if (tokenizer.NextDelimiter() != '>') ThrowInvalidContents("Invalid closing element syntax.");
  // A closing tag has no attributes, but OnElement takes a list in both cases.
  MList<MAttribute> none;
  return OnElement(name, none, true);
}

bool MMLParser::ParseDeclaration(MMLTokenizer& tokenizer) {
  switch (tokenizer.NextNonBlank()) {
    case '-': tokenizer.ReadUntilText("-->"); return false;
    case '[': {
      const MString kind = tokenizer.ReadUntil('[');
      const MString text = tokenizer.ReadUntilText("]]>").Trimmed();
      // The text goes out without decoding, since references mean nothing inside CDATA: "a &lt; b"
      // stays as it is. Sections of another kind are read and dropped.
      return MLocale::CompareNoCase(kind, "CDATA") == 0 && !text.IsEmpty() && OnText(text);
    }
    default: tokenizer.ReadUntilRequired('>', true); return false;
  }
}

bool MMLParser::ParseTag(MMLTokenizer& tokenizer) {
  const MString name = tokenizer.NextToken();
  if (name.IsEmpty()) ThrowInvalidContents("No element name found.");
  MList<MAttribute> attributes;
  const bool isEmpty = ReadAttributes(tokenizer, attributes);
  // A tag like <?xml ... ?> is not reported as an element; only its encoding is used, for what the
  // tokenizer reads from here on.
  if (name[0] == '?') {
    for (const MAttribute& attribute : attributes) {
      if (MLocale::CompareNoCase(attribute.name, "encoding") == 0) tokenizer.SetEncoding(attribute.value);
    }
    return false;
  }
  // <a/> is reported twice, as opening and as closing, just like <a></a>. When the first report
  // answers true, the second is left out.
  return OnElement(name, attributes, false) || (isEmpty && OnElement(name, attributes, true));
}
