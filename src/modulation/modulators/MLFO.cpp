/*
 * Makes one value for each part of a block and moves the targets by it. Process either reads that
 * value from automation or has ComputeOutput make it: AdvancePhase moves the wave on, and the mode
 * decides which source is combined with it. Notes reach the same state through the nested MIDI
 * processor, which can set the phase or play the envelope. Loading and processing exclude each
 * other by the plug-in's processing lock. InitProcessing has to come before Process, because the
 * wave's speed is divided by a sample rate that starts as 0.
 */
#include "modulation/modulators/MLFO.h"

#include <cmath>

#include "core/MRandom.h"
#include "core/events/PostToUI.h"
#include "modulation/MModulation.h"
#include "modulation/settings.h"
#include "plugin/MToldChanges.h"
#include "plugin/effect/MPlugin.h"
#include "values/ExchangeEnum.h"
#include "values/textcallbacks.h"

namespace {

constexpr MSetting<MLFO> kSettings[] = {
    {&MLFO::frequency, "Frequency", "Frequency", 0.001, 1, 0.1, TextCallbackFrequency},
    {&MLFO::automatedValue, "Automated value", "AutomatedValue", 0, 1, 0.5, TextCallbackPercent},
};

}  // namespace

MLFO::MLFO(MModulationOwner& owner, int32_t index)
    : MParameterToEditContainer(owner, MModulationKind::Modulator, index) {
  enabled.DefineSwitch("Enabled", {}, "", false);
  sideChain.DefineSwitch("Side-chain", {}, "", false);
  DefineSettings(*this, kSettings, {});
  sync.Setup({});
  generator.lockRef = envelope.adsr.lock = &owner.plugin.processingLock;
  generator.stateLoads = &owner.plugin.stateLoads;
  follower.sideChain.equalizer.lock = &owner.plugin.processingLock;
  follower.ApplySettings();
  // Comes last, because it keeps the defaults set above as what Reset loads.
  Store({true, &m_initialSettings}, true);
}

void MLFO::Reset() {
  MLockGuard processing(&m_owner.plugin.processingLock);
  // Loads from a copy, because Store fetches the parts with GetOrAddSubItem, which can add to the
  // item it is given.
  MXMLItem initial = m_initialSettings;
  Store({false, &initial}, true);
  m_phase = 0;
}

// --- Storage

void MLFO::Store(const MXMLExchange& exchange, bool full) {
  const bool isLoading = !exchange.storing;
  // Reset, LoadPreset and LoadRandomPreset hold this lock already when they get here, so it has to
  // let the same thread in again.
  MLockGuard processing(&m_owner.plugin.processingLock);
  if (full) {
    exchange.ExchangeUnlessDefault("Enabled", enabled.toggle.value);
    StoreTargets(exchange, [&](const MXMLExchange& part, MLFOParameter& target) { target.Store(part, m_owner); });
  }
  StoreSettings(exchange, *this, kSettings);
  exchange.ExchangeUnlessDefault("HiSpeed", hiSpeed);
  exchange.ExchangeUnlessDefault("RestoreWhenDisabled", restoreWhenDisabled);
  exchange.ExchangeUnlessDefault("PhaseSyncGroup", phaseSyncGroup);
  // Settings that name no mode then mean Normal, and not whatever was set before.
  if (isLoading) mode = {};
  ExchangeEnum(exchange, "Mode", mode);
  exchange.ExchangeUnlessDefault("SideChain", sideChain.toggle.value);
  exchange.ExchangeUnlessDefault("AutomationR", automationRead);
  exchange.ExchangeUnlessDefault("AutomationW", automationWrite);
  presets.StoreCurrentPresetIndex(exchange);

  const auto part = [&](const char* name) {
    return MXMLExchange{exchange.storing, exchange.item->GetOrAddSubItem(name)};
  };
  m_midiReset.Store(part("MIDIReset"));
  const MXMLExchange followerPart = part("Envelope");
  // Old settings tell the mode here.
  if (bool isFollowing = false; isLoading && followerPart.item->HasAttribute("Enabled")) {
    followerPart.ExchangeValue("Enabled", isFollowing);
    mode = isFollowing ? MLFOMode::Envelope : MLFOMode::Normal;
  }
  follower.Store(followerPart);
  envelope.adsr.Store(part("MIDIEnvelope"));
  envelope.Store(part("AudioEnvelope"));
  randomizer.Store(part("Random"));
  pitch.Store(part("Pitch"));
  const MXMLExchange wave = part("Signal");
  if (isLoading) {
    generator.LoadSettings(wave.item);
  } else {
    generator.SaveSettings(wave.item);
  }
  sync.Store(part("Sync"));
  if (!isLoading) return;
  // Filling in the settings is not enough for the follower: its detector and band-pass take them
  // up here.
  follower.ApplySettings();
  StopRecording();
  m_owner.plugin.restartInterpolation = true;
}

// --- Chance

bool MLFO::LoadPreset(MXMLItem& preset) {
  {
    // Declared before the lock and so destroyed after it: whatever its end does happens with the
    // lock released.
    const MToldChanges changes(m_owner.plugin);
    MLockGuard processing(&m_owner.plugin.processingLock);
    Store({false, &preset}, false);
  }
  m_owner.GetView().RefreshCaptions();
  return true;
}

// One hold of the lock spans both steps, so no block is processed with the new targets and the old
// settings. When the mix has no choices, only the targets change.
void MLFO::LoadRandomPreset(MPresetMix& mix) {
  MLockGuard processing(&m_owner.plugin.processingLock);
  RandomizeTargets();
  if (mix.choices > 0) {
    Store({false, &mix.settings}, false);
    PostToUI(presets.presetChanged, {nullptr, &presets});
  }
  ValidateTargets();
}

void MLFO::RandomizeTargets() {
  MLockGuard processing(&m_owner.plugin.processingLock), guard(&GetLock());
  ReleaseTargets();
  KeepFirstTarget();
  targets[0]->AssignRandomParameter(m_owner.plugin);
  // Three in most cases.
  const auto count = static_cast<int32_t>(std::pow(MRandom::Next() & 0xFF, 0.25));
  // The byte gives a count from 0 to 3: 81 and above give 3, which is 175 of 256 cases, and 16 to
  // 80 give 2. With 0 or 1 the loop doesn't run and the first target stays alone.
  for (int32_t i = 1; i < count; ++i) {
    MLFOParameter& added = AppendTarget();
    added.AssignRandomParameter(m_owner.plugin);
    // The new target is compared with those before it and dropped when its parameter is taken, so
    // fewer than `count` may remain.
    const int32_t last = targets.Count() - 1;
    const auto isSame = [&](const MLFOParameter* target) { return target->index == added.index; };
    if (std::any_of(targets.begin(), targets.begin() + last, isSame)) targets.Delete(last);
  }
  NotifyReplaced();
}

void MLFO::SetEnabled(bool on) {
  const MUserStep step(m_owner.plugin);
  enabled.toggle.value = on;
  if (!on) ReleaseTargets();
}

// --- MIDI

void MLFO::MIDIReset::ProcessNote(const MNoteEvent& event) {
  MLockGuard processing(&m_lfo.m_owner.plugin.processingLock);
  MMIDIResetProcessor::ProcessNote(event);
  if (!m_lfo.HearsNotes()) return;
  // Has to come before the envelope hears the note. Otherwise the next ComputeOutput would find a
  // changed source and close the gate that this note has just opened. It also ends a gate left
  // open by loud audio, whose bit is the same as that of channel 0.
  m_lfo.CheckGate();
  m_lfo.envelope.ProcessNote(event);
}

void MLFO::MIDIReset::Reset() {
  m_lfo.m_owner.plugin.processingLock.AssertHeld();
  if (m_lfo.enabled.toggle.value) m_lfo.m_phase = phase;
}

// Another source doesn't hear the end of what has opened the gate.
void MLFO::CheckGate() {
  // The other modes count as having no source, so leaving the envelope mode closes the gate too.
  const auto source = mode == MLFOMode::MIDIEnvelope ? std::optional(envelope.source) : std::nullopt;
  if (source == m_gateSource) return;
  m_gateSource = source;
  envelope.CloseGate();
}

// --- Processing

void MLFO::InitProcessing(double sampleRate) {
  MLockGuard processing(&m_owner.plugin.processingLock);
  m_sampleRate = sampleRate;
  follower.InitProcessing(sampleRate);
  envelope.InitProcessing(sampleRate);
  randomizer.InitProcessing(sampleRate);
  pitch.InitProcessing(sampleRate);
}

void MLFO::FollowSwitch(bool isCommand) {
  m_owner.plugin.processingLock.AssertHeld();
  if (!IsRunning()) m_owner.plugin.ReleaseParameters(GetMovers(), isCommand && !restoreWhenDisabled);
}

void MLFO::Process(const MHostTimeRecord& time, const float* const* channels, int32_t n, int32_t channelCount,
                   MPhaseSyncTable& phases) {
  m_owner.plugin.processingLock.AssertHeld();
  SyncTargets();
  // From the parameter's range to the modulator's: 0.75 gives 0.5.
  double output = 2 * automatedValue.continuous.value - 1;
  // Writing wins when both are on. With reading alone nothing is computed, so the phase and the
  // detectors stand still meanwhile.
  if (automationWrite || !automationRead) output = ComputeOutput(time, channels, n, channelCount, phases);
  if (automationWrite) {
    // The way back: an output of -0.5 is written as 0.25.
    automatedValue.SetValue(std::clamp((output + 1) / 2, 0.0, 1.0));
    if (automatedValue.adapter) automatedValue.adapter->SendAllAutomation();
  }
  MLockGuard guard(&GetLock());
  for (int32_t i = 0; i < targets.Count(); ++i) {
    if (!HasEffect(i)) continue;
    m_owner.plugin.MoveParameter(targets[i]->index, targets[i]->Compute(output, *targets[0]), GetMovers());
  }
}

double MLFO::ComputeOutput(const MHostTimeRecord& time, const float* const* channels, int32_t n, int32_t channelCount,
                           MPhaseSyncTable& phases) {
  CheckGate();
  generator.ApplyPendingUpdate();
  const double wave = generator.GetValue(AdvancePhase(time, n, phases));
  // A plug-in without a side-chain hears its input.
  const float* const* sideChainChannels = channels + MAudioPlugin::kGroupStride;
  const MLFOInput input{sideChain.toggle.value && sideChainChannels[0] ? sideChainChannels : channels, channelCount, n};
  switch (mode) {
    case MLFOMode::Normal: break;
    case MLFOMode::Envelope: return follower.projection.GetOutput(follower.Process(input), wave, generator);
    case MLFOMode::MIDIEnvelope: return envelope.projection.GetOutput(envelope.Process(input), wave, generator);
    case MLFOMode::Random: return randomizer.projection.GetOutput(randomizer.Process(time, n), wave, generator);
    case MLFOMode::Pitch: {
      // A share of 0.25 mixes a quarter of the wave with three quarters of the pitch.
      const double share = pitch.lfoModulation.continuous.value;
      return share * wave + (1 - share) * pitch.Process(input);
    }
  }
  return wave;
}

// Answers the phase at the end of the part: what it moves glides there.
double MLFO::AdvancePhase(const MHostTimeRecord& time, int32_t n, MPhaseSyncTable& phases) {
  // In cycles per sample: 2 Hz at a rate of 48000 make about 0.0000417, so 480 samples move the
  // phase by 0.02.
  double speed = frequency.continuous.value / m_sampleRate * (hiSpeed ? 10 : 1);
  // A copy, so that the phase from the sync can be left unused below while its speed is taken.
  double hostPhase = m_phase;
  sync.Compute(time, &hostPhase, &speed, m_sampleRate);
  // Where notes set the phase, only the speed is the host's.
  if (!m_midiReset.enabled) m_phase = hostPhase;
  phases.Join(phaseSyncGroup, sync.enabled, m_phase, speed);
  // Only the fraction is kept: 0.98 + 0.05 gives 0.03. A negative result, or one that is no
  // number, becomes 0, so that it can't stay in m_phase and spoil the parts that follow.
  const double next = std::fmod(m_phase + n * speed, 1);
  return m_phase = next >= 0 ? next : 0;
}
