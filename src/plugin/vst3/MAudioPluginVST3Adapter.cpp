/*
 * Lets a VST 3 host drive a plug-in through one object that is component, processor and edit
 * controller at once. In a block, the host's changes, events and time go to the plug-in before its
 * audio is made, and MIDI goes out afterwards. What the plug-in tells the host goes through Host,
 * which guards the handler and the view with a mutex, as they may be replaced meanwhile. Before
 * `initialize` and after `terminate`, the counts of buses and parameters are 0, which also closes
 * the calls that check an index against them.
 */
#include "plugin/vst3/MAudioPluginVST3Adapter.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "core/ShieldEntry.h"
#include "io/streams/MMemoryStream.h"
#include "plugin/vst3/MEditorView.h"

namespace {

// Parameters beside those of the plug-in, which have their numbers as identifiers.
constexpr uint32_t kBypassId = 32767;
// Identifiers 10000 to 10129 stand for MIDI controllers 0 to 127, then aftertouch (128) and pitch
// bend (129). The plug-in's parameters have to stay below 10000, as their numbers share this
// space.
constexpr uint32_t kFirstController = 10000;
constexpr uint32_t kPitchBend = kFirstController + 129;
constexpr int32_t kControllers = 130;

// Of the plug-in's parameters.
enum Type : int32_t { kContinuous = 1, kSwitch = 4 };

bool IsController(uint32_t id) { return id >= kFirstController && id < kFirstController + kControllers; }

// NaN needs its own case: std::clamp compares, each comparison with NaN is false, and NaN would
// come out again.
double Limit01(double value) { return std::isnan(value) ? 0.0 : std::clamp(value, 0.0, 1.0); }

}  // namespace

// What the plug-in calls of its host. Each object is held while a call to it is under way.
class MAudioPluginVST3Adapter::Host final : public MHostLink {
 public:
  ~Host() override { SetHandler(nullptr); }

  // The new handler gets its reference before the old one loses its own, so setting the same
  // handler twice doesn't end it.
  void SetHandler(vst3::IComponentHandler* handler) {
    if (handler) handler->addRef();
    {
      const std::lock_guard lock(m_mutex);
      std::swap(handler, m_handler);
    }
    // After the swap this is the old handler. It is released outside the lock, since the host's
    // code may call back into this class, and the mutex can't be locked twice by one thread.
    if (handler) handler->release();
  }
  // The one that is attached. The host alone holds it.
  void SetView(MEditor* view) {
    const std::lock_guard lock(m_mutex);
    // No reference is added for the view, so it has to be taken out again with null before it is
    // gone.
    m_view = view;
  }

  void BeginEdit(int32_t index) override {
    With(m_handler, [&](vst3::IComponentHandler& handler) { handler.beginEdit(GetId(index)); });
  }
  void SetValue(int32_t index, double value) override {
    With(m_handler, [&](vst3::IComponentHandler& handler) { handler.performEdit(GetId(index), value); });
  }
  void EndEdit(int32_t index) override {
    With(m_handler, [&](vst3::IComponentHandler& handler) { handler.endEdit(GetId(index)); });
  }
  // The number is dropped: the host learns only that the latency has changed, and gets the value
  // from getLatencySamples.
  void ReportLatency(int32_t) override {
    With(m_handler, [](vst3::IComponentHandler& handler) { handler.restartComponent(vst3::LatencyChanged); });
  }
  void ChangeEditorSize(MEditorSize size) override {
    With(m_view, [&](MEditor& view) { view.AskForSize(size); });
  }

 private:
  // The way back is FindIndex, which turns 32767 into kBypass again.
  static uint32_t GetId(int32_t index) { return index == kBypass ? kBypassId : index; }

  // Takes the member by reference, so that the pointer is read under the lock and not earlier by
  // the caller. The added reference keeps the object alive once the lock is gone.
  template <class Object, class Call>
  void With(Object* const& member, Call call) {
    Object* object;
    {
      const std::lock_guard lock(m_mutex);
      object = member;
      if (object) object->addRef();
    }
    // With no handler or view attached, the message is lost without an error.
    if (!object) return;
    // Runs without the lock, so the host may replace the handler from inside this very call.
    call(*object);
    object->release();
  }

  std::mutex m_mutex;
  vst3::IComponentHandler* m_handler = nullptr;
  MEditor* m_view = nullptr;
};

MAudioPluginVST3Adapter::MAudioPluginVST3Adapter(std::unique_ptr<MAudioPlugin> plugin)
    : MHostAdapter(std::move(plugin), std::make_unique<Host>(), "VST3") {
  // The values at construction are what getParameterInfo later reports as defaults. They are read
  // here, before a host can load a state or set a parameter.
  for (int32_t i = 0; i < m_plugin->GetParameterCount(); ++i) m_defaults.push_back(m_plugin->GetParameter(i));
}

MAudioPluginVST3Adapter::~MAudioPluginVST3Adapter() {
  ShieldEntry("MAudioPluginVST3Adapter::~MAudioPluginVST3Adapter", [&] {
    DeletePlugin();
    // Goes through m_messages, which belongs to the base class and so still exists in this body.
    setComponentHandler(nullptr);
  });
}

// --- References

int32_t MAudioPluginVST3Adapter::queryInterface(const vst3::Id* id, void** object) {
  if (!id || !object) return vst3::InvalidArgument;
  *object = nullptr;
  // Each interface has its own address within the object, so the pointer stored must be the one of
  // the interface asked for, not simply `this`.
  const auto answer = [&]<class Interface>(Interface* self) {
    if (*id == Interface::kId) *object = self;
  };
  const vst3::Id& asked = *id;
  // Several bases lead to these two interfaces. The path through IComponent is used each time,
  // since hosts compare FUnknown pointers to tell whether two interfaces belong to one object.
  if (asked == vst3::FUnknown::kId || asked == vst3::IPluginBase::kId) *object = static_cast<vst3::IComponent*>(this);
  answer(static_cast<vst3::IComponent*>(this));
  answer(static_cast<vst3::IAudioProcessor*>(this));
  answer(static_cast<vst3::IEditController*>(this));
  answer(static_cast<vst3::IEditController2*>(this));
  answer(static_cast<vst3::IUnitInfo*>(this));
  answer(static_cast<vst3::IMidiMapping*>(this));
  answer(static_cast<vst3::IConnectionPoint*>(this));
  if (!*object) return vst3::NoInterface;
  // This reference belongs to the caller, who has to release it.
  addRef();
  return vst3::Ok;
}

uint32_t MAudioPluginVST3Adapter::addRef() { return ++m_references; }

uint32_t MAudioPluginVST3Adapter::release() {
  const uint32_t left = --m_references;
  if (left == 0) delete this;
  // Returns the copy, because the member is gone if the object was deleted.
  return left;
}

// --- Life

int32_t MAudioPluginVST3Adapter::initialize(vst3::FUnknown*) {
  // A second call changes nothing. After `terminate` the flag is false again, and the next call
  // goes back to stereo and 44100.
  if (std::exchange(m_isInitialized, true)) return vst3::Ok;
  ShieldEntry("MAudioPluginVST3Adapter::initialize", [&] {
    // The arrangements and the plug-in's channel configuration describe the same thing and have to
    // be changed together, here as in setBusArrangements.
    std::ranges::fill(m_arrangements, vst3::kStereo);
    m_plugin->SetChannelConfiguration(2, 2);
    SetSampleRate(44100);
  });
  return vst3::Ok;
}

int32_t MAudioPluginVST3Adapter::terminate() {
  m_isInitialized = false;
  m_connected = nullptr;
  return setComponentHandler(nullptr);
}

int32_t MAudioPluginVST3Adapter::setActive(bool state) {
  // Forgets the last block, so that setParamNormalized passes values on at once instead of waiting
  // for blocks to bring them.
  m_lastBlock.store({});
  if (!state) {
    SetRendering(false);
    return vst3::Ok;
  }
  // Lasts until the function returns, so it covers both calls below.
  const MHostPause pause(this);
  m_plugin->StartProcessing();
  m_messages->DropLatency();  // the host will ask for it
  return vst3::Ok;
}

int32_t MAudioPluginVST3Adapter::setupProcessing(vst3::ProcessSetup* setup) {
  if (!setup) return vst3::InvalidArgument;
  ShieldEntry("MAudioPluginVSTAdapter::setupProcessing", [&] {
    SetLargestBlock(setup->largestBlock);
    // Rounds to a whole rate: 44099.6 becomes 44100.
    SetSampleRate(std::floor(setup->sampleRate + 0.5));
  });
  // Block size and rate have been taken over by now, even if the sample size is refused.
  return canProcessSampleSize(setup->sampleSize);
}

int32_t MAudioPluginVST3Adapter::canProcessSampleSize(int32_t sampleSize) {
  return sampleSize == vst3::Floats ? vst3::Ok : vst3::False;
}

int32_t MAudioPluginVST3Adapter::setProcessing(bool) {
  // As in setActive, values from setParamNormalized count again from here on.
  m_lastBlock.store({});
  return vst3::NotImplemented;
}

uint32_t MAudioPluginVST3Adapter::getLatencySamples() {
  // The result is unsigned: a latency of -1 would reach the host as 4294967295 samples.
  return ShieldEntry("MAudioPluginVST3Adapter::getLatencySamples", 0,
                     [&] { return std::max(m_plugin->GetLatency(), 0); });
}

uint32_t MAudioPluginVST3Adapter::getTailSamples() {
  const int32_t tail =
      ShieldEntry("MAudioPluginVST3Adapter::getTailSamples", 0, [&] { return m_plugin->GetHostTailLength(); });
  // A negative length stands for a tail without end.
  return tail < 0 ? vst3::kInfiniteTail : tail;
}

int32_t MAudioPluginVST3Adapter::connect(vst3::IConnectionPoint* other) {
  if (!other) return vst3::InvalidArgument;
  // One partner at a time: another is refused until the first has been disconnected or `terminate`
  // has run.
  if (m_connected) return vst3::False;
  m_connected = other;
  return vst3::Ok;
}

int32_t MAudioPluginVST3Adapter::disconnect(vst3::IConnectionPoint* other) {
  if (!other || other != m_connected) return vst3::False;
  m_connected = nullptr;
  return vst3::Ok;
}

// --- State

int32_t MAudioPluginVST3Adapter::getState(vst3::IBStream* stream) {
  if (!stream) return vst3::InvalidArgument;
  return ShieldEntry("MAudioPluginVSTAdapter::getState", int32_t{vst3::False}, [&]() -> int32_t {
    const MSharedBuffer state = SaveState();
    // Streams may take less than they are given. Some don't tell how much: it was everything then.
    for (int64_t done = 0; done < state.Size();) {
      const auto left = static_cast<int32_t>(state.Size() - done);
      int32_t written = left;
      const int32_t result = stream->write(state->data + done, left, &written);
      if (result != vst3::Ok) return result;
      // A stream that says Ok but takes nothing would keep this loop running for ever.
      if (written < 1) return vst3::False;
      done += written;
    }
    return vst3::Ok;
  });
}

int32_t MAudioPluginVST3Adapter::setState(vst3::IBStream* stream) {
  if (!stream) return vst3::InvalidArgument;
  ShieldEntry("MAudioPluginVSTAdapter::setState", [&] {
    MMemoryStream state;
    char piece[1024];
    // The loop's step stores the piece just read, before the next read overwrites it. A state of
    // 2500 bytes comes as 1024, 1024 and 452, and the read that brings 0 ends it. The limit
    // matters if a stream reports more than the piece can hold.
    for (int32_t count;; state.Write(piece, std::min<int32_t>(count, sizeof(piece)))) {
      // Reset each time, so that a stream which leaves the count alone ends the loop instead of
      // having the last piece stored again.
      count = 0;
      const int32_t result = stream->read(piece, sizeof(piece), &count);
      // Some streams say False when they deliver less than they were asked for.
      if (count < 1 || (result != vst3::Ok && result != vst3::False)) break;
    }
    state.Compact();
    LoadState(state.GetSharedBuffer().Data(), state.GetSize());
  });
  return vst3::Ok;
}

// --- Buses

int32_t MAudioPluginVST3Adapter::CountAudioBuses(int32_t direction) const {
  const int32_t inputs = m_plugin->GetInputGroupCount();
  // Outputs are reported as they are, but three or more input groups count as no input bus at all.
  // getBusInfo knows just two kinds of input: the main one and the side chain.
  return direction == vst3::Output ? m_plugin->GetOutputGroupCount() : inputs <= 2 ? inputs : 0;
}

// There is no separate controller class to name: queryInterface gives the controller from this
// same object.
int32_t MAudioPluginVST3Adapter::getControllerClassId(uint8_t*) { return vst3::False; }

int32_t MAudioPluginVST3Adapter::getBusCount(int32_t media, int32_t direction) {
  // The direction serves as an index into m_arrangements, so the callers that check a bus against
  // this count rely on other directions giving 0.
  if (!m_isInitialized || (direction != vst3::Input && direction != vst3::Output)) return 0;
  switch (media) {
    case vst3::Audio: return CountAudioBuses(direction);
    case vst3::Events: return direction == vst3::Input ? m_plugin->receivesMIDI : m_plugin->sendsMIDI;
    default: return 0;
  }
}

int32_t MAudioPluginVST3Adapter::getBusInfo(int32_t media, int32_t direction, int32_t index, vst3::BusInfo* info) {
  if (!info || index < 0 || index >= getBusCount(media, direction)) return vst3::InvalidArgument;
  *info = {};
  info->media = media;
  info->direction = direction;
  info->type = vst3::MainBus;
  info->flags = vst3::kDefaultActive;
  const bool isInput = direction == vst3::Input;
  if (media == vst3::Events) {
    info->channels = 16;
    CopyToHost(isInput ? "Midi In" : "Midi Out", info->name);
    return vst3::Ok;
  }
  // An arrangement has one bit for each speaker, so the number of set bits is the number of
  // channels.
  info->channels = std::popcount(m_arrangements[direction]);
  if (isInput && index == 1) {
    info->type = vst3::AuxiliaryBus;
    // Unlike the other buses, the side chain is off until the host turns it on.
    info->flags = 0;
  }
  return ShieldEntry("MAudioPluginVST3Adapter::getBusInfo", int32_t{vst3::False}, [&] {
    MString name = !isInput ? "Stereo Out" : index == 0 ? "Stereo In" : "Sidechain";
    // With two output groups, the names are "Stereo Out 1" and "Stereo Out 2"; a single one has no
    // number.
    if (!isInput && CountAudioBuses(direction) > 1) name = name + " " + MString::FromInt64(index + 1);
    CopyToHost(name, info->name);
    return vst3::Ok;
  });
}

// Switches nothing. The answer only tells whether there is such a bus.
int32_t MAudioPluginVST3Adapter::activateBus(int32_t media, int32_t direction, int32_t index, bool) {
  return index >= 0 && index < getBusCount(media, direction) ? vst3::Ok : vst3::InvalidArgument;
}

int32_t MAudioPluginVST3Adapter::getBusArrangement(int32_t direction, int32_t index,
                                                   vst3::SpeakerArrangement* arrangement) {
  if (!arrangement || index < 0 || index >= getBusCount(vst3::Audio, direction)) return vst3::InvalidArgument;
  *arrangement = m_arrangements[direction];
  return vst3::Ok;
}

// All buses of a direction share one arrangement. The first bus given supplies it, while the
// widest one decides how many channels are needed.
int32_t MAudioPluginVST3Adapter::setBusArrangements(vst3::SpeakerArrangement* inputs, int32_t inputCount,
                                                    vst3::SpeakerArrangement* outputs, int32_t outputCount) {
  if (inputCount < 0 || outputCount < 0 || (!inputs && inputCount > 0) || (!outputs && outputCount > 0)) {
    return vst3::InvalidArgument;
  }
  return ShieldEntry("MAudioPluginVSTAdapter::setBusArrangements", int32_t{vst3::False}, [&]() -> int32_t {
    const std::span<const vst3::SpeakerArrangement> given[2] = {{inputs, inputs + inputCount},
                                                                {outputs, outputs + outputCount}};
    const int32_t groupChannels = m_plugin->channelsPerGroup;
    int32_t channels[2] = {};
    vst3::SpeakerArrangement proposed[2];
    for (const int32_t direction : {vst3::Input, vst3::Output}) {
      for (const vst3::SpeakerArrangement arrangement : given[direction]) {
        channels[direction] = std::max(channels[direction], std::popcount(arrangement));
      }
      // A direction without buses keeps the arrangement it has.
      proposed[direction] = given[direction].empty() ? m_arrangements[direction] : given[direction][0];
      if (channels[direction] > groupChannels) {
        // Too wide a wish is replaced by the widest that a group can take. With groups of 2, a
        // six-channel output becomes stereo: if that is a change, it is put in place, and the
        // answer is still False so that the host asks again.
        proposed[direction] = groupChannels == 2 ? vst3::kStereo : vst3::kEightChannels;
      }
    }
    // Hosts take this for a yes, and ask what they have got.
    if (std::ranges::equal(proposed, m_arrangements)) return vst3::Ok;
    std::ranges::copy(proposed, m_arrangements);
    m_plugin->SetChannelConfiguration(std::min(channels[vst3::Input], groupChannels),
                                      std::min(channels[vst3::Output], groupChannels));
    return std::max(channels[vst3::Input], channels[vst3::Output]) <= groupChannels ? vst3::Ok : vst3::False;
  });
}

// --- Parameters

int32_t MAudioPluginVST3Adapter::getParameterCount() {
  // The plug-in's parameters come first, then bypass, then the controllers. With 20 parameters
  // there are 151: index 20 is bypass, 21 has identifier 10000, and 150 is pitch bend with 10129.
  return m_isInitialized ? m_plugin->GetParameterCount() + 1 + kControllers : 0;
}

int32_t MAudioPluginVST3Adapter::getParameterInfo(int32_t index, vst3::ParameterInfo* info) {
  if (!info || index < 0 || index >= getParameterCount()) return vst3::InvalidArgument;
  return ShieldEntry("MAudioPluginVST3Adapter::getParameterInfo", int32_t{vst3::False}, [&] {
    *info = {};
    info->unit = vst3::kRootUnit;
    if (HasParameter(index)) {
      info->id = index;
      info->flags = vst3::CanAutomate;
      // One step makes a switch with two states; 0 tells the host that the value is continuous.
      info->stepCount = m_plugin->GetParameterType(index) == kSwitch;
      info->defaultValue = m_defaults.at(index);
      CopyToHost(m_plugin->GetParameterID(index), info->title);
    } else if (const int32_t controller = index - m_plugin->GetParameterCount() - 1; controller < 0) {
      info->id = kBypassId;
      info->flags = vst3::CanAutomate | vst3::IsBypass;
      info->stepCount = 1;
      CopyToHost("Bypass", info->title);
    } else {
      // No flags are set, so hosts aren't offered these for automation. The title counts from 1:
      // identifier 10000 is "Controller 1".
      info->id = kFirstController + controller;
      CopyToHost("Controller " + MString::FromInt64(controller + 1), info->title);
    }
    return vst3::Ok;
  });
}

// Controllers have no index and give nothing, so callers that accept them have to ask HasId or
// IsController as well.
std::optional<int32_t> MAudioPluginVST3Adapter::FindIndex(uint32_t id) const {
  if (id == kBypassId) return MHostLink::kBypass;
  return HasParameter(id) ? std::optional<int32_t>(id) : std::nullopt;
}

bool MAudioPluginVST3Adapter::HasId(uint32_t id) const { return FindIndex(id) || IsController(id); }

int32_t MAudioPluginVST3Adapter::getParamStringByValue(uint32_t id, double value, char16_t* text) {
  if (!HasId(id) || !text) return vst3::InvalidArgument;
  *text = 0;
  ShieldEntry("MAudioPluginVST3Adapter::getParamStringByValue", [&] {
    // Bypass and controllers are valid, but their text stays empty.
    if (!HasParameter(id)) return;
    CopyToHost(m_plugin->GetParameterValueNameFrom01(id, Limit01(value)), text, vst3::kTextLength);
  });
  return vst3::Ok;
}

int32_t MAudioPluginVST3Adapter::getParamValueByString(uint32_t id, char16_t* text, double* value) {
  if (!HasId(id) || !text || !value) return vst3::InvalidArgument;
  if (!HasParameter(id)) return vst3::False;  // the others have no texts
  const double typed = ShieldEntry("MAudioPluginVST3Adapter::getParamValueByString", 0.0, [&] {
    return m_plugin->ParseParameterValueName(id, MString::CopyWideString(text));
  });
  // NaN is the plug-in's sign that it can't read the text; the host's value is left alone then.
  if (std::isnan(typed)) return vst3::False;
  *value = Limit01(typed);
  return vst3::Ok;
}

// Controllers and unknown identifiers answer 0, since no value is kept for them.
double MAudioPluginVST3Adapter::getParamNormalized(uint32_t id) {
  const std::optional<int32_t> index = FindIndex(id);
  return index ? m_plugin->GetParameterForHost(*index) : 0.0;
}

int32_t MAudioPluginVST3Adapter::setParamNormalized(uint32_t id, double value) {
  if (!HasId(id)) return vst3::False;
  // Blocks bring the value as well, and at its time.
  if (std::chrono::steady_clock::now() - m_lastBlock.load() < kLongestBlock) return vst3::Ok;
  const std::optional<int32_t> index = FindIndex(id);
  ShieldEntry("MAudioPluginVST3Adapter::setParamNormalized", [&] {
    // Controllers pass the check above but have no index, so for them the call ends in Ok without
    // effect.
    if (index && TakesValue(*index, value, false)) m_plugin->SetParameterSoon(*index, value);
  });
  return vst3::Ok;
}

int32_t MAudioPluginVST3Adapter::getUnitInfo(int32_t index, vst3::UnitInfo* info) {
  if (index != 0 || !info) return vst3::InvalidArgument;
  *info = {};
  info->id = vst3::kRootUnit;
  info->parent = info->programList = vst3::kNone;
  CopyToHost("Root", info->name);
  return vst3::Ok;
}

// Bus and channel play no part: controller 1 is 10001 on each of them. A controller of -1 gives
// 9999, and 130 gives 10130; both are outside the range and get False.
int32_t MAudioPluginVST3Adapter::getMidiControllerAssignment(int32_t, int16_t, int16_t controller, uint32_t* id) {
  if (!id) return vst3::InvalidArgument;
  *id = kFirstController + controller;
  return IsController(*id) ? vst3::Ok : vst3::False;
}

// --- To the host

MAudioPluginVST3Adapter::Host& MAudioPluginVST3Adapter::GetHost() { return static_cast<Host&>(m_messages->GetHost()); }

int32_t MAudioPluginVST3Adapter::setComponentHandler(vst3::IComponentHandler* handler) {
  // Has to come before the wait below: with the handler already out of reach, no new call to it
  // can begin while an old one runs out.
  GetHost().SetHandler(handler);
  if (!handler) m_messages->AwaitCall();  // some hosts don't count references
  return vst3::Ok;
}

// Hosts expect no call from within a block.
void MAudioPluginVST3Adapter::SendAutomationOfBlock(int32_t index, double value) {
  const auto id = static_cast<uint32_t>(index);
  int32_t place;
  vst3::IParamValueQueue* queue =
      m_outputChanges && HasParameter(index) ? m_outputChanges->addParameterData(&id, &place) : nullptr;
  if (!queue) return SendAutomation(index, value);
  // Noted before the point is handed over, so that TakesValue can recognise the value when the
  // host sends it back.
  m_messages->ExpectEcho(index, value);
  queue->addPoint(0, value, &place);
}

// --- The editor

void MAudioPluginVST3Adapter::SetView(MEditor* view) {
  m_view = view;
  GetHost().SetView(view);
}

vst3::IPlugView* MAudioPluginVST3Adapter::createView(const char* name) {
  if (!name || std::string_view(name) != vst3::kEditorView || !m_plugin->HasEditor()) return nullptr;
  // Lack of memory gives null, as for an unknown name, and no exception reaches the host.
  return new (std::nothrow) MEditor(*this);
}

// --- Blocks

int32_t MAudioPluginVST3Adapter::process(vst3::ProcessData* data) {
  if (!data || data->sampleSize != vst3::Floats) return vst3::InvalidArgument;
  m_messages->StartBlock();
  // setParamNormalized measures from this time: values that it gets shortly after a block are left
  // to the blocks.
  m_lastBlock = std::chrono::steady_clock::now();
  // The list is the host's and good for this call alone, hence the null at the end. In between,
  // SendAutomationOfBlock writes to it.
  m_outputChanges = data->outputChanges;
  ShieldEntry("MAudioPluginVST3Adapter::process", [&] {
    SetRendering(data->mode == vst3::Offline);
    // Hosts that don't play send changes with blocks of no length.
    const bool hasAudio = data->samples > 0 && (data->inputBuses > 0 || data->outputBuses > 0);
    // A block without buses counts as length 0 here, even if it names samples, because no
    // ProcessBlock will follow to play the points.
    if (data->inputChanges) TakeChanges(*data->inputChanges, hasAudio ? data->samples : 0);
    if (data->inputEvents) TakeEvents(*data->inputEvents, data->samples);
    if (data->samples > 0 && data->context && m_plugin->usesHostTime) TakeContext(*data->context);
    // ProcessBlock doesn't run in this case, so the plug-in is told to take the queued events by
    // itself.
    if (!hasAudio) return m_plugin->TakeEvents();
    ProcessAudio(*data);
    if (data->outputEvents) SendMIDI(*data->outputEvents);
  });
  m_outputChanges = nullptr;
  return vst3::Ok;
}

void MAudioPluginVST3Adapter::TakeChanges(vst3::IParameterChanges& changes, int32_t samples) {
  const int32_t count = changes.getParameterCount();
  for (int32_t i = 0; i < count; ++i) {
    if (vst3::IParamValueQueue* queue = changes.getParameterData(i)) TakePoints(*queue, samples);
  }
}

// Automation is a straight line from one point to the next.
void MAudioPluginVST3Adapter::TakePoints(vst3::IParamValueQueue& queue, int32_t samples) {
  // Works in two steps: the last point decides whether the queue is taken at all, then each point
  // becomes an event. Controllers skip the first step.
  const uint32_t id = queue.getParameterId();
  const int32_t count = queue.getPointCount();
  int32_t offset;
  double value;
  if (const std::optional<int32_t> index = FindIndex(id)) {
    // What the host only sends back ends with a value that it was told.
    if (count < 1 || queue.getPoint(count - 1, &offset, &value) != vst3::Ok) return;
    // An echo drops the whole queue, not just its last point.
    if (!TakesValue(*index, value, true)) return;
    // The points before the last are skipped, as without audio there is no time for them to pass.
    if (samples < 1) return m_plugin->SetParameterSoon(*index, value);  // no other block may come
  }
  const bool isContinuous = HasParameter(id) && m_plugin->GetParameterType(id) == kContinuous;
  std::optional<MBlockEvent> last;
  for (int32_t i = 0; i < count; ++i) {
    if (queue.getPoint(i, &offset, &value) != vst3::Ok) continue;
    std::optional<MBlockEvent> event = MakeEvent(id, Limit01(value));
    if (!event) return;
    // Keeps the event within the block: with 512 samples, offset 600 becomes 511. A line that
    // starts at its own end is no line, so the value jumps.
    event->offset = event->lineStart = std::clamp(offset, 0, std::max(samples - 1, 0));
    // Points (0, 0.2) and (100, 0.8) give a second event at 100 whose line starts at 0 with 0.2.
    // Switches and controllers jump, as do two points at the same offset.
    if (isContinuous && last && last->offset < event->offset && last->value != event->value) {
      event->lineStart = last->offset;
      event->lineValue = last->value;
    }
    m_plugin->AddEvent(*event);
    last = event;
  }
}

std::optional<MBlockEvent> MAudioPluginVST3Adapter::MakeEvent(uint32_t id, double value) const {
  // Has to be asked before IsController, whose range includes this identifier. The host's 0 to 1
  // becomes -1 to 1, with 0.5 as the wheel's middle.
  if (id == kPitchBend) return MBlockEvent{.kind = MBlockEvent::PitchBend, .value = 2 * value - 1};
  if (const std::optional<int32_t> index = FindIndex(id)) {
    return MBlockEvent{.kind = MBlockEvent::Parameter, .number = *index, .value = value};
  }
  if (!IsController(id)) return {};
  const auto controller = static_cast<int32_t>(id - kFirstController);
  return MBlockEvent{.kind = MBlockEvent::Controller, .number = controller, .value = value};
}

void MAudioPluginVST3Adapter::TakeContext(const vst3::ProcessContext& context) {
  // Fields whose bit isn't set keep what MHostTransport starts with, so what the host left
  // unfilled isn't read.
  MHostTransport transport;
  if (context.state & vst3::PositionValid) transport.position = context.position;
  if (context.state & vst3::TempoValid) transport.tempo = context.tempo;
  if (context.state & vst3::BarValid) transport.barStart = context.barStart;
  if (context.state & vst3::SignatureValid) {
    transport.numerator = context.numerator;
    transport.denominator = context.denominator;
  }
  if (context.state & vst3::CycleActive) {
    transport.cycleStart = context.cycleStart;
    transport.cycleEnd = context.cycleEnd;
  }
  transport.isPlaying = context.state & vst3::Playing;
  TakeTransport(transport);
}

void MAudioPluginVST3Adapter::TakeEvents(vst3::IEventList& events, int32_t samples) {
  const int32_t count = events.getEventCount();
  for (int32_t i = 0; i < count; ++i) {
    vst3::Event received = {};
    if (events.getEvent(i, &received) != vst3::Ok) continue;
    const int32_t offset = std::clamp(received.offset, 0, std::max(samples - 1, 0));
    if (received.type == vst3::Data) {
      MBlockEvent event{.kind = MBlockEvent::Message, .offset = offset};
      const auto& [size, type, bytes] = received.data;
      // Messages longer than the event's own room are cut to it.
      if (bytes) std::copy_n(bytes, std::min<size_t>(size, sizeof(event.message)), event.message);
      m_plugin->AddEvent(event);
      continue;
    }
    if (received.type != vst3::NoteOn && received.type != vst3::NoteOff) continue;
    const bool isOn = received.type == vst3::NoteOn;
    const int32_t channel = isOn ? received.noteOn.channel : received.noteOff.channel;
    const int32_t pitch = isOn ? received.noteOn.pitch : received.noteOff.pitch;
    // Checked before the channel is narrowed to 8 bits, where 256 would turn into 0.
    if (channel < 0 || channel > 15 || pitch < 0 || pitch > 127) continue;
    m_plugin->AddEvent({.kind = isOn ? MBlockEvent::NoteOn : MBlockEvent::NoteOff,
                        .offset = offset,
                        .number = pitch,
                        .value = isOn ? received.noteOn.velocity : received.noteOff.velocity,
                        .channel = static_cast<uint8_t>(channel)});
  }
}

// Lays the buses out in one array with kStride places each: bus 1 begins at `grouped + kStride`.
// Places without a channel stay null, so the plug-in has to expect null pointers.
void MAudioPluginVST3Adapter::ProcessAudio(vst3::ProcessData& data) {
  static constexpr int32_t kStride = MAudioPlugin::kGroupStride;
  const auto group = [](const vst3::AudioBusBuffers* buses, int32_t given, int32_t groups, float** grouped) {
    for (int32_t bus = 0; buses && bus < std::min(given, groups); ++bus) {
      // A bus without buffers counts as having no channels, and one with more than kStride can't
      // run into the next bus's places.
      const int32_t channels = buses[bus].floats ? std::clamp(buses[bus].channels, 0, kStride) : 0;
      std::copy_n(buses[bus].floats, channels, grouped + bus * kStride);
    }
  };
  float* inputs[MAudioPlugin::kChannelPointers] = {};
  float* outputs[MAudioPlugin::kChannelPointers] = {};
  group(data.inputs, data.inputBuses, m_plugin->GetInputGroupCount(), inputs);
  group(data.outputs, data.outputBuses, m_plugin->GetOutputGroupCount(), outputs);
  m_plugin->ProcessBlock(inputs, outputs, data.samples, true);
  for (int32_t bus = 0; data.outputs && bus < data.outputBuses; ++bus) {
    vst3::AudioBusBuffers& output = data.outputs[bus];
    // Marks no channel as silent, since the host may otherwise skip buffers that have been
    // written.
    output.silence = 0;
    // Hosts may give more than they were told of, and play whatever is in it.
    const int32_t used = bus < m_plugin->GetOutputGroupCount() ? m_plugin->channelsPerGroup : 0;
    // With one group of 2 channels, a second stereo bus has `used` 0 and both its channels are
    // cleared; on the first bus, clearing starts at channel 2.
    for (int32_t channel = used; output.floats && channel < output.channels; ++channel) {
      if (output.floats[channel]) std::fill_n(output.floats[channel], data.samples, 0.0f);
    }
  }
}

void MAudioPluginVST3Adapter::SendMIDI(vst3::IEventList& events) {
  for (const MIDIMessage& message : TakeMIDI()) {
    // The upper half of the first byte is the kind of message, the lower half the channel: 0x93 is
    // a note-on for channel 3, counted from 0.
    const int32_t status = message.data[0] & 0xF0;
    const auto channel = static_cast<int16_t>(message.data[0] & 0x0F);
    // MIDI's 0 to 127 becomes 0 to 1, so 127 gives exactly 1.
    const float velocity = static_cast<float>(message.data[2]) / 127.0f;
    vst3::Event event = {};
    event.offset = message.offset;
    if (status == 0x90) {
      event.type = vst3::NoteOn;
      event.noteOn = {channel, message.data[1], 0.0f, velocity, 0, vst3::kNone};
    } else if (status == 0x80) {
      event.type = vst3::NoteOff;
      // The order differs from noteOn: velocity comes third here, and the tuning stands last.
      event.noteOff = {channel, message.data[1], velocity, vst3::kNone, 0.0f};
    } else {
      // Other messages, controllers among them, aren't passed on to the host.
      continue;
    }
    events.addEvent(&event);
  }
}
