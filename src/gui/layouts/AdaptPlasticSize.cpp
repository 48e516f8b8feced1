// Finds a pleasant shape for a control that can trade width for height, such as a page of help.
#include <algorithm>

#include "core/rounding.h"
#include "gui/controls/MControl.h"
#include "gui/style/MStyle.h"

namespace {

constexpr int32_t kRounds = 4;

// By what factor a size misses the ratio of width to height: 1 when it has it.
double GetDistortion(MSize size, double ratio) {
  const double factor = size.height * ratio / std::max(size.width, 1);
  return factor < 1 ? 1 / factor : factor;
}

}  // namespace

MSize MControl::AdaptPlasticSize(MSize size) {
  const MWindowWriteLock lock(*this);
  flags.plastic = true;
  const auto fitTo = [this](int32_t width) {
    const int32_t height = ComputePlasticSize(MPlasticGiven::Width, width);
    return MSize{ComputePlasticSize(MPlasticGiven::Height, height), height};
  };

  const MRect screen = GetMonitorWorkArea(root);
  const double ratio = static_cast<double>(screen.Width()) / std::max(screen.Height(), 1) * aspectFactor;

  // The search starts with the narrowest and the widest shape, and replaces the worse of the two by one between them.
  MSize narrow = {std::max(size.width, GetMinimalContentSize().width), 0};
  narrow.height = ComputePlasticSize(MPlasticGiven::Width, narrow.width);
  MSize wide = fitTo(GetStyle().GetInnerSize(*this, false, screen.Width()));
  for (int32_t round = 0; round < kRounds; ++round) {
    MSize between = fitTo(static_cast<int32_t>(RoundHalfUp(ratio * (narrow.height + wide.height)) / 2));
    if (between.width == narrow.width || between.width == wide.width) between = fitTo((narrow.width + wide.width) / 2);
    (GetDistortion(wide, ratio) < GetDistortion(narrow, ratio) ? narrow : wide) = between;
  }

  flags.plastic = false;
  return {std::max(size.width, wide.width), std::max(size.height, wide.height)};
}
