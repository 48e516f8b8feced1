// A text in one font, for MTextLayout.
#pragma once

#include "graphics/text/MFont.h"
#include "graphics/text/MTextLayout.h"

class MTextSource {
 public:
  struct Item : MTextItem {
    const MFontGlyph* glyph = nullptr;  // null for what takes no room
  };

  MTextSource(const MString& text, MFont& font) : m_text(text), m_font(font) {}

  void Seek(int32_t position) { m_position = position; }
  // A character without room leaves the item's advances as they were. MTextLayout reads them only
  // after asking TakesTextRoom.
  bool Next(Item& item) {
    if (m_position >= m_text.Length()) return false;
    item.character = m_text[m_position++];
    item.ascent = m_font.GetAscent();
    item.lineHeight = m_font.GetLineHeight();
    item.glyph = nullptr;
    if (TakesTextRoom(item.character)) {
      // Points into the font's cache, so the item is good only until the font's size, style or
      // face changes.
      item.glyph = &m_font.GetGlyph(item.character);
      // The spacing is part of the advance, so measured and drawn widths agree.
      item.advanceX = item.glyph->advanceX + m_font.characterSpacing;
      item.advanceY = item.glyph->advanceY;
    }
    return true;
  }

 private:
  MString m_text;
  MFont& m_font;
  int32_t m_position = 0;
};
