/*
 * Loads a module, holds the effect in it and drives it through its dispatcher. The constructor
 * sets the host state that Callback answers from, opens the effect and lays out the buffers. That
 * state belongs to the file and not to the object, because the callback is a plain function, so a
 * second Effect would overwrite it. Process and ProcessLooped both go through ProcessBlock, which
 * fills m_in, moves the transport, sends the messages and leaves the sound in m_out. Process
 * switches the effect on and off itself, while ProcessLooped leaves that to its caller.
 */
#include "Effect.h"

#include <dlfcn.h>
#include <strings.h>

#include <algorithm>
#include <cctype>
#include <stdexcept>

namespace {

// The host's own state that effects ask for. One effect runs at a time.
double g_SampleRate = 44100.0;
int32_t g_Block = 256;
vst2::ProcessLevel g_Level = vst2::LevelRealtime;
vst2::TimeInfo g_Time = {};
// Empty while no editor is open; a request for another size is then refused.
Effect::Resize g_Resize;

// One channel stands for all that are missing.
const std::vector<float>& Side(const Effect::Channels& channels, size_t index) {
  // With a single channel, index 1 gives channel 0. The list must not be empty, as size() - 1
  // would wrap round; the callers below ask for a sample only when there are frames.
  return channels[std::min(index, channels.size() - 1)];
}

}  // namespace

intptr_t Effect::Callback(vst2::Effect*, int32_t opcode, int32_t index, intptr_t value, void* data, float) {
  switch (opcode) {
    case vst2::HostVersion: return vst2::kVersion;
    case vst2::HostGetTime: return reinterpret_cast<intptr_t>(&g_Time);
    case vst2::HostGetSampleRate: return static_cast<intptr_t>(g_SampleRate);
    case vst2::HostGetBlockSize: return g_Block;
    case vst2::HostGetProcessLevel: return g_Level;
    case vst2::HostSizeWindow:
      // The effect passes the width as the index and the height as the value.
      if (g_Resize) g_Resize(index, static_cast<int32_t>(value));
      return g_Resize != nullptr;
    case vst2::HostGetVendor:
    // 18 characters and the terminating zero.
    case vst2::HostGetProduct: std::copy_n("Tessivar test host", 19, static_cast<char*>(data)); return 1;
    default: return 0;
  }
}

Effect::Effect(const std::string& module, double sampleRate, int32_t block) : m_block(block) {
  // The state is set before the module is loaded, since an effect may call back from within its
  // entry point, when m_effect isn't there yet.
  g_SampleRate = sampleRate;
  g_Block = block;
  g_Time.sampleRate = sampleRate;
  g_Time.tempo = 120.0;
  g_Time.numerator = g_Time.denominator = 4;
  g_Time.flags = vst2::TransportPlaying | vst2::PositionValid | vst2::TempoValid | vst2::SignatureValid;

  // RTLD_NOW resolves every symbol here, so a missing one fails the load and not some later call.
  m_module = dlopen(module.c_str(), RTLD_NOW | RTLD_LOCAL);
  if (!m_module) throw std::runtime_error(std::string("cannot load the module: ") + dlerror());
  const auto entry = reinterpret_cast<vst2::Effect* (*)(vst2::HostCallback)>(dlsym(m_module, "VSTPluginMain"));
  m_effect = entry ? entry(Callback) : nullptr;
  if (!m_effect || m_effect->magic != vst2::kMagic) {
    // The destructor doesn't run when a constructor throws, so the module is closed by hand.
    dlclose(m_module);
    throw std::runtime_error(module + " gives no effect");
  }
  Dispatch(vst2::Open);
  Dispatch(vst2::SetSampleRate, 0, 0, nullptr, static_cast<float>(sampleRate));
  Dispatch(vst2::SetBlockSize, 0, block);

  // At least one channel each, even for an effect without inputs or outputs, so that Side always
  // finds one in m_out. Each holds one block, which is the most that ProcessBlock may be asked
  // for.
  m_in.assign(std::max(m_effect->inputs, 1), std::vector<float>(block));
  m_out.assign(std::max(m_effect->outputs, 1), std::vector<float>(block));
  // The pointers stay valid because the channels are never resized after this.
  for (auto& channel : m_in) m_inPointers.push_back(channel.data());
  for (auto& channel : m_out) m_outPointers.push_back(channel.data());
}

Effect::~Effect() {
  // Must come before dlclose, as the dispatcher's code lies in the module.
  Dispatch(vst2::Close);
  dlclose(m_module);
}

Effect::Parameter Effect::GetParameter(int32_t index) {
  const auto text = [&](int32_t opcode) {
    char buffer[256] = {};
    Dispatch(opcode, index, 0, buffer);
    return std::string(buffer);
  };
  return {text(vst2::GetParameterName), text(vst2::GetParameterDisplay), text(vst2::GetParameterLabel)};
}

int32_t Effect::Set(const std::string& assignment) {
  // Only the first sign splits, so the text may hold others: "a=b=c" sets a to "b=c".
  const size_t split = assignment.find('=');
  if (split == std::string::npos) throw std::runtime_error("--set takes \"name=text\", not \"" + assignment + "\"");
  const std::string name = assignment.substr(0, split);
  std::string text = assignment.substr(split + 1);

  // Effects cut long names to what the interface holds.
  const std::string shown = name.substr(0, vst2::kParameterText - 1);
  // Stops at the first name that matches, whatever its case; reaching the count means that none
  // does.
  int32_t found = 0;
  while (found < GetParameterCount() && strcasecmp(GetParameter(found).name.c_str(), shown.c_str()) != 0) ++found;
  if (found == GetParameterCount()) {
    throw std::runtime_error("there is no parameter \"" + name + "\"; --list shows them all");
  }

  // A number may be shown in another form than it was typed, such as 5 as 5.0, so only text
  // without digits is compared with what the effect shows afterwards. That catches a word which
  // the effect accepts but doesn't adopt.
  const bool hasNumber = std::any_of(text.begin(), text.end(), [](unsigned char c) { return std::isdigit(c) != 0; });
  const bool taken = Dispatch(vst2::TextToParameter, found, 0, text.data()) != 0;
  if (!taken || (!hasNumber && strcasecmp(GetParameter(found).value.c_str(), text.c_str()) != 0)) {
    throw std::runtime_error("\"" + name + "\" doesn't take \"" + text + "\"");
  }
  return found;
}

std::string Effect::GetState() {
  void* data = nullptr;
  const intptr_t size = Dispatch(vst2::GetChunk, 0, 0, &data);
  // The data belongs to the effect, so it is copied at once. A negative size counts as empty.
  return {static_cast<const char*>(data), static_cast<size_t>(std::max<intptr_t>(size, 0))};
}

void Effect::SetState(const std::string& state) {
  std::string copy = state;
  Dispatch(vst2::SetChunk, 0, static_cast<intptr_t>(copy.size()), copy.data());
}

double Effect::GetRate() const { return g_SampleRate; }

void Effect::SendMessages(const std::vector<Message>& messages, size_t at, size_t count) {
  for (const auto& [seconds, bytes] : messages) {
    const auto frame = static_cast<size_t>(seconds * g_SampleRate);
    // The end is excluded, so a message on a border goes to one block only. At 44100 Hz, 0.01
    // seconds is frame 441; in the block of 256 frames that begins at 256 it gets the offset 185.
    if (frame < at || frame >= at + count) continue;
    vst2::MidiEvent event = {};
    event.type = vst2::MidiEventType;
    event.size = sizeof(event);
    event.offset = static_cast<int32_t>(frame - at);
    std::copy_n(bytes, 3, event.data);
    vst2::Events events = {1, 0, {&event, nullptr}};
    Dispatch(vst2::ProcessEvents, 0, 0, &events);
  }
}

template <class Sample>
void Effect::ProcessBlock(size_t at, size_t count, Sample sample, const std::vector<Message>& messages) {
  // The side-chain stays silent.
  for (size_t c = 0; c < std::min<size_t>(m_in.size(), 2); ++c) {
    for (size_t i = 0; i < count; ++i) m_in[c][i] = sample(c, at + i);
  }
  g_Time.samplePosition = static_cast<double>(at);
  // Counted in quarter notes: frame 22050 at 44100 Hz is half a second, which is 1.0 at a tempo of
  // 120.
  g_Time.position = static_cast<double>(at) / g_SampleRate * g_Time.tempo / 60.0;
  // Comes before the processing, as the offsets refer to the block that is processed next.
  SendMessages(messages, at, count);
  m_effect->processReplacing(m_effect, m_inPointers.data(), m_outPointers.data(), static_cast<int32_t>(count));
}

Effect::Channels Effect::Process(const Channels& channels, const std::vector<Message>& messages) {
  g_Level = vst2::LevelOffline;
  // Switched on only now, so that the sound starts with what was set and doesn't move there.
  SetActive(true);
  const size_t frames = channels.empty() ? 0 : channels[0].size();
  const size_t latency = static_cast<size_t>(std::max(GetLatency(), 0));
  Channels result(channels.size(), std::vector<float>(frames));
  // Runs on for as long as the effect delays, fed with silence, to fetch the end of the sound.
  // 1000 frames with a latency of 100 in blocks of 256 take four full blocks and one of 76.
  for (size_t at = 0; at < frames + latency; at += m_block) {
    const size_t count = std::min<size_t>(m_block, frames + latency - at);
    const auto sample = [&](size_t c, size_t frame) { return frame < frames ? Side(channels, c)[frame] : 0.0f; };
    ProcessBlock(at, count, sample, messages);
    for (size_t c = 0; c < result.size(); ++c) {
      for (size_t i = 0; i < count; ++i) {
        // Drops the first frames, as many as the latency, and moves the rest forward: with a
        // latency of 100, frame 100 of the output becomes frame 0 of the result.
        if (at + i >= latency) result[c][at + i - latency] = Side(m_out, c)[i];
      }
    }
  }
  SetActive(false);
  g_Level = vst2::LevelRealtime;
  return result;
}

void Effect::ProcessLooped(const Channels& channels, size_t at) {
  const size_t frames = channels.empty() ? 0 : channels[0].size();
  // The modulo repeats the sound, also in the middle of a block. Without any frames the input is
  // silence.
  ProcessBlock(at, m_block, [&](size_t c, size_t frame) { return frames ? Side(channels, c)[frame % frames] : 0.0f; });
}

void Effect::OpenEditor(uint32_t window, Resize resize) {
  // Stored before the effect is asked anything, as it may request a size while its editor opens.
  // It must not be empty, since it is called below without a check.
  g_Resize = std::move(resize);
  vst2::EditorRectangle* rectangle = nullptr;
  Dispatch(vst2::GetEditorRectangle, 0, 0, &rectangle);
  if (rectangle) g_Resize(rectangle->right - rectangle->left, rectangle->bottom - rectangle->top);
  if (!rectangle || !Dispatch(vst2::OpenEditor, 0, 0, reinterpret_cast<void*>(uintptr_t{window}))) {
    g_Resize = nullptr;
    throw std::runtime_error("the editor doesn't open");
  }
}

void Effect::CloseEditor() {
  // The callback is dropped only afterwards, so a request made during closing still finds it.
  Dispatch(vst2::CloseEditor);
  g_Resize = nullptr;
}
