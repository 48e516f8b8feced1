// A VST 2.4 effect as a host holds it: loads the module, asks for its effect, and closes it again.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "plugin/vst2/vst2.h"

class Effect {
 public:
  using Channels = std::vector<std::vector<float>>;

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
  // A message of MIDI, and when it is played.
  struct Message {
    double seconds;
    uint8_t bytes[3];
  };
  // Renders the channels through the effect, in blocks, and answers as many. What the effect delays is made up for.
  Channels Process(const Channels& channels, const std::vector<Message>& messages);

  // --- In real time: between the two calls of SetActive, another thread may process block after block.

  double GetRate() const;
  int32_t GetBlock() const { return m_block; }
  void SetActive(bool on) { Dispatch(vst2::SetActive, 0, on); }
  // The block that begins at this frame of the endlessly repeated sound. The result is dropped.
  void ProcessLooped(const Channels& channels, size_t at);

  // --- The editor. `resize` gives the window the size that the editor wants, now and whenever that changes.

  using Resize = std::function<void(int32_t width, int32_t height)>;
  void OpenEditor(uint32_t window, Resize resize);
  void Idle() { Dispatch(vst2::EditorIdle); }
  void CloseEditor();

 private:
  intptr_t Dispatch(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* data = nullptr, float option = 0.0f) {
    return m_effect->dispatcher(m_effect, opcode, index, value, data, option);
  }
  static intptr_t Callback(vst2::Effect* effect, int32_t opcode, int32_t index, intptr_t value, void* data,
                           float option);
  // Those whose time lies in a block.
  void SendMessages(const std::vector<Message>& messages, size_t at, size_t count);
  // `sample` answers the input for a channel and a frame. The result is in m_out.
  template <class Sample>
  void ProcessBlock(size_t at, size_t count, Sample sample, const std::vector<Message>& messages = {});

  void* m_module = nullptr;
  vst2::Effect* m_effect = nullptr;
  int32_t m_block;
  Channels m_in, m_out;
  std::vector<float*> m_inPointers, m_outPointers;
};
