/*
 * The tests open the settings window from the main menu, click its boxes, and compare the result
 * with the fields of the plugin, the global configuration and the sound that comes out. Some add a
 * second product on the same desktop, to see which choices reach other instances, or a local
 * server that plays the part of the web service. Controls are looked up by name at each use, so
 * the window has to be open by then. A handler for a modal window is set before the click that
 * opens that window.
 */
#include <filesystem>

#include "MenuTest.h"
#include "core/text/paths.h"
#include "io/files/MFile.h"
#include "plugin/module/MModule.h"
#include "support/LoopbackServer.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/lists/MListBox.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Settings : public MenuTest {
 protected:
  // The flag is global and outlives the fixture, so a test that ticks the box would otherwise
  // change the tests after it.
  ~Settings() override { g_TabletMode = false; }

  MControl& Window() { return FindWindow("Settings"); }
  MCheckBox& Box(const char* name) { return Find<MCheckBox>(Window(), name); }
  // The names come in the order in which the controls are found. ElementsAre checks that order
  // too, so the expected lists must follow it.
  std::vector<MString> Ticked() {
    std::vector<MString> names;
    for (MCheckBox* box : FindAll<MCheckBox>(Window())) {
      if (box->IsChecked()) names.push_back(box->name);
    }
    return names;
  }
};

TEST_F(Settings, ScrollsOnALowScreen) {
  // This must be set before the window opens, as its place and height are checked against these
  // 740 pixels.
  GetBackend().monitors = {{0, 0, 1366, 740}};
  Choose("Settings");
  SavePicture(Window(), "settings-low");
  EXPECT_GE(Window().GetScreenPosition().y, 0);
  EXPECT_LE(Window().GetScreenPosition().y + Window().GetHeight(), 740);
  Wheel(Box("mode0"), -30);
  SavePicture(Window(), "settings-low-scrolled");
  // The largest block becomes 1 only if this click lands on the box, which shows that scrolling
  // has brought it within reach.
  Click(Box("block1"));
  EXPECT_EQ(plugin.GetLargestModulatedBlock(), 1);
}

TEST_F(Settings, ShowsThePluginAndNotWhatItShowedLastTime) {
  const MXMLItem fresh = SaveState();
  Choose("Settings");
  SavePicture(Window(), "settings");
  EXPECT_THAT(Ticked(), ElementsAre("showconfirmations", "hqupsampling", "mode0", "block256"));
  // One click takes the tick from hqupsampling. The mode2 box replaces mode0 and stays ticked at
  // its second click, block1 replaces block256, and the click on mode7 leaves mode2 chosen.
  for (const char* name : {"hqupsampling", "mode2", "mode2", "block1", "mode7"}) Click(Box(name));
  EXPECT_THAT(Ticked(), ElementsAre("showconfirmations", "mode2", "block1"));
  EXPECT_EQ(TextOf(FindCaptionButton(Editor(), "ChannelMode")), "R");
  EXPECT_EQ(plugin.GetLargestModulatedBlock(), 1);
  EXPECT_FALSE(plugin.highQualityUpsampling);
  EXPECT_FALSE(ShowsText(Window(), "Surround settings"));
  PressKey(VK_ESCAPE);

  LoadState(fresh);
  // No box stands for 64, so the list below has no block in it. A tick left from the last opening
  // would show up there.
  plugin.SetLargestModulatedBlock(64);
  Choose("Settings");
  EXPECT_THAT(Ticked(), ElementsAre("showconfirmations", "hqupsampling", "mode0"));
  CloseEditor();
  EXPECT_TRUE(OpenWindows().empty());
}

TEST_F(Settings, HoldForNewInstances) {
  Choose("Settings");
  Click(Box("showconfirmations"));
  // The answer is prepared first, because the message comes up during the next click.
  AnswerModal("Button0");
  Click(Box("automationcompatibilitymode"));
  Click(Box("TabletMode"));
  // This checks the flag and clears it at once, so the true value seen below can only come from
  // making the other instance.
  EXPECT_TRUE(std::exchange(g_TabletMode, false));

  HostedProduct other(static_cast<Desktop&>(*this));
  EXPECT_TRUE(other.plugin.automationCompatibilityMode);
  EXPECT_TRUE(g_TabletMode);
  EXPECT_FALSE(MAudioPlugin::GetConfirmationEnabled());
}

TEST_F(Settings, TheExchangeFollowsWhatAnotherInstanceHasChosen) {
  MAudioPlugin::SetConfigurationAttribute("WebHost", "example.com");
  HostedProduct other(static_cast<Desktop&>(*this));
  other.Editor().SetOnlineExchange(true);
  other.CloseEditor();
  Choose("Settings");
  // Nobody has clicked this box yet. Its tick comes from the choice made in the other instance.
  EXPECT_TRUE(Box("enableonlinepresetexchange").IsChecked());
  Click(Box("enableonlinepresetexchange"));
  other.OpenEditor();
  EXPECT_TRUE(other.plugin.presets.exchangeAddress.IsEmpty());
}

TEST_F(Settings, ABoxGoesBackWhenItsSettingCannotBeWritten) {
  const auto click = [this](const char* box) {
    WhenModal([&](MControl& message) {
      EXPECT_EQ(message.GetTitle(), "Error");
      Click(Find(message, "Button0"));
    });
    Click(Box(box));
    EXPECT_FALSE(Box(box).IsChecked());
  };
  // The path of the configuration file becomes a folder with something in it, so the file can
  // neither be written there nor simply take the folder's place.
  std::filesystem::create_directories(PathToNative(MAudioPlugin::GetGlobalConfigurationPath()) + "/in the way");
  Choose("Settings");
  click("automationcompatibilitymode");
  EXPECT_FALSE(plugin.automationCompatibilityMode);
  click("enableonlinepresetexchange");  // there is no address
}

TEST_F(Settings, ExchangesPresetsWhenAskedAndTellsWhatCameOfIt) {
  const std::string offer = R"(<r><preset name="Gift" ExchangeIndex="1"/></r>)";
  MXMLItem digits;
  digits.SetBinaryValue(offer.data(), static_cast<int32_t>(offer.size()), true);
  std::string reply = "HTTP/1.0 200 OK\r\n\r\n";
  // The offer travels as the text that SetBinaryValue makes of its bytes, copied character by
  // character after the empty line that ends the headers.
  for (int32_t i = 0; i < digits.text.Length(); ++i) reply += static_cast<char>(digits.text[i]);
  // One reply for each click below. The same offer comes twice, so the second time its preset is
  // no longer new.
  LoopbackServer server({reply, reply, "HTTP/1.0 500 Broken\n\n"});
  MAudioPlugin::SetConfigurationAttribute("WebHost", "127.0.0.1:" + MString::FromInt64(server.port));
  Choose("Settings");
  for (const char* message : {"1 presets have been added.",
                              "There are no new presets available. Note that presets are managed by our "
                              "administrators and this is done usually once a week.",
                              "Could not access the preset exchange server."}) {
    ExpectMessage(message);
    Click(Find(Window(), "onlinepresetexchangenow"));
  }
  EXPECT_THAT(server.GetRequests(), testing::Each(HasSubstr("/monlinepresetexchange.php")));

  // Exchanging by hand leaves the address empty. Only the box fills it, and a second click empties
  // it again.
  EXPECT_EQ(plugin.presets.exchangeAddress, "");
  Click(Box("enableonlinepresetexchange"));
  EXPECT_FALSE(plugin.presets.exchangeAddress.IsEmpty());
  Click(Box("enableonlinepresetexchange"));
  EXPECT_EQ(plugin.presets.exchangeAddress, "");
}

TEST_F(Settings, LeavesSurroundChannelsUnprocessed) {
  Choose("Settings");
  AnswerModal("Button0");
  Click(Box("SurroundActivated"));
  Click(Find(Window(), "Close"));
  Automate(OmbrellAudioEffectPlugin::OutputGain, 0.75);
  Choose("Settings");
  Click(Box("mode7"));
  // With this gain 0.1 comes out as 0.398, about 3.98 times as much or 12 dB, so a processed
  // channel is easy to tell from one that passes at 0.1.
  EXPECT_NEAR(PlaySine(1000, 0.1), 0.398, 0.001);
  WhenModal([&](MControl& window) {
    Click(Find(window, "check1"));
    SavePicture(window, "surround-settings");
    PressKey(VK_ESCAPE);
  });
  Click(Find(Window(), "SurroundSettings"));
  EXPECT_NEAR(PlaySine(1000, 0.1), 0.1, 0.001);
}

TEST_F(Settings, TheMenuOpensTheMIDISettingsAndTheStyle) {
  Choose("MIDI settings");
  ASSERT_EQ(OpenWindows().size(), 2u);
  SavePicture(TopWindow(), "menu-midi");
  TopWindow().Close(MModalValue::Cancel);
  Settle();

  // A style is picked and then cancelled, which must not write the file. The same window closed
  // with ok must.
  WhenModal([&](MControl& window) {
    SavePicture(window, "menu-style");
    Click(RowSpot(Find<MStringListBox>(window, "styles"), "Default (light)"));
    Click(Find(window, "cancel"));
  });
  Choose("Style");
  const MString file = CombinePath(g_Module->GetDataPath(), "Style.cfg");
  EXPECT_FALSE(PathExists(file));
  AnswerModal("ok");
  Choose("Style");
  EXPECT_TRUE(PathExists(file));
}

TEST_F(Settings, TheOpenEditorFollowsTheChosenStyle) {
  // The light style goes first, so that the second round has to turn an editor that is already
  // light dark again.
  for (const auto& [name, isLight] : {std::pair{"Default (light)", true}, {"Default", false}}) {
    WhenModal([&, style = name](MControl& window) {
      Click(RowSpot(Find<MStringListBox>(window, "styles"), style));
      Click(Find(window, "ok"));
    });
    Choose("Style");
    EXPECT_EQ(PixelAt({Editor(), 3, 100}).green > 128, isLight) << name;
    SavePicture(Editor(), isLight ? "switched-light" : "switched-dark");
  }
}

}  // namespace
