// Circles, discs and rectangles with round corners. Square roots are taken in double and kept as float: which pixels
// belong to a shape, and how far they are covered, depends on it.
#include <algorithm>
#include <cmath>

#include "graphics/pixelops/blend.h"

namespace {

// The largest radius whose square, and that of the pixel behind it, fit in 32 bits. Larger shapes are not drawn.
constexpr int32_t kLargestRadius = 46339;

float SquareRoot(double x) { return static_cast<float>(std::sqrt(x)); }

// Calls visit(dx, dy, coverage) for the pixels of a circle around (0, 0) but those on the axes: one octant is walked,
// away from an axis, and the others mirror it. Beside the exact circle two pixels share the coverage of 255.
template <class Visit>
void WalkCircle(int32_t radius, Visit visit) {
  const auto visitFour = [&](int32_t x, int32_t y, uint8_t coverage) {
    visit(x, y, coverage);
    visit(x, -y, coverage);
    visit(-x, y, coverage);
    visit(-x, -y, coverage);
  };
  const int32_t square = radius * radius;
  for (int32_t w = 1; w * w <= square; ++w) {
    const float crossing = SquareRoot(square - w * w);
    const auto outer = static_cast<int32_t>(crossing + 1.0);
    const auto gap = static_cast<float>(outer - crossing);
    const auto coverage = static_cast<uint8_t>(255 - 255 * double{gap});
    if (outer <= w) {  // the diagonal, whose neighbours the step before has drawn
      if (outer == w) visitFour(w, w, coverage);
      return;
    }
    visitFour(w, outer, coverage);
    visitFour(outer, w, coverage);
    visitFour(w, outer - 1, 255 - coverage);
    if (outer == w + 1) return;
    visitFour(outer - 1, w, 255 - coverage);
  }
}

// How far a disc covers the pixel at (dx, dy) from its centre: all of it up to the radius, and less and less until one
// pixel behind.
uint8_t CoverageOf(int32_t radius, int64_t dx, int64_t dy) {
  const float distance = SquareRoot(static_cast<double>(dx * dx + dy * dy));
  const float left = static_cast<float>(radius) - distance;
  return static_cast<uint8_t>(255 * std::clamp(left + 1.0, 0.0, 1.0));
}

// A rectangle for drawing, whatever became of its edges.
MRect ToRect(int64_t left, int64_t top, int64_t right, int64_t bottom) {
  const auto limit = [](int64_t x) { return static_cast<int32_t>(std::clamp<int64_t>(x, INT32_MIN, INT32_MAX)); };
  return {limit(left), limit(top), limit(right), limit(bottom)};
}

// The largest radius that the corners of a rectangle can have, or the wanted one.
int64_t LimitRadius(const MRect& rect, int32_t radius) {
  const int64_t width = int64_t{rect.right} - rect.left, height = int64_t{rect.bottom} - rect.top;
  return std::min({int64_t{radius}, width / 2, height / 2});
}

}  // namespace

template <MColorOp op>
void MBitmap::CircleOutline(MPoint centre, int32_t radius, MColor color) {
  const MRect clip = GetDrawRect();
  const int64_t x = centre.x, y = centre.y;
  if (std::abs(int64_t{radius}) > kLargestRadius || x - radius > clip.right || x + radius < clip.left ||
      y - radius > clip.bottom || y + radius < clip.top) {
    return;
  }
  const auto visit = [&](int32_t dx, int32_t dy, uint8_t coverage) {
    if (clip.Contains(x + dx, y + dy)) color.BlendPixel<op>(*this, centre.x + dx, centre.y + dy, coverage);
  };
  visit(0, radius, 255);
  visit(0, -radius, 255);
  visit(radius, 0, 255);
  visit(-radius, 0, 255);
  WalkCircle(radius, visit);
}

template <MColorOp op>
void MBitmap::RoundRectangle(const MRect& rect, int32_t wantedRadius, MColor color) {
  const MRect clip = GetDrawRect();
  const int64_t radius = LimitRadius(rect, wantedRadius);
  if (std::abs(radius) > kLargestRadius) return;
  // The centres of the corners.
  const int64_t left = rect.left + radius, top = rect.top + radius;
  const int64_t right = rect.right - radius, bottom = rect.bottom - radius;

  FillRectangle<op>(ToRect(left, rect.top, right - 1, rect.top), color);
  FillRectangle<op>(ToRect(left, rect.bottom, right - 1, rect.bottom), color);
  FillRectangle<op>(ToRect(rect.left, top, rect.left, bottom - 1), color);
  FillRectangle<op>(ToRect(rect.right, top, rect.right, bottom - 1), color);

  const auto draw = [&](int64_t x, int64_t y, uint8_t coverage) {
    if (!clip.Contains(x, y)) return;
    color.BlendPixel<op>(*this, static_cast<int32_t>(x), static_cast<int32_t>(y), coverage);
  };
  draw(right, rect.bottom, 255);
  draw(right, rect.top, 255);
  draw(rect.right, bottom, 255);
  draw(rect.left, bottom, 255);
  // Each quarter of the circle goes to its corner.
  WalkCircle(static_cast<int32_t>(radius), [&](int32_t dx, int32_t dy, uint8_t coverage) {
    draw((dx > 0 ? right : left) + dx, (dy > 0 ? bottom : top) + dy, coverage);
  });
}

template <MColorOp op>
void MBitmap::FillCircle(MPoint centre, int32_t radius, MColor color) {
  if (radius <= 0 || radius > kLargestRadius) return;
  const MRect clip = GetDrawRect();
  // From here on rows and columns are counted from the centre.
  const int64_t firstRow = std::max<int64_t>(int64_t{clip.top} - centre.y, -radius);
  const int64_t lastRow = std::min<int64_t>(int64_t{clip.bottom} - centre.y, radius);
  for (int64_t y = firstRow; y <= lastRow; ++y) {
    const double edge = std::abs(y) - 0.5;
    const float square = static_cast<float>(static_cast<double>(radius * radius) - edge * edge);
    const auto halfWidth = static_cast<int64_t>(SquareRoot(square) + 0.5);
    const int64_t first = std::max(int64_t{clip.left} - centre.x, -halfWidth);
    const int64_t last = std::min(int64_t{clip.right} - centre.x, halfWidth);
    const auto draw = [&](int64_t x, int64_t count, uint8_t coverage) {
      MColor* const row = GetRow(static_cast<int32_t>(centre.y + y));
      BlendColor<op>(row + (centre.x + x), static_cast<int32_t>(count), color, coverage);
    };
    // Inside a row only the ends may be covered in part. In the first row and in the last one that is seen any pixel
    // may.
    const bool isRim = y == lastRow || (y == firstRow && y < 0);
    if (!isRim && last - first > 1) draw(first + 1, last - first - 1, 255);
    const int64_t step = isRim ? 1 : std::max<int64_t>(last - first, 1);
    for (int64_t x = first; x <= last; x += step) draw(x, 1, CoverageOf(radius, x, y));
  }
}

template <MColorOp op>
void MBitmap::FillRoundRectangle(const MRect& rect, int32_t wantedRadius, MColor color) {
  const int64_t limited = LimitRadius(rect, wantedRadius);
  if (limited <= 0) return FillRectangle<op>(rect, color);
  const MRect clip = GetDrawRect();
  const auto radius = static_cast<int32_t>(std::min<int64_t>(limited, kLargestRadius));
  // The centres of the corners.
  const int32_t left = rect.left + radius, top = rect.top + radius;
  const int32_t right = rect.right - radius, bottom = rect.bottom - radius;

  FillRectangle<op>({rect.left, top, rect.right, bottom - 1}, color);
  for (int32_t dy = -radius; dy <= radius; ++dy) {
    const int32_t y = dy < 0 ? top + dy : bottom + dy;
    if (y < clip.top || y > clip.bottom) continue;
    const auto edge = static_cast<float>(std::abs(dy) - 0.5);
    const auto edgeSquare = static_cast<float>(double{edge} * edge);
    const auto square = static_cast<float>(static_cast<double>(radius * radius) - edgeSquare);
    const auto width = static_cast<int32_t>(SquareRoot(square) + double{0.99f});
    // Only the ends of a row may be covered in part; in the first and the last one any pixel of the corners.
    const bool isRim = std::abs(dy) == radius;
    FillRectangle<op>({isRim ? left : left - width + 1, y, (isRim ? right : right + width) - 1, y}, color);
    for (int32_t dx = -width; dx <= width; dx += isRim ? 1 : 2 * width) {
      const int32_t x = (dx < 0 ? left : right) + dx;
      if (clip.Contains(x, y)) color.BlendPixel<op>(*this, x, y, CoverageOf(radius, dx, dy));
    }
  }
}

#define INSTANCES(op)                                                       \
  template void MBitmap::CircleOutline<op>(MPoint, int32_t, MColor);        \
  template void MBitmap::RoundRectangle<op>(const MRect&, int32_t, MColor); \
  template void MBitmap::FillCircle<op>(MPoint, int32_t, MColor);           \
  template void MBitmap::FillRoundRectangle<op>(const MRect&, int32_t, MColor);
#include "graphics/pixelops/instances.inc"
