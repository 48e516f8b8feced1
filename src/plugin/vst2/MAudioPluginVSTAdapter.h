// A plug-in as a VST 2.4 effect. The host holds the effect record, calls through its functions, and ends the adapter
// with the close operation.
//
// The host's audio thread processes audio and delivers events; its user-interface thread does the rest.
#pragma once

#include <mutex>
#include <vector>

#include "plugin/MHostAdapter.h"
#include "plugin/vst2/vst2.h"

class MAudioPluginVSTAdapter final : public MHostAdapter {
 public:
  MAudioPluginVSTAdapter(vst2::HostCallback host, std::unique_ptr<MAudioPlugin> plugin);
  ~MAudioPluginVSTAdapter();

  vst2::Effect* GetEffect() { return &m_effect; }

  void ReportLatency() override;
  bool ChangeEditorSize(const int32_t* widthAndHeight) override;
  void SendAutomationOfBlock(int32_t index, double value) override { m_messages->TellFromBlock(index, value); }

 private:
  class Host;

  MAudioPluginVSTAdapter(std::unique_ptr<Host> host, std::unique_ptr<MAudioPlugin> plugin);

  static MAudioPluginVSTAdapter* Of(vst2::Effect* effect) {
    return effect ? static_cast<MAudioPluginVSTAdapter*>(effect->object) : nullptr;
  }
  intptr_t Dispatch(int32_t opcode, int32_t index, intptr_t value, void* data, float option);

  // --- The host's calls
  void resume();
  void setParameter(int32_t index, double value);
  float getParameter(int32_t index);
  void getParameterName(int32_t index, char* text);
  using ParameterText = MString (MAudioPlugin::*)(int32_t index);
  void getParameterText(const char* entry, int32_t index, char* text, ParameterText source);
  bool string2parameter(int32_t index, const char* text);  // null asks whether there is a text at all
  intptr_t getChunk(void** data);
  void setChunk(const void* data, intptr_t size);
  void processEvents(const vst2::Events* events);
  bool getPinProperties(const MStringList& pins, int32_t index, vst2::PinProperties* properties) const;
  bool setSpeakerArrangement(const vst2::SpeakerArrangement* inputs, const vst2::SpeakerArrangement* outputs);
  int32_t canDo(const char* text) const;
  bool getRect(vst2::EditorRectangle** rectangle);
  intptr_t DispatchToEditor(int32_t opcode, int32_t index, intptr_t value, void* data);
  void PerformProcessing(float** inputs, float** outputs, int32_t count, bool replacing);

  void PrepareProcessing();
  void GroupChannels(float** channels, int32_t groups, float** grouped) const;
  void SendMIDI();

  // False when the host tells nothing. The mask says what is asked for.
  bool GetTime(int32_t mask, MHostTransport& transport);

  // When a host that shows an editor should have idled for the first time, which takes it up to 100 ms. Never, once it
  // has: it may be late again.
  static inline constinit std::atomic<std::chrono::steady_clock::time_point> s_idleDue{};

  Host& m_host;  // belongs to the messages
  vst2::Effect& m_effect;
  std::once_flag m_namesMade;
  std::vector<MString> m_names;
  MSharedBuffer m_chunk;  // the host reads it until it asks for another

  struct {
    int32_t count;
    intptr_t zero;
    vst2::Event* events[kLargestMIDIQueue];
    vst2::MidiEvent storage[kLargestMIDIQueue];
  } m_sentMIDI = {};  // begins as vst2::Events
};
