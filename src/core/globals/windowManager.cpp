#include "core/globals/windowManager.h"

MWindows* g_Windows = nullptr;
