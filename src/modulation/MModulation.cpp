#include "modulation/MModulation.h"

#include <algorithm>

#include "core/MRandom.h"
#include "io/xml/MXMLExchange.h"

MModulation::MModulation(MModulationOwner& owner)
    : modulators{{{owner, 0}, {owner, 1}, {owner, 2}, {owner, 3}}},
      multiParameters{{{owner, 0}, {owner, 1}, {owner, 2}, {owner, 3}}},
      m_owner(owner) {}

// --- Audio thread

void MModulation::InitProcessing(double sampleRate) {
  for (MLFO& modulator : modulators) modulator.InitProcessing(sampleRate);
  for (MMultiParameter& multiParameter : multiParameters) multiParameter.InitProcessing(sampleRate);
}

bool MModulation::IsRunning() const {
  return (modulatorsEnabled && std::any_of(modulators.begin(), modulators.end(),
                                           [](const MLFO& modulator) { return modulator.IsRunning(); })) ||
         std::any_of(multiParameters.begin(), multiParameters.end(),
                     [](const MMultiParameter& multiParameter) { return multiParameter.IsRamping(); });
}

void MModulation::PrepareBlock() {
  if (!modulatorsEnabled) return;
  for (MLFO& modulator : modulators) modulator.RestoreWhenDisabled();
}

void MModulation::Process(const MHostTimeRecord& time, const float* const* channels, int32_t n, int32_t channelCount) {
  if (modulatorsEnabled) {
    m_phases.Advance();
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

// --- The user's commands

void MModulation::EnableModulators(bool on) {
  MLockGuard processing(&m_owner.plugin.processingLock);
  modulatorsEnabled = on;
  if (!on) RestoreTargets();
}

void MModulation::RestoreTargets() {
  for (MLFO& modulator : modulators) {
    if (modulator.enabled.toggle.value) modulator.RestoreTargets();
  }
}

MModulation::Mixes MModulation::MixModulatorPresets() const {
  Mixes mixes;
  for (int32_t i = 0; i < kCount; ++i) mixes[i] = modulators[i].presets.MixRandomPreset();
  return mixes;
}

void MModulation::RandomizeModulators(Mixes mixes) {
  {
    MLockGuard processing(&m_owner.plugin.processingLock);
    const auto count = static_cast<int32_t>(MRandom::Next() & 3);
    for (MLFO& modulator : modulators) modulator.Disable();
    // They are enabled last: a modulator that is on gives its targets old values back.
    for (int32_t i = 0; i < count; ++i) {
      modulators[i].LoadRandomPreset(mixes[i]);
      modulators[i].enabled.toggle.value = true;
    }
  }
  NotifyRandomized();
}

void MModulation::RandomizeEnabledModulators() {
  Mixes mixes = MixModulatorPresets();
  {
    MLockGuard processing(&m_owner.plugin.processingLock);
    RestoreTargets();
    for (int32_t i = 0; i < kCount; ++i) {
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
  MOwnedList<MXMLItem> stored;
  for (MMultiParameter& multiParameter : multiParameters) {
    stored.Append(std::make_unique<MXMLItem>());
    multiParameter.Store({true, stored[stored.Count() - 1]});
  }
  stored.Move(from, to);
  for (int32_t i = 0; i < kCount; ++i) multiParameters[i].Store({false, stored[i]});
  m_owner.GetView().RefreshCaptions();
}

void MModulation::AttachMIDIController(int32_t multiParameter) {
  try {
    m_owner.AttachMIDIController("MultiParameter " + MString::FromInt64(multiParameter + 1));
  } catch (const MException& e) {
    m_owner.GetView().ShowError(e.GetMessage());
  }
}

// --- Storage

namespace {

bool IsUsed(const auto& modulator) {
  const MLockGuard guard(&modulator.GetLock());
  return modulator.targets.Count() > 1 || modulator.targets[0]->enabled;
}

// Each in an item of its own, named by the prefix and its number.
template <class Modulators, class StoreOne>
void StoreEach(const MXMLExchange& exchange, const char* prefix, Modulators& modulators, bool onlyUsed,
               StoreOne storeOne) {
  for (auto& modulator : modulators) {
    const MString name = prefix + MString::FromInt64(modulator.GetIndex());
    if (exchange.storing) {
      exchange.item->RemoveSubItems(name);
      if (!onlyUsed || IsUsed(modulator)) storeOne(modulator, MXMLExchange{true, exchange.item->AddSubItem(name)});
    } else if (MXMLItem* item = exchange.item->FindSubItem(name)) {
      storeOne(modulator, MXMLExchange{false, item});
    } else {
      modulator.Reset();
    }
  }
}

void StoreModulator(MLFO& modulator, const MXMLExchange& exchange) { modulator.Store(exchange, true); }

}  // namespace

bool MModulation::LoadPreset(MXMLItem& preset) {
  StoreModulatorsPreset({false, &preset});
  return true;
}

void MModulation::StoreModulatorsPreset(const MXMLExchange& exchange) {
  {
    MLockGuard processing(exchange.storing ? nullptr : &m_owner.plugin.processingLock);
    StoreEach(exchange, "LFO", modulators, false, StoreModulator);
  }
  if (!exchange.storing) m_owner.GetView().RefreshCaptions();
}

void MModulation::StoreLFO(const MXMLExchange& exchange) {
  const MXMLExchange all{exchange.storing, exchange.item->GetOrAddSubItem("LFOs")};
  all.ExchangeUnlessDefault("Enabled", modulatorsEnabled, true);
  StoreEach(all, "LFO", modulators, true, StoreModulator);
}

void MModulation::StoreMultiParameters(const MXMLExchange& exchange) {
  const MXMLExchange all{exchange.storing, exchange.item->GetOrAddSubItem("MultiParameters")};
  StoreEach(all, "MultiParameter", multiParameters, true,
            [](MMultiParameter& multiParameter, const MXMLExchange& part) { multiParameter.Store(part); });
}
