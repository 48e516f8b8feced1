/*
 * Measures and paints text that is made of styled runs. MSTMLLineLayout breaks the runs into lines
 * for Measure and Paint alike, so both have to give it the same width for the heights to agree.
 * Paint hands the lines that may be visible to one LinePainter, which walks their items with a
 * cursor and draws box, object and glyph in this order.
 */
#include "richtext/MSTMLParagraph.h"

#include "graphics/pixelops/MColorOp.h"
#include "richtext/MSTMLAttributes.h"
#include "richtext/MSTMLLineLayout.h"
#include "richtext/shading.h"

namespace {

// The font as the run names it: the default is the control's here, not the document's.
int32_t GetFontHeight(const MSTMLContext& context, const MSTMLRun& run) {
  const MFont* font = context.drawer.GetFont(run.style.font);
  return font ? font->GetLineHeight() : 0;
}

class LinePainter {
 public:
  LinePainter(const MSTMLContext& context, const MRect& rect, MSTMLAlignment alignment, MColor boxColor, bool inverted)
      : m_context(context), m_rect(rect), m_alignment(alignment), m_boxColor(boxColor), m_inverted(inverted) {}

  void Paint(const MTextLine& line, MSTMLRunCursor cursor, int64_t y) {
    const int64_t spare = int64_t{m_rect.right} - m_rect.left + 1 - line.width;
    int64_t x = m_rect.left;
    int64_t gap = 0;        // behind every item
    int64_t remainder = 0;  // for the blanks
    // The spare room is negative when the line is too wide. The shift rounds the same way on both
    // sides of zero: 5 gives 3 and -4 gives -2, where a division would give -1.
    if (m_alignment == MSTMLAlignment::Center) x += (spare + 1) >> 1;
    if (m_alignment == MSTMLAlignment::Right) x += spare;
    if (m_alignment == MSTMLAlignment::Justify && !line.isLast && line.itemCount > 1) {
      // With 23 spare pixels, 11 items and 2 blanks, each gap is 2 and 3 pixels remain; the first
      // blank gets 3 / 2 = 1, the second the other 2.
      gap = spare / (line.itemCount - 1);
      remainder = spare % (line.itemCount - 1);
    }

    int32_t blanks = line.blankCount;
    MSTMLRunCursor::Item item;
    for (int32_t i = 0; i < line.drawnCount && cursor.Next(item); ++i) {
      // Items that take no room are skipped, but still count towards drawnCount.
      if (!TakesTextRoom(item.character)) continue;
      int64_t advance = item.advanceX;
      if (IsTextBlank(item.character) && blanks > 0) {
        const int64_t share = remainder / blanks--;
        remainder -= share;
        advance += share;
      }
      PaintItem(item, ClampRect(x, y, x + advance - 1, y + line.height - 1), line.ascent);
      x += advance + gap;
      y += item.advanceY;
    }
  }

 private:
  void PaintItem(const MSTMLRunCursor::Item& item, const MRect& box, int32_t baseline) {
    MDrawer& drawer = m_context.drawer;
    if (item.run->style.highlighted) drawer.FillRectangle(box, m_boxColor, MColorOp::Alphablend);
    if (item.run->object) item.run->object->Paint(m_context, box, m_inverted);
    if (!item.glyph || !item.glyph->mask) return;
    const MAlphaMask& mask = *item.glyph->mask;
    // Items share one baseline: with a line ascent of 20, an item ascent of 12 and a glyph top of
    // 3, the mask starts 11 pixels below the top of the box.
    const int32_t left = box.left + item.glyph->left, top = box.top + baseline - item.ascent + item.glyph->top;
    drawer.FillAlphaMask({left, top, left + mask.GetWidth() - 1, top + mask.GetHeight() - 1}, mask, {},
                         GetColor(*item.run), MColorOp::Alphablend);
  }

  MColor GetColor(const MSTMLRun& run) {
    // The colour is worked out again only when the run changes. Runs are told apart by address, so
    // they must not move while a painter is in use.
    if (std::exchange(m_coloredRun, &run) != &run) {
      m_color = m_context.GetColor(run.style.color).Faded(run.style.alpha);
      if (run.style.highlighted != m_inverted) m_color = InvertBrightness(m_color);
    }
    return m_color;
  }

  const MSTMLContext& m_context;
  MRect m_rect;
  MSTMLAlignment m_alignment;
  MColor m_boxColor;
  bool m_inverted;
  const MSTMLRun* m_coloredRun = nullptr;
  MColor m_color;
};

}  // namespace

MSTMLParagraph::MSTMLParagraph(const MSTMLParagraph& other)
    : MSTMLItem(other), m_alignment(other.m_alignment), m_isSingleLine(other.m_isSingleLine) {
  for (const MSTMLRun& run : other.runs) {
    // A run owns its object, so the copy needs a clone. The cast relies on the Clone of an
    // MSTMLObject returning an MSTMLObject.
    std::unique_ptr<MSTMLObject> object(run.object ? static_cast<MSTMLObject*>(run.object->Clone().release())
                                                   : nullptr);
    runs.push_back({std::move(object), run.text, run.style});
  }
}

void MSTMLParagraph::ReadAttributes(const MSTMLAttributes& attributes) {
  attributes.ReadFlag<uint8_t>("singleline", m_isSingleLine);
  ReadFillAttributes(attributes);
}

int32_t MSTMLParagraph::Layout(const MSTMLContext& context, int32_t width, int32_t) {
  int32_t usedWidth;
  return m_height = Measure(context, width, usedWidth);
}

int32_t MSTMLParagraph::Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) {
  int64_t height = 0;
  usedWidth = 0;
  for (MSTMLLineLayout layout(context, runs, width, m_isSingleLine); layout.NextLine();) {
    height += layout.GetLine().height;
    usedWidth = std::max(usedWidth, layout.GetLine().width);
  }
  // A paragraph without any height still takes that of the first run's font, which is why runs
  // must never be empty.
  return height > 0 ? ClampLength(height) : GetFontHeight(context, runs.front());
}

int32_t MSTMLParagraph::MinimumWidth(const MSTMLContext& context) {
  if (!m_isSingleLine) return WidestWord(context);
  int32_t width;
  Measure(context, kUnlimitedLength, width);
  return width;
}

int32_t MSTMLParagraph::WidestWord(const MSTMLContext& context) const {
  int64_t widest = 0, word = 0;
  MSTMLRunCursor cursor(context, runs);
  for (MSTMLRunCursor::Item item; cursor.Next(item);) {
    // The end of a run does not end a word. With 8 pixels for each character, "ab cde" counts up
    // to 16, falls to 0 at the blank and ends at 24, the widest.
    word = item.character > ' ' ? word + item.advanceX : 0;
    widest = std::max(widest, word);
  }
  return ClampLength(widest);
}

int32_t MSTMLParagraph::MinimumHeight(const MSTMLContext& context) {
  int32_t tallest = 0;
  for (const MSTMLRun& run : runs) tallest = std::max(tallest, GetFontHeight(context, run));
  return tallest;
}

void MSTMLParagraph::Paint(const MSTMLContext& context, const MRect& rect, bool inverted) {
  const MColor text = context.drawer.GetColor(MStdColor::Text);
  // PaintBackground runs as an argument, hence before any line is drawn over it, and its result
  // tells the painter whether to invert.
  LinePainter painter(context, rect, m_alignment, inverted ? text.Inverted() : text,
                      PaintBackground(context, rect, inverted));
  const MRect clip = context.drawer.GetClipRect();
  int64_t y = rect.top;
  for (MSTMLLineLayout layout(context, runs, rect.right - rect.left + 1, m_isSingleLine); layout.NextLine();) {
    const MTextLine& line = layout.GetLine();
    // Most of a long page is scrolled out of sight. Glyphs may reach out of their line, but not by its whole height.
    if (y - line.height > clip.bottom) break;
    // With a line height of 20 and a clip top of 100, a line at 60 is passed over and one at 61 is
    // painted. Lines above the clip are still broken, because their heights give the place of the
    // next.
    if (y + 2 * int64_t{line.height} > clip.top) painter.Paint(line, layout.GetLineStart(), y);
    y += line.height;
    if (y > rect.bottom) break;
  }
}
