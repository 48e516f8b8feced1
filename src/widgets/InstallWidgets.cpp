#include "widgets/InstallWidgets.h"

#include "core/text/Translate.h"
#include "gui/MGuiServices.h"
#include "gui/controls/MWindowData.h"
#include "gui/xml/MXmlLoader.h"
#include "richtext/MSTMLContent.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/buttons/MRepeaterButton.h"
#include "widgets/captions/ControlCaptionInstance.h"
#include "widgets/colors/MColorButton.h"
#include "widgets/colors/MColorEditor.h"
#include "widgets/colors/MStyleConfiguration.h"
#include "widgets/dialogs/MEditTextDialog.h"
#include "widgets/dialogs/messages.h"
#include "widgets/edits/MComboEdit.h"
#include "widgets/edits/MMultiLineEdit.h"
#include "widgets/files/MDirectoryTreeControl.h"
#include "widgets/files/MFileListBox.h"
#include "widgets/files/MFileSelector.h"
#include "widgets/help/helpCommands.h"
#include "widgets/labels/MProgressBar.h"
#include "widgets/labels/MStatic.h"
#include "widgets/lists/MListBox.h"
#include "widgets/menus/MMenuBar.h"
#include "widgets/scrolling/MScrollBar.h"
#include "widgets/scrolling/MScroller.h"
#include "widgets/scrolling/MSplitter.h"
#include "widgets/scrolling/MWindowScroller.h"
#include "widgets/scrolling/MZoomer.h"
#include "widgets/tabs/MTabSet.h"
#include "widgets/trees/MTreeControl.h"
#include "widgets/values/valueControls.h"
#include "widgets/values/valueMenu.h"

namespace {

std::unique_ptr<MControl> OpenValueEntry(MControlValue& control, bool secondValue) {
  const auto which = secondValue ? MControlValue::Which::Second : MControlValue::Which::First;
  return AskForTextModeless(
      Translate(secondValue ? "Enter new maximum value" : "Enter new value"), control.GetValue(which)->GetText(),
      [&control, which](const MString& text) { control.EnterText(text, which); }, &control);
}

void InstallServices() {
  g_GuiServices.createDefaultStyle = []() -> std::unique_ptr<MStyle> { return std::make_unique<MTexturedStyle>(); };
  InstallCaptionBars();
  InstallStyleConfiguration();
  g_GuiServices.parseRichText = ParseRichText;
  g_GuiServices.scrollTo = [](MControl& control) {
    for (MControl* around = control.parent; around; around = around->parent) {
      auto* scroller = dynamic_cast<MScroller*>(around);
      if (scroller && scroller->GetContainer().Contains(&control)) scroller->ScrollTo(control);
    }
    if (const auto& scrolling = control.GetWindowData().scrolling) scrolling->ScrollTo(control);
  };
  g_GuiServices.addWindowScrolling = [](MControl& window) -> std::unique_ptr<MWindowScrolling> {
    return std::make_unique<MWindowScroller>(window);
  };
  g_GuiServices.showHelp = ShowControlHelp;
  g_GuiServices.exportDocumentation = ExportDocumentation;
  g_GuiServices.saveScreenshot = SaveScreenshot;
  g_GuiServices.openValueMenu = OpenValueMenu;
  g_GuiServices.openValueEntry = OpenValueEntry;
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
  MXmlLoader::RegisterControl<MProgressBar>("progressbar", 0.0, 100.0);

  // Buttons
  MXmlLoader::RegisterControl<MButton>("button");
  MXmlLoader::RegisterControl<MRepeaterButton>("repeaterbutton");
  MXmlLoader::RegisterControl<MCheckBox>("checkbox");

  // Values
  MXmlLoader::RegisterControl<MTracker>("tracker");
  MXmlLoader::RegisterControl<MRotator>("rotator");
  MXmlLoader::RegisterControl<MKnob>("knob");
  MXmlLoader::RegisterControl<MSwitcher>("switcher");

  // Texts
  MXmlLoader::RegisterControl<MEdit>("edit", MString(), MEdit::WithKeyButton);
  MXmlLoader::RegisterControl<MMultiLineEdit>("multilineedit", MString(), MEdit::WithKeyButton);
  MXmlLoader::RegisterControl<MComboEdit>("comboedit");

  // Scrolling and dividing
  MXmlLoader::RegisterControl<MScrollBar>("scrollbar", MOrientation::Vertical);
  MXmlLoader::RegisterControl<MZoomer>("zoomer");
  MXmlLoader::RegisterControl<MSplitter>("splitter");
  MXmlLoader::RegisterControl<MTabSet>("tabset");

  // Lists, trees and menus
  MXmlLoader::RegisterControl<MListBox>("listbox");
  MXmlLoader::RegisterControl<MTreeControl>("treecontrol");
  MXmlLoader::RegisterControl<MMenuBar>("menubar");

  // Colours
  MXmlLoader::RegisterControl<MColorEditor>("coloreditor");
  MXmlLoader::RegisterControl<MColorSelectButton>("colorselectbutton");

  // Files
  MXmlLoader::RegisterControl<MDirectoryTreeControl>("directorytree");
  MXmlLoader::RegisterControl<MFileListBox>("filelistbox");
  MXmlLoader::RegisterControl<MFileSelector>("fileselector");
}

}  // namespace

void InstallWidgets() {
  InstallServices();
  RegisterElements();
}
