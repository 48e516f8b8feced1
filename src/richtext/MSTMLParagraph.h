// Text in runs, each with its own font and colour, that is broken into lines. A picture stands in it like a character.
//
// Nothing is kept of the lines: every operation breaks them again.
#pragma once

#include <vector>

#include "core/text/MString.h"
#include "richtext/MSTMLObject.h"

enum class MSTMLAlignment : uint8_t { Left, Center, Right, Justify };

struct MSTMLRun {
  struct Style {
    MStdFont font = MSTMLContext::kDefaultFont;
    MStdColor color = MSTMLContext::kDefaultColor;
    uint8_t alpha = 255;
    bool highlighted = false;  // stands in a box that has the colour of text
  };

  std::unique_ptr<MSTMLObject> object;  // null in a run of text
  MString text;                         // one blank for an object
  Style style;
};

class MSTMLParagraph : public MSTMLItem {
 public:
  // It starts with one empty run, and never has less. A single line ends at the first line feed, however wide it is.
  MSTMLParagraph(MSTMLAlignment alignment, bool isSingleLine)
      : runs(1), m_alignment(alignment), m_isSingleLine(isSingleLine) {}
  MSTMLParagraph(const MSTMLParagraph& other);

  std::unique_ptr<MSTMLItem> Clone() const override { return std::make_unique<MSTMLParagraph>(*this); }
  void ReadAttributes(const MSTMLAttributes& attributes);

  int32_t Layout(const MSTMLContext& context, int32_t width, int32_t heightLimit) override;
  int32_t Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t MinimumWidth(const MSTMLContext& context) override;
  int32_t MinimumHeight(const MSTMLContext& context) override;
  void Paint(const MSTMLContext& context, const MRect& rect, bool inverted) override;
  bool CanWrap() const override { return !m_isSingleLine; }

  std::vector<MSTMLRun> runs;

 private:
  int32_t WidestWord(const MSTMLContext& context) const;

  MSTMLAlignment m_alignment;
  bool m_isSingleLine;
};
