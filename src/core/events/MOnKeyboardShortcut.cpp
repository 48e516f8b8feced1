#include "core/events/MOnKeyboardShortcut.h"

#include <algorithm>

bool MOnKeyboardShortcut::PostKey(MEventProcessor* processor, MOnKeyboardShortcutParams params) {
  params.modifiers &= 0xF8;
  MEventLock lock;
  return Matches(params.key, params.modifiers, params.forDescendant) && Post(processor, params);
}

bool MOnKeyboardShortcut::Matches(int32_t key, uint8_t modifiers, bool descendant) const {
  return std::any_of(GetHandlers().begin(), GetHandlers().end(),
                     [&](const Record& record) { return record.GetShortcut().Matches(key, modifiers, descendant); });
}
