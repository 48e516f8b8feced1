// Asks the author of a preset who he is, before it goes to the maker. Show it modally over its owner; after Ok, call
// SendPreset.
#pragma once

#include "gui/controls/MWindow.h"
#include "io/net/submission.h"

class MEdit;

class MNoteWindowWithAttachement final : public MWindow {
 public:
  // Without a title it takes its usual one.
  MNoteWindowWithAttachement(const MString& windowName, const MString& title);

  MPresetAuthor GetAuthor() const;
  // Leaves out what is empty.
  void StoreAuthor(MXMLItem& item) const;
  // Throws when the service doesn't take it. Answers as WaitForMaker does. Only then the notes are forgotten.
  [[nodiscard]] bool SendPreset(const MXMLItem& document, const MSubmissionTarget& target,
                                const MString& attachmentName);

 private:
  MEdit* AddEdit(const char* editName, const char* label);

  MEdit* m_name;
  MEdit* m_email;
  MEdit* m_website;
  MEdit* m_notes;
};
