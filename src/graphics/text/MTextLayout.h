// Breaks a text into lines that fit a box, and places its characters:
//
//   MTextSource source(text, font);
//   MTextLayout layout(box, source, MTextCenter | MTextMiddle);
//   layout.ForEachItem([](const MTextSource::Item& item, int32_t x, int32_t y) { ... });
//
// The source decides which font each character has. It answers one item after the other, with the font's measures:
//
//   struct Item : MTextItem { ... };
//   void Seek(int32_t position);
//   bool Next(Item& item);        false at the end of the text
//
// Nothing is kept of the lines: they are measured again where they are drawn, which costs less than remembering them.
#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>

#include "graphics/MRect.h"
#include "graphics/text/MTextFlags.h"

struct MTextItem {
  char16_t character = 0;
  int32_t advanceX = 0;
  int32_t advanceY = 0;
  // Of the font.
  int32_t ascent = 0;
  int32_t lineHeight = 0;
};

// Other control characters take no room.
constexpr bool IsTextBlank(char16_t character) { return character == ' ' || character == '\t'; }
constexpr bool TakesTextRoom(char16_t character) { return character >= ' ' || character == '\t'; }

struct MTextLine {
  int32_t itemCount = 0;   // with the one that the line is broken at
  int32_t drawnCount = 0;  // without it
  int32_t blankCount = 0;  // among the drawn ones
  int32_t width = 0;
  int32_t ascent = 0;
  int32_t height = 0;
  bool isLast = false;  // of the text, or before a line feed

  void AddFont(const MTextItem& item) {
    height = std::max(height, item.lineHeight);
    ascent = std::max(ascent, item.ascent);
  }
  void Add(const MTextItem& item) {
    ++itemCount;
    ++drawnCount;
    if (IsTextBlank(item.character)) ++blankCount;
    if (TakesTextRoom(item.character)) width += item.advanceX;
  }
};

// The line that starts where the source stands. It is broken behind the last character up to the space that still fits,
// or else where it is full. When not even the first item fits, it is empty.
template <class Source>
MTextLine MeasureTextLine(Source& source, int32_t maximumWidth) {
  MTextLine line;
  MTextLine broken;  // the line up to the latest place where it may be broken
  for (typename Source::Item item; source.Next(item);) {
    line.AddFont(item);
    if (item.character <= ' ') {
      broken = line;
      ++broken.itemCount;
      broken.isLast = item.character == '\n';
      if (broken.isLast) return broken;
    }
    if (TakesTextRoom(item.character) && line.width + item.advanceX > maximumWidth) {
      return broken.itemCount > 0 ? broken : line;
    }
    line.Add(item);
  }
  line.isLast = true;
  return line;
}

template <class Source>
class MTextLayout {
 public:
  using Item = typename Source::Item;

  // The source must live as long as the layout.
  MTextLayout(const MRect& box, Source& source, int32_t flags) : m_box(box), m_source(source), m_flags(flags) {
    for (int32_t start = 0;;) {
      const MTextLine line = MeasureLine(start);
      if (line.itemCount == 0 && !(flags & MTextSingleLine)) break;
      start += line.itemCount;
      m_width = std::max(m_width, line.width);
      m_height += line.height;
      ++m_lineCount;
      if (flags & MTextSingleLine) break;
    }
  }

  // Of all lines together.
  int32_t GetWidth() const { return m_width; }
  int32_t GetHeight() const { return m_height; }

  // Calls draw(item, x, y) for everything that takes room; x is where the pen stands, y the top of the item's own font.
  // Lines that start below the box are left out.
  template <class Draw>
  void ForEachItem(Draw draw) {
    int32_t start = 0;
    int32_t y = GetTop();
    for (int32_t i = 0; i < m_lineCount && (i == 0 || y <= m_box.bottom); ++i) {
      const MTextLine line = MeasureLine(start);
      m_source.Seek(start);
      DrawLine(line, y, draw);
      start += line.itemCount;
      y += line.height;
    }
  }

 private:
  MTextLine MeasureLine(int32_t start) {
    m_source.Seek(start);
    return m_flags & MTextSingleLine ? MeasureSingleLine() : MeasureTextLine(m_source, BoxWidth());
  }

  MTextLine MeasureSingleLine() {
    MTextLine line;
    line.isLast = true;
    Item item;
    while (m_source.Next(item)) {
      line.AddFont(item);
      if (item.character == '\n') return line;
      line.Add(item);
    }
    return line;
  }

  int32_t BoxWidth() const { return m_box.right - m_box.left + 1; }

  int32_t GetTop() const {
    const int32_t spare = std::max(m_box.bottom - m_box.top + 1 - m_height, 0);
    return m_box.top + (m_flags & MTextMiddle ? spare / 2 : m_flags & MTextBottom ? spare : 0);
  }

  template <class Draw>
  void DrawLine(const MTextLine& line, int32_t y, Draw& draw) {
    const int32_t spare = BoxWidth() - line.width;
    int32_t x = m_box.left;
    int32_t gap = 0;        // behind every item
    int32_t remainder = 0;  // for the blanks
    switch (m_flags & MTextJustify) {
      case MTextCenter: x += (spare + 1) >> 1; break;
      case MTextRight: x += spare; break;
      case MTextJustify:
        if (line.isLast || line.itemCount < 2) break;
        gap = spare / (line.itemCount - 1);
        remainder = spare % (line.itemCount - 1);
        break;
    }

    int32_t blanks = line.blankCount;
    Item item;
    for (int32_t i = 0; i < line.drawnCount && m_source.Next(item); ++i) {
      if (!TakesTextRoom(item.character)) continue;
      draw(std::as_const(item), x, y + line.ascent - item.ascent);
      if (IsTextBlank(item.character)) {
        const int32_t share = remainder / blanks--;
        remainder -= share;
        x += share;
      }
      x += item.advanceX + gap;
      y += item.advanceY;
    }
  }

  MRect m_box;
  Source& m_source;
  int32_t m_flags;
  int32_t m_width = 0;
  int32_t m_height = 0;
  int32_t m_lineCount = 0;
};
