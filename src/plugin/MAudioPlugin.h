// The plug-in as every host interface sees it: a flat list of parameters, blocks of audio, MIDI, time, state and an
// editor. Subclasses bring the effect and its modulators.
//
// Threads: the host's audio thread runs ProcessBlock and the MIDI calls; the host's user-interface thread does the
// rest. Three locks keep them apart, always taken in this order: stateLock (settings are being replaced; a block that
// collides with it is silent), editorLock (the state is being saved, or a step of the user's taken), processingLock (a
// block is running, or what it uses is being changed).
#pragma once

#include <array>
#include <atomic>
#include <cmath>
#include <functional>
#include <memory>
#include <vector>

#include "core/containers/MList.h"
#include "core/containers/MNameHash.h"
#include "core/containers/MStringList.h"
#include "core/threading/MSameState.h"
#include "core/threading/MServingLock.h"
#include "core/threading/MShared.h"
#include "io/xml/MXMLItem.h"
#include "plugin/MAudioPluginAdapter.h"
#include "plugin/MEditorLink.h"
#include "plugin/MHostTimeRecord.h"
#include "plugin/automation/AutomationAdapter.h"
#include "plugin/automation/AutomationUpdateRequestThread.h"
#include "plugin/automation/MHostValues.h"
#include "plugin/automation/MParameterInterpolation.h"
#include "plugin/midi/MMIDIProcessor.h"
#include "plugin/processing/MBlockEvents.h"
#include "plugin/processing/channelmodes.h"
#include "values/Enumerations.h"

class MBlockProcessor;
class MHostedEditor;
struct MXMLExchange;

// The controls with which editors show parameters.
enum class MEditorMode : int32_t { Sliders, Knobs, Buttons };
MEMBER_NAMES(MEditorMode, "Sliders", "Knobs", "Buttons");

class MAudioPlugin : public MAudioPluginAutomation<MMIDIProcessor> {
 public:
  // Channel pointers stand in groups (main, side-chain) of 8, of which the first `channelsPerGroup` are real. Arrays of
  // them always have room for kChannelPointers; unused ones are null.
  static constexpr int32_t kGroupStride = 8;
  static constexpr int32_t kChannelPointers = 128;

  MAudioPlugin();
  ~MAudioPlugin() override;
  MAudioPlugin(const MAudioPlugin&) = delete;
  MAudioPlugin& operator=(const MAudioPlugin&) = delete;

  // --- Parameters, by their number from 0. A number that doesn't exist gets a neutral answer.

  int32_t GetParameterCount() override { return m_publicParameterCount; }
  // With the temporary ones behind the others.
  int32_t GetTotalParameterCount() const { return m_parameters.Count(); }
  void Actualise() override {}
  // Waits for the end of a block. While a parameter moves through one, what is set there is heard in it and then
  // forgotten.
  void SetParameter(int32_t index, double value, bool noNotify) override;
  void SetParameterIfChanged(int32_t index, double value, bool noNotify) override;
  // What is heard now, wherever modulators have moved it. MHostLink::kBypass has a value, too.
  double GetParameter(int32_t index) override;
  MString GetParameterName(int32_t index) override;
  MString GetParameterID(int32_t index) override;
  MString GetParameterPath(int32_t) override { return {}; }
  MString GetParameterValueName(int32_t index) override;
  MString GetParameterValueNameFrom01(int32_t index, double value) override;
  double ParseParameterValueName(int32_t index, const MString& text) override;
  MString GetParameterUnitsName(int32_t index) override;
  bool IsParameterInterpolated(int32_t) override { return false; }
  void SetParameterInterpolating(int32_t, bool) override {}
  int32_t GetParameterType(int32_t index) override;
  double GetParameterDefaultValue(int32_t index) override;
  // A parameter's name in fewer letters, for hosts that would cut off what tells it from others.
  virtual MString AbbreviateName(const MString& name) const { return name; }

  bool IsParameterRandomizable(int32_t index);
  // The number of the parameter with this ID, whatever its letter case; -1 when there is none. An empty ID gives 0.
  int32_t FindParameterByID(const MString& id);
  // A random parameter whose ID holds none of the words; -1 when there is none.
  int32_t GetRandomParameterIndex(const MStringList& excludedWords);
  virtual bool CanRandomizeParameter(int32_t /*index*/) { return true; }

  // --- Each parameter has one value of its own: what anyone but a modulator has set last, by whatever way. Hosts are
  // told it, read it, and find it in the state. The sound returns to it when the last modulator lets go.

  // Any thread, without a lock.
  double GetBaseValue(int32_t index);
  MString GetBaseValueName(int32_t index);
  // Gives it one as a loaded state does: a multiparameter doesn't move others, and no button starts.
  void LoadParameter(int32_t index, double value);
  // An editor has written it; see AutomationAdapter.
  void KeepEdit(int32_t index);
  // For modulators, each of which is one bit of `movers`. What they move may move others, which is movement as well.
  void MoveParameter(int32_t index, double value, uint32_t movers) REQUIRES(processingLock);
  // It has been loaded where they had moved it.
  void KeepParameterMoved(int32_t index, double baseValue, uint32_t movers) REQUIRES(processingLock);
  // Who has moved it to where it is; nobody when it was set since.
  uint32_t GetMovers(int32_t index) REQUIRES(processingLock);
  // The modulator lets go of all that it moves. If parameters are left where they are, that is their own value from now
  // on, and the host is told.
  void ReleaseParameters(uint32_t mover, bool areLeft) REQUIRES(processingLock);

  // --- For the host

  // It never waits: while the plug-in is busy the value is set as soon as it can be, and GetBaseValue answers it
  // already. Setting a parameter to what it is set to does nothing: many hosts do so with all that they know, behind a
  // state. MHostLink::kBypass is set in this way, too.
  void SetParameterSoon(int32_t index, double value);
  double GetParameterForHost(int32_t index);
  // Hosts keep fewer digits than there are, and in the texts of their projects still fewer.
  static constexpr double kSmallestChange = 1e-7;
  static constexpr double kHostPrecision = 1e-6;

  // --- Adapters

  // The list takes the adapter over, unless its deleteOnRemoval is off. Its parameters have numbers when
  // RebuildParameterIndex has run.
  void AddAutomationAdapter(AutomationAdapter* adapter) { m_adapters.Append(adapter); }
  template <class Adapter>
  Adapter* AddAutomationAdapter(std::unique_ptr<Adapter> adapter) {
    AddAutomationAdapter(adapter.get());
    return adapter.release();
  }
  void RebuildParameterIndex();
  void DestroyTemporaryAutomationAdapters();
  // Stops the editor updates and removes every adapter.
  void ClearAutomationAdapters();
  const MList<AutomationAdapter*>& GetAutomationAdapters() const { return m_adapters; }

  // Asks for the adapter's UpdateEditor on the user-interface thread. Any thread; costs next to nothing.
  void NeedUpdateEditor(AutomationAdapter* adapter);
  void NeedUpdateEditors() { m_editorUpdates.Request(); }
  // Calls it for those that asked.
  virtual void UpdateEditors();
  // While an editor is open, UpdateEditors runs by itself, and begins with what was asked for before. Also stops with
  // ClearAutomationAdapters.
  void StartEditorUpdates() { m_editorUpdates.Start(); }
  void StopEditorUpdates() { m_editorUpdates.StopAndWait(); }
  // What a block sends, the host hears when it is over.
  virtual void SendAutomation(int32_t index, double value);
  // Those that it doesn't know. Outside the scope of an MToldChanges that is unsure, and it hears all.
  void SendAllParametersToHost();
  // It has loaded them itself.
  void KeepAllKnownToHost();
  // Whether an MToldChanges is newer than what the host repeats: it has changed the parameter, or may yet do so where
  // that is what it has. Any thread, without a lock.
  bool IsBeingLoaded(int32_t index, double hostValue);

  // --- MIDI out

  void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;

  // --- Set-up. The host interfaces call InitProcessing after SetSampleRate.

  void SetSampleRate(double rate);
  // Answers the larger of the two.
  int32_t SetChannelConfiguration(int32_t inputs, int32_t outputs);
  virtual void InitProcessing();
  // For a host that begins to play, or does so again: also forgets the audio that is on its way, and ends the notes,
  // since the host won't.
  void StartProcessing();
  void SetUpsamplingFactor(int32_t factor);
  virtual int32_t GetProcessedInputChannels() REQUIRES(processingLock);
  virtual int32_t GetProcessedOutputChannels() REQUIRES(processingLock);
  virtual int32_t GetInputChannels() REQUIRES(processingLock);
  virtual int32_t GetOutputChannels() REQUIRES(processingLock);
  virtual int32_t GetInputGroupCount();
  virtual int32_t GetOutputGroupCount();

  // --- Audio

  // What belongs to the next block, each at its place.
  void AddEvent(const MBlockEvent& event) { m_events.Add(event); }
  bool HasLaterEvents() { return m_events.HasLater(); }  // than the start of the block
  // Does without a block. While the plug-in is busy they wait for the next one.
  void TakeEvents();
  // One block of the host's. Without `replacing` the result is added to the outputs.
  void ProcessBlock(float** inputs, float** outputs, int32_t count, bool replacing);
  // In samples at the host's rate, as InitProcessing or UpdateLatency found it. Any thread.
  int32_t GetLatency() const { return m_latency; }
  void UpdateLatency();  // tells the host when it changed
  int32_t GetHostTailLength();
  // Sets the effect's gain so that the output is as loud as the input, on average over four seconds in which the host
  // has to play: each call of `wait` lets a tenth of a second pass, and stops it with false. False when the gain stayed
  // as it was.
  bool ComputeOutputGainByAGC(const std::function<bool()>& wait);
  static constexpr int32_t kGainMeasurementSteps = 40;
  // The same with what the running compensation has measured by now; false when nothing was played, and when the
  // settings aren't those that it heard.
  bool ApplyMeasuredGain(const MSameState& same);
  // Whether the compensation has had any sound to measure since the last call.
  bool TakeIsHeard();
  // The compensation begins afresh, and runs whether the user wants it or not, until it is measured over no time.
  void MeasureGainOver(double seconds);
  // Expires with the plug-in, which the host may delete while the user interface goes on.
  std::weak_ptr<void> GetLife() const { return m_life; }
  // What the effect and the modulators learn of the host's time.
  void GetHostTime(MHostTimeRecord* time) const REQUIRES(processingLock);

  // --- State and configuration

  // Counts the loads of whole states: slots, presets and projects.
  std::atomic<uint32_t> stateLoads = 0;
  virtual void Store(MXMLExchange& exchange);
  void LoadPresetList(const MString& path);

  // The settings of the user stand in two files: the plug-in configuration serves all products of the framework, the
  // global one all instances of this product. Reading never fails: what is missing has its default. A change is made to
  // what the file holds at that moment, and throws when it can't be saved.
  static MString GetPluginConfigurationPath();
  static void LoadPluginConfiguration(MXMLItem& document);
  static void ChangePluginConfiguration(const std::function<void(MXMLItem& document)>& change);
  static MString GetConfigurationAttribute(const MString& name, const MString& defaultValue);
  static void SetConfigurationAttribute(const MString& name, const MString& value);
  static bool GetSurround();
  static void SetSurround(bool on);
  static bool GetConfirmationEnabled();
  static void SetConfirmationEnabled(bool on);

  static MString GetGlobalConfigurationPath();
  static void LoadGlobalConfiguration(MXMLItem& document);
  static void ChangeGlobalConfiguration(const std::function<void(MXMLItem& document)>& change);
  int32_t GetEditorMode();
  void SetEditorMode(int32_t mode);
  // The size that editors of this product open with; 0 by 0 when the user has set none. The zoom is that of the style
  // at that time, in percent each way, and stays what it is where the file has none.
  void GetDefaultSize(int32_t* widthAndHeight, int32_t* zoom = nullptr);
  void SetDefaultSize(const int32_t* widthAndHeight, const int32_t* zoom = nullptr);
  void ClearDefaultSize();
  // The state that new instances begin with. Throws when it can't be written.
  void SetDefaultSettingsToCurrent();
  bool LoadDefaultSettings();  // false when there are none

  // --- Editor. It is made when a host first asks for it, and stays when the host closes its window.

  class MEditor;  // the root of its controls, in plugin/editor

  virtual bool HasEditor() const { return false; }
  // Both on the host's thread. The first answers whether it has made one now.
  virtual bool CreateEditor() { return false; }
  virtual void DestroyEditor() {}
  // The host shows it, or no longer. Window thread.
  virtual void SetEditorOpened(bool opened) { m_isEditorOpened = opened; }
  bool IsEditorOpened() const { return m_isEditorOpened; }
  // Any thread. Soon it is painted anew; with the second, its controls first read everything again.
  void RefreshEditor();
  void RelayoutEditor();

  // --- What the host interfaces and subclasses read and set

  MString productName;
  MString makerName = "Vantorel";
  MString hostKind;  // "VST" or "VST3"
  MAudioPluginAdapter* hostAdapter = nullptr;
  MShared<bool> isHostInformed = true;  // of the parameters; one that has never read, set or heard any knows none
  std::atomic<MEditorLink*> editor = nullptr;
  std::atomic<MHostedEditor*> hostedEditor = nullptr;  // the same, for the host interfaces
  int32_t defaultEditorWidth = 0;
  int32_t defaultEditorHeight = 0;
  int32_t defaultEditorMode = 0;

  MStringList inputPins;  // a channel name for each of the host's inputs
  MStringList outputPins;
  int32_t channelsPerGroup = 2;
  bool receivesMIDI = false;
  bool sendsMIDI = false;

  bool usesHostTime = true;
  bool isPlaying = false;
  bool positionJumped = false;
  bool transportChanged = false;
  std::atomic<bool> isBypassed{false};   // written under the lock of the blocks
  std::atomic<bool> isRendering{false};  // nobody listens: a block may take its time

  // These take effect with InitProcessing.
  int32_t largestBlock GUARDED_BY(processingLock) = 0;  // that the host has told of: a longer one allocates
  MChannelMode channelMode GUARDED_BY(processingLock) = MChannelMode::LeftRight;
  std::array<bool, kGroupStride> surroundChannels GUARDED_BY(processingLock){true, true, true, true,
                                                                             true, true, true, true};
  bool highQualityUpsampling GUARDED_BY(processingLock) = true;
  bool automaticGainCompensation GUARDED_BY(processingLock) = false;

  bool outputDifference GUARDED_BY(processingLock) = false;  // the host gets what the effect adds to its input
  bool clearOutputsFirst = false;                            // for effects that add to their outputs
  int32_t maximumSubBlock = INT32_MAX;                       // of one Process call
  int32_t interpolationBlock = 256;           // blocks longer than this are interpolated, in parts of this length
  MShared<bool> restartInterpolation = true;  // the next block starts from the present values without smoothing
  bool automationCompatibilityMode = true;

  double GetSampleRate() const REQUIRES(processingLock) { return m_sampleRate; }
  int32_t GetUpsamplingFactor() const { return m_upsamplingFactor; }
  // The presets that come with the module, or the library that LoadPresetList read.
  const MXMLItem& GetPresetsDocument() const { return m_presetsDocument; }

  MFairLock stateLock{MLockOrder::State};
  MFairLock editorLock{MLockOrder::Editor};  // some hosts save again and again
  MServingLock processingLock{MLockOrder::Processing, [this] {
                                processingLock.AssertHeld();
                                SetHostValues();
                              }};

 protected:
  // --- What subclasses bring to the block, on the audio thread

  virtual void Process(float** /*inputs*/, float** /*outputs*/, int32_t /*count*/) REQUIRES(processingLock) {}
  virtual void PreProcess(float** /*inputs*/, float** /*outputs*/, int32_t /*count*/, bool /*replacing*/)
      REQUIRES(processingLock) {}
  virtual void PostProcess(float** /*inputs*/, float** /*outputs*/, int32_t /*count*/, bool /*replacing*/)
      REQUIRES(processingLock) {}
  virtual void PrepareForProcessingOnce(float** /*inputs*/, float** /*outputs*/, int32_t /*count*/)
      REQUIRES(processingLock) {}
  virtual void ProcessPassThroughChannel(float* /*samples*/, int32_t /*count*/, bool) {}
  // Whether a preset is on its way that automation or MIDI has asked for, and what waits for it while no lock is held.
  virtual bool IsLoading() REQUIRES(processingLock) { return false; }
  virtual void FinishLoading() EXCLUDES(stateLock, editorLock, processingLock) {}
  virtual double GetOutputClipLevel() { return -1.0; }  // below 0: none
  virtual int32_t GetProcessingLatency() { return 0; }  // in samples at the processing rate
  virtual int32_t GetTailSize() { return -1; }
  virtual bool ApplyGainCorrection(double /*factor*/) REQUIRES(processingLock) { return false; }

  virtual void ProcessUpdate() {}
  // Forgets the audio that is on its way, and what filters remember of it. Also on the audio thread: it allocates
  // nothing.
  virtual void ForgetAudio() REQUIRES(processingLock);

 private:
  friend class MBlockProcessor;
  friend class MToldChanges;

  // What is remembered of a parameter beside its value.
  struct ParameterNote {
    // While modulators move it: what it is set to, who they are, and where they have left it. When it is elsewhere,
    // it was set since.
    MShared<double> own = NAN;
    uint32_t movers = 0;
    double movedTo = NAN;
    MShared<double> knownToHost = NAN;  // only while there is an MToldChanges
  };
  // The parameters whose values a block sends to the host.
  struct BlockAutomation {
    std::array<int32_t, 16> parameters;
    int32_t count = 0;
  };

  AutomationAdapter* FindAdapter(int32_t index) const {
    return static_cast<uint32_t>(index) < static_cast<uint32_t>(m_parameters.Count()) ? m_parameters[index] : nullptr;
  }
  // Runs the operation on the adapter of a parameter, with the parameter's number there. The fallback is the answer for
  // a number that doesn't exist, and when the operation throws.
  template <class Result, class Operation>
  Result Dispatch(const char* entry, int32_t index, Result fallback, Operation operation) const;
  template <class Predicate>
  void RemoveAdapters(Predicate isRemoved);
  void SetHostValues() REQUIRES(processingLock);
  void TakeHostValue(int32_t index, double value) REQUIRES(processingLock);
  void Write(int32_t index, double value, bool noNotify, bool isCommand) REQUIRES(processingLock);
  void KeepSet(int32_t index) REQUIRES(processingLock);
  double FindBaseValue(int32_t index) const;
  double TakeBaseValue(int32_t index) REQUIRES(processingLock);
  void KeepKnownToHost(int32_t index, double value);
  void Perform(const MBlockEvent& event, int32_t offset) REQUIRES(processingLock);
  // Stops early where a render has to wait for a preset. Answers whether the result is sound.
  bool ProcessSlices(float** inputs, float** outputs, int32_t count, bool replacing) REQUIRES(processingLock);
  void TakeRemainingEvents() REQUIRES(processingLock);
  void SendBlockAutomation(const BlockAutomation& automation) EXCLUDES(stateLock, editorLock, processingLock);
  int32_t MeasureLatency() REQUIRES(processingLock);
  // The host's, once it has told.
  int32_t GetHostChannels() const REQUIRES(processingLock) {
    return m_hostChannels >= 0 ? m_hostChannels : channelsPerGroup;
  }

  int32_t m_publicParameterCount = 0;
  MHostValues m_hostValues;
  std::vector<ParameterNote> m_notes;      // for each parameter
  uint32_t m_movers = 0;                   // of any
  std::atomic<int32_t> m_toldChanges = 0;  // that there are
  MList<AutomationAdapter*> m_adapters;
  MList<AutomationAdapter*> m_parameters;                                        // for each parameter, who has it
  MNameHash<32, MNameValue<int32_t>> m_parameterIDs GUARDED_BY(processingLock);  // filled by the first search
  MParameterInterpolation m_interpolation{*this};
  AutomationUpdateRequestThread m_editorUpdates{*this};

  double m_sampleRate GUARDED_BY(processingLock) = 44100.0;
  std::atomic<int32_t> m_upsamplingFactor = 1;
  int32_t m_hostInputs GUARDED_BY(processingLock) = -1;
  int32_t m_hostOutputs GUARDED_BY(processingLock) = -1;
  int32_t m_hostChannels GUARDED_BY(processingLock) = -1;  // the larger of the two
  MShared<int32_t> m_latency = 0;
  int32_t m_reportedLatency GUARDED_BY(processingLock) = 0;
  double m_gainMeasuringTime GUARDED_BY(processingLock) = 0;  // in seconds; 0 while nothing is measured
  bool m_modeNeedsPair GUARDED_BY(processingLock) = false;    // these three describe the channel mode in force
  int32_t m_modeChannels GUARDED_BY(processingLock) = 0;
  int32_t m_processedModeChannels GUARDED_BY(processingLock) = 0;
  MXMLItem m_presetsDocument;
  std::atomic<bool> m_isEditorOpened = false;

  std::shared_ptr<void> m_life = std::make_shared<char>();  // tells others whether the plug-in still exists

  MBlockEvents m_events;
  int32_t m_sliceStart GUARDED_BY(processingLock) = 0;  // in the block
  BlockAutomation m_blockAutomation GUARDED_BY(processingLock);
  std::unique_ptr<MBlockProcessor> m_blocks;  // what ProcessBlock works with
};

// Holds what a save holds, for a step that changes several settings while the sound goes on: the host, which saves
// whenever it likes, gets the state from before or after it.
class SCOPED_CAPABILITY MUserStep {
 public:
  explicit MUserStep(MAudioPlugin& plugin) ACQUIRE(plugin.editorLock, plugin.processingLock)
      : m_editor(&plugin.editorLock), m_processing(&plugin.processingLock) {}
  ~MUserStep() RELEASE() = default;

 private:
  MLockGuard m_editor, m_processing;
};

// Holds all three locks, for whoever replaces settings. What the host is told of it waits until they are free: hosts
// wait for their audio thread, which may wait for us.
class SCOPED_CAPABILITY MStateChange {
 public:
  explicit MStateChange(MAudioPlugin& plugin) ACQUIRE(plugin.stateLock, plugin.editorLock, plugin.processingLock)
      : m_state(&plugin.stateLock), m_editor(&plugin.editorLock), m_processing(&plugin.processingLock) {}
  ~MStateChange() RELEASE() = default;

 private:
  MLockGuard m_state, m_editor, m_processing;
};
