// Puts the help page of a control together, from what MControl::FillHelp tells:
//
//   info          the control's own help text
//   controlname   for kinds of controls with built-in help: what the kind is called,
//   control       what it is for,
//   controlitem   and, as sub-items, the ways to use it
#pragma once

#include "core/text/MString.h"

class MControl;

struct MHelpPage {
  MControl* control;  // whose page it is: the one that was asked about, or the parent whose help that one uses
  MString markup;     // empty when there is nothing to tell
};

MHelpPage BuildHelpPage(MControl& control);

// The help texts of the control's caption buttons and children, each as a paragraph.
MString CollectSubHelp(MControl& control);
