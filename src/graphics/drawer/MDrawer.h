// Where controls, styles and graphs paint. A drawer also answers what the style has for the control that paints: its
// pictures, fonts, colours and measures.
//
// This class itself draws into a part of another drawer: it moves everything by an origin and passes it on. The drawer
// that knows pixels is MDrawerToMBitmap.
//
// Every operation takes the way in which the drawn colour joins the one below it; MColorOp::None draws nothing.
// Rectangles include their right and bottom edges. A drawer is made for one painting, on the thread of its bitmap.
#pragma once

#include "core/MObject.h"
#include "core/containers/MList.h"
#include "graphics/MColor.h"
#include "graphics/MRect.h"
#include "graphics/pixelops/MColorOp.h"
#include "graphics/text/MTextFlags.h"
#include "values/Enumerations.h"
#include "values/styleParts.h"

class MAlphaMask;
class MBitmap;
class MFont;

// Where DrawBitmapFitted puts a picture that is smaller than its area: in the middle, when nothing else is said.
enum MFitFlags : int32_t {
  MFitLeft = 1,
  MFitRight = 2,
  MFitWidth = 4,  // stretched over the whole width
  MFitTop = 8,
  MFitBottom = 0x10,
  MFitHeight = 0x20,
};

// How a picture fills an area.
enum class MBitmapFill : int32_t { Stretch, HPattern, VPattern, Pattern };
MEMBER_NAMES(MBitmapFill, "Stretch", "HPattern", "VPattern", "Pattern");

enum class MGradient : int32_t { Across = 1, Down = 2 };

class MDrawer : public MObject {
 public:
  // The parent must live as long as this drawer. A size of 0 stands for what the parent has from the origin on.
  MDrawer(MDrawer& parent, MPoint origin, int32_t width = 0, int32_t height = 0)
      : m_parent(&parent), m_origin(origin), m_width(width), m_height(height) {}

  virtual int32_t GetWidth() const;
  virtual int32_t GetHeight() const;
  virtual MRect GetClipRect() const;
  virtual void SetClipRect(const MRect& rect);

  // --- The style, as it is for the control and its state. A drawer without a style answers null, black, 0, or the size
  // that it was asked to scale.

  static constexpr MStdFont kControlFont = static_cast<MStdFont>(-1);  // the one that the control has chosen

  virtual MBitmap* GetBitmap(MStdIcon icon);
  virtual MBitmap* GetSecondaryBitmap(MStdBitmap bitmap);
  virtual MFont* GetFont(MStdFont font);
  virtual MColor GetColor(MStdColor color);
  virtual int32_t GetMetric(MStdMetric metric);
  virtual int32_t GetStateMetric();  // the opacity of what is enabled, or of what is disabled
  virtual int32_t ScaleX(int32_t size);
  virtual int32_t ScaleY(int32_t size);
  // Bits: 1 enabled, 2 focused, 4 highlighted, 8 pressed.
  virtual uint8_t GetState();
  virtual void SetState(uint8_t state);

  // --- Pictures. The opacity joins the alpha of the pixels.

  virtual void BitBlt(const MRect& to, const MBitmap& source, MPoint from, uint8_t opacity, MColorOp op);
  // Stretches a part of the picture over the rectangle.
  virtual void StretchBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op);
  // Repeats it, from the top left corner on.
  virtual void PatBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op);
  // Stretches it across and repeats it down.
  virtual void StretchBltH(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op);
  // Stretches it down and repeats it across.
  virtual void StretchBltV(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op);
  // Whichever of these four. A part that is empty, or not inside the picture, draws nothing.
  void DrawBitmapPart(const MRect& to, const MBitmap& source, const MRect& part, MBitmapFill fill, uint8_t opacity,
                      MColorOp op);
  // Keeps the corners, which are `corner` pixels wide and high, as they are, and fills what is between them.
  void DrawBitmapNinePart(const MRect& to, const MBitmap& source, const MRect& part, MPoint corner, MBitmapFill centre,
                          MBitmapFill horizontalEdges, MBitmapFill verticalEdges, uint8_t opacity, MColorOp op);
  // Keeps the proportions, and never enlarges. See MFitFlags.
  void DrawBitmapFitted(const MRect& to, const MBitmap& source, const MRect& part, int32_t flags, uint8_t opacity,
                        MColorOp op);

  // Draws the colour through the mask, whose pixel `from` lands on the top left corner.
  virtual void FillAlphaMask(const MRect& to, const MAlphaMask& mask, MPoint from, MColor color, MColorOp op);

  // See MTextFlags.
  virtual void AlignedTextOut(MFont& font, const MRect& rect, const MString& text, int32_t flags, MColor color,
                              MColorOp op);

  // --- Lines, antialiased. There are two pens, one for whole pixels and one for places between them.

  virtual void MoveTo(MPoint point);
  virtual void LineTo(MPoint point, MColor color, MColorOp op);
  virtual void MoveToD(MPointD point);
  virtual void LineToD(MPointD point, MColor color, MColorOp op);
  virtual void PolyLine(const MList<MPoint>& points, MColor color, MColorOp op);
  void PolyLineD(const MList<MPointD>& points, MColor color, MColorOp op);
  // Every pixel that it touches is blended with one of two colours, as on a chessboard.
  virtual void DrawPatternLine(MPoint a, MPoint b, MColor even, MColor odd);
  // Straight lines, whose ends may come in either order.
  void DrawHorizontalLine(int32_t x1, int32_t x2, int32_t y, MColor color, MColorOp op);
  void DrawVerticalLine(int32_t x, int32_t y1, int32_t y2, MColor color, MColorOp op);

  // --- Shapes

  virtual void Rectangle(const MRect& rect, MColor color, MColorOp op);
  virtual void FillRectangle(const MRect& rect, MColor color, MColorOp op);
  virtual void FillRectangleGradient(const MRect& rect, MColor from, MColor to, MGradient direction, MColorOp op);
  // From the outer colour to the inner one in the middle, and back.
  void FillRectangleGradientMirrored(const MRect& rect, MColor outer, MColor inner, MGradient direction, MColorOp op);
  // The radius of the corners is limited to what fits.
  virtual void RoundRectangle(const MRect& rect, int32_t radius, MColor color, MColorOp op);
  virtual void FillRoundRectangle(const MRect& rect, int32_t radius, MColor color, MColorOp op);
  virtual void Circle(MPoint centre, int32_t radius, MColor color, MColorOp op);
  virtual void FillCircle(MPoint centre, int32_t radius, MColor color, MColorOp op);
  virtual void FillPolygon(const MList<MPoint>& points, MColor color, MColorOp op);
  // What the mouse has marked between two corners, in one of the style's colours.
  void DrawSelectionRectangle(MPoint corner, MPoint opposite, MStdColor color);

  // --- Single pixels. Outside the clip rectangle they are opaque black and can't be set.

  virtual MColor GetPixel(MPoint point) const;
  virtual void SetPixel(MPoint point, MColor color);

 protected:
  // For drawers that have no parent.
  MDrawer() = default;

 private:
  MPoint ToParent(MPoint point) const { return {point.x + m_origin.x, point.y + m_origin.y}; }
  MPointD ToParent(MPointD point) const { return {point.x + m_origin.x, point.y + m_origin.y}; }
  MRect ToParent(const MRect& rect) const {
    return {rect.left + m_origin.x, rect.top + m_origin.y, rect.right + m_origin.x, rect.bottom + m_origin.y};
  }
  MList<MPoint> ToParent(MList<MPoint> points) const {
    for (MPoint& point : points) point = ToParent(point);
    return points;
  }

  MDrawer* m_parent = nullptr;
  MPoint m_origin;
  int32_t m_width = 0;
  int32_t m_height = 0;
};

// Clips a drawer for a scope: to the rectangle, or to what it has in common with the present clip rectangle.
class MDrawerClipGuard {
 public:
  MDrawerClipGuard(MDrawer& drawer, const MRect& rect, bool intersect)
      : m_drawer(drawer), m_saved(drawer.GetClipRect()) {
    drawer.SetClipRect(intersect ? rect.Intersect(m_saved) : rect);
  }
  ~MDrawerClipGuard() { m_drawer.SetClipRect(m_saved); }
  MDrawerClipGuard(const MDrawerClipGuard&) = delete;
  MDrawerClipGuard& operator=(const MDrawerClipGuard&) = delete;

 private:
  MDrawer& m_drawer;
  MRect m_saved;
};

// Gives a drawer another state for a scope.
class MDrawerStateGuard {
 public:
  MDrawerStateGuard(MDrawer& drawer, uint8_t state) : m_drawer(drawer), m_saved(drawer.GetState()) {
    drawer.SetState(state);
  }
  ~MDrawerStateGuard() { m_drawer.SetState(m_saved); }
  MDrawerStateGuard(const MDrawerStateGuard&) = delete;
  MDrawerStateGuard& operator=(const MDrawerStateGuard&) = delete;

 private:
  MDrawer& m_drawer;
  uint8_t m_saved;
};
