// Asks for a note to the maker, and for an address to answer to. Show it modally over its owner; after Ok, call
// SendNote.
#pragma once

#include "gui/content/MContentDataRef.h"
#include "gui/controls/MWindow.h"
#include "io/net/submission.h"

class MEdit;
class MMultiLineEdit;

class MNoteWindow final : public MWindow {
 public:
  // Without a title it takes its usual one. The information may be null.
  MNoteWindow(MControl* ownerControl, const MString& windowName, const MString& title, const MContentDataRef& info);

  MString GetEmail() const;
  MString GetText() const;
  // Throws for an empty note, and when the service doesn't take it. Answers as WaitForMaker does. What couldn't be sent
  // is there when the window opens again.
  [[nodiscard]] bool SendNote(const MSubmissionTarget& target);

 private:
  MEdit* m_email;
  MMultiLineEdit* m_text;
};
