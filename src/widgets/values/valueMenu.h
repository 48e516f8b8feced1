// The menu from which the user picks one of a value's choices. Many choices that fall into groups by their first word
// ("Bus 1", "Bus 2" ... "Send 1" ...) are offered as buttons, with a column for each group.
#pragma once

#include <memory>

class MControl;
class MControlValue;

// For MControlValue::ShowValueMenu. A plain menu is answered while it is open, and the control keeps it. The window
// with the groups is modal: it has gone when this returns null.
std::unique_ptr<MControl> OpenValueMenu(MControlValue& control);
