/*
 * Cuts a name at its first line break or at the limit, and marks the cut with dots.
 */
#include "gui/content/Abridge.h"

MString Abridge(const MString& name, int32_t longest) {
  int32_t length = 0;
  while (length < name.Length() && length < longest && name[length] != '\n' && name[length] != '\r') ++length;
  if (length == name.Length()) return name;
  // The loop ended before the end, so this character exists; a low surrogate here means its first
  // half was counted last and must go.
  const bool splitsPair = length > 0 && (name[length] & 0xFC00) == 0xDC00;
  return name.Mid(0, length - splitsPair) + "...";
}
