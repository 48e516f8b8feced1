#include "richtext/MSTMLLineLayout.h"

namespace {

constexpr char16_t kObjectCharacter = 0xFFFC;

}  // namespace

MSTMLRunCursor::MSTMLRunCursor(const MSTMLContext& context, std::span<const MSTMLRun> runs)
    : m_context(&context), m_runs(runs) {
  LoadRun();
}

void MSTMLRunCursor::LoadRun() {
  m_position = 0;
  m_font = m_runs.front().object ? nullptr : m_context->GetFont(m_runs.front().style.font);
}

// Leaves the runs that have nothing left; false when all are such.
bool MSTMLRunCursor::FindItem() {
  while (m_position >= m_runs.front().text.Length()) {
    if (m_runs.size() == 1) return false;
    m_runs = m_runs.subspan(1);
    LoadRun();
  }
  return true;
}

bool MSTMLRunCursor::Next(Item& item) {
  if (!FindItem()) return false;
  const MSTMLRun& run = m_runs.front();
  item = {};
  item.run = &run;
  item.character = run.text[m_position++];
  if (run.object) {
    item.character = kObjectCharacter;
    item.advanceX = run.object->GetNaturalSize(*m_context).width;
  } else if (m_font) {
    item.ascent = m_font->GetAscent();
    item.lineHeight = m_font->GetLineHeight();
    if (TakesTextRoom(item.character)) {
      item.glyph = &m_font->GetGlyph(item.character);
      item.advanceX = item.glyph->advanceX + m_font->characterSpacing;
      item.advanceY = item.glyph->advanceY;
    }
  }
  return true;
}

int32_t MSTMLRunCursor::Skip(int32_t count) {
  int32_t tallest = 0;
  while (count > 0 && FindItem()) {
    const MSTMLRun& run = m_runs.front();
    if (run.object) tallest = std::max(tallest, run.object->GetNaturalSize(*m_context).height);
    const int32_t passed = std::min(count, run.text.Length() - m_position);
    m_position += passed;
    count -= passed;
  }
  return tallest;
}

bool MSTMLLineLayout::NextLine() {
  if (m_isSingleLine && m_line.itemCount > 0) return false;
  m_start = m_next;
  MSTMLRunCursor probe = m_start;
  m_line = MeasureTextLine(probe, m_isSingleLine ? kUnlimitedLength : m_width);
  if (m_line.itemCount == 0) return false;

  // Objects add their height only now, because one that did not fit has none to add.
  MSTMLRunCursor::Item last;
  m_line.height = std::max(m_line.height, m_next.Skip(m_line.itemCount - 1));
  probe = m_next;
  probe.Next(last);
  m_line.height = std::max(m_line.height, m_next.Skip(1));

  if (m_isSingleLine && last.character <= ' ') m_line.drawnCount = m_line.itemCount - 1;
  // Whatever a line is broken at costs it one blank.
  if (m_line.drawnCount < m_line.itemCount && !IsTextBlank(last.character)) --m_line.blankCount;
  return true;
}
