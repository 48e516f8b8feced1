/*
 * Keeps the list of controls that a layout places, and the defaults that a layout without measures
 * of its own falls back on. Insert and Remove keep the list and the controls' pointers back to the
 * layout in step, and the destructor clears the pointers of whatever is still held. Here both
 * questions about size end in the one ComputeSize, with a computer that decides which size of a
 * control counts.
 */
#include "gui/layouts/MLayout.h"

#include "gui/controls/MWindowData.h"
#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"

// --- Size computers

int32_t MLayout::CurrentSizeComputer::GetWidth(const MControl& control) const {
  // A plastic control trades width for height, so its present size is no measure: the minimal one
  // counts.
  return (control.flags.plastic ? control.minimalSizeX : control.GetWidth()) + 2 * control.layoutBorderX;
}

int32_t MLayout::CurrentSizeComputer::GetHeight(const MControl& control) const {
  return (control.flags.plastic ? control.minimalSizeY : control.GetHeight()) + 2 * control.layoutBorderY;
}

int32_t MLayout::MinimalSizeComputer::GetWidth(const MControl& control) const {
  int32_t width = control.minimalSizeX;
  // Without a ratio the present width is the least. With a minimum of 40, a width of 75 and
  // borders of 3 that makes 81; with a ratio it makes 46.
  if (control.layoutRatioX == 0 && !control.flags.plastic) width = std::max(width, control.GetWidth());
  return width + 2 * control.layoutBorderX;
}

int32_t MLayout::MinimalSizeComputer::GetHeight(const MControl& control) const {
  // On a screen that is too low, they have given all they can.
  const bool othersGiveWay = control.flags.takesOthersRoom && !control.GetWindowData().isCramped;
  if (control.flags.collapsed || othersGiveWay) return 0;
  int32_t height = control.minimalSizeY;
  if (control.layoutRatioY == 0 && !control.flags.plastic) height = std::max(height, control.GetHeight());
  return height + 2 * control.layoutBorderY;
}

// --- Controls

namespace {

void Release(MControl& control) {
  control.flags.placedByLayout = false;
  control.owningLayout = nullptr;
}

}  // namespace

MLayout::~MLayout() {
  for (MControl* control : m_controls) Release(*control);
}

void MLayout::Insert(MControl& control) {
  m_controls.Append(&control);
  control.flags.placedByLayout = true;
  control.owningLayout = this;
  if (defaultBorderX >= 0) control.layoutBorderX = defaultBorderX;
  if (defaultBorderY >= 0) control.layoutBorderY = defaultBorderY;
}

void MLayout::Remove(MControl& control) {
  // For a control that isn't in the list the index is the list's count, and the removal throws.
  // Release comes after it, so that a control of another layout keeps its pointer.
  m_controls.Remove(static_cast<int32_t>(std::ranges::find(m_controls, &control) - m_controls.begin()));
  Release(control);
}

void MLayout::AddControl(MControl& control) {
  Insert(control);
  control.space = 0;
}

void MLayout::LoadFromXML(MXMLItem& element) {
  ReadSizeAttribute(element, "layoutspace", spacing);
  ReadSizeAttribute(element, "deflayoutborderx", defaultBorderX);
  ReadSizeAttribute(element, "deflayoutbordery", defaultBorderY);
}

void MLayout::LoadPlacement(MControl&, MXMLItem&) {}

// --- Sizes

int32_t MLayout::GetGap() const { return m_controls.IsEmpty() ? 0 : GetStyleGap(); }

int32_t MLayout::GetStyleGap() const { return m_owner->GetStyle().GetMetric(MStdMetric::DefLayoutSpace) + spacing; }

MRect MLayout::Arrange(const MRect& free) { return free; }

void MLayout::ComputeSize(MLayoutNeeds&, const SizeComputer&) {}

void MLayout::ComputeMinimalSize(MLayoutNeeds& needs) { ComputeSize(needs, MinimalSizeComputer()); }

void MLayout::ComputeCurrentSize(MLayoutNeeds& needs) { ComputeSize(needs, CurrentSizeComputer()); }

uint8_t MLayout::GetStretchDirections() const { return 0; }
