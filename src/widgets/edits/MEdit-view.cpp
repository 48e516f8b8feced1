// The edit's lines, its scrolling and its painting.
#include "graphics/drawer/MDrawer.h"
#include "graphics/text/MFont.h"
#include "widgets/edits/MEdit.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

using Range = MEdit::Range;

constexpr int32_t kBlinkMs = 200;
// More characters than fit across any screen. Looking no further keeps the work on a line independent of the text.
constexpr int32_t kLongestShownLine = 4096;

MString Cut(const MString& text, Range range) { return text.Mid(range.start, range.Length()); }

int32_t WidthOf(MFont& font, const MString& text, Range range) {
  int32_t width = 0;
  font.CountFittingChars(Cut(text, range), MControl::kUnlimited / 2, &width);
  return width;
}

// The first position from which the text up to `end` fits the width.
int32_t FitBackwards(MFont& font, const MString& text, int32_t end, int32_t width) {
  while (end > 0 && (width -= WidthOf(font, text, {end - 1, end})) >= 0) --end;
  // With characters 10 wide and a width of 25, two fit and leave 5, and a third would make it
  // negative: an end of 8 gives 6.
  return end;
}

std::vector<Range> WrapLines(MFont& font, const MString& text, int32_t width) {
  std::vector<Range> lines;
  for (int32_t start = 0;;) {
    // At least one character per line, or a width too small for any would keep start from moving
    // on.
    const int32_t count = std::max(font.FindLineBreak(text.Mid(start, kLongestShownLine), width), 1);
    const int32_t next = std::min(start + count, text.Length());
    // A text that ends in a line feed goes round once more and gets an empty last line for the
    // cursor: "ab" and a line feed give 0 to 2 and 3 to 3.
    if (next == text.Length() && (next == start || text[next - 1] != '\n')) {
      lines.push_back({start, next});
      return lines;
    }
    // The space or line feed at the break belongs to no line, so it is neither painted nor
    // measured.
    lines.push_back({start, text[next - 1] <= ' ' ? next - 1 : next});
    start = next;
  }
}

std::vector<Range> SplitLines(const MString& text) {
  std::vector<Range> lines;
  int32_t start = 0;
  for (int32_t end; (end = text.IndexOf('\n', start)) >= 0; start = end + 1) lines.push_back({start, end});
  lines.push_back({start, text.Length()});
  return lines;
}

}  // namespace

// --- Lines

MSize MEdit::GetMinimalContentSize() { return {0, GetFont()->GetLineHeight()}; }

void MEdit::Realign() {
  MControl::Realign();
  RebuildLines();
}

void MEdit::RebuildLines() {
  // First, for the bars take their room from the text.
  m_verticalBar->SetVisible(m_isMultiLine);
  m_horizontalBar->SetVisible(m_isMultiLine && !m_wrapsLines);
  Invalidate();

  // One line for the whole text, so that m_lines has an entry for GetCursorLine even before the
  // first layout.
  m_lines = {{0, m_text.Length()}};
  if (!m_isMultiLine || !flags.laidOut || clientRect.IsEmpty()) {
    m_firstLine = 0;
    return;
  }
  MFont& textFont = *GetFont();
  m_widestLine = 0;
  if (m_wrapsLines) {
    // One pixel stays free for the caret behind the last character.
    m_lines = WrapLines(textFont, m_text, clientRect.Width() - 1);
  } else {
    m_lines = SplitLines(m_text);
    for (const Range& line : m_lines) m_widestLine = std::max(m_widestLine, WidthOf(textFont, m_text, line));
  }
  // At least 1, or the limits in EnsureCursorVisible would cross and the page keys would stand
  // still.
  m_visibleLines = std::max(clientRect.Height() / std::max(textFont.GetLineHeight(), 1), 1);
  UpdateScrollBars();
}

int32_t MEdit::GetCursorLine() const {
  // Finds the first line that ends at or after the cursor; the last one, kept out of the search,
  // is the answer for what lies beyond. With 0 to 5 and 5 to 9, wrapped without a space, cursor 5
  // belongs to the first.
  const auto line = std::ranges::lower_bound(m_lines.begin(), m_lines.end() - 1, m_cursor, {}, &Range::end);
  return static_cast<int32_t>(line - m_lines.begin());
}

int32_t MEdit::GetCursorX() { return WidthOf(*GetFont(), m_text, {m_lines[GetCursorLine()].start, m_cursor}); }

int32_t MEdit::PositionInLine(int32_t index, int32_t x) {
  const Range line = m_lines[std::clamp(index, 0, static_cast<int32_t>(m_lines.size()) - 1)];
  return line.start + GetFont()->CountFittingChars(Cut(m_text, line), x);
}

int32_t MEdit::CharIndexAt(MPoint point) {
  if (m_isCentered) return m_cursor;
  MFont& textFont = *GetFont();
  const int32_t x = point.x - clientRect.left;
  if (m_isMultiLine) {
    const int32_t height = std::max(textFont.GetLineHeight(), 1);
    return PositionInLine((height * m_firstLine + point.y - clientRect.top) / height, x + m_scrollX);
  }
  const MString shown = GetDisplayText();
  // In a single line m_scrollX counts characters, in a multi-line edit pixels. Limited here, as
  // the text may have shrunk since it was last painted.
  const int32_t first = ClampPosition(m_scrollX);
  if (x >= 0) return first + textFont.CountFittingChars(shown.Mid(first, kLongestShownLine), x);
  // Left of the edge, at least one hidden character comes in. With characters 10 wide, x at -25
  // and first at 8, two fit into 24, and one more gives 5.
  return std::max(FitBackwards(textFont, shown, first, -x - 1) - 1, 0);
}

// --- Scrolling

// The bars limit the positions to what there is.
void MEdit::UpdateScrollBars() {
  m_horizontalBar->SetRange(0, m_widestLine, m_scrollX, std::max(clientRect.Width() - 1, 1));
  m_scrollX = m_horizontalBar->GetScrollPosition();
  m_verticalBar->SetRange(0, static_cast<int32_t>(m_lines.size()) - 1, m_firstLine, m_visibleLines);
  m_firstLine = m_verticalBar->GetScrollPosition();
}

// A single line finds its place when it is painted.
void MEdit::EnsureCursorVisible() {
  if (!m_isMultiLine || !flags.laidOut || clientRect.IsEmpty()) return;
  const int32_t line = GetCursorLine();
  m_firstLine = std::clamp(m_firstLine, line - m_visibleLines + 1, line);
  if (!m_wrapsLines) {
    const int32_t x = GetCursorX();
    m_scrollX = std::clamp(m_scrollX, x - clientRect.Width() + 1, x);
  }
  UpdateScrollBars();
  Invalidate();
}

// Just far enough for the caret to show, and never so far that room behind the text is left unused.
void MEdit::ScrollSingleLine(MFont& textFont, const MString& shown) {
  const int32_t width = clientRect.Width() - 1;
  m_scrollX = std::min({m_scrollX, m_cursor, FitBackwards(textFont, shown, shown.Length(), width)});
  // Comes last, so that the caret wins. With characters 10 wide, a width of 50, 20 characters and
  // the cursor at 12, a position of 0 passes the step before and becomes 7 here.
  m_scrollX = std::max(m_scrollX, FitBackwards(textFont, shown, m_cursor, width));
}

// --- Painting

void MEdit::Paint(MDrawer& drawer) {
  const MDrawerClipGuard clip(drawer, clientRect, true);
  const MString shown = GetDisplayText();
  if (shown.IsEmpty() && !IsFocused()) {
    const int32_t textFlags = MTextMiddle | MTextSingleLine | (m_isCentered ? MTextCenter : 0);
    drawer.AlignedTextOut(*drawer.GetFont(MStdFont::Italic), clientRect, hint, textFlags, GetColor(MStdColor::Text),
                          MColorOp::Alphablend);
    return;
  }

  MFont& textFont = *drawer.GetFont(MDrawer::kControlFont);
  if (!m_isMultiLine) {
    ScrollSingleLine(textFont, shown);
    const int32_t count = textFont.CountFittingChars(shown.Mid(m_scrollX, kLongestShownLine), clientRect.Width());
    // One character more than fits, so that a partly visible one is painted and cut off by the
    // clip.
    return PaintLine(drawer, shown, {m_scrollX, ClampPosition(m_scrollX + count + 1)}, clientRect, true);
  }

  const int32_t cursorLine = GetCursorLine();
  MRect rect = {clientRect.left - m_scrollX, clientRect.top, clientRect.right,
                clientRect.top + textFont.GetLineHeight() - 1};
  for (int32_t i = m_firstLine; i < std::ssize(m_lines) && rect.top <= clientRect.bottom; ++i) {
    PaintLine(drawer, shown, m_lines[i], rect, i == cursorLine);
    rect = rect.MovedBy({0, rect.Height()});
  }
}

void MEdit::PaintLine(MDrawer& drawer, const MString& shown, Range line, MRect rect, bool withCaret) {
  MFont& textFont = *drawer.GetFont(MDrawer::kControlFont);
  const MColor color = GetColor(MStdColor::Text);
  if (m_isCentered) rect.left += std::max((rect.Width() - WidthOf(textFont, shown, line)) / 2, 0);
  const auto xAt = [&](int32_t position) {
    return rect.left + WidthOf(textFont, shown, {line.start, std::clamp(position, line.start, line.end)});
  };

  drawer.AlignedTextOut(textFont, rect, Cut(shown, line), MTextMiddle | MTextSingleLine, color, MColorOp::Alphablend);
  const Range selection = GetSelection();
  const MRect marked = {xAt(selection.start), rect.top, xAt(selection.end) - 1, rect.bottom};
  if (!marked.IsEmpty()) drawer.FillRectangle(marked, color, MColorOp::Invert);
  if (withCaret && m_isCaretOn) drawer.DrawVerticalLine(xAt(m_cursor), rect.top, rect.bottom, color, MColorOp::Invert);
}

void MEdit::ShowCaret(bool hasFocus) {
  // Focus shows the caret at once, and its loss hides it before the timer stops, so that it can't
  // stay behind.
  m_isCaretOn = hasFocus;
  Invalidate();
  hasFocus ? SetTimer(kBlinkMs) : KillTimer();
}

void MEdit::OnTimer() {
  m_isCaretOn = !m_isCaretOn;
  InvalidateRect(clientRect);
  UpdateWindow();
}
