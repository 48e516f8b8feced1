// Finds a pleasant shape for a control that can trade width for height, such as the text of a message.
#include <algorithm>

#include "gui/controls/MControl.h"
#include "gui/style/MStyle.h"

MSize MControl::AdaptPlasticSize(MSize size) {
  flags.plastic = true;
  const auto heightAt = [this](int32_t width) { return ComputePlasticSize(MPlasticGiven::Width, width); };

  const MRect screen = GetScreenWorkArea();
  const double ratio = static_cast<double>(screen.Width()) / std::max(screen.Height(), 1) * aspectFactor;

  // The rest of the screen is for what stands around the control. A word that is longer still, a path say, is broken.
  int32_t wide = std::max(size.width, GetStyle().GetInnerSize(*this, false, screen.Width() * 3 / 4));
  int32_t narrow = std::min(std::max(size.width, GetMinimalContentSize().width), wide);
  // The narrowest shape that is as flat as the screen.
  while (narrow < wide) {
    const int32_t between = narrow + (wide - narrow) / 2;
    if (between < ratio * heightAt(between)) {
      narrow = between + 1;
    } else {
      wide = between;
    }
  }
  const int32_t height = heightAt(wide);

  flags.plastic = false;
  return {wide, std::max(size.height, height)};
}
