/*
 * Shows a form for submitting the current settings as a preset, with optional details about the
 * author. GetAuthor gathers the four fields for both ways out: StoreAuthor writes them into an XML
 * item, and SendPreset submits them along with a document. After a successful submission the notes
 * are cleared and the window's state is saved.
 */
#include "product/editor/support/MNoteWindowWithAttachement.h"

#include "core/text/Translate.h"
#include "gui/controls/MWindowData.h"
#include "gui/layouts/layouts.h"
#include "io/xml/MXMLItem.h"
#include "product/editor/support/WaitForMaker.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/edits/MEdit.h"
#include "widgets/labels/MStatic.h"

namespace {

constexpr const char* kNotice =
    "If you click Ok, current settings will be sent to Vantorel. We can then make it public in the next version or "
    "even create a template from it. You can specify info about you, which may be seen by all users of the preset. "
    "Creators of good presets may be also awarded by software for free.";

}  // namespace

// An empty title gives the usual one. AddEdit has to come after the two-column grid is added, so
// that each label stands beside its field.
MNoteWindowWithAttachement::MNoteWindowWithAttachement(const MString& windowName, const MString& title)
    : MWindow(nullptr, windowName, title.IsEmpty() ? Translate("Submit preset") : title) {
  flags.closeOnFocusLoss = false;  // what has been typed outlasts a look at the host
  flags.adaptPassDone = false;
  auto& info = AddLayout<MLayoutTop>().Add<MStaticMultiLine>("info", Translate(kNotice));
  info.flags.plasticAdaptSize = true;
  info.minClientSizeX = 300;
  MOkCancelButtons::Create(*this);
  AddLayout<MLayoutOccupyBorder>(0, 8, 0, 8);
  AddLayout<MLayoutGrid>(2);
  m_name = AddEdit("name", "Name");
  m_email = AddEdit("email", "E-mail");
  m_website = AddEdit("www", "Website");
  m_notes = AddEdit("note", "Notes");
}

// Marks each field as not required, which agrees with StoreAuthor leaving out the empty ones.
MEdit* MNoteWindowWithAttachement::AddEdit(const char* editName, const char* label) {
  auto& edit = Add<MEdit>(editName);
  edit.hint = Translate("Not required");
  AddLabeledControl(Translate(label), edit);
  return &edit;
}

MPresetAuthor MNoteWindowWithAttachement::GetAuthor() const {
  // Filled by position, and all four values are texts, so swapping two of them would go unnoticed
  // by the compiler.
  return {m_name->GetText(), m_email->GetText(), m_website->GetText(), m_notes->GetText()};
}

// Empty fields are skipped, so whatever the item already holds for them stays. The notes become
// the text of the item, while the other three become attributes.
void MNoteWindowWithAttachement::StoreAuthor(MXMLItem& item) const {
  const MPresetAuthor author = GetAuthor();
  if (!author.name.IsEmpty()) item.SetAttribute("Name", author.name);
  if (!author.email.IsEmpty()) item.SetAttribute("Email", author.email);
  if (!author.website.IsEmpty()) item.SetAttribute("WWW", author.website);
  if (!author.notes.IsEmpty()) item.text = author.notes;
}

bool MNoteWindowWithAttachement::SendPreset(const MXMLItem& document, const MSubmissionTarget& target,
                                            const MString& attachmentName) {
  // Everything is captured by value, the document included, and the fields are read right here.
  // The job thus depends neither on the controls nor on the caller's arguments.
  const auto submit = [=, author = GetAuthor()] { SubmitPreset(target, document, attachmentName, author); };
  // The owner is dereferenced, so the window must have one by now, although the constructor passes
  // none. Unless the submission succeeds, the fields are left as typed.
  if (!WaitForMaker(*GetWindowData().owner, submit)) return false;
  // Only the notes belong to the single preset. Name, e-mail and website describe the author and
  // stay filled in for the next submission.
  m_notes->SetText({});
  SaveWindowState();
  return true;
}
