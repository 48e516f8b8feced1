#pragma once

#include <initializer_list>

class MXMLItem;

// For the FillHelp of a widget: what its kind is called, what it is for, and a line for each way to use it. All of them
// are translated here. A null line is left out.
void AddBuiltInHelp(MXMLItem& help, const char* name, const char* description,
                    std::initializer_list<const char*> usage = {});
// Further lines, of a part of the widget.
void AddUsageHelp(MXMLItem& help, std::initializer_list<const char*> usage);
// A line that is only told of some controls of a kind.
inline const char* UsageIf(bool applies, const char* line) { return applies ? line : nullptr; }
