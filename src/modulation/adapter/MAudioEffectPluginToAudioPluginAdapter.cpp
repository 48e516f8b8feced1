/*
 * Runs an effect inside the plug-in framework: it creates the effect, builds parameters from it,
 * feeds it audio and stores its settings together with those of the modulators. Initialize comes
 * first, since the audio methods use the effect unchecked. On the audio thread PreProcess chooses
 * how long the parts of a block may be, and Process lets the modulators move parameters before the
 * effect sees the same part. Loading and random settings go through ChangeSettings, which makes
 * the change under the locks, sets processing up again, and tells the host and editor when the
 * locks are free.
 */
#include "modulation/adapter/MAudioEffectPluginToAudioPluginAdapter.h"

#include <cmath>

#include "core/MRandom.h"
#include "core/ShieldEntry.h"
#include "core/events/PostToUI.h"
#include "core/text/MFormat.h"
#include "dsp/dynamics/MMeterInput.h"
#include "dsp/simd/vectors.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/adapter/RegisterModulationAutomationAdapters.h"
#include "plugin/MToldChanges.h"
#include "plugin/automation/BuildEffectParameters.h"
#include "plugin/processing/channelmodes.h"
#include "values/ExchangeEnum.h"

// --- Beginning and end

void MAudioEffectPluginToAudioPluginAdapter::Initialize(const MString& productIdentifier, const MString& maker,
                                                        MPluginFunction effectEntry, int32_t editorWidth,
                                                        int32_t editorHeight) {
  productName = productIdentifier;
  makerName = maker;
  defaultEditorWidth = editorWidth;
  defaultEditorHeight = editorHeight;
  receivesMIDI = true;

  // A plug-in that wasn't created and one without an effect object end the same way: m_effect
  // stays null and the exception leaves Initialize.
  const bool isCreated = MPluginSystem::CreatePlugin(effectEntry, productIdentifier, &m_host) == MPluginSystem::Created;
  if (isCreated) m_effect = m_host->GetPluginObject();
  if (!m_effect) throw MException("", "Error creating plugin.", MExceptionGeneral);
  // This also sets channelsPerGroup, which StoreChannelMode needs as soon as default settings are
  // loaded below.
  NamePins(m_host->parameterBlock->inputGroups);
  ConnectEffect();

  BuildEffectParameters(*this, *m_effect);
  RegisterModulationAutomationAdapters(*this, modulation, midiControl, presetSwitch);
  // The index is built when both the effect's parameters and those of the modulation are
  // registered; loading settings comes later still, as stored targets are looked up by name.
  RebuildParameterIndex();
  UpdateEffectBlockLimit();

  presets.library = MPresetLibrary(productIdentifier);
  presetSwitch.SetStepper([this](int32_t step) { presets.StepPreset(step); });

  const bool hasDefaults = LoadDefaultSettings();
  // Default settings may have brought an index of their own. Load puts it back to 0, so without
  // defaults the plug-in starts with the first active preset.
  activePresets.Load(productName);
  if (!hasDefaults) LoadActivePreset();
}

MAudioEffectPluginToAudioPluginAdapter::~MAudioEffectPluginToAudioPluginAdapter() {
  // The stepper and the host's callbacks hold `this`, so both are taken away before the members
  // go. m_host is null when Initialize failed early.
  presetSwitch.SetStepper({});
  ClearAutomationAdapters();
  if (m_host) m_host->callbacks = {};
}

// The main group comes first, then the side chains. In stereo, two input groups give In L, In R,
// Sidechain L, Sidechain R; with three, the side chains are numbered: Sidechain L 1, Sidechain R
// 1, Sidechain L 2, Sidechain R 2. In surround a number replaces the letter, as in "Sidechain 1
// 0": group, then channel. Outputs have one group only.
void MAudioEffectPluginToAudioPluginAdapter::NamePins(int32_t inputGroups) {
  const bool isSurround = GetSurround();
  channelsPerGroup = isSurround ? kGroupStride : 2;
  const auto name = [&](const char* text, int32_t channel) {
    return text + (isSurround ? MString::FromInt64(channel) : MString(channel == 0 ? "L" : "R"));
  };
  for (int32_t channel = 0; channel < channelsPerGroup; ++channel) {
    inputPins.Append(name("In ", channel));
    outputPins.Append(name("Out ", channel));
  }
  for (int32_t group = 1; group < inputGroups; ++group) {
    for (int32_t channel = 0; channel < channelsPerGroup; ++channel) {
      if (inputGroups == 2) {
        inputPins.Append(name("Sidechain ", channel));
      } else if (isSurround) {
        inputPins.Append(Format("Sidechain {0} {1}", group, channel));
      } else {
        inputPins.Append(name("Sidechain ", channel) + " " + MString::FromInt64(group));
      }
    }
  }
}

void MAudioEffectPluginToAudioPluginAdapter::ConnectEffect() {
  // The effect keeps this pointer, so what is written to m_processInfo later, such as the sides or
  // whether the editor is open, reaches it without another call.
  m_effect->processInfo = &m_processInfo;
  m_processInfo.editorMode = GetEditorMode();
  for (MLFO& lfo : modulation.modulators) subProcessors.Append(&lfo.GetMIDIReset());
  m_initGUIEvent.Connect(this, &MAudioEffectPluginToAudioPluginAdapter::OnInitProcessingGUI);

  const auto connectEditors = [this] {
    for (AutomationAdapter* adapter : GetAutomationAdapters()) adapter->ConnectEditor();
  };
  // References found so far may mean adapters that are destroyed here. They are forgotten under
  // the same lock, so that ResolveParameterReference can't hand one out in between.
  m_host->callbacks.temporaryParametersGo = [this] {
    const MLockGuard processing(&processingLock);
    DestroyTemporaryAutomationAdapters();
    m_references.Clear();
  };
  // RebuildParameterAdapters has released the processing lock when the editors are connected.
  m_host->callbacks.parametersChanged = [this, connectEditors] {
    RebuildParameterAdapters();
    connectEditors();
  };
  m_host->callbacks.editorObjectsChanged = connectEditors;
  m_host->callbacks.largestBlockChanged = [this] { UpdateEffectBlockLimit(); };
}

// The order matters: the new adapters need their index, and the old references must be gone before
// the targets and MIDI controllers look up their parameters again. Otherwise they could be given
// numbers from before the change.
void MAudioEffectPluginToAudioPluginAdapter::RebuildParameterAdapters() {
  MLockGuard processing(&processingLock);
  DestroyTemporaryAutomationAdapters();
  BuildEffectParameters(*this, *m_effect, true);
  RebuildParameterIndex();
  m_references.Clear();
  modulation.ValidateTargets();
  midiControl.ResolveParameters();
}

// --- Set-up

void MAudioEffectPluginToAudioPluginAdapter::InitProcessing() {
  ShieldEntry("MAudioEffectPluginToAudioPluginAdapter::InitProcessing", [&] {
    {
      // Its scope ends before OnProcessingInitialized, which deals with the host's latency and the
      // editor.
      const MStateChange change(*this);
      InitProcessing_LockedPart();
    }
    OnProcessingInitialized();
  });
}

void MAudioEffectPluginToAudioPluginAdapter::InitProcessing_LockedPart() {
  // Compared with the latency at the end. If the effect goes from 0 to 512 samples, the base
  // class, first set up with 0, is set up once more with 512.
  const int32_t latency = GetProcessingLatency();
  MAudioPlugin::InitProcessing();
  m_channels = GetProcessedOutputChannels();
  m_processInfo.isMidSide = GetTraits(channelMode).isMidSide;
  const int32_t isSwapped = GetTraits(channelMode).isSwapped && GetOutputChannels() > 1;
  // `next` counts only the channels that are processed, while the side comes from the channel's
  // own place. With surround channels 0, 2 and 3 enabled, the sides are 0, 0, 1. A swapped mode
  // turns 0, 1 into 1, 0, but not for a single output.
  for (int32_t channel = 0, next = 0; channel < kGroupStride; ++channel)
    if (channelMode != MChannelMode::Surround || surroundChannels[channel])
      m_processInfo.sides[next++] = (channel + isSwapped) % 2;
  m_effect->InitProcessing(m_channels, processingRate);
  m_effect->Actualise();
  modulation.InitProcessing(processingRate);
  // The delays beside the effect are as long as its latency.
  if (GetProcessingLatency() != latency) MAudioPlugin::InitProcessing();
}

void MAudioEffectPluginToAudioPluginAdapter::OnProcessingInitialized() {
  UpdateLatency();
  m_effect->InitAnalysis();
  // Posted, because set-up may run on a thread other than the editor's; it arrives in
  // OnInitProcessingGUI.
  if (editor) PostToUI(m_initGUIEvent, {nullptr, nullptr});
}

int32_t MAudioEffectPluginToAudioPluginAdapter::GetInputGroupCount() {
  // The smaller number counts: three groups from the host and two in the effect give two. Before
  // Initialize has created the effect there is one.
  return std::min(MAudioPlugin::GetInputGroupCount(), m_host ? m_host->parameterBlock->largestInputGroups : 1);
}

// --- Audio

void MAudioEffectPluginToAudioPluginAdapter::PreProcess(float**, float**, int32_t, bool) {
  // With an effect limit of 1024 and a modulated block of 64, parts are at most 64 samples while a
  // modulator runs, and up to 1024 otherwise.
  interpolationBlock = m_largestModulatedBlock;
  maximumSubBlock = m_effectBlockLimit;
  if (modulation.IsRunning()) maximumSubBlock = std::min(maximumSubBlock, m_largestModulatedBlock);
}

void MAudioEffectPluginToAudioPluginAdapter::PrepareForProcessingOnce(float**, float**, int32_t) {
  modulation.PrepareBlock();
}

void MAudioEffectPluginToAudioPluginAdapter::Process(float** inputs, float** outputs, int32_t count) {
  // Stops at the first null channel, since a group may have fewer channels than are processed.
  const auto showPeaks = [&, channelCount = m_channels](MMeterInput* meter, float** channels) {
    if (!meter) return;
    for (int32_t i = 0; i < channelCount && channels[i]; ++i) {
      meter->AddPeak(i, FindPeakAbsolute(channels[i], count), count);
    }
  };
  GetHostTime(&m_time);
  // The modulators go first, so that the effect plays this part with the values they have just
  // set.
  modulation.Process(m_time, inputs, count, m_channels);
  // Input peaks are taken before the effect runs; should outputs share memory with inputs, the
  // meters still show what came in.
  showPeaks(meters.input, inputs);
  // Groups lie kGroupStride pointers apart, however many of their channels are in use.
  showPeaks(meters.sideChain, inputs + kGroupStride);
  // Reads and clears the request in one step, before the work: one that arrives during Actualise
  // stays pending for the next part.
  if (m_host->parameterBlock->actualisePending.exchange(false)) m_effect->Actualise();
  m_effect->Process(&m_time, inputs, outputs, count);
  showPeaks(meters.output, outputs);
}

void MAudioEffectPluginToAudioPluginAdapter::ProcessUpdate() {
  if (editor) m_effect->ProcessUpdate();
}

void MAudioEffectPluginToAudioPluginAdapter::ForgetAudio() {
  MAudioPlugin::ForgetAudio();
  m_effect->ForgetAudio();
  // Set-up at the unchanged rate is how the modulators forget what they heard.
  modulation.InitProcessing(processingRate);
}

void MAudioEffectPluginToAudioPluginAdapter::UpdateEditors() {
  MAudioPlugin::UpdateEditors();
  midiControl.TellReceived();
}

bool MAudioEffectPluginToAudioPluginAdapter::ApplyGainCorrection(double factor) {
  MPluginParameter* gain = FindGainParameter();
  if (!gain) return false;
  // The factor must be above 0. In decibels, 2 adds about 6.02 and 0.5 takes away as much. Clamp
  // may cut the result at the end of the range, and the answer is still true.
  gain->continuous.value = gain->continuous.value + 20 * std::log10(factor);
  gain->Clamp();
  return true;
}

int32_t MAudioEffectPluginToAudioPluginAdapter::GetGainIndex() const {
  const MPluginParameter* gain = FindGainParameter();
  return gain && gain->adapter ? gain->adapter->firstIndex : -1;
}

MPluginParameter* MAudioEffectPluginToAudioPluginAdapter::FindGainParameter() const {
  for (MPluginParameter* parameter : m_host->parameterBlock->parameters) {
    if (parameter->isGain) return parameter;
  }
  return nullptr;
}

// --- MIDI

void MAudioEffectPluginToAudioPluginAdapter::ProcessNote(const MNoteEvent& event) {
  MAudioPlugin::ProcessNote(event);
  midiControl.ProcessNote(event);
}

void MAudioEffectPluginToAudioPluginAdapter::ProcessAftertouch(int32_t offset, double eventPosition, int32_t channel,
                                                               int32_t note, double value) {
  MAudioPlugin::ProcessAftertouch(offset, eventPosition, channel, note, value);
  // Aftertouch is handed on as a controller with a number of its own. The note is dropped, so
  // pressure on one key counts like pressure on the whole channel.
  midiControl.ProcessController(channel, ControllerAftertouch, value);
}

void MAudioEffectPluginToAudioPluginAdapter::ProcessPitchBend(int32_t offset, double eventPosition, int32_t channel,
                                                              double value) {
  MAudioPlugin::ProcessPitchBend(offset, eventPosition, channel, value);
  midiControl.ProcessPitchBend(channel, value);
}

bool MAudioEffectPluginToAudioPluginAdapter::ProcessMIDIController(int32_t offset, double eventPosition,
                                                                   int32_t channel, int32_t controller, double value) {
  // The answer is the base class's alone; the MIDI controllers hear the event whether or not it
  // was taken.
  const bool isTaken = MAudioPlugin::ProcessMIDIController(offset, eventPosition, channel, controller, value);
  midiControl.ProcessController(channel, controller, value);
  return isTaken;
}

void MAudioEffectPluginToAudioPluginAdapter::AttachMIDIController(const MString& parameterID) {
  // Attach throws when no controller is free, and then no settings open.
  GetView().OpenMIDISettings(midiControl.Attach(parameterID), true);
}

// --- The user's commands

void MAudioEffectPluginToAudioPluginAdapter::SendAutomation(int32_t index, double value) {
  MAudioPlugin::SendAutomation(index, value);
  modulation.RecordAutomation(index, value);
}

void MAudioEffectPluginToAudioPluginAdapter::SetEditorOpened(bool opened) {
  MAudioPlugin::SetEditorOpened(opened);
  // Set before the effect is called, so that it finds the new value there.
  m_processInfo.isEditorOpen = opened;
  m_effect->SetEditorOpened(opened);
}

void MAudioEffectPluginToAudioPluginAdapter::SetBypassed(bool on) {
  // Begun before the lock and, as locals end in reverse order, finished after it: the lock is
  // never held while the pause starts or ends.
  const MHostPause pause(hostAdapter);
  const MLockGuard processing(&processingLock);
  isBypassed = on;
  if (hostAdapter) hostAdapter->SendBypassAutomation(on);
}

void MAudioEffectPluginToAudioPluginAdapter::SetChannelMode(MChannelMode mode) {
  {
    const MUserStep step(*this);  // the host may be saving
    channelMode = mode;
    // Otherwise StoreChannelMode would go on saving Surround in place of the mode that the user
    // has now chosen.
    m_missesSurround = false;
  }
  // Outside the step, as it takes its own locks.
  InitProcessing();
}

int32_t MAudioEffectPluginToAudioPluginAdapter::GetLargestModulatedBlock() {
  const MLockGuard processing(&processingLock);
  return m_largestModulatedBlock;
}

void MAudioEffectPluginToAudioPluginAdapter::SetLargestModulatedBlock(int32_t samples) {
  // The editor lock comes before the processing lock, as in Store; the other order could lock both
  // threads for good.
  const MLockGuard editing(&editorLock);  // the host may be saving
  const MLockGuard processing(&processingLock);
  m_largestModulatedBlock = samples;
}

void MAudioEffectPluginToAudioPluginAdapter::Panic() {
  // There is no setting to change here. Returning true makes ChangeSettings set up processing
  // anew, which a panic needs.
  ChangeSettings("MAudioEffectPluginToAudioPluginAdapter::Panic", [this] {
    std::ranges::fill(sustain, false);  // the end of the pedal may be lost, too
    ProcessAllNotesOff(0, 0);
    return true;
  });
  if (hostAdapter) hostAdapter->ReportLatency();  // also the one that it knows
}

// The way for changes that need processing set up again. `change` runs under the locks; if it
// returns false or throws, the set-up and the messages after it are skipped. The locks are
// released before OnProcessingInitialized.
template <class Change>
void MAudioEffectPluginToAudioPluginAdapter::ChangeSettings(const char* entry, Change change) {
  ShieldEntry(entry, [&] {
    {
      const MStateChange locks(*this);
      if (!change()) return;
      InitProcessing_LockedPart();
      restartInterpolation = true;
    }
    OnProcessingInitialized();
  });
}

// --- Random settings

void MAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings(double amount) {
  // Declared outside ChangeSettings, so that it ends only when the locks are free again.
  const MToldChanges changes(*this);
  // Mixing reads a file and must not run under the editor or processing lock, so it is done ahead.
  // Only a full draw, with an amount of 1, replaces the modulators' settings; a smaller one leaves
  // them and needs no mixes.
  const auto mixes = amount == 1 ? modulation.MixModulatorPresets() : MModulation::Mixes();
  ChangeSettings("MAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings", [&] {
    // LevelPreset watches this count to see whether its preset is still the one loaded. A slight
    // variation doesn't count as another state.
    if (amount == 1) ++stateLoads;
    DrawSettings(amount, mixes);
    return true;
  });
}

int32_t MAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart() {
  constexpr const char* kEntry = "MAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart";
  return ShieldEntry(kEntry, 0, [&] {
    MPresetMix mix = presets.MixRandomPreset();
    // Nothing to mix from: the present settings stay as they are.
    if (mix.choices < 1) return 0;
    const MModulation::Mixes mixes = modulation.MixModulatorPresets();
    const MToldChanges changes(*this);
    ChangeSettings(kEntry, [&] {
      ++stateLoads;
      LoadMix(mix, mixes);
      return true;
    });
    return mix.choices;
  });
}

void MAudioEffectPluginToAudioPluginAdapter::VisitRandomSettings(const std::function<void()>& visitor) {
  constexpr const char* kEntry = "MAudioEffectPluginToAudioPluginAdapter::VisitRandomSettings";
  ShieldEntry(kEntry, [&] {
    MPresetMix mix = presets.MixRandomPreset();
    const MModulation::Mixes mixes = modulation.MixModulatorPresets();
    ChangeSettings(kEntry, [&] {
      // The plug-in's own settings are kept here and loaded again under the same locks. stateLoads
      // stays as it is, because in the end nothing has changed.
      MXMLItem own;
      StoreSettings({true, &own});
      // Shielded by itself, so that a visitor that throws doesn't keep the own settings from
      // coming back.
      ShieldEntry(kEntry, [&] {
        if (mix.choices > 0) LoadMix(mix, mixes);
        // With four choices, one visit in four sees drawn settings instead of a mix; with one
        // choice, every visit does. Without any, the first test also avoids a division by zero.
        if (mix.choices < 1 || MRandom::Next() % mix.choices == 0) DrawSettings(1, mixes);
        visitor();
      });
      LoadSettings(own);
      return true;
    });
  });
}

void MAudioEffectPluginToAudioPluginAdapter::DrawSettings(double amount, const MModulation::Mixes& mixes) {
  // Modulated parameters are let go before they are given new values.
  modulation.ReleaseTargets();
  for (AutomationAdapter* adapter : GetAutomationAdapters()) {
    // Parameters of the modulation itself are left out; RandomizeModulators takes care of the
    // modulators.
    if (!adapter->isModulation) adapter->Randomize(amount);
  }
  if (amount == 1) RandomizeModulators(mixes);
}

void MAudioEffectPluginToAudioPluginAdapter::LoadMix(MPresetMix& mix, const MModulation::Mixes& mixes) {
  LoadSettings(mix.settings);
  // Behind LoadSettings, which would overwrite what these choose.
  m_effect->RandomizeGeneratorPresets();
  m_effect->RandomizeGroupPresets();
  RandomizeModulators(mixes);
}

void MAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsForMultiParameters(double amount) {
  const MToldChanges changes(*this);
  ChangeSettings("MAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsForMultiParameters", [&] {
    for (MMultiParameter& multiParameter : modulation.multiParameters) {
      // One without a name is taken as unused and keeps its value.
      if (multiParameter.name.IsEmpty()) continue;
      multiParameter.value.Randomize(amount, true);
      multiParameter.Apply(false);
    }
    return true;
  });
}

// Most sounds do without modulators.
void MAudioEffectPluginToAudioPluginAdapter::RandomizeModulators(const MModulation::Mixes& mixes) {
  // An odd number, one draw in two, brings modulators. An even one just switches them off.
  if (MRandom::Next() & 1) {
    modulation.RandomizeModulators(mixes);
  } else {
    for (MLFO& lfo : modulation.modulators) lfo.SetEnabled(false);
  }
}

// --- State

void MAudioEffectPluginToAudioPluginAdapter::Store(MXMLExchange& exchange) {
  if (!exchange.storing) {
    for (int32_t i = 0; i < MModulation::kCount; ++i) GetView().CloseEditor(MModulationKind::Modulator, i);
  }
  // Nobody takes a step while the host saves; see MUserStep.
  const MLockGuard editing(exchange.storing ? &editorLock : nullptr);
  {
    // Ends before the editor lock is taken for the view: a thread that needs both takes that one
    // first.
    MLockGuard processing(&processingLock);
    if (!exchange.storing) m_version = 328448;  // the last one that didn't write it
    exchange.ExchangeValue("Version", m_version);
    StoreChannelMode(exchange);
    exchange.ExchangeUnlessDefault("ControllersEnabled", midiControl.controllersEnabled);
    exchange.ExchangeUnlessDefault("NoteControllersEnabled", midiControl.noteControllersEnabled);
    presetSwitch.Store({exchange.storing, exchange.item->GetOrAddSubItem("PreviousNextPresetController")});
    // A copy, written back only when loading.
    bool bypassed = isBypassed;
    exchange.ExchangeUnlessDefault("Bypass", bypassed);
    exchange.ExchangeUnlessDefault("MaxLFOBlockSize", m_largestModulatedBlock, kLargestModulatedBlock);
    if (!exchange.storing) {
      isBypassed = bypassed;
      // A stored 0 would let PreProcess ask for parts without samples.
      m_largestModulatedBlock = std::max(m_largestModulatedBlock, 1);
    }
  }
  if (!exchange.storing) {
    const MLockGuard view(&editorLock);
    activePresets.LoadView(*exchange.item);
  }
  // Comes last: when loading, it sets processing up again, and that needs the channel mode read
  // above.
  StoreSettings(exchange);
}

void MAudioEffectPluginToAudioPluginAdapter::StoreChannelMode(const MXMLExchange& exchange) {
  // A surround state opened with two channels runs as LeftRight but is saved as Surround again, so
  // a later surround instance gets its mode back.
  MChannelMode mode = m_missesSurround ? MChannelMode::Surround : channelMode;
  ExchangeEnum(exchange, "ChannelMode", mode);
  if (mode == MChannelMode::Surround) {
    // A digit for each channel.
    MString digits;
    for (const bool isEnabled : surroundChannels) digits.AppendChar(isEnabled ? '1' : '0');
    exchange.ExchangeValue("SurroundChannelsEnable", digits);
    // Digits beyond kGroupStride are ignored, and channels without a digit keep their setting:
    // "101" switches only the first three.
    const int32_t count = exchange.storing ? 0 : std::min(digits.Length(), kGroupStride);
    for (int32_t i = 0; i < count; ++i) surroundChannels[i] = digits[i] != '0';
  }
  if (exchange.storing) return;
  // Old settings only tell this.
  if (bool isSurround = false; exchange.item->HasAttribute("EnableSurroundProcessing")) {
    // Where this attribute exists, it overrides the mode read above.
    exchange.ExchangeValue("EnableSurroundProcessing", isSurround);
    mode = isSurround ? MChannelMode::Surround : MChannelMode::LeftRight;
  }
  // NamePins gave channelsPerGroup 2 when the plug-in isn't in surround.
  m_missesSurround = mode == MChannelMode::Surround && channelsPerGroup < 3;
  channelMode = m_missesSurround ? MChannelMode::LeftRight : mode;
}

void MAudioEffectPluginToAudioPluginAdapter::StoreSettings(const MXMLExchange& exchange) {
  if (exchange.storing) {
    // Saving doesn't interrupt the sound: each part holds the processing lock for itself. Nobody loads meanwhile.
    MLockGuard editing(&editorLock);
    m_effect->Store(*exchange.item);
    StoreStandardSettings(exchange);
    return;
  }
  ChangeSettings("MAudioEffectPluginToAudioPluginAdapter::StoreSettings", [&] {
    ++stateLoads;
    LoadSettings(*exchange.item);
    return true;
  });
  // After the locks are released; names and layout may differ with the new settings.
  GetView().RefreshCaptions();
  RelayoutEditor();
}

// Under all locks.
void MAudioEffectPluginToAudioPluginAdapter::LoadSettings(MXMLItem& settings) {
  modulation.ReleaseTargets();  // before they have what is loaded
  // When the effect can't read its part, the modulators and controllers still get theirs.
  ShieldEntry("MPlugin::Load", [&] { m_effect->Load(settings); });
  StoreStandardSettings({false, &settings});
  // Needs both the effect's values and the modulators with their targets, so it runs behind both.
  modulation.KeepLoadedTargetsMoved();
}

void MAudioEffectPluginToAudioPluginAdapter::StoreStandardSettings(const MXMLExchange& exchange) {
  // What one part can't read doesn't keep the others from theirs. But nobody may keep half a state.
  const auto store = [&](const char* entry, auto part) {
    if (exchange.storing) {
      part();
    } else {
      ShieldEntry(entry, part);
    }
  };
  store("MAudioEffectPluginToAudioPluginAdapter::StoreLFO", [&] { modulation.StoreLFO(exchange); });
  store("MAudioEffectPluginToAudioPluginAdapter::StoreControllers", [&] { midiControl.StoreControllers(exchange); });
  store("MAudioEffectPluginToAudioPluginAdapter::StoreMultiParameters",
        [&] { modulation.StoreMultiParameters(exchange); });
  store("MAudioEffectPluginToAudioPluginAdapter::StoreActivePresets",
        [&] { activePresets.StoreActivePresets(exchange); });
  presets.StoreCurrentPresetIndex(exchange);
}

bool MAudioEffectPluginToAudioPluginAdapter::LoadPreset(MXMLItem& preset) {
  const MToldChanges changes(*this);
  StoreSettings({false, &preset});
  return true;
}

int32_t MAudioEffectPluginToAudioPluginAdapter::BeginLevelingPresets() {
  constexpr double kAveragingTime = 3;
  // Sets up the measurement that LevelPreset relies on; the result tells how many indexes it can
  // be given.
  MeasureGainOver(kAveragingTime);
  return presets.GetPresetCount();
}

bool MAudioEffectPluginToAudioPluginAdapter::LevelPreset(int32_t index, const std::function<void()>& wait) {
  const std::optional<MPresetEntry> loaded = presets.LoadPreset(index);
  if (!loaded) return false;
  // Taken after LoadPreset, which raises the count itself. From here on, another load makes the
  // measurement worthless.
  const MSameState same(&stateLoads);
  const std::weak_ptr<void> life = GetLife();
  wait();
  // The plug-in may be deleted during the wait, so no member is touched before this test.
  if (life.expired()) return false;
  // If the gain can't be applied, nothing is written to the library.
  const auto stored = ApplyMeasuredGain(same) ? presets.StoreCurrentPreset(*loaded) : std::nullopt;
  if (stored) presets.SetCurrentPreset(*stored);
  return stored.has_value();
}

void MAudioEffectPluginToAudioPluginAdapter::LoadActivePreset() {
  ShieldEntry("LoadActivePreset", [&] {
    if (activePresets.IsEmpty()) return;
    int32_t chosen;
    MXMLItem state;
    {
      const MLockGuard editing(&editorLock);  // the host may be saving or loading
      // Remembered, because the state loaded below may hold an index of its own and
      // StoreActivePresets would put that in its place.
      chosen = activePresets.current;
      // Throws when the preset holds no state; the plug-in then stays as it was.
      activePresets.ReadCurrent(state);
    }
    const MToldChanges changes(*this);
    StoreSettings({false, &state});
    const MLockGuard editing(&editorLock);
    activePresets.current = chosen;
    activePresets.isEditing = false;

    std::array<MString, MModulation::kCount> names;
    // Read after loading, so these are the names that the preset brought.
    for (int32_t i = 0; i < MModulation::kCount; ++i) names[i] = modulation.multiParameters[i].name;
    midiControl.PrepareMultiParameterControllers(names);
    RelayoutEditor();
  });
}

int32_t MAudioEffectPluginToAudioPluginAdapter::ResolveParameterReference(const MString& id) {
  // The same lock under which m_references is cleared when parameters change.
  MLockGuard processing(&processingLock);
  return m_references.Find(id);
}
