// Builds the items of a rich text from its markup. It lives for one MSTML::Parse.
//
//   b i s l1 l2 l3 l4 normal                 fonts; a closing element takes back the latest, whatever its name
//   cd cred cgreen cblue clight cdark        colours, in the same way
//   ci, alpha value=                         highlighted, translucent
//   p, left center right justify             a new paragraph: singleline= invert= fillalpha= fill=
//   tr, td, li                               rows, cells and list items, see MSTMLTableRow.h
//   img, hline, rectangle, indicator         see MSTMLObject.h; only pictures stand inside a paragraph
//   tagset name=                             the elements up to its end become a new element of that name
//
// Faulty syntax throws; what is merely unknown or out of place is ignored. Markup may come from strangers, so nesting
// and replaying have limits, beyond which elements are ignored too.
#pragma once

#include <map>
#include <vector>

#include "io/xml/MMLParser.h"
#include "richtext/MSTMLParagraph.h"

class MSTMLContainer;
class MSTMLTableRow;

class MSTMLParser : private MMLParser {
 public:
  MSTMLParser(MSTMLContainer& document, std::vector<MSTMLTableRow*>& openRows, bool singleLineDefault)
      : m_document(document), m_openRows(openRows), m_singleLineDefault(singleLineDefault) {}

  void Parse(const MString& markup);

 private:
  struct MSTMLTagEntry {
    MString name;
    MList<MAttribute> attributes;
    bool closing;
  };
  struct MSTMLTagSet {
    std::vector<MSTMLTagEntry> entries;
    int64_t cost = 1;  // of one replay, about the length of its markup
    bool isReplaying = false;
  };
  struct NameOrder {
    bool operator()(const MString& a, const MString& b) const { return MLocale::CompareNoCase(a, b) < 0; }
  };

  bool OnElement(const MString& name, MList<MAttribute>& attributes, bool closing) override;
  bool OnText(const MString& text) override;

  // These answer whether they know the element.
  bool ApplyInlineElement(const MString& name, const MSTMLAttributes& attributes, bool closing);
  bool ApplyBlockElement(const MString& name, const MSTMLAttributes& attributes, bool closing);
  bool ApplyObjectElement(const MString& name, const MSTMLAttributes& attributes);

  void NewParagraph();
  void StartRun();
  void ApplyRunAttributes();
  void InsertImage(std::unique_ptr<MSTMLImage> image);
  void SetFont(MStdFont font, bool closing);
  void SetColor(MStdColor color, bool closing);
  void SetAlpha(const MSTMLAttributes& attributes, bool closing);
  void SetAlignment(MSTMLAlignment alignment, const MSTMLAttributes& attributes, bool closing);

  void OpenRow(const MSTMLAttributes& attributes);
  void OpenCell(const MSTMLAttributes& attributes, bool closing);
  void OpenListItem(const MSTMLAttributes& attributes);
  MSTMLTableRow* AddRow();
  void CloseRow();
  void EnterContainer(MSTMLContainer* container);

  void Record(const MString& name, const MList<MAttribute>& attributes, bool closing);
  void Replay(const MString& name, bool closing);

  MSTMLContainer& m_document;
  std::vector<MSTMLTableRow*>& m_openRows;
  bool m_singleLineDefault;

  // The last of each is what new runs get; the first always stays.
  std::vector<MStdFont> m_fonts{MSTMLContext::kDefaultFont};
  std::vector<MStdColor> m_colors{MSTMLContext::kDefaultColor};
  std::vector<uint8_t> m_alphas{255};
  int32_t m_highlightDepth = 0;
  MSTMLAlignment m_alignment = MSTMLAlignment::Justify;

  MSTMLContainer* m_container = &m_document;  // null between the cells of a row
  MSTMLParagraph* m_paragraph = nullptr;      // null until there is something to put in it
  int32_t m_ignoredRows = 0;                  // open ones that lie too deep

  std::multimap<MString, MSTMLTagSet, NameOrder> m_tagSets;
  MSTMLTagSet* m_recording = nullptr;
  int32_t m_replayDepth = 0;
  int64_t m_replayBudget = 0;
};
