/*
 * Holds four modulators and four multi-parameters, and applies to them as groups what the audio
 * thread, the user and storage ask for. In a block the modulators run first, if their common
 * switch is on, and then the multi-parameters ramp, whatever the switch says. Commands that
 * replace settings take the editor lock for the whole group and refresh the view after letting it
 * go. For storage, each element exchanges its settings with an XML item of its own, found by
 * prefix and index.
 */
#include "modulation/MModulation.h"

#include <algorithm>

#include "core/MRandom.h"
#include "io/xml/MXMLExchange.h"
#include "plugin/MToldChanges.h"

MModulation::MModulation(MModulationOwner& owner)
    : modulators{{{owner, 0}, {owner, 1}, {owner, 2}, {owner, 3}}},
      multiParameters{{{owner, 0}, {owner, 1}, {owner, 2}, {owner, 3}}},
      m_owner(owner) {}

// --- Audio thread

void MModulation::InitProcessing(double sampleRate) {
  for (MLFO& modulator : modulators) modulator.InitProcessing(sampleRate);
  for (MMultiParameter& multiParameter : multiParameters) multiParameter.InitProcessing(sampleRate);
}

// The common switch silences only the modulators; a multi-parameter that is still ramping counts
// even when it is off.
bool MModulation::IsRunning() const {
  return (modulatorsEnabled && std::any_of(modulators.begin(), modulators.end(),
                                           [](const MLFO& modulator) { return modulator.IsRunning(); })) ||
         std::any_of(multiParameters.begin(), multiParameters.end(),
                     [](const MMultiParameter& multiParameter) { return multiParameter.IsRamping(); });
}

void MModulation::PrepareBlock() {
  if (!modulatorsEnabled) return;
  for (MLFO& modulator : modulators) modulator.FollowSwitch(true);
}

void MModulation::Process(const MHostTimeRecord& time, const float* const* channels, int32_t n, int32_t channelCount) {
  if (modulatorsEnabled) {
    // The modulators share m_phases, so it starts once a block, before the first of them.
    m_phases.Start();
    for (MLFO& modulator : modulators) {
      if (modulator.IsRunning()) modulator.Process(time, channels, n, channelCount, m_phases);
    }
  }
  RampMultiParameters(n);
}

void MModulation::RampMultiParameters(int32_t n) {
  for (MMultiParameter& multiParameter : multiParameters) multiParameter.Ramp(n);
}

void MModulation::RecordAutomation(int32_t parameter, double value) {
  for (MLFO& modulator : modulators) modulator.RecordAutomation(parameter, value);
  for (MMultiParameter& multiParameter : multiParameters) multiParameter.RecordAutomation(parameter, value);
}

// --- The user's commands. Those that change several modulators hold the lock of a save from the first to the last, but
// let blocks in between them: all at once would hold these up.

void MModulation::EnableModulators(bool on) {
  const MUserStep step(m_owner.plugin);
  modulatorsEnabled = on;
  // The switch falls first: if the targets were released before it, a block in between could let
  // the modulators move them again.
  if (!on) ReleaseTargets();
}

MModulation::Mixes MModulation::MixModulatorPresets() const {
  Mixes mixes;
  // A mix is made for every modulator, also for those that will not use it, so that this work can
  // be done before the editor lock is taken.
  for (int32_t i = 0; i < kCount; ++i) mixes[i] = modulators[i].presets.MixRandomPreset();
  return mixes;
}

void MModulation::RandomizeModulators(Mixes mixes) {
  {
    const MLockGuard editing(&m_owner.plugin.editorLock);
    // Gives 0 to 3. With 2, modulators 0 and 1 get a preset and are switched on, and the others
    // stay off; with 0, all are off.
    const auto count = static_cast<int32_t>(MRandom::Next() & 3);
    for (MLFO& modulator : modulators) modulator.SetEnabled(false);
    for (int32_t i = 0; i < count; ++i) {
      modulators[i].LoadRandomPreset(mixes[i]);
      // Set after the load, so that the modulator is on whatever the preset brought.
      modulators[i].enabled.toggle.value = true;
    }
  }
  NotifyRandomized();
}

void MModulation::RandomizeEnabledModulators() {
  Mixes mixes = MixModulatorPresets();
  {
    const MLockGuard editing(&m_owner.plugin.editorLock);
    for (int32_t i = 0; i < kCount; ++i) {
      // Tested under the lock, while the mixes were made before it; the mix of a modulator that is
      // off is dropped.
      if (modulators[i].enabled.toggle.value) modulators[i].LoadRandomPreset(mixes[i]);
    }
  }
  NotifyRandomized();
}

void MModulation::NotifyRandomized() {
  m_owner.plugin.restartInterpolation = true;
  m_owner.GetView().RefreshCaptions();
  m_owner.plugin.RelayoutEditor();
}

void MModulation::ValidateTargets() {
  for (MLFO& modulator : modulators) modulator.ValidateTargets();
  for (MMultiParameter& multiParameter : multiParameters) multiParameter.ValidateTargets();
}

void MModulation::MoveMultiParameter(int32_t from, int32_t to) {
  {
    // The objects keep their places, since each was built with its index; only their settings
    // travel. They go into a list of items, the list is reordered, and each object loads what now
    // stands at its index.
    const MLockGuard editing(&m_owner.plugin.editorLock);
    MOwnedList<MXMLItem> stored;
    for (MMultiParameter& multiParameter : multiParameters) {
      stored.Append(std::make_unique<MXMLItem>());
      multiParameter.Store({true, stored[stored.Count() - 1]});
    }
    stored.Move(from, to);
    // Loading starts only when all four are stored, or a setting could be overwritten before it
    // was read.
    for (int32_t i = 0; i < kCount; ++i) multiParameters[i].Store({false, stored[i]});
  }
  m_owner.GetView().RefreshCaptions();
}

void MModulation::AttachMIDIController(int32_t multiParameter) {
  try {
    // Names count from 1 here: index 0 is "MultiParameter 1".
    m_owner.AttachMIDIController("MultiParameter " + MString::FromInt64(multiParameter + 1));
  } catch (const MException& e) {
    m_owner.GetView().ShowError(e.GetMessage());
  }
}

// --- Storage

namespace {

// Each in an item of its own, named by the prefix and its number.
template <class Modulators, class StoreOne>
void StoreEach(const MXMLExchange& exchange, const char* prefix, Modulators& modulators, bool onlyChanged,
               StoreOne storeOne) {
  for (auto& modulator : modulators) {
    const MString name = prefix + MString::FromInt64(modulator.GetIndex());
    if (exchange.storing) {
      // Goes first, so that storing again into the same item leaves no duplicate, and no old
      // settings when the new ones are left out below.
      exchange.item->RemoveSubItems(name);
      auto item = std::make_unique<MXMLItem>(name);
      storeOne(modulator, MXMLExchange{true, item.get()});
      // An element with initial settings is left out when onlyChanged is set. Loading finds no
      // item for it and resets it, which gives the same settings back.
      if (!onlyChanged || !modulator.HasInitialSettings(*item)) exchange.item->AddSubItem(std::move(item));
    } else if (MXMLItem* item = exchange.item->FindSubItem(name)) {
      storeOne(modulator, MXMLExchange{false, item});
    } else {
      modulator.Reset();
    }
  }
}

}  // namespace

bool MModulation::LoadPreset(MXMLItem& preset) {
  const MToldChanges changes(m_owner.plugin);
  StoreModulatorsPreset({false, &preset});
  return true;
}

void MModulation::StoreModulatorsPreset(const MXMLExchange& exchange) {
  {
    // Only loading changes the modulators, so only loading asks for the editor lock.
    const MLockGuard editing(exchange.storing ? nullptr : &m_owner.plugin.editorLock);
    StoreEach(exchange, "LFO", modulators, false,
              [](MLFO& modulator, const MXMLExchange& part) { modulator.Store(part, true); });
  }
  if (!exchange.storing) m_owner.GetView().RefreshCaptions();
}

void MModulation::StoreLFO(const MXMLExchange& exchange) {
  // Loading adds the item too when it is missing. It is then empty, and each modulator is reset.
  const MXMLExchange all{exchange.storing, exchange.item->GetOrAddSubItem("LFOs")};
  all.ExchangeUnlessDefault("Enabled", modulatorsEnabled, true);
  StoreEach(all, "LFO", modulators, true,
            [](MLFO& modulator, const MXMLExchange& part) { modulator.Store(part, true); });
}

void MModulation::StoreMultiParameters(const MXMLExchange& exchange) {
  const MXMLExchange all{exchange.storing, exchange.item->GetOrAddSubItem("MultiParameters")};
  StoreEach(all, "MultiParameter", multiParameters, true,
            [](MMultiParameter& multiParameter, const MXMLExchange& part) { multiParameter.Store(part); });
}

void MModulation::ReleaseTargets() {
  const MLockGuard processing(&m_owner.plugin.processingLock);
  m_owner.plugin.ReleaseParameters(~0u, false);
}

void MModulation::KeepLoadedTargetsMoved() {
  if (!modulatorsEnabled) return;
  for (MLFO& modulator : modulators) {
    if (modulator.IsRunning()) modulator.KeepLoadedTargetsMoved();
  }
  // One may move the others, in any order.
  for (int32_t i = 0; i < kCount; ++i) {
    // A pass in index order may carry a movement only one link further. If 3 moves 2, 2 moves 1
    // and 1 moves 0, the first pass brings 2 up to date, the second 1, the third 0, and the fourth
    // what 0 moves. So there are as many passes as multi-parameters.
    for (MMultiParameter& multiParameter : multiParameters) multiParameter.KeepLoadedTargetsMoved();
  }
}
