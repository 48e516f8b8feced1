// What F1 and the help button of a caption do. Controls reach these through MGuiServices. Each tells the user of its
// failures, and may run a modal window.
#pragma once

#include "gui/controls/MControlFlags.h"

class MControl;
class MString;

// The help page of the control. That there is none is only said to whoever asked with the caption's button.
void ShowControlHelp(MHelpMode mode, MControl& control);

// Writes the help of the window and all its controls as an HTML page with pictures. Answers whether it is complete.
bool GenerateDocumentation(MControl& window, const MString& path);
// The same, after asking for the file.
void ExportDocumentation(MControl& window);

// Saves what the window shows in "C:/", under the module's name and the first free number.
void SaveScreenshot(MControl& window);
