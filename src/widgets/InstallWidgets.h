#pragma once

// Gives the toolkit what it needs of the layers above it (see MGuiServices), and teaches the XML loader the widgets.
// Call it on the window thread before the window manager is made; calling it again changes nothing.
void InstallWidgets();
