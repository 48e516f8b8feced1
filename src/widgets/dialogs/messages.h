// The modal message boxes. They return when the user has answered; other code runs meanwhile, and may delete the caller
// (see MLifeGuard). The owner is any control of the window that asks, or null. Without a title a box takes its usual
// one.
//
//   ShowErrorMessage(Translate("You have to select a file."), this);
//   if (!AskQuestion(Translate("Delete the preset?"), this)) return;
#pragma once

#include "gui/content/MContentDataRef.h"

class MControl;
class MException;

void ShowInformationMessage(const MContentDataRef& message, MControl* owner, const MString& title = {});

void ShowErrorMessage(const MContentDataRef& message, MControl* owner, const MString& title = {});
void ShowErrorMessage(const MException& error, MControl* owner, const MString& title = {});

// The answer that Enter gives.
enum MDefaultAnswer : bool { MDefaultNo = false, MDefaultYes = true };

// True for "Yes" alone. Escape doesn't close this box.
bool AskQuestion(const MContentDataRef& message, MControl* owner, bool yesIsDefault = MDefaultNo,
                 const MString& title = {});
