/*
 * Wraps parameters of modulators, multiparameters, MIDI controllers and preset triggers in
 * automation adapters and hands these to the plug-in. A Publisher gives the adapters of one group
 * their common prefix and the callback that shows them in the view. The calls run from modulators
 * to triggers, and since hosts store the resulting numbers, moving a line changes what existing
 * automation controls. The order key is a second, separate sorting. Callbacks hold references to
 * the owner and to the records, which therefore have to outlive the adapters.
 */
#include "modulation/adapter/RegisterModulationAutomationAdapters.h"

#include "core/text/MFormat.h"
#include "modulation/MModulation.h"
#include "modulation/adapter/MPresetSwitch.h"
#include "modulation/midi/MMIDIControl.h"
#include "plugin/automation/MPluginParameterAdapter.h"
#include "plugin/automation/ParameterADSR.h"
#include "plugin/automation/ParameterSignalGenerator.h"

namespace {

// What sorts the adapter when the numbers of older versions are wanted.
struct Setting {
  MPluginParameter* record;
  int32_t orderKey;
};

// The parameters of one modulator, or of others that belong together.
class Publisher {
 public:
  // An empty prefix is for parameters whose own name already says everything. Without onShow the
  // adapters get an empty function.
  Publisher(MAudioPlugin& plugin, const MString& prefix, std::function<void()> onShow = {})
      : m_plugin(plugin), m_prefix(prefix), m_onShow(std::move(onShow)) {}

  // Sets the common fields before the plug-in takes the adapter over. The returned pointer lets
  // the caller add onCommand or keep the adapter for later.
  AutomationAdapter* Add(std::unique_ptr<AutomationAdapter> adapter, int32_t orderKey) {
    adapter->idPrefix = m_prefix;
    adapter->orderKey = orderKey;
    adapter->onShow = m_onShow;
    adapter->isModulation = true;
    return m_plugin.AddAutomationAdapter(std::move(adapter));
  }
  AutomationAdapter* Add(MPluginParameter& record, int32_t orderKey) {
    return Add(std::make_unique<MPluginParameterAdapter>(m_plugin, record, m_prefix, orderKey), orderKey);
  }
  void Add(std::initializer_list<Setting> settings) {
    for (const Setting& setting : settings) Add(*setting.record, setting.orderKey);
  }

 private:
  MAudioPlugin& m_plugin;
  const MString m_prefix;
  const std::function<void()> m_onShow;
};

template <class Modulator>
void AddFurtherTargets(Publisher& publisher, Modulator& modulator) {
  // Starts at 1 because the callers publish target 0 themselves, with keys of their own. With 4
  // published targets this adds 1, 2 and 3; with 1 it adds nothing.
  for (int32_t target = 1; target < Modulator::kPublishedTargets; ++target) {
    for (MPluginParameter* setting : modulator.GetPublishedRange(target)) publisher.Add(*setting, 71);
  }
}

void RegisterModulator(MModulationOwner& owner, MLFO& lfo) {
  MAudioPlugin& plugin = owner.plugin;
  // Indices count from 0 and names from 1, so index 0 becomes "LFO 1". The view is asked for only
  // when the callback runs, not here.
  Publisher publisher(plugin, Format("LFO {0}", lfo.GetIndex() + 1), [&owner, index = lfo.GetIndex()] {
    owner.GetView().SettingsChanged(MModulationKind::Modulator, index);
  });
  const auto [value, maxValue, range] = lfo.GetPublishedRange(0);
  // The switch does more than hold a value: FollowSwitch hears of each change and whether it was a
  // command.
  publisher.Add(lfo.enabled, 0)->onCommand = [&lfo](bool isCommand) { lfo.FollowSwitch(isCommand); };
  publisher.Add({{value, 0}, {maxValue, 3}, {range, 0}});
  AddFurtherTargets(publisher, lfo);
  // Neighbours here can be far apart by key: the frequency has 0, the sync settings after it have
  // 75. A key must not be adjusted to the place of its line.
  publisher.Add({{&lfo.frequency, 0}, {&lfo.sync.length, 75}, {&lfo.sync.type, 75}, {&lfo.sync.phase, 75}});

  using Wave = ParameterSignalGenerator;
  // Four adapters share one generator, each publishing a part of the shape. Only the main part has
  // key 5; the other three have 78.
  for (const Wave::Part part : {Wave::Main, Wave::StepValues, Wave::StepTypes, Wave::Transformations}) {
    auto adapter = std::make_unique<Wave>(plugin, lfo.generator, part, "Shape");
    // The pointer has to be taken before the move, which leaves the local one empty.
    lfo.shapeAdapters[part] = adapter.get();
    publisher.Add(std::move(adapter), part == Wave::Main ? 5 : 78);
  }
  publisher.Add({{&lfo.sideChain, 61}, {&lfo.automatedValue, 76}});

  MLFOFollower& follower = lfo.follower;
  publisher.Add({{&follower.projection.lfoModulation, 10},
                 {&follower.attack, 5},
                 {&follower.release, 5},
                 {&follower.hold, 62},
                 {&follower.rmsLength, 62},
                 {&follower.projection.phase, 5},
                 {&follower.projection.intervalSize, 5},
                 {&follower.threshold, 5},
                 {&follower.levelMin, 9},
                 {&follower.levelMax, 9},
                 {&follower.bandPassMin, 6},
                 {&follower.bandPassMax, 6},
                 {&follower.bandPassQ, 6}});
  MLFOEnvelope& envelope = lfo.envelope;
  publisher.Add({{&envelope.projection.lfoModulation, 10},
                 {&envelope.thresholdOn, 5},
                 {&envelope.thresholdOff, 5},
                 {&envelope.rmsLength, 5},
                 {&envelope.projection.phase, 5},
                 {&envelope.projection.intervalSize, 5}});
  // The whole envelope goes through one special adapter instead of one for each setting. The
  // modulator keeps the pointer that Add returns.
  lfo.adsrAdapter = publisher.Add(std::make_unique<ParameterADSR>(plugin, envelope.adsr, "Envelope"), 5);
  MLFORandom& randomizer = lfo.randomizer;
  publisher.Add({{&randomizer.projection.lfoModulation, 10},
                 {&randomizer.speed, 10},
                 {&randomizer.smoothness, 10},
                 {&randomizer.projection.phase, 10},
                 {&randomizer.projection.intervalSize, 10}});
  MLFOPitch& pitch = lfo.pitch;
  publisher.Add({{&pitch.lfoModulation, 50},
                 {&pitch.shiftOctaves, 50},
                 {&pitch.shiftSemitones, 50},
                 {&pitch.shiftCents, 50},
                 {&pitch.minFrequency, 50},
                 {&pitch.maxFrequency, 50},
                 {&pitch.minRecognized, 54},
                 {&pitch.maxRecognized, 54},
                 {&pitch.stabilization, 55},
                 {&pitch.speed, 74},
                 {&pitch.threshold, 51},
                 {&pitch.accuracy, 51},
                 {&pitch.autoTuneSpeed, 50},
                 {&pitch.autoTuneDepth, 50}});
}

// Uses two publishers: the value carries the full name itself and goes without a prefix, while its
// other settings get that name as their prefix. Both share the callback that shows this
// multiparameter.
void RegisterMultiParameter(MModulationOwner& owner, MMultiParameter& multiParameter) {
  const MString name = Format("MultiParameter {0}", multiParameter.GetIndex() + 1);
  const auto onShow = [&owner, index = multiParameter.GetIndex()] {
    owner.GetView().SettingsChanged(MModulationKind::MultiParameter, index);
  };
  multiParameter.value.name = name;
  // A command moves the targets through Apply. Any other change, where the targets aren't to be
  // moved from here, only settles the button.
  Publisher(owner.plugin, {}, onShow).Add(multiParameter.value, 0)->onCommand = [&multiParameter](bool isCommand) {
    isCommand ? multiParameter.Apply(false) : multiParameter.SettleButton();
  };

  Publisher publisher(owner.plugin, name, onShow);
  const auto [value, maxValue, range] = multiParameter.GetPublishedRange(0);
  publisher.Add({{value, 3}, {maxValue, 3}, {range, 3}, {&multiParameter.switchTime, 3}});
  AddFurtherTargets(publisher, multiParameter);
  // A target that moves its own owner, or how that moves, is seldom wanted.
  for (MPluginParameter* record : {&multiParameter.value, value, maxValue, range, &multiParameter.switchTime}) {
    record->isRandomizable = false;
  }
}

// The number goes into the names.
void AddRecord(Publisher& publisher, const MString& name, std::initializer_list<MPluginParameter*> settings) {
  for (MPluginParameter* setting : settings) {
    // Changes the parameter's own name, so this may run only once for each parameter; a second run
    // would put the number in front twice. The name passed in ends with a space that separates the
    // two.
    setting->name = name + setting->name;
    publisher.Add(*setting, 73);
  }
}

}  // namespace

// Nobody else has them yet.
void RegisterModulationAutomationAdapters(MModulationOwner& owner, MModulation& modulation, MMIDIControl& midi,
                                          MPresetSwitch& presets) NO_THREAD_SAFETY_ANALYSIS {
  // All modulators come before all multiparameters, so one more modulator would shift the numbers
  // of everything behind it.
  for (MLFO& lfo : modulation.modulators) RegisterModulator(owner, lfo);
  for (MMultiParameter& multiParameter : modulation.multiParameters) RegisterMultiParameter(owner, multiParameter);

  const auto onShow = [&owner] { owner.GetView().MIDISettingsChanged(); };
  Publisher controllers(owner.plugin, "MIDI controllers", onShow);
  // The controllers share one prefix, and only the number in the name tells them apart: i = 0
  // gives "Controller 1 ".
  for (int32_t i = 0; i < MMIDIControl::kCount; ++i) {
    MController& record = midi.controllers[i];
    AddRecord(controllers, Format("Controller {0} ", i + 1),
              {&record.enabled, &record.value, &record.maxValue, &record.range, &record.invert});
  }
  Publisher notes(owner.plugin, "MIDI note controllers", onShow);
  for (int32_t i = 0; i < MMIDIControl::kCount; ++i) {
    MNoteController& record = midi.noteControllers[i];
    // Note controllers publish three settings, without the range and the inversion that the MIDI
    // controllers above have.
    AddRecord(notes, Format("Note controller {0} ", i + 1), {&record.enabled, &record.value, &record.maxValue});
  }
  // A trigger may have gone back when the next block begins.
  Publisher triggers(owner.plugin, {});
  for (MPluginParameter* trigger : {&presets.previous, &presets.next}) {
    // A command is checked for a rise at once. Any other change only becomes the value to compare
    // with, so that a trigger restored at 1 doesn't load a preset.
    triggers.Add(*trigger, 73)->onCommand = [&presets](bool isCommand) {
      isCommand ? presets.CheckTriggers() : presets.SettleTriggers();
    };
  }
}
