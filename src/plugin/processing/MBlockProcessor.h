// Takes a block of audio from the host through the plug-in: gives the effect the channels that it is to process, in the
// form that the channel mode wants, in parts that are short enough, while parameters move smoothly; delays what passes
// the effect by the effect's latency.
//
// Everything here runs under the plug-in's processing lock.
#pragma once

#include <array>

#include "core/containers/MArrayQueue.h"
#include "dsp/dynamics/MAutomaticGainCompensation.h"
#include "plugin/MAudioPlugin.h"
#include "plugin/processing/MResampler.h"

class MBlockProcessor {
 public:
  explicit MBlockProcessor(MAudioPlugin& plugin) : m_plugin(plugin) {}

  // Prepares for the plug-in's present channels, mode and latency.
  void Init();
  bool IsReady() const { return m_channels > 0; }
  int32_t GetInputChannels() const { return m_inputChannels; }
  int32_t GetResamplerLatency() const { return m_resamplerFilter.GetLatency(); }
  double GetMeasuredGain() const { return m_gainCompensation.GetGain(); }  // by the gain compensation
  bool TakeIsHeard() { return m_gainCompensation.TakeIsHeard(); }
  static constexpr double kGainAveragingTime = 0.4;  // of that, in seconds

  // The inputs stay as they are, unless the outputs are the same buffers. False when the result or the main input is no
  // sound: a filter has run away, or the host gave what nobody has written. Call Reset then.
  bool Process(float** inputs, float** outputs, int32_t count, bool replacing);
  // Forgets the audio that is on its way.
  void Reset();

 private:
  static constexpr int32_t kStride = MAudioPlugin::kGroupStride;
  static constexpr int32_t kPositions = MAudioPlugin::kChannelPointers;

  // Each with an element for each channel position, group by group.
  using Pointers = std::array<float*, kPositions>;
  using Queues = std::array<MArrayQueue<float>, kPositions>;
  using Buffers = std::array<MList<float>, kPositions>;  // as long as the longest block so far

  void Reserve(int32_t count);  // blocks of that length allocate nothing
  void CountGroups();
  void SetupCompensation() REQUIRES(m_plugin.processingLock);
  bool TakeInputs(float** inputs, int32_t count) REQUIRES(m_plugin.processingLock);
  void TakeOutputs(float** outputs, int32_t count, bool replacing);
  void PassAround(int32_t count, bool isGoingOver);
  void BeginEffect() REQUIRES(m_plugin.processingLock);
  void GoOver(int32_t count, int32_t played, bool isBypassed);
  MResampler& GetResampler(int32_t position);
  void ProcessUpsampled(int32_t count) REQUIRES(m_plugin.processingLock);
  void ProcessChannelModes(Pointers& inputs, Pointers& outputs, int32_t count) REQUIRES(m_plugin.processingLock);
  void TransformPairs(Pointers& inputs, Pointers& outputs, int32_t count);
  void RestorePairs(Pointers& inputs, Pointers& outputs, int32_t count);
  void ProcessSurround(Pointers& inputs, Pointers& outputs, int32_t count) REQUIRES(m_plugin.processingLock);
  void ProcessInParts(Pointers& inputs, Pointers& outputs, int32_t count) REQUIRES(m_plugin.processingLock);

  MAudioPlugin& m_plugin;

  // As of Init.
  MChannelMode m_mode = MChannelMode::LeftRight;
  std::array<bool, kStride> m_surroundChannels{};
  int32_t m_inputChannels = 0;  // of each group
  int32_t m_outputChannels = 0;
  int32_t m_channels = 0;       // the larger of the two
  int32_t m_groupChannels = 0;  // that a group has room for

  // Of the block that is being processed.
  int32_t m_inputGroups = 0;
  int32_t m_outputGroups = 0;
  int32_t m_groups = 0;  // the larger of the two
  Pointers m_inputs{};
  Pointers m_outputs{};

  Buffers m_inputCopies;
  Buffers m_addends;         // what is added to the host's outputs in the end
  MList<float> m_discarded;  // stands in for the outputs that the host doesn't take

  // In bypass the effect plays on until the sound has gone over to what passes it, and then rests.
  enum { IsNew, Plays, Rests, Begins } m_effect = IsNew;
  int32_t m_way = 0;  // that the sound has gone to the effect, in samples; below 0 until that is heard
  Buffers m_passed;   // what has passed the effect meanwhile

  bool m_isCompensated = false;
  struct Compensation {
    double sampleRate;
    int32_t channels, latency;
    double averagingTime;
    bool isMeasuring;  // begins afresh
    bool operator==(const Compensation&) const = default;
  } m_compensation = {};  // what it was set up for
  MAutomaticGainCompensation m_gainCompensation;
  MResampler::Filter m_resamplerFilter;
  std::array<std::unique_ptr<MResampler>, kPositions> m_resamplers;  // for the channels that have needed one
  Queues m_bypassDelays;                                             // at the host's rate
  Queues m_passThroughDelays;                                        // at the processing rate
};
