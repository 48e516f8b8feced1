/*
 * Builds a button for each multiparameter, with a slider and a switch below it of which the one
 * that suits the mode is shown. A click on the button opens the multiparameter's editor or ends a
 * recording, while the learn button opens a menu that can also attach a MIDI controller or move
 * the multiparameter to another place. m_controls ties the slider and the switch to their values;
 * the captions and the choice between the two follow the editor's captionsEvent.
 */
#include "modulation/editor/multiparameters/MMultiParameterButtons.h"

#include "core/text/Translate.h"
#include "gui/content/Abridge.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/targets/learning.h"
#include "widgets/buttons/MButton.h"
#include "widgets/menus/MMenu.h"

namespace {

constexpr const char* kButtonHelp =
    "<name>Multiparameter button</name> displays settings of the multiparameter.<p>Use the right mouse button or the "
    "<img icon=Pencil> button to open the learning menu. <value>Learn</value> starts the learning mode, <value>Clear & "
    "learn</value> first deletes all associated parameters. Every parameter you touch is then associated with the "
    "multiparameter, together with the range you move it through. Click the multiparameter button to end the mode.";

constexpr const char* kValueHelp =
    "<name>Value</name> is the state of the multiparameter. Changing it moves all parameters that it controls.";

constexpr const char* kPencilHelp =
    "<name><img icon=Pencil> button</name> shows <reference>smart learn</reference> menu. You can also use right mouse "
    "button. In smart learn mode the multiparameter does not work and rather records your actions. Every automatable "
    "parameter you change is associated with the multiparameter, together with the interval of values you set."
    "<p><example>For example, enable the smart learn mode, move a frequency slider from 1Hz to 10Hz, and disable the "
    "mode by clicking on the button.</example><p>The menu also reorders the multiparameters, which is useful for "
    "active presets. That does not keep associations in which a multiparameter controls another one.";

// Indices count from zero and the shown numbers from one, so index 0 gets the number 1.
MString GetNumberedName(int32_t index) { return Translate("Multiparameter ") + MString::FromInt64(index + 1); }

}  // namespace

MMultiParameterButtons::MMultiParameterButtons(MControl* parentControl, const MString& rowName,
                                               MModulationEditor& editor)
    : MContainer(parentControl, rowName), m_editor(editor), m_modulation(editor.plugin.modulation), m_controls(editor) {
  flags.enableSaveState = false;
  auto& row = AddLayout<MLayoutTop>();
  for (MMultiParameter& multiParameter : m_modulation.multiParameters) AddButton(row, multiParameter);
  editor.captionsEvent.Connect(this, [this] { UpdateMultiParameterTabCaptions(); });
  // The event reports later changes only, so the first captions are set by hand. The loop has to
  // come before, as it fills m_tabs, which the update reads.
  UpdateMultiParameterTabCaptions();
  // By now AddButton has bound each slider and switch, so this first update reaches all of them.
  m_controls.UpdateMultiParameterControls();
}

void MMultiParameterButtons::AddButton(MLayout& row, MMultiParameter& multiParameter) {
  const int32_t index = multiParameter.GetIndex();
  // The control's name counts from zero, unlike the caption: the first button is "multiparam0".
  auto& button = row.Add<MButton>("multiparam" + MString::FromInt64(index), "",
                                  [this, &multiParameter] { OnButtonClick(multiParameter); });
  button.SetHelpText(Translate(kButtonHelp));
  button.flags.listedInParentHelp = index == 0;

  // Both editors exist from the start and share one place. UpdateMultiParameterTabCaptions picks
  // the visible one, so a change of mode needs no rebuilding.
  auto& editors = button.AddLayout<MLayoutBottom>().Add<MContainer>("Editors").AddLayout<MLayoutSwitch>();
  auto& slider = editors.Add<MTracker>("value");
  slider.SetHelpText(Translate(kValueHelp));
  slider.SetMinClientSize(100, 0);
  m_controls.BindValue(slider, multiParameter);
  auto& switchButton = editors.Add<MButton>("switch", MStdIcon::Enable);
  switchButton.SetHelpText(Translate(kValueHelp));
  m_controls.BindSwitch(switchButton, multiParameter);

  AddLearnButton(button, Translate(kPencilHelp), [this, &multiParameter] { OnLearnRequest(multiParameter); });
  // Stored under the multiparameter's own index, by which the caption update and the learn menu
  // look it up.
  m_tabs[index] = {&button, &editors, &slider, &switchButton};
}

void MMultiParameterButtons::UpdateMultiParameterTabCaptions() {
  for (const MMultiParameter& multiParameter : m_modulation.multiParameters) {
    MString caption;
    bool isButton;
    {
      // Only the copies are made under the processing lock, so that it isn't held during the work
      // on the controls.
      const MLockGuard processing(&m_editor.plugin.processingLock);
      caption = multiParameter.name;
      isButton = multiParameter.IsButton();
    }
    caption = Abridge(caption, MMultiParameterControls::kLongestCaption);
    if (caption.IsEmpty()) caption = GetNumberedName(multiParameter.GetIndex());
    const Tab& tab = m_tabs[multiParameter.GetIndex()];
    tab.button->SetContent(MakeLearnerCaption(caption, multiParameter.IsRecording()));
    // Switches only when the wrong editor is visible. If isButton is true, a visible slider or a
    // hidden switch calls for it; once the switch alone is shown, both halves are false.
    if (tab.slider->flags.visible == isButton || tab.switchButton->flags.visible != isButton) {
      tab.editors->SwitchTo(isButton ? tab.switchButton : tab.slider);
    }
  }
}

void MMultiParameterButtons::OnButtonClick(MMultiParameter& multiParameter) {
  // While a recording runs, the click only ends it and opens no editor.
  if (multiParameter.IsRecording()) {
    multiParameter.EndLearn();
  } else {
    m_editor.OpenEditor(MModulationKind::MultiParameter, multiParameter.GetIndex());
  }
}

void MMultiParameterButtons::OnLearnRequest(MMultiParameter& multiParameter) {
  // A place is coded as 20 plus its zero-based index: "Multiparameter 3" gives 22, and 22 - 20 = 2
  // is the index to move to. Places need the highest numbers, since everything from kFirstPlace on
  // is taken for one.
  enum : int32_t { kAttachController = 10, kFirstPlace = 20 };
  const int32_t index = multiParameter.GetIndex();
  const int32_t command = ShowLearnMenu(multiParameter, *m_tabs[index].button, [index](MMenu& menu) {
    menu.AddEntry(Translate("Attach MIDI controller"),
                  Translate("Opens MIDI settings, selects a free parameter and activates MIDI learn."),
                  MStdIcon::Process, kAttachController);
    menu.AddSeparator();
    for (int32_t place = 0; place < MModulation::kCount; ++place) {
      const MString text = Translate("Reorder -> Multiparameter ") + MString::FromInt64(place + 1);
      menu.AddEntry(text, MStdIcon::Process, kFirstPlace + place).enabled = place != index;
    }
  });
  if (command == kAttachController) m_modulation.AttachMIDIController(index);
  if (command < kFirstPlace) return;
  m_modulation.MoveMultiParameter(index, command - kFirstPlace);
}
