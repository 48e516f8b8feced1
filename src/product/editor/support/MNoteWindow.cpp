/*
 * Shows a form with an e-mail address and a note, and sends both on request. The constructor only
 * builds the controls; sending is a separate call to SendNote, which reads them, waits for the
 * submission over the window's owner, and empties the note once it has been sent.
 */
#include "product/editor/support/MNoteWindow.h"

#include "core/text/Translate.h"
#include "gui/controls/MWindowData.h"
#include "gui/layouts/layouts.h"
#include "product/editor/support/WaitForMaker.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/edits/MEdit.h"
#include "widgets/edits/MMultiLineEdit.h"
#include "widgets/labels/MStatic.h"

MNoteWindow::MNoteWindow(MControl* ownerControl, const MString& windowName, const MString& title,
                         const MContentDataRef& info)
    : MWindow(ownerControl, windowName, title.IsEmpty() ? Translate("Enter your note") : title) {
  flags.closeOnFocusLoss = false;  // what has been typed outlasts a look at the host
  flags.adaptPassDone = false;
  // The information is optional, and a null one adds no row at all.
  if (!info.IsNull()) AddLayout<MLayoutTop>().Add<MStaticMultiLine>("info", info).flags.plasticAdaptSize = true;
  m_email = &Add<MEdit>("email");
  m_email->SetHelpText(Translate("<name>E-mail</name> is the address to which you want to get the answer."));
  AddLayout<MLayoutGrid>(2);
  AddLabeledControl(Translate("E-mail"), *m_email);
  m_text = &AddClient<MMultiLineEdit>("text");
  m_text->SetHelpText(Translate("<name>Note</name> is what Vantorel will read."));
  m_text->SetMinClientSize(300, 300);
  MOkCancelButtons::Create(*this);
}

MString MNoteWindow::GetEmail() const { return m_email->GetText(); }

MString MNoteWindow::GetText() const { return m_text->GetText(); }

bool MNoteWindow::SendNote(const MSubmissionTarget& target) {
  // Copies the target and both texts into the job, so it doesn't read the controls when it runs.
  const auto submit = [target, note = GetText(), email = GetEmail()] { SubmitNote(target, note, email); };
  // The window needs an owner here, as the pointer is dereferenced. On a false answer, or an
  // exception, the lines below are skipped and the typed text stays.
  if (!WaitForMaker(*GetWindowData().owner, submit)) return false;
  // The emptied note must be saved as well, or the next window could bring back one that was
  // already sent. The e-mail address is kept for the next time.
  m_text->SetText({});
  SaveWindowState();
  return true;
}
