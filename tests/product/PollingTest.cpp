// A host that asks for all values on one thread, while another one replaces them. Mostly for the thread sanitizer.
#include <gtest/gtest.h>

#include <future>

#include "modulation/TestEffectPlugin.h"
#include "product/MABCDMorph.h"
#include "product/MVantorelAudioEffectPlugin.h"
#include "product/OmbrellAudioEffectPlugin.h"
#include "support/PollParameter.h"

namespace {

using namespace std::chrono_literals;

class Polling : public testing::Test {
 protected:
  Polling() { m_host.Create(PluginEntry<OmbrellAudioEffectPlugin>); }

  MVantorelAudioEffectPlugin& Plugin() { return *m_host.plugin; }
  // The future comes from std::async, so its destructor waits until the poller has read the last
  // parameter.
  std::future<void> PollAll() {
    return std::async(std::launch::async, [this] {
      for (int32_t i = 0; i < Plugin().GetParameterCount(); ++i) PollParameter(Plugin(), i);
    });
  }
  MXMLItem Save() {
    MXMLItem state("settings");
    MXMLExchange exchange{true, &state};
    Plugin().Store(exchange);
    return state;
  }
  void Load(MXMLItem& state) {
    MXMLExchange exchange{false, &state};
    Plugin().Store(exchange);
  }
  // What drives nothing is not stored.
  void UseEverything() {
    // Comes before the targets are added, so the records are already set when they begin to drive
    // something.
    for (int32_t i = 0; i < Plugin().GetParameterCount(); ++i) Plugin().SetParameter(i, 0.6, false);
    for (MLFO& modulator : Plugin().modulation.modulators) modulator.AddTarget(1, 40);
    for (MMultiParameter& multiParameter : Plugin().modulation.multiParameters) multiParameter.AddTarget(1, 41);
    Plugin().SetUpsamplingFactor(2);
  }

  TestEffectPlugin<MVantorelAudioEffectPlugin> m_host;
};

// The poller takes no lock, so the sanitizer sees a race also where the two threads happen not to meet.
TEST_F(Polling, GoesOnWhileSettingsAreReplaced) {
  // Taken before anything is in use, so that loading it removes what the busy state brings.
  MXMLItem plain = Save();
  UseEverything();
  MXMLItem busy = Save();
  MVantorelAudioEffectPlugin& plugin = Plugin();
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"a state that resets", [&] { Load(plain); }},
      {"a state with everything", [&] { Load(busy); }},
      {"a preset", [&] { plugin.LoadPreset(busy); }},
      {"morphing", [&] { MABCDMorph(plugin).ApplyMorph(); }},
      {"another slot", [&] { plugin.SelectPreset(1); }},
      {"random settings", [&] { plugin.GenerateRandomSettings(1); }},
      {"random modulators", [&] { plugin.modulation.RandomizeModulators(); }},
      {"moved multiparameters", [&] { plugin.modulation.MoveMultiParameter(0, 3); }},
  };
  for (const auto& [name, change] : changes) {
    SCOPED_TRACE(name);
    // Lives for one round only: its end waits for the poller, so a change never meets the poller
    // of the one before.
    const std::future<void> poller = PollAll();
    change();
  }
}

TEST_F(Polling, DoesNotWaitForALoad) {
  UseEverything();
  // Declared before the locks and thus destroyed after them. If the poller did wait for one, the
  // test would fail after 30 seconds instead of hanging.
  std::future<void> poller;
  // Stands for a load that is under way and doesn't end while the poller reads.
  const MStateChange loading(Plugin());
  const MLockGuard modulators(&Plugin().modulatorLock), multiParameters(&Plugin().multiParameterLock);
  poller = PollAll();
  EXPECT_EQ(poller.wait_for(30s), std::future_status::ready);
}

}  // namespace
