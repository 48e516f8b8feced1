// Controls in one row or one column: what the side layouts and the client layouts have in common.
//
// A control with a layout ratio shares the free length with the others in proportion to it; one without keeps its own.
// Behind each control there is the layout's gap and the control's own `space`.
#pragma once

#include "gui/layouts/MLayout.h"

class MAxis;

class MLayoutSideBase : public MLayout {
 public:
  void LoadPlacement(MControl& control, MXMLItem& element) override;

 protected:
  // What the visible controls need along the line.
  struct Line {
    int64_t ratios = 0;
    int32_t fixed = 0;              // of the controls without a ratio, and a gap behind every control
    int32_t stretchingPlastic = 0;  // of the plastic controls with a ratio
  };

  using MLayout::MLayout;

  bool HasVisibleControl() const;
  // Of the thickest visible control.
  int32_t GetThickness(const MAxis& along, const SizeComputer& computer) const;
  // Gives each plastic control the length that goes with the thickness.
  Line Measure(const MAxis& along, int32_t thickness, const SizeComputer& computer);
  // The length at which the share of every stretching control is enough for it.
  int32_t GetMinimalLength(const MAxis& along, const Line& line, const SizeComputer& computer) const;
  void ArrangeLine(const MAxis& along, const MRect& strip);
};
