// The scale of an axis: it decides which of its labels fit into a strip, and where they go. Graphs and meters have the
// kinds that know decibels, frequencies and the like; MStaticAxis shows one as a control. Window thread only.
#pragma once

#include <vector>

#include "gui/content/MContentDataRef.h"
#include "widgets/MOrientation.h"

struct MAxisLabel {
  MContentDataRef content;
  double value = 0;               // along the whole axis, from 0 to 1
  std::vector<double> subValues;  // of the minor lines between this label and the next

  // Set by Render.
  double relative = 0;  // along the part that shows
  double pixel = 0;     // where its tick is: x on a horizontal axis, y on a vertical one
  int32_t size = 0;     // of the content, along the axis
  MRect rect;
};

struct MAxisRenderResult {
  struct MinorLine {
    double pixel;
    double value;
  };

  std::vector<MAxisLabel*> labels;  // the renderer's own, by rising value
  std::vector<MinorLine> minorLines;
  bool ownMinor = false;  // these are all the minor lines; otherwise the caller divides between the labels
};

struct MAxisParameters {
  int32_t labelGap = 10;  // the least number of pixels between two labels
  bool ticks = true;
  bool mirrored = false;  // the ticks are at the top or the left edge, not at the bottom or the right one
  int32_t tickLength = 2;
  bool smallLabels = false;  // in the small font and without borders, as graphs have them
};

class MAxisRenderer {
 public:
  virtual ~MAxisRenderer() = default;

  // Places the labels for the part of the axis that shows. Values grow to the right, or upwards. The drawer only
  // measures.
  virtual MAxisRenderResult Render(MDrawer& drawer, const MRect& strip, MOrientation orientation,
                                   const MAxisParameters& parameters, double viewFrom, double viewTo) = 0;

  // Draws the ticks and labels of the whole axis.
  void Draw(MDrawer& drawer, const MRect& strip, MOrientation orientation, const MAxisParameters& parameters);
};
