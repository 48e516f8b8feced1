#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "platform/windows/messages.h"

// The procedure of all windows of controls. It turns input into MSystemEvent records for the window's control, paints,
// and carries out what other threads have posted. Never throws.
LRESULT MWindowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);

// Tells whether the user's hand is on a button of the mouse. It is raised before any control sees the press, and posted
// behind the changes that the hand has made when no button is held any more.
extern MEvent<MOnItemParams<bool>> g_HandEvent;
