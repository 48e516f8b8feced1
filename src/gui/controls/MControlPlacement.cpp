// A window's place on the screen.
#include <algorithm>

#include "gui/controls/MControl.h"
#include "gui/controls/MWindowData.h"
#include "gui/system/MWindows.h"

namespace {

MWindowSystem& System() { return g_Windows->GetWindowSystem(); }

// As near to the corner as the area allows. What is larger begins at its start.
MPoint FindPlace(const MRect& area, MPoint corner, MSize size) {
  // The 1 is there because the right and bottom edges are inside the area. From 0 to 1919, a width
  // of 800 moves x 1500 back to 1120, so its last pixel is 1919. A width of 2500 would give -580,
  // and the outer max makes that 0.
  return {std::max(std::min(corner.x, area.right - size.width + 1), area.left),
          std::max(std::min(corner.y, area.bottom - size.height + 1), area.top)};
}

}  // namespace

// --- Places

MRect GetMonitorWorkArea(const MControl* window) {
  if (!window) return System().GetWorkArea(nullptr);
  // Asked afresh: the host moves the editor without telling it.
  const MRect rect = System().GetWindowRect(*window->root);
  // The middle decides, so a window that lies across two monitors counts for the one that holds
  // its centre.
  const MPoint middle = {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
  return System().GetWorkArea(&middle);
}

// A window that is still to be centred has no place of its own yet, so its owner is asked, and
// that one's owner in turn. A window in a host has a real place and ends the search. If the owners
// run out, GetMonitorWorkArea gets null.
MRect MControl::GetScreenWorkArea() const {
  const MControl* window = root;
  while (window && window->flags.moveToScreenCenter && !window->flags.hostAttached) {
    window = window->GetWindowData().owner;
  }
  return GetMonitorWorkArea(window);
}

void MControl::SetWindowPosition(MPoint position) { System().SetWindowPosition(*root, position); }

void MControl::SetWindowRect(const MRect& rect) { System().SetWindowRect(*root, rect); }

void MControl::PlaceWindow() {
  // The host decides where its editor is. A maximized window is fitted to the whole work area
  // again, and the others are either centred once or moved just as far as needed.
  if (flags.hostAttached) return;
  if (IsMaximized()) return SetWindowRect(GetScreenWorkArea());
  flags.moveToScreenCenter ? CenterOnOwner() : KeepInside(GetScreenWorkArea());
}

void MControl::CenterOnOwner() {
  // Has to come before the flag is cleared: with the flag gone, GetScreenWorkArea would stop at
  // this window instead of going on to its owner.
  const MRect area = GetScreenWorkArea();
  flags.moveToScreenCenter = false;
  const MPoint middle = {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
  SetWindowPosition(FindPlace(area, {middle.x - GetWidth() / 2, middle.y - GetHeight() / 2}, GetSize()));
}

// The monitor is chosen by the point, not by where the window is now.
void MControl::MoveWindowOnScreen(MPoint point) {
  SetWindowPosition(FindPlace(System().GetWorkArea(&point), point, GetSize()));
}

void MControl::KeepInside(const MRect& area) {
  if (flags.hostAttached || IsMaximized()) return;
  const MRect rect = System().GetWindowRect(*this);
  const MPoint corner = {rect.left, rect.top}, place = FindPlace(area, corner, GetSize());
  // A window that already fits is left alone, without a call to the window system.
  if (place != corner) SetWindowPosition(place);
}

void MControl::ResizeNativeWindow(MSize oldSize) {
  const MRect area = GetScreenWorkArea();  // before it may grow over the edge
  System().SetWindowSize(*this, GetSize());
  KeepInside(area);
  OnWindowResized(oldSize, GetSize());
}

MSize MControl::GetMaximalSize() const {
  // A direction that cannot be resized has its minimum as its maximum too, which pins it when
  // MWindowDrag clamps a dragged size.
  return {flags.resizableX ? maximalSizeX : minimalSizeX, flags.resizableY ? maximalSizeY : minimalSizeY};
}

void MControl::Maximize() {
  // One resizable direction is enough. Restore has the same condition, so both refuse the same
  // windows.
  if (!flags.resizableX && !flags.resizableY) return;
  System().SetMouseCapture(*root, false);
  System().Maximize(*root);
}

void MControl::Restore() {
  if (!flags.resizableX && !flags.resizableY) return;
  System().SetMouseCapture(*root, false);
  // Its controls, the zoom or the monitor may be others by now.
  MWindowSize& size = root->GetWindowData().size;
  // Kept across the native restore and chosen again afterwards, so that a size set in between does
  // not replace it. The minimum is then updated before the native size is set, and the place comes
  // last because it depends on that size.
  const MWindowSize::Choice choice = size.GetChoice();
  System().Restore(*root);
  size.Choose(choice);
  root->UpdateMinimalSize();
  System().SetWindowSize(*root, root->GetSize());
  root->PlaceWindow();
}

void MControl::Minimize() {
  if (!IsOutsideHost()) return;
  // Goes up through the owners while each window is open, so that a dialog does not leave its
  // blocked owner on the screen.
  for (MControl* window = root; window; window = window->flags.windowOpen ? window->GetWindowData().owner : nullptr) {
    System().SetMouseCapture(*window, false);
    System().Minimize(*window);
  }
}

bool MControl::IsMaximized() const { return System().IsMaximized(*root); }

// May be asked when there is no window system, and then says no.
bool MControl::IsWindowVisible() const { return g_Windows && System().IsWindowVisible(*root); }

bool MControl::IsOutsideHost() const {
  for (const MControl* window = root; window;
       window = window->flags.windowOpen ? window->GetWindowData().owner : nullptr) {
    // One window in a host anywhere up the chain of open windows is enough for a no.
    if (window->flags.hostAttached) return false;
  }
  return true;
}

void MControl::AttachToHostWindow(HWND host, int32_t hostFlags) {
  root->flags.hostAttached = System().AttachToHostWindow(*root, host, hostFlags);
}

// --- With the mouse

uint8_t MControl::HitTestResizeBorder(int32_t x, int32_t y) {
  if (flags.collapsed || GetWindowData().backgroundBitmap || IsMaximized() || ChildAt(x, y)) return MEdgeNone;
  const int32_t resizeBorder = GetWindowData().resizeBorder;
  // Near a corner the grip is four times as wide, so both directions are easy to hit together.
  // With a border of 6 in a window of 400 by 300, the point (3, 20) is within 24 of both edges and
  // gives left and top; (3, 150) has a grip of 6 and gives left alone.
  const int32_t corner = 4 * resizeBorder;
  const bool isNearCorner = std::min(x, sizeX - x) <= corner && std::min(y, sizeY - y) <= corner;
  const int32_t grip = isNearCorner ? corner : resizeBorder;
  // The host decides where the editor's top left corner is.
  const auto find = [&](int32_t place, int32_t size, MEdges start, MEdges end) {
    // The end is tested first, so it wins in a window too small for two grips.
    return place > size - grip ? end : place < grip && !flags.hostAttached ? start : MEdgeNone;
  };
  return (flags.resizableX ? find(x, sizeX, MEdgeLeft, MEdgeRight) : MEdgeNone) |
         (flags.resizableY ? find(y, sizeY, MEdgeTop, MEdgeBottom) : MEdgeNone);
}

void MControl::BeginResize(int32_t x, int32_t y, uint8_t edges) { GetWindowData().drag.BeginResize(x, y, edges); }

void MControl::BeginMove(int32_t x, int32_t y) { GetWindowData().drag.BeginMove(x, y); }
