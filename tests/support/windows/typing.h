// Types texts into edits and text dialogs, for the user of a Desktop.
//
//   AnswerTextDialog(*this, "Warm vocals");  // before the click that opens a modal one
//   TypeValue(*this, knob, "-6 dB");
#pragma once

#include "support/windows/Desktop.h"

// Clicks the edit, and types the text in place of what it holds.
void ReplaceText(Desktop& desktop, MControl& edit, const MString& text);

// Types the text into the dialog on top, and confirms it.
void FillTextDialog(Desktop& desktop, const MString& text);
// The same, for the next modal window.
void AnswerTextDialog(Desktop& desktop, const MString& text);

// Opens the entry dialog of a knob, a tracker or their like with Shift and a click, and fills it.
void TypeValue(Desktop& desktop, Spot valueControl, const MString& text);
