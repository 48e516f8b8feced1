/*
 * Shows a modal pad on which a handle blends the presets at its four corners. The position is kept
 * as two fractions in m_morph and not in pixels: the mouse code turns a point into fractions and
 * applies the blend at once, and painting and hit testing turn them back into a point. Leaving
 * without Ok undoes the blend. After Ok, a blend that sits in one of the four corner slots can be
 * moved to a later slot, so that the corners stay as they were stored.
 */
#include "product/editor/ABCDEditor.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "graphics/drawer/MDrawer.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/dialogs/messages.h"

using ABCDEditor = MVantorelAudioEffectPlugin::ABCDEditor;

namespace {

// Indexed by slot; the first four also label the corners of the pad.
constexpr const char* kSlotNames[MVantorelAudioEffectPlugin::kPresetSlotCount] = {"A", "B", "C", "D",
                                                                                  "E", "F", "G", "H"};
constexpr MColorOp kBlend = MColorOp::Alphablend;

constexpr const char* kSlotQuestion =
    "Preset {0} is currently selected, which means that the changes you have made using ABCD morphing will replace it. "
    "ABCD morphing uses presets A,B,C and D, so next time you use it you would be morphing different presets, because "
    "you are going to change one of them.<p><p><b>Would you like to select preset {1}, so that the ABCD settings will "
    "be preseved?";

constexpr const char* kWindowHelp =
    "<name>ABCD morphing</name> blends the settings of the presets A, B, C and D. Drag the handle towards the corners "
    "that you want to hear more of. <value>Ok</value> keeps the blend, <value>Cancel</value> brings the former "
    "settings back.";

// From 10 to 110, a position of 35 gives 0.25 and one of 150 gives 1. The divisor is at least 1,
// so a pad without extent doesn't divide by zero.
double FractionBetween(int32_t first, int32_t last, int32_t at) {
  return std::clamp(static_cast<double>(at - first) / std::max(last - first, 1), 0.0, 1.0);
}

}  // namespace

void ABCDEditor::OnPresetMorph(MControl& editor, MVantorelAudioEffectPlugin& plugin) {
  ABCDEditor window(editor, plugin);
  if (window.ShowModal(kKeepOwner) != MModalValue::Ok) return window.m_morph.Cancel();

  const int32_t slot = plugin.GetPresetIndex();
  // Slots from E on aren't corners, so a blend there changes nothing that the next morph starts
  // from.
  if (slot >= MABCDMorph::kCorners || !window.m_morph.IsApplied()) return;
  // The search starts behind the corners, so none of them is proposed. With the rest in use, the
  // answer is E.
  const int32_t free = plugin.FindFreeSlot(MABCDMorph::kCorners);
  // Translated before the letters are filled in, as the text to look up would otherwise differ
  // with each pair of slots.
  const MString question = Format(Translate(kSlotQuestion), kSlotNames[slot], kSlotNames[free]);
  const bool isWanted = AskQuestion(MContentDataRef::FromRichText(question), &editor, MDefaultYes);
  // Asked again, because the state may have changed while the question was open.
  if (isWanted && window.m_morph.IsApplied()) plugin.MoveStateToSlot(free);
}

ABCDEditor::ABCDEditor(MControl& editor, MVantorelAudioEffectPlugin& plugin)
    : MWindow(&editor, "ABCDEditor", Translate("ABCD morphing")), m_morph(plugin) {
  // The blend is found by ear: a click on the host's transport must not throw it away.
  flags.closeOnFocusLoss = false;
  SetHelpText(Translate(kWindowHelp));
  MOkCancelButtons::Create(*this);
  SetMinClientSize(300, 300);
}

// --- Geometry

int32_t ABCDEditor::GetHandleRadius() const { return ScaleX(8); }

// Where the centre of the handle may go. With a client area from 0 to 299 and a radius of 8 this
// is 8 to 292, and as the handle reaches from 8 before its centre to 7 after it, it just touches
// both edges.
MRect ABCDEditor::GetPad() const {
  const int32_t radius = GetHandleRadius();
  return {clientRect.left + radius, clientRect.top + radius, clientRect.right - radius + 1,
          clientRect.bottom - radius + 1};
}

MPoint ABCDEditor::GetHandleCentre() const {
  // A fraction that was made from a pixel must lead back to that pixel.
  const auto along = [](int32_t length, double fraction) { return static_cast<int32_t>(length * fraction + 1e-9); };
  const MRect pad = GetPad();
  return {pad.left + along(pad.right - pad.left, m_morph.x), pad.top + along(pad.bottom - pad.top, m_morph.y)};
}

bool ABCDEditor::IsOnHandle(MPoint point) const {
  const MPoint centre = GetHandleCentre();
  const int32_t radius = GetHandleRadius();
  // A square around the centre, so its corners count as the handle too.
  return MRect{-radius, -radius, radius - 1, radius - 1}.Contains(point.x - centre.x, point.y - centre.y);
}

// --- The mouse

void ABCDEditor::MoveHandleTo(MPoint centre) {
  const MRect pad = GetPad();
  // Points outside the pad are held at its edge, so a drag may leave the window.
  m_morph.x = FractionBetween(pad.left, pad.right, centre.x);
  m_morph.y = FractionBetween(pad.top, pad.bottom, centre.y);
  Invalidate();
  m_morph.ApplyMorph();
}

bool ABCDEditor::ProcessEvent(const MSystemEvent& event) {
  const MPoint mouse = ToOwn(event);
  if (event.type == MSystemEvent::LeftDown && clientRect.Contains(mouse.x, mouse.y)) {
    // A press beside the handle brings it there first; a press on it changes nothing yet.
    if (!IsOnHandle(mouse)) MoveHandleTo(mouse);
    const MPoint centre = GetHandleCentre();
    // Measured after that jump. Grabbed 3 pixels right of its centre, the handle keeps this
    // distance: with the mouse at 150 its centre goes to 147. While the offset has a value, a drag
    // is going on.
    m_dragOffset = {mouse.x - centre.x, mouse.y - centre.y};
    return true;
  }
  if (m_dragOffset && event.type == MSystemEvent::MouseMove) {
    MoveHandleTo({mouse.x - m_dragOffset->x, mouse.y - m_dragOffset->y});
    return true;
  }
  if (m_dragOffset && event.type == MSystemEvent::LeftUp) {
    m_dragOffset.reset();
    return true;
  }
  return MWindow::ProcessEvent(event);
}

void ABCDEditor::OnCaptureLost() {
  // No button release may arrive after this, and the handle would go on following the mouse.
  m_dragOffset.reset();
  MWindow::OnCaptureLost();
}

MStdCursor ABCDEditor::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  if (m_dragOffset) return MStdCursor::Hollow;
  return IsOnHandle({x, y}) ? MStdCursor::Move : MWindow::GetCursorAt(x, y, custom);
}

// --- Painting

void ABCDEditor::Paint(MDrawer& drawer) {
  const auto [left, top, right, bottom] = clientRect;
  const MPoint middle = {(left + right) / 2, (top + bottom) / 2};
  const MColor color = drawer.GetColor(MStdColor::Highlight);

  const auto line = [&](MPoint from, MPoint to) {
    drawer.MoveTo(from);
    drawer.LineTo(to, color.Faded(80), kBlend);
  };
  line({left, top}, {right, bottom});
  line({left, bottom}, {right, top});
  line({left, middle.y}, {right, middle.y});
  line({middle.x, top}, {middle.x, bottom});
  drawer.FillCircle(middle, ScaleX(3), color, kBlend);

  const int32_t radius = GetHandleRadius(), size = 2 * radius;
  const auto getSquare = [&](int32_t corner) {
    // The remainder picks the column and the quotient the row: A is top left, B top right, C
    // bottom left and D bottom right.
    const int32_t x = corner % 2 ? right - size + 1 : left;
    const int32_t y = corner / 2 ? bottom - size + 1 : top;
    return MRect{x, y, x + size - 1, y + size - 1};
  };
  for (int32_t corner = 0; corner < MABCDMorph::kCorners; ++corner)
    drawer.FillRectangle(getSquare(corner), color, kBlend);

  const MPoint centre = GetHandleCentre();
  const MColor handle = drawer.GetColor(MStdColor::Shape);
  drawer.FillCircle(centre, radius, handle.Faded(60), kBlend);
  drawer.Circle(centre, radius, handle, kBlend);
  drawer.FillCircle(centre, ScaleX(2), handle, kBlend);

  // Above the handle, which often stands on one of them.
  for (int32_t corner = 0; corner < MABCDMorph::kCorners; ++corner) {
    drawer.AlignedTextOut(*drawer.GetFont(MStdFont::Bold), getSquare(corner), kSlotNames[corner],
                          MContentDataRef::kCentered, drawer.GetColor(MStdColor::Text).Inverted(), kBlend);
  }
}
