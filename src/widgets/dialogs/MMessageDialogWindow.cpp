#include "widgets/dialogs/MMessageDialogWindow.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "gui/layouts/MLayoutSide.h"
#include "widgets/buttons/MButton.h"
#include "widgets/labels/MStatic.h"
#include "widgets/unscale.h"

MMessageDialogWindow::MMessageDialogWindow(MControl* ownerControl, const MString& title, MContentDataRef message,
                                           const MContentDataRef& picture, std::initializer_list<Button> buttons,
                                           int32_t defaultButton)
    : MControl(nullptr, {}) {
  CreateWindow(ownerControl, title);
  const MRect screen = GetScreenWorkArea();
  SetSize({screen.Width() / 4, 1});
  flags.resizableX = flags.resizableY = false;
  flags.autoSaveState = false;
  flags.autoDetectMinimalSize = false;

  auto& image = Add<MStatic>("Image", picture);
  // The box is wider anyway, so a short text needn't be high.
  AddMessage(std::move(message), UnscaleX(GetStyle(), screen.Width() / 6));
  AddButtons(buttons, defaultButton);
  AddLayout<MLayoutLeft>().AddControl(image);
}

void MMessageDialogWindow::AddMessage(MContentDataRef message, int32_t minimalWidth) {
  MContentData& content = message.MakeUnique();
  content.alignment = MAlignment::CenterCenter;
  if (content.textFlags == MContentDataRef::kOneLine) content.textFlags = MContentDataRef::kWrapped;

  auto& text = Add<MStatic>("Info", std::move(message), MStatic::Stretched);
  text.flags.plasticAdaptSize = true;
  text.minClientSizeX = minimalWidth;
  text.SetLayoutBorder(10, 10);
  SetClientControl(&text);
}

void MMessageDialogWindow::AddButtons(std::initializer_list<Button> buttons, int32_t defaultButton) {
  auto& row = AddLayout<MLayoutBottom>();
  int32_t index = 0;
  for (const auto& [content, value] : buttons) {
    auto& button = row.Add<MButton>(Format("Button{0}", index), content);
    button.modalValue = value;
    button.SetHelpText(Translate("<name>Buttons</name> answer the message and close it."));
    if (index++ != defaultButton) continue;
    button.SetDefaultButton();
    button.SetFocus();
  }
}
