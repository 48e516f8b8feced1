// All layouts, for the code that builds a window.
#pragma once

#include "gui/layouts/MLayoutClient.h"
#include "gui/layouts/MLayoutCorner.h"
#include "gui/layouts/MLayoutGrid.h"
#include "gui/layouts/MLayoutOccupyBorder.h"
#include "gui/layouts/MLayoutSide.h"
#include "gui/layouts/MLayoutSwitch.h"
