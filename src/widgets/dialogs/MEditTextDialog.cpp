#include "widgets/dialogs/MEditTextDialog.h"

#include "core/text/Translate.h"
#include "gui/controls/MWindowData.h"
#include "gui/layouts/layouts.h"
#include "gui/system/MWindows.h"
#include "widgets/buttons/MButton.h"
#include "widgets/edits/MKeyboardControl.h"
#include "widgets/edits/MMultiLineEdit.h"
#include "widgets/labels/MStatic.h"

namespace {

constexpr char16_t kPasswordDot = 0x25CF;

}  // namespace

MEditTextDialog::MEditTextDialog(MControl* ownerControl, const MContentDataRef& prompt, const MString& text,
                                 const MTextDialogOptions& options)
    : MControl(nullptr, options.multiLine ? "EditDialogMultiLine" : "EditDialog") {
  CreateWindow(ownerControl, options.title);
  SetSize({GetScreenWorkArea().Width() / 4, 1});
  SaveOnlyPlacement();
  if (options.multiLine) flags.closeOnFocusLoss = false;  // what has been typed outlasts a look at the host
  flags.autoDetectMinimalSize = false;
  if (options.title.IsEmpty()) {
    captionType = MCaptionType::None;
    flags.claimsClicks = false;
  }

  auto& buttons = AddLayout<MLayoutBottom>();
  options.multiLine ? AddMultiLineForm(prompt, text, options.filter) : AddSingleLineForm(prompt, text, options.filter);
  m_editor->SetLayoutBorder(5, 5);
  m_editor->SetHelpText(Translate("<name>Text</name> is where you type what the window asks for."));
  if (options.password) m_editor->maskCharacter = kPasswordDot;

  auto& ok = buttons.Add<MButton>("Ok", MStdButton::Ok);
  ok.SetContent(MStdIcon::Ok);
  ok.SetDefaultButton();
  if (options.withCancel) buttons.Add<MButton>("Cancel", MStdButton::Cancel).SetContent(MStdIcon::Cancel);
  m_editor->SetFocus();
}

MControl& MEditTextDialog::AddPrompt(const MContentDataRef& prompt) {
  auto& info = Add<MStatic>("Info", prompt);
  info.SetLayoutBorder(5, 10);
  return info;
}

void MEditTextDialog::AddSingleLineForm(const MContentDataRef& prompt, const MString& text,
                                        const MCharFilter::Interface* filter) {
  if (!prompt->IsEmpty()) SetClientControl(&AddPrompt(prompt));
  m_editor = &Add<MEdit>("Editor", text);
  m_editor->SetFilter(filter);
  m_editor->SetSelection(0, kUnlimited);
  AddLayout<MLayoutBottom>().AddControl(m_editor->CreateKeyboard(*this));
  AddLayout<MLayoutBottom>().AddControl(*m_editor);
}

void MEditTextDialog::AddMultiLineForm(const MContentDataRef& prompt, const MString& text,
                                       const MCharFilter::Interface* filter) {
  auto& column = AddLayout<MLayoutVertical>();
  if (!prompt->IsEmpty()) {
    MControl& info = AddPrompt(prompt);
    info.layoutRatioY = 0;
    column.AddControl(info);
  }
  m_editor = &column.Add<MMultiLineEdit>("Editor", text);
  m_editor->SetFilter(filter);
  m_editor->SetMinClientSize(200, 200);
  MControl& keyboard = m_editor->CreateKeyboard(*this);
  keyboard.layoutRatioY = 0;
  column.AddControl(keyboard);
}

void MEditTextDialog::OnClose() {
  const MLifeGuard alive(*this);
  MControl::OnClose();
  if (alive && GetWindowData().modalResult == MModalValue::Ok) textEvent.Raise({nullptr, this, m_editor->GetText()});
}

bool AskForText(const MContentDataRef& prompt, MString& text, MControl* owner, const MTextDialogOptions& options) {
  const MGlobalCursorGuard cursor(MWindows::kNoCursor);
  MEditTextDialog dialog(owner, prompt, text, options);
  if (dialog.ShowModal(kKeepOwner) != MModalValue::Ok) return false;
  text = dialog.GetEditor().GetText();
  return true;
}

std::unique_ptr<MEditTextDialog> AskForTextModeless(const MContentDataRef& prompt, const MString& text,
                                                    MTextHandler onText, MControl* owner,
                                                    const MTextDialogOptions& options) {
  const MGlobalCursorGuard cursor(MWindows::kNoCursor);
  auto dialog = std::make_unique<MEditTextDialog>(owner, prompt, text, options);
  dialog->textEvent.Connect(dialog.get(),
                            [onText = std::move(onText)](MOnStringParams* params) { onText(params->text); });
  dialog->Show(kKeepOwner);
  return dialog;
}

std::unique_ptr<MEditTextDialog> AskForMultiLineTextModeless(const MContentDataRef& prompt, const MString& text,
                                                             MTextHandler onText, MControl* owner,
                                                             MTextDialogOptions options) {
  options.multiLine = true;
  return AskForTextModeless(prompt, text, std::move(onText), owner, options);
}
