/*
 * Keeps a view, given by its start and its length, inside a range, and shows it with a scroll bar
 * and zoom buttons. Zooming, scrolling and restoring change the members and then go through
 * Update, which limits them and passes them on to the bar, the buttons and the bound variables.
 * The bar counts in whole units, so positions are converted both ways, while the exact doubles
 * stay here. Until the bar and the buttons are added, Update simply skips them.
 */
#include "widgets/scrolling/MZoomer.h"

#include "core/rounding.h"
#include "core/text/Translate.h"
#include "gui/layouts/MLayoutSide.h"
#include "gui/xml/attributes.h"
#include "widgets/builtInHelp.h"
#include "widgets/buttons/MButton.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

constexpr double kZoomFactor = 0.8;           // what a step of zooming in leaves of the view
constexpr double kScrollStep = 0.15;          // of the view
constexpr int32_t kBarScale = (1 << 30) - 1;  // the bar's units for the whole range

// A view may be longer than a tiny range, by more than the bar can count.
double LimitToBar(double units) { return units > 0 ? std::min(units, kBarScale + 1.0) : 0; }

constexpr const char* kHelp =
    "<name>Zoom bar</name> defines which part of the graph you see: the bar moves it, and the buttons make it smaller, "
    "larger, or show everything.";

}  // namespace

MZoomer::MZoomer(MControl* parent, const MString& name) : MControl(parent, name) {
  controlType = MControlType::Empty;
  flags.tabStop = false;
  SetStyleDefaultSize();
}

MZoomer::MZoomer(MControl* parent, const MString& name, MOrientation orientation, const MZoomerOptions& options)
    : MZoomer(parent, name) {
  m_minimalPage = options.minimalPage;
  SetHelpText(Translate(kHelp));
  flags.listedInParentHelp = false;
  AddParts(orientation, options.buttons);
  // Comes last, because it limits the view by m_minimalPage and sets up the bar and the buttons.
  SetRange(options.min, options.max, options.min, options.max - options.min, false);
}

void MZoomer::AddParts(MOrientation orientation, uint8_t buttons) {
  // The bar comes first, since AddSideButton asks it for the direction.
  m_bar = &Add<MScrollBar>("ScrollBar", orientation);
  m_bar->flags.useParentHelp = true;
  m_bar->layoutPlacement = MAlignment::CenterCenter;
  m_bar->changeEvent.Connect(this, [this] { OnScroll(); });
  SetClientControl(m_bar);

  if (buttons & MZoomerZoomDefault) {
    m_defaultButton = AddSideButton("ZoomDefault", MStdIcon::ZoomDefault, &MZoomer::ZoomDefault);
  }
  if (buttons & MZoomerZoomOut) m_zoomOutButton = AddSideButton("ZoomOut", MStdIcon::ZoomOut, &MZoomer::ZoomOut);
  if (buttons & MZoomerZoomIn) m_zoomInButton = AddSideButton("ZoomIn", MStdIcon::ZoomIn, &MZoomer::ZoomIn);
}

MButton* MZoomer::AddSideButton(const MString& buttonName, MStdIcon icon, void (MZoomer::*zoom)(bool)) {
  auto& side =
      AddLayout<MLayoutSide>(m_bar->IsHorizontal() ? MLayoutSide::Direction::Right : MLayoutSide::Direction::Bottom);
  auto& button = side.Add<MButton>(buttonName, icon, [this, zoom] { (this->*zoom)(true); });
  button.controlType = MControlType::NoBackground;
  button.flags.useParentHelp = true;
  button.flags.tabStop = false;
  button.layoutPlacement = MAlignment::CenterCenter;
  return &button;
}

void MZoomer::Bind(double* viewStart, double* viewEnd, MControl* linkedControl) {
  m_boundStart = viewStart;
  m_boundEnd = viewEnd;
  m_linkedControl = linkedControl;
}

// --- Moving the view

void MZoomer::ZoomIn(bool notify) {
  // Takes a tenth of the view off at both ends: 0 to 1 becomes 0.1 to 0.9.
  SetView(m_position + (1 - kZoomFactor) * m_page / 2, m_page * kZoomFactor, notify);
}

void MZoomer::ZoomOut(bool notify) {
  // Dividing undoes a ZoomIn: 0.1 to 0.9 grows to a length of 1 and starts at 0.1 - 0.1 = 0. Near
  // an end of the range Update shifts the view, so its middle may move.
  const double page = m_page / kZoomFactor;
  SetView(m_position - page * (1 - kZoomFactor) / 2, page, notify);
}

void MZoomer::SetZoom(double fractionOfRange, bool notify) {
  const double page = (m_max - m_min) * fractionOfRange;
  // Starts from the old middle: in a range of 0 to 10, a fraction of 0.5 turns a view of 2 to 4
  // into 0.5 to 5.5.
  SetView(m_position + m_page / 2 - page / 2, page, notify);
}

void MZoomer::ZoomInAt(double x, bool notify) {
  // The distance from x to the start shrinks as the length does. For x = 0.25 in a view of 0 to 1,
  // the new view is 0.05 to 0.85, and x is still a quarter along.
  SetView(x - (x - m_position) * kZoomFactor, m_page * kZoomFactor, notify);
}

void MZoomer::ZoomOutAt(double x, bool notify) {
  SetView(x - (x - m_position) / kZoomFactor, m_page / kZoomFactor, notify);
}

void MZoomer::ZoomDefault(bool notify) { SetView(m_min, m_max - m_min, notify); }

void MZoomer::SetViewPosition(double position, bool notify) {
  if (position != m_position) SetView(position, m_page, notify);
}

void MZoomer::SetViewSize(double page, bool notify) {
  if (page != m_page) SetView(m_position, page, notify);
}

void MZoomer::SetRange(double min, double max, double position, double page, bool notify) {
  // The range must be in place before SetView, which limits the view to it.
  m_min = min;
  m_max = max;
  SetView(position, page, notify);
}

void MZoomer::SetView(double position, double page, bool notify) {
  m_position = position;
  m_page = page;
  Update(notify);
}

// Reverses the conversion in UpdateScrollBar. The length isn't read from the bar, which has it
// rounded.
void MZoomer::OnScroll() { SetView(m_min + m_bar->GetScrollPosition() * (m_max - m_min) / kBarScale, m_page, true); }

void MZoomer::Update(bool notify) {
  const double range = m_max - m_min;
  // The length comes first, since the latest possible start depends on it. The minimal page wins
  // over the range: with 0.1 in a range of 0 to 0.05, the latest start would be -0.05, and the
  // outer max puts it at 0.
  m_page = std::max(m_minimalPage, std::min(range, m_page));
  m_position = std::max(m_min, std::min(m_max - m_page, m_position));

  if (m_bar) UpdateScrollBar();
  if (m_zoomInButton) m_zoomInButton->SetEnabled(m_page > m_minimalPage);
  if (m_zoomOutButton) m_zoomOutButton->SetEnabled(m_page < range);
  if (m_defaultButton) m_defaultButton->SetEnabled(m_page < range);
  // Written before the event is posted and the linked control is invalidated, so both find the new
  // ends.
  if (m_boundStart) *m_boundStart = m_position;
  if (m_boundEnd) *m_boundEnd = m_position + m_page;

  if (!notify) return;
  PostChangeEvent();
  if (MControl* linked = m_linkedControl.Get()) linked->Invalidate();
}

void MZoomer::UpdateScrollBar() {
  const double range = m_max - m_min;
  // An empty range would divide by zero.
  const double perUnit = std::abs(range) < 1e-50 ? 1 : 1 / range;
  const double position = LimitToBar((m_position - m_min) * perUnit * kBarScale);
  const double page = LimitToBar(m_page * perUnit * kBarScale);
  // At least one unit: a view of 1e-10 of the range would be about 0.1 units and round to none.
  m_bar->SetRange(0, kBarScale, static_cast<int32_t>(position), static_cast<int32_t>(RoundHalfUp(std::max(1.0, page))));
  m_bar->SetIncrement(static_cast<int32_t>(kScrollStep * page));
}

// --- Description, help and state

void MZoomer::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  ReadAttribute(element, "mmin", m_min);
  ReadAttribute(element, "mmax", m_max);
  ReadAttribute(element, "minpagesize", m_minimalPage);
  ReadAttribute(element, "pagesize", m_page);
  ReadAttribute(element, "position", m_position);
  const bool vertical = FindIntAttribute(element, "vertical").value_or(0) != 0;
  // Parts from the constructor stay, and with them the orientation; the attribute counts only
  // while there is no bar.
  if (!m_bar) AddParts(vertical ? MOrientation::Vertical : MOrientation::Horizontal, MZoomerAllButtons);
  Update(false);
}

void MZoomer::FillHelp(MXMLItem& help) {
  MControl::FillHelp(help);
  AddBuiltInHelp(help, "Zoomer", "Zoomer provides a simple way to zoom and move in an enlargeable view. ",
                 {"<control>Plus (+) button</control> zooms-in.", "<control>Minus (-) button</control> zooms-out.",
                  "<control>Slash (/) button</control> zooms to default ratio, which typically means full zoom-out."});
}

// The start is saved as "pos", while a description calls it "position"; LoadState has to read the
// names used here. The minimal page isn't saved.
bool MZoomer::SaveState(MXMLItem& state) {
  MControl::SaveState(state);
  state.SetAttributeDouble("mmin", m_min);
  state.SetAttributeDouble("mmax", m_max);
  state.SetAttributeDouble("pos", m_position);
  state.SetAttributeDouble("pagesize", m_page);
  return true;
}

void MZoomer::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  ReadAttribute(state, "mmin", m_min);
  ReadAttribute(state, "mmax", m_max);
  ReadAttribute(state, "pos", m_position);
  ReadAttribute(state, "pagesize", m_page);
  // Restoring posts no event, but the bound variables still get the view.
  Update(false);
}
