// The mouse moves a window or resizes it, from the press to the release: windows have no frame of the desktop's.
#pragma once

#include <cstdint>

#include "graphics/geometry.h"

class MControl;

class MWindowDrag {
 public:
  explicit MWindowDrag(MControl& window) : m_window(window) {}

  // The points are in the window's coordinates.
  void BeginResize(int32_t x, int32_t y, uint8_t edges);  // MEdges
  void BeginMove(int32_t x, int32_t y);
  void Follow(int32_t x, int32_t y);
  void End(int32_t x, int32_t y);
  // Leaves the window as it is.
  void Abandon();

 private:
  void ComputeFrame(int32_t x, int32_t y);
  void ApplyFrame();
  // Where windows aren't resized live: draws the outline on the screen, and takes it away again.
  void InvertFrame();

  MControl& m_window;
  uint8_t m_edges = 0;
  MPoint m_position;  // of the window that is resized; of one that is moved, the point that was grabbed
  MSize m_size;
};
