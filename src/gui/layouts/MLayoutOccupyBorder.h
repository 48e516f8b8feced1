// Keeps margins free for what the owner draws there itself. It holds no controls.
#pragma once

#include "gui/layouts/MLayout.h"

class MLayoutOccupyBorder final : public MLayout {
 public:
  explicit MLayoutOccupyBorder(MControl* owner, int32_t left = 0, int32_t top = 0, int32_t right = 0,
                               int32_t bottom = 0)
      : MLayout(owner), x1(left), y1(top), x2(right), y2(bottom) {}

  // Left, top, right and bottom, in pixels.
  int32_t x1;
  int32_t y1;
  int32_t x2;
  int32_t y2;

  void AddControl(MControl& control) override;  // throws
  void LoadFromXML(MXMLItem& element) override;
  MRect Arrange(const MRect& free) override;

 protected:
  void ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) override;
};
