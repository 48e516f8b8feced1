// Draws a sheet with everything that the drawer can do, to look at:
//
//   draw-sample sheet.png
#include <cmath>
#include <cstdio>

#include "core/containers/MSharedBuffer.h"
#include "core/text/paths.h"
#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawerToMBitmap.h"
#include "graphics/text/MFont.h"

namespace {

constexpr MColorOp kBlend = MColorOp::Alphablend;
constexpr MColor kText(220, 225, 230), kDim(120, 130, 140), kPaper(30, 34, 40), kPanel(44, 50, 58);
constexpr MColor kOrange(249, 160, 2), kGreen(44, 226, 129), kBlue(60, 140, 255);

class SystemFont : public MFont {
 public:
  SystemFont(const char* name, double size, bool bold = false, bool italic = false) {
    LoadSystemFont(name, bold, italic, true);
    SetSizeD(size, 0);
  }
};

// A part of the sheet with a title.
class Panel : public MDrawer {
 public:
  // The rectangle includes its right and bottom edges, hence the + 1: from 10 to 484 makes 475
  // pixels. What is drawn on the panel counts from the panel's own corner.
  Panel(MDrawer& sheet, const char* title, const MRect& rect)
      : MDrawer(sheet, {rect.left, rect.top}, rect.right - rect.left + 1, rect.bottom - rect.top + 1) {
    // Made with the first panel and kept for all that follow.
    static SystemFont font("DejaVu Sans", 13, true);
    FillRoundRectangle({0, 0, GetWidth() - 1, GetHeight() - 1}, 8, kPanel, kBlend);
    AlignedTextOut(font, {10, 6, GetWidth() - 11, 25}, title, MTextMiddle, kOrange, kBlend);
  }

  // Whatever standard colour is asked for, the answer is the text colour.
  MColor GetColor(MStdColor) override { return kText; }

  void Label(const MRect& rect, const MString& text, int32_t flags = MTextCenter | MTextMiddle, MColor color = kText) {
    static SystemFont font("DejaVu Sans", 11);
    AlignedTextOut(font, rect, text, flags, color, kBlend);
  }
};

template <class Point>
MList<Point> List(std::initializer_list<Point> points) {
  // Lets a list of points be written in place as an argument. The type of the point can't be
  // deduced from nested braces, so callers name it, as in List<MPoint>({{12, 6}, {22, 12}}).
  MList<Point> list;
  for (const Point& point : points) list.Append(point);
  return list;
}

void DrawShapes(Panel& panel) {
  for (int32_t i = 0; i < 12; ++i) {
    // Twelve lines fan out over a quarter of a circle: i = 11 gives 11 / 22 of pi, which is 90
    // degrees.
    const double angle = i * 3.14159265 / 22;
    panel.MoveTo({12, 35});
    // The casts cut the end to whole pixels: i = 1 ends at 96, 47.
    panel.LineTo({12 + static_cast<int32_t>(85 * std::cos(angle)), 35 + static_cast<int32_t>(85 * std::sin(angle))},
                 kText, kBlend);
    panel.MoveToD({112.5, 35.5});
    // The same fan with its fractions kept, to compare with the one on the left: i = 1 ends at
    // about 196.6, 47.6.
    panel.LineToD({112.5 + 85 * std::cos(angle), 35.5 + 85 * std::sin(angle)}, kGreen, kBlend);
  }
  panel.Rectangle({215, 35, 265, 75}, kBlue, kBlend);
  panel.FillRectangle({275, 35, 325, 75}, kBlue, kBlend);
  panel.RoundRectangle({215, 85, 265, 125}, 12, kOrange, kBlend);
  panel.FillRoundRectangle({275, 85, 325, 125}, 12, kOrange, kBlend);
  panel.Circle({365, 60}, 25, kGreen, kBlend);
  panel.FillCircle({425, 60}, 25, kGreen, kBlend);
  // Radii from 1 to 6, outlined above and filled below. The centres are 17 apart, which leaves a
  // gap even between the two largest.
  for (int32_t radius = 1; radius < 7; ++radius) {
    panel.Circle({340 + 17 * radius, 100}, radius, kText, kBlend);
    panel.FillCircle({340 + 17 * radius, 118}, radius, kText, kBlend);
  }

  // A curve and the area below it.
  MList<MPoint> area;
  MList<MPointD> curve;
  for (int32_t x = 0; x <= 440; ++x) {
    // The slow sine shapes the height of the fast one. Its half wave is 140 times pi, about 440,
    // so the curve swells from nothing to the full 28 in the middle and is flat again at the right
    // end.
    const double y = 180 - 28 * std::sin(x / 14.0) * std::sin(x / 140.0);
    // The area takes whole pixels and the line over it keeps the fractions, so one loop fills two
    // lists.
    area.Append({12 + x, static_cast<int32_t>(y)});
    curve.Append({12.0 + x, y});
  }
  // Two corners at the bottom turn the curve into an area. The right one comes first, because the
  // curve ends on the right and the outline would cross itself otherwise.
  area.Append({452, 220});
  area.Append({12, 220});
  panel.FillPolygon(area, {60, 140, 255, 90}, kBlend);
  panel.PolyLineD(curve, kBlue, kBlend);
  // The first point comes again at the end, so that the line closes.
  const auto star = List<MPoint>({{235, 140}, {250, 200}, {205, 160}, {265, 160}, {220, 200}, {235, 140}});
  panel.PolyLine(star, kText, kBlend);
  panel.DrawSelectionRectangle({440, 210}, {330, 150}, MStdColor::Text);
}

void DrawOperations(Panel& panel) {
  for (int32_t i = 0; i < 16; ++i) {
    // Takes the operations by their number, from 1 to 16, in two rows of eight. For example, i = 9
    // is operation 10 and stands at x = 70, y = 126.
    const auto op = static_cast<MColorOp>(i + 1);
    const int32_t x = 12 + i % 8 * 58, y = 34 + i / 8 * 92;
    for (int32_t column = 0; column < 50; ++column) {
      MColor color(0, 0, 0);
      // The hue rises by 5 with each column and reaches 245 in the last, which still fits into the
      // byte.
      color.FromHSV(static_cast<uint8_t>(column * 5), 200, 255);
      // The backdrop is one gradient for each column, a pixel wide and fading to black. It is
      // copied, so that the operation under test meets the same pixels in every cell.
      panel.FillRectangleGradient({x + column, y, x + column, y + 59}, color, {0, 0, 0}, MGradient::Down,
                                  MColorOp::Copy);
    }
    // The only call that uses the operation on show. The disc is partly transparent, so its alpha
    // plays a part in the result too.
    panel.FillCircle({x + 25, y + 30}, 20, {249, 160, 90, 200}, op);
    panel.Label({x - 3, y + 62, x + 52, y + 86}, EnumToString(op));
  }
}

void DrawFonts(Panel& panel) {
  int32_t y = 30;
  // Captures y by reference and moves it on by the height of the font just used, so that lines of
  // different sizes follow each other without overlapping.
  const auto write = [&](MFont& font, const char* text) {
    panel.AlignedTextOut(font, {12, y, panel.GetWidth() - 12, y + font.GetLineHeight()}, text, MTextSingleLine, kText,
                         kBlend);
    y += font.GetLineHeight() + 2;
  };
  for (const double size : {8, 10, 12, 14, 18, 26}) {
    SystemFont font("DejaVu Sans", size);
    write(font, "Hamburgefonstiv 0123456789");
  }
  SystemFont bold("DejaVu Sans", 14, true), italic("DejaVu Sans", 14, false, true), serif("DejaVu Serif", 14),
      mono("DejaVu Sans Mono", 14), madeUp("DejaVu Sans Condensed", 14, true, true);
  write(bold, "Bold: Threshold, Ratio, Attack");
  write(italic, "Italic: Threshold, Ratio, Attack");
  write(madeUp, "Condensed, bold and italic made up");
  write(serif, "Serif: \tbehind a tab");
  write(mono, "Mono: 1000 Hz  10000 Hz");
}

void DrawText(Panel& panel) {
  const MString text = "Text is broken behind its words, and lies in its box as the flags say.\nSecond paragraph.";
  const struct {
    int32_t flags;
    const char* name;
  } kBoxes[] = {{0, "left, top"},
                {MTextCenter | MTextMiddle, "centre, middle"},
                {MTextRight | MTextBottom, "right, bottom"},
                {MTextJustify, "justified"}};
  // The 4 has to follow the number of entries in kBoxes.
  for (int32_t i = 0; i < 4; ++i) {
    const int32_t x = 12 + i * 116;
    panel.Label({x, 28, x + 106, 44}, kBoxes[i].name, MTextCenter, kDim);
    // The frame lies one pixel outside the box of the text: for the second box it spans 127 to
    // 235, and the text has 128 to 234.
    panel.Rectangle({x - 1, 47, x + 107, 163}, kDim, kBlend);
    panel.Label({x, 48, x + 106, 162}, text, kBoxes[i].flags);
  }
}

void DrawGradients(Panel& panel) {
  panel.FillRectangleGradient({12, 34, 112, 94}, kOrange, kBlue, MGradient::Across, kBlend);
  panel.FillRectangleGradient({127, 34, 227, 94}, kOrange, kBlue, MGradient::Down, kBlend);
  panel.FillRectangleGradientMirrored({242, 34, 342, 94}, kPaper, kGreen, MGradient::Across, kBlend);
  panel.FillRectangleGradientMirrored({357, 34, 457, 94}, kPaper, kGreen, MGradient::Down, kBlend);
}

// A button of 32 by 24 pixels with transparent corners, and an arrow on it.
MBitmap MakeButton() {
  MBitmap bitmap(32, 24);
  MDrawerToMBitmap drawer(&bitmap);
  drawer.FillRoundRectangle({0, 0, 31, 23}, 8, kBlue, MColorOp::Copy);
  drawer.FillPolygon(List<MPoint>({{12, 6}, {22, 12}, {12, 18}}), kText, MColorOp::Copy);
  return bitmap;
}

void DrawPictures(Panel& panel) {
  const MBitmap button = MakeButton();
  const MRect whole = {0, 0, 31, 23};
  // The lambdas below capture nothing, so that they convert to this plain function pointer;
  // whatever they need has to come in as an argument.
  const struct {
    const char* name;
    void (*draw)(MDrawer& drawer, const MRect& to, const MBitmap& button, const MRect& whole);
  } kWays[] = {
      {"copy",
       [](auto& d, auto& to, auto& b, auto&) {
         d.BitBlt(to, b, {0, 0}, 255, kBlend);
       }},
      {"opacity",
       [](auto& d, auto& to, auto& b, auto&) {
         d.BitBlt(to, b, {0, 0}, 100, kBlend);
       }},
      {"stretch", [](auto& d, auto& to, auto& b, auto& w) { d.StretchBlt(to, b, w, 255, kBlend); }},
      {"pattern", [](auto& d, auto& to, auto& b, auto& w) { d.PatBlt(to, b, w, 255, kBlend); }},
      {"across", [](auto& d, auto& to, auto& b, auto& w) { d.StretchBltH(to, b, w, 255, kBlend); }},
      {"down", [](auto& d, auto& to, auto& b, auto& w) { d.StretchBltV(to, b, w, 255, kBlend); }},
      {"nine parts",
       [](auto& d, auto& to, auto& b, auto& w) {
         constexpr MBitmapFill kStretch = MBitmapFill::Stretch;
         d.DrawBitmapNinePart(to, b, w, {9, 9}, kStretch, kStretch, kStretch, 255, kBlend);
       }},
      {"fitted", [](auto& d, auto& to, auto& b, auto& w) { d.DrawBitmapFitted(to, b, w, 0, 255, kBlend); }},
  };
  int32_t x = 12;
  for (const auto& way : kWays) {
    // The target is 50 by 60 pixels and the button only 32 by 24, so the ways of filling it come
    // out differently.
    way.draw(panel, {x, 36, x + 49, 95}, button, whole);
    panel.Label({x - 4, 98, x + 53, 112}, way.name);
    // The eighth way begins at 418 and ends at 467, just inside the panel, which is 476 wide. A
    // ninth would need a smaller step.
    x += 58;
  }
}

}  // namespace

int main(int argc, char** argv) {
  // The exit code is 2 for a wrong call, 1 when drawing or saving fails, and 0 otherwise.
  if (argc != 2) {
    std::fprintf(stderr, "usage: draw-sample sheet.png\n");
    return 2;
  }
  try {
    MBitmap bitmap(980, 620);
    // Comes before the panels, as they blend their rounded corners with what is already there.
    bitmap.Fill(kPaper);
    MDrawerToMBitmap sheet(&bitmap);

    const struct {
      const char* title;
      MRect rect;
      void (*draw)(Panel& panel);
    } kPanels[] = {
        {"Shapes", {10, 10, 484, 240}, DrawShapes},        {"Colour operations", {10, 250, 484, 470}, DrawOperations},
        {"Gradients", {10, 480, 484, 610}, DrawGradients}, {"Fonts", {494, 10, 969, 280}, DrawFonts},
        {"Text", {494, 290, 969, 470}, DrawText},          {"Pictures", {494, 480, 969, 610}, DrawPictures},
    };
    for (const auto& [title, rect, draw] : kPanels) {
      // The constructor paints the background and the title, so the panel has to exist before its
      // content is drawn on top.
      Panel panel(sheet, title, rect);
      draw(panel);
    }
    // Saved only when all panels are drawn; an exception on the way leaves no half-finished sheet.
    bitmap.SaveToFile(PathFromNative(argv[1]));
  } catch (const MException& e) {
    std::fprintf(stderr, "%s\n", reinterpret_cast<const char*>(e.GetMessage().ToUTF8Buffer(true).Data()));
    return 1;
  }
  return 0;
}
