// Filled polygons. Row by row, the edges that cross the row are sorted from left to right, and the pixels between an
// edge and the one that closes its area are drawn, both included. No antialiasing: outlines are drawn over it.
#include <tuple>

#include "graphics/pixelops/blend.h"

namespace {

// An edge runs from its upper end to its lower one and takes part in every row from `top` to `bottom`.
struct MPolygonEdge {
  int32_t x;  // in the present row
  int32_t top, topX;
  int32_t bottom, bottomX;
  bool isDownwards;  // from the point before to this one

  double GetSlope() const { return (static_cast<double>(bottomX) - topX) / (static_cast<double>(bottom) - top); }

  void MoveTo(int32_t y) {
    x = topX + static_cast<int32_t>((int64_t{bottomX} - topX) * (int64_t{y} - top) / (int64_t{bottom} - top));
  }
};

// From top to bottom, and in a row from left to right, as the edges go on below it: where the two edges of a peak
// change places, the area beside it would be filled. Horizontal edges are left out.
MList<MPolygonEdge> MakeEdges(const MList<MPoint>& points) {
  MList<MPolygonEdge> edges;
  for (int32_t i = 0; i < points.Count(); ++i) {
    const MPoint a = points[i > 0 ? i - 1 : points.Count() - 1], b = points[i];
    if (a.y < b.y) edges.Append({a.x, a.y, a.x, b.y, b.x, true});
    if (a.y > b.y) edges.Append({b.x, b.y, b.x, a.y, a.x, false});
  }
  edges.Sort(0, edges.Count() - 1, [](const MPolygonEdge& a, const MPolygonEdge& b) {
    const auto order = std::tuple(a.top, a.x, a.GetSlope()) <=> std::tuple(b.top, b.x, b.GetSlope());
    return order < 0 ? -1 : order > 0 ? 1 : 0;
  });
  return edges;
}

// The index of the edge that closes the area which the edge `i` opens.
int32_t FindClosingEdge(const MList<MPolygonEdge>& edges, int32_t i) {
  const bool isDownwards = edges[i].isDownwards;
  const int32_t last = edges.Count() - 1;
  int32_t j = i + 1;
  while (j < last) {
    // Two edges that meet in this row and turn back don't end the area.
    if (j < last - 1 && edges[j].x == edges[j + 1].x && edges[j].isDownwards != edges[j + 1].isDownwards) {
      j += 2;
    } else if (edges[j].isDownwards != isDownwards) {
      break;
    } else {
      ++j;
    }
  }
  if (j <= last && edges[j].x != edges[j - 1].x) {
    while (j < last - 1 && edges[j + 1].isDownwards != isDownwards) ++j;
  }
  return std::min(j, last);
}

// Calls draw(x1, x2) for the pixels of a row.
template <class Draw>
void ForEachSpan(const MList<MPolygonEdge>& edges, const MRect& clip, Draw draw) {
  int32_t start = clip.left;
  for (int32_t i = 0; i < edges.Count();) {
    const int32_t closing = FindClosingEdge(edges, i);
    start = std::max(start, edges[i].x);
    if (start <= clip.right && edges[closing].x >= clip.left) {
      const int32_t end = std::max(std::min(edges[closing].x, clip.right), start);
      draw(start, end);
      start = end + 1;
    }
    i = closing + 1;
  }
}

// Calls draw(y, x1, x2) for everything inside both the polygon and the clip rectangle.
template <class Draw>
void FillEdges(const MList<MPolygonEdge>& edges, const MRect& clip, Draw draw) {
  // Edges that meet keep the order they had in the rows above, so the walk starts a little above the clip rectangle.
  constexpr int32_t kRowsAbove = 64;

  MList<MPolygonEdge> crossing;
  int32_t next = 0;
  for (int32_t y = std::max(edges[0].top, clip.top - kRowsAbove); y <= clip.bottom; ++y) {
    int32_t count = 0;
    for (const MPolygonEdge& edge : crossing) {
      if (edge.bottom >= y) crossing[count++] = edge;
    }
    crossing.Truncate(count);
    for (; next < edges.Count() && edges[next].top <= y; ++next) {
      if (edges[next].bottom >= y) crossing.Append(edges[next]);
    }
    if (crossing.IsEmpty()) return;
    for (MPolygonEdge& edge : crossing) edge.MoveTo(y);
    crossing.SortByExchange([](const MPolygonEdge& a, const MPolygonEdge& b) { return a.x > b.x; });
    if (y >= clip.top) ForEachSpan(crossing, clip, [&](int32_t x1, int32_t x2) { draw(y, x1, x2); });
  }
}

}  // namespace

template <MColorOp op>
void MBitmap::FillPolygon(const MList<MPoint>& points, MColor color) {
  const MList<MPolygonEdge> edges = MakeEdges(points);
  const MRect clip = GetDrawRect();
  if (edges.IsEmpty() || clip.IsEmpty()) return;
  FillEdges(edges, clip,
            [&](int32_t y, int32_t x1, int32_t x2) { BlendColor<op>(GetRow(y) + x1, x2 - x1 + 1, color); });
}

#define INSTANCES(op) template void MBitmap::FillPolygon<op>(const MList<MPoint>&, MColor);
#include "graphics/pixelops/instances.inc"
