// The small pictures on the button that opens the on-screen keyboard, and on two of its keys.
#pragma once

class MAlphaMask;

enum class MKeySymbol { Keyboard, Enter, Backspace };

// It lives as long as the program.
const MAlphaMask& GetKeySymbol(MKeySymbol symbol);
