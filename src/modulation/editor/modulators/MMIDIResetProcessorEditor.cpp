/*
 * Builds the panel that edits a MMIDIResetProcessor: an enable button, check boxes for the note
 * events, and controls for the velocity, note, phase and channel. The constructor adds these from
 * top to bottom, and each helper binds its controls directly to fields of the processor. There is
 * no separate apply step: m_bindings carries edits to the fields, and its Refresh brings the
 * fields back into the controls. It got the caller's lock before the first control was bound.
 */
#include "modulation/editor/modulators/MMIDIResetProcessorEditor.h"

#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/midi/controllerNames.h"
#include "plugin/midi/MMIDIResetProcessor.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MCheckBox.h"

namespace {

// The texts of one control: name identifies it, while label and help are translated before they
// are shown.
struct Setting {
  const char* name;
  const char* label;
  const char* help;
};

}  // namespace

MMIDIResetProcessorEditor::MMIDIResetProcessorEditor(MControl* parentControl, const MString& panelName,
                                                     MMIDIResetProcessor& reset, MSynchronizer* lock,
                                                     MValueControlKind kind)
    : MPanel(parentControl, panelName, Framed), m_bindings(lock) {
  // Without a parent the panel has to become a window itself, and its type is set before the
  // window is created.
  if (!parentControl) {
    controlType = MControlType::Window;
    CreateWindow(nullptr, Translate("MIDI reset settings"));
  }
  SetMinClientSize(200, 0);
  SetCaption(Translate("MIDI reset"), MCaptionType::Small);
  SetHelpText(Translate(
      "<name>MIDI reset panel</name> resets the oscillator when a MIDI note is received, so that the oscillator is in "
      "sync with your playing. Once the feature is enabled, the oscillator is no longer in phase-sync with the host."));
  AddEnableButton(reset);
  AddCheckBoxes(reset);
  AddValues(reset, kind);
}

void MMIDIResetProcessorEditor::AddEnableButton(MMIDIResetProcessor& reset) {
  // The button gets an empty value reference, since its state comes from the binding to
  // reset.enabled below.
  auto& button = AddCaptionButton<MCaptionButtonEnable>(MValueRef<bool>(), this);
  button.name = "enabled";
  button.infoText = Translate("<name><img icon=enable> button</name> enables or disables the feature.");
  m_bindings.BindCopy(
      {*this, button}, [&reset] { return reset.enabled; }, [&reset](bool on) { reset.enabled = on; });
}

void MMIDIResetProcessorEditor::AddCheckBoxes(MMIDIResetProcessor& reset) {
  auto& boxes = AddLayout<MLayoutTop>();
  // Returns the box, so that the two "only" boxes can be tied to their main switches at the end.
  const auto addBox = [&](const Setting& setting, bool& field) -> MCheckBox& {
    auto& box = m_bindings.Bind(boxes.Add<MCheckBox>(setting.name, Translate(setting.label)), field);
    box.SetHelpText(Translate(setting.help));
    return box;
  };
  addBox({"NoteOn", "Note-on", "<name>Note-on</name> controls if the MIDI reset should occur when a note is pressed."},
         reset.onNoteOn);
  auto& onlyFirst =
      addBox({"NoteOnOnlyFirst", "Note-on only first",
              "<name>Note-on only first</name> controls if the MIDI reset should occur when a note is pressed only if "
              "it is the first note (thus no other note is being held)."},
             reset.onlyFirstNoteOn);
  addBox(
      {"NoteOff", "Note-off", "<name>Note-off</name> controls if the MIDI reset should occur when a note is released."},
      reset.onNoteOff);
  auto& onlyLast =
      addBox({"NoteOffOnlyLast", "Note-off only last",
              "<name>Note-off only last</name> controls if the MIDI reset should occur when a note is released only if "
              "it is the last note (thus no other note is being held afterwards)."},
             reset.onlyLastNoteOff);
  // Each "only" option narrows the box before it and means nothing alone. With onNoteOn false, for
  // example, "Note-on only first" cannot be used, whatever onNoteOff is.
  m_bindings.EnableWhile([&reset] { return reset.onNoteOn; }, {&onlyFirst});
  m_bindings.EnableWhile([&reset] { return reset.onNoteOff; }, {&onlyLast});
}

void MMIDIResetProcessorEditor::AddValues(MMIDIResetProcessor& reset, MValueControlKind kind) {
  // Tracker controls get two columns, the other kinds six.
  AddLayout<MLayoutGrid>(kind == MValueControlKind::Tracker ? 2 : 6);
  // The type of the field is left open, so that one helper serves the velocities, the notes and
  // the phase. The value object sets the range of the control, and the binding ties it to the
  // field.
  const auto addValue = [&](const Setting& setting, MValueHolder value, auto& field) {
    m_bindings.Bind(AddValueControl(*this, kind, Translate(setting.label), setting.name, std::move(value)), field)
        .SetHelpText(Translate(setting.help));
  };
  // Velocities run from 0 to 1 and are shown as percents. The controls start with the widest
  // range, 0 to 1 here and 0 to 127 for the notes, which excludes no note.
  addValue({"MinVelocity", "Min velocity",
            "<name>Min velocity</name> defines the minimum velocity to reset the oscillator."},
           std::make_unique<MValuePercents>(0.0, 0, 1), reset.minimumVelocity);
  addValue({"MaxVelocity", "Max velocity",
            "<name>Max velocity</name> defines the maximum velocity to reset the oscillator."},
           std::make_unique<MValuePercents>(1.0, 0, 1), reset.maximumVelocity);
  addValue({"MinNote", "Min note", "<name>Min note</name> defines the minimum note to reset the oscillator."},
           std::make_unique<MValueNumber<int32_t>>(0, 0, 127), reset.minimumNote);
  addValue({"MaxNote", "Max note", "<name>Max note</name> defines the maximum note to reset the oscillator."},
           std::make_unique<MValueNumber<int32_t>>(127, 0, 127), reset.maximumNote);
  // The field holds the phase as a fraction from 0 to 1, and the control shows degrees: 0.25
  // appears as 90.
  addValue({"Phase", "Phase", "<name>Phase</name> defines initial oscillator phase after reset."},
           std::make_unique<MValueDegreesFrom01>(0.0, 0, 1), reset.phase);

  // Knobs get a new grid of two columns for the channel and its label. For the other kinds no new
  // layout is started after the five values.
  if (kind == MValueControlKind::Knob) AddLayout<MLayoutGrid>(2);
  // The switcher's index is the number that reset.channel holds, so the order of the entries in
  // MakeChannelValue matters to stored settings.
  auto& channel = m_bindings.Bind(Add<MSwitcher>("Channel", MakeChannelValue()), reset.channel);
  channel.SetHelpText(Translate("<name>Channel</name> defines note MIDI channel to reset the oscillator."));
  AddLabeledControl(Translate("Channel"), channel);
}
