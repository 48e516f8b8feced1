// A drawer with a style whose every measure is known, and a log of what is drawn.
//
// Characters are 10 wide. Lines are 20 high with the baseline at 15; in the fonts Large1 to Large4 they are 30 high
// with the baseline at 24. A glyph is a full box that stands on the baseline. Icons are 16 by 16, the larger pictures
// 32 by 32. Every metric is 16, and nothing is scaled.
#pragma once

#include <string>
#include <vector>

#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawerToMBitmap.h"
#include "graphics/text/MFont.h"

class RulerFont : public MFont {
 public:
  RulerFont(int height, int ascent) {
    const auto text = [](int number) { return std::to_string(number); };
    m_data = "STARTFONT 2.1\nFONT -test-Ruler-Medium-R-Normal--20-200-72-72-C-100-ISO10646-1\nSIZE " + text(height) +
             " 72 72\nFONTBOUNDINGBOX 10 " + text(height) + " 0 " + text(ascent - height) +
             "\nSTARTPROPERTIES 9\nFAMILY_NAME \"Ruler\"\nWEIGHT_NAME \"Medium\"\nSLANT \"R\"\n"
             "CHARSET_REGISTRY \"ISO10646\"\nCHARSET_ENCODING \"1\"\nPIXEL_SIZE " +
             text(height) + "\nPOINT_SIZE " + text(height * 10) + "\nFONT_ASCENT " + text(ascent) + "\nFONT_DESCENT " +
             text(height - ascent) + "\nENDPROPERTIES\nCHARS 96\n";
    for (int code = 31; code < 127; ++code) {
      m_data += "STARTCHAR " + text(code) + "\nENCODING " + text(code == 31 ? '\t' : code) +
                "\nSWIDTH 500 0\nDWIDTH 10 0\n" +
                (code <= ' ' ? "BBX 0 0 0 0\nBITMAP\n" : "BBX 8 4 0 0\nBITMAP\nFF\nFF\nFF\nFF\n") + "ENDCHAR\n";
    }
    m_data += "ENDFONT\n";
    LoadFromMemory(m_data.data(), m_data.size());
    SetSizeD(height, 0);
  }
  ~RulerFont() override { Close(); }

  // 0 when the mask is none of this font's.
  char FindCharacter(const MAlphaMask& mask) {
    for (char code = '!'; code < 127; ++code) {
      if (GetGlyph(code).mask.get() == &mask) return code;
    }
    return 0;
  }

 private:
  std::string m_data;
};

class RulerDrawer : public MDrawerToMBitmap {
 public:
  struct Glyph {
    char character;
    MPoint place;  // of the pen: the left edge, and the baseline
    MColor colour;
  };
  struct Shape {
    enum Kind { Outline, Fill, Gradient, Picture };

    Kind kind;
    MRect rect;
    MColor colour;
    MColor endColour = {};             // of a gradient
    const MBitmap* picture = nullptr;  // of a picture
  };

  RulerDrawer() : MDrawerToMBitmap(&bitmap) {}

  static constexpr MColor ColourOf(MStdColor colour) {
    return colour == MStdColor::Text ? MColor(20, 20, 20) : MColor(30 * static_cast<int>(colour), 100, 50);
  }

  MBitmap* GetBitmap(MStdIcon which) override { return &m_icons.at(static_cast<size_t>(which)); }
  MBitmap* GetSecondaryBitmap(MStdBitmap) override { return &m_picture; }
  MFont* GetFont(MStdFont font) override { return font >= MStdFont::Large1 ? &m_large : &m_normal; }
  MColor GetColor(MStdColor colour) override { return ColourOf(colour); }
  int32_t GetMetric(MStdMetric) override { return 16; }
  int32_t GetStateMetric() override { return 255; }

  void FillAlphaMask(const MRect& to, const MAlphaMask& mask, MPoint from, MColor colour, MColorOp op) override {
    const char normal = m_normal.FindCharacter(mask);
    glyphs.push_back({normal ? normal : m_large.FindCharacter(mask), {to.left, to.bottom + 1}, colour});
    MDrawerToMBitmap::FillAlphaMask(to, mask, from, colour, op);
  }
  void Rectangle(const MRect& rect, MColor colour, MColorOp op) override {
    shapes.push_back({Shape::Outline, rect, colour});
    m_plain.Rectangle(rect, colour, op);
  }
  void FillRectangle(const MRect& rect, MColor colour, MColorOp op) override {
    shapes.push_back({Shape::Fill, rect, colour});
    m_plain.FillRectangle(rect, colour, op);
  }
  void FillRectangleGradient(const MRect& rect, MColor from, MColor to, MGradient direction, MColorOp op) override {
    shapes.push_back({Shape::Gradient, rect, from, to});
    m_plain.FillRectangleGradient(rect, from, to, direction, op);
  }
  void StretchBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) override {
    shapes.push_back({Shape::Picture, to, {}, {}, &source});
    m_plain.StretchBlt(to, source, part, opacity, op);
  }

  // Every glyph with its place, as "a 0,15 b 10,15".
  std::string DescribeGlyphs() const {
    std::string text;
    for (const Glyph& glyph : glyphs) {
      if (!text.empty()) text += ' ';
      text += glyph.character + (' ' + std::to_string(glyph.place.x)) + ',' + std::to_string(glyph.place.y);
    }
    return text;
  }
  void ClearLog() {
    glyphs.clear();
    shapes.clear();
  }

  MBitmap bitmap{400, 400};
  std::vector<Glyph> glyphs;
  std::vector<Shape> shapes;

 private:
  MDrawerToMBitmap m_plain{&bitmap};
  RulerFont m_normal{20, 15};
  RulerFont m_large{30, 24};
  std::vector<MBitmap> m_icons{IdentifiersOf(MStdIcon{}).size(), MBitmap(16, 16)};
  MBitmap m_picture{32, 32};
};
