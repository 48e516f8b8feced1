// The records that the window interface and its backends share.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/windows/HWND.h"
#include "platform/windows/keys.h"

struct POINT {
  int32_t x = 0;
  int32_t y = 0;

  bool operator==(const POINT&) const = default;
};

// Right and bottom are the first column and row outside.
struct RECT {
  int32_t left = 0;
  int32_t top = 0;
  int32_t right = 0;
  int32_t bottom = 0;

  int32_t Width() const { return right - left; }
  int32_t Height() const { return bottom - top; }
  bool IsEmpty() const { return right <= left || bottom <= top; }
  bool Contains(POINT point) const { return left <= point.x && point.x < right && top <= point.y && point.y < bottom; }
  RECT MovedTo(POINT corner) const { return {corner.x, corner.y, corner.x + Width(), corner.y + Height()}; }
  // What both have in common, and the smallest rectangle around both.
  RECT Intersect(const RECT& other) const;
  RECT Unite(const RECT& other) const;

  bool operator==(const RECT&) const = default;
};

// Which of the rectangles is nearest to the point. There is at least one.
size_t FindNearest(std::span<const RECT> rects, POINT point);

// Pixels that stay with their owner: blue, green, red and a byte that doesn't matter; rows from the top, without gaps.
struct PixelView {
  const uint32_t* pixels = nullptr;
  int32_t width = 0;
  int32_t height = 0;
};

// The picture of a mouse cursor. A pixel is 0xFFRRGGBB, or 0 where it is transparent.
struct CursorImage {
  int32_t width = 0;
  int32_t height = 0;
  POINT hotSpot;
  std::vector<uint32_t> pixels;
};

// The number of a cursor. 0 stands for the desktop's own.
using HCURSOR = uintptr_t;

// What the desktop is told about a window before it appears.
struct WindowRole {
  HWND owner = 0;        // it stays above this window, or above the host's window around it
  bool isPopup = false;  // a menu or the like: no window manager places it
};

constexpr int32_t kWheelNotch = 120;

enum class MouseButton { Left, Right, Middle };

// The buttons and modifier keys that are down.
enum KeyState : uint32_t {
  MK_LBUTTON = 1,
  MK_RBUTTON = 2,
  MK_SHIFT = 4,
  MK_CONTROL = 8,
  MK_MBUTTON = 0x10,
  MK_ALT = 0x20,
  MK_BUTTONS = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON,
};

constexpr uint32_t KeyStateOf(MouseButton button) {
  return button == MouseButton::Left ? MK_LBUTTON : button == MouseButton::Right ? MK_RBUTTON : MK_MBUTTON;
}

// 0 for a key that is no modifier.
constexpr uint32_t KeyStateOfKey(int32_t key) {
  return key == VK_SHIFT ? MK_SHIFT : key == VK_CONTROL ? MK_CONTROL : key == VK_MENU ? MK_ALT : 0u;
}
