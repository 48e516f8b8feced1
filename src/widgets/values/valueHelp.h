// What the help says about the use of each kind of value control. Typing is mentioned only where it is allowed.
#pragma once

class MXMLItem;

void AddTrackerHelp(MXMLItem& help, bool textEntry);
void AddIntervalTrackerHelp(MXMLItem& help, bool textEntry);
void AddKnobHelp(MXMLItem& help, bool textEntry);
void AddValueButtonHelp(MXMLItem& help, bool textEntry);
void AddArrowSliderHelp(MXMLItem& help, bool textEntry);
void AddSwitcherHelp(MXMLItem& help);
