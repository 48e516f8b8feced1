// The plug-in of a TestEffect at 48 kHz in stereo. The user's files lie in a folder of its own, where a test may put
// some before it calls Create.
#pragma once

#include <algorithm>

#include "modulation/adapter/MAudioEffectPluginToAudioPluginAdapter.h"
#include "plugin/TestEffect.h"
#include "plugin/TestPlugin.h"
#include "plugin/module/library.h"
#include "support/UserFolder.h"

// Keeps what the plug-in is told.
class NotingEffect : public TestEffect {
 public:
  void Process(const MHostTimeRecord* time, float** inputs, float** outputs, int32_t count) override {
    parts.push_back(count);
    TestEffect::Process(time, inputs, outputs, count);
  }
  int32_t GetTailSize() override { return tail; }
  int32_t GetProcessingLatency() override { return latency; }

  std::vector<int32_t> parts;
  int32_t tail = 1000;
  int32_t latency = 0;
};

template <class Plugin = MAudioEffectPluginToAudioPluginAdapter>
struct TestEffectPlugin : MAudioPluginAdapter {
  ~TestEffectPlugin() { plugin.reset(); }

  void Create(MPluginFunction entry = PluginEntry<NotingEffect>) {
    plugin = std::make_unique<Plugin>();
    plugin->Initialize("Product", "Vantorel", entry, 750, 600);
    plugin->hostAdapter = this;
    plugin->SetSampleRate(48000);
    plugin->SetChannelConfiguration(2, 2);
  }
  NotingEffect& GetEffect() { return dynamic_cast<NotingEffect&>(plugin->GetEffect()); }

  // Answers the last sample of the left channel.
  float Process(int32_t count, float value = 0.25f) {
    TestBuffers block(count);
    for (const int32_t channel : {0, 1}) std::ranges::fill(block(0, channel), value);
    plugin->ProcessBlock(block.pointers, block.pointers, count, true);
    return block(0, 0).back();
  }
  void SendMidi(std::initializer_list<uint8_t> message) { plugin->ProcessMIDIEvent(0, message.begin()); }

  // --- What the host hears
  void SendAutomation(int32_t index, double value) override { automations.emplace_back(index, value); }
  void SendBypassAutomation(bool on) override { bypasses.push_back(on); }
  void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
  void ReportLatency() override { ++latencyReports; }

  std::vector<std::pair<int32_t, double>> automations;
  std::vector<bool> bypasses;
  int latencyReports = 0;

  UserFolder folder;
  MModuleUse module;
  std::unique_ptr<Plugin> plugin;
};
