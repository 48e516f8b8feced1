#include "gui/layouts/MLayoutSide.h"

#include "gui/layouts/MAxis.h"

const MAxis& MLayoutSide::GetAxis() const {
  return m_direction == Direction::Left || m_direction == Direction::Right ? MAxis::kY : MAxis::kX;
}

// A wrapping text that has the strip to itself makes it as thick as that length needs.
void MLayoutSide::FitLonePlasticControl(int32_t length) {
  if (m_controls.Count() != 1) return;
  MControl& control = *m_controls[0];
  if (!control.flags.plastic || !control.flags.visible) return;
  const MAxis& across = GetAxis().Across();
  (across.IsVertical() ? control.minimalSizeY : control.minimalSizeX) = across.PlasticSize(control, length);
}

MRect MLayoutSide::Arrange(const MRect& free) {
  const MAxis& along = GetAxis();
  const MAxis& across = along.Across();
  FitLonePlasticControl(along.Size(free));
  const int32_t thickness = GetThickness(along, CurrentSizeComputer());
  if (thickness <= 0) return free;

  MRect strip = free;
  MRect rest = free;
  if (IsAtStart()) {
    across.End(strip) = across.Start(strip) + thickness - 1;
    across.Start(rest) += thickness + GetGap();
  } else {
    across.Start(strip) = across.End(strip) - thickness + 1;
    across.End(rest) -= thickness + GetGap();
  }
  ArrangeLine(along, strip);
  return rest;
}

void MLayoutSide::ComputeMinimalSize(MLayoutNeeds& needs) {
  FitLonePlasticControl(GetAxis().IsVertical() ? m_owner->ScaleY(m_owner->minClientSizeY)
                                               : m_owner->ScaleX(m_owner->minClientSizeX));
  MLayout::ComputeMinimalSize(needs);
}

void MLayoutSide::ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) {
  const MAxis& along = GetAxis();
  const int32_t thickness = GetThickness(along, computer);
  if (thickness <= 0) return;
  const int32_t length = GetMinimalLength(along, Measure(along, thickness, computer), computer);
  along.Across().AddEdgeStrip(needs, IsAtStart(), thickness, GetGap(), length);
}

uint8_t MLayoutSide::GetStretchDirections() const {
  for (MControl* control : m_controls) {
    if (const uint8_t direction = GetAxis().GetStretch(*control)) return direction;
  }
  return 0;
}
