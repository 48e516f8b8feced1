// A plug-in whose parameters only keep their values, and whose effect the test gives.
#pragma once

#include <functional>
#include <vector>

#include "plugin/MAudioPlugin.h"

// Parameters named "P0", "P1" and so on.
class TestAdapter : public AutomationAdapter {
 public:
  explicit TestAdapter(std::vector<double> initial, bool interpolated = false)
      : values(std::move(initial)), m_isInterpolated(interpolated) {
    // Counted from the member, because initial has been moved from by now.
    parameterCount = static_cast<int32_t>(values.size());
  }

  // The index isn't checked here, so a direct caller must stay within the values. onSet runs after
  // the value is stored and may read it.
  void SetParameter(int32_t i, double value, bool) override {
    values[i] = value;
    if (onSet) onSet();
  }
  double GetParameter(int32_t i) override { return values[i]; }
  MString GetParameterName(int32_t i) override { return MString("P") + MString::FromInt64(i); }
  bool IsParameterInterpolated(int32_t) override { return m_isInterpolated; }
  void UpdateEditor() override { ++editorUpdates; }

  std::vector<double> values;
  int editorUpdates = 0;

 private:
  bool m_isInterpolated;
};

class TestPlugin : public MAudioPlugin {
 public:
  // Channels of the host, in each group of 2 or 8.
  explicit TestPlugin(int32_t channels = 2, int32_t groups = 1) {
    // Mono still gets a pair of pins, and more than two channels get eight. With 6 channels in 2
    // groups there are 16 inputs, but 8 outputs, as only the inputs have groups.
    channelsPerGroup = channels > 2 ? 8 : 2;
    for (int32_t i = 0; i < channelsPerGroup * groups; ++i) inputPins.Append("In");
    for (int32_t i = 0; i < channelsPerGroup; ++i) outputPins.Append("Out");
    SetChannelConfiguration(channels, channels);
  }
  // Pointers that Add returned are no longer valid after this. An adapter with deleteOnRemoval off
  // stays with its owner.
  ~TestPlugin() override { ClearAutomationAdapters(); }

  // The plug-in owns the new adapter. The index is rebuilt at once, because the numbers and
  // firstIndex come from it; whoever calls AddAutomationAdapter directly has to do that too.
  TestAdapter* Add(std::vector<double> values, bool interpolated = false) {
    auto* adapter = new TestAdapter(std::move(values), interpolated);
    adapter->owner = this;
    AddAutomationAdapter(adapter);
    RebuildParameterIndex();
    return adapter;
  }

  // While it is empty, Process leaves the buffers as they are.
  std::function<void(float** inputs, float** outputs, int32_t count)> effect;
  int32_t latency = 0;
  int32_t tail = -1;

 protected:
  void Process(float** inputs, float** outputs, int32_t count) override {
    if (effect) effect(inputs, outputs, count);
  }
  int32_t GetProcessingLatency() override { return latency; }
  int32_t GetTailSize() override { return tail; }
};

// A host's buffers: channel k of group g holds what the test puts there.
class TestBuffers {
 public:
  explicit TestBuffers(int32_t count) : m_count(count) {}

  // Makes the buffer at first use and returns the same one later, with its samples kept and new
  // ones at 0. The count never changes, so the pointer stays good. Channel 1 of group 1 is at
  // kGroupStride + 1, and a channel nobody asked for stays null in pointers.
  std::vector<float>& operator()(int32_t group, int32_t channel) {
    const int32_t position = group * MAudioPlugin::kGroupStride + channel;
    auto& buffer = m_buffers[position];
    buffer.resize(m_count);
    pointers[position] = buffer.data();
    return buffer;
  }

  float* pointers[MAudioPlugin::kChannelPointers] = {};

 private:
  int32_t m_count;
  std::vector<float> m_buffers[MAudioPlugin::kChannelPointers];
};
