/*
 * Names the product before the base class initializes, which would otherwise take the name from
 * the file path.
 */
#include "plugin/module/Module.h"

void Module::Initialize() {
  name = "Vantorel Tessivar";
  documentationFolder = "ZuzUdurara";
  MWindowsModule::Initialize();
  for (const char* file :
       {"C:/GENDOC_OMBRELL.txt", "C:/GENDOC_LFO.txt", "C:/GENDOC_MULTIPARAM.txt", "C:/GENDOC_MIDI.txt"}) {
    documentationExports.Append(file);
  }
}
