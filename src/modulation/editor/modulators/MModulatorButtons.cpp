/*
 * Fills the row of modulator buttons and handles their clicks, their learning state and the common
 * menu. The constructor makes one button per modulator and files it in m_buttons under the
 * modulator's index, where the caption update finds it again. Two events of the editor keep the
 * row current: captionsEvent renews captions and boxes, valuesEvent the boxes alone. A click
 * either ends a running learning or opens the modulator's window, and the menu acts on the
 * modulators together.
 */
#include "modulation/editor/modulators/MModulatorButtons.h"

#include "core/text/Translate.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/targets/learning.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/menus/MMenu.h"

namespace {

constexpr const char* kButtonHelp =
    "<name>Modulator button</name> displays settings of the modulator. It contains a check box, which enables or "
    "disables the modulator.<p>Use the right mouse button or the <img icon=Pencil> button to open the learning menu. "
    "<value>Learn</value> starts learning, <value>Clear & learn</value> first deletes all associated parameters. Every "
    "parameter you touch is then associated with the modulator, together with the range you move it through. Click the "
    "modulator button to stop learning.";

constexpr const char* kPencilHelp =
    "<name><img icon=Pencil> button</name> shows <reference>smart learn</reference> menu. You can also use right mouse "
    "button. In smart learn mode the modulator does not work and rather records your actions. You can use every "
    "automatable parameter and use it normally. When you change a parameter, the plugin associates it with the "
    "modulator and also records the interval of values you set.<p><example>For example, to record a frequency slider "
    "and make a modulator control it from 1Hz to 10Hz, just enable the smart learn mode, click the slider the move it "
    "from 1Hz to 10Hz. Then disable the learning mode by clicking on the button.</example>";

}  // namespace

MModulatorButtons::MModulatorButtons(MControl* parentControl, const MString& rowName, MModulationEditor& editor)
    : MContainer(parentControl, rowName),
      m_editor(editor),
      m_modulation(editor.plugin.modulation),
      m_presets(*this, m_modulation.presets) {
  // Keeps this row out of the saved state of the controls.
  flags.enableSaveState = false;
  auto& row = AddLayout<MLayoutTop>();
  for (MLFO& modulator : m_modulation.modulators) AddButton(row, modulator);

  auto& menuButton = row.Add<MButton>("LFOMenu", MStdIcon::Process, [this] { ShowModulatorsMenu(); });
  menuButton.layoutRatioX = 0;
  menuButton.SetHelpText(
      Translate("<name><img icon=process> button</name> displays additional menu containing features "
                "for modulator presets and randomization."));

  editor.captionsEvent.Connect(this, [this] { UpdateModulatorTabCaptions(); });
  editor.valuesEvent.Connect(this, [this] { m_boxes.Refresh(); });
  // Gives the buttons, made with empty texts, their first captions and the boxes their first
  // states. It must follow the loop above, because it uses the entries of m_buttons without a null
  // check.
  UpdateModulatorTabCaptions();
}

void MModulatorButtons::AddButton(MLayout& row, MLFO& modulator) {
  // Control names use the index from 0, captions the number from 1: the button "lfo0" reads
  // "Modulator 1".
  const MString number = MString::FromInt64(modulator.GetIndex());
  auto& button = row.Add<MButton>("lfo" + number, "", [this, &modulator] { OnModulatorButtonClick(modulator); });
  button.SetHelpText(Translate(kButtonHelp));
  // The buttons share one help text, so only the first is listed in the help of the row.
  button.flags.listedInParentHelp = modulator.GetIndex() == 0;
  AddLearnButton(button, Translate(kPencilHelp), [&button, &modulator] { ShowLearnMenu(modulator, button); });

  // Bound to the record itself, the box would leave a modulated value behind as the parameter's own.
  auto& box = button.AddLayout<MLayoutLeft>().Add<MCheckBox>("enable" + number, "");
  box.SetHelpText(Translate("<name>Enable check box</name> enables or disables the modulator."));
  box.SetLayoutRatio(0, 100);
  // m_boxes is built without a lock, so the getter takes the processing lock itself. The setter
  // goes through SetEnabled rather than writing to the parameter.
  m_boxes.Bind(
      box,
      [this, &modulator] {
        const MLockGuard guard(&m_editor.plugin.processingLock);  // the host may be loading a state
        return modulator.enabled.GetValue() != 0;
      },
      [&modulator](bool on) { modulator.SetEnabled(on); });
  m_buttons[modulator.GetIndex()] = &button;
}

// The caption depends on IsRecording, so this has to run whenever a modulator starts or stops
// learning, as well as once at the start.
void MModulatorButtons::UpdateModulatorTabCaptions() {
  for (const MLFO& modulator : m_modulation.modulators) {
    const MString caption = Translate("Modulator ") + MString::FromInt64(modulator.GetIndex() + 1);
    m_buttons[modulator.GetIndex()]->SetContent(MakeLearnerCaption(caption, modulator.IsRecording()));
  }
  m_boxes.Refresh();
}

// During learning the button serves as the stop button, so the window can be opened from here only
// when the modulator is not recording.
void MModulatorButtons::OnModulatorButtonClick(MLFO& modulator) {
  if (modulator.IsRecording()) {
    modulator.EndLearn();
  } else {
    m_editor.OpenEditor(MModulationKind::Modulator, modulator.GetIndex());
  }
}

void MModulatorButtons::ShowModulatorsMenu() {
  // These are the result values of the entries, not their positions: "Presets" is added last but
  // returns 0. Each must stay distinct, as the choice is recognised by it alone.
  enum : int32_t { kPresets = 0, kRandomize = 2, kRandomizeEnabled = 3, kEnable = 5 };
  MMenu menu;
  menu.AddEntry(Translate("Enable modulators"), Translate("Enables or disables the modulators."),
                m_modulation.modulatorsEnabled ? MStdIcon::CheckBoxOn : MStdIcon::CheckBoxOff, kEnable);
  menu.AddEntry(Translate("Randomize"),
                Translate("Generates random settings for the modulators using full randomization."), MStdIcon::Process,
                kRandomize);
  menu.AddEntry(Translate("Randomize (only enabled)"),
                Translate("Generates random settings, but only for enabled modulators."), MStdIcon::Process,
                kRandomizeEnabled);
  menu.AddEntry(Translate("Presets"), Translate("Shows modulator presets."), MStdIcon::Load, kPresets);

  // The menu is modal, and the editor may be closed while it is open. The members may be used
  // afterwards only if this object still exists; the menu itself is a local and can still be asked
  // for its result.
  const MLifeGuard alive(*this);
  if (menu.ShowModal(this) != MModalValue::Ok || !alive) return;
  if (menu.GetResultValue() == kPresets) return m_presets.OpenWindow();
  switch (menu.GetResultValue()) {
    // The flag is read again after the menu has closed, so the choice reverses the state at that
    // moment, even if it changed while the menu was open.
    case kEnable: return m_modulation.EnableModulators(!m_modulation.modulatorsEnabled);
    case kRandomize: return m_modulation.RandomizeModulators();
    case kRandomizeEnabled: return m_modulation.RandomizeEnabledModulators();
  }
}
