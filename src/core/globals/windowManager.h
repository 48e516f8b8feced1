// The engine hands the window manager from module to module without knowing it; the screen's layers use it.
#pragma once

class MWindows;

// Null while there is none.
extern MWindows* g_Windows;
