// Presets that are nothing but colours, and are shown as such. The widgets know no preset library: the layer that has
// one enters the function that adds its buttons to a caption. Without it there are no such buttons.
#pragma once

#include <functional>
#include <vector>

#include "core/text/MString.h"
#include "graphics/geometry.h"

class MControl;
class MXMLItem;

struct MSwatchPresets {
  MString library;                  // its prefix
  std::vector<MString> attributes;  // of a preset, one for each colour
  MSize swatchSize;                 // before the style's zoom
  bool random = false;              // has a "Random" button
  std::function<void(MXMLItem& preset)> store;
  std::function<void(const MXMLItem& preset)> load;
};

using MAddSwatchPresetBar = void (*)(MControl& captioned, MSwatchPresets presets);
inline constinit MAddSwatchPresetBar g_AddSwatchPresetBar = nullptr;
