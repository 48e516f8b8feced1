/*
 * Paints each control into a bitmap kept in its properties and then copies the painted rectangle
 * to the window's back buffer. RenderControl takes the background from the bitmap of the nearest
 * painted ancestor, so that one has to be up to date first. InvalidateRect uses the same search to
 * hand on what is invalid in an unpainted control.
 */
#include "gui/system/MRenderer_MBitmap.h"

#include "core/ShieldEntry.h"
#include "graphics/MBitmap.h"
#include "gui/controls/MControl.h"
#include "gui/system/MDrawerUsingStyle.h"
#include "gui/system/MWindows.h"

namespace {

constexpr uintptr_t kBitmapKey = 0x5043424D;  // "MBCP"
constexpr MColor kBlack(0, 0, 0);
constexpr int32_t kFocusOpacity = 130;
constexpr int32_t kFocusRadius = 3;

// The nearest ancestor that is painted, or null, and where the control lies in it.
struct Backdrop {
  MControl* control;
  MPoint offset;
};

// The offset sums the positions of the control and of the empty ancestors passed on the way, but
// not that of the ancestor found. A control at (10, 5) in an empty one at (20, 30) gives (30, 35).
Backdrop FindBackdrop(const MControl& control) {
  Backdrop backdrop = {control.parent, control.GetPosition()};
  for (; backdrop.control && backdrop.control->controlType == MControlType::Empty;
       backdrop.control = backdrop.control->parent) {
    const MPoint position = backdrop.control->GetPosition();
    backdrop.offset = {backdrop.offset.x + position.x, backdrop.offset.y + position.y};
  }
  return backdrop;
}

MBitmap* FindBitmap(MControl& control) {
  const auto* entry = control.properties.Find(kBitmapKey);
  return entry ? static_cast<MBitmap*>(entry->value.GetObject()) : nullptr;
}

// Null when the control has no room for one more property.
MBitmap* ProvideBitmap(MControl& control) {
  if (MBitmap* bitmap = FindBitmap(control)) {
    bitmap->SetSize(control.GetWidth(), control.GetHeight(), true);
    return bitmap;
  }
  auto bitmap = std::make_unique<MBitmap>(control.GetWidth(), control.GetHeight(), true);
  bitmap->Fill(kBlack);
  control.properties.Insert(kBitmapKey, std::move(bitmap));
  return FindBitmap(control);
}

}  // namespace

bool MRenderer_MBitmap::InvalidateRect(MControl& control, const MRect& rect) {
  if (!control.AddPendingUpdate(rect)) return false;
  if (control.controlType != MControlType::Empty) return true;
  if (const auto [ancestor, offset] = FindBackdrop(control); ancestor) {
    // The rectangle is now in the ancestor's coordinates, and what lies outside its visible part
    // is dropped.
    ancestor->AddPendingUpdate(rect.MovedBy(offset).Intersect(ancestor->visibleRect));
  }
  return true;
}

void MRenderer_MBitmap::PrepareBackground(MControl& control, MBitmap& bitmap, const MRect& rect) const {
  if (control.IsRoot()) {
    if (m_clearRootBackground && control.controlType != MControlType::Window) bitmap.FillRect(rect, kBlack);
    return;
  }
  const auto [ancestor, offset] = FindBackdrop(control);
  // An ancestor's bitmap holds its own painting without its children, so siblings do not show up
  // in this background. Without such a bitmap the old pixels stay.
  if (const MBitmap* behind = ancestor ? FindBitmap(*ancestor) : nullptr) {
    bitmap.CopyRect(rect, *behind, {rect.left + offset.x, rect.top + offset.y});
  }
}

void MRenderer_MBitmap::RenderControl(MControl& control, const MRect& rect) {
  MBitmap* bitmap = control.controlType == MControlType::Empty ? nullptr : ProvideBitmap(control);
  if (!bitmap) return;
  bitmap->SetClipRect(rect);
  PrepareBackground(control, *bitmap, rect);

  MDrawerUsingStyle drawer(&control, control.GetStyle(), bitmap);
  control.DrawBackground(drawer);
  if (!control.flags.collapsed) control.Paint(drawer);
  if (control.IsFocused() && control.IsFramedWhenFocused()) {
    drawer.RoundRectangle(control.GetOwnRect(), control.ScaleX(kFocusRadius),
                          drawer.GetColor(MStdColor::Shape).Faded(kFocusOpacity), MColorOp::Alphablend);
  }
  // The bitmap is kept for later paintings and as a background for children, so the clipping must
  // not stay on it.
  bitmap->ResetClipRect();

  // Without a window drawer the control's own bitmap is still up to date.
  if (MDrawer* window = m_windows->GetWindowSystem().ResetClipping(*control.root)) {
    window->BitBlt(rect.MovedBy({control.originX, control.originY}), *bitmap, {rect.left, rect.top}, 255,
                   MColorOp::Copy);
  }
}

MDrawer* MRenderer_MBitmap::CreateDrawer(MControl& control) {
  return new MDrawerUsingStyle(&control, control.GetStyle());
}

void MRenderer_MBitmap::DeleteDrawer(MControl&, MDrawer* drawer) { delete drawer; }

void MRenderer_MBitmap::CreateWindowBitmap(MBitmap& bitmap, int32_t width, int32_t height) {
  ShieldEntry("MDrawerToMBitmap::CreateBitmap", [&] { bitmap.SetSize(width, height, true); });
}

// The next RenderControl makes a new bitmap, which starts out black. Until then children find no
// background here.
void MRenderer_MBitmap::ReleaseControlBitmap(MControl& control) { control.properties.Remove(kBitmapKey); }
