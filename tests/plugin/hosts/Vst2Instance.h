// A VST 2.4 host with one effect.
#pragma once

#include <cmath>
#include <functional>

#include "plugin/hosts/Instance.h"
#include "plugin/vst2/vst2.h"

// Calls go to the effect through Call and the function pointers in effect; what the effect asks
// comes back through the static Callback, which finds the instance and leaves the reply to Answer.
// Answer logs each opcode in calls, passes edits on to Hear, and keeps the notes it is sent in
// received.
class Vst2Instance : public Instance {
 public:
  explicit Vst2Instance(const LoadedModule& module, intptr_t hostVersion = vst2::kVersion) {
    // The entry point may already call the host, before there is an effect whose user field could
    // lead here. Callback takes s_creating until then.
    s_creating = this;
    // Has to be set before the entry point runs, as the effect may ask for the version in there
    // and give no effect if it dislikes the answer.
    version = hostVersion;
    effect = module.Find<vst2::Effect*(vst2::HostCallback)>("VSTPluginMain")(Callback);
    s_creating = nullptr;
    // A throw from here skips the destructor, so Close is not sent to an effect that doesn't
    // exist.
    if (!effect) throw std::runtime_error("no effect");
    // From now on Callback finds this instance on whatever thread the effect calls from.
    effect->user = this;
    Call(vst2::Open);
    Call(vst2::SetSampleRate, 0, 0, nullptr, 48000);
    Call(vst2::SetBlockSize, 0, 1024);
    Call(vst2::SetActive, 0, 1);
  }
  ~Vst2Instance() override { Call(vst2::Close); }

  intptr_t Call(int opcode, int index = 0, intptr_t value = 0, void* data = nullptr, float option = 0) {
    return effect->dispatcher(effect, opcode, index, value, data, option);
  }
  std::string CallText(int opcode, int index = 0) {
    char text[256];
    // With no zero in the buffer beforehand, the terminator has to come from the effect. Use this
    // just for opcodes that write a text, and one that fits 256 bytes with its end.
    std::fill_n(text, sizeof(text), '#');
    Call(opcode, index, 0, text);
    return text;
  }

  int CountParameters() override { return effect->parameters; }
  std::string GetName(int parameter) override { return CallText(vst2::GetParameterName, parameter); }
  std::string GetText(int parameter) override { return CallText(vst2::GetParameterDisplay, parameter); }
  double Get(int parameter) override { return effect->getParameter(effect, parameter); }
  // The effect sets the parameter from the text, so the value is read back, and the parameter
  // keeps it afterwards.
  double Parse(int parameter, const std::string& text) override {
    Call(vst2::TextToParameter, parameter, 0, const_cast<char*>(text.c_str()));
    return Get(parameter);
  }
  int GetLatency() override { return effect->initialDelay; }
  std::string GetState() override {
    void* data = nullptr;
    const intptr_t size = Call(vst2::GetChunk, 0, 0, &data);
    return {static_cast<const char*>(data), static_cast<size_t>(size)};
  }
  void SetState(const std::string& state) override {
    Call(vst2::SetChunk, 0, static_cast<intptr_t>(state.size()), const_cast<char*>(state.data()));
  }

  void Restart() override {
    Call(vst2::SetActive, 0, 0);
    Call(vst2::SetActive, 0, 1);
  }

  void Set(int parameter, double value) override { effect->setParameter(effect, parameter, static_cast<float>(value)); }
  // A note on for channel 2 gets the status 0x92, a note off 0x82. A velocity of 0.5 is 63.5 of
  // 127 and is rounded to 64.
  void Send(const MidiNote& note) override {
    SendMidi(note.offset, (note.isOn ? 0x90 : 0x80) | note.channel, note.note, std::lround(note.velocity * 127));
  }
  void SendController(int controller, double value) override {
    SendMidi(0, 0xB0, controller, std::lround(value * 127));
  }
  void SendMidi(int offset, int status, int first, long second) {
    vst2::MidiEvent event = {};
    event.type = vst2::MidiEventType;
    event.size = sizeof(event);
    event.offset = offset;
    event.data[0] = static_cast<uint8_t>(status);
    event.data[1] = static_cast<uint8_t>(first);
    event.data[2] = static_cast<uint8_t>(second);
    // An event of another type goes ahead of each message, so the effect has to look at the types
    // and go on to the second event.
    vst2::Event other = {vst2::SysexEventType, sizeof(other), 0, 0};
    vst2::Events events = {2, 0, {&other, &event}};
    // The events live on this stack frame: the effect must be done with them when the call
    // returns.
    Call(vst2::ProcessEvents, 0, 0, &events);
  }

  Block Process(Block inputs) override {
    // Samples that the effect leaves alone stay at 99 and stand out. There must be as many input
    // channels as the effect has inputs, all as long as the first.
    Block outputs(effect->outputs, std::vector<float>(inputs[0].size(), 99.0f));
    std::vector<float*> in, out;
    for (auto& channel : inputs) in.push_back(channel.data());
    for (auto& channel : outputs) out.push_back(channel.data());
    effect->processReplacing(effect, in.data(), out.data(), static_cast<int>(inputs[0].size()));
    return outputs;
  }

  vst2::Effect* effect = nullptr;
  intptr_t version;
  std::string vendor;
  // Each thread has its own flag, shared by all instances; once set, it stays set.
  static inline thread_local bool hasAskedForTempo = false;
  std::vector<int> calls;  // the operations that the effect asked for

 private:
  static intptr_t Callback(vst2::Effect* effect, int32_t opcode, int32_t index, intptr_t value, void* data,
                           float option) {
    Vst2Instance* self = effect && effect->user ? static_cast<Vst2Instance*>(effect->user) : s_creating;
    return self->Answer(opcode, index, value, data, option);
  }

  intptr_t Answer(int opcode, int index, intptr_t, void* data, float option) {
    {
      // Let go before the switch, so that a listener may call the effect, and the effect the host
      // again, without meeting this lock.
      const std::lock_guard lock(mutex);
      calls.push_back(opcode);
    }
    switch (opcode) {
      case vst2::HostVersion: return version;
      case vst2::HostBeginEdit: return Hear(Heard::EditBegins, index), 1;
      case vst2::HostAutomate: return Hear(Heard::Value, index, option), 0;
      case vst2::HostEndEdit: return Hear(Heard::EditEnds, index), 1;
      case vst2::HostIoChanged: return Hear(Heard::Latency), 1;
      case vst2::HostSizeWindow: return Hear(Heard::Size, index), 0;
      case vst2::HostGetVendor: std::copy_n(vendor.c_str(), vendor.size() + 1, static_cast<char*>(data)); return 1;
      case vst2::HostTempoAt: hasAskedForTempo = true; return 0;
      case vst2::HostGetProcessLevel: return isRendering ? vst2::LevelOffline : vst2::LevelRealtime;
      case vst2::HostGetTime:
        // The effect reads the time through the returned pointer after this call, so it can't be a
        // local. The next question overwrites it.
        m_time = {};
        m_time.tempo = time.tempo;
        m_time.position = time.position;
        m_time.barStart = time.barStart;
        m_time.numerator = time.numerator;
        m_time.denominator = time.denominator;
        m_time.cycleStart = time.cycleStart;
        m_time.cycleEnd = time.cycleEnd;
        m_time.flags = vst2::PositionValid | vst2::TempoValid | vst2::BarsValid | vst2::SignatureValid |
                       vst2::CycleValid | (time.isPlaying ? vst2::TransportPlaying : 0);
        return reinterpret_cast<intptr_t>(&m_time);
      case vst2::HostProcessEvents: {
        const auto* events = static_cast<const vst2::Events*>(data);
        vst2::Event* const* list = events->events;
        for (int i = 0; i < events->count; ++i) {
          // The type isn't looked at: the effect is expected to send MIDI events. Status 0x92
          // gives channel 2 and a note on; any status outside 0x90 to 0x9F counts as no note on.
          const auto& event = static_cast<const vst2::MidiEvent&>(*list[i]);
          received.push_back({event.offset, event.data[0] & 15, event.data[1],
                              static_cast<float>(event.data[2]) / 127.0f, (event.data[0] & 0xF0) == 0x90});
        }
        return 1;
      }
      default: return 0;
    }
  }

  static inline thread_local Vst2Instance* s_creating = nullptr;
  vst2::TimeInfo m_time = {};
};
