/*
 * Edits a direction through m_vector, which points either at the caller's vector or at m_own and
 * is never null. Mouse, XML and saved state all go through SetValue, which normalises, stores and
 * repaints. Of these, just the mouse path posts the change event, so setting a value from code
 * does not call back.
 */
#include "graphs/MVector2DEditor.h"

#include "core/text/MFormatParser.h"
#include "graphics/drawer/MDrawer.h"
#include "io/xml/MXMLItem.h"
#include "widgets/builtInHelp.h"

MVector2DEditor::MVector2DEditor(MControl* parent, const MString& name, MPointD* vector)
    : MControl(parent, name), m_vector(vector ? vector : &m_own) {}

void MVector2DEditor::SetValue(MPointD value) {
  // Compares with the stored, normalised vector, so setting what GetValue returned costs no
  // repaint. Otherwise (3, 4) is stored as (0.6, 0.8).
  if (value.x == m_vector->x && value.y == m_vector->y) return;
  *m_vector = NormalizeComplex(value);
  Invalidate();
}

// Normalises in place, so the caller's own variable may change here, without a change event.
void MVector2DEditor::Bind(MPointD* vector) {
  m_vector = vector ? vector : &m_own;
  *m_vector = NormalizeComplex(*m_vector);
  Invalidate();
}

MPoint MVector2DEditor::GetCentre() const {
  return {(clientRect.left + clientRect.right) / 2, (clientRect.top + clientRect.bottom) / 2};
}

// Just the direction from the centre counts, not the distance. With the centre at (32, 32), the
// mouse at (62, 72) gives (30, 40), stored as (0.6, 0.8). The event is posted even if the
// direction stays the same.
void MVector2DEditor::SetFromMouse(MPoint point) {
  const MPoint centre = GetCentre();
  SetValue({static_cast<double>(point.x - centre.x), static_cast<double>(point.y - centre.y)});
  PostChangeEvent();
}

void MVector2DEditor::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  const MString* text = element.FindAttribute("value");
  if (!text) return;
  for (const char* format : {"{0},{1}", "{0};{1}"}) {
    MFormatParser parts(format, *text);
    // The first format that yields both numbers wins; if neither does, the vector stays as it was.
    if (parts.GetMatchedCount() != 2) continue;
    MPointD value;
    parts.GetDouble(value.x).GetDouble(value.y);
    return SetValue(value);
  }
}

MSize MVector2DEditor::GetMinimalContentSize() { return {ScaleX(64), ScaleY(64)}; }

void MVector2DEditor::Paint(MDrawer& drawer) {
  const MColor color = drawer.GetColor(MStdColor::Shape), faint = color.Faded(120);
  const MPoint centre = GetCentre();
  const int32_t radius = std::min(clientRect.Width(), clientRect.Height()) / 2;
  drawer.FillCircle(centre, 3, faint, MColorOp::Alphablend);
  drawer.Circle(centre, radius, faint, MColorOp::Alphablend);
  drawer.MoveTo(centre);
  // With the centre at (32, 32) and a radius of 32, (0.6, 0.8) ends at (51, 57), as the casts cut
  // off the fractions. A zero vector ends on the centre and shows no hand.
  drawer.LineTo(
      {static_cast<int32_t>(centre.x + radius * m_vector->x), static_cast<int32_t>(centre.y + radius * m_vector->y)},
      color, MColorOp::Alphablend);
}

void MVector2DEditor::FillHelp(MXMLItem& help) {
  MControl::FillHelp(help);
  AddBuiltInHelp(help, "Vector editor", "Vector editor is a simple control used to specify a 2D vector.",
                 {"<control>Click/drag using left mouse button</control> to set the vector direction."});
}

bool MVector2DEditor::ProcessEvent(const MSystemEvent& event) {
  if (event.type != MSystemEvent::LeftDown && event.type != MSystemEvent::MouseMove)
    return MControl::ProcessEvent(event);
  // A move without the button changes nothing but is used up too. The release goes to the base
  // class above.
  if (flags.leftPressed) SetFromMouse(ToOwn(event));
  return true;
}

bool MVector2DEditor::SaveState(MXMLItem& state) {
  MControl::SaveState(state);
  state.SetAttributeDouble("x", m_vector->x);
  state.SetAttributeDouble("y", m_vector->y);
  return true;
}

void MVector2DEditor::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  const auto read = [&state](const char* attribute, double otherwise) {
    const MString* text = state.FindAttribute(attribute);
    return text ? MString::ToDouble(*text) : otherwise;
  };
  // A missing attribute leaves its component as it is, and the pair is normalised afterwards:
  // (0.6, 0.8) with just an x of 0 in the state becomes (0, 1).
  SetValue({read("x", m_vector->x), read("y", m_vector->y)});
}
