#pragma once

#include "graphics/MColor.h"

class MDrawer;

// Graphs with a colour of their own have a deep one, which stands out on a light plot. For a style with dark plots this
// answers a bright colour of the same hue.
MColor GetReadableColor(MColor deep, MDrawer& drawer);
