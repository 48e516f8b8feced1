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

 private:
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
  void TellHost(int32_t index, double value) override;
  void TellHostOfLatency() override;
  void TellHostOfSize(MEditorSize size) override;

  intptr_t CallHost(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* data = nullptr, float option = 0.0f) {
    return m_host(&m_effect, opcode, index, value, data, option);
  }
  // False when the host tells nothing. The mask says what is asked for.
  bool GetTime(int32_t mask, MHostTransport& transport);

  vst2::HostCallback m_host;
  vst2::Effect m_effect = {};
  vst2::EditorRectangle m_editorRectangle = {};  // the host reads it in place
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
