// A strip along one edge of the free rectangle, as thick as its thickest control: a row of buttons at the bottom, a
// tool bar at the top, a column of panels at the left.
#pragma once

#include "gui/layouts/MLayoutSideBase.h"

class MLayoutSide : public MLayoutSideBase {
 public:
  enum class Direction { Left, Top, Right, Bottom };

  MLayoutSide(MControl* owner, Direction direction) : MLayoutSideBase(owner), m_direction(direction) {}

  MRect Arrange(const MRect& free) override;
  void ComputeMinimalSize(MLayoutNeeds& needs) override;
  uint8_t GetStretchDirections() const override;

 protected:
  void ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) override;

 private:
  const MAxis& GetAxis() const;
  bool IsAtStart() const { return m_direction == Direction::Left || m_direction == Direction::Top; }
  void FitLonePlasticControl(int32_t length);

  Direction m_direction;
};

template <MLayoutSide::Direction direction>
class MLayoutAtSide final : public MLayoutSide {
 public:
  explicit MLayoutAtSide(MControl* owner) : MLayoutSide(owner, direction) {}
};

using MLayoutLeft = MLayoutAtSide<MLayoutSide::Direction::Left>;
using MLayoutTop = MLayoutAtSide<MLayoutSide::Direction::Top>;
using MLayoutRight = MLayoutAtSide<MLayoutSide::Direction::Right>;
using MLayoutBottom = MLayoutAtSide<MLayoutSide::Direction::Bottom>;
