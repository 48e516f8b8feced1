#include "modulation/editor/MModulationWindow.h"

#include "gui/system/MWindows.h"
#include "io/files/MModuleData.h"

void MModulationWindow::LoadHelp(const MString& section) {
  if (const MModuleData* module = g_Windows->GetModule()) SetHelpText(module->LoadDocumentation(section));
}
