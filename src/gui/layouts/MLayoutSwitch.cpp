#include "gui/layouts/MLayoutSwitch.h"

#include "gui/layouts/MAxis.h"

void MLayoutSwitch::SwitchTo(const MControl* page, bool relayout) {
  if (m_controls.IsEmpty()) return;
  {
    const MRootRedrawGuard allAtOnce(*m_owner);
    for (MControl* control : m_controls) control->SetVisible(control == page);
  }
  if (relayout) m_owner->Relayout();
}

MRect MLayoutSwitch::Arrange(const MRect& free) {
  const auto shown = std::ranges::find_if(m_controls, [](const MControl* control) { return control->flags.visible; });
  if (shown == m_controls.end()) return free;
  MControl& page = **shown;

  MRect cell = free;
  MRect rest = free;
  for (const MAxis& axis : {MAxis::kX, MAxis::kY}) {
    if (axis.Ratio(page) != 0) continue;
    const int32_t last = axis.Start(cell) + axis.PlacedSize(page) - 1;
    axis.End(cell) = std::min(axis.End(cell), last);
    axis.Start(rest) = std::min(axis.End(rest), last + GetGap());
  }
  page.PlaceInRect(cell);
  return page.layoutRatioX > 0 && page.layoutRatioY > 0 ? MRect() : rest;
}

void MLayoutSwitch::ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) {
  int32_t height = 0;
  for (const MControl* page : m_controls) height = std::max(height, computer.GetHeight(*page));
  for (MControl* page : m_controls) {
    const int32_t width = page->flags.plastic ? MAxis::kX.PlasticSize(*page, height) : computer.GetWidth(*page);
    needs.innerWidth = std::max(needs.innerWidth, width);
  }
  needs.innerHeight = std::max(needs.innerHeight, height);
  needs.ClearGaps();
}

uint8_t MLayoutSwitch::GetStretchDirections() const {
  uint8_t directions = 0;
  for (MControl* page : m_controls) directions |= page->GetStretchDirections();
  return directions;
}
