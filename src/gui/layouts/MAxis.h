// One of the two directions of the screen, so that a rule for rows is the rule for columns too.
#pragma once

#include <algorithm>

#include "gui/layouts/MLayout.h"

class MAxis {
 public:
  static const MAxis kX;
  static const MAxis kY;

  bool IsVertical() const { return m_vertical; }
  const MAxis& Across() const { return m_vertical ? kX : kY; }
  uint8_t GetStretchBit() const { return m_vertical ? MStretchY : MStretchX; }

  // --- Controls

  int32_t Ratio(const MControl& control) const { return m_vertical ? control.layoutRatioY : control.layoutRatioX; }
  int32_t Borders(const MControl& control) const {
    return 2 * (m_vertical ? control.layoutBorderY : control.layoutBorderX);
  }
  int32_t PlacedSize(const MControl& control) const { return m_vertical ? control.GetHeight() : control.GetWidth(); }
  int32_t Measure(const MControl& control, const MLayout::SizeComputer& computer) const {
    return m_vertical ? computer.GetHeight(control) : computer.GetWidth(control);
  }
  // What a plastic control needs in this direction when it has that much in the other.
  int32_t PlasticSize(MControl& control, int32_t sizeAcross) const {
    return control.ComputePlasticExtent(m_vertical ? MPlasticGiven::Width : MPlasticGiven::Height, sizeAcross);
  }
  // The bit of this direction, if the control is shown, asks for more room in it and can use it.
  uint8_t GetStretch(MControl& control) const {
    return control.flags.visible && Ratio(control) > 0 ? control.GetStretchDirections() & GetStretchBit() : 0;
  }

  // --- Rectangles

  int32_t& Start(MRect& rect) const { return m_vertical ? rect.top : rect.left; }
  int32_t& End(MRect& rect) const { return m_vertical ? rect.bottom : rect.right; }
  int32_t Size(MRect rect) const { return End(rect) - Start(rect) + 1; }

  // --- Needs. This is the direction in which a strip is thick.

  // A strip, with the gap behind it, that must be at least that long.
  void AddStrip(MLayoutNeeds& needs, int32_t thickness, int32_t length) const {
    (m_vertical ? needs.usedHeight : needs.usedWidth) += thickness;
    Inner(needs) = std::max(0, Inner(needs) - thickness);
    Across().Inner(needs) = std::max(Across().Inner(needs), length);
  }
  // The same at the start or the end of this direction, where the gap may turn out to be spare.
  void AddEdgeStrip(MLayoutNeeds& needs, bool atStart, int32_t thickness, int32_t gap, int32_t length) const {
    Gap(needs, atStart) = std::min(std::max(thickness + gap - Inner(needs), 0), gap);
    Across().Gap(needs, true) = Across().Gap(needs, false) = 0;
    AddStrip(needs, thickness + gap, length);
  }

 private:
  constexpr explicit MAxis(bool vertical) : m_vertical(vertical) {}

  int32_t& Inner(MLayoutNeeds& needs) const { return m_vertical ? needs.innerHeight : needs.innerWidth; }
  int32_t& Gap(MLayoutNeeds& needs, bool atStart) const {
    if (m_vertical) return atStart ? needs.gapTop : needs.gapBottom;
    return atStart ? needs.gapLeft : needs.gapRight;
  }

  bool m_vertical;
};

inline constexpr MAxis MAxis::kX{false};
inline constexpr MAxis MAxis::kY{true};

// size * ratio / total. Nothing without a total, and never so much that sums of shares would overflow.
inline int32_t ShareOf(int64_t size, int64_t ratio, int64_t total) {
  constexpr int64_t kLimit = 1 << 20;
  return total == 0 ? 0 : static_cast<int32_t>(std::clamp(size * ratio / total, -kLimit, kLimit));
}
