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
vst2::TimeInfo g_Time = {};

}  // namespace

intptr_t Effect::Callback(vst2::Effect*, int32_t opcode, int32_t, intptr_t, void* data, float) {
  switch (opcode) {
    case vst2::HostVersion: return vst2::kVersion;
    case vst2::HostGetTime: return reinterpret_cast<intptr_t>(&g_Time);
    case vst2::HostGetSampleRate: return static_cast<intptr_t>(g_SampleRate);
    case vst2::HostGetBlockSize: return g_Block;
    case vst2::HostGetVendor:
    case vst2::HostGetProduct: std::copy_n("Tessivar test host", 19, static_cast<char*>(data)); return 1;
    default: return 0;
  }
}

Effect::Effect(const std::string& module, double sampleRate, int32_t block) : m_block(block) {
  g_SampleRate = sampleRate;
  g_Block = block;
  g_Time.sampleRate = sampleRate;
  g_Time.tempo = 120.0;
  g_Time.numerator = g_Time.denominator = 4;
  g_Time.flags = vst2::TransportPlaying | vst2::PositionValid | vst2::TempoValid | vst2::SignatureValid;

  m_module = dlopen(module.c_str(), RTLD_NOW | RTLD_LOCAL);
  if (!m_module) throw std::runtime_error(std::string("cannot load the module: ") + dlerror());
  const auto entry = reinterpret_cast<vst2::Effect* (*)(vst2::HostCallback)>(dlsym(m_module, "VSTPluginMain"));
  m_effect = entry ? entry(Callback) : nullptr;
  if (!m_effect || m_effect->magic != vst2::kMagic) {
    dlclose(m_module);
    throw std::runtime_error(module + " gives no effect");
  }
  Dispatch(vst2::Open);
  Dispatch(vst2::SetSampleRate, 0, 0, nullptr, static_cast<float>(sampleRate));
  Dispatch(vst2::SetBlockSize, 0, block);
}

Effect::~Effect() {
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
  const size_t split = assignment.find('=');
  if (split == std::string::npos) throw std::runtime_error("--set takes \"name=text\", not \"" + assignment + "\"");
  const std::string name = assignment.substr(0, split);
  std::string text = assignment.substr(split + 1);

  // Effects cut long names to what the interface holds.
  const std::string shown = name.substr(0, vst2::kParameterText - 1);
  int32_t found = 0;
  while (found < GetParameterCount() && strcasecmp(GetParameter(found).name.c_str(), shown.c_str()) != 0) ++found;
  if (found == GetParameterCount()) {
    throw std::runtime_error("there is no parameter \"" + name + "\"; --list shows them all");
  }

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
  return {static_cast<const char*>(data), static_cast<size_t>(std::max<intptr_t>(size, 0))};
}

void Effect::SetState(const std::string& state) {
  std::string copy = state;
  Dispatch(vst2::SetChunk, 0, static_cast<intptr_t>(copy.size()), copy.data());
}

std::vector<std::vector<float>> Effect::Process(const std::vector<std::vector<float>>& channels) {
  // Switched on only now, so that the sound starts with what was set and doesn't move there.
  Dispatch(vst2::SetActive, 0, 1);
  const size_t frames = channels.empty() ? 0 : channels[0].size();
  const size_t latency = static_cast<size_t>(std::max(GetLatency(), 0));
  std::vector<std::vector<float>> in(std::max(m_effect->inputs, 1), std::vector<float>(m_block));
  std::vector<std::vector<float>> out(std::max(m_effect->outputs, 1), std::vector<float>(m_block));
  std::vector<float*> ins, outs;
  for (auto& channel : in) ins.push_back(channel.data());
  for (auto& channel : out) outs.push_back(channel.data());

  std::vector<std::vector<float>> result(channels.size(), std::vector<float>(frames));
  for (size_t at = 0; at < frames + latency; at += m_block) {
    const size_t count = std::min<size_t>(m_block, frames + latency - at);
    // One channel feeds both sides; the side-chain stays silent.
    for (size_t c = 0; c < std::min<size_t>(in.size(), 2); ++c) {
      const std::vector<float>& source = channels[std::min(c, channels.size() - 1)];
      for (size_t i = 0; i < count; ++i) in[c][i] = at + i < frames ? source[at + i] : 0.0f;
    }
    g_Time.samplePosition = static_cast<double>(at);
    g_Time.position = static_cast<double>(at) / g_SampleRate * g_Time.tempo / 60.0;
    m_effect->processReplacing(m_effect, ins.data(), outs.data(), static_cast<int32_t>(count));
    for (size_t c = 0; c < result.size(); ++c) {
      for (size_t i = 0; i < count; ++i) {
        if (at + i >= latency) result[c][at + i - latency] = out[std::min(c, out.size() - 1)][i];
      }
    }
  }
  Dispatch(vst2::SetActive, 0, 0);
  return result;
}
