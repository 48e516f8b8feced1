// Pages of which one is shown at a time. It asks for the room of the largest, so that switching resizes nothing.
#pragma once

#include "gui/layouts/MLayout.h"

class MLayoutSwitch final : public MLayout {
 public:
  using MLayout::MLayout;

  // Shows this page and hides the others; null hides them all.
  void SwitchTo(const MControl* page, bool relayout = true);

  MRect Arrange(const MRect& free) override;
  uint8_t GetStretchDirections() const override;

 protected:
  void ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) override;
};
