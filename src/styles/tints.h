// How the user's main colours get into those of a style.
#pragma once

#include "graphics/MColor.h"

// Mixes the tint in, as bright as the colour is, and as much as it is opaque. The colour may keep its own saturation.
void TintColor(MColor& color, MColor tint, bool withSaturation);
