/*
 * Edits the plug-in's MIDI records and preset trigger in place. Two MMIDIRecordPanels each list
 * one kind of record, and their controls are bound to whichever record is selected there; the
 * trigger and the enable switches have bindings of their own. Received controllers and notes are
 * written into the records that are learning, after which Actualise brings the controls up to
 * date. The records are shared with the processing, so access goes under processingLock, either
 * through the bindings or by an explicit guard.
 */
#include "modulation/editor/midi/ControllerEditor.h"

#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/editor/midi/controllerNames.h"
#include "modulation/editor/targets/MTargetValue.h"
#include "presets/editor/MPresetBar.h"
#include "values/MValueEnum.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/values/valueControls.h"

namespace {

constexpr char kWindowHelp[] =
    "<name>MIDI settings</name> window lets you configure, how the plugin reacts to various MIDI messages. You can "
    "use MIDI controllers, MIDI notes and you can also configure a controller to switch between presets, which is "
    "especially useful for realtime performances.";
constexpr char kNotesHelp[] =
    "<name>Notes panel</name> contains settings of MIDI note controllers, thus if you want to control parameters "
    "using MIDI keys.";
constexpr char kNoteModeHelp[] =
    "<name>Mode</name> controls how the controller works. <value>Logarithmic</value> scale is useful for oscillator "
    "frequencies, however may not be useful for general parameters. <value>On/off</value> modes react only to single "
    "notes and can be used for triggers. <value>Switch</value> modes are similar, but only recognize when a note is "
    "pressed. In all octaves mode it doesn't matter which octave is used. So this is useful, when you for example "
    "want use any note C to switch something on and off.";
constexpr char kPresetSwitchHelp[] =
    "<name>Preset switch trigger panel</name> lets you select a MIDI controller, which will switch presets. It "
    "provides the same action as clicking the arrows next to the main preset button. When the controller value gets "
    "below 33%, previous preset is loaded. When the controller value gets above 66%, next preset is loaded.";

// Places the label through the control's parent, so the control must already have been added to
// its group. Returns the control with its own type, which lets a call stand directly inside a
// bind.
template <class Control>
Control& Label(Control& control, const char* label, const char* help) {
  control.SetHelpText(Translate(help));
  control.parent->AddLabeledControl(Translate(label), control);
  return control;
}

// To a field of whichever record is selected.
template <class Control, class Selected, class Field, class Record>
void BindField(MBindings& bindings, Control& control, Selected selected, Field Record::*field) {
  // The record is looked up at each read and write, not once at binding, so one control serves all
  // rows of the list. Neither function locks: the bindings have been given processingLock for
  // that.
  bindings.Bind(
      control, [=] { return selected().*field; }, [=](Field edited) { selected().*field = edited; });
}

// Overload resolution prefers this version when the field is an MPluginParameter, which is read
// and written as a double through GetValue and SetValue rather than replaced as a whole.
template <class Control, class Selected, class Record>
void BindField(MBindings& bindings, Control& control, Selected selected, MPluginParameter Record::*field) {
  bindings.Bind(
      control, [=] { return (selected().*field).GetValue(); },
      [=](double edited) { (selected().*field).SetValue(edited); });
}

}  // namespace

// --- Building

ControllerEditor::ControllerEditor(MAudioEffectPluginToAudioPluginAdapter& plugin, int32_t controller, bool learn)
    : MModulationWindow("MIDISettings", Translate("MIDI settings")),
      m_plugin(plugin),
      m_presets(*this, plugin.presets.library.GetPrefix() + "Controllers") {
  SetHelpText(Translate(kWindowHelp));
  AddPresetBar(*this, m_presets);
  MOkCancelButtons::Create(*this, MOkCancelButtons::OkOnly);
  auto& column = AddLayout<MLayoutVertical>();
  AddControllers(column);
  AddNotes(column);
  AddPresetTrigger(column);

  // The handlers use both panels and the trigger's learn switch without a null check, so they are
  // connected after these have been built.
  m_midi.OnControllerReceived.Connect(this, [this](MOnItemParams<Received>* p) { OnControllerReceived(p->item); });
  m_midi.OnNoteReceived.Connect(this, [this](MOnItemParams<Received>* p) { OnNoteReceived(p->item); });
  // The default of -1 leaves the selection alone; 0 is already a valid record.
  if (controller >= 0) m_controllers->Select(controller, learn);
  Actualise();
}

void ControllerEditor::AddControllers(MLayout& column) {
  // The panel knows its records only as MMIDIRecord, through this function. The fields particular
  // to controllers are bound here, by way of GetController.
  m_controllers = &column.Add<MMIDIRecordPanel>("Controllers", "Controllers", m_plugin,
                                                [this](int32_t i) -> MMIDIRecord& { return m_midi.controllers[i]; });
  MMIDIRecordPanel& panel = *m_controllers;
  panel.SetHelpText(Translate("<name>Controllers panel</name> contains settings of MIDI controllers."));
  AddEnable(panel, m_midi.controllersEnabled);
  // The lambda's return type must stay a reference: plain deduction would return a copy of the
  // record, and edits would be lost with it.
  const auto bind = [&](auto& control, auto field) {
    BindField(
        panel.bindings, control, [this]() -> auto& { return GetController(); }, field);
  };
  bind(AddChannel(panel.GetSource()), &MController::channel);
  bind(AddController(panel.GetSource()), &MController::controller);

  MControl& values = panel.GetValues();
  // AddPlace binds the value itself, hence no bind around it. The last argument is the default
  // position, 0 for the lower end and 1 for the upper.
  Label(panel.AddPlace("Value", &MMIDIRecord::value, 0), "Value",
        "<name>Value</name> defines center value (or minimum in case <reference>interval mode</reference> is used).");
  MControl& maxValue =
      Label(panel.AddPlace("MaxValue", &MMIDIRecord::maxValue, 1), "Max value",
            "<name>Max value</name> defines maximum value in case <reference>interval mode</reference> is used.");
  auto& depth =
      Label(values.Add<MTracker>("Depth", std::make_unique<MValuePercents>(1.0, 0, 1)), "Depth",
            "<name>Depth</name> defines the value range, size of the interval from which the values are used.");
  bind(depth, &MController::range);
  bind(Label(values.Add<MSwitcher>("RangeMode", std::make_unique<MValueEnum<MRangeMode>>(MRangeMode::Interval)),
             "Range mode", kRangeModeHelp),
       &MController::rangeMode);
  auto& invert = values.AddLayout<MLayoutTop>().Add<MCheckBox>("Invert", Translate("Invert"));
  invert.SetHelpText(
      Translate("<name>Invert</name> checkbox inverts the controller shape, so minimum becomes maximum etc."));
  bind(invert, &MController::invert);
  const auto isInterval = [this] { return GetController().rangeMode == MRangeMode::Interval; };
  // Exactly one of the two is enabled: in interval mode the maximum bounds the range, and in the
  // other modes the depth does. Both conditions read the selected record, so they change with the
  // selection too.
  panel.bindings.EnableWhile(isInterval, {&maxValue});
  panel.bindings.EnableWhile([=] { return !isInterval(); }, {&depth});
}

void ControllerEditor::AddNotes(MLayout& column) {
  // Built like the controllers' panel, but over noteControllers; the selection and learning of the
  // two panels are independent.
  m_notes = &column.Add<MMIDIRecordPanel>("Notes", "NoteControllers", m_plugin,
                                          [this](int32_t i) -> MMIDIRecord& { return m_midi.noteControllers[i]; });
  MMIDIRecordPanel& panel = *m_notes;
  panel.SetHelpText(Translate(kNotesHelp));
  AddEnable(panel, m_midi.noteControllersEnabled);
  const auto bind = [&](auto& control, auto field) {
    BindField(
        panel.bindings, control, [this]() -> auto& { return GetNoteController(); }, field);
  };
  bind(AddChannel(panel.GetSource()), &MNoteController::channel);
  auto& note =
      Label(panel.GetSource().Add<MSwitcher>("Note", std::make_unique<MValueMIDINote>(48, 0, 127)), "Note",
            "<name>Note</name> defines controller's target MIDI note. It is used only in the on/off and switch "
            "modes.");
  bind(note, &MNoteController::note);
  // Pitch modes do not depend on a particular note, so the choice of one is disabled for them.
  panel.bindings.EnableWhile([this] { return !GetNoteController().IsPitch(); }, {&note});

  auto mode = std::make_unique<MValueEnum<MNoteControllerMode>>(MNoteControllerMode::Logarithmic);
  bind(Label(panel.GetValues().Add<MSwitcher>("Mode", std::move(mode)), "Mode", kNoteModeHelp), &MNoteController::mode);
  // These are the same two record fields that the controllers' panel shows as value and maximum.
  Label(panel.AddPlace("MinValue", &MMIDIRecord::value, 0), "Min value",
        "<name>Min value</name> defines minimum value for the target parameter.");
  Label(panel.AddPlace("MaxValue", &MMIDIRecord::maxValue, 1), "Max value",
        "<name>Max value</name> defines maximum value for the target parameter.");
}

void ControllerEditor::AddPresetTrigger(MLayout& column) {
  auto& panel = column.Add<MPanel>("PresetSwitchTrigger", MPanel::Framed);
  panel.layoutRatioY = 0;
  panel.SetCaption(Translate("Preset switch trigger"));
  panel.SetHelpText(Translate(kPresetSwitchHelp));
  // There is a single trigger and no list, so its fields are bound directly and belong to the
  // window's own bindings.
  MPresetSwitch& trigger = m_plugin.presetSwitch;
  AddEnable(panel, trigger.enabled);
  // Whether the trigger learns is kept in this button alone. Unlike the records' learning, it
  // stays on until it is switched off.
  m_triggerLearn = &AddLearnSwitch(panel);
  m_bindings.Bind(AddChannel(panel), trigger.channel);
  m_bindings.Bind(AddController(panel), trigger.controller);
}

// The bindings keep a reference to the setting, which must therefore outlive the window. The
// callers pass members of the plug-in.
void ControllerEditor::AddEnable(MControl& panel, bool& setting) {
  auto& button = panel.AddCaptionButton<MCaptionButtonEnable>(MValueRef<bool>(), &panel);
  button.name = "Enable";
  button.content = Translate("Enable");
  button.infoText = Translate("<name>Enable button</name> enables or disables everything in this panel.");
  // The panel and its button are bound together, so both follow the one setting.
  m_bindings.BindCopy(
      {panel, button}, [&setting] { return setting; }, [&setting](bool on) { setting = on; });
}

// Returned unbound: the caller ties it to the selected record or to the trigger. The same holds
// for AddController.
MControlValue& ControllerEditor::AddChannel(MControl& group) {
  return Label(group.Add<MSwitcher>("Channel", MakeChannelValue()), "Channel",
               "<name>Channel</name> defines controller MIDI channel.");
}

MControlValue& ControllerEditor::AddController(MControl& group) {
  return Label(group.Add<MSwitcher>("Controller", MakeControllerValue()), "Controller",
               "<name>Controller</name> defines source controller.");
}

// --- Showing

void ControllerEditor::Actualise() {
  // Each panel refreshes its list and its own bindings; m_bindings then covers the enable switches
  // and the trigger.
  m_controllers->Actualise();
  m_notes->Actualise();
  m_bindings.Refresh();
}

// --- Learning

void ControllerEditor::OnControllerReceived(Received received) {
  // The trigger counts as learning whenever its switch is on, even if no record learns.
  bool hasLearned = m_triggerLearn->IsOn();
  {
    const MLockGuard guard(&m_plugin.processingLock);
    for (int32_t i = 0; i < MMIDIControl::kCount; ++i) {
      // Several records may learn at once. If 0 and 2 do, both take the same channel and number.
      // They go on learning, so a later controller replaces this one until another row is
      // selected.
      if (!m_controllers->Learn(i)) continue;
      m_midi.controllers[i].channel = received.channel;
      m_midi.controllers[i].controller = received.number;
      hasLearned = true;
    }
    if (m_triggerLearn->IsOn()) {
      m_plugin.presetSwitch.channel = received.channel;
      m_plugin.presetSwitch.controller = received.number;
    }
  }
  // Waits until the guard is gone, since Actualise takes processingLock itself.
  if (hasLearned) Actualise();
}

void ControllerEditor::OnNoteReceived(Received received) {
  for (int32_t i = 0; i < MMIDIControl::kCount; ++i) {
    if (!m_notes->Learn(i)) continue;
    {
      // Held for the write only, and released before the panel's Actualise locks again.
      const MLockGuard guard(&m_plugin.processingLock);
      m_midi.noteControllers[i].channel = received.channel;
      m_midi.noteControllers[i].note = received.number;
    }
    m_notes->Actualise();
  }
}

// --- Presets

void ControllerEditor::StorePreset(MXMLItem& preset) {
  const MLockGuard guard(&m_plugin.processingLock);
  // One function serves both directions: true here writes the records to the item, false in
  // LoadPreset reads them back.
  m_midi.StoreControllers({true, &preset});
}

bool ControllerEditor::LoadPreset(MXMLItem& preset) {
  {
    const MLockGuard guard(&m_plugin.processingLock);
    m_midi.StoreControllers({false, &preset});
  }
  // The loaded records may have other parameters, values and modes, so all controls fetch theirs
  // anew, again outside the lock.
  Actualise();
  return true;
}
