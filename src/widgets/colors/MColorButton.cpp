/*
 * Paints a colour on a button and, in the second class, edits it. A click runs a modal colour
 * editor on the stack; its changeEvent feeds each step through Change, which sets the colour and
 * posts the button's own event. The colour from before is kept, so that leaving without Ok can
 * restore it.
 */
#include "widgets/colors/MColorButton.h"

#include "core/text/Translate.h"
#include "graphics/drawer/MDrawer.h"
#include "styles/keys.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/colors/MColorEditor.h"

MColorButton::MColorButton(MControl* parentControl, const MString& buttonName, const MValueRef<MColor>& color)
    : MButton(parentControl, buttonName), m_color(color) {}

void MColorButton::SetColor(const MValueRef<MColor>& color) {
  if (m_color.Bind(color)) Invalidate();
}

void MColorButton::Paint(MDrawer& drawer) {
  const MRect content = GetContentRect();
  const auto inset = [&](int32_t by) {
    return MRect{content.left + by, content.top + by, content.right - by, content.bottom - by};
  };
  const MColor outline = GetColor(MStdColor::Shape);
  MColor fill = GetShownColor();
  // The fill borrows the outline's alpha, so a colour with an alpha of 0 can still be seen on its
  // button.
  fill.alpha = outline.alpha;
  drawer.Rectangle(inset(4), outline, MColorOp::Alphablend);
  drawer.FillRectangle(inset(5), fill, MColorOp::Alphablend);
}

void MColorButton::LoadFromXML(MXMLItem& element) {
  MButton::LoadFromXML(element);
  SetColor(ReadColorKey(element, "color", GetShownColor().ToHexText()));
}

bool MColorButton::SaveState(MXMLItem& state) {
  MControl::SaveState(state);
  state.SetAttribute("color", GetShownColor().ToHexText());
  return true;
}

void MColorButton::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  SetColor(ReadColorKey(state, "color", GetShownColor().ToHexText()));
}

// --- MColorSelectButton

MColorSelectButton::MColorSelectButton(MControl* parentControl, const MString& buttonName,
                                       const MValueRef<MColor>& color)
    : MColorButton(parentControl, buttonName, color) {
  clickEvent.Connect(this, [this] { SelectColor(); });
}

void MColorSelectButton::SelectColor() {
  const MColor before = GetShownColor();
  MColorEditor editor(nullptr, name + "Editor", before);
  AddOkCancelIconButtons(editor);
  editor.controlType = MControlType::Window;
  editor.captionType = MCaptionType::Normal;
  editor.CreateWindow(this, Translate("Select a color"));
  // Capturing the editor by reference works because it lives until this function returns, after
  // the modal loop.
  editor.changeEvent.Connect(this, [&] { Change(editor.GetRGBColor()); });

  // Handlers that run during the modal loop may delete this button, so no member may be touched
  // afterwards without asking the guard.
  const MLifeGuard alive(*this);
  const bool isAccepted = editor.ShowModal(kKeepOwner) == MModalValue::Ok;
  // Restoring posts as well: from red, a try of blue and then Cancel posts blue, then red.
  if (alive) Change(isAccepted ? editor.GetRGBColor() : before);
}

void MColorSelectButton::Change(MColor color) {
  SetColor(color);
  PostChangeEvent();
}
