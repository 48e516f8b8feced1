// A window's place on the screen.
#include <algorithm>

#include "gui/controls/MControl.h"
#include "gui/controls/MWindowData.h"
#include "gui/system/MWindows.h"

namespace {

MWindowSystem& System() { return g_Windows->GetWindowSystem(); }

}  // namespace

// --- Places

MRect GetMonitorWorkArea(const MControl* window) {
  if (!window) return System().GetWorkArea(nullptr);
  // Asked afresh: the host moves the editor without telling it.
  const MRect rect = System().GetWindowRect(*window->root);
  const MPoint middle = {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
  return System().GetWorkArea(&middle);
}

MRect MControl::GetScreenWorkArea() const { return GetMonitorWorkArea(root); }

void MControl::SetWindowPosition(MPoint position) { System().SetWindowPosition(*root, position); }

void MControl::SetWindowRect(const MRect& rect) { System().SetWindowRect(*root, rect); }

void MControl::CenterOnOwner() {
  const MRect area = GetMonitorWorkArea(GetWindowData().owner);
  // A window as large as the screen would begin a pixel before it.
  SetWindowPosition({std::max((area.left + area.right) / 2 - GetWidth() / 2, area.left),
                     std::max((area.top + area.bottom) / 2 - GetHeight() / 2, area.top)});
}

void MControl::MoveWindowOnScreen(MPoint point) {
  const MRect area = System().GetWorkArea(&point);
  SetWindowPosition({std::max(std::min(point.x, area.right - GetWidth() + 1), area.left),
                     std::max(std::min(point.y, area.bottom - GetHeight() + 1), area.top)});
}

MSize MControl::GetMaximalSize() const {
  return {flags.resizableX ? maximalSizeX : minimalSizeX, flags.resizableY ? maximalSizeY : minimalSizeY};
}

void MControl::Maximize() {
  if (!flags.resizableX && !flags.resizableY) return;
  System().SetMouseCapture(*root, false);
  System().Maximize(*root);
}

void MControl::Restore() {
  if (!flags.resizableX && !flags.resizableY) return;
  System().SetMouseCapture(*root, false);
  System().Restore(*root);
  System().SetWindowSize(*root, root->GetSize());  // its controls may need more room by now than it had then
}

void MControl::Minimize() {
  if (!IsOutsideHost()) return;
  for (MControl* window = root; window; window = window->flags.windowOpen ? window->GetWindowData().owner : nullptr) {
    System().SetMouseCapture(*window, false);
    System().Minimize(*window);
  }
}

bool MControl::IsMaximized() const { return System().IsMaximized(*root); }

bool MControl::IsWindowVisible() const { return g_Windows && System().IsWindowVisible(*root); }

bool MControl::IsOutsideHost() const {
  for (const MControl* window = root; window;
       window = window->flags.windowOpen ? window->GetWindowData().owner : nullptr) {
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
  const int32_t corner = 4 * resizeBorder;
  const bool isNearCorner = std::min(x, sizeX - x) <= corner && std::min(y, sizeY - y) <= corner;
  const int32_t grip = isNearCorner ? corner : resizeBorder;
  // The host decides where the editor's top left corner is.
  const auto find = [&](int32_t place, int32_t size, MEdges start, MEdges end) {
    return place > size - grip ? end : place < grip && !flags.hostAttached ? start : MEdgeNone;
  };
  return (flags.resizableX ? find(x, sizeX, MEdgeLeft, MEdgeRight) : MEdgeNone) |
         (flags.resizableY ? find(y, sizeY, MEdgeTop, MEdgeBottom) : MEdgeNone);
}

void MControl::BeginResize(int32_t x, int32_t y, uint8_t edges) { GetWindowData().drag.BeginResize(x, y, edges); }

void MControl::BeginMove(int32_t x, int32_t y) { GetWindowData().drag.BeginMove(x, y); }
