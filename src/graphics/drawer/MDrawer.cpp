/*
 * Moves what is drawn by the origin and hands it to the parent drawer, which may do the same,
 * until one that knows pixels is reached. The clip rectangle, the pens and the state are kept
 * further up, so drawers with the same parent share them. The larger operations, such as nine-part
 * pictures and mirrored gradients, are put together from the virtual ones, in this drawer's own
 * coordinates. Drawing calls use the parent without a test, so a class without one must override
 * them.
 */
#include "graphics/drawer/MDrawer.h"

#include <algorithm>
#include <array>

#include "core/MException.h"
#include "graphics/MBitmap.h"

// With a size of 0 the answer follows the parent: 100 wide and an origin at 30 leave 70. The size
// is only an answer to callers; drawing is not cut to it.
int32_t MDrawer::GetWidth() const { return m_width != 0 ? m_width : m_parent->GetWidth() - m_origin.x; }

int32_t MDrawer::GetHeight() const { return m_height != 0 ? m_height : m_parent->GetHeight() - m_origin.y; }

MRect MDrawer::GetClipRect() const {
  const MRect rect = m_parent->GetClipRect();
  return {rect.left - m_origin.x, rect.top - m_origin.y, rect.right - m_origin.x, rect.bottom - m_origin.y};
}

// This replaces the clip of the parent itself, and it stays after this drawer is gone.
// MDrawerClipGuard puts the old one back.
void MDrawer::SetClipRect(const MRect& rect) { m_parent->SetClipRect(ToParent(rect)); }

// --- The style

MBitmap* MDrawer::GetBitmap(MStdIcon icon) { return m_parent ? m_parent->GetBitmap(icon) : nullptr; }

MBitmap* MDrawer::GetSecondaryBitmap(MStdBitmap bitmap) {
  return m_parent ? m_parent->GetSecondaryBitmap(bitmap) : nullptr;
}

MFont* MDrawer::GetFont(MStdFont font) { return m_parent ? m_parent->GetFont(font) : nullptr; }

MColor MDrawer::GetColor(MStdColor color) { return m_parent ? m_parent->GetColor(color) : MColor(0, 0, 0); }

int32_t MDrawer::GetMetric(MStdMetric metric) { return m_parent ? m_parent->GetMetric(metric) : 0; }

int32_t MDrawer::GetStateMetric() { return m_parent ? m_parent->GetStateMetric() : 0; }

int32_t MDrawer::ScaleX(int32_t size) { return m_parent ? m_parent->ScaleX(size) : size; }

int32_t MDrawer::ScaleY(int32_t size) { return m_parent ? m_parent->ScaleY(size) : size; }

uint8_t MDrawer::GetState() { return m_parent ? m_parent->GetState() : 0; }

void MDrawer::SetState(uint8_t state) {
  if (m_parent) m_parent->SetState(state);
}

// --- Pictures

void MDrawer::BitBlt(const MRect& to, const MBitmap& source, MPoint from, uint8_t opacity, MColorOp op) {
  m_parent->BitBlt(ToParent(to), source, from, opacity, op);
}

// Only the target is moved. The part counts in the picture's own pixels, whatever the origin is.
void MDrawer::StretchBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) {
  m_parent->StretchBlt(ToParent(to), source, part, opacity, op);
}

void MDrawer::PatBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) {
  m_parent->PatBlt(ToParent(to), source, part, opacity, op);
}

void MDrawer::StretchBltH(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) {
  m_parent->StretchBltH(ToParent(to), source, part, opacity, op);
}

void MDrawer::StretchBltV(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) {
  m_parent->StretchBltV(ToParent(to), source, part, opacity, op);
}

void MDrawer::DrawBitmapPart(const MRect& to, const MBitmap& source, const MRect& part, MBitmapFill fill,
                             uint8_t opacity, MColorOp op) {
  // The intersection equals the part only when the whole part lies in the picture. A part that
  // fails here returns before an unknown fill could throw.
  if (part.IsEmpty() || part.Intersect(source.GetBounds()) != part) return;
  switch (fill) {
    case MBitmapFill::Stretch: StretchBlt(to, source, part, opacity, op); break;
    // The names cross: a pattern that repeats horizontally is stretched down, which is
    // StretchBltV.
    case MBitmapFill::HPattern: StretchBltV(to, source, part, opacity, op); break;
    case MBitmapFill::VPattern: StretchBltH(to, source, part, opacity, op); break;
    case MBitmapFill::Pattern: PatBlt(to, source, part, opacity, op); break;
    default: throw MException("", "Invalid bitmap layout flags specified for processing.", MExceptionBadArgument);
  }
}

void MDrawer::DrawBitmapNinePart(const MRect& to, const MBitmap& source, const MRect& part, MPoint corner,
                                 MBitmapFill centre, MBitmapFill horizontalEdges, MBitmapFill verticalEdges,
                                 uint8_t opacity, MColorOp op) {
  // At equal size nothing needs to be stretched or repeated, so one copy does for all nine pieces.
  if (to.right - to.left == part.right - part.left && to.bottom - to.top == part.bottom - part.top) {
    BitBlt(to, source, {part.left, part.top}, opacity, op);
    return;
  }

  // The three columns, or rows, of a rectangle.
  struct Bounds {
    int32_t first, last;
  };
  // From 0 to 9 with size 3 this gives 0 to 2, 3 to 6 and 7 to 9. From 0 to 3 the middle becomes 3
  // to 0, which is empty, and the outer two overlap. Size 0 leaves only the middle.
  const auto divide = [](int32_t first, int32_t last, int32_t size) {
    return std::array<Bounds, 3>{{{first, first + size - 1}, {first + size, last - size}, {last - size + 1, last}}};
  };
  const auto toColumns = divide(to.left, to.right, corner.x), partColumns = divide(part.left, part.right, corner.x);
  const auto toRows = divide(to.top, to.bottom, corner.y), partRows = divide(part.top, part.bottom, corner.y);
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const MRect area = {toColumns[column].first, toRows[row].first, toColumns[column].last, toRows[row].last};
      const MRect pixels = {partColumns[column].first, partRows[row].first, partColumns[column].last,
                            partRows[row].last};
      if (area.IsEmpty() || pixels.IsEmpty()) continue;
      // A corner has the same size in the picture and on the target, so it is copied. Where
      // corners overlap, the later one is drawn over the earlier.
      if (row != 1 && column != 1) {
        BitBlt(area, source, {pixels.left, pixels.top}, opacity, op);
      } else {
        DrawBitmapPart(area, source, pixels,
                       row != 1      ? horizontalEdges
                       : column != 1 ? verticalEdges
                                     : centre,
                       opacity, op);
      }
    }
  }
}

void MDrawer::DrawBitmapFitted(const MRect& to, const MBitmap& source, const MRect& part, int32_t flags,
                               uint8_t opacity, MColorOp op) {
  // These are distances between edges, one less than the count of pixels, and 64 bits wide for the
  // products below.
  const int64_t partWidth = part.right - part.left, partHeight = part.bottom - part.top;
  const int64_t toWidth = to.right - to.left, toHeight = to.bottom - to.top;
  if (std::min({partWidth, partHeight, toWidth, toHeight}) <= 0) return;

  int64_t width = partWidth, height = partHeight;
  if (width > toWidth || height > toHeight) {
    // Compares the two scales by multiplying crosswise, without fractions. Distances of 200 by 100
    // into 100 by 80 compare 16000 with 10000, so the width is the limit and the height becomes
    // 100 * 100 / 200 = 50.
    if (toHeight * partWidth < toWidth * partHeight) {
      width = toHeight * partWidth / partHeight;
      height = toHeight;
    } else {
      width = toWidth;
      height = toWidth * partHeight / partWidth;
    }
  }
  // These come after the scaling, so they override the proportions and may enlarge. No space is
  // then left over in that direction, and the flags for its sides change nothing.
  if (flags & MFitWidth) width = toWidth;
  if (flags & MFitHeight) height = toHeight;

  // The first side wins when both are asked for. In the middle, an odd spare pixel goes to the
  // right or bottom: 5 gives 2 before and 3 after.
  const auto place = [](int64_t spare, bool isFirst, bool isLast) {
    return static_cast<int32_t>(isFirst ? 0 : isLast ? spare : spare / 2);
  };
  const int32_t left = to.left + place(toWidth - width, flags & MFitLeft, flags & MFitRight);
  const int32_t top = to.top + place(toHeight - height, flags & MFitTop, flags & MFitBottom);
  const MRect area = {left, top, static_cast<int32_t>(left + width), static_cast<int32_t>(top + height)};
  if (width == partWidth && height == partHeight) {
    BitBlt(area, source, {part.left, part.top}, opacity, op);
  } else {
    StretchBlt(area, source, part, opacity, op);
  }
}

void MDrawer::FillAlphaMask(const MRect& to, const MAlphaMask& mask, MPoint from, MColor color, MColorOp op) {
  m_parent->FillAlphaMask(ToParent(to), mask, from, color, op);
}

void MDrawer::AlignedTextOut(MFont& font, const MRect& rect, const MString& text, int32_t flags, MColor color,
                             MColorOp op) {
  m_parent->AlignedTextOut(font, ToParent(rect), text, flags, color, op);
}

// --- Lines

void MDrawer::MoveTo(MPoint point) { m_parent->MoveTo(ToParent(point)); }

void MDrawer::LineTo(MPoint point, MColor color, MColorOp op) { m_parent->LineTo(ToParent(point), color, op); }

void MDrawer::MoveToD(MPointD point) { m_parent->MoveToD(ToParent(point)); }

void MDrawer::LineToD(MPointD point, MColor color, MColorOp op) { m_parent->LineToD(ToParent(point), color, op); }

void MDrawer::PolyLine(const MList<MPoint>& points, MColor color, MColorOp op) {
  m_parent->PolyLine(ToParent(points), color, op);
}

void MDrawer::PolyLineD(const MList<MPointD>& points, MColor color, MColorOp op) {
  if (points.Count() < 2) return;
  // Each segment starts where the pen was left, so LineToD has to leave it at its end point.
  MoveToD(points[0]);
  for (int32_t i = 1; i < points.Count(); ++i) LineToD(points[i], color, op);
}

void MDrawer::DrawPatternLine(MPoint a, MPoint b, MColor even, MColor odd) {
  m_parent->DrawPatternLine(ToParent(a), ToParent(b), even, odd);
}

void MDrawer::DrawHorizontalLine(int32_t x1, int32_t x2, int32_t y, MColor color, MColorOp op) {
  // A line is a rectangle one pixel high. It includes both edges, so both ends are drawn, and
  // equal ends give one pixel.
  FillRectangle({std::min(x1, x2), y, std::max(x1, x2), y}, color, op);
}

void MDrawer::DrawVerticalLine(int32_t x, int32_t y1, int32_t y2, MColor color, MColorOp op) {
  FillRectangle({x, std::min(y1, y2), x, std::max(y1, y2)}, color, op);
}

// --- Shapes

void MDrawer::Rectangle(const MRect& rect, MColor color, MColorOp op) {
  m_parent->Rectangle(ToParent(rect), color, op);
}

void MDrawer::FillRectangle(const MRect& rect, MColor color, MColorOp op) {
  m_parent->FillRectangle(ToParent(rect), color, op);
}

void MDrawer::FillRectangleGradient(const MRect& rect, MColor from, MColor to, MGradient direction, MColorOp op) {
  m_parent->FillRectangleGradient(ToParent(rect), from, to, direction, op);
}

void MDrawer::FillRectangleGradientMirrored(const MRect& rect, MColor outer, MColor inner, MGradient direction,
                                            MColorOp op) {
  MRect first = rect, second = rect;
  if (direction == MGradient::Down) {
    // Rows 0 to 10 split into 0 to 5 and 6 to 10. A single row goes to the first half, and the
    // second is empty.
    first.bottom = (rect.top + rect.bottom) / 2;
    second.top = first.bottom + 1;
  } else {
    first.right = (rect.left + rect.right) / 2;
    second.left = first.right + 1;
  }
  FillRectangleGradient(first, outer, inner, direction, op);
  FillRectangleGradient(second, inner, outer, direction, op);
}

void MDrawer::RoundRectangle(const MRect& rect, int32_t radius, MColor color, MColorOp op) {
  m_parent->RoundRectangle(ToParent(rect), radius, color, op);
}

void MDrawer::FillRoundRectangle(const MRect& rect, int32_t radius, MColor color, MColorOp op) {
  m_parent->FillRoundRectangle(ToParent(rect), radius, color, op);
}

void MDrawer::Circle(MPoint centre, int32_t radius, MColor color, MColorOp op) {
  m_parent->Circle(ToParent(centre), radius, color, op);
}

void MDrawer::FillCircle(MPoint centre, int32_t radius, MColor color, MColorOp op) {
  m_parent->FillCircle(ToParent(centre), radius, color, op);
}

void MDrawer::FillPolygon(const MList<MPoint>& points, MColor color, MColorOp op) {
  m_parent->FillPolygon(ToParent(points), color, op);
}

void MDrawer::DrawSelectionRectangle(MPoint corner, MPoint opposite, MStdColor color) {
  const MRect rect = {std::min(corner.x, opposite.x), std::min(corner.y, opposite.y), std::max(corner.x, opposite.x),
                      std::max(corner.y, opposite.y)};
  MColor drawn = GetColor(color);
  // The + 1 makes an opaque colour count as 256, so its fill gets alpha 50.
  drawn.alpha = static_cast<uint8_t>((drawn.alpha + 1) * 50 >> 8);
  FillRectangle(rect, drawn, MColorOp::Alphablend);
  // The outline comes second, or the fill would tint it.
  drawn.alpha = 255;
  Rectangle(rect, drawn, MColorOp::Alphablend);
}

// --- Single pixels

MColor MDrawer::GetPixel(MPoint point) const { return m_parent->GetPixel(ToParent(point)); }

void MDrawer::SetPixel(MPoint point, MColor color) { m_parent->SetPixel(ToParent(point), color); }
