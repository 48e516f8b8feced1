// The page of the mode "Normal": the wave, and all that sets its speed and its phase.
#include "core/text/Translate.h"
#include "graphs/curves/MSignalGeneratorEditor.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/modulators/MMIDIResetProcessorEditor.h"
#include "modulation/editor/modulators/MModulatorPage.h"
#include "modulation/editor/modulators/modulatorPages.h"
#include "plugin/editor/curveAutomation.h"
#include "plugin/editor/parameterControls.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/tabs/MSelector.h"

namespace {

// The editor works directly on the modulator's own generator through the link, so no value is
// copied between the page and the LFO here.
void AddWave(MModulatorPage& page) {
  auto& editor = page.AddLayout<MLayoutTop>().Add<MSignalGeneratorEditor>(
      "SignalGenerator", MSignalGeneratorLink{&page.lfo.generator}, page.kind);
  editor.SetCaption(Translate("Modulator shape"));
  editor.SetControlType(MControlType::Panel);
  // Ratio 0 gives the editor no share of spare height.
  editor.layoutRatioY = 0;
  editor.SetHelpText(Translate("<name>Signal generator</name> defines modulation LFO shape."));
  // Connecting comes after the editor is set up and goes through the LFO's shape adapters.
  // Registering it as embedded as well lets the page's Actualise reach it.
  ConnectEditor(editor, page.lfo.shapeAdapters);
  page.AddEmbedded(editor);
}

// The three settings share one grid and are enabled together. Of them only the frequency goes
// through AddValue with a record; the other two are bound as plain settings.
void AddFrequency(MModulatorPage& page) {
  MLFO& lfo = page.lfo;
  MControl& group = page.AddGroup("Frequency", Translate("Frequency"),
                                  "<name>Frequency panel</name> controls the LFO frequency and is available only when "
                                  "the to-host synchronization is off.",
                                  MCaptionType::Normal);
  // The grid has to exist before AddValue, which puts its control in the group's last grid.
  auto& grid = group.AddLayout<MLayoutGrid>(3);
  auto& frequency = page.AddValue(group, lfo.frequency,
                                  {"Frequency", "Frequency", "<name>Frequency</name> defines modulation speed."},
                                  std::make_unique<MValueFrequency>(0.1, 0.001, 1));
  frequency.SetMinClientSize(250, 0);

  auto& highSpeed = page.bindings.Bind(grid.Add<MCheckBox>("High-speed", Translate("High-speed")), lfo.hiSpeed);
  highSpeed.layoutRatioX = 0;
  highSpeed.SetHelpText(Translate("<name>High-speed</name> checkbox makes the modulator 10x faster."));

  // The item's index is what gets stored in phaseSyncGroup: 0 is "Disabled" and 1 to 4 are the
  // groups. Inserting or reordering items would change the meaning of stored numbers.
  auto& syncGroup = group.Add<MSelector>("PhaseSyncGroup");
  for (const MString& text : {Translate("Disabled"), MString("1"), MString("2"), MString("3"), MString("4")})
    syncGroup.AddItem(text);
  syncGroup.SetHelpText(
      Translate("<name>Sync group</name> keeps the modulators of one group synchronized with each other, and possibly "
                "with other parts of the plugin. The first modulator of a group is its leader. It can be set only "
                "while the to-host synchronization is off."));
  group.AddLabeledControl(Translate("Sync group"), syncGroup);
  // The selector takes two of the three columns and leaves one for its label.
  grid.SetHSpan(syncGroup, 2);
  page.bindings.BindCopy(
      syncGroup, [&lfo] { return lfo.phaseSyncGroup; }, [&lfo](int32_t index) { lfo.phaseSyncGroup = index; });

  // Capturing lfo by reference binds to the object behind page.lfo, not to this function's local
  // name, so the condition can still be evaluated after the function has returned.
  page.bindings.EnableWhile([&lfo] { return !lfo.sync.enabled; }, {&frequency, &highSpeed, &syncGroup});
}

void FillSyncPanel(MModulatorPage& page) {
  MAudioPluginHostSync& sync = page.lfo.sync;
  MControl& group = page.AddGroup("Sync", Translate("Synchronization"), sync.group.helpText);
  page.AddEnableButton(group, sync.enabled,
                       "<name><img icon=enable> button</name> enables or disables the to-host synchronization.");
  // Names, help and values all come from the record, so a setting is described in one place. The
  // value is set before the automation is attached.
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

// The MIDI editor is given the processing lock because it edits an object that belongs to the LFO.
void AddMIDIReset(MModulatorPage& page) {
  page.AddGap();
  auto& editor = page.AddLayout<MLayoutTop>().Add<MMIDIResetProcessorEditor>("MIDIResetEditor", page.lfo.GetMIDIReset(),
                                                                             &page.plugin.processingLock, page.kind);
  editor.layoutRatioY = 0;
  page.AddEmbedded(editor);
}

}  // namespace

// Each call appends below the last, so this order is the order on the page.
void FillNormalPage(MModulatorPage& page) {
  page.SetHelpText(
      Translate("<name>Normal mode</name> makes the modulator work as a traditional low-frequency oscillator (LFO)."));
  AddWave(page);
  AddFrequency(page);
  FillSyncPanel(page);
  AddMIDIReset(page);
}
