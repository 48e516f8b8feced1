/*
 * Stands between the host and the plug-in's modules: it maps one flat range of parameter indices
 * onto automation adapters, remembers set values apart from where modulators move them, cuts audio
 * blocks into slices at events, and stores settings and configuration. Host values come through
 * SetParameterSoon or as block events, and both ways end in TakeHostValue. Parameter writes and
 * processing happen under processingLock, while stateLock keeps settings from being replaced
 * during a block. What a block has to tell the host is noted by index in m_blockAutomation and
 * sent once both locks are free.
 */
#include "plugin/MAudioPlugin.h"

#include <algorithm>
#include <cmath>

#include "core/MRandom.h"
#include "core/ShieldEntry.h"
#include "core/text/MFormat.h"
#include "core/text/MFormatParser.h"
#include "core/text/paths.h"
#include "core/text/words.h"
#include "io/files/MFile.h"
#include "io/xml/MXMLExchangeDocument.h"
#include "io/xml/sharedFiles.h"
#include "plugin/MHostLink.h"
#include "plugin/MToldChanges.h"
#include "plugin/module/MModule.h"
#include "plugin/module/library.h"
#include "plugin/processing/MBlockProcessor.h"
#include "plugin/processing/channelmodes.h"
#include "vector/simd.h"

MAudioPlugin::MAudioPlugin() : m_blocks(std::make_unique<MBlockProcessor>(*this)) {
  ShieldEntry("MAudioPlugin::MAudioPlugin", [&] {
    if (!g_Module || !g_Module->resources.HasResource("mpresets")) return;
    // Loaded into a local first, so a load that throws leaves m_presetsDocument as it was.
    MXMLItem document;
    document.LoadFromStream(g_Module->resources.GetResource("mpresets")->GetStream());
    m_presetsDocument = document;
  });
}

MAudioPlugin::~MAudioPlugin() { ClearAutomationAdapters(); }

// --- Parameters

template <class Result, class Operation>
Result MAudioPlugin::Dispatch(const char* entry, int32_t index, Result fallback, Operation operation) const {
  // Adapters count from zero: with firstIndex 10, index 12 reaches the adapter as 2. An index
  // without an adapter gives the fallback.
  AutomationAdapter* adapter = FindAdapter(index);
  if (!adapter) return fallback;
  return ShieldEntry(entry, std::move(fallback), [&] { return operation(*adapter, index - adapter->firstIndex); });
}

void MAudioPlugin::SetParameter(int32_t index, double value, bool noNotify) {
  ShieldEntry("MAudioPlugin::SetParameter", [&] {
    const MLockGuard guard(&processingLock);
    Write(index, value, noNotify, true);
    // The value is read back instead of taken from the argument, since the adapter may hold
    // something else than it was given.
    KeepKnownToHost(index, GetParameter(index));
  });
}

// A value that is no number is dropped too, because its comparison is false.
void MAudioPlugin::SetParameterIfChanged(int32_t index, double value, bool noNotify) {
  if (std::fabs(value - GetParameter(index)) > kSmallestChange) SetParameter(index, value, noNotify);
}

// Differs from SetParameter in two ways: onCommand gets false, and knownToHost stays as it was, so
// SendAllParametersToHost still finds the change.
void MAudioPlugin::LoadParameter(int32_t index, double value) {
  ShieldEntry("MAudioPlugin::LoadParameter", [&] {
    const MLockGuard guard(&processingLock);
    Write(index, value, false, false);
  });
}

// The caller holds processingLock. KeepSet has to follow the adapter's write, because it takes the
// value it finds there as the new base.
void MAudioPlugin::Write(int32_t index, double value, bool noNotify, bool isCommand) {
  AutomationAdapter* adapter = FindAdapter(index);
  if (!adapter) return;
  adapter->SetParameter(index - adapter->firstIndex, value, noNotify);
  KeepSet(index);
  if (adapter->onCommand) adapter->onCommand(isCommand);
}

void MAudioPlugin::KeepSet(int32_t index) {
  // NAN equals nothing, so TakeBaseValue sees a value that no modulator has left there and makes
  // it the base.
  m_notes[index].movedTo = NAN;
  TakeBaseValue(index);
}

// For a value that has already been changed elsewhere: nothing is written to the adapter, only the
// notes here and in the host adapter are brought up to date.
void MAudioPlugin::KeepEdit(int32_t index) {
  const MLockGuard guard(&processingLock);
  if (!FindAdapter(index)) return;
  KeepSet(index);
  if (hostAdapter) hostAdapter->KeepEdit(index, TakeBaseValue(index));
}

double MAudioPlugin::GetParameter(int32_t index) {
  if (index == MHostLink::kBypass) return isBypassed;
  return Dispatch("MAudioPlugin::GetParameter", index, 0.0,
                  [](AutomationAdapter& adapter, int32_t i) { return adapter.GetParameter(i); });
}

// --- The values that parameters are set to

// No number where that is what it has now.
double MAudioPlugin::FindBaseValue(int32_t index) const {
  // A host value still waiting to be applied comes before the noted one, so the host reads back
  // what it has just set.
  const double waiting = m_hostValues.Find(index);
  return std::isnan(waiting) && FindAdapter(index) ? m_notes[index].own.Get() : waiting;
}

double MAudioPlugin::GetBaseValue(int32_t index) {
  if (const double base = FindBaseValue(index); !std::isnan(base)) return base;
  // Read before the second lookup. The other way round, a modulator could start between the two
  // and its value would pass for the base.
  const double present = GetParameter(index);
  const double base = FindBaseValue(index);  // a modulator may have begun to move it
  return std::isnan(base) ? present : base;
}

MString MAudioPlugin::GetBaseValueName(int32_t index) {
  const double base = FindBaseValue(index);
  return std::isnan(base) ? GetParameterValueName(index) : GetParameterValueNameFrom01(index, base);
}

// Editors and settings write to what has the value. Then it isn't where modulators have left it.
double MAudioPlugin::TakeBaseValue(int32_t index) {
  const double present = GetParameter(index);
  if (!FindAdapter(index)) return present;
  ParameterNote& note = m_notes[index];
  if (std::isnan(note.own)) return present;
  // With own 0.3 and movedTo 0.7, a present 0.7 is the modulator's and the base stays 0.3. A
  // present 0.5 was written by something else and becomes the base. While movedTo is NAN, the base
  // follows the present value.
  if (present != note.movedTo) {
    note.own = present;
    note.movedTo = NAN;
  }
  return note.own;
}

// Called with processingLock held. The movers are bits, so several modulators can share a
// parameter: 1 and then 2 leave 3 in its note.
void MAudioPlugin::MoveParameter(int32_t index, double value, uint32_t movers) {
  AutomationAdapter* adapter = FindAdapter(index);
  if (!adapter) return;
  ShieldEntry("MAudioPlugin::MoveParameter", [&] {
    processingLock.AssertHeld();
    // Noted before the adapter moves, so that GetBaseValue, which takes no lock, finds the base if
    // it has read a moved value. On further moves TakeBaseValue recognises the last one and the
    // first base survives.
    m_notes[index].own = TakeBaseValue(index);
    adapter->SetParameter(index - adapter->firstIndex, value, false);
    KeepParameterMoved(index, m_notes[index].own, movers);
    if (adapter->onCommand) adapter->onCommand(true);
  });
}

void MAudioPlugin::KeepParameterMoved(int32_t index, double baseValue, uint32_t movers) {
  if (!FindAdapter(index)) return;
  ParameterNote& note = m_notes[index];
  note.own = baseValue;
  // Read back, as later checks compare for equality: if the adapter rounded the requested value,
  // the request itself would never match and each move would look like an edit.
  note.movedTo = GetParameter(index);
  note.movers |= movers;
  m_movers |= movers;
}

// Gives 0 once something else has set the value, even if the movers haven't been released yet.
uint32_t MAudioPlugin::GetMovers(int32_t index) {
  return FindAdapter(index) && GetParameter(index) == m_notes[index].movedTo ? m_notes[index].movers : 0;
}

// Ends the work of one mover. With areLeft the moved values stay, become the base and are sent to
// the host; without it the parameters return to their base. A value that was set by other means
// since the last move is kept in both cases.
void MAudioPlugin::ReleaseParameters(uint32_t mover, bool areLeft) {
  if (!(m_movers & mover)) return;
  m_movers &= ~mover;
  for (int32_t i = 0; i < GetTotalParameterCount(); ++i) {
    ParameterNote& note = m_notes[i];
    if (!(note.movers & mover)) continue;
    note.movers &= ~mover;
    // Another modulator still moves it and needs the base: releasing 1 from movers 3 leaves 2, and
    // own stays.
    if (note.movers) continue;
    const bool isMoved = GetParameter(i) == note.movedTo;
    if (isMoved && !areLeft) LoadParameter(i, note.own);
    // Cleared after the base has been restored from it, but before sending: SendAutomation notes
    // the base as known to the host, and would otherwise note the old one.
    note.own = note.movedTo = NAN;
    if (isMoved && areLeft) MAudioPlugin::SendAutomation(i, GetParameter(i));
  }
}

// --- For the host

void MAudioPlugin::SetParameterSoon(int32_t index, double value) {
  m_hostValues.Put(index, value);
  processingLock.Request();
}

// The host gets the base, not the momentary value, so modulation doesn't look like a change of the
// setting.
double MAudioPlugin::GetParameterForHost(int32_t index) {
  if (FindAdapter(index)) isHostInformed = true;
  return GetBaseValue(index);
}

void MAudioPlugin::SetHostValues() {
  m_hostValues.Take([this](int32_t index, double value) {
    processingLock.AssertHeld();
    TakeHostValue(index, value);
  });
}

void MAudioPlugin::TakeHostValue(int32_t index, double value) {
  if (index == MHostLink::kBypass) {
    isBypassed = value > 0.5;
  } else {
    if (!FindAdapter(index)) return;
    isHostInformed = true;
    // Compared with the base, so a host that repeats its value doesn't disturb modulation: with
    // base 0.3 moved to 0.7, another 0.3 writes nothing.
    if (std::fabs(value - TakeBaseValue(index)) > kHostPrecision) SetParameter(index, value, false);
    KeepKnownToHost(index, TakeBaseValue(index));
  }
  if (hostAdapter) hostAdapter->KeepHostValue(index, TakeBaseValue(index));
}

// Noted only while m_toldChanges is above zero; IsBeingLoaded doesn't look at the note otherwise.
void MAudioPlugin::KeepKnownToHost(int32_t index, double value) {
  if (m_toldChanges > 0 && FindAdapter(index)) m_notes[index].knownToHost = value;
}

// --- Names and texts

MString MAudioPlugin::GetParameterName(int32_t index) {
  return Dispatch("MAudioPlugin::GetParameterName", index, MString(),
                  [](AutomationAdapter& adapter, int32_t i) { return adapter.GetParameterName(i); });
}

// Built from the adapter's prefix, the parameter's path and its name, so a change to one of them
// changes the ID by which FindParameterByID finds it.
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

// An empty ID means the first parameter, an unknown one gives -1. The table is built at the first
// search after RebuildParameterIndex has emptied it.
int32_t MAudioPlugin::FindParameterByID(const MString& id) {
  if (id.IsEmpty()) return 0;
  const MLockGuard guard(&processingLock);
  if (m_parameterIDs.Count() == 0) {
    for (int32_t i = GetTotalParameterCount() - 1; i >= 0; --i) m_parameterIDs.Insert({GetParameterID(i), i});
  }
  const MNameValue<int32_t>* found = m_parameterIDs.Find(id);
  return found ? found->value : -1;
}

// A word excludes a parameter wherever it occurs in the ID, so one that is found in an adapter's
// prefix rules out all its parameters. Gives -1 if none is left, which also keeps the modulo from
// dividing by zero.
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
  // RemoveAdapters calls this with the lock already held, so processingLock must allow its own
  // thread to take it again.
  MLockGuard guard(&processingLock);
  // The host's parameters keep their numbers when temporary ones come and go.
  std::stable_sort(m_adapters.begin(), m_adapters.end(), [&](const AutomationAdapter* a, const AutomationAdapter* b) {
    // Temporary adapters go last. Among the others orderKey counts only in compatibility mode;
    // otherwise the stable sort keeps them in the order they had.
    if (a->isTemporary != b->isTemporary) return b->isTemporary;
    return automationCompatibilityMode && a->orderKey < b->orderKey;
  });
  m_parameters.Clear();
  m_parameterIDs.Clear();
  m_publicParameterCount = 0;
  // Two lasting adapters with 3 and 2 parameters and a temporary one with 4 start at 0, 3 and 5.
  // The public count is then 5, of 9 in all.
  for (AutomationAdapter* adapter : m_adapters) {
    adapter->firstIndex = m_parameters.Count();
    m_parameters.AppendFill(adapter->parameterCount, adapter);
    if (!adapter->isTemporary) m_publicParameterCount = m_parameters.Count();
  }
  m_hostValues.SetCount(m_publicParameterCount);
  // Never shrinks here and covers temporary parameters too, since methods read a note after no
  // more than a FindAdapter check.
  m_notes.resize(std::max<size_t>(m_notes.size(), m_parameters.Count()));
  m_interpolation.Rebuild();
}

void MAudioPlugin::DestroyTemporaryAutomationAdapters() {
  ShieldEntry("MAudioPlugin::DestroyTemporaryAutomationAdapters",
              [&] { RemoveAdapters([](const AutomationAdapter& adapter) { return adapter.isTemporary; }); });
}

void MAudioPlugin::ClearAutomationAdapters() {
  // Stopped before adapters are deleted: UpdateEditors walks the list without taking
  // processingLock and calls into them.
  ShieldEntry("ClearAutomationAdapters", [&] { m_editorUpdates.StopAndWait(); });
  RemoveAdapters([](const AutomationAdapter&) { return true; });
}

// Sorts the adapters into two lists and rebuilds the index under the lock, then deletes after
// releasing it. If none matches, the list and all indices stay untouched.
template <class Predicate>
void MAudioPlugin::RemoveAdapters(Predicate isRemoved) {
  MList<AutomationAdapter*> removed, kept;
  {
    const MLockGuard guard(&processingLock);
    for (AutomationAdapter* adapter : m_adapters) (isRemoved(*adapter) ? removed : kept).Append(adapter);
    if (removed.IsEmpty()) return;
    m_adapters = std::move(kept);
    RebuildParameterIndex();
  }
  // No index leads to them any more.
  for (int32_t i = removed.Count() - 1; i >= 0; --i) {
    // Adapters without deleteOnRemoval belong to someone else and are only taken off the list.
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
    // The flag is cleared before the update, so a request that arrives during it leads to another
    // update instead of being lost.
    if (m_adapters[i]->needsEditorUpdate.exchange(false)) m_adapters[i]->UpdateEditor();
  }
}

namespace {

// Kept for each thread, so an editor that sends automation while the audio thread is in a block
// still takes the direct way.
thread_local bool g_IsInBlock = false;

}  // namespace

// Outside a block the value goes to the host at once. Inside one only the index is noted, and
// SendBlockAutomation reads the value when it sends.
void MAudioPlugin::SendAutomation(int32_t index, double value) {
  if (!hostAdapter) return;
  isHostInformed = true;
  const MHostPause pause(g_IsInBlock ? nullptr : hostAdapter);  // its own thread doesn't start under the lock
  const MLockGuard processing(&processingLock);
  KeepKnownToHost(index, TakeBaseValue(index));
  if (!g_IsInBlock) return hostAdapter->SendAutomation(index, value);
  auto& [parameters, count] = m_blockAutomation;
  // Searches only the part in use. If 5 and 7 are noted, another 7 changes nothing and a 9 makes
  // the count 3. When the array is full and the index isn't in it, found is the array's end and
  // the value is sent directly.
  const auto end = parameters.begin() + count, found = std::find(parameters.begin(), end, index);
  if (found == parameters.end()) return hostAdapter->SendAutomation(index, value);
  if (found == end) ++count;
  *found = index;
}

void MAudioPlugin::SendAllParametersToHost() {
  if (!hostAdapter) return;
  const MHostPause pause(hostAdapter);
  const MLockGuard processing(&processingLock);
  for (int32_t i = 0; i < GetParameterCount(); ++i) {
    const double value = TakeBaseValue(i);
    // If knownToHost is no number, the comparison is false and the value is sent, as it should be
    // when the host's knowledge is uncertain.
    if (std::fabs(value - m_notes[i].knownToHost) < kSmallestChange) continue;
    hostAdapter->KeepLoaded(i, value);
    KeepKnownToHost(i, value);
    isHostInformed = true;
    hostAdapter->SendAutomation(i, value);
  }
}

// True if the plug-in's value has moved away from what the host was last told, or if the host's
// value already agrees with it within kHostPrecision. Unlike in SendAllParametersToHost, a
// knownToHost that is no number counts as unchanged here.
bool MAudioPlugin::IsBeingLoaded(int32_t index, double hostValue) {
  if (m_toldChanges == 0 || !FindAdapter(index)) return false;
  const double value = GetBaseValue(index);
  const bool isChanged = std::fabs(value - m_notes[index].knownToHost) >= kSmallestChange;
  return isChanged || std::fabs(value - hostValue) <= kHostPrecision;
}

void MAudioPlugin::KeepAllKnownToHost() {
  isHostInformed = true;
  const MLockGuard processing(&processingLock);
  // Starts at kBypass, so the host adapter hears of the bypass as well as of the public
  // parameters.
  for (int32_t i = MHostLink::kBypass; i < GetParameterCount(); ++i) {
    const double value = GetBaseValue(i);
    KeepKnownToHost(i, value);
    if (hostAdapter) hostAdapter->KeepHostValue(i, value);
  }
}

void MAudioPlugin::GenerateMIDIEvent(int32_t offset, const uint8_t* message) {
  processingLock.AssertHeld();
  // The offset counts from the slice, the host's from the block: 10 in a slice that starts at 128
  // becomes 138.
  if (hostAdapter) hostAdapter->GenerateMIDIEvent(m_sliceStart + offset, message);
}

// --- Set-up

void MAudioPlugin::SetSampleRate(double rate) {
  MLockGuard guard(&processingLock);
  m_sampleRate = rate;
  processingRate = rate * m_upsamplingFactor;
}

int32_t MAudioPlugin::SetChannelConfiguration(int32_t inputs, int32_t outputs) {
  // The larger side counts: 1 input and 2 outputs make 2 channels. Going on to 2 and 2 records the
  // new inputs but needs no new set-up.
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
    MLockGuard processing(&processingLock);
    processingRate = m_sampleRate * m_upsamplingFactor;
    const MChannelModeTraits& mode = GetTraits(channelMode);
    m_modeNeedsPair = mode.NeedsPair();
    m_modeChannels = mode.channels;
    m_processedModeChannels = mode.processedChannels;
    if (channelMode == MChannelMode::Surround) {
      // Limited so that the count below stays within surroundChannels. Of 6 host channels with one
      // switched off, 5 are processed.
      const int32_t channels = std::clamp(GetHostChannels(), 0, kGroupStride);
      m_processedModeChannels =
          static_cast<int32_t>(std::count(surroundChannels.begin(), surroundChannels.begin() + channels, true));
    }
    m_blocks->Init();
  });
}

void MAudioPlugin::SetUpsamplingFactor(int32_t factor) {
  // Latency and tail are divided by the factor, so it must never be 0.
  factor = std::max(factor, 1);
  {
    MLockGuard processing(&processingLock);
    if (factor == m_upsamplingFactor) return;
    m_upsamplingFactor = factor;
  }
  InitProcessing();
}

int32_t MAudioPlugin::GetProcessedInputChannels() {
  return inputPins.IsEmpty() ? 0 : std::min(GetHostChannels(), m_processedModeChannels);
}

int32_t MAudioPlugin::GetProcessedOutputChannels() {
  // Without exactly two input channels a mode that needs a pair doesn't limit the outputs, and the
  // host's full count is used.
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

namespace {

// While it lives, what the plug-in sends to the host waits: the locks aren't free.
class InBlock {
 public:
  // Not to be nested: the end of an inner one would clear the flag while the outer still lives.
  InBlock() { g_IsInBlock = true; }
  ~InBlock() { g_IsInBlock = false; }
};

}  // namespace

// Processes one block, or only its events if there is no audio to fill. It may take several
// rounds: when a render meets an event that starts loading, it leaves the locks, finishes loading
// and goes on from m_sliceStart.
void MAudioPlugin::ProcessBlock(float** inputs, float** outputs, int32_t count, bool replacing) {
  if (count < 1 || !outputs || !outputs[0]) return TakeEvents();
  bool isStarted = false, isDone = false, isInterrupted = false;
  BlockAutomation automation;
  do {
    // The audio thread doesn't wait for settings that are being replaced. A render does, and goes on with them where
    // they were asked for.
    if (isRendering) FinishLoading();
    // A render waits for stateLock here and the try below then takes it again. Live, the null
    // guard locks nothing and only the try decides.
    const MLockGuard patience(isRendering ? &stateLock : nullptr);
    if (MTryLockGuard state(&stateLock); state) {
      bool isSound = true;
      const MLockGuard processing(&processingLock);
      // Declared after the locks, so the flag is cleared before they are released.
      const InBlock block;
      // Later rounds belong to the same block, so its events are started only once.
      if (!std::exchange(isStarted, true)) m_events.StartBlock();
      isDone = ShieldEntry("MAudioPlugin::ProcessBlock", false, [&] {
        processingLock.AssertHeld();
        return m_blocks->IsReady() && (isSound = ProcessSlices(inputs, outputs, count, replacing));
      });
      isInterrupted = isDone && m_sliceStart < count;
      // Jumps to the loop's condition and so releases the locks. If slices stopped at 200 of 512,
      // samples 0 to 199 are finished and the next round starts at 200 with the new settings.
      if (isInterrupted) continue;
      TakeRemainingEvents();
      // What filters remember of a value that is no number never goes away by itself.
      if (!isSound) ForgetAudio();
      automation = std::exchange(m_blockAutomation, {});
    } else {
      m_events.Postpone();
    }
  } while (isInterrupted);
  // Reached without sound when stateLock was busy, the blocks weren't ready, or processing failed.
  // Replacing then means silence; when adding, the outputs keep what they had.
  if (!isDone && replacing) {
    for (int32_t i = 0; i < kChannelPointers; ++i) {
      if (outputs[i]) SimdZero32f(outputs[i], count);
    }
  }
  SendBlockAutomation(automation);
}

// Now that the locks are free: the host may need one that another of its threads holds while it waits for ours. It may
// have set another value since, with the same block or beside it.
void MAudioPlugin::SendBlockAutomation(const BlockAutomation& automation) {
  const auto send = isRendering ? &MAudioPluginAdapter::SendAutomation : &MAudioPluginAdapter::SendAutomationOfBlock;
  // An entry exists only if SendAutomation found a hostAdapter, so it isn't tested again here.
  for (int32_t i = 0; i < automation.count; ++i) {
    const int32_t index = automation.parameters[i];
    (hostAdapter->*send)(index, GetBaseValue(index));
  }
}

bool MAudioPlugin::ProcessSlices(float** inputs, float** outputs, int32_t count, bool replacing) {
  // At tempo 120 and 48000 Hz this is 120 / 2880000, or one beat in 24000 samples.
  const double beatsPerSample = usesHostTime ? tempo / (m_sampleRate * 60) : 0.0;
  // After an interruption position is already that of the slice, so the block's start is worked
  // out backwards: position 10.5 at sample 12000 gives 10.0 with the numbers above. In the first
  // round nothing is subtracted.
  const double start = position - m_sliceStart * beatsPerSample;
  float *sliceInputs[kChannelPointers], *sliceOutputs[kChannelPointers];
  while (m_sliceStart < count) {
    position = start + m_sliceStart * beatsPerSample;
    const int32_t end = m_events.FindSliceEnd(m_sliceStart, count);
    m_events.Take(end, [&](const MBlockEvent& event) {
      processingLock.AssertHeld();
      // An event from before this slice is performed at its first sample.
      Perform(event, std::max(event.offset - m_sliceStart, 0));
    });
    // Still returns true with m_sliceStart short of count, which is how ProcessBlock recognises an
    // interruption.
    if (isRendering && IsLoading()) break;
    for (int32_t i = 0; i < kChannelPointers; ++i) {
      sliceInputs[i] = inputs && inputs[i] ? inputs[i] + m_sliceStart : nullptr;
      sliceOutputs[i] = outputs[i] ? outputs[i] + m_sliceStart : nullptr;
    }
    if (!m_blocks->Process(sliceInputs, sliceOutputs, end - m_sliceStart, replacing)) return false;
    m_sliceStart = end;
  }
  return true;
}

// No note stays because its end came with a block that failed.
void MAudioPlugin::TakeRemainingEvents() {
  // Reset first, so that MIDI these events generate counts from the block's start, and the next
  // block begins at 0.
  m_sliceStart = 0;
  m_events.Take(INT32_MAX, [this](const MBlockEvent& event) {
    processingLock.AssertHeld();
    Perform(event, 0);
  });
}

// For calls without audio. It never waits: if processingLock is busy, the events are postponed.
// m_sliceStart is 0 between blocks, so their offsets are used as they are.
void MAudioPlugin::TakeEvents() {
  BlockAutomation automation;
  if (const MTryLockGuard processing(&processingLock); processing) {
    const InBlock block;
    m_events.StartBlock();
    m_events.Take(INT32_MAX, [this](const MBlockEvent& event) {
      processingLock.AssertHeld();
      Perform(event, event.offset);
    });
    automation = std::exchange(m_blockAutomation, {});
  } else {
    m_events.Postpone();
  }
  SendBlockAutomation(automation);
}

// The offset counts from the slice, as position does, so their sum is the event's time in beats. A
// host parameter takes no offset and is applied at once.
void MAudioPlugin::Perform(const MBlockEvent& event, int32_t offset) {
  const double time = usesHostTime ? position + offset * tempo / (m_sampleRate * 60) : 0.0;
  switch (event.kind) {
    case MBlockEvent::Message: ProcessMIDIEvent(offset, event.message); break;
    case MBlockEvent::NoteOn:
    case MBlockEvent::NoteOff: {
      MNoteEvent note;
      note.offset = offset;
      note.position = time;
      note.channel = event.channel;
      note.note = static_cast<uint8_t>(event.number);
      note.velocity = event.value;
      note.isOn = event.kind == MBlockEvent::NoteOn;
      ProcessNotePerform(note);
      break;
    }
    case MBlockEvent::Controller: ProcessMIDIController(offset, time, event.channel, event.number, event.value); break;
    case MBlockEvent::PitchBend: ProcessPitchBend(offset, time, event.channel, event.value); break;
    case MBlockEvent::Parameter: TakeHostValue(event.number, event.value); break;
  }
}

void MAudioPlugin::ForgetAudio() { m_blocks->Reset(); }

void MAudioPlugin::StartProcessing() {
  {
    MLockGuard processing(&processingLock);
    std::ranges::fill(sustain, false);  // the host won't lift the pedal, either
    ProcessAllNotesOff(0, 0);
    ForgetAudio();
  }
  InitProcessing();
}

// Processing counts upsampled samples, the host its own: 256 at factor 4 are 64, to which the
// resampler's latency is added.
int32_t MAudioPlugin::MeasureLatency() {
  return m_latency = GetProcessingLatency() / m_upsamplingFactor + m_blocks->GetResamplerLatency();
}

void MAudioPlugin::UpdateLatency() {
  {
    MLockGuard guard(&processingLock);
    const int32_t latency = MeasureLatency();
    if (latency == m_reportedLatency) return;
    m_reportedLatency = latency;
  }
  // Reported with the lock free, since the host may respond from another thread that needs it, and
  // only when the number has changed.
  if (hostAdapter) hostAdapter->ReportLatency();
}

// In the host's samples: a tail of 96000 at factor 2 gives 48000 + 16384 = 64384. A negative one
// is passed on undivided.
int32_t MAudioPlugin::GetHostTailLength() {
  const int32_t tail = GetTailSize();
  if (tail < 0) return tail;  // it never ends
  return tail / m_upsamplingFactor + (m_upsamplingFactor > 1 ? 16384 : 0);
}

bool MAudioPlugin::ApplyMeasuredGain(const MSameState& same) {
  {
    const MToldChanges changes(*this);
    MLockGuard processing(&processingLock);
    const double gain = same ? m_blocks->GetMeasuredGain() : 0;
    // Written this way round, the test also refuses a gain that is no number. If the settings were
    // replaced meanwhile, the gain is 0 and refused too.
    if (!(gain > 0) || !ApplyGainCorrection(gain)) return false;
  }
  RelayoutEditor();
  return true;
}

bool MAudioPlugin::TakeIsHeard() { return m_blocks->TakeIsHeard(); }

// Measures while the caller's wait passes the time, step by step; with 20 steps the measurement
// covers 2 seconds. It fails if wait returns false, settings are loaded meanwhile, nothing is
// heard or the gain isn't accepted.
bool MAudioPlugin::ComputeOutputGainByAGC(const std::function<bool()>& wait) {
  MeasureGainOver(kGainMeasurementSteps / 10.0);
  // The result is dropped: only what is heard from here on counts at the end.
  TakeIsHeard();
  // The host may delete the plug-in while the user interface goes on.
  const std::weak_ptr<void> life = m_life;
  const MSameState same(&stateLoads);
  bool isDone = true;
  for (int32_t i = 0; i < kGainMeasurementSteps && isDone; ++i) {
    isDone = wait();
    // Must come before same is looked at, because that refers to a member. Once the plug-in is
    // gone, not even the measurement may be switched off.
    if (life.expired()) return false;
    isDone = isDone && same;
  }
  isDone = isDone && TakeIsHeard() && ApplyMeasuredGain(same);
  MeasureGainOver(0);
  return isDone;
}

void MAudioPlugin::MeasureGainOver(double seconds) {
  {
    MLockGuard processing(&processingLock);
    m_gainMeasuringTime = seconds;
  }
  InitProcessing();
}

// While stopped, only the tempo is given. Otherwise position is set back by half the resampler's
// latency: 96 samples at 48000 Hz make 1 ms, or 0.002 beats at tempo 120.
void MAudioPlugin::GetHostTime(MHostTimeRecord* time) const {
  *time = {tempo};
  if (!isPlaying) return;
  // What is upsampled arrives later.
  const double delay = m_blocks->GetResamplerLatency() / 2 / m_sampleRate;
  *time = {tempo, position - delay * tempo / 60, barStart, numerator, denominator};
}

// --- Editor

void MAudioPlugin::RefreshEditor() {
  // Read once, so the pointer that is tested is also the one that is used.
  if (MEditorLink* link = editor) link->Invalidate();
}

void MAudioPlugin::RelayoutEditor() {
  if (MEditorLink* link = editor) link->Relayout();
}

// --- State and configuration

void MAudioPlugin::Store(MXMLExchange& exchange) {
  if (!exchange.storing) RelayoutEditor();
}

void MAudioPlugin::LoadPresetList(const MString& path) {
  ShieldEntry("MAudioPlugin::LoadPresetList", [&] {
    // A missing file leaves the present list in place.
    if (!PathExists(path)) return;
    MXMLItem document;
    document.LoadFromFile(path);
    m_presetsDocument = document;
  });
}

namespace {

constexpr const char* kDefaultSettings = "DefaultSettings";
constexpr const char* kBypass = "Bypass";  // of this instance alone

constexpr const char* kConfiguration = "Configuration";

void LoadConfiguration(MString (*getPath)(), MXMLItem& document) {
  try {
    // The path is asked for inside the try, which is why a function is passed: with no module
    // GetGlobalConfigurationPath throws, and the result is an empty document, as for a file that
    // can't be read.
    ReadSharedFile(getPath(), document);
  } catch (const MException&) {
    document.Clear();
  }
  document.name = kConfiguration;
}

void ChangeConfiguration(const MString& path, const std::function<void(MXMLItem&)>& change) {
  ChangeSharedFile(path, kConfiguration, [&](MXMLItem& document, bool) {
    document.name = kConfiguration;
    change(document);
    return true;
  });
}

}  // namespace

MString MAudioPlugin::GetPluginConfigurationPath() {
  return CombinePath(MFile::GetSystemPath(MFile::PathUserData), "MPluginConfiguration.xml");
}

MString MAudioPlugin::GetGlobalConfigurationPath() {
  if (!g_Module) throw MException("", "There is no module.", MExceptionNotInitialized);
  return CombinePath(g_Module->GetDataPath(), "GlobalConfiguration.xml");
}

void MAudioPlugin::LoadPluginConfiguration(MXMLItem& document) {
  LoadConfiguration(GetPluginConfigurationPath, document);
}

void MAudioPlugin::ChangePluginConfiguration(const std::function<void(MXMLItem&)>& change) {
  ChangeConfiguration(GetPluginConfigurationPath(), change);
}

void MAudioPlugin::LoadGlobalConfiguration(MXMLItem& document) {
  LoadConfiguration(GetGlobalConfigurationPath, document);
}

// Unlike loading, this lets the exception for a missing module reach the caller, so a change isn't
// lost silently.
void MAudioPlugin::ChangeGlobalConfiguration(const std::function<void(MXMLItem&)>& change) {
  ChangeConfiguration(GetGlobalConfigurationPath(), change);
}

// Nothing of the files is kept in memory: other instances change them.
MString MAudioPlugin::GetConfigurationAttribute(const MString& name, const MString& defaultValue) {
  MXMLItem document;
  LoadPluginConfiguration(document);
  return document.GetAttributeDefault(name, defaultValue);
}

void MAudioPlugin::SetConfigurationAttribute(const MString& name, const MString& value) {
  ChangePluginConfiguration([&](MXMLItem& document) { document.SetAttribute(name, value); });
}

bool MAudioPlugin::GetSurround() { return MLocale::ParseInt64(GetConfigurationAttribute("Surround", "0"), 10) != 0; }

void MAudioPlugin::SetSurround(bool on) { SetConfigurationAttribute("Surround", on ? "1" : "0"); }

bool MAudioPlugin::GetConfirmationEnabled() {
  return MLocale::ParseInt64(GetConfigurationAttribute("ConfirmationEnabled", "1"), 10) != 0;
}

void MAudioPlugin::SetConfirmationEnabled(bool on) { SetConfigurationAttribute("ConfirmationEnabled", on ? "1" : "0"); }

int32_t MAudioPlugin::GetEditorMode() {
  return ShieldEntry("MAudioPlugin::GetEditorMode", defaultEditorMode, [&] {
    MXMLItem document;
    LoadGlobalConfiguration(document);
    if (!document.HasAttribute("EditorMode")) return defaultEditorMode;
    return static_cast<int32_t>(FindIdentifier<MEditorMode>(document.GetAttribute()));
  });
}

// Stored by name, which GetEditorMode turns back into a number, so the file doesn't depend on the
// order of the enumeration.
void MAudioPlugin::SetEditorMode(int32_t mode) {
  const MString name = EnumToString(static_cast<MEditorMode>(mode));
  ChangeGlobalConfiguration([&](MXMLItem& document) { document.SetAttribute("EditorMode", name); });
}

// Both arrays hold two numbers. "800,600,1,2" fills size and zoom, while "800,600" and "800;600"
// give only the size. Zoom isn't touched then, so the caller has to set it beforehand; without a
// stored size the result is 0 and 0.
void MAudioPlugin::GetDefaultSize(int32_t* widthAndHeight, int32_t* zoom) {
  MXMLItem document;
  LoadGlobalConfiguration(document);
  const MString text = document.GetAttributeDefault("DefaultSize" + productName, "0,0");
  widthAndHeight[0] = widthAndHeight[1] = 0;
  for (const char* format : {"{0},{1},{2},{3}", "{0};{1}"}) {
    MFormatParser parser(format, text);
    parser.GetInt32(widthAndHeight[0]).GetInt32(widthAndHeight[1]);
    if (zoom && parser.GetMatchedCount() == 4) parser.GetInt32(zoom[0]).GetInt32(zoom[1]);
    if (parser.GetMatchedCount() >= 2) break;
  }
}

void MAudioPlugin::SetDefaultSize(const int32_t* widthAndHeight, const int32_t* zoom) {
  MString size = Format("{0},{1}", widthAndHeight[0], widthAndHeight[1]);
  // Adds the zoom to the text made above: "800,600" becomes "800,600,1,2", the form with four
  // numbers that GetDefaultSize reads.
  if (zoom) size = Format("{0},{1},{2}", size, zoom[0], zoom[1]);
  ChangeGlobalConfiguration([&](MXMLItem& document) { document.SetAttribute("DefaultSize" + productName, size); });
}

void MAudioPlugin::ClearDefaultSize() {
  ChangeGlobalConfiguration([&](MXMLItem& document) { document.RemoveAttribute("DefaultSize" + productName); });
}

void MAudioPlugin::SetDefaultSettingsToCurrent() {
  MXMLExchangeDocument settings("Settings");
  // Done before the shared file is opened for the change, so collecting the settings doesn't
  // prolong it.
  Store(settings);
  settings.root.RemoveAttribute(kBypass);
  ChangeGlobalConfiguration([&](MXMLItem& document) {
    MXMLItem* stored = document.GetOrAddSubItem(kDefaultSettings);
    stored->Clear();
    stored->SetTextFromItem(settings.root, true);
  });
}

// Returns false if no defaults are stored, and the present settings then stay. Otherwise the
// stored text is turned back into a document and goes through the same Store that wrote it.
bool MAudioPlugin::LoadDefaultSettings() {
  return ShieldEntry("MAudioPlugin::LoadDefaultSettings", false, [&] {
    MXMLItem document;
    LoadGlobalConfiguration(document);
    const MXMLItem* stored = document.FindSubItem(kDefaultSettings);
    if (!stored) return false;
    MXMLExchangeDocument settings;
    stored->LoadItemFromText(settings.root, true);
    settings.root.RemoveAttribute(kBypass);  // old versions stored it
    Store(settings);
    return true;
  });
}
