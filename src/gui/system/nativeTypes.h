// Between the toolkit's texts and rectangles and those of the platform.
#pragma once

#include <string>

#include "core/text/MString.h"
#include "graphics/MBitmap.h"
#include "platform/windows/types.h"

inline std::u16string ToNativeText(const MString& text) {
  std::u16string units(text.Length(), 0);
  for (int32_t i = 0; i < text.Length(); ++i) units[i] = text[i];
  return units;
}
inline MString FromNativeText(const std::u16string& units) {
  return MString::FromUnits(units.data(), static_cast<int32_t>(units.size()));
}

inline RECT ToNativeRect(const MRect& rect) { return {rect.left, rect.top, rect.right + 1, rect.bottom + 1}; }
inline MRect FromNativeRect(const RECT& rect) { return {rect.left, rect.top, rect.right - 1, rect.bottom - 1}; }

// Of a bitmap without a palette.
inline PixelView ViewPixels(const MBitmap& bitmap) {
  return {reinterpret_cast<const uint32_t*>(bitmap.GetRow(0)), bitmap.GetWidth(), bitmap.GetHeight()};
}
