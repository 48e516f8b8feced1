// Between the values of a graph's axis and the pixels of its plot.
#pragma once

#include <cmath>
#include <cstdint>

#include "core/containers/MList.h"

struct MAxisMapping {
  MAxisMapping() = default;
  // Shows the part of low..high from one fraction to the other, on the pixels from first to last, both included. An
  // axis that grows upwards starts at the bottom.
  MAxisMapping(double low, double high, double viewFrom, double viewTo, int32_t first, int32_t last)
      : start(low + (high - low) * viewFrom),
        scale((last - first) / ((high - low) * (viewTo - viewFrom))),
        origin(first) {}

  double ToPixel(double value) const { return (value - start) * scale + origin; }
  double ToValue(double pixel) const { return (pixel - origin) / scale + start; }

  double start = 0;   // the value at the origin
  double scale = 1;   // pixels a unit
  double origin = 0;  // in pixels
};

// The nearest line of a grid, whose ends 0 and 1 count too; the upper one of two. Without a grid the value stays.
inline double SnapToGrid(const MList<double>& grid, double fraction) {
  if (grid.IsEmpty()) return fraction;
  double nearest = fraction < 0.5 ? 0 : 1;
  for (const double line : grid) {
    const double gain = std::fabs(nearest - fraction) - std::fabs(line - fraction);
    if (gain > 0 || (gain == 0 && line > nearest)) nearest = line;
  }
  return nearest;
}
