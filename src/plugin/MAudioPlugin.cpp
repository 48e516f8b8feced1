#include "plugin/MAudioPlugin.h"

#include <algorithm>
#include <cmath>

#include "core/MRandom.h"
#include "core/ShieldEntry.h"
#include "core/text/words.h"
#include "io/xml/MXMLExchange.h"
#include "plugin/processing/MBlockProcessor.h"
#include "plugin/processing/channelmodes.h"
#include "vector/simd.h"

MAudioPlugin::MAudioPlugin() : m_blocks(std::make_unique<MBlockProcessor>(*this)) {}

MAudioPlugin::~MAudioPlugin() { ClearAutomationAdapters(); }

// --- Parameters

template <class Result, class Operation>
Result MAudioPlugin::Dispatch(const char* entry, int32_t index, Result fallback, Operation operation) const {
  AutomationAdapter* adapter = FindAdapter(index);
  if (!adapter) return fallback;
  return ShieldEntry(entry, std::move(fallback), [&] { return operation(*adapter, index - adapter->firstIndex); });
}

void MAudioPlugin::SetParameter(int32_t index, double value, bool noNotify) {
  Dispatch("MAudioPlugin::SetParameter", index, false, [&](AutomationAdapter& adapter, int32_t i) {
    adapter.SetParameter(i, value, noNotify);
    return true;
  });
}

void MAudioPlugin::SetParameterIfChanged(int32_t index, double value, bool noNotify) {
  Dispatch("MAudioPlugin::SetParameterIfChanged", index, false, [&](AutomationAdapter& adapter, int32_t i) {
    if (std::fabs(value - adapter.GetParameter(i)) > 1e-7) adapter.SetParameter(i, value, noNotify);
    return true;
  });
}

double MAudioPlugin::GetParameter(int32_t index) {
  return Dispatch("MAudioPlugin::GetParameter", index, 0.0,
                  [](AutomationAdapter& adapter, int32_t i) { return adapter.GetParameter(i); });
}

MString MAudioPlugin::GetParameterName(int32_t index) {
  return Dispatch("MAudioPlugin::GetParameterName", index, MString(),
                  [](AutomationAdapter& adapter, int32_t i) { return adapter.GetParameterName(i); });
}

MString MAudioPlugin::GetParameterID(int32_t index) {
  return Dispatch("MAudioPlugin::GetParameterID", index, MString(), [](AutomationAdapter& adapter, int32_t i) {
    return JoinWithDash(JoinWithDash(adapter.idPrefix, adapter.GetParameterPath(i)), adapter.GetParameterName(i));
  });
}

MString MAudioPlugin::GetParameterValueName(int32_t index) {
  return Dispatch("MAudioPlugin::GetParameterValueName", index, MString(),
                  [](AutomationAdapter& adapter, int32_t i) { return adapter.GetParameterValueName(i); });
}

MString MAudioPlugin::GetParameterValueNameFrom01(int32_t index, double value) {
  return Dispatch("MAudioPlugin::GetParameterValueNameFrom01", index, MString(),
                  [&](AutomationAdapter& adapter, int32_t i) { return adapter.GetParameterValueNameFrom01(i, value); });
}

double MAudioPlugin::ParseParameterValueName(int32_t index, const MString& text) {
  return Dispatch("MAudioPlugin::ParseParameterValueName", index, 0.0,
                  [&](AutomationAdapter& adapter, int32_t i) { return adapter.ParseParameterValueName(i, text); });
}

MString MAudioPlugin::GetParameterUnitsName(int32_t index) {
  return Dispatch("MAudioPlugin::GetParameterUnitsName", index, MString(),
                  [](AutomationAdapter& adapter, int32_t i) { return adapter.GetParameterUnitsName(i); });
}

int32_t MAudioPlugin::GetParameterType(int32_t index) {
  return Dispatch("MAudioPlugin::GetParameterType", index, 1,
                  [](AutomationAdapter& adapter, int32_t i) { return adapter.GetParameterType(i); });
}

double MAudioPlugin::GetParameterDefaultValue(int32_t index) {
  return Dispatch("MAudioPlugin::GetParameterDefaultValue", index, 0.5,
                  [](AutomationAdapter& adapter, int32_t i) { return adapter.GetParameterDefaultValue(i); });
}

bool MAudioPlugin::IsParameterRandomizable(int32_t index) {
  return Dispatch("MAudioPlugin::IsParameterRandomizable", index, false,
                  [](AutomationAdapter& adapter, int32_t) { return adapter.IsRandomizable(); });
}

int32_t MAudioPlugin::FindParameterByID(const MString& id) {
  if (id.IsEmpty()) return 0;
  if (m_parameterIDs.Count() == 0) {
    for (int32_t i = GetTotalParameterCount() - 1; i >= 0; --i) m_parameterIDs.Insert({GetParameterID(i), i});
  }
  const MNameValue<int32_t>* found = m_parameterIDs.Find(id);
  return found ? found->value : -1;
}

int32_t MAudioPlugin::GetRandomParameterIndex(const MStringList& excludedWords) {
  MList<int32_t> candidates;
  for (int32_t i = 0; i < GetTotalParameterCount(); ++i) {
    if (!IsParameterRandomizable(i) || !CanRandomizeParameter(i)) continue;
    const MString id = GetParameterID(i);
    const auto isInID = [&](const MString& word) { return id.FindString(word) >= 0; };
    if (std::none_of(excludedWords.begin(), excludedWords.end(), isInID)) candidates.Append(i);
  }
  return candidates.IsEmpty() ? -1 : candidates[static_cast<int32_t>(MRandom::Next() % candidates.Count())];
}

void MAudioPlugin::RebuildParameterIndex() {
  MLockGuard guard(&processingLock);
  // The host's parameters keep their numbers when temporary ones come and go.
  std::stable_sort(m_adapters.begin(), m_adapters.end(), [&](const AutomationAdapter* a, const AutomationAdapter* b) {
    if (a->isTemporary != b->isTemporary) return b->isTemporary;
    return automationCompatibilityMode && a->orderKey < b->orderKey;
  });
  m_parameters.Clear();
  m_parameterIDs.Clear();
  m_publicParameterCount = 0;
  for (AutomationAdapter* adapter : m_adapters) {
    adapter->firstIndex = m_parameters.Count();
    m_parameters.AppendFill(adapter->parameterCount, adapter);
    if (!adapter->isTemporary) m_publicParameterCount = m_parameters.Count();
  }
  m_interpolation.Rebuild();
}

void MAudioPlugin::DestroyTemporaryAutomationAdapters() {
  ShieldEntry("MAudioPlugin::DestroyTemporaryAutomationAdapters",
              [&] { RemoveAdapters([](const AutomationAdapter& adapter) { return adapter.isTemporary; }); });
}

void MAudioPlugin::ClearAutomationAdapters() {
  ShieldEntry("ClearAutomationAdapters", [&] { m_editorUpdates.StopAndWait(); });
  RemoveAdapters([](const AutomationAdapter&) { return true; });
}

template <class Predicate>
void MAudioPlugin::RemoveAdapters(Predicate isRemoved) {
  MLockGuard guard(&processingLock);
  MList<AutomationAdapter*> removed, kept;
  for (AutomationAdapter* adapter : m_adapters) (isRemoved(*adapter) ? removed : kept).Append(adapter);
  if (removed.IsEmpty()) return;
  // No index leads to them any more when they go.
  m_adapters = std::move(kept);
  RebuildParameterIndex();
  for (int32_t i = removed.Count() - 1; i >= 0; --i) {
    if (removed[i]->deleteOnRemoval) delete removed[i];
  }
}

void MAudioPlugin::NeedUpdateEditor(AutomationAdapter* adapter) {
  adapter->needsEditorUpdate.store(true, std::memory_order_relaxed);
  m_editorUpdates.Request();
}

void MAudioPlugin::UpdateEditors() {
  // An update may change the list.
  for (int32_t i = 0; i < m_adapters.Count(); ++i) {
    if (m_adapters[i]->needsEditorUpdate.exchange(false)) m_adapters[i]->UpdateEditor();
  }
}

void MAudioPlugin::SendAutomation(int32_t index, double value) {
  if (hostAdapter) hostAdapter->SendAutomation(index, value);
}

void MAudioPlugin::SendAllParametersToHost() {
  if (!hostAdapter) return;
  for (int32_t i = 0; i < GetParameterCount(); ++i) hostAdapter->SendAutomation(i, GetParameter(i));
}

void MAudioPlugin::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
  if (hostAdapter) hostAdapter->GenerateMIDIEvent(offset, message);
}

// --- Set-up

void MAudioPlugin::SetSampleRate(double rate) {
  MLockGuard guard(&processingLock);
  m_sampleRate = rate;
  processingRate = rate * m_upsamplingFactor;
}

int32_t MAudioPlugin::SetChannelConfiguration(int32_t inputs, int32_t outputs) {
  const int32_t channels = std::max(inputs, outputs);
  {
    MLockGuard guard(&processingLock);
    m_hostInputs = inputs;
    m_hostOutputs = outputs;
    if (channels == m_hostChannels) return channels;
    m_hostChannels = channels;
  }
  InitProcessing();
  return channels;
}

void MAudioPlugin::InitProcessing() {
  ShieldEntry("MAudioPlugin::InitProcessing", [&] {
    MLockGuard editor(&editorLock);
    MLockGuard processing(&processingLock);
    processingRate = m_sampleRate * m_upsamplingFactor;
    const MChannelModeTraits& mode = GetTraits(channelMode);
    m_modeNeedsPair = mode.NeedsPair();
    m_modeChannels = mode.channels;
    m_processedModeChannels = mode.processedChannels;
    if (channelMode == MChannelMode::Surround) {
      const int32_t channels = std::clamp(GetHostChannels(), 0, kGroupStride);
      m_processedModeChannels =
          static_cast<int32_t>(std::count(surroundChannels.begin(), surroundChannels.begin() + channels, true));
    }
    m_blocks->Init();
  });
}

void MAudioPlugin::SetUpsamplingFactor(int32_t factor) {
  factor = std::max(factor, 1);
  if (factor == m_upsamplingFactor) return;
  MLockGuard state(&stateLock);
  MLockGuard editor(&editorLock);
  MLockGuard processing(&processingLock);
  m_upsamplingFactor = factor;
  InitProcessing();
}

int32_t MAudioPlugin::GetProcessedInputChannels() {
  return inputPins.IsEmpty() ? 0 : std::min(GetHostChannels(), m_processedModeChannels);
}

int32_t MAudioPlugin::GetProcessedOutputChannels() {
  if (m_modeNeedsPair && m_blocks->GetInputChannels() != 2) return GetHostChannels();
  return std::min(GetHostChannels(), m_processedModeChannels);
}

int32_t MAudioPlugin::GetInputChannels() {
  return inputPins.IsEmpty() ? 0 : std::min(GetHostChannels(), m_modeChannels);
}

int32_t MAudioPlugin::GetOutputChannels() { return std::min(GetHostChannels(), m_modeChannels); }

int32_t MAudioPlugin::GetInputGroupCount() { return inputPins.Count() / channelsPerGroup; }

int32_t MAudioPlugin::GetOutputGroupCount() { return outputPins.Count() / channelsPerGroup; }

// --- Audio

void MAudioPlugin::ProcessBlock(float** inputs, float** outputs, int32_t count, bool replacing) {
  if (count < 1 || !outputs || !outputs[0]) return;
  // The audio thread doesn't wait for settings that are being replaced.
  MTryLockGuard state(&stateLock);
  const bool isDone = state && ShieldEntry("MAudioPlugin::ProcessBlock", false, [&] {
                        MLockGuard processing(&processingLock);
                        if (!m_blocks->IsReady()) return false;
                        m_blocks->Process(inputs, outputs, count, replacing);
                        return true;
                      });
  if (isDone || !replacing) return;
  for (int32_t i = 0; i < kChannelPointers; ++i) {
    if (outputs[i]) SimdZero32f(outputs[i], count);
  }
}

int32_t MAudioPlugin::GetLatency() { return GetProcessingLatency() / m_upsamplingFactor; }

void MAudioPlugin::UpdateLatency() {
  const int32_t latency = GetLatency();
  if (latency == m_reportedLatency) return;
  m_reportedLatency = latency;
  if (hostAdapter) hostAdapter->ReportLatency();
}

int32_t MAudioPlugin::GetHostTailLength() {
  const int32_t tail = GetTailSize();
  if (tail < 0) return tail;  // it never ends
  return tail / m_upsamplingFactor + (m_upsamplingFactor > 1 ? 16384 : 0);
}

void MAudioPlugin::GetHostTime(MHostTimeRecord* time) const {
  *time = isPlaying ? MHostTimeRecord{tempo, position, barStart, numerator, denominator} : MHostTimeRecord{tempo};
}

// --- State

void MAudioPlugin::Store(MXMLExchange& exchange) {
  if (!exchange.storing && editor) editor->Relayout();
}
