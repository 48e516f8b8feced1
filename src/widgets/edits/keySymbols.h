// The small pictures on the button that opens the on-screen keyboard, and on two of its keys.
#pragma once

class MAlphaMask;
class MControl;

enum class MKeySymbol { Keyboard, Enter, Backspace };

// In the size for the zoom of the control's style. It lives as long as the program. Window thread only.
const MAlphaMask& GetKeySymbol(MKeySymbol symbol, const MControl& shownIn);
