#pragma once

#include <cstdint>

// The way in which a bar or a scale runs.
enum class MOrientation : int32_t { Horizontal = 1, Vertical = 2 };
