/*
 * Turns markup into the items of a document, one element or piece of text at a time. OnElement and
 * OnText receive what Parse finds: inline elements change the style stacks, block elements choose
 * container and paragraph, objects are added, and other names are looked up among the tag sets,
 * whose replay goes through OnElement again. m_container and m_paragraph say where the next text
 * goes, so a change of container has to drop the paragraph. The list of open rows belongs to the
 * caller, and rows that are never closed stay in it.
 */
#include "richtext/MSTMLParser.h"

#include <optional>

#include "io/xml/MMLTokenizer.h"
#include "richtext/MSTMLAttributes.h"
#include "richtext/MSTMLTableRow.h"

namespace {

// Rows and tag sets are walked by recursion.
constexpr size_t kDeepestRow = 32;
constexpr int32_t kDeepestReplay = 32;
// Tag sets that name each other can stand for any amount of markup: they may add so many times its length.
constexpr int64_t kReplayPerCharacter = 64;

template <class Value>
struct Element {
  const char* name;
  Value value;
};

constexpr Element<MStdFont> kFonts[] = {
    {"b", MStdFont::Bold},    {"i", MStdFont::Italic},  {"s", MStdFont::Small},   {"l1", MStdFont::Large1},
    {"l2", MStdFont::Large2}, {"l3", MStdFont::Large3}, {"l4", MStdFont::Large4}, {"normal", MStdFont::Normal},
};
constexpr Element<MStdColor> kColors[] = {
    {"cd", MStdColor::Text},    {"cred", MStdColor::Red},     {"cgreen", MStdColor::Green},
    {"cblue", MStdColor::Blue}, {"clight", MStdColor::Light}, {"cdark", MStdColor::Dark},
};
constexpr Element<MSTMLAlignment> kAlignments[] = {
    {"left", MSTMLAlignment::Left},
    {"center", MSTMLAlignment::Center},
    {"right", MSTMLAlignment::Right},
    {"justify", MSTMLAlignment::Justify},
};

bool Is(const MString& name, const MString& element) {
  return name.Length() == element.Length() && MLocale::CompareNoCase(name, element) == 0;
}

template <class Value, size_t count>
std::optional<Value> Find(const Element<Value> (&elements)[count], const MString& name) {
  for (const auto& element : elements) {
    if (Is(name, element.name)) return element.value;
  }
  return std::nullopt;
}

template <class Value>
void PushOrPop(std::vector<Value>& stack, Value value, bool closing) {
  // The bottom entry is never popped, so back() stays valid however many closing elements come.
  if (!closing) {
    stack.push_back(value);
  } else if (stack.size() > 1) {
    stack.pop_back();
  }
}

}  // namespace

void MSTMLParser::Parse(const MString& markup) {
  // Markup of 1000 characters may replay sets up to a cost of about 64000 in all.
  m_replayBudget = kReplayPerCharacter * markup.Length();
  MMLTokenizer tokenizer(markup);
  MMLParser::Parse(tokenizer);
}

bool MSTMLParser::OnElement(const MString& name, MList<MAttribute>& list, bool closing) {
  const MSTMLAttributes attributes(list);
  // Tested before the recording, so that a closing tagset can end it and no set ever holds a
  // tagset element. Hence a replay never adds to the sets or entries that it is walking.
  if (Is(name, "tagset")) {
    const MString* setName = attributes.FindLast("name");
    // Sets of the same name stand side by side. The pointer survives later insertions, as a
    // multimap does not move its elements.
    m_recording = closing ? nullptr : &m_tagSets.emplace(setName ? *setName : MString(), MSTMLTagSet())->second;
  } else if (m_recording) {
    Record(name, list, closing);
  } else if (!ApplyInlineElement(name, attributes, closing) && !ApplyBlockElement(name, attributes, closing) &&
             (closing || !ApplyObjectElement(name, attributes))) {
    Replay(name, closing);
  }
  return false;
}

bool MSTMLParser::OnText(const MString& text) {
  if (!m_container) return false;
  if (!m_paragraph) NewParagraph();
  MString& run = m_paragraph->runs.back().text;
  // Blanks at the start of a paragraph are dropped. Text of nothing but blanks leaves the run
  // empty, so the next text is trimmed too. After a picture there are at least two runs, and
  // blanks stay.
  const bool isFirst = m_paragraph->runs.size() == 1 && run.IsEmpty();
  run.Append(text);
  if (isFirst) run.TrimLeft();
  return false;
}

bool MSTMLParser::ApplyInlineElement(const MString& name, const MSTMLAttributes& attributes, bool closing) {
  if (const auto font = Find(kFonts, name)) {
    SetFont(*font, closing);
  } else if (const auto color = Find(kColors, name)) {
    SetColor(*color, closing);
  } else if (Is(name, "ci")) {
    m_highlightDepth += closing ? -1 : 1;
    StartRun();
  } else if (Is(name, "alpha")) {
    SetAlpha(attributes, closing);
  } else {
    return false;
  }
  return true;
}

bool MSTMLParser::ApplyBlockElement(const MString& name, const MSTMLAttributes& attributes, bool closing) {
  if (const auto alignment = Find(kAlignments, name)) {
    SetAlignment(*alignment, attributes, closing);
  } else if (Is(name, "p")) {
    SetAlignment(m_alignment, attributes, closing);
  } else if (Is(name, "tr")) {
    closing ? CloseRow() : OpenRow(attributes);
  } else if (Is(name, "td")) {
    OpenCell(attributes, closing);
  } else if (Is(name, "li")) {
    closing ? CloseRow() : OpenListItem(attributes);
  } else {
    return false;
  }
  return true;
}

bool MSTMLParser::ApplyObjectElement(const MString& name, const MSTMLAttributes& attributes) {
  if (Is(name, "img")) {
    auto image = std::make_unique<MSTMLImage>();
    image->ReadAttributes(attributes);
    InsertImage(std::move(image));
  } else if (Is(name, "hline")) {
    if (m_container) m_container->Add<MSTMLLine>().ReadAttributes(attributes);
    m_paragraph = nullptr;
  } else if (Is(name, "rectangle")) {
    if (m_container) m_container->Add<MSTMLRectangle>().ReadAttributes(attributes);
  } else if (Is(name, "indicator")) {
    if (m_container) m_container->Add<MSTMLIndicator>().ReadAttributes(attributes);
  } else {
    return false;
  }
  return true;
}

// --- Paragraphs and runs

void MSTMLParser::NewParagraph() {
  m_paragraph = &m_container->Add<MSTMLParagraph>(m_alignment, m_singleLineDefault);
  ApplyRunAttributes();
}

// A run that has no text yet is used again.
void MSTMLParser::StartRun() {
  if (!m_container) return;
  if (!m_paragraph) NewParagraph();
  if (!m_paragraph->runs.back().text.IsEmpty()) m_paragraph->runs.emplace_back();
  ApplyRunAttributes();
}

// Style elements between two cells change the stacks while there is no run to carry the style; the
// next paragraph picks it up here.
void MSTMLParser::ApplyRunAttributes() {
  m_paragraph->runs.back().style = {m_fonts.back(), m_colors.back(), m_alphas.back(), m_highlightDepth > 0};
}

void MSTMLParser::InsertImage(std::unique_ptr<MSTMLImage> image) {
  if (!m_container) return;
  StartRun();
  // The blank makes the run count as used. Without it the StartRun below would take the same run
  // again, and later text would land in that of the picture.
  m_paragraph->runs.back().text = " ";
  m_paragraph->runs.back().object = std::move(image);
  StartRun();
}

void MSTMLParser::SetFont(MStdFont font, bool closing) {
  PushOrPop(m_fonts, font, closing);
  StartRun();
}

void MSTMLParser::SetColor(MStdColor color, bool closing) {
  PushOrPop(m_colors, color, closing);
  StartRun();
}

void MSTMLParser::SetAlpha(const MSTMLAttributes& attributes, bool closing) {
  const MString* value = attributes.FindFirst("value");
  PushOrPop(m_alphas, static_cast<uint8_t>(value ? MLocale::ParseInt64(*value, 10) : 255), closing);
  StartRun();
}

// The alignment outlasts its closing element.
void MSTMLParser::SetAlignment(MSTMLAlignment alignment, const MSTMLAttributes& attributes, bool closing) {
  m_paragraph = nullptr;
  if (closing) return;
  m_alignment = alignment;
  if (!m_container) return;
  // The paragraph is made at once to receive its attributes. If no text follows, it still takes
  // the height of its font.
  NewParagraph();
  m_paragraph->ReadAttributes(attributes);
}

// --- Tables

void MSTMLParser::EnterContainer(MSTMLContainer* container) {
  m_container = container;
  m_paragraph = nullptr;
}

// Null where no row can stand. What a row that lies too deep holds goes to the cell around it.
MSTMLTableRow* MSTMLParser::AddRow() {
  if (!m_container) return nullptr;
  // Rows that lie too deep are counted, so that their closing elements do not close real ones: the
  // 33rd row raises m_ignoredRows to 1, its end lowers it to 0, and 32 stay open.
  if (m_openRows.size() == kDeepestRow) {
    ++m_ignoredRows;
    m_paragraph = nullptr;
    return nullptr;
  }
  return m_openRows.emplace_back(&m_container->Add<MSTMLTableRow>());
}

void MSTMLParser::OpenRow(const MSTMLAttributes& attributes) {
  if (MSTMLTableRow* row = AddRow()) {
    row->ReadAttributes(attributes);
    EnterContainer(nullptr);
  }
}

void MSTMLParser::OpenListItem(const MSTMLAttributes& attributes) {
  MSTMLTableRow* row = AddRow();
  if (!row) return;
  int32_t size = 2;
  attributes.ReadDecimal("size", size);
  // A list item is a row of two cells, one for the bullet and one for the text, which is why
  // CloseRow ends it too. Sizes other than 1 and 2 get the third bullet.
  row->AddCell().HoldBullet(size == 1 ? MStdIcon::Bullet1 : size == 2 ? MStdIcon::Bullet2 : MStdIcon::Bullet3);
  EnterContainer(&row->AddCell());
}

void MSTMLParser::CloseRow() {
  if (m_ignoredRows > 0) {
    --m_ignoredRows;
    m_paragraph = nullptr;
  } else if (!m_openRows.empty()) {
    m_openRows.pop_back();
    // What follows a nested row goes on in the cell around it, in a new paragraph.
    EnterContainer(m_openRows.empty() ? &m_document : m_openRows.back()->GetLastCell());
  }
}

void MSTMLParser::OpenCell(const MSTMLAttributes& attributes, bool closing) {
  if (m_openRows.empty()) return;
  if (m_ignoredRows > 0) {
    m_paragraph = nullptr;
  } else if (!closing) {
    MSTMLTableCell& cell = m_openRows.back()->AddCell();
    cell.ReadAttributes(attributes);
    EnterContainer(&cell);
  } else if (m_openRows.back()->GetLastCell()) {
    EnterContainer(nullptr);
  }
}

// --- Tag sets

void MSTMLParser::Record(const MString& name, const MList<MAttribute>& attributes, bool closing) {
  m_recording->entries.push_back({name, attributes, closing});
  // An img with icon=Ok adds 3 + 2 for the name and 4 + 2 + 2 for the attribute. As the cost
  // starts at 1, even an empty set uses up budget.
  m_recording->cost += name.Length() + 2;
  for (const MAttribute& attribute : attributes) {
    m_recording->cost += attribute.name.Length() + attribute.value.Length() + 2;
  }
}

void MSTMLParser::Replay(const MString& name, bool closing) {
  if (m_replayDepth == kDeepestReplay) return;
  ++m_replayDepth;
  const auto [first, end] = m_tagSets.equal_range(name);
  // The budget is checked before each set and may then fall below zero: with 10 left, a set that
  // costs 14 is still replayed, and the next one is refused.
  for (auto named = first; named != end && m_replayBudget > 0; ++named) {
    MSTMLTagSet& set = named->second;
    m_replayBudget -= set.cost;
    // A set that leads back to itself is skipped here; its flag is cleared by the outer replay,
    // which is still running.
    if (std::exchange(set.isReplaying, true)) continue;
    if (closing) {
      // Closing takes the opened elements back from last to first: for a set that opens b and then
      // cred, the colour goes before the font.
      for (auto entry = set.entries.rbegin(); entry != set.entries.rend(); ++entry) {
        if (!entry->closing) OnElement(entry->name, entry->attributes, true);
      }
    } else {
      for (MSTMLTagEntry& entry : set.entries) OnElement(entry.name, entry.attributes, entry.closing);
    }
    set.isReplaying = false;
  }
  --m_replayDepth;
}
