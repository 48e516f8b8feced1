#pragma once

class MControl;

// Asks before settings are lost, unless the user has switched such questions off. False also when the owner has gone
// meanwhile.
bool ConfirmReset(const char* question, MControl& owner);
