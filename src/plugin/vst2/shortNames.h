// Names of parameters for an interface that has little room for them. Some hosts keep values by name, so no two may be
// alike, and they must stay as they are from version to version.
#pragma once

#include <vector>

#include "core/text/MString.h"

class MAudioPlugin;

// One for each parameter: its name cut to `length` where that tells it from all others, else the plug-in's
// abbreviation, and where even that doesn't, with the parameter's number at its end.
std::vector<MString> MakeShortNames(MAudioPlugin& plugin, int32_t length);
