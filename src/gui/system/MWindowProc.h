#pragma once

#include "platform/windows/messages.h"

// The procedure of all windows of controls. It turns input into MSystemEvent records for the window's control, paints,
// and carries out what other threads have posted. Never throws.
LRESULT MWindowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
