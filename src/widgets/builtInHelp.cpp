#include "widgets/builtInHelp.h"

#include "core/text/Translate.h"
#include "io/xml/MXMLItem.h"

void AddBuiltInHelp(MXMLItem& help, const char* name, const char* description,
                    std::initializer_list<const char*> usage) {
  help.SetAttribute("controlname", Translate(name));
  help.SetAttribute("control", Translate(description));
  AddUsageHelp(help, usage);
}

void AddUsageHelp(MXMLItem& help, std::initializer_list<const char*> usage) {
  for (const char* line : usage) {
    if (line) help.AddSubItem("controlitem")->text = Translate(line);
  }
}
