// The number of a native window: one of ours, or one that a host hands over. 0 stands for none.
#pragma once

#include <cstdint>

using HWND = uintptr_t;
