// A plug-in as a VST 3 component and its edit controller, in one object. It lives as long as somebody holds a
// reference.
//
// The host's audio thread calls process; its user-interface thread does the rest.
#pragma once

#include <chrono>
#include <optional>
#include <vector>

#include "plugin/MHostAdapter.h"
#include "plugin/vst3/vst3.h"

class MAudioPluginVST3Adapter final : public vst3::IComponent,
                                      public vst3::IAudioProcessor,
                                      public vst3::IEditController,
                                      public vst3::IEditController2,
                                      public vst3::IUnitInfo,
                                      public vst3::IMidiMapping,
                                      public vst3::IConnectionPoint,
                                      public MHostAdapter {
 public:
  // The maker holds the first reference.
  explicit MAudioPluginVST3Adapter(std::unique_ptr<MAudioPlugin> plugin);

  // --- FUnknown
  int32_t queryInterface(const vst3::Id* id, void** object) override;
  uint32_t addRef() override;
  uint32_t release() override;

  // --- IPluginBase: the component's and the controller's are the same; the second call does nothing.
  int32_t initialize(vst3::FUnknown* context) override;
  int32_t terminate() override;

  // --- IComponent and IEditController: either state is the whole state.
  int32_t setState(vst3::IBStream* stream) override;
  int32_t getState(vst3::IBStream* stream) override;

  // --- IComponent
  int32_t getControllerClassId(uint8_t* id) override;
  int32_t setIoMode(int32_t) override { return vst3::NotImplemented; }
  int32_t getBusCount(int32_t media, int32_t direction) override;
  int32_t getBusInfo(int32_t media, int32_t direction, int32_t index, vst3::BusInfo* info) override;
  int32_t getRoutingInfo(vst3::RoutingInfo*, vst3::RoutingInfo*) override { return vst3::NotImplemented; }
  int32_t activateBus(int32_t media, int32_t direction, int32_t index, bool state) override;
  int32_t setActive(bool state) override;

  // --- IAudioProcessor
  int32_t setBusArrangements(vst3::SpeakerArrangement* inputs, int32_t inputCount, vst3::SpeakerArrangement* outputs,
                             int32_t outputCount) override;
  int32_t getBusArrangement(int32_t direction, int32_t index, vst3::SpeakerArrangement* arrangement) override;
  int32_t canProcessSampleSize(int32_t sampleSize) override;
  uint32_t getLatencySamples() override;
  int32_t setupProcessing(vst3::ProcessSetup* setup) override;
  int32_t setProcessing(bool state) override;
  int32_t process(vst3::ProcessData* data) override;
  uint32_t getTailSamples() override;

  // --- IEditController
  int32_t setComponentState(vst3::IBStream*) override { return vst3::NotImplemented; }
  int32_t getParameterCount() override;
  int32_t getParameterInfo(int32_t index, vst3::ParameterInfo* info) override;
  int32_t getParamStringByValue(uint32_t id, double value, char16_t* text) override;
  int32_t getParamValueByString(uint32_t id, char16_t* text, double* value) override;
  double normalizedParamToPlain(uint32_t, double value) override { return value; }
  double plainParamToNormalized(uint32_t, double value) override { return value; }
  double getParamNormalized(uint32_t id) override;
  int32_t setParamNormalized(uint32_t id, double value) override;
  int32_t setComponentHandler(vst3::IComponentHandler* handler) override;
  vst3::IPlugView* createView(const char* name) override;

  // --- IEditController2
  int32_t setKnobMode(int32_t) override { return vst3::Ok; }
  int32_t openHelp(bool) override { return vst3::False; }
  int32_t openAboutBox(bool) override { return vst3::False; }

  // --- IUnitInfo: all parameters belong to the root unit, and there are no programs.
  int32_t getUnitCount() override { return 1; }
  int32_t getUnitInfo(int32_t index, vst3::UnitInfo* info) override;
  int32_t getProgramListCount() override { return 0; }
  int32_t getProgramListInfo(int32_t, vst3::ProgramListInfo*) override { return vst3::False; }
  int32_t getProgramName(int32_t, int32_t, char16_t*) override { return vst3::False; }
  int32_t getProgramInfo(int32_t, int32_t, const char*, char16_t*) override { return vst3::False; }
  int32_t hasProgramPitchNames(int32_t, int32_t) override { return vst3::False; }
  int32_t getProgramPitchName(int32_t, int32_t, int16_t, char16_t*) override { return vst3::False; }
  int32_t getSelectedUnit() override { return vst3::kRootUnit; }
  int32_t selectUnit(int32_t id) override { return id == vst3::kRootUnit ? vst3::Ok : vst3::False; }
  int32_t getUnitByBus(int32_t, int32_t, int32_t, int32_t, int32_t*) override { return vst3::False; }
  int32_t setUnitProgramData(int32_t, int32_t, vst3::IBStream*) override { return vst3::False; }

  // --- IMidiMapping: each controller of a host's MIDI is a parameter, whatever its bus and channel.
  int32_t getMidiControllerAssignment(int32_t bus, int16_t channel, int16_t controller, uint32_t* id) override;

  // --- IConnectionPoint: component and controller have nothing to tell each other.
  int32_t connect(vst3::IConnectionPoint* other) override;
  int32_t disconnect(vst3::IConnectionPoint* other) override;
  int32_t notify(vst3::FUnknown*) override { return vst3::False; }

  // --- MAudioPluginAdapter
  void SendAutomationOfBlock(int32_t index, double value) override;

 private:
  class MEditor;  // the view
  class Host;

  ~MAudioPluginVST3Adapter();

  int32_t CountAudioBuses(int32_t direction) const;
  bool HasId(uint32_t id) const;
  // Of the plug-in's parameters and the bypass.
  std::optional<int32_t> FindIndex(uint32_t id) const;

  void TakeChanges(vst3::IParameterChanges& changes, int32_t samples);
  void TakePoints(vst3::IParamValueQueue& queue, int32_t samples);
  std::optional<MBlockEvent> MakeEvent(uint32_t id, double value) const;
  void TakeContext(const vst3::ProcessContext& context);
  void TakeEvents(vst3::IEventList& events, int32_t samples);
  void ProcessAudio(vst3::ProcessData& data);
  void SendMIDI(vst3::IEventList& events);

  Host& GetHost();
  void SetView(MEditor* view);

  std::atomic<uint32_t> m_references = 1;
  std::vector<double> m_defaults;  // what a new plug-in has: hosts show and "reset" to these
  bool m_isInitialized = false;
  std::atomic<std::chrono::steady_clock::time_point> m_lastBlock{};             // since the host has started to play
  vst3::IParameterChanges* m_outputChanges = nullptr;                           // of the block that is being processed
  MEditor* m_view = nullptr;                                                    // the one that is attached
  vst3::SpeakerArrangement m_arrangements[2] = {vst3::kStereo, vst3::kStereo};  // of all buses, by direction
  // Never called, so no reference is held.
  vst3::IConnectionPoint* m_connected = nullptr;
};
