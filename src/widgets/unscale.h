// From pixels that were measured to the sizes that a control keeps, to which the style's zoom is applied later.
// Both round up.
#pragma once

#include <cstdint>

class MStyle;

int32_t UnscaleX(const MStyle& style, int32_t pixels);
int32_t UnscaleY(const MStyle& style, int32_t pixels);
