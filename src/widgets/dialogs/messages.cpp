/*
 * Each call builds a box on the stack, runs it modally and returns when it closes. The functions
 * differ in picture, usual title and buttons, and share Run, whose result matters only to
 * AskQuestion.
 */
#include "widgets/dialogs/messages.h"

#include "core/text/Translate.h"
#include "gui/system/MWindows.h"
#include "widgets/dialogs/MMessageDialogWindow.h"

namespace {

// The usual title comes untranslated, and is looked up only when the caller gives none.
MString ChooseTitle(const MString& title, const char* usual) { return title.Length() > 0 ? title : Translate(usual); }

// A busy cursor would tell the user to wait, while the box waits for the user.
MModalValue Run(MMessageDialogWindow& box) {
  const MGlobalCursorGuard cursor(MWindows::kNoCursor);
  return box.ShowModal(kKeepOwner);
}

}  // namespace

void ShowInformationMessage(const MContentDataRef& message, MControl* owner, const MString& title) {
  MMessageDialogWindow box(owner, ChooseTitle(title, "Information"), message, MStdBitmap::Notice,
                           {{MStdIcon::Ok, MModalValue::Ok}});
  Run(box);
}

void ShowErrorMessage(const MContentDataRef& message, MControl* owner, const MString& title) {
  MMessageDialogWindow box(owner, ChooseTitle(title, "Error"), message, MStdBitmap::Exclamation,
                           {{{Translate("Close"), MStdIcon::Close}, MModalValue::Ok}});
  Run(box);
}

void ShowErrorMessage(const MException& error, MControl* owner, const MString& title) {
  ShowErrorMessage(error.GetMessage(), owner, title);
}

bool AskQuestion(const MContentDataRef& message, MControl* owner, bool yesIsDefault, const MString& title) {
  // The last argument is the index of the default button, so the order of the two matters: 0 is
  // Yes, 1 is No.
  MMessageDialogWindow box(
      owner, ChooseTitle(title, "Question"), message, MStdBitmap::Question,
      {{{Translate("Yes"), MStdIcon::Ok}, MModalValue::Yes}, {{Translate("No"), MStdIcon::Close}, MModalValue::No}},
      yesIsDefault ? 0 : 1);
  box.flags.closeOnEscape = false;
  return Run(box) == MModalValue::Yes;
}
