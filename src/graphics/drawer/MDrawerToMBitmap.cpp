/*
 * Carries out drawing on a bitmap, as the end of a chain of drawers, so coordinates are passed on
 * unmoved. Callers choose the colour operation at run time, while the bitmap's drawing methods are
 * mostly templates that need it when compiled; the lambdas here bridge the two, with the operation
 * handed to them as a constant. The clip rectangle and both pens are kept by the bitmap, so
 * drawers on one bitmap share them. Pictures go through DrawPicture, which may swap the blend for
 * an exact one, and gradients are built from single lines of FillRectangle.
 */
#include "graphics/drawer/MDrawerToMBitmap.h"

#include "core/ShieldEntry.h"
#include "graphics/MBitmap.h"
#include "graphics/text/MFont.h"

namespace {

// This height itself still has no shadow; the first with one is 11.
constexpr int32_t kLargestHeightWithoutShadow = 10;

// Runs draw with the colour operation as a constant, and keeps exceptions from whoever paints.
template <class Draw>
void Shielded(const char* operation, MColorOp op, Draw draw) {
  // The type of the object given to draw carries the operation, so a lambda with an auto parameter
  // can use it as a template argument.
  ShieldEntry(operation, [&] { WithColorOp(op, draw); });
}

}  // namespace

int32_t MDrawerToMBitmap::GetWidth() const { return m_target->GetWidth(); }

int32_t MDrawerToMBitmap::GetHeight() const { return m_target->GetHeight(); }

MRect MDrawerToMBitmap::GetClipRect() const { return m_target->GetClipRect(); }

void MDrawerToMBitmap::SetClipRect(const MRect& rect) { m_target->SetClipRect(rect); }

// --- Pictures

// What is blended into a bitmap that the screen shows is blended exactly.
template <class Draw>
void MDrawerToMBitmap::DrawPicture(const char* operation, MColorOp op, Draw draw) {
  if (op == MColorOp::Alphablend && m_target->HasDirectAccess()) {
    // The constant is built here by hand, in the form the lambdas expect, because the exact blend
    // replaces the operation that the caller gave.
    ShieldEntry(operation, [&] { draw(std::integral_constant<MColorOp, kAlphablendExact>()); });
  } else {
    Shielded(operation, op, draw);
  }
}

void MDrawerToMBitmap::BitBlt(const MRect& to, const MBitmap& source, MPoint from, uint8_t opacity, MColorOp op) {
  // Copying doesn't use the opacity, so it has a path of its own here; the other picture methods
  // take Copy through their templates.
  if (op == MColorOp::Copy) {
    ShieldEntry("MDrawerToMBitmap::BitBlt", [&] { m_target->CopyRect(to, source, from); });
    return;
  }
  DrawPicture("MDrawerToMBitmap::BitBlt", op, [&](auto op) { m_target->BitBlt<op>(to, source, from, opacity); });
}

void MDrawerToMBitmap::StretchBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity,
                                  MColorOp op) {
  DrawPicture("MDrawerToMBitmap::StretchBlt", op,
              [&](auto op) { m_target->StretchBlt<op>(to, source, part, opacity); });
}

void MDrawerToMBitmap::PatBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity, MColorOp op) {
  DrawPicture("MDrawerToMBitmap::PatBlt", op, [&](auto op) {
    m_target->PatBlt<op>(to, source, part, opacity, {to.left, to.top});
  });
}

void MDrawerToMBitmap::StretchBltH(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity,
                                   MColorOp op) {
  DrawPicture("MDrawerToMBitmap::StretchBltH", op,
              [&](auto op) { m_target->StretchBltH<op>(to, source, part, opacity); });
}

void MDrawerToMBitmap::StretchBltV(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity,
                                   MColorOp op) {
  DrawPicture("MDrawerToMBitmap::StretchBltV", op,
              [&](auto op) { m_target->StretchBltV<op>(to, source, part, opacity); });
}

void MDrawerToMBitmap::FillAlphaMask(const MRect& to, const MAlphaMask& mask, MPoint from, MColor color, MColorOp op) {
  WithColorOp(op, [&](auto op) { m_target->FillAlphaMask<op>(to, mask, from, color); });
}

void MDrawerToMBitmap::AlignedTextOut(MFont& font, const MRect& rect, const MString& text, int32_t flags, MColor color,
                                      MColorOp op) {
  Shielded("MDrawerToMBitmap::AlignedTextOut", op, [&](auto op) {
    // With a text alpha of 255 the shadow gets textShadowAlpha itself; with 127 and a
    // textShadowAlpha of 100 it gets 128 * 100 / 256 = 50.
    const MColor shadow(255 - color.red, 255 - color.green, 255 - color.blue,
                        static_cast<uint8_t>((color.alpha + 1) * textShadowAlpha >> 8));
    // The shadow is drawn first, one pixel down and to the right, so that the text lies on top of
    // it.
    if (shadow.alpha > 0 && font.GetLineHeight() > kLargestHeightWithoutShadow) {
      const MRect moved = {rect.left + 1, rect.top + 1, rect.right + 1, rect.bottom + 1};
      m_target->AlignedTextOut<op>(moved, text, font, flags, shadow);
    }
    if (color.alpha > 0) m_target->AlignedTextOut<op>(rect, text, font, flags, color);
  });
}

// --- Lines

void MDrawerToMBitmap::MoveTo(MPoint point) { m_target->MoveTo(point); }

void MDrawerToMBitmap::LineTo(MPoint point, MColor color, MColorOp op) {
  WithColorOp(op, [&](auto op) { m_target->LineTo<op>(point, color); });
}

void MDrawerToMBitmap::MoveToD(MPointD point) { m_target->MoveToD(point); }

void MDrawerToMBitmap::LineToD(MPointD point, MColor color, MColorOp op) {
  WithColorOp(op, [&](auto op) { m_target->LineToD<op>(point, color); });
}

void MDrawerToMBitmap::PolyLine(const MList<MPoint>& points, MColor color, MColorOp op) {
  Shielded("MDrawerToMBitmap::PolyLine", op, [&](auto op) { m_target->PolyLine<op>(points, color); });
}

void MDrawerToMBitmap::DrawPatternLine(MPoint a, MPoint b, MColor even, MColor odd) {
  m_target->DrawPatternLine(a, b, even, odd);
}

// --- Shapes

void MDrawerToMBitmap::Rectangle(const MRect& rect, MColor color, MColorOp op) {
  Shielded("MDrawerToMBitmap::Rectangle", op, [&](auto op) { m_target->RectangleOutline<op>(rect, color); });
}

void MDrawerToMBitmap::FillRectangle(const MRect& rect, MColor color, MColorOp op) {
  // Blending at alpha 255 gives the colour itself, so what is below doesn't matter and a plain
  // fill does. Any other case needs the template for its operation.
  if (op == MColorOp::Copy || (op == MColorOp::Alphablend && color.alpha == 255)) {
    m_target->FillRect(rect, color);
  } else {
    WithColorOp(op, [&](auto op) { m_target->FillRectangle<op>(rect, color); });
  }
}

void MDrawerToMBitmap::FillRectangleGradient(const MRect& rect, MColor from, MColor to, MGradient direction,
                                             MColorOp op) {
  ShieldEntry("MDrawerToMBitmap::FillRectangleGradient", [&] {
    const bool isAcross = direction == MGradient::Across;
    // Only visible lines are drawn, but their colours are counted from the edges of the whole
    // rectangle, so a clipped gradient shows the same colours in the same places.
    const MRect visible = rect.Intersect(GetClipRect());
    const auto drawLine = [&](const MRect& line, int64_t place, int64_t last) {
      // In a rectangle with a single line last is 0, and max keeps that from dividing by zero; t
      // is then 0. At place 5 of 10, t is 127, and a mix from 0 to 200 gives 25400 / 256 = 99.
      const int32_t t = static_cast<int32_t>(255 * place / std::max<int64_t>(last, 1));
      const auto mix = [t](uint8_t a, uint8_t b) { return static_cast<uint8_t>((a * (255 - t) + b * t) >> 8); };
      FillRectangle(
          line, {mix(from.red, to.red), mix(from.green, to.green), mix(from.blue, to.blue), mix(from.alpha, to.alpha)},
          op);
    };
    if (visible.IsEmpty()) return;
    if (isAcross) {
      for (int32_t x = visible.left; x <= visible.right; ++x) {
        // Widened before subtracting, since the difference of two int32_t edges may not fit.
        drawLine({x, visible.top, x, visible.bottom}, int64_t{x} - rect.left, int64_t{rect.right} - rect.left);
      }
    } else {
      for (int32_t y = visible.top; y <= visible.bottom; ++y) {
        drawLine({visible.left, y, visible.right, y}, int64_t{y} - rect.top, int64_t{rect.bottom} - rect.top);
      }
    }
  });
}

void MDrawerToMBitmap::RoundRectangle(const MRect& rect, int32_t radius, MColor color, MColorOp op) {
  Shielded("MDrawerToMBitmap::RoundRectangle", op, [&](auto op) { m_target->RoundRectangle<op>(rect, radius, color); });
}

void MDrawerToMBitmap::FillRoundRectangle(const MRect& rect, int32_t radius, MColor color, MColorOp op) {
  Shielded("MDrawerToMBitmap::FillRoundRectangle", op,
           [&](auto op) { m_target->FillRoundRectangle<op>(rect, radius, color); });
}

void MDrawerToMBitmap::Circle(MPoint centre, int32_t radius, MColor color, MColorOp op) {
  Shielded("MDrawerToMBitmap::Circle", op, [&](auto op) { m_target->CircleOutline<op>(centre, radius, color); });
}

void MDrawerToMBitmap::FillCircle(MPoint centre, int32_t radius, MColor color, MColorOp op) {
  Shielded("MDrawerToMBitmap::FillCircle", op, [&](auto op) { m_target->FillCircle<op>(centre, radius, color); });
}

void MDrawerToMBitmap::FillPolygon(const MList<MPoint>& points, MColor color, MColorOp op) {
  Shielded("MDrawerToMBitmap::FillPolygon", op, [&](auto op) { m_target->FillPolygon<op>(points, color); });
}

// --- Single pixels

MColor MDrawerToMBitmap::GetPixel(MPoint point) const {
  // Reading asks the clip rectangle, whereas SetPixel asks GetDrawRect.
  return m_target->GetClipRect().Contains(point.x, point.y) ? m_target->GetPixel(point.x, point.y) : MColor(0, 0, 0);
}

void MDrawerToMBitmap::SetPixel(MPoint point, MColor color) {
  // Writes the colour as it is, alpha included, with no blending. The row is indexed directly, so
  // the test must come first.
  if (m_target->GetDrawRect().Contains(point.x, point.y)) m_target->GetRow(point.y)[point.x] = color;
}
