#include "widgets/InstallWidgets.h"

#include "gui/MGuiServices.h"
#include "gui/xml/MXmlLoader.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/buttons/MRepeaterButton.h"
#include "widgets/dialogs/messages.h"
#include "widgets/labels/MStatic.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

void InstallServices() {
  g_GuiServices.addLabel = [](MControl& parent, const MString& name,
                              const MContentDataRef& content) -> MControlContent& {
    return parent.Add<MStatic>(name, content);
  };
  g_GuiServices.askQuestion = [](MControl* owner, const MString& question) {
    return AskQuestion(question, owner, MDefaultYes);
  };
}

void RegisterElements() {
  // Labels
  MXmlLoader::RegisterControl<MStatic>("static");
  MXmlLoader::RegisterControl<MStaticMultiLine>("multilinestatic");

  // Buttons
  MXmlLoader::RegisterControl<MButton>("button");
  MXmlLoader::RegisterControl<MRepeaterButton>("repeaterbutton");
  MXmlLoader::RegisterControl<MCheckBox>("checkbox");

  // Scrolling and dividing
  MXmlLoader::RegisterControl<MScrollBar>("scrollbar", MOrientation::Vertical);
}

}  // namespace

void InstallWidgets() {
  InstallServices();
  RegisterElements();
}
