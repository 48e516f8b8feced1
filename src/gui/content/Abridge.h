// For names that users and their files give. A control is as large as its content, and its window grows with it.
#pragma once

#include "core/text/MString.h"

// Enough for every name that is meant as one, where a control has its row to itself.
constexpr int32_t kLongestShownName = 64;

// The first line, up to so many characters. Three dots tell that there is more.
MString Abridge(const MString& name, int32_t longest = kLongestShownName);
