/*
 * Passes a help section and its built-in text to MEffectEditor's loader and shows the result.
 */
#include "modulation/editor/MModulationWindow.h"

#include "modulation/editor/MEffectEditor.h"

void MModulationWindow::LoadHelp(const MString& section, const char* builtIn) {
  SetHelpText(MEffectEditor::LoadDocumentation(section, builtIn));
}
