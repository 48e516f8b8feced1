// Antialiased lines. A segment is cut to the clip rectangle first and then walked as it is left, so its pixels can
// differ a little from those of the whole segment.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "graphics/pixelops/blend.h"

namespace {

template <class Number>
struct Segment {
  Number x1, y1, x2, y2;
};

// a b / c. Graphs that are zoomed in pass points so far away that the product of two distances needs more than 64 bits.
int64_t Scale(int64_t a, int64_t b, int64_t c) { return static_cast<int64_t>(static_cast<__int128>(a) * b / c); }
double Scale(double a, double b, double c) { return a * b / c; }

// Answers whether something is left. The left end comes first then.
template <class Number>
bool Clip(const MRect& clip, Segment<Number>& s) {
  const Number left = clip.left, top = clip.top, right = clip.right, bottom = clip.bottom;
  // On which sides of the rectangle a point lies.
  const auto sides = [&](Number x, Number y) {
    return (x < left ? 1 : 0) | (x > right ? 2 : 0) | (y < top ? 4 : 0) | (y > bottom ? 8 : 0);
  };
  if (clip.IsEmpty()) return false;
  if (s.x1 > s.x2) s = {s.x2, s.y2, s.x1, s.y1};
  if (sides(s.x1, s.y1) & sides(s.x2, s.y2)) return false;
  if (s.x1 < left) {
    s.y1 += Scale(s.y2 - s.y1, left - s.x1, s.x2 - s.x1);
    s.x1 = left;
  }
  if (s.x2 > right) {
    s.y2 -= Scale(s.y2 - s.y1, s.x2 - right, s.x2 - s.x1);
    s.x2 = right;
  }
  if (sides(s.x1, s.y1) & sides(s.x2, s.y2)) return false;
  if (s.y1 < top) {
    s.x1 += Scale(top - s.y1, s.x2 - s.x1, s.y2 - s.y1);
    s.y1 = top;
  } else if (s.y2 < top) {
    s.x2 += Scale(top - s.y2, s.x2 - s.x1, s.y2 - s.y1);
    s.y2 = top;
  }
  if (s.y1 > bottom) {
    s.x1 -= Scale(s.x2 - s.x1, s.y1 - bottom, s.y2 - s.y1);
    s.y1 = bottom;
  } else if (s.y2 > bottom) {
    s.x2 -= Scale(s.x2 - s.x1, s.y2 - bottom, s.y2 - s.y1);
    s.y2 = bottom;
  }
  return true;
}

// Calls visit(x, y, coverage) for the pixels of a line, both ends included. At each step the pixel next to the line and
// its neighbour on the other side of it share the coverage of 255.
template <class Visit>
void WalkLine(const MRect& clip, MPoint a, MPoint b, Visit visit) {
  Segment<int64_t> line = {a.x, a.y, b.x, b.y};
  if (!Clip(clip, line)) return;
  const int64_t width = line.x2 - line.x1, height = std::abs(line.y2 - line.y1);
  const bool isFlat = width > height;
  // The direction with the longer way is walked in steps of 1.
  int64_t along = isFlat ? line.x1 : line.y1, across = isFlat ? line.y1 : line.x1;
  const int64_t end = isFlat ? line.x2 : line.y2;
  const int64_t length = isFlat ? width : height, rise = isFlat ? height : width;
  const int stepAlong = end < along ? -1 : 1;
  const int stepAcross = isFlat && line.y2 < line.y1 ? -1 : 1;
  const auto draw = [&](int64_t atAcross, int64_t coverage) {
    const int64_t x = isFlat ? along : atAcross, y = isFlat ? atAcross : along;
    if (clip.Contains(x, y)) visit(static_cast<int32_t>(x), static_cast<int32_t>(y), static_cast<uint8_t>(coverage));
  };

  int64_t offset = 0;  // from the pixel to the line, in units of 1 / (2 length)
  for (; along != end; along += stepAlong) {
    const int64_t distance = 128 * offset / length;  // the same in units of 1 / 256
    draw(across, 255 - std::abs(distance));
    if (distance < 0) draw(across - stepAcross, -distance);
    if (distance > 0) draw(across + stepAcross, distance);
    offset += 2 * rise;
    if (offset >= length) {
      offset -= 2 * length;
      across += stepAcross;
    }
  }
  draw(across, 255);
}

// The same for places between pixels. Every step of one pixel's length leaves a dot that covers up to four pixels, in
// part also those of the dot before.
template <class Visit>
void WalkLineD(const MRect& clip, MPointD a, MPointD b, Visit visit) {
  Segment<double> line = {a.x, a.y, b.x, b.y};
  if (clip.left >= clip.right || clip.top >= clip.bottom || !Clip(clip, line)) return;
  line.x2 = std::max(line.x1, line.x2);  // they can pass each other by a rounding error
  const double width = line.x2 - line.x1, height = line.y2 - line.y1;
  const double length = std::sqrt(width * width + height * height);
  // What is no number, or too far away to be cut, is no line.
  if (!(length <= static_cast<double>(clip.right) + clip.bottom)) return;
  const double scale = length == 0 ? 0 : 1 / length;
  double stepX = length == 0 ? 1 : scale * width, stepY = scale * height;
  const bool isSteep = std::abs(stepX) < 0.001;
  if (isSteep && line.y2 < line.y1) {
    line = {line.x2, line.y2, line.x1, line.y1};
    stepX = -stepX;
    stepY = -stepY;
  }

  const auto draw = [&](int32_t x, int32_t y, int32_t coverage) {
    if (coverage != 0 && clip.Contains(x, y)) visit(x, y, static_cast<uint8_t>(coverage));
  };
  double x = line.x1, y = line.y1;
  const double end = (isSteep ? line.y2 : line.x2) + 1.2e-38f;
  for (; (isSteep ? y : x) <= end; x += stepX, y += stepY) {
    const auto left = static_cast<int32_t>(x), top = static_cast<int32_t>(y);
    const auto right = static_cast<int32_t>((x - left) * 255), low = static_cast<int32_t>((y - top) * 255);
    draw(left + 1, top + 1, (right + 1) * low >> 8);
    draw(left + 1, top, (right + 1) * (255 - low) >> 8);
    draw(left, top + 1, (256 - right) * low >> 8);
    draw(left, top, (256 - right) * (255 - low) >> 8);
  }
}

}  // namespace

template <MColorOp op>
void MBitmap::DrawLine(MPoint a, MPoint b, MColor color) {
  WalkLine(GetDrawRect(), a, b,
           [&](int32_t x, int32_t y, uint8_t coverage) { color.BlendPixel<op>(*this, x, y, coverage); });
}

template <MColorOp op>
void MBitmap::LineTo(MPoint point, MColor color) {
  if (point == m_pen) return;
  DrawLine<op>(m_pen, point, color);
  m_pen = point;
}

template <MColorOp op>
void MBitmap::PolyLine(const MList<MPoint>& points, MColor color) {
  if (!points.IsEmpty()) m_pen = points[0];
  for (const MPoint& point : points) LineTo<op>(point, color);
}

template <MColorOp op>
void MBitmap::DrawLineD(MPointD a, MPointD b, MColor color) {
  WalkLineD(GetDrawRect(), a, b,
            [&](int32_t x, int32_t y, uint8_t coverage) { color.BlendPixel<op>(*this, x, y, coverage); });
}

template <MColorOp op>
void MBitmap::LineToD(MPointD point, MColor color) {
  if (std::abs(m_penD.x - point.x) < 1e-50 && std::abs(m_penD.y - point.y) < 1e-50) return;
  DrawLineD<op>(m_penD, point, color);
  m_penD = point;
}

#define INSTANCES(op)                                                \
  template void MBitmap::DrawLine<op>(MPoint, MPoint, MColor);       \
  template void MBitmap::LineTo<op>(MPoint, MColor);                 \
  template void MBitmap::PolyLine<op>(const MList<MPoint>&, MColor); \
  template void MBitmap::DrawLineD<op>(MPointD, MPointD, MColor);    \
  template void MBitmap::LineToD<op>(MPointD, MColor);
#include "graphics/pixelops/instances.inc"

void MBitmap::DrawPatternLine(MPoint a, MPoint b, MColor even, MColor odd) {
  WalkLine(GetDrawRect(), a, b, [&](int32_t x, int32_t y, uint8_t) {
    ((x + y) % 2 == 0 ? even : odd).BlendPixel<MColorOp::Alphablend>(*this, x, y);
  });
}

void MBitmap::DrawLineWithOpacity(MPoint a, MPoint b, MColor color, uint8_t opacity) {
  color.alpha = opacity;
  DrawLine<MColorOp::Copy>(a, b, color);
}

void MBitmap::LineToWithOpacity(MPoint point, MColor color, uint8_t opacity) {
  color.alpha = opacity;
  LineTo<MColorOp::Copy>(point, color);
}
