// A VST 2.4 effect as a host holds it: loads the module, asks for its effect, and closes it again.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "plugin/vst2/vst2.h"

class Effect {
 public:
  // Throws std::runtime_error when there is no module, or it gives no effect.
  Effect(const std::string& module, double sampleRate, int32_t block);
  ~Effect();
  Effect(const Effect&) = delete;
  Effect& operator=(const Effect&) = delete;

  struct Parameter {
    std::string name;
    std::string value;
    std::string unit;
  };
  int32_t GetParameterCount() const { return m_effect->parameters; }
  Parameter GetParameter(int32_t index);
  // `assignment` is "name=text", with the name and text as the effect reports them. Answers the index.
  int32_t Set(const std::string& assignment);

  std::string GetState();
  void SetState(const std::string& state);

  int32_t GetLatency() const { return m_effect->initialDelay; }
  // Sends the channels through the effect, in blocks, and answers as many. What the effect delays is made up for.
  std::vector<std::vector<float>> Process(const std::vector<std::vector<float>>& channels);

 private:
  intptr_t Dispatch(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* data = nullptr, float option = 0.0f) {
    return m_effect->dispatcher(m_effect, opcode, index, value, data, option);
  }
  static intptr_t Callback(vst2::Effect* effect, int32_t opcode, int32_t index, intptr_t value, void* data,
                           float option);

  void* m_module = nullptr;
  vst2::Effect* m_effect = nullptr;
  int32_t m_block;
};
