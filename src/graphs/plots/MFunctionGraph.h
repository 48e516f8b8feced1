// A function of x, drawn column by column as a curve, as the area below it, or both: a spectrum, a filter's response.
#pragma once

#include "graphs/MGraph.h"

class MFunctionGraph : public MGraphWithRanges {
 public:
  bool line = true;
  bool thick = false;
  bool fill = true;
  double fillBase = 0;  // the area reaches from the curve to this height
  uint8_t fillOpacity = 100;

  void Paint(MGraphEditor& editor, MDrawer& drawer) override;

 protected:
  // Before each paint, already clipped to the plot: the place to copy what another thread writes. False paints nothing.
  virtual bool PrepareToPaint(MGraphEditor& /*editor*/, MDrawer& /*drawer*/) { return true; }
  // Called from left to right. Heights beyond the graph's range are drawn at its edge.
  virtual double Evaluate(double x) = 0;
  // Where the curve crosses a column of the plot, in pixels.
  virtual double GetRow(int32_t column);
};
