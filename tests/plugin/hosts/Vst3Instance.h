// A VST 3 host with one component, which is its own controller.
#pragma once

#include <algorithm>
#include <mutex>

#include "core/text/paths.h"
#include "plugin/hosts/Instance.h"
#include "plugin/vst3/vst3.h"

// The host's objects count references, so that tests see who keeps one.
template <class Interface>
class HostObject : public Interface {
 public:
  // Knows just its own interface and FUnknown. Each success adds a reference that the caller has
  // to release; a refusal sets the object to null and adds none.
  int32_t queryInterface(const vst3::Id* id, void** object) override {
    const bool isKnown = *id == vst3::FUnknown::kId || *id == Interface::kId;
    *object = isKnown ? this : nullptr;
    if (!isKnown) return vst3::NoInterface;
    addRef();
    return vst3::Ok;
  }
  // The plugin may count from several threads. The counter is still a plain number, as an atomic
  // member would keep Queue from being moved inside its vector.
  uint32_t addRef() override { return ++std::atomic_ref(references); }
  // Deletes nothing at 0: these objects are locals or members of the host, and the count is there
  // for the tests to read.
  uint32_t release() override { return --std::atomic_ref(references); }

  // The first reference is the host's own.
  uint32_t references = 1;
};

// Can be made awkward for a test: largestPiece shortens each transfer, and room limits what the
// stream takes in total. Both still return Ok, so that just the count tells how much was moved.
class HostStream : public HostObject<vst3::IBStream> {
 public:
  explicit HostStream(std::string content = "") : bytes(std::move(content)) {}
  int32_t read(void* data, int32_t size, int32_t* read) override {
    // The smallest of the wish, the piece and the rest. Of 10 bytes, with pieces of 7, the calls
    // give 7, then 3, then 0 at the end.
    const size_t count = std::min<size_t>({static_cast<size_t>(size), largestPiece, bytes.size() - position});
    std::copy_n(bytes.data() + position, count, static_cast<char*>(data));
    position += count;
    if (read) *read = static_cast<int32_t>(count);
    return vst3::Ok;
  }
  int32_t write(void* data, int32_t size, int32_t* written) override {
    // Room must not be set below what is already written, or the unsigned difference wraps to a
    // huge number. A full stream takes 0 bytes and still returns Ok.
    const size_t count = std::min<size_t>({static_cast<size_t>(size), largestPiece, room - bytes.size()});
    bytes.append(static_cast<const char*>(data), count);
    if (written) *written = static_cast<int32_t>(count);
    return vst3::Ok;
  }
  int32_t seek(int64_t, int32_t, int64_t*) override { return vst3::NotImplemented; }
  int32_t tell(int64_t*) override { return vst3::NotImplemented; }

  std::string bytes;
  // Counts for reading alone, as writing appends. A stream that has just been written can
  // therefore be read from its start.
  size_t position = 0;
  size_t largestPiece = SIZE_MAX;  // that one call moves
  size_t room = SIZE_MAX;
};

// Serves both ways: the host fills one with Add for the plugin to read, and the plugin fills
// another through addParameterData with what it has to tell.
class HostChanges : public HostObject<vst3::IParameterChanges> {
 public:
  class Queue : public HostObject<vst3::IParamValueQueue> {
   public:
    uint32_t getParameterId() override { return id; }
    int32_t getPointCount() override { return static_cast<int32_t>(values.size()); }
    // Points lie at even distances: with offset 0 and step 4000, point 1 is at sample 4000. An
    // index out of range throws.
    int32_t getPoint(int32_t index, int32_t* place, double* value) override {
      *place = offset + index * step;
      *value = values.at(index);
      return vst3::Ok;
    }
    // Drops the place and leaves the index unwritten; what stays is the value and the order of
    // adding.
    int32_t addPoint(int32_t, double value, int32_t*) override { return values.push_back(value), vst3::Ok; }

    uint32_t id = 0;
    int32_t offset = 0;  // of the first
    int32_t step = 1;    // from each to the next
    std::vector<double> values;
  };

  int32_t getParameterCount() override { return static_cast<int32_t>(queues.size()); }
  vst3::IParamValueQueue* getParameterData(int32_t index) override { return &queues.at(index); }
  // Writes no index either. The pointer holds until the next queue is added, as the vector may
  // then move its elements.
  vst3::IParamValueQueue* addParameterData(const uint32_t* id, int32_t*) override {
    return Add(*id, {}), &queues.back();
  }

  // Makes a new queue even if the id has one already. Callers may then change queues.back(), such
  // as its step.
  void Add(uint32_t id, std::vector<double> values) {
    queues.emplace_back();
    queues.back().id = id;
    queues.back().values = std::move(values);
  }

  std::vector<Queue> queues;
};

class HostEvents : public HostObject<vst3::IEventList> {
 public:
  int32_t getEventCount() override { return static_cast<int32_t>(events.size()); }
  int32_t getEvent(int32_t index, vst3::Event* event) override {
    if (index < 0 || index >= getEventCount()) return vst3::InvalidArgument;
    *event = events[index];
    return vst3::Ok;
  }
  // Copies the event itself, not the bytes that a data event points to; those must outlive their
  // use.
  int32_t addEvent(vst3::Event* event) override {
    events.push_back(*event);
    return vst3::Ok;
  }

  std::vector<vst3::Event> events;
};

// The instance is itself the component handler, and its inherited count shows whether the plugin
// keeps it. Set, Send and SendController just queue their input; the next Process hands it over,
// empties the queues, and passes on what the plugin sent back to Hear and received.
class Vst3Instance : public Instance, private HostObject<vst3::IComponentHandler> {
 public:
  explicit Vst3Instance(const LoadedModule& module) {
    vst3::IPluginFactory* factory = module.Find<vst3::IPluginFactory*()>("GetPluginFactory")();
    vst3::ClassInfo info;
    factory->getClassInfo(0, &info);
    void* created = nullptr;
    factory->createInstance(reinterpret_cast<const vst3::Id*>(info.id), &vst3::IComponent::kId, &created);
    // The factory came with a reference for the caller, and isn't needed once the component
    // exists.
    factory->release();
    if (!created) throw std::runtime_error("no component");
    component = static_cast<vst3::IComponent*>(created);
    // Each query adds a reference to the same object, so with the component's own there are three,
    // and the destructor releases three.
    processor = Query<vst3::IAudioProcessor>();
    controller = Query<vst3::IEditController>();
    component->initialize(nullptr);
    controller->initialize(nullptr);
    controller->setComponentHandler(this);
    // Floats, blocks of at most 1024 samples and 48 kHz. The plugin must know them before it is
    // made active.
    vst3::ProcessSetup setup = {0, vst3::Floats, 1024, 48000};
    processor->setupProcessing(&setup);
    component->setActive(true);
  }
  ~Vst3Instance() override {
    component->setActive(false);
    controller->terminate();
    component->terminate();
    processor->release();
    controller->release();
    // Comes last, so what it returns is what others still hold: 0 if nobody kept the component.
    leftReferences = component->release();
  }

  // Gives null for an interface that the component lacks. The caller has to release the result.
  template <class Interface>
  Interface* Query() {
    void* object = nullptr;
    component->queryInterface(&Interface::kId, &object);
    return static_cast<Interface*>(object);
  }

  vst3::ParameterInfo GetInfo(int parameter) {
    vst3::ParameterInfo info;
    controller->getParameterInfo(parameter, &info);
    return info;
  }
  int CountParameters() override { return controller->getParameterCount() - 131; }  // "Bypass" and MIDI controllers
  std::string GetName(int parameter) override { return Narrow(GetInfo(parameter).title); }
  std::string GetText(int parameter) override {
    vst3::String128 text;
    controller->getParamStringByValue(parameter, Get(parameter), text);
    return Narrow(text);
  }
  // Takes an id, while GetInfo takes an index. For the plugin's own parameters both are the same
  // number; for bypass and the controllers they differ.
  double Get(int parameter) override { return controller->getParamNormalized(parameter); }
  double Parse(int parameter, const std::string& text) override {
    // Widens byte by byte, which is right for ASCII alone.
    std::u16string wide(text.begin(), text.end());
    // Stays at -1 if the plugin writes no value. Unlike the VST 2 host's Parse, this just converts
    // and leaves the parameter as it is.
    double value = -1;
    controller->getParamValueByString(parameter, wide.data(), &value);
    return value;
  }
  int GetLatency() override { return static_cast<int>(processor->getLatencySamples()); }
  std::string GetState() override {
    HostStream stream;
    component->getState(&stream);
    return stream.bytes;
  }
  void SetState(const std::string& state) override {
    HostStream stream(state);
    // A plugin that calls restartComponent from inside setState, or waits there for a thread that
    // does, gets stuck here, and the test hangs.
    const std::lock_guard lock(stateMutex);
    component->setState(&stream);
  }

  void Restart() override {
    component->setActive(false);
    component->setActive(true);
  }

  // Two points, 0.123 at sample 0 and the wanted value at sample 1: a plugin that took just the
  // first would be caught. Nothing changes before the next Process.
  void Set(int parameter, double value) override { changes.Add(parameter, {0.123, value}); }
  void Send(const MidiNote& note) override {
    vst3::Event event = {};
    event.offset = note.offset;
    // Sixteen bits keep numbers that MIDI doesn't have, such as channel 16 or note 316, so they
    // reach the plugin as they are.
    const auto channel = static_cast<int16_t>(note.channel), pitch = static_cast<int16_t>(note.note);
    if (note.isOn) {
      event.type = vst3::NoteOn;
      event.noteOn = {channel, pitch, 0, note.velocity, 0, -1};
    } else {
      event.type = vst3::NoteOff;
      event.noteOff = {channel, pitch, note.velocity, -1, 0};
    }
    events.events.push_back(event);
  }
  // The plugin says which parameter stands for the controller; for number 7 that is id 10007. The
  // answer isn't checked, so the number must be one that it maps.
  void SendController(int controllerNumber, double value) override {
    uint32_t id = 0;
    auto* mapping = Query<vst3::IMidiMapping>();
    mapping->getMidiControllerAssignment(0, 0, static_cast<int16_t>(controllerNumber), &id);
    mapping->release();
    changes.Add(id, {value});
  }

  Block Process(Block inputs) override {
    // Needs four input channels: the first two are the main bus, the others the side chain.
    // Samples left unwritten stay at 99.
    Block outputs(2, std::vector<float>(inputs[0].size(), 99.0f));
    float* in[] = {inputs[0].data(), inputs[1].data(), inputs[2].data(), inputs[3].data()};
    float* out[] = {outputs[0].data(), outputs[1].data()};
    vst3::AudioBusBuffers inputBuses[] = {{2, 0, {in}}, {2, 0, {in + 2}}};
    // All silence flags are set on the output beforehand, and none on the inputs.
    vst3::AudioBusBuffers outputBus = {2, ~0ull, {out}};
    HostEvents sent;
    HostChanges changed;
    vst3::ProcessContext context = GetContext();
    vst3::ProcessData data = {};
    data.mode = isRendering ? vst3::Offline : vst3::Realtime;
    data.samples = static_cast<int32_t>(inputs[0].size());
    data.inputBuses = 2;
    data.inputs = inputBuses;
    data.outputBuses = 1;
    data.outputs = &outputBus;
    data.inputChanges = &changes;
    data.inputEvents = &events;
    data.outputEvents = &sent;
    data.outputChanges = &changed;
    data.context = &context;
    result = processor->process(&data);
    // Emptied after the call, so that each change and event is delivered once.
    changes.queues.clear();
    events.events.clear();
    // Just the last value of each queue is passed on, so a queue needs at least one point.
    for (const HostChanges::Queue& queue : changed.queues) Hear(Heard::Value, queue.id, queue.values.back());
    for (const vst3::Event& event : sent.events) {
      const bool isOn = event.type == vst3::NoteOn;
      received.push_back({event.offset, isOn ? event.noteOn.channel : event.noteOff.channel,
                          isOn ? event.noteOn.pitch : event.noteOff.pitch,
                          isOn ? event.noteOn.velocity : event.noteOff.velocity, isOn});
    }
    return outputs;
  }

  static std::string Narrow(const char16_t* text) { return PathToNative(MString(text)); }
  uint32_t CountHandlerReferences() const { return references; }

  vst3::IComponent* component = nullptr;
  vst3::IAudioProcessor* processor = nullptr;
  vst3::IEditController* controller = nullptr;
  HostChanges changes;
  HostEvents events;
  // Holds a number of its own until the first Process, then what the latest one returned.
  int32_t result = -99;
  std::mutex stateMutex;                      // as some hosts have one: held in setState, and taken in restartComponent
  static inline uint32_t leftReferences = 0;  // to the last component when its host had released it

 private:
  vst3::ProcessContext GetContext() const {
    vst3::ProcessContext context = {};
    context.state = vst3::PositionValid | vst3::TempoValid | vst3::BarValid | vst3::CycleValid | vst3::SignatureValid;
    if (time.isPlaying) context.state |= vst3::Playing;
    // The cycle's range is always marked valid, but as active just when its end lies above 0.
    if (time.cycleEnd > 0) context.state |= vst3::CycleActive;
    context.position = time.position;
    context.barStart = time.barStart;
    context.cycleStart = time.cycleStart;
    context.cycleEnd = time.cycleEnd;
    context.tempo = time.tempo;
    context.numerator = time.numerator;
    context.denominator = time.denominator;
    return context;
  }

  // --- IComponentHandler
  int32_t beginEdit(uint32_t id) override { return Hear(Heard::EditBegins, id), vst3::Ok; }
  int32_t performEdit(uint32_t id, double value) override { return Hear(Heard::Value, id, value), vst3::Ok; }
  int32_t endEdit(uint32_t id) override { return Hear(Heard::EditEnds, id), vst3::Ok; }
  // Waits until no setState is running, and lets the mutex go within the same statement, so Hear
  // runs without it.
  int32_t restartComponent(int32_t flags) override {
    (void)std::lock_guard(stateMutex);
    if (flags & vst3::LatencyChanged) Hear(Heard::Latency);
    return vst3::Ok;
  }
};
