/*
 * Replaces what an edit or a text dialog holds by selecting all of it and typing over the
 * selection, through the keys and clicks of a Desktop.
 */
#include "support/windows/typing.h"

#include "widgets/dialogs/MEditTextDialog.h"

namespace {

void TypeInstead(Desktop& desktop, const MString& text) {
  desktop.PressKey('A', MModifierCtrl);
  // Typing an empty text would press no key and leave the old one standing, so the selection is
  // deleted instead.
  text.IsEmpty() ? desktop.PressKey(VK_DELETE) : desktop.Type(text);
}

}  // namespace

void ReplaceText(Desktop& desktop, MControl& edit, const MString& text) {
  desktop.Click({edit, edit.clientRect.left, edit.clientRect.top});
  TypeInstead(desktop, text);
}

void FillTextDialog(Desktop& desktop, const MString& text) {
  auto* dialog = dynamic_cast<MEditTextDialog*>(&desktop.TopWindow());
  if (!dialog)
    throw std::runtime_error("The window on top asks for no text:\n" + Desktop::Describe(desktop.TopWindow()));
  TypeInstead(desktop, text);
  desktop.Click(Desktop::Find(*dialog, "Ok"));
}

void AnswerTextDialog(Desktop& desktop, const MString& text) {
  // The text is copied because the callback outlives this call.
  desktop.WhenModal([&desktop, text](MControl&) { FillTextDialog(desktop, text); });
}

void TypeValue(Desktop& desktop, Spot valueControl, const MString& text) {
  desktop.Click(valueControl, MModifierShift);
  FillTextDialog(desktop, text);
}
