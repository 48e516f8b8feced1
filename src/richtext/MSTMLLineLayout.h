// Walks through the runs of a paragraph, item by item or line by line. An item is a character or an object.
#pragma once

#include <span>

#include "graphics/text/MTextSource.h"
#include "richtext/MSTMLParagraph.h"

// A place between two items; a copy remembers it. It is a source for MeasureTextLine.
class MSTMLRunCursor {
 public:
  // To the breaking of lines an object is a letter without a font.
  struct Item : MTextSource::Item {
    const MSTMLRun* run = nullptr;
  };

  MSTMLRunCursor(const MSTMLContext& context, std::span<const MSTMLRun> runs);

  // False at the end of the paragraph.
  bool Next(Item& item);
  // Passes that many items, and answers the height of the tallest object among them.
  int32_t Skip(int32_t count);

 private:
  bool FindItem();
  void LoadRun();

  const MSTMLContext* m_context;
  std::span<const MSTMLRun> m_runs;  // from the current one on
  int32_t m_position = 0;            // in its text
  MFont* m_font = nullptr;
};

class MSTMLLineLayout {
 public:
  MSTMLLineLayout(const MSTMLContext& context, std::span<const MSTMLRun> runs, int32_t width, bool isSingleLine)
      : m_start(context, runs), m_next(m_start), m_width(width), m_isSingleLine(isSingleLine) {}

  // Breaks one more line. False at the end, and at an item that is wider than a whole line.
  bool NextLine();

  const MTextLine& GetLine() const { return m_line; }
  MSTMLRunCursor GetLineStart() const { return m_start; }

 private:
  MSTMLRunCursor m_start;
  MSTMLRunCursor m_next;
  MTextLine m_line;
  int32_t m_width;
  bool m_isSingleLine;
};
