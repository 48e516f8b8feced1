#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "platform/windows/messages.h"

// The procedure of all windows of controls. It turns input into MSystemEvent records for the window's control, paints,
// and carries out what other threads have posted. Never throws.
LRESULT MWindowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);

// Tells whether the user is doing something: true before any control sees what he does with the mouse or the keyboard,
// and when he has answered a dialog; false when no button is held and everything that came of it is done.
extern MEvent<MOnItemParams<bool>> g_HandEvent;
void RaiseHand();
void RestHand();  // for the message loops, behind the events
