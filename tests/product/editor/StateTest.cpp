// What a state gives back, and what it holds when the host saves at any moment.
#include <chrono>
#include <random>
#include <thread>

#include "modulation/editor/ModulationEditorTest.h"
#include "support/seed.h"

namespace {

class State : public ModulationEditorTest {
 protected:
  // One value for each parameter, at the parameter's index, so that two such lists can be compared
  // place by place.
  std::vector<double> GetValues() {
    std::vector<double> values(plugin.GetParameterCount());
    for (size_t i = 0; i < values.size(); ++i) values[i] = plugin.GetParameter(static_cast<int32_t>(i));
    return values;
  }
  void DrawValues() {
    for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
      plugin.SetParameter(i, std::uniform_real_distribution<>(0, 1)(m_random), false);
    }
  }

  // Members are initialised in the order of their declaration, so the seed must stand before the
  // generator that is made from it. Tests that draw put it in their trace, so that a failing run
  // can be repeated.
  const uint32_t m_seed = GetSeed();
  std::mt19937 m_random{m_seed};
};

TEST_F(State, GivesBackEveryParameter) {
  SCOPED_TRACE(m_seed);
  // The first round saves the values of an untouched plugin, the second one random values.
  for (const bool isNew : {true, false}) {
    if (!isNew) DrawValues();
    const std::vector<double> values = GetValues();
    const MXMLItem state = SaveState();
    // This moves the values away from the saved ones. Without it a LoadState that did nothing
    // would pass.
    DrawValues();
    LoadState(state);
    for (size_t i = 0; i < values.size(); ++i) {
      const auto index = static_cast<int32_t>(i);
      EXPECT_NEAR(plugin.GetParameter(index), values[i], 1e-5) << Utf8(plugin.GetParameterID(index));
    }
  }
}

// Editors offer more than hosts have.
TEST_F(State, KeepsWhatAHostMerelyWritesBack) {
  MLFO& modulator = Modulator();
  // These two are set directly and not through their parameters, so they can hold values that the
  // parameters would not give back.
  modulator.follower.rmsLength.continuous.value = 0.05;
  modulator.envelope.adsr.settings.release = 20;
  for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
    // The value goes back as a float, so it may differ slightly from the double that was read. It
    // must still count as unchanged, for both settings are compared exactly below.
    plugin.SetParameter(i, static_cast<float>(plugin.GetParameter(i)), false);
  }
  EXPECT_EQ(modulator.follower.rmsLength.GetValue(), 0.05);
  EXPECT_EQ(modulator.envelope.adsr.settings.release, 20);
}

TEST_F(State, HoldsTheNumberOfAPresetTogetherWithItsSettings) {
  // The gain ends at 0.6, which no other preset has. Loading preset 2 therefore changes it and
  // makes the plugin call the host, without which no save would start.
  for (const double gain : {0.7, 0.8, 0.9, 0.6}) {
    Automate(OutputGainIndex(), gain);
    plugin.presets.AddPreset("Preset");
  }
  // It saves on another thread while it is told of the first change, in the middle of the step.
  struct SavingHost : RecordingHost {
    void SendAutomation(int32_t, double) override {
      // Only the first change starts a save. Assigning to a thread that is still joinable would
      // end the program.
      if (thread.joinable()) return;
      thread = std::thread([this] { index = product.SaveState().GetAttributeDefault("CurrentPresetIndex", ""); });
      // The pause lets the other thread get into its save while the preset is still being loaded.
      // Joining here could hang, should the save have to wait for the load to end.
      std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    explicit SavingHost(HostedProduct& saved) : product(saved) {}
    HostedProduct& product;
    std::thread thread;
    MString index;
  } saving(*this);
  plugin.hostAdapter = &saving;
  plugin.presets.LoadPreset(2);
  // The plugin holds a mere pointer to the saving host, which ends with this test, so the usual
  // host has to be put back.
  plugin.hostAdapter = &host;
  ASSERT_TRUE(saving.thread.joinable());
  saving.thread.join();
  EXPECT_EQ(saving.index, "2");
}

// It may be recording, and each value that it hears is an edit.
TEST_F(State, TellsTheHostEachValueThatACommandChangesAndNoOther) {
  SCOPED_TRACE(m_seed);
  // Up to 50 random changes. A parameter can be drawn more than once.
  const auto drawSome = [&] {
    for (int32_t i = 0; i < 50; ++i) {
      const int32_t parameter = m_random() % plugin.GetParameterCount();
      if (!plugin.IsParameterRandomizable(parameter)) continue;  // these would load a preset, or move others
      plugin.SetParameter(parameter, std::uniform_real_distribution<>(0, 1)(m_random), false);
    }
  };
  for (int32_t i = 1; i <= 3; ++i) {
    drawSome();
    plugin.presets.AddPreset("Preset");
    plugin.SelectPreset(i);
  }
  // The copy is taken now, and each round draws new settings before its command, so that pasting
  // has something to change.
  Click(Find(Editor(), "container/copy"));
  const std::pair<const char*, std::function<void()>> commands[] = {
      {"the slot before", [&] { Click(Find(Editor(), "container/AH")); }},
      {"another slot", [&] { plugin.SelectPreset((plugin.GetPresetIndex() + 1) % 3); }},
      {"a preset", [&] { plugin.presets.StepPreset(1); }},
      {"a mix of presets", [&] { plugin.GenerateRandomSettingsSmart(); }},
      {"random settings", [&] { plugin.GenerateRandomSettings(0.1); }},
      {"a copy", [&] { Click(Find(Editor(), "container/paste")); }},
  };
  for (const auto& [name, command] : commands) {
    for (int32_t round = 0; round < 5; ++round) {
      SCOPED_TRACE(name);
      drawSome();
      const std::vector<double> before = GetValues();
      // Cleared after the draws and right before the command, so that only what the command tells
      // is compared.
      host.automation.clear();
      command();
      const std::vector<double> now = GetValues();
      std::vector<std::pair<int32_t, double>> changes;
      for (size_t i = 0; i < now.size(); ++i) {
        // The changes are listed by rising index with their final values. As the lists must be
        // equal, the host has to hear each changed parameter exactly once and in that order.
        if (std::fabs(now[i] - before[i]) >= 1e-7) changes.emplace_back(i, now[i]);
      }
      EXPECT_EQ(host.automation, changes);
    }
  }
}

// Whichever handler has done it, and also what a menu or a key has led to.
TEST_F(State, TellsTheHostOfWhateverTheUserChanges) {
  const auto expectTold = [&](const char* id) {
    const int32_t parameter = plugin.FindParameterByID(id);
    EXPECT_EQ(host.LastValueOf(parameter), plugin.GetParameter(parameter)) << id;
  };
  Click(Find(Editor(), "enable0"));
  expectTold("LFO 1 - Enabled");
  MControl& window = OpenWindowOf("lfo0");
  RightClick(Find(window, "Viewer"));
  ChooseFromMenu(*this, {"Rectangle"});
  expectTold("LFO 1 - Shape - Shape");
  // The test switches the modulator off without any user action. The key that follows must not
  // pass this off as something the user did.
  Modulator().SetEnabled(false);
  host.automation.clear();
  PressKey(VK_TAB);
  EXPECT_TRUE(host.automation.empty()) << "only the test did that";
}

// The random sound is only a means.
TEST_F(State, TellsTheHostOfNoSoundThatABankIsDrawnFrom) {
  for (const double gain : {0.2, 0.4, 0.6, 0.8}) {
    Automate(OutputGainIndex(), gain);
    plugin.presets.AddPreset("Preset");
  }
  MMultiParameter& multiParameter = MultiParameter();
  multiParameter.mode = MMultiParameterMode::Banks;
  multiParameter.ChooseParameter(0, plugin.FindParameterByID("Soft saturation"));
  const std::vector<double> values = GetValues();
  host.automation.clear();
  multiParameter.RandomizeBank(2);
  // A value of one of the random sounds would differ from what the plugin holds in the end.
  for (const auto& [index, value] : host.automation) EXPECT_EQ(value, plugin.GetParameter(index));
  const std::vector<double> now = GetValues();
  for (size_t i = 0; i < values.size(); ++i) {
    const auto index = static_cast<int32_t>(i);
    // The multiparameter's own value may move. All others must be back where they were, but for
    // rounding.
    if (index == multiParameter.value.adapter->firstIndex) continue;
    EXPECT_NEAR(now[i], values[i], 1e-5) << Utf8(plugin.GetParameterID(index));
  }
}

}  // namespace
