/*
 * Divides measured pixels by the zoom in thousandths, rounding up: at 1500, 10 pixels give (10000
 * + 1499) / 1500 = 7.
 */
#include "widgets/unscale.h"

#include <algorithm>

#include "gui/style/MStyle.h"

namespace {

constexpr int32_t kUnit = 1000;

int32_t Unscale(int64_t pixels, int32_t scaledUnit) {
  // At least 1, against a division by zero.
  const int64_t zoom = std::max(1, scaledUnit);
  return static_cast<int32_t>((pixels * kUnit + zoom - 1) / zoom);
}

}  // namespace

int32_t UnscaleX(const MStyle& style, int32_t pixels) { return Unscale(pixels, style.ScaleX(kUnit)); }
int32_t UnscaleY(const MStyle& style, int32_t pixels) { return Unscale(pixels, style.ScaleY(kUnit)); }
