// Controls never draw on the screen. They note what is invalid; when the window system asks for it, those areas are
// handed down the tree and the style's renderer paints them into the window's back buffer.
#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawer.h"
#include "gui/controls/MControl.h"
#include "gui/controls/MWindowData.h"
#include "gui/style/MStyle.h"
#include "gui/system/MRenderer.h"
#include "gui/system/MWindows.h"
#include "platform/windows/windowThread.h"

// --- The look

uint8_t MControl::GetDrawState() const {
  // Highlight and press count just for controls that ask for them, so the others keep their look
  // under the mouse.
  uint8_t state = 0;
  if (IsEnabled()) state |= MDrawEnabled;
  if (IsFocused()) state |= MDrawFocused;
  if (flags.mouseInside && flags.highlightOnHover) state |= MDrawHighlighted;
  if (flags.leftPressed && flags.showsPressed) state |= MDrawPressed;
  return state;
}

MColor MControl::GetColor(MStdColor index) { return GetStyle().GetColor(index, this, GetDrawState()); }

MFont* MControl::GetFont() { return GetStyle().GetFont(font); }

void MControl::DrawBackground(MDrawer& drawer) {
  // Window data belongs to a root, so an inner control must not reach for it.
  const MBitmap* bitmap = IsRoot() ? GetWindowData().backgroundBitmap : nullptr;
  if (!bitmap) return GetStyle().DrawBackground(*this, drawer);
  drawer.BitBlt(bitmap->GetBounds(), *bitmap, {}, 255, MColorOp::Copy);
}

// Borrows a drawer from the renderer until the destructor gives it back. The destructor asks the
// control for its style again, so the control has to outlive this object.
MMeasureDrawer::MMeasureDrawer(MControl& control)
    : m_control(control), m_drawer(control.GetStyle().GetRenderer()->CreateDrawer(control)) {}

MMeasureDrawer::~MMeasureDrawer() { m_control.GetStyle().GetRenderer()->DeleteDrawer(m_control, m_drawer); }

// --- Invalidating

void MControl::Invalidate() { InvalidateRect(visibleRect); }

void MControl::InvalidateRect(const MRect& rect) {
  ExpectWindowThread();
  if (!root->flags.realized || !IsShowing()) return;
  const MRect area = rect.Intersect(visibleRect);
  if (!IsRectVisible(area)) return;
  // The right and bottom edges of an MRect still belong to it, while the window system gets them
  // one further. With originX 10, an area from 0 to 4 becomes 10 to 15.
  const MRect inWindow = {originX + area.left, originY + area.top, originX + area.right + 1, originY + area.bottom + 1};
  g_Windows->GetWindowSystem().InvalidateControl(*this, inWindow, true);
}

bool MControl::IsRectVisible(const MRect& rect) {
  return !rect.IsEmpty() && GetStyle().GetRenderer()->InvalidateRect(*this, rect);
}

// True if the pending rectangle has grown. With 0 to 9 pending, 2 to 5 gives false; 5 to 12 gives
// true and leaves 0 to 12.
bool MControl::AddPendingUpdate(const MRect& rect) {
  const MRect grown = m_pendingUpdateRect.Unite(rect);
  return std::exchange(m_pendingUpdateRect, grown) != grown;
}

void MControl::UpdateWindow() {
  ExpectWindowThread();
  if (root->flags.realized) g_Windows->GetWindowSystem().UpdateWindow(*this);
}

void MControl::Repaint() {
  Invalidate();
  UpdateWindow();
}

// --- Painting

void MControl::PrepareUpdateAreas(const MRect* area) {
  // Taken and cleared in one step, so what is invalidated during painting waits for the next
  // round.
  m_paintRect = std::exchange(m_pendingUpdateRect, {});
  if (area) m_paintRect = m_paintRect.Unite(*area);
  for (MControl* child : children) {
    if (!child->flags.visible || child->GetOwnRect().IsEmpty()) {
      child->m_pendingUpdateRect = child->m_paintRect = {};
      continue;
    }
    const MPoint position = child->GetPosition();
    // In the child's coordinates: for a child at x 20, a parent's area from 15 to 39 starts at -5
    // and is cut to 0.
    const MRect part = child->GetOwnRect().Intersect(m_paintRect.MovedBy({-position.x, -position.y}));
    // Visited even without a part of the parent's area, as it or its children may have pending
    // areas of their own.
    child->PrepareUpdateAreas(part.IsEmpty() ? nullptr : &part);
  }
}

void MControl::PaintTree() {
  if (!flags.visible || GetOwnRect().IsEmpty()) return;
  const MRect area = m_paintRect.Intersect(visibleRect);
  if (!area.IsEmpty()) GetStyle().GetRenderer()->RenderControl(*this, area);
  // After the parent, so that children lie on top of it. The count is read anew on each turn, in
  // case a callback changes the list.
  for (int32_t i = 0; i < children.Count(); ++i) children[i]->PaintTree();
  paintedCallback.Call({nullptr, this});
}
