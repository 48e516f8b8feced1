#pragma once

#include <cmath>

#include "dsp/curves/MEnvelope.h"
#include "graphs/MGraphEditor.h"
#include "support/windows/Desktop.h"

// At fractions of the plot, from the left and from the bottom.
inline Spot InPlot(MGraphEditor& editor, double x, double y) {
  const MRect plot = editor.GetPlot();
  return {editor, static_cast<int32_t>(std::lround(plot.left + x * (plot.right - plot.left))),
          static_cast<int32_t>(std::lround(plot.bottom - y * (plot.bottom - plot.top)))};
}

// To the nearest step, so that the pixels don't matter.
using Places = std::vector<std::pair<double, double>>;
inline Places PlacesOf(const MEnvelope& envelope, double steps = 20) {
  Places places;
  for (const MEnvelope::Point* point : envelope.points) {
    places.emplace_back(std::round(point->x * steps) / steps, std::round(point->y * steps) / steps);
  }
  return places;
}
