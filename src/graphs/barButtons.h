#pragma once

#include "widgets/buttons/MButton.h"

// A flat button in bold, for the bar along the top of a graph. It goes into the parent's last layout.
MButton& AddBarButton(MControl& parent, const MString& name, const MContentDataRef& content, const MString& help);
