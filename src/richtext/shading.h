// How rich text varies the style's colours.
#pragma once

#include "graphics/drawer/MDrawer.h"

// Light becomes dark; the hue stays.
MColor InvertBrightness(MColor color);

// The colour at the top and the bottom, and a shade of it in the middle.
void FillShaded(MDrawer& drawer, const MRect& rect, MColor color);
