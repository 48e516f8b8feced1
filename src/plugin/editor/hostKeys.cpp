/*
 * Turns a key from the host into the toolkit's events and sends them to the window. Text goes out
 * as a character, and letters, digits and the keys of the table also as a key going down or up.
 */
#include "plugin/editor/hostKeys.h"

#include "gui/controls/MControl.h"

namespace {

constexpr int32_t kPrintKey = 42, kHelpKey = 47;

bool IsDigit(int32_t character) { return character >= '0' && character <= '9'; }
int32_t ToCapital(int32_t character) {
  return character >= 'a' && character <= 'z' ? character - 'a' + 'A' : character;
}

}  // namespace

// Several codes may share a key: 4 and 19 both give VK_RETURN.
int32_t TranslateVirtualKey(int32_t virtualKey) {
  static constexpr std::pair<int32_t, int32_t> kKeys[] = {
      {1, VK_BACK},    {2, VK_TAB},     {4, VK_RETURN},  {6, VK_ESCAPE},  {7, VK_SPACE},  {8, VK_NEXT},   {9, VK_END},
      {10, VK_HOME},   {11, VK_LEFT},   {12, VK_UP},     {13, VK_RIGHT},  {14, VK_DOWN},  {15, VK_PRIOR}, {16, VK_NEXT},
      {18, kPrintKey}, {19, VK_RETURN}, {21, VK_INSERT}, {22, VK_DELETE}, {23, kHelpKey},
  };
  for (const auto& [theirs, ours] : kKeys) {
    if (theirs == virtualKey) return ours;
  }
  return 0;
}

bool ProcessVSTKeyDown(bool down, int32_t virtualKey, int32_t character, MControl& window) {
  const MPoint mouse = window.GetMousePosition();
  const MSystemEvent state = {.x = mouse.x, .y = mouse.y, .modifiers = GetInputState()};
  int32_t key = character == 0 ? TranslateVirtualKey(virtualKey) : 0;
  // Space is treated as text from here on, so it is sent as a character and not as a key.
  if (key == VK_SPACE) character = ' ';

  bool isTaken = false;
  if (character != 0) {
    // Applies Shift by the US layout: '1' becomes '!' and 'a' becomes 'A'.
    if (state.HasShift()) character = IsDigit(character) ? ")!@#$%^&*("[character - '0'] : ToCapital(character);
    MSystemEvent typed = state;
    typed.type = MSystemEvent::Character;
    typed.character = character;
    isTaken = down && window.DispatchEvent(typed);
    key = ToCapital(character);
    if (!IsDigit(key) && (key < 'A' || key > 'Z')) key = 0;
  }
  if (key == 0) return isTaken;
  MSystemEvent pressed = state;
  pressed.type = down ? MSystemEvent::KeyDown : MSystemEvent::KeyUp;
  pressed.key = key;
  // The key is sent even if the character was taken, hence the dispatch in front of the `||`.
  return window.DispatchEvent(pressed) || isTaken;
}
