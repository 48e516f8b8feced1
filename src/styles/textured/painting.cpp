// MTexturedStyle: which elements are painted for which control, and the parts that lists, trees and bars ask for.
#include "graphics/drawer/MDrawer.h"
#include "gui/controls/MControl.h"
#include "styles/MTexturedStyle.h"
#include "styles/textured/Sections.h"

namespace {

// A control that has no such face gets the default look, so painting goes on without a special
// case.
MCheckBoxFace::Look GetCheckBoxLook(const MControl& control) {
  const auto* face = dynamic_cast<const MCheckBoxFace*>(&control);
  return face ? face->GetCheckBoxLook() : MCheckBoxFace::Look();
}

MValueFace::Look GetValueLook(const MControl& control) {
  const auto* face = dynamic_cast<const MValueFace*>(&control);
  return face ? face->GetValueLook() : MValueFace::Look();
}

uint8_t WithState(uint8_t state, MDrawState bit, bool isSet) { return isSet ? state | bit : state & ~bit; }

// A part is enabled when both it and its control are.
uint8_t GetPartState(MDrawer& drawer, bool enabled) {
  // The drawer's state is that of the control. The bit is only ever taken away here, so an enabled
  // part of a disabled control is still painted as disabled.
  return enabled ? drawer.GetState() : WithState(drawer.GetState(), MDrawEnabled, false);
}

void DrawResizeGrip(MDrawer& drawer, const MRect& window) {
  const MColor color = drawer.GetColor(MStdColor::Shape).Faded(180);
  // A small triangle that points into the lower right corner. For a window whose right and bottom
  // are 99, its corners are (93, 97), (97, 97) and (97, 93).
  const int32_t x = window.right - 2, y = window.bottom - 2;
  MList<MPoint> corners;
  for (const MPoint corner : {MPoint{x - 4, y}, MPoint{x, y}, MPoint{x, y - 4}}) corners.Append(corner);
  drawer.FillPolygon(corners, color, MColorOp::Alphablend);
}

void DrawScrollBar(const MTexturedStyle::ScrollBarSection& section, MControl& control, MDrawer& drawer, uint8_t state) {
  const MRect rect = control.GetOwnRect();
  section.image.Draw(drawer, rect, state);
  auto* face = dynamic_cast<MScrollBarFace*>(&control);
  // Without a scroll bar face there is no thumb to place, and only the track is painted.
  if (!face) return;
  const auto [start, end] = face->UpdateThumb(section.arrowSize, section.locatorSize);
  const bool isHorizontal = control.controlType == MControlType::HScrollBar;
  // The thumb's start and end are measured along the bar: they are columns in a horizontal bar and
  // rows in a vertical one. Across the bar the thumb fills the whole control.
  section.locator.Draw(drawer, isHorizontal ? MRect{start, 0, end, rect.bottom} : MRect{0, start, rect.right, end},
                       state);
}

}  // namespace

// Types with a caption are painted completely in the first block. The others go either to a
// section with a painting method of its own or, by default, to a single element that fills the
// control.
void MTexturedStyle::DrawBackground(MControl& control, MDrawer& drawer) {
  using enum MControlType;
  const Sections& sections = *m_sections;
  const MControlType type = control.controlType;
  const MRect rect = control.GetOwnRect();
  const uint8_t state = control.GetDrawState();

  if (const CaptionedSection* section = sections.FindCaptioned(type)) {
    section->DrawBackground(drawer, rect, control.captionType, state);
    // The text comes after the section's background, which would otherwise cover it.
    if (const Caption* caption = section->FindCaption(control.captionType)) DrawCaptionText(control, drawer, *caption);
    // Being resizable in one direction is enough for the grip. It is painted last, on top of the
    // rest.
    if (type == Window && (control.flags.resizableX || control.flags.resizableY)) DrawResizeGrip(drawer, rect);
    return;
  }
  switch (type) {
    case CheckBox: {
      const MCheckBoxFace::Look look = GetCheckBoxLook(control);
      // Radio buttons are check boxes with another set of elements; the state is read in the same
      // way for both.
      const CheckBoxSet& set = look.radioButton ? sections.radioButton : sections.checkBox;
      set.Draw(drawer, rect, GetMetric(MStdMetric::CheckBoxIconSize), look, state);
      break;
    }
    case Tracker: sections.tracker.DrawBar(drawer, rect, GetValueLook(control), state); break;
    // Trackers and progress bars share DrawBar and differ only in the section that supplies
    // elements and measures.
    case ProgressBar: sections.progressBar.DrawBar(drawer, rect, GetValueLook(control), state); break;
    case Rotator: sections.rotator.DrawRotator(drawer, control.GetSize(), GetValueLook(control).position, state); break;
    case Knob: sections.knob.DrawKnob(drawer, control.GetSize(), GetValueLook(control).position, state); break;
    case HScrollBar:
    case VScrollBar: DrawScrollBar(sections.GetScrollBar(type), control, drawer, state); break;
    default:
      // A type for which the style has no element paints nothing.
      if (const Element* image = sections.FindMainElement(type)) image->Draw(drawer, rect, state);
  }
}

// --- Lists and trees

void MTexturedStyle::DrawItemCheckBox(const MControl& /*control*/, MDrawer& drawer, MCheckBoxState state,
                                      const MRect& rect) {
  const Sections::ItemCheckBox& box = m_sections->itemCheckBox;
  // Any state other than Off and Grayed shows the icon for on.
  const MBitmap& icon = state == MCheckBoxState::Off ? box.off : state == MCheckBoxState::Grayed ? box.grayed : box.on;
  // FadeForState works on colours, so the opacity travels as the alpha of a black one, and only
  // the alpha is used afterwards.
  const uint8_t opacity = FadeForState({0, 0, 0, box.alpha}, drawer.GetState()).alpha;
  drawer.StretchBlt(rect, icon, icon.GetBounds(), opacity, MColorOp::Alphablend);
}

void MTexturedStyle::DrawListItemBackground(const MControl& control, MDrawer& drawer, const MRect& rect,
                                            ItemLook item) {
  // The names are bound by position, so both selections must declare the selector first and the
  // selected item second.
  const auto& [selector, selectedItem] =
      control.controlType == MControlType::Menu ? m_sections->menuSelection : m_sections->listSelection;
  const uint8_t state = GetPartState(drawer, item.enabled);
  if (item.selected) selectedItem.Draw(drawer, rect, state);
  // An item can be both selected and current. The selector is painted second, so it lies over the
  // selection.
  if (item.current) selector.Draw(drawer, rect, state);
}

void MTexturedStyle::DrawTreeExpandBox(const MControl& /*control*/, MDrawer& drawer, const MRect& rect, bool expanded) {
  const Sections::Tree& tree = m_sections->tree;
  const MColor line = FadeForState(tree.lineColor, drawer.GetState());
  const MPoint centre = {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
  // The radius follows from the width alone: a box 16 wide gets a radius of 6, which leaves a
  // margin around the circle.
  const int32_t radius = (rect.Width()) / 2 - 2;
  drawer.FillCircle(centre, radius, FadeForState(tree.fillColor, drawer.GetState()), MColorOp::Alphablend);
  // The outline follows the filling so that the filling does not cover its inner edge.
  drawer.Circle(centre, radius, line, MColorOp::Alphablend);

  const int32_t inset = ScaleX(tree.parentCrossOffset);
  drawer.DrawHorizontalLine(rect.left + inset, rect.right - inset - 1, centre.y, line, MColorOp::Alphablend);
  // The horizontal line alone makes the minus of an expanded node. A collapsed one gets the
  // vertical line too, which makes it a plus.
  if (!expanded)
    drawer.DrawVerticalLine(centre.x, rect.top + inset, rect.bottom - inset - 1, line, MColorOp::Alphablend);
}

void MTexturedStyle::DrawTreeLine(const MControl& /*control*/, MDrawer& drawer, MPoint from, MPoint to) {
  // The colour is faded for the state first, so the weaker second colour of the pattern is
  // weakened along with it.
  const MColor strong = FadeForState(m_sections->tree.lineColor, drawer.GetState());
  drawer.DrawPatternLine(from, to, strong, strong.Faded(128));
}

// --- Bars

void MTexturedStyle::DrawTabItem(const MControl& /*control*/, MDrawer& drawer, const MRect& rect, bool selected) {
  const ItemSection& section = m_sections->tabSet;
  (selected ? section.selectedItem : section.item).Draw(drawer, rect, drawer.GetState());
}

void MTexturedStyle::DrawMenuBarItem(const MControl& /*control*/, MDrawer& drawer, const MRect& rect, bool selected,
                                     bool enabled) {
  // A disabled entry is painted in the disabled state even while the menu bar itself is enabled.
  const ItemSection& section = m_sections->menuBar;
  (selected ? section.selectedItem : section.item).Draw(drawer, rect, GetPartState(drawer, enabled));
}

void MTexturedStyle::DrawSplitterBar(const MControl& /*control*/, MDrawer& drawer, const MRect& rect, bool vertical,
                                     bool pressed) {
  // Bound by position: the section must declare the vertical bar before the horizontal one. The
  // pressed bit below comes from the argument and replaces the one in the drawer's state.
  const auto& [verticalBar, horizontalBar] = m_sections->splitter;
  (vertical ? verticalBar : horizontalBar).Draw(drawer, rect, WithState(drawer.GetState(), MDrawPressed, pressed));
}
