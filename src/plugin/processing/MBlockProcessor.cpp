/*
 * Runs a block through the effect, or around it when bypassed, and fades between the two. Process
 * copies the inputs, feeds the bypass delays, lets the effect play through upsampling, channel
 * modes and sub-blocks, and mixes last. m_way tells where the fade is: at 0 only the bypass is
 * heard, at 256 only the effect, and below 0 the effect is still filling its latency. Buffers and
 * queues are indexed by group times stride plus channel. Init, Process and Reset need the
 * processing lock, and Init comes first, since it sets the channel counts.
 */
#include "plugin/processing/MBlockProcessor.h"

#include <cmath>

#include "dsp/simd/vectors.h"
#include "plugin/processing/channelmodes.h"
#include "vector/simd.h"

namespace {

// Keeps numbers out of the effect that are so small that the processor is slow with them.
constexpr auto kDenormalOffset = static_cast<float>(MAudioFilters::kDenormalOffset);

// So many samples the sound takes to go over to a bypass, and back.
constexpr int32_t kPassage = 256;
constexpr int32_t kEdge = 32;  // so many the beginning of a sound takes through the resamplers, beside their latency

// A block that holds what is no number, or is a million times as loud as full scale. Whatever measured or remembered it
// would do so for long.
bool IsSound(const float* samples, int32_t count) { return SumOfSquares(samples, count) < 1e12f; }

// Calls visitor(position) for the first `channels` of each group.
template <class Visitor>
void ForEachChannel(int32_t groups, int32_t channels, Visitor visitor) {
  for (int32_t group = 0; group < groups; ++group) {
    for (int32_t k = 0; k < channels; ++k) visitor(group * MAudioPlugin::kGroupStride + k);
  }
}

float* Grow(MList<float>& buffer, int32_t count) {
  // The buffer never shrinks: for a smaller block the count is negative, and this relies on
  // nothing being added then.
  buffer.AppendFill(count - buffer.Count(), 0.0f);
  return buffer.Data();
}

// Brings a delay line to a length: more silence, or less of what is oldest.
void FitQueue(MArrayQueue<float>& queue, int32_t count) {
  // One of the two steps has nothing to do: from 100 to 64 samples this drops 36 and writes none,
  // from 64 to 100 it writes 36 of silence.
  queue.Discard(queue.Count() - count);
  queue.WriteRepeated(0.0f, count - queue.Count());
}

// A queue delays by as many samples as it holds.
void Delay(MArrayQueue<float>& queue, const float* input, float* output, int32_t count) {
  if (queue.Count() == 0) {
    SimdCopy32f(input, output, count);
  } else {
    queue.Write(input, count);
    queue.Read(output, count);
  }
}

}  // namespace

void MBlockProcessor::Init() {
  m_plugin.processingLock.AssertHeld();
  m_mode = m_plugin.channelMode;
  m_surroundChannels = m_plugin.surroundChannels;
  m_inputChannels = m_plugin.GetInputChannels();
  m_outputChannels = m_plugin.GetOutputChannels();
  m_channels = std::max(m_inputChannels, m_outputChannels);
  m_groupChannels = std::clamp(m_plugin.channelsPerGroup, m_channels, kStride);

  const int32_t factor = m_plugin.GetUpsamplingFactor();
  // The resamplers are built on this filter, so those made for an earlier design can't be kept.
  if (m_resamplerFilter.Design(m_plugin.GetSampleRate(), factor, m_plugin.highQualityUpsampling)) {
    for (auto& resampler : m_resamplers) resampler.reset();
  }
  CountGroups();
  // Made ahead, so that Process finds them ready.
  if (factor > 1) ForEachChannel(m_groups, m_channels, [&](int32_t position) { GetResampler(position); });
  const int32_t latency = m_plugin.MeasureLatency();
  // The pass-through queues run at the upsampled rate and start anew, the bypass queues run at the
  // host's rate and keep what they hold.
  ForEachChannel(m_groups, m_groupChannels, [&](int32_t position) {
    m_passThroughDelays[position].Refill(m_plugin.GetProcessingLatency());
    FitQueue(m_bypassDelays[position], latency);
  });
  Reserve(m_plugin.largestBlock);
  // The gain goes on from where it is while only the settings of the effect change.
  const double measuringTime = m_plugin.m_gainMeasuringTime;
  const bool isMeasuring = measuringTime > 0;
  const Compensation compensation = {m_plugin.GetSampleRate(), m_channels, latency,
                                     isMeasuring ? measuringTime : kGainAveragingTime, isMeasuring};
  const bool isWanted = m_plugin.automaticGainCompensation || isMeasuring;
  // This branch is also taken when compensation has just been switched off: Relearn is told so,
  // and m_isCompensated stays true until ApplyToOutput or Reset ends it.
  if (m_isCompensated && compensation == m_compensation && GetMeasuredGain() > 0) {
    m_gainCompensation.Relearn(!isWanted);
  } else {
    m_isCompensated = isWanted;
    m_compensation = compensation;
    SetupCompensation();
  }
}

void MBlockProcessor::SetupCompensation() {
  if (!m_isCompensated) return;
  m_gainCompensation.Setup(m_compensation.sampleRate, m_compensation.channels, m_compensation.latency,
                           m_compensation.averagingTime);
}

void MBlockProcessor::Reserve(int32_t count) {
  const int32_t factor = m_resamplerFilter.GetFactor();
  ForEachChannel(m_groups, m_groupChannels, [&](int32_t position) {
    Grow(m_inputCopies[position], count);
    Grow(m_passed[position], count);
    if (position < m_outputGroups * kStride) Grow(m_addends[position], count);
    m_bypassDelays[position].Reserve(count);
    m_passThroughDelays[position].Reserve(count * factor);
    if (m_resamplers[position]) m_resamplers[position]->Reserve(count);
  });
  Grow(m_discarded, count);
}

// Counted again for each block, and clamped because the arrays have a fixed number of positions.
// Groups with only inputs or only outputs count too, so both sides have buffers.
void MBlockProcessor::CountGroups() {
  constexpr int32_t kGroups = kPositions / kStride;
  m_inputGroups = std::clamp(m_plugin.GetInputGroupCount(), 0, kGroups);
  m_outputGroups = std::clamp(m_plugin.GetOutputGroupCount(), 0, kGroups);
  m_groups = std::max(m_inputGroups, m_outputGroups);
}

// Answers false when the main input or the result is no sound. In the first case the outputs
// haven't been touched.
bool MBlockProcessor::Process(float** inputs, float** outputs, int32_t count, bool replacing) {
  m_plugin.processingLock.AssertHeld();
  CountGroups();
  if (!TakeInputs(inputs, count)) return false;
  TakeOutputs(outputs, count, replacing);
  const bool isBypassed = m_plugin.isBypassed;
  // The first block has nothing to fade from, so it starts at one end of the passage.
  if (m_effect == IsNew) m_way = isBypassed ? 0 : kPassage;
  // A bypassed effect plays only until the fade is over: with m_way at 100 and a block of 512 it
  // plays 100 samples, and the other 412 come from the bypass.
  const int32_t played = isBypassed ? std::clamp(m_way, 0, count) : count;
  if (played > 0 && m_effect == Rests) BeginEffect();
  const bool isGoingOver = isBypassed || m_way < kPassage;
  // Must come before the effect, because the channel modes change the input copies in place.
  PassAround(count, isGoingOver);
  if (played > 0) {
    m_effect = IsNew;  // if it throws
    m_plugin.PreProcess(m_inputs.data(), m_outputs.data(), played, replacing);
    if (m_isCompensated) {
      m_gainCompensation.MeasureInput(m_inputs.data(), played, m_inputGroups > 0 ? m_inputChannels : 0);
    }
    if (m_resamplerFilter.GetFactor() > 1) {
      ProcessUpsampled(played);
    } else {
      ProcessChannelModes(m_inputs, m_outputs, played);
    }
    if (m_isCompensated) m_isCompensated = m_gainCompensation.ApplyToOutput(m_outputs.data(), played, m_outputChannels);
    m_plugin.PostProcess(m_inputs.data(), m_outputs.data(), played, replacing);
  }
  if (isGoingOver) GoOver(count, played, isBypassed);
  // Only an effect that rests is begun anew, with its latency waited for. A bypass that ends in
  // mid-fade just turns m_way round.
  m_effect = isBypassed && m_way <= 0 ? Rests : Plays;
  if (isBypassed) m_plugin.restartInterpolation = true;
  // A sum of squares that is not a number fails the comparison in IsSound, so such samples are
  // caught as well as loud ones.
  bool isSound = true;
  ForEachChannel(m_outputGroups, m_groupChannels,
                 [&](int32_t position) { isSound = isSound && IsSound(m_outputs[position], count); });
  // When adding, the effect has written to buffers of our own, so a block that is no sound leaves
  // the host's buffers as they were.
  if (isSound && !replacing) {
    ForEachChannel(m_outputGroups, m_groupChannels, [&](int32_t position) {
      if (outputs[position]) SimdAddInPlace32f(m_outputs[position], outputs[position], count);
    });
  }
  return isSound;
}

void MBlockProcessor::Reset() {
  m_plugin.processingLock.AssertHeld();
  for (auto& resampler : m_resamplers) {
    if (resampler) resampler->Reset();
  }
  for (MArrayQueue<float>& queue : m_passThroughDelays) queue.Refill(queue.Count());
  if (m_gainCompensation.IsEnding()) m_isCompensated = false;
  if (m_effect == Begins) return;  // what passed it goes on
  m_effect = IsNew;
  for (MArrayQueue<float>& queue : m_bypassDelays) queue.Refill(queue.Count());
  SetupCompensation();
}

// The effect works on copies: it may write its outputs before it has read its inputs, and hosts give one buffer for
// both. A channel that has no buffer repeats the one before it, as a mono host's only channel is heard on both sides.
// Channels that the host doesn't have are silent, and so is a side-chain that is no sound.
bool MBlockProcessor::TakeInputs(float** inputs, int32_t count) {
  // While the host's channel count isn't known, each channel of the group is taken to exist.
  const int32_t hostChannels = m_plugin.m_hostInputs > 0 ? m_plugin.m_hostInputs : m_groupChannels;
  const bool isMono = hostChannels == 1 && m_groupChannels == 2;
  for (int32_t group = 0; group < m_groups; ++group) {
    const float* source = nullptr;
    for (int32_t channel = 0; channel < m_groupChannels; ++channel) {
      const int32_t position = group * kStride + channel;
      if (channel >= hostChannels) {
        if (!isMono) source = nullptr;
      } else if (group < m_inputGroups && inputs && inputs[position]) {
        source = inputs[position];
      }
      // Set before the check, so that a silent channel has a buffer too.
      m_inputs[position] = Grow(m_inputCopies[position], count);
      const bool isSound = source && IsSound(source, count);
      if (source && !isSound && group == 0) return false;
      if (isSound) {
        SimdAddConst32f(source, kDenormalOffset, m_inputs[position], count);
      } else {
        SimdSet32f(kDenormalOffset, m_inputs[position], count);
      }
    }
  }
  return true;
}

void MBlockProcessor::TakeOutputs(float** outputs, int32_t count, bool replacing) {
  ForEachChannel(m_groups, m_groupChannels, [&](int32_t position) {
    float*& output = m_outputs[position];
    // A single output may be null, but the array must be there while there are output groups.
    output = position < m_outputGroups * kStride ? outputs[position] : nullptr;
    if (!output) {
      // Positions without a host buffer share this one, so two of them can have equal pointers.
      // ProcessChannelModes checks for that.
      output = Grow(m_discarded, count);
    } else if (!replacing) {
      output = Grow(m_addends[position], count);
    }
    if (m_plugin.clearOutputsFirst) SimdZero32f(output, count);
  });
}

// The channels that don't go through the effect. The others stay ready for a bypass.
void MBlockProcessor::PassAround(int32_t count, bool isGoingOver) {
  ForEachChannel(m_groups, m_groupChannels, [&](int32_t position) {
    MArrayQueue<float>& queue = m_bypassDelays[position];
    if (position % kStride >= m_outputChannels) {
      Delay(queue, m_inputs[position], m_outputs[position], count);
    } else if (isGoingOver) {
      Delay(queue, m_inputs[position], Grow(m_passed[position], count), count);
    } else if (queue.Count() > 0) {
      // Writes and drops equally much: the queue keeps its length and holds the newest samples, so
      // a bypass can begin without a gap.
      queue.Write(m_inputs[position], count);
      queue.Discard(count);
    }
  });
}

void MBlockProcessor::BeginEffect() {
  // Marks the call below: a Reset during it leaves the bypass queues and the gain measuring alone,
  // since the bypass is still being heard.
  m_effect = Begins;
  m_plugin.ForgetAudio();
  m_effect = Plays;
  // With a latency of 64 and upsampling this starts at -96, so 96 samples are pure bypass before
  // the 256 samples of the fade.
  m_way = -m_plugin.GetLatency();
  if (m_resamplerFilter.GetFactor() > 1) m_way -= kEdge;
}

// Mixes what the effect has played with what passes it. The rest of the block is only that.
void MBlockProcessor::GoOver(int32_t count, int32_t played, bool isBypassed) {
  for (int32_t i = 0; i < played && (isBypassed || m_way < kPassage); ++i) {
    m_way += isBypassed ? -1 : 1;
    // A smooth curve instead of a straight line: m_way at 64 gives a part of 0.25 and a weight of
    // about 0.16, at 128 both are 0.5. Below 0 the weight stays 0.
    const float part = static_cast<float>(std::max(m_way, 0)) / kPassage, weight = part * part * (3 - 2 * part);
    ForEachChannel(m_outputGroups, m_outputChannels, [&](int32_t position) {
      float& output = m_outputs[position][i];
      output = std::lerp(m_passed[position][i], output, weight);
    });
  }
  // Copies nothing unless bypassed, as played equals count then.
  ForEachChannel(m_outputGroups, m_outputChannels, [&](int32_t position) {
    SimdCopy32f(m_passed[position].Data() + played, m_outputs[position] + played, count - played);
  });
}

MResampler& MBlockProcessor::GetResampler(int32_t position) {
  // Process may find more groups than Init did, so one can still be missing here.
  if (!m_resamplers[position]) m_resamplers[position] = std::make_unique<MResampler>(m_resamplerFilter);
  return *m_resamplers[position];
}

void MBlockProcessor::ProcessUpsampled(int32_t count) {
  Pointers inputs{}, outputs{};
  ForEachChannel(m_groups, m_channels, [&](int32_t position) {
    inputs[position] = GetResampler(position).Upsample(m_inputs[position], count);
    // The effect writes into the resampler's own buffer, from which Downsample then fills
    // m_outputs.
    outputs[position] = GetResampler(position).GetProcessed();
  });
  ProcessChannelModes(inputs, outputs, count * m_resamplerFilter.GetFactor());
  const auto level = static_cast<float>(m_plugin.GetOutputClipLevel());
  ForEachChannel(m_outputGroups, m_outputChannels, [&](int32_t position) {
    GetResampler(position).Downsample(m_outputs[position], count);
    // Clipped after downsampling, since the filter can raise peaks again. A negative level turns
    // clipping off.
    if (level >= 0) ClampVectorInPlace(m_outputs[position], count, -level, level);
  });
}

void MBlockProcessor::ProcessChannelModes(Pointers& inputs, Pointers& outputs, int32_t count) {
  m_plugin.PrepareForProcessingOnce(inputs.data(), outputs.data(), count);
  // A pair that shares one output buffer can't be taken apart.
  const bool isPaired = m_channels == 2 && m_mode != MChannelMode::Surround && outputs[0] != outputs[1];
  if (isPaired) TransformPairs(inputs, outputs, count);
  if (m_mode == MChannelMode::Surround) {
    ProcessSurround(inputs, outputs, count);
  } else {
    ProcessInParts(inputs, outputs, count);
  }
  // The effect plays only the first of the pair. The second is delayed by the processing latency
  // to stay in line with it; in a swapped mode that is the channel that came first.
  if (isPaired && GetTraits(m_mode).processedChannels == 1) {
    for (int32_t group = 0; group < m_outputGroups; ++group) {
      const int32_t position = group * kStride + 1;
      Delay(m_passThroughDelays[position], inputs[position], outputs[position], count);
      m_plugin.ProcessPassThroughChannel(outputs[position], count, true);
    }
  }
  // Before the pairs are restored, while inputs and outputs are still in the same form and order.
  if (m_plugin.outputDifference) {
    ForEachChannel(std::min(m_inputGroups, m_outputGroups), m_outputChannels,
                   [&](int32_t position) { SimdSubInPlace32f(inputs[position], outputs[position], count); });
  }
  if (isPaired) RestorePairs(inputs, outputs, count);
}

void MBlockProcessor::TransformPairs(Pointers& inputs, Pointers& outputs, int32_t count) {
  const MChannelModeTraits& mode = GetTraits(m_mode);
  for (int32_t first = 0; first < m_groups * kStride; first += kStride) {
    if (mode.isMidSide) LeftRightToMidSide(inputs[first], inputs[first + 1], inputs[first], inputs[first + 1], count);
    if (mode.isRightNegated) SimdMulConstInPlace32f(-1.0f, inputs[first + 1], count);
    // Only the pointers change places, so the effect finds the wanted channel first without a
    // copy.
    if (mode.isSwapped) {
      std::swap(inputs[first], inputs[first + 1]);
      std::swap(outputs[first], outputs[first + 1]);
    }
  }
}

void MBlockProcessor::RestorePairs(Pointers& inputs, Pointers& outputs, int32_t count) {
  const MChannelModeTraits& mode = GetTraits(m_mode);
  for (int32_t first = 0; first < m_groups * kStride; first += kStride) {
    // Swapped back before the conversion, which needs the mid first. Without upsampling these are
    // m_inputs and m_outputs themselves, which Process goes on to use by position.
    if (mode.isSwapped) {
      std::swap(inputs[first], inputs[first + 1]);
      std::swap(outputs[first], outputs[first + 1]);
    }
    if (mode.isMidSide && first < m_outputGroups * kStride) {
      MidSideToLeftRight(outputs[first], outputs[first + 1], outputs[first], outputs[first + 1], count);
    }
  }
}

// The effect finds the enabled channels side by side.
void MBlockProcessor::ProcessSurround(Pointers& inputs, Pointers& outputs, int32_t count) {
  Pointers enabledInputs{}, enabledOutputs{};
  for (int32_t group = 0; group < m_groups; ++group) {
    // With channels 0 and 2 enabled, channel 2 moves to the second place of its group, and the
    // places after it stay null.
    int32_t next = group * kStride;
    for (int32_t channel = 0; channel < m_channels; ++channel) {
      const int32_t position = group * kStride + channel;
      if (m_surroundChannels[channel]) {
        enabledInputs[next] = inputs[position];
        enabledOutputs[next++] = outputs[position];
      } else {
        Delay(m_passThroughDelays[position], inputs[position], outputs[position], count);
      }
    }
  }
  // The same channels are enabled in each group, so an empty first place means that the effect has
  // nothing to play.
  if (enabledInputs[0]) ProcessInParts(enabledInputs, enabledOutputs, count);
}

void MBlockProcessor::ProcessInParts(Pointers& inputs, Pointers& outputs, int32_t count) {
  // Also when the effect throws.
  struct Finisher {
    // Runs at each way out, so the interpolation is finished even after a single short part.
    ~Finisher() {
      interpolation.Finish();
      interpolation.TakeValues();
    }
    MParameterInterpolation& interpolation;
  } finisher{m_plugin.m_interpolation};

  int32_t limit = m_plugin.maximumSubBlock;
  bool isMoving = false;
  // While parameters move, parts are shorter: 1000 samples with an interpolation block of 64 give
  // 15 parts of 64 and one of 40.
  if (count > m_plugin.interpolationBlock && (isMoving = finisher.interpolation.Prepare(count)))
    limit = std::min(limit, m_plugin.interpolationBlock);
  if (limit < 1) limit = 256;
  if (count <= limit) {
    m_plugin.Process(inputs.data(), outputs.data(), count);
    return;
  }

  Pointers partInputs = inputs, partOutputs = outputs;
  // Counted in beats: at a tempo of 120 and a rate of 48000, a part of 240 samples moves it on by
  // 0.01. Without host time each part starts at 0.
  double position = m_plugin.usesHostTime ? m_plugin.position : 0.0;
  const double beatsPerSample = m_plugin.usesHostTime ? m_plugin.tempo / (m_plugin.processingRate * 60) : 0.0;
  for (int32_t length = std::min(limit, count);;) {
    m_plugin.position = position;
    m_plugin.Process(partInputs.data(), partOutputs.data(), length);
    count -= length;
    if (count < 1) return;
    position += length * beatsPerSample;
    // Moves the parameters on for the next part. The last part returns before this and leaves the
    // rest to Finisher.
    if (isMoving) finisher.interpolation.Process(length);
    for (int32_t i = 0; i < m_groups * kStride; ++i) {
      // Null marks a channel that isn't there and must stay null, or the effect would take it for
      // a buffer.
      if (partInputs[i]) partInputs[i] += length;
      if (partOutputs[i]) partOutputs[i] += length;
    }
    length = std::min(limit, count);
  }
}
