// The page of the mode "Normal": the wave, and all that sets its speed and its phase.
#include "core/text/Translate.h"
#include "graphs/curves/MSignalGeneratorEditor.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/midi/controllerNames.h"
#include "modulation/editor/modulators/MModulatorPage.h"
#include "modulation/editor/modulators/modulatorPages.h"
#include "plugin/editor/curveAutomation.h"
#include "plugin/editor/parameterControls.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/tabs/MSelector.h"

namespace {

using Setting = MModulatorPage::Setting;

void AddWave(MModulatorPage& page) {
  auto& editor = page.AddLayout<MLayoutTop>().Add<MSignalGeneratorEditor>(
      "SignalGenerator", MSignalGeneratorLink{&page.lfo.generator}, page.kind);
  editor.SetCaption(Translate("Modulator shape"));
  editor.SetControlType(MControlType::Panel);
  editor.layoutRatioY = 0;
  editor.SetHelpText(Translate("<name>Signal generator</name> defines modulation LFO shape."));
  ConnectEditor(editor, page.lfo.shapeAdapters);
  page.AddEmbedded(editor);
}

void AddFrequency(MModulatorPage& page) {
  MLFO& lfo = page.lfo;
  MControl& group = page.AddGroup("Frequency", Translate("Frequency"),
                                  "<name>Frequency panel</name> controls the LFO frequency and is available only when "
                                  "the to-host synchronization is off.",
                                  MCaptionType::Normal);
  auto& grid = group.AddLayout<MLayoutGrid>(3);
  auto& frequency = page.AddValue(group, lfo.frequency,
                                  {"Frequency", "Frequency", "<name>Frequency</name> defines modulation speed."},
                                  std::make_unique<MValueFrequency>(0.1, 0.001, 1));
  frequency.SetMinClientSize(250, 0);

  auto& highSpeed = page.bindings.Bind(grid.Add<MCheckBox>("High-speed", Translate("High-speed")), lfo.hiSpeed);
  highSpeed.layoutRatioX = 0;
  highSpeed.SetHelpText(Translate("<name>High-speed</name> checkbox makes the modulator 10x faster."));

  auto& syncGroup = group.Add<MSelector>("PhaseSyncGroup");
  for (const MString& text : {Translate("Disabled"), MString("1"), MString("2"), MString("3"), MString("4")})
    syncGroup.AddItem(text);
  syncGroup.SetHelpText(
      Translate("<name>Sync group</name> keeps the modulators of one group synchronized with each other, and possibly "
                "with other parts of the plugin. The first modulator of a group is its leader. It can be set only "
                "while the to-host synchronization is off."));
  group.AddLabeledControl(Translate("Sync group"), syncGroup);
  grid.SetHSpan(syncGroup, 2);
  page.bindings.BindCopy(
      {syncGroup, [&syncGroup] { return syncGroup.GetSelection(); },
       [&syncGroup](double index) { syncGroup.SetSelection(static_cast<int32_t>(index)); }},
      [&lfo] { return lfo.phaseSyncGroup; }, [&lfo](int32_t index) { lfo.phaseSyncGroup = index; });

  page.EnableWhile([&lfo] { return !lfo.sync.enabled; }, {&frequency, &highSpeed, &syncGroup});
}

void FillSyncPanel(MModulatorPage& page) {
  MAudioPluginHostSync& sync = page.lfo.sync;
  MControl& group = page.AddGroup("Sync", Translate("Synchronization"), sync.group.helpText);
  page.AddEnableButton(group, sync.enabled,
                       "<name><img icon=enable> button</name> enables or disables the to-host synchronization.");
  const auto add = [&](MControlValue& control, MPluginParameter& record) {
    control.SetValue(MakeParameterValue(record));
    control.SetHelpText(Translate(record.helpText));
    group.AddLabeledControl(Translate(record.name), control);
    page.AttachAutomation(control, record);
  };
  add(group.Add<MSwitcher>("synclength"), sync.length);
  add(group.Add<MSwitcher>("synctype"), sync.type);
  add(group.Add<MTracker>("syncphase"), sync.phase);
}

void AddMIDIResetProcessorEditor(MModulatorPage& page) {
  MMIDIResetProcessor& reset = page.lfo.GetMIDIReset();
  MControl& group = page.AddGroup(
      "MIDIResetEditor", Translate("MIDI reset"),
      "<name>MIDI reset panel</name> resets the oscillator when a MIDI note is received, so that the oscillator is in "
      "sync with your playing. Once the feature is enabled, the oscillator is no longer in phase-sync with the host.");
  group.SetMinClientSize(200, 0);
  page.AddEnableButton(group, reset.enabled, "<name><img icon=enable> button</name> enables or disables the feature.");

  auto& boxes = group.AddLayout<MLayoutTop>();
  const auto addBox = [&](const Setting& setting, bool& field) {
    page.bindings.Bind(boxes.Add<MCheckBox>(setting.name, Translate(setting.label)), field)
        .SetHelpText(Translate(setting.help));
  };
  addBox({"NoteOn", "Note-on", "<name>Note-on</name> controls if the MIDI reset should occur when a note is pressed."},
         reset.onNoteOn);
  addBox({"NoteOnOnlyFirst", "Note-on only first",
          "<name>Note-on only first</name> controls if the MIDI reset should occur when a note is pressed only if it "
          "is the first note (thus no other note is being held)."},
         reset.onlyFirstNoteOn);
  addBox(
      {"NoteOff", "Note-off", "<name>Note-off</name> controls if the MIDI reset should occur when a note is released."},
      reset.onNoteOff);
  addBox({"NoteOffOnlyLast", "Note-off only last",
          "<name>Note-off only last</name> controls if the MIDI reset should occur when a note is released only if it "
          "is the last note (thus no other note is being held afterwards)."},
         reset.onlyLastNoteOff);

  page.AddGrid(group, 4);
  const auto addValue = [&](const Setting& setting, MValueHolder value, auto& field) {
    page.bindings
        .Bind(AddValueControl(group, page.kind, Translate(setting.label), setting.name, std::move(value)), field)
        .SetHelpText(Translate(setting.help));
  };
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
  addValue({"Phase", "Phase", "<name>Phase</name> defines initial oscillator phase after reset."},
           std::make_unique<MValueDegreesFrom01>(0.0, 0, 1), reset.phase);

  if (page.kind == MValueControlKind::Knob) group.AddLayout<MLayoutGrid>(2);
  auto& channel = page.bindings.Bind(group.Add<MSwitcher>("Channel", MakeChannelValue()), reset.channel);
  channel.SetHelpText(Translate("<name>Channel</name> defines note MIDI channel to reset the oscillator."));
  group.AddLabeledControl(Translate("Channel"), channel);
}

}  // namespace

void FillNormalPage(MModulatorPage& page) {
  page.SetHelpText(
      Translate("<name>Normal mode</name> makes the modulator work as a traditional low-frequency oscillator (LFO)."));
  AddWave(page);
  AddFrequency(page);
  FillSyncPanel(page);
  AddMIDIResetProcessorEditor(page);
}
