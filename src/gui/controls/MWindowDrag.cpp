/*
 * Moves or resizes a window with the mouse. BeginMove or BeginResize captures the mouse, Follow
 * takes each new pointer position, and End finishes the drag; Abandon just clears its state. A
 * move sets the window's position at once, with m_position as the point where it was grabbed. A
 * resize keeps the wanted frame in m_position and m_size instead. Unless the window system resizes
 * live, that frame is inverted on the screen, and the window changes at the end.
 */
#include "gui/controls/MWindowDrag.h"

#include <algorithm>

#include "gui/controls/MControl.h"
#include "gui/system/MWindows.h"

namespace {

MWindowSystem& System() { return g_Windows->GetWindowSystem(); }

bool ResizesLive() { return System().GetKind() & MWindowSystem::ResizesLive; }

struct Stretch {
  int32_t position;
  int32_t size;
};

// One direction of a window whose start or end is dragged to `pointer`.
Stretch Resize(Stretch window, int32_t pointer, bool dragsStart, bool dragsEnd, int32_t least, int32_t most) {
  if (dragsStart) {
    // The end stays where it is. At position 100 with size 300, a pointer at 50 gives size 250 at
    // 150; with a least size of 100, a pointer at 280 gives 100 at 300.
    const int32_t size = std::max(window.size - pointer, least);
    window = {window.position + window.size - size, size};
  } else if (dragsEnd) {
    window.size = pointer;
  }
  // If the limits contradict each other, the least size wins.
  window.size = std::max(std::min(window.size, most), least);
  return window;
}

}  // namespace

void MWindowDrag::BeginResize(int32_t x, int32_t y, uint8_t edges) {
  if (m_window.IsMaximized()) return;
  // The frame is computed from posX and posY, so they must match the real window first.
  m_window.SyncWithNativeWindow(false);
  m_window.CaptureMouse();
  m_edges = edges;
  m_window.flags.dragging = true;
  ComputeFrame(x, y);
  InvertFrame();
}

void MWindowDrag::BeginMove(int32_t x, int32_t y) {
  if (m_window.IsMaximized()) return;
  m_window.SyncWithNativeWindow(false);
  m_window.CaptureMouse();
  m_position = {x, y};
  m_window.flags.moving = m_window.flags.dragging = true;
}

void MWindowDrag::Follow(int32_t x, int32_t y) {
  if (m_window.flags.moving) {
    return m_window.SetWindowPosition({m_window.posX + x - m_position.x, m_window.posY + y - m_position.y});
  }
  // Inverting twice restores the screen, so the old frame must go before its numbers are
  // overwritten.
  InvertFrame();
  ComputeFrame(x, y);
  InvertFrame();
  if (ResizesLive()) ApplyFrame();
}

void MWindowDrag::End(int32_t x, int32_t y) {
  if (!m_window.flags.moving) {
    InvertFrame();
    ComputeFrame(x, y);
    ApplyFrame();
    m_window.Repaint();
  }
  Abandon();
  m_window.ReleaseParentCapture();
}

void MWindowDrag::Abandon() {
  m_edges = MEdgeNone;
  m_window.flags.moving = m_window.flags.dragging = false;
}

void MWindowDrag::ComputeFrame(int32_t x, int32_t y) {
  const MControl& window = m_window;
  const MSize most = window.GetMaximalSize();
  const Stretch across = Resize({window.posX, window.sizeX}, x, m_edges & MEdgeLeft, m_edges & MEdgeRight,
                                window.minimalSizeX, most.width);
  const Stretch down = Resize({window.posY, window.sizeY}, y, m_edges & MEdgeTop, m_edges & MEdgeBottom,
                              window.minimalSizeY, most.height);
  m_position = {across.position, down.position};
  m_size = {across.size, down.size};
}

void MWindowDrag::ApplyFrame() {
  // The host owns the place, so just the size is changed.
  if (m_window.flags.hostAttached) return m_window.SetSize(m_size);
  m_window.SetWindowRect(
      {m_position.x, m_position.y, m_position.x + m_size.width - 1, m_position.y + m_size.height - 1});
}

void MWindowDrag::InvertFrame() {
  if (!ResizesLive()) System().DrawScreenFrame(m_position.x, m_position.y, m_size.width, m_size.height);
}
