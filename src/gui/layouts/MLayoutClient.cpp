/*
 * Lays its controls out in one line along the axis of its orientation, and reports that line to
 * the owner as a strip across the axis.
 */
#include "gui/layouts/MLayoutClient.h"

#include "gui/layouts/MAxis.h"

const MAxis& MLayoutClient::GetAxis() const { return m_orientation == Orientation::Vertical ? MAxis::kY : MAxis::kX; }

MRect MLayoutClient::Arrange(const MRect& free) {
  ArrangeLine(GetAxis(), free);
  return {};
}

void MLayoutClient::ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) {
  if (m_controls.IsEmpty()) return;
  needs.ClearGaps();
  if (!HasVisibleControl()) return;

  const MAxis& along = GetAxis();
  const int32_t thickness = GetThickness(along, computer);
  Line line = Measure(along, thickness, computer);
  line.fixed += line.stretchingPlastic;
  // For a column 100 thick with a gap of 6, usedWidth grows by 106, innerWidth falls by as much
  // but not below 0, and innerHeight rises to the column's length.
  along.Across().AddStrip(needs, thickness + GetGap(), GetMinimalLength(along, line, computer));
}

uint8_t MLayoutClient::GetStretchDirections() const {
  uint8_t directions = 0;
  for (MControl* control : m_controls) directions |= MAxis::kX.GetStretch(*control) | MAxis::kY.GetStretch(*control);
  return directions;
}
