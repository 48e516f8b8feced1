#pragma once

class MString;

// Shows the text in a plain box that needs neither a style nor the window manager, and returns when the user has
// dismissed it. Without a display the text goes to the standard error. Any thread.
void ShowWarningMessage(const MString& text);
