// The plug-in's own presets, with no editor open.
#include <gmock/gmock.h>

#include "plugin/hosts/Hosts.h"
#include "presets/presetItems.h"
#include "product/MVantorelAudioEffectPlugin.h"
#include "product/OmbrellAudioEffectPlugin.h"
#include "support/ByteStream.h"
#include "support/Eventually.h"
#include "support/Sound.h"
#include "support/UserFolder.h"
#include "support/print.h"

namespace {

// Writes a library of three presets into the user's folder before the plug-in starts, then uses it
// in two ways. One test drives the loaded module as a host: it turns a trigger, waits until
// another thread has loaded the next preset, and looks for it in the state, the parameter's text
// and the automations. The other one works on the plug-in object itself, plays a tone through a
// preset and reads which gain is stored afterwards.
constexpr int kOutputGain = OmbrellAudioEffectPlugin::OutputGain;

class PresetLibrary : public testing::Test {
 protected:
  PresetLibrary() {
    std::string presets;
    // All three carry the index 2. The first step must still report 1, so an index taken from the
    // preset itself would be noticed.
    for (const std::string gain : {"-6", "3", "12"}) {
      presets += "<preset name=\"" + gain + "\" parameterGainOut=\"" + gain + "\" CurrentPresetIndex=\"2\"/>";
    }
    m_folder.Write("Vantorel/Tessivarpresets.xml", "<Tessivarpresets>" + presets + "</Tessivarpresets>");
  }

  UserFolder m_folder;
};

TEST_F(PresetLibrary, IsSteppedThroughByAHostsTrigger) {
  LoadedModule module;
  Vst2Instance host(module);
  const auto getIndex = [&] {
    ByteStream stream(host.GetState());
    MXMLItem state;
    state.LoadFromCompressedOrPlainStream(stream);
    return state.GetAttributeDefault("CurrentPresetIndex", "");
  };
  const int trigger = host.Find("Preset trigger - next");
  const std::pair<const char*, const char*> steps[] = {{"1", "+3.00 dB"}, {"2", "+12.00 dB"}, {"0", "-6.00 dB"}};
  for (const auto& [index, gain] : steps) {
    {
      // What was heard in an earlier step must not count for this one.
      const std::lock_guard guard(host.mutex);
      host.automations.clear();
    }
    // The 0 comes first, so that the 1 after it is a change in each round.
    for (const double value : {0, 1}) {
      host.Set(trigger, value);
      // A block that meets the end of the last load is silent, and doesn't look at the trigger.
      ASSERT_TRUE(Eventually([&] { return host.ProcessConstant(0.1f, 512)[0] != 0; }));
    }
    ASSERT_EQ(Eventually(getIndex, MString(index)), index);  // another thread loads it
    EXPECT_EQ(host.GetText(kOutputGain), gain);
    EXPECT_TRUE(Eventually([&] { return host.HasHeard(kOutputGain, host.Get(kOutputGain)); }));
  }
}

TEST_F(PresetLibrary, IsLeveledOnlyWhileTheHostPlays) {
  const auto plugin = std::make_unique<MVantorelAudioEffectPlugin>();
  plugin->Initialize("Tessivar", "Vantorel", PluginEntry<OmbrellAudioEffectPlugin>, 750, 600);
  plugin->SetChannelConfiguration(2, 2);
  plugin->SetSampleRate(kRate);
  plugin->StartProcessing();
  const auto play = [&] {
    for (int i = 0; i < 50; ++i) {
      // Made anew for each block, as the output is written over the input.
      std::vector<float> left = Sine(1000, 0.1, 4800), right = left;
      float* channels[MAudioPlugin::kChannelPointers] = {left.data(), right.data()};
      plugin->ProcessBlock(channels, channels, 4800, true);
    }
  };
  const auto storedGain = [&](int32_t index) {
    MXMLItem settings;
    DecompressPresetItem(*plugin->presets.library.Read().GetSubItems()[index], settings);
    return MString::ToDouble(settings.GetAttributeDefault("parameterGainOut", "0"));
  };

  ASSERT_EQ(plugin->BeginLevelingPresets(), 3);
  // Nothing is played, so there is no level to go by and the gain stays at -6.
  EXPECT_FALSE(plugin->LevelPreset(0, [] {}));
  EXPECT_EQ(storedGain(0), -6);
  EXPECT_TRUE(plugin->LevelPreset(2, play));
  EXPECT_NEAR(storedGain(2), 0, 0.2);
  // The presets have the numbers 0 to 2, so 3 is past the end.
  EXPECT_FALSE(plugin->LevelPreset(3, play));
}

}  // namespace
