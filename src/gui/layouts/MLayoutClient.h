// One row or one column over all of the free rectangle. Nothing is left for later layouts or for a client control.
#pragma once

#include "gui/layouts/MLayoutSideBase.h"

class MLayoutClient : public MLayoutSideBase {
 public:
  enum class Orientation { Horizontal, Vertical };

  MLayoutClient(MControl* owner, Orientation orientation) : MLayoutSideBase(owner), m_orientation(orientation) {}

  MRect Arrange(const MRect& free) override;
  uint8_t GetStretchDirections() const override;

 protected:
  void ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) override;

 private:
  const MAxis& GetAxis() const;

  Orientation m_orientation;
};

// Side by side.
class MLayoutHorizontal final : public MLayoutClient {
 public:
  explicit MLayoutHorizontal(MControl* owner) : MLayoutClient(owner, Orientation::Horizontal) {}
};

// One below the other.
class MLayoutVertical final : public MLayoutClient {
 public:
  explicit MLayoutVertical(MControl* owner) : MLayoutClient(owner, Orientation::Vertical) {}
};
