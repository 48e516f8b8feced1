#include "gui/layouts/MLayoutSideBase.h"

#include "gui/layouts/MAxis.h"
#include "gui/xml/attributes.h"

namespace {

// Collapsing takes away height only.
bool Stretches(const MAxis& along, const MControl& control) {
  return along.Ratio(control) != 0 && !(along.IsVertical() && control.flags.collapsed);
}

}  // namespace

void MLayoutSideBase::LoadPlacement(MControl& control, MXMLItem& element) {
  ReadSizeAttribute(element, "space", control.space);
}

bool MLayoutSideBase::HasVisibleControl() const {
  return std::ranges::any_of(m_controls, [](const MControl* control) { return control->flags.visible; });
}

int32_t MLayoutSideBase::GetThickness(const MAxis& along, const SizeComputer& computer) const {
  int32_t thickness = 0;
  for (const MControl* control : m_controls) {
    if (control->flags.visible) thickness = std::max(thickness, along.Across().Measure(*control, computer));
  }
  return thickness;
}

MLayoutSideBase::Line MLayoutSideBase::Measure(const MAxis& along, int32_t thickness, const SizeComputer& computer) {
  const int32_t gap = GetGap();
  Line line;
  for (MControl* control : m_controls) {
    if (!control->flags.visible) continue;
    const int32_t ratio = along.Ratio(*control);
    if (control->flags.plastic) {
      const int32_t length = along.PlasticSize(*control, thickness - along.Across().Borders(*control));
      (along.IsVertical() ? control->sizeY : control->sizeX) = length;
      (ratio != 0 ? line.stretchingPlastic : line.fixed) += length;
      line.ratios += ratio;
    } else if (Stretches(along, *control)) {
      line.ratios += ratio;
    } else {
      line.fixed += along.Measure(*control, computer);
    }
    line.fixed += control->space + gap;
  }
  return line;
}

int32_t MLayoutSideBase::GetMinimalLength(const MAxis& along, const Line& line, const SizeComputer& computer) const {
  int32_t shared = 0;
  for (const MControl* control : m_controls) {
    if (line.ratios <= 0 || !control->flags.visible || control->flags.plastic || !Stretches(along, *control)) continue;
    shared = std::max(shared, ShareOf(along.Measure(*control, computer), line.ratios, along.Ratio(*control)));
  }
  return std::max(0, line.fixed + shared - GetGap());
}

void MLayoutSideBase::ArrangeLine(const MAxis& along, const MRect& strip) {
  const Line line = Measure(along, along.Across().Size(strip), CurrentSizeComputer());
  const int32_t gap = GetGap();
  // Both shrink with every share, so that the last control gets what rounding has left over.
  int32_t free = std::max(0, along.Size(strip) - line.fixed + gap);
  int64_t ratios = line.ratios;

  MRect cell = strip;
  for (MControl* control : m_controls) {
    if (!control->flags.visible) continue;
    int32_t length = along.PlacedSize(*control);
    if (Stretches(along, *control)) {
      length = ShareOf(free, along.Ratio(*control), ratios);
      free -= length;
      ratios -= along.Ratio(*control);
    }
    along.End(cell) = along.Start(cell) + length - 1;
    control->PlaceInRect(cell);
    along.Start(cell) += length + control->space + gap;
  }
}
