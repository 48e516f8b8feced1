// Where an object stands in its line of rich text.
#pragma once

#include "values/Enumerations.h"

// Where an object stands in its line of rich text.
enum class MHorizontalObjectLayout : int32_t { Left, Center, Right };
MEMBER_NAMES(MHorizontalObjectLayout, "Left", "Center", "Right");

// The same for its height.
enum class MVerticalObjectLayout : int32_t { Top, Center, Bottom };
MEMBER_NAMES(MVerticalObjectLayout, "Top", "Center", "Bottom");
