// What the items of a rich text need while they are measured or painted. It lives for one operation of the document.
#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

#include "graphics/drawer/MDrawer.h"
#include "values/MStyleSize.h"

class MSTML;

using MSTMLSize = MStyleSize;

struct MSTMLContext {
  static constexpr MStdFont kDefaultFont = MDrawer::kControlFont;
  static constexpr MStdColor kDefaultColor = static_cast<MStdColor>(-1);

  const MSTML& document;
  MDrawer& drawer;
  MStdFont defaultFont;
  MColor defaultColor;
  uint64_t pass;  // tells this operation from earlier ones, in which the style may have been another

  MFont* GetFont(MStdFont font) const { return drawer.GetFont(font == kDefaultFont ? defaultFont : font); }
  MColor GetColor(MStdColor color) const { return color == kDefaultColor ? defaultColor : drawer.GetColor(color); }

  // In pixels, for sizes that are no percentages.
  int32_t ResolveWidth(const MSTMLSize& size) const;
  int32_t ResolveHeight(const MSTMLSize& size) const;
};

// Markup may hold any number, and a width may be unlimited: sums are made in 64 bits and brought back by these.
constexpr int32_t kUnlimitedLength = std::numeric_limits<int32_t>::max();

constexpr int32_t ClampLength(int64_t length) {
  return static_cast<int32_t>(std::clamp<int64_t>(length, -kUnlimitedLength, kUnlimitedLength));
}

// Far beyond any screen, and small enough for drawers and layouts to calculate with.
constexpr int32_t ClampPixels(int64_t pixels) {
  constexpr int64_t kFarthest = 1 << 24;
  return static_cast<int32_t>(std::clamp(pixels, -kFarthest, kFarthest));
}

constexpr MRect ClampRect(int64_t left, int64_t top, int64_t right, int64_t bottom) {
  return {ClampPixels(left), ClampPixels(top), ClampPixels(right), ClampPixels(bottom)};
}

constexpr MRect InsetRect(const MRect& rect, int64_t inset) {
  return ClampRect(rect.left + inset, rect.top + inset, rect.right - inset, rect.bottom - inset);
}

constexpr int32_t PercentOf(int32_t length, int32_t percent) { return ClampLength(int64_t{length} * percent / 100); }

constexpr bool IsPercentage(const MSTMLSize& size) { return size.kind == MSTMLSize::Kind::Percentage; }
constexpr bool IsGiven(const MSTMLSize& size) { return size.number != 0 || size.kind == MSTMLSize::Kind::Metric; }
