// One instance of the built module, as a host runs it: stereo blocks of noise, 256 samples at 48 kHz.
#pragma once

#include <dlfcn.h>

#include <random>
#include <string>

#include "plugin/vst2/vst2.h"

// Loads the built module through its VST2 entry point and drives it with repeatable noise. The
// constructor makes the effect, sets the rate, activates it and then hands over a state, if there
// is one. After that, Process can be called block by block until the destructor closes the effect.
// GetBands writes part of such a state.
inline constexpr int kCount = 256;
inline constexpr double kRate = 48000;

inline intptr_t AnswerEffect(vst2::Effect*, int32_t opcode, int32_t, intptr_t, void*, float) {
  // Static, as the effect reads it through the returned pointer after this call has ended. All
  // instances share it.
  static vst2::TimeInfo time = {};
  if (opcode != vst2::HostGetTime) return vst2::kVersion;
  time.tempo = 120;
  time.numerator = time.denominator = 4;
  // In quarter notes: 256 samples last 5.33 ms, and at 120 beats a minute that is 0.0107 of a
  // beat. The time moves on with each request for it, not with each block.
  time.position += kCount / kRate * 2;
  time.flags = vst2::TransportPlaying | vst2::PositionValid | vst2::TempoValid | vst2::SignatureValid;
  return reinterpret_cast<intptr_t>(&time);
}

class Instance {
 public:
  explicit Instance(std::string state = "") {
    // Loaded once for all instances and never closed, so making a further instance doesn't include
    // loading.
    static void* const module = dlopen(PRODUCT_MODULE, RTLD_NOW | RTLD_LOCAL);
    static const auto entry = reinterpret_cast<vst2::Effect* (*)(vst2::HostCallback)>(dlsym(module, "VSTPluginMain"));
    m_effect = entry(AnswerEffect);
    Call(vst2::SetSampleRate, 0, nullptr, kRate);
    Call(vst2::SetActive, 1);
    if (!state.empty()) Call(vst2::SetChunk, static_cast<intptr_t>(state.size()), state.data());
    // The default seed gives the same noise in each run, so results can be compared.
    std::minstd_rand random;
    for (float& x : m_noise) x = std::uniform_real_distribution<float>(-0.5, 0.5)(random);
  }
  // A copy would close the same effect a second time.
  Instance(const Instance&) = delete;
  ~Instance() { Call(vst2::Close); }

  void Process() {
    m_block = (m_block + 1) % kBlocks;
    float* const noise = &m_noise[m_block * kCount];
    float* inputs[] = {noise, noise + kCount, noise + 2 * kCount, noise + 3 * kCount};
    float* outputs[] = {m_outputs[0], m_outputs[1]};
    m_effect->processReplacing(m_effect, inputs, outputs, kCount);
  }

  intptr_t Call(int32_t opcode, intptr_t value = 0, void* data = nullptr, double option = 0) {
    return m_effect->dispatcher(m_effect, opcode, 0, value, data, static_cast<float>(option));
  }

 private:
  static constexpr int kBlocks = 61;

  vst2::Effect* m_effect;
  // The four inputs start one block apart, so three more blocks are needed than there are starts:
  // from start 60, the last input takes block 63, the final one here.
  float m_noise[(kBlocks + 3) * kCount];
  int m_block = 0;
  float m_outputs[2][kCount];
};

inline std::string GetBands(const std::string& settings) {
  std::string bands = "<Graph>";
  for (const char* x : {"1.6", "2", "2.4", "2.8", "3.2", "3.6", "4"})
    bands += std::string("<point x=\"") + x + "\" y=\"3\" q=\"0.707107\" type=\"Peak\" " + settings + "/>";
  return bands + "</Graph>";
}
