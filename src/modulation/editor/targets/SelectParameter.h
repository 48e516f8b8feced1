// Lets the user pick one of the plug-in's parameters from folders that follow their IDs: "LFO 1 - Follower - Attack".
#pragma once

#include <cstdint>

class MAudioPlugin;
class MControl;

// Modal. Answers the parameter's number; -1 when the user cancels, or the owner has been deleted meanwhile. Throws when
// the current one is no parameter.
int32_t SelectParameter(MAudioPlugin& plugin, MControl& owner, int32_t current);
