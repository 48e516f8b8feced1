// Keys that a host passes on to the editor, as both VST interfaces number them.
#pragma once

#include <cstdint>

class MControl;

// The toolkit's code for a key that has no character; 0 for one that it doesn't know.
int32_t TranslateVirtualKey(int32_t virtualKey);
// Sends the window the character and the key. Answers whether it took either.
bool ProcessVSTKeyDown(bool down, int32_t virtualKey, int32_t character, MControl& window);
