/*
 * Answers a VST 2 host's calls by way of the record of function pointers that the host holds, and
 * passes them on to the plug-in. Each of these calls finds its adapter through the record's object
 * pointer, which the constructor sets and the destructor clears. Dispatch sorts the general
 * requests, while parameters and blocks have entries of their own. A block goes from
 * PerformProcessing through transport, channel grouping, the plug-in and MIDI to the edits that
 * the host is to hear of behind it. Calls to the host go through Host, which also holds the
 * record.
 */
#include "plugin/vst2/MAudioPluginVSTAdapter.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/ShieldEntry.h"
#include "core/encoding/MEncoding.h"
#include "plugin/vst2/shortNames.h"

// What the host knows of us, and calls to it. While one is under way it reads the records, whether the effect has been
// closed or not.
class MAudioPluginVSTAdapter::Host final : public MHostLink {
 public:
  explicit Host(vst2::HostCallback callback) : m_callback(callback) {}

  intptr_t Call(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* data = nullptr, float option = 0.0f) {
    return m_callback(&effect, opcode, index, value, data, option);
  }

  void BeginEdit(int32_t index) override {
    if (index != kBypass) TellOfEdit(vst2::HostBeginEdit, index);
  }
  void SetValue(int32_t index, double value) override {
    if (index == kBypass) return;
    // While it is stopped, Ardour writes the value into its automation at once. That needs its tempo map, too, which a
    // thread gets when it asks for the tempo.
    if (m_hearsBehindBlocks.load().value_or(false)) Call(vst2::HostTempoAt);
    Call(vst2::HostAutomate, index, 0, nullptr, static_cast<float>(value));
  }
  void EndEdit(int32_t index) override {
    if (index != kBypass) TellOfEdit(vst2::HostEndEdit, index);
  }
  // When the lock is taken the answer is true, since a begin may just be on its way. The caller
  // gets it at once instead of waiting.
  bool IsYetToHear(int32_t index) override {
    if (!m_hasEdits) return false;  // whoever has the lock now
    const std::unique_lock lock(m_mutex, std::try_to_lock);
    const auto begins = [&](const Edit& edit) { return edit.opcode == vst2::HostBeginEdit && edit.index == index; };
    return !lock || std::ranges::any_of(m_edits, begins);
  }
  // Behind a block, on the host's audio thread.
  void TellOfWaitingEdits() {
    m_lastBlock = std::chrono::steady_clock::now();
    ++m_blocks;
    // TakeEdit has let go of the mutex before the host is called, so an edit that the host causes
    // from within the call can take it.
    while (const std::optional<Edit> edit = TakeEdit()) {
      Call(edit->opcode, edit->index);
      // Its automation has gone on since it heard the value.
      const MAudioPluginVSTAdapter* adapter = edit->opcode == vst2::HostBeginEdit ? Of(&effect) : nullptr;
      if (adapter) adapter->m_messages->TellFromBlock(edit->index, adapter->m_plugin->GetBaseValue(edit->index));
    }
  }
  // The latency itself isn't handed over: this makes the host look at the record again, where the
  // adapter's ReportLatency has written it to initialDelay.
  void ReportLatency(int32_t) override { Call(vst2::HostIoChanged); }
  void ChangeEditorSize(MEditorSize size) override {
    // Written first, because a host that kept the pointer from getRect finds the new size there
    // during the call.
    SetRectangle(size);
    const bool isSized = Call(vst2::HostSizeWindow, size.width, size.height);
    const MAudioPluginVSTAdapter* adapter = Of(&effect);  // the host may have closed it now
    MHostedEditor* editor = adapter ? adapter->m_plugin->hostedEditor.load() : nullptr;
    if (!editor) return;
    editor->SetSize(size);
    if (!isSized) editor->ResizeHostWindow();
  }
  void SetRectangle(MEditorSize size) {
    // The order is top, left, bottom, right: an editor 640 wide and 480 high becomes {0, 0, 480,
    // 640}.
    rectangle = {0, 0, static_cast<int16_t>(size.height), static_cast<int16_t>(size.width)};
  }

  vst2::Effect effect = {};
  vst2::EditorRectangle rectangle = {};

 private:
  struct Edit {
    int32_t opcode;
    int32_t index;
    uint32_t block;  // behind which the host hears of it
  };

  // Ardour needs its tempo map for this, which only its audio threads have in VST 2.4: up to version 7 it crashes when
  // it hears of an edit on the thread of its editors.
  bool HearsOfEditsBehindBlocks() {
    char vendor[vst2::kVendorText] = {};
    Call(vst2::HostGetVendor, 0, 0, vendor);
    return std::string_view(vendor, strnlen(vendor, sizeof(vendor))) == "Linux Audio Systems";
  }
  void TellOfEdit(int32_t opcode, int32_t index) {
    if (!m_hearsBehindBlocks.load()) m_hearsBehindBlocks = HearsOfEditsBehindBlocks();
    if (!*m_hearsBehindBlocks.load()) {
      Call(opcode, index);
      return;
    }
    const std::lock_guard lock(m_mutex);
    const bool ends = opcode == vst2::HostEndEdit;
    // Without blocks, what has come and gone is no news.
    const bool hasBlocks = std::chrono::steady_clock::now() - m_lastBlock.load() < kLongestBlock;
    // An end without running blocks removes what waits for its parameter. One removed is a begin
    // that the host hasn't heard, so this end is dropped with it. None removed means that the host
    // has heard the begin, and two are an earlier end and a new begin: then this end still has to
    // be told.
    const bool hasGone =
        ends && !hasBlocks && std::erase_if(m_edits, [&](const Edit& edit) { return edit.index == index; }) % 2 == 1;
    // What lasts for no block isn't recorded.
    if (!hasGone) m_edits.push_back({opcode, index, m_blocks + (ends ? 2 : 1)});
    // IsYetToHear reads this flag without the mutex, so each change of the list has to renew it
    // before the mutex is let go.
    m_hasEdits = !m_edits.empty();
  }
  std::optional<Edit> TakeEdit() {
    const std::unique_lock lock(m_mutex, std::try_to_lock);
    // The audio thread doesn't wait here: an edit that it misses is still due behind the next
    // block.
    if (!lock) return {};
    // After 10 blocks, a begin is filed for block 11 and an end for block 12, so the two are due a
    // block apart. An end can thus stand before another parameter's begin that is due sooner,
    // which is why the list is searched and not just read from the front.
    const auto next = std::ranges::find_if(m_edits, [&](const Edit& edit) { return edit.block <= m_blocks; });
    if (next == m_edits.end()) return {};
    const Edit edit = *next;
    m_edits.erase(next);
    m_hasEdits = !m_edits.empty();
    return edit;
  }

  const vst2::HostCallback m_callback;
  std::atomic<std::optional<bool>> m_hearsBehindBlocks;  // known from the first edit on
  std::mutex m_mutex;
  std::vector<Edit> m_edits;  // that wait for a block
  std::atomic<bool> m_hasEdits = false;
  std::atomic<uint32_t> m_blocks = 0;
  std::atomic<std::chrono::steady_clock::time_point> m_lastBlock{};
};

// The link is made first, since the base takes it over and m_host then refers to the object that
// m_messages has. That it is a Host is what the static_cast below relies on.
MAudioPluginVSTAdapter::MAudioPluginVSTAdapter(vst2::HostCallback host, std::unique_ptr<MAudioPlugin> plugin)
    : MAudioPluginVSTAdapter(std::make_unique<Host>(host), std::move(plugin)) {}

MAudioPluginVSTAdapter::MAudioPluginVSTAdapter(std::unique_ptr<Host> host, std::unique_ptr<MAudioPlugin> plugin)
    : MHostAdapter(std::move(plugin), std::move(host), "VST"),
      m_host(static_cast<Host&>(m_messages->GetHost())),
      m_effect(m_host.effect) {
  m_effect.magic = vst2::kMagic;
  m_effect.dispatcher = [](vst2::Effect* effect, int32_t opcode, int32_t index, intptr_t value, void* data,
                           float option) {
    MAudioPluginVSTAdapter* adapter = Of(effect);
    return adapter ? adapter->Dispatch(opcode, index, value, data, option) : 0;
  };
  // The older call adds the result to what the outputs hold, and processReplacing overwrites it.
  // The last argument carries that difference down to the plug-in.
  m_effect.process = [](vst2::Effect* effect, float** inputs, float** outputs, int32_t count) {
    if (auto* adapter = Of(effect)) adapter->PerformProcessing(inputs, outputs, count, false);
  };
  m_effect.processReplacing = [](vst2::Effect* effect, float** inputs, float** outputs, int32_t count) {
    if (auto* adapter = Of(effect)) adapter->PerformProcessing(inputs, outputs, count, true);
  };
  m_effect.setParameter = [](vst2::Effect* effect, int32_t index, float value) {
    if (auto* adapter = Of(effect)) adapter->setParameter(index, value);
  };
  m_effect.getParameter = [](vst2::Effect* effect, int32_t index) {
    auto* adapter = Of(effect);
    return adapter ? adapter->getParameter(index) : 0.0f;
  };
  m_effect.parameters = m_plugin->GetParameterCount();
  m_effect.flags = vst2::CanReplace | vst2::ProgramChunks;
  if (m_plugin->HasEditor()) m_effect.flags |= vst2::HasEditor;
  m_effect.one = 1.0f;
  m_effect.object = this;
  // Hosts find the plug-in of a saved project by this number, so a change would leave old projects
  // without it.
  m_effect.uniqueId = vst2::FourCC("Kwzo");
  m_effect.version = 1;

  const intptr_t version = m_host.Call(vst2::HostVersion);
  MStringList& inputPins = m_plugin->inputPins;
  MStringList& outputPins = m_plugin->outputPins;
  if (version < 2300 && !inputPins.IsEmpty()) {  // such hosts know stereo alone
    // With two input groups, for instance, four input pins and two output pins stay.
    // channelsPerGroup has to follow, as GroupChannels steps through the host's pointers by it.
    inputPins.Truncate(2 * m_plugin->GetInputGroupCount());
    outputPins.Truncate(2);
    m_plugin->channelsPerGroup = 2;
  }
  m_effect.inputs = inputPins.Count();
  m_effect.outputs = outputPins.Count();
  // A plug-in without inputs then declares two all the same. Whether it is a synth is read from
  // the pins, which this leaves alone.
  if (version < 100) m_effect.inputs = std::max(m_effect.inputs, 2);
  if (m_plugin->receivesMIDI && inputPins.IsEmpty()) m_effect.flags |= vst2::IsSynth;

  const MHostPause pause(this);
  resume();
  m_effect.initialDelay = m_plugin->GetLatency();
  m_messages->DropLatency();  // the host will read it
}

MAudioPluginVSTAdapter::~MAudioPluginVSTAdapter() {
  // Cleared before the plug-in goes, so a call that the host makes during DeletePlugin finds no
  // adapter.
  m_effect.object = nullptr;
  ShieldEntry("MAudioPluginVSTAdapter::~MAudioPluginVSTAdapter", [&] { DeletePlugin(); });
}

// What index, value, data and option mean depends on the opcode: the sample rate comes in option,
// the block size in value, and SetSpeakerArrangement has a pointer to the inputs in value and one
// to the outputs in data. An opcode that isn't handled gets 0.
intptr_t MAudioPluginVSTAdapter::Dispatch(int32_t opcode, int32_t index, intptr_t value, void* data, float option) {
  auto* const text = static_cast<char*>(data);
  switch (opcode) {
    // Nothing may touch the adapter after this, so the answer is a constant.
    case vst2::Close: delete this; return 1;
    case vst2::GetParameterName: getParameterName(index, text); return 0;
    case vst2::GetParameterDisplay:
      getParameterText("MAudioPluginVSTAdapter::getParameterDisplay", index, text, &MAudioPlugin::GetBaseValueName);
      return 0;
    case vst2::GetParameterLabel:
      getParameterText("MAudioPluginVSTAdapter::getParameterLabel", index, text, &MAudioPlugin::GetParameterUnitsName);
      return 0;
    case vst2::CanBeAutomated: return HasParameter(index);
    case vst2::TextToParameter: return string2parameter(index, text);
    case vst2::SetSampleRate:
      ShieldEntry("MAudioPluginVSTAdapter::setSampleRate", [&] { SetSampleRate(option); });
      return 0;
    case vst2::SetBlockSize: SetLargestBlock(value); return 0;
    case vst2::SetActive: value ? resume() : SetRendering(false); return 0;
    case vst2::GetEditorRectangle:
    case vst2::OpenEditor:
    case vst2::CloseEditor:
    case vst2::EditorIdle:
    case vst2::KeyDown:
    case vst2::KeyUp:
      return ShieldEntry("MAudioPluginVSTAdapter::MEditor", intptr_t{0},
                         [&] { return DispatchToEditor(opcode, index, value, data); });
    case vst2::Identify: return vst2::kIdentify;
    case vst2::GetVstVersion: return vst2::kVersion;
    case vst2::GetChunk: return getChunk(static_cast<void**>(data));
    case vst2::SetChunk: setChunk(data, value); return 1;
    case vst2::ProcessEvents: processEvents(static_cast<const vst2::Events*>(data)); return 1;
    case vst2::GetProgramName: CopyToHost({}, text, vst2::kProgramName); return 0;
    case vst2::GetEffectName: CopyToHost(m_plugin->productName, text, vst2::kEffectName); return 1;
    case vst2::GetVendor: CopyToHost(m_plugin->makerName, text, vst2::kVendorText); return 1;
    case vst2::GetProduct: CopyToHost(m_plugin->productName, text, vst2::kVendorText); return 1;
    case vst2::GetCategory: return m_effect.flags & vst2::IsSynth ? vst2::CategorySynth : vst2::CategoryEffect;
    case vst2::CanDo: return canDo(text);
    case vst2::GetInputProperties:
      return getPinProperties(m_plugin->inputPins, index, static_cast<vst2::PinProperties*>(data));
    case vst2::GetOutputProperties:
      return getPinProperties(m_plugin->outputPins, index, static_cast<vst2::PinProperties*>(data));
    case vst2::SetSpeakerArrangement:
      return setSpeakerArrangement(reinterpret_cast<const vst2::SpeakerArrangement*>(value),
                                   static_cast<const vst2::SpeakerArrangement*>(data));
    case vst2::GetSpeakerArrangement:
      // The host passes the addresses of two pointers here. Null and the answer 0 tell it that
      // there is no arrangement to read.
      if (value) *reinterpret_cast<void**>(value) = nullptr;
      if (data) *static_cast<void**>(data) = nullptr;
      return 0;
    default: return 0;
  }
}

// Runs in the constructor and again when the host switches the plug-in on, so StartProcessing has
// to bear being called repeatedly.
void MAudioPluginVSTAdapter::resume() {
  ShieldEntry("MAudioPluginVSTAdapter::resume", [&] {
    if (m_plugin->receivesMIDI) m_host.Call(vst2::HostWantMidi, 0, 1);
    m_plugin->StartProcessing();
  });
}

// --- Parameters

void MAudioPluginVSTAdapter::setParameter(int32_t index, double value) {
  ShieldEntry("MAudioPluginVSTAdapter::setParameter", [&] {
    // HasParameter comes first, as it keeps unknown indices from the plug-in. The value is a
    // double so that what string2parameter has parsed isn't rounded to the host's float.
    if (HasParameter(index) && TakesValue(index, value, false)) m_plugin->SetParameterSoon(index, value);
  });
}

float MAudioPluginVSTAdapter::getParameter(int32_t index) {
  return ShieldEntry("MAudioPluginVSTAdapter::getParameter", 0.0f, [&] {
    return HasParameter(index) ? static_cast<float>(m_plugin->GetParameterForHost(index)) : 0.0f;
  });
}

void MAudioPluginVSTAdapter::getParameterName(int32_t index, char* text) {
  // Emptied first, so that an unknown index gives an empty text and not what was in the host's
  // buffer.
  CopyToHost({}, text, vst2::kParameterText);
  ShieldEntry("MAudioPluginVSTAdapter::getParameterName", [&] {
    if (!HasParameter(index)) return;
    // All names are made together at the first request, and call_once makes other threads wait for
    // them. One place of the host's buffer is left for the terminating zero.
    std::call_once(m_namesMade, [&] { m_names = MakeShortNames(*m_plugin, vst2::kParameterText - 1); });
    CopyToHost(m_names.at(index), text, vst2::kParameterText);
  });
}

void MAudioPluginVSTAdapter::getParameterText(const char* entry, int32_t index, char* text, ParameterText source) {
  CopyToHost({}, text, vst2::kParameterText);
  ShieldEntry(entry, [&] {
    if (HasParameter(index)) CopyToHost((*m_plugin.*source)(index), text, vst2::kParameterText);
  });
}

// Without a text the host only asks whether the parameter can be set this way, and true is the
// answer for an index that exists. With one, NaN from the parser means that the text gives no
// value, and the parameter stays as it was.
bool MAudioPluginVSTAdapter::string2parameter(int32_t index, const char* text) {
  return ShieldEntry("MAudioPluginVSTAdapter::string2parameter", false, [&] {
    if (!HasParameter(index)) return false;
    if (text) {
      char shown[vst2::kParameterText];
      getParameterText("MAudioPluginVSTAdapter::getParameterDisplay", index, shown, &MAudioPlugin::GetBaseValueName);
      if (std::strcmp(text, shown) == 0) return true;  // it may have been cut, and then it says too little
      const MSharedBuffer bytes = MSharedBuffer::Borrow(text, static_cast<int32_t>(std::strlen(text)));
      const MString value = MEncoding::GetCodec("utf8").Decode(bytes);
      const double typed = m_plugin->ParseParameterValueName(index, value);
      if (std::isnan(typed)) return false;
      setParameter(index, typed);
    }
    return true;
  });
}

// --- The editor

intptr_t MAudioPluginVSTAdapter::DispatchToEditor(int32_t opcode, int32_t index, intptr_t value, void* data) {
  switch (opcode) {
    case vst2::GetEditorRectangle: return getRect(static_cast<vst2::EditorRectangle**>(data));
    case vst2::OpenEditor: {
      std::chrono::steady_clock::time_point never;
      // This matches only as long as s_idleDue holds the default time, so the first opening sets
      // the 250 ms and later ones don't prolong them.
      s_idleDue.compare_exchange_strong(never, std::chrono::steady_clock::now() + std::chrono::milliseconds(250));
      return OpenEditor(reinterpret_cast<HWND>(data), true);
    }
    case vst2::CloseEditor: CloseEditor(); return 0;
    case vst2::EditorIdle:
      // One idle call is enough: no time is later than max, so from now on ChangeEditorSize
      // doesn't size the editor itself.
      s_idleDue = std::chrono::steady_clock::time_point::max();
      m_messages->Deliver();
      return 0;
    // Dispatch lets only KeyDown and KeyUp come this far. The host puts the virtual key into value
    // and the character into index.
    default: return ProcessKey(opcode == vst2::KeyDown, static_cast<int32_t>(value), index);
  }
}

// A few hosts never idle, such as OBS Studio, and so never hear of it. They see it when their window is sized.
bool MAudioPluginVSTAdapter::ChangeEditorSize(const int32_t* widthAndHeight) {
  MHostAdapter::ChangeEditorSize(widthAndHeight);
  MHostedEditor* editor = m_plugin->hostedEditor;
  if (editor && std::chrono::steady_clock::now() > s_idleDue.load()) {
    editor->SetSize({widthAndHeight[0], widthAndHeight[1]});
    editor->ResizeHostWindow();
  }
  return true;
}

bool MAudioPluginVSTAdapter::getRect(vst2::EditorRectangle** rectangle) {
  MHostedEditor* editor = rectangle ? NeedEditor() : nullptr;
  if (!editor) return false;
  m_host.SetRectangle(GetSizeForHost(*editor));
  *rectangle = &m_host.rectangle;
  return true;
}

// --- State

intptr_t MAudioPluginVSTAdapter::getChunk(void** data) {
  return ShieldEntry("MAudioPluginVSTAdapter::getChunk", intptr_t{0}, [&]() -> intptr_t {
    if (!data) return 0;
    // The host reads the bytes after this has returned, so m_chunk keeps them until the next
    // request replaces them.
    m_chunk = SaveState();
    *data = m_chunk->data;
    return m_chunk.Size();
  });
}

void MAudioPluginVSTAdapter::setChunk(const void* data, intptr_t size) {
  ShieldEntry("MAudioPluginVSTAdapter::setChunk", [&] { LoadState(data, size); });
}

// --- Channels

bool MAudioPluginVSTAdapter::getPinProperties(const MStringList& pins, int32_t index,
                                              vst2::PinProperties* properties) const {
  if (index < 0 || index >= pins.Count() || !properties) return false;
  *properties = {};
  CopyToHost(pins[index], properties->label);
  switch (m_plugin->channelsPerGroup) {
    case 1:
      properties->flags = vst2::PinActive;
      properties->arrangement = vst2::Mono;
      break;
    case 2:
      properties->flags = vst2::PinActive | vst2::PinStereo;
      properties->arrangement = vst2::Stereo;
      break;
    default: properties->flags = vst2::PinActive | vst2::PinUsesArrangement; properties->arrangement = vst2::Cine71;
  }
  return true;
}

bool MAudioPluginVSTAdapter::setSpeakerArrangement(const vst2::SpeakerArrangement* inputs,
                                                   const vst2::SpeakerArrangement* outputs) {
  return ShieldEntry("MAudioPluginVSTAdapter::setSpeakerArrangement", false, [&] {
    MAudioPlugin& plugin = *m_plugin;
    if (inputs && inputs->channels > plugin.inputPins.Count()) return false;
    if (outputs && outputs->channels > plugin.outputPins.Count()) return false;
    // The host's number covers all groups, the configuration just one: four channels for two
    // stereo groups are cut to 2.
    const auto limit = [&](const vst2::SpeakerArrangement& arrangement, int32_t least) {
      return std::clamp(arrangement.channels, least, plugin.channelsPerGroup);
    };
    // 0 stands for a plug-in without inputs, and -1 for a host that has said nothing about them.
    // Outputs have no such case: without an arrangement they count as 1.
    const int32_t inputCount = plugin.GetInputGroupCount() == 0 ? 0 : inputs ? limit(*inputs, 0) : -1;
    plugin.SetChannelConfiguration(inputCount, outputs ? limit(*outputs, 1) : 1);
    return true;
  });
}

// 1 means yes, -1 no, and 0 that the plug-in doesn't know, which is the answer to null and to
// texts that aren't in the list.
int32_t MAudioPluginVSTAdapter::canDo(const char* text) const {
  struct Answer {
    const char* text;
    int32_t value;
  };
  const int32_t receives = m_plugin->receivesMIDI ? 1 : -1;
  const int32_t sends = m_plugin->sendsMIDI ? 1 : -1;
  const Answer answers[] = {
      {"receiveVstEvents", receives},
      {"receiveVstEvent", receives},
      {"receiveVstMidiEvents", receives},
      {"receiveVstMidiEvent", receives},
      {"sendVstEvents", sends},
      {"sendVstEvent", sends},
      {"sendVstMidiEvents", sends},
      {"sendVstMidiEvent", sends},
      {"plugAsChannelInsert", 1},
      {"canMono", 1},
      {"plugAsSend", 1},
      {"receiveVstTimeInfo", 1},
      {"bypass", -1},
  };
  for (const Answer& answer : answers) {
    if (text && std::strcmp(text, answer.text) == 0) return answer.value;
  }
  return 0;
}

// Many hosts read it without being told.
void MAudioPluginVSTAdapter::ReportLatency() {
  m_effect.initialDelay = m_plugin->GetLatency();
  MHostAdapter::ReportLatency();
}

// --- Blocks

void MAudioPluginVSTAdapter::PerformProcessing(float** inputs, float** outputs, int32_t count, bool replacing) {
  if (count < 1 || !outputs) return;
  ShieldEntry("MAudioPluginVSTAdapter::PerformProcessing", [&] {
    m_messages->StartBlock();
    PrepareProcessing();
    // Channels that the host doesn't give stay null, as do all inputs when it passes none.
    float* groupedInputs[MAudioPlugin::kChannelPointers] = {};
    float* groupedOutputs[MAudioPlugin::kChannelPointers] = {};
    if (inputs) GroupChannels(inputs, m_plugin->GetInputGroupCount(), groupedInputs);
    GroupChannels(outputs, m_plugin->GetOutputGroupCount(), groupedOutputs);
    m_plugin->ProcessBlock(groupedInputs, groupedOutputs, count, replacing);
    SendMIDI();
    m_host.TellOfWaitingEdits();
  });
}

// The host's channels lie packed, the plug-in's groups at fixed distances. In stereo, the host's
// channels 2 and 3 belong to group 1 and go to kGroupStride and kGroupStride + 1.
void MAudioPluginVSTAdapter::GroupChannels(float** channels, int32_t groups, float** grouped) const {
  const int32_t count = m_plugin->channelsPerGroup;
  for (int32_t group = 0; group < groups; ++group) {
    std::copy_n(channels + group * count, count, grouped + group * MAudioPlugin::kGroupStride);
  }
}

// The mask is a request, and the flags in the answer tell what the host has filled in. Other
// fields keep the values that the caller's transport had. A host that returns no time gives false,
// and the transport stays untouched.
bool MAudioPluginVSTAdapter::GetTime(int32_t mask, MHostTransport& transport) {
  const auto* time = reinterpret_cast<const vst2::TimeInfo*>(m_host.Call(vst2::HostGetTime, 0, mask));
  if (!time) return false;
  if (time->flags & vst2::TempoValid) transport.tempo = time->tempo;
  if (time->flags & vst2::PositionValid) transport.position = time->position;
  if (time->flags & vst2::BarsValid) transport.barStart = time->barStart;
  if (time->flags & vst2::SignatureValid) {
    transport.numerator = time->numerator;
    transport.denominator = time->denominator;
  }
  if (time->flags & vst2::CycleValid) {
    transport.cycleStart = time->cycleStart;
    transport.cycleEnd = time->cycleEnd;
  }
  transport.isPlaying = time->flags & vst2::TransportPlaying;
  return true;
}

void MAudioPluginVSTAdapter::PrepareProcessing() {
  constexpr int32_t kMask = vst2::TransportChanged | vst2::TransportPlaying | vst2::CycleActive |
                            vst2::AutomationWriting | vst2::AutomationReading | vst2::PositionValid | vst2::TempoValid |
                            vst2::BarsValid | vst2::CycleValid | vst2::SignatureValid;
  MHostTransport transport;
  if (m_plugin->usesHostTime && GetTime(kMask, transport)) TakeTransport(transport);
  // Asked at each block, because a host may go over to offline rendering without switching the
  // plug-in off and on.
  SetRendering(m_host.Call(vst2::HostGetProcessLevel) == vst2::LevelOffline);
}

void MAudioPluginVSTAdapter::processEvents(const vst2::Events* events) {
  if (!events || events->count < 1) return;
  ShieldEntry("MAudioPluginVSTAdapter::processEvents", [&] {
    constexpr int32_t kMask = vst2::PositionValid | vst2::TempoValid | vst2::BarsValid | vst2::SignatureValid;
    MHostTransport transport;
    if (GetTime(kMask, transport)) TakePosition(transport);
    vst2::Event* const* const list = events->events;
    for (int32_t i = 0; i < events->count; ++i) {
      // The entries are pointers and can be null. Kinds other than short MIDI messages, such as
      // system exclusive, are passed over.
      if (!list[i] || list[i]->type != vst2::MidiEventType) continue;
      const auto& received = static_cast<const vst2::MidiEvent&>(*list[i]);
      // An offset below 0 would lie before the block, so it counts as the first sample.
      MBlockEvent event{.kind = MBlockEvent::Message, .offset = std::max(received.offset, 0)};
      std::copy_n(received.data, sizeof(event.message), event.message);
      m_plugin->AddEvent(event);
    }
    // Hosts that don't play send them as well.
    if (!m_plugin->HasLaterEvents()) m_plugin->TakeEvents();
  });
}

void MAudioPluginVSTAdapter::SendMIDI() {
  int32_t count = 0;
  for (const MIDIMessage& message : TakeMIDI()) {
    // The events lie in a member and not on the stack, because a host may still read them after
    // the call. The next block that sends any fills the same places again.
    vst2::MidiEvent& event = m_sentMIDI.storage[count];
    event = {};
    event.type = vst2::MidiEventType;
    event.size = sizeof(event);
    event.offset = message.offset;
    std::copy_n(message.data, sizeof(event.data), event.data);
    m_sentMIDI.events[count++] = &event;
  }
  m_sentMIDI.count = count;
  if (count > 0) m_host.Call(vst2::HostProcessEvents, 0, 0, &m_sentMIDI);
}
