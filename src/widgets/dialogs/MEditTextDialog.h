// The small window that asks for a text: a prompt, an edit, the on-screen keyboard, Ok and Cancel.
//
//   MString name = preset.name;
//   if (AskForText(Translate("Enter new name"), name, this)) ...
//
// The owner is any control of the window that asks, or null.
#pragma once

#include <functional>

#include "core/text/MCharFilter.h"
#include "gui/content/MContentDataRef.h"
#include "gui/controls/MControl.h"

class MEdit;

struct MTextDialogOptions {
  bool withCancel = true;
  MString title = {};  // without one the window has no caption, and is moved by its background
  const MCharFilter::Interface* filter = &MCharFilter::AllFilter;
  bool password = false;
  bool multiLine = false;
};

class MEditTextDialog : public MControl {
 public:
  MEditTextDialog(MControl* ownerControl, const MContentDataRef& prompt, const MString& text,
                  const MTextDialogOptions& options = {});

  // Raised when a dialog that is not modal is closed with Ok.
  MEvent<MOnStringParams> textEvent;

  MEdit& GetEditor() const { return *m_editor; }

  void OnClose() override;

 private:
  void AddSingleLineForm(const MContentDataRef& prompt, const MString& text, const MCharFilter::Interface* filter);
  void AddMultiLineForm(const MContentDataRef& prompt, const MString& text, const MCharFilter::Interface* filter);
  MControl& AddPrompt(const MContentDataRef& prompt);

  MEdit* m_editor = nullptr;
};

// Modal: other code runs meanwhile, and may delete the caller (see MLifeGuard). Only Ok changes the text, and answers
// true.
bool AskForText(const MContentDataRef& prompt, MString& text, MControl* owner, const MTextDialogOptions& options = {});

// These return at once, and call the handler for Ok. Closing only hides the dialog: keep it until the next one opens.
using MTextHandler = std::function<void(const MString& text)>;
[[nodiscard]] std::unique_ptr<MEditTextDialog> AskForTextModeless(const MContentDataRef& prompt, const MString& text,
                                                                  MTextHandler onText, MControl* owner,
                                                                  const MTextDialogOptions& options = {});
[[nodiscard]] std::unique_ptr<MEditTextDialog> AskForMultiLineTextModeless(const MContentDataRef& prompt,
                                                                           const MString& text, MTextHandler onText,
                                                                           MControl* owner,
                                                                           MTextDialogOptions options = {});
