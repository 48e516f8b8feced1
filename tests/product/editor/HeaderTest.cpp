// The bar along the bottom, and the two menus of the caption.
#include <filesystem>
#include <thread>

#include "core/text/paths.h"
#include "support/Eventually.h"
#include "support/ProductEditorTest.h"
#include "widgets/buttons/MButton.h"
#include "widgets/menus/MMenu.h"
#include "widgets/tabs/MSelector.h"
#include "widgets/values/MKnob.h"
#include "widgets/values/MTracker.h"

namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pair;

constexpr int32_t kOutputGain = OmbrellAudioEffectPlugin::OutputGain;

// Helpers for working the bar and the caption menus as a user would. They look the controls up
// anew on each call, so they still work after the editor has been rebuilt.
class Header : public ProductEditorTest {
 protected:
  MString GainText() { return TextOf(Find(Editor(), "GainOut")); }
  MSelector& Slots() { return Find<MSelector>(Editor(), "container/presets"); }
  // Hits the middle of one of eight equal cells, counted from 0: slot 1 is at 1.5 / 8 = 0.1875 of
  // the width.
  void ClickSlot(int32_t slot) { Click(Spot::Across(Slots(), (slot + 0.5) / 8, 0.5)); }
  void ClickInBar(const char* name, uint8_t keys = 0) { Click(Find(Editor(), MString("container/") + name), keys); }
  void Choose(const char* button, const char* entry) {
    Click(FindCaptionButton(Editor(), button));
    ChooseFromMenu(*this, {entry});
  }
  void SetGainWhilePlaying(uint8_t keys = 0) {
    // Plays from a second thread, because the measurement needs sound coming in while the click is
    // being handled. When the method returns, the destructor of the jthread requests the stop and
    // joins, so no sound is played beside the rest of the test.
    const std::jthread audio([&](std::stop_token stop) {
      for (; !stop.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(20)))
        Play(Sine(1000, 0.1, 4800));
    });
    ClickInBar("SetAGC", keys);
  }
  void ExpectMessage(const MString& text) {
    // Call this before the action that opens the box. The handler runs after this method has
    // returned, so it holds its own copy of the text and not the reference.
    WhenModal([=, this](MControl& box) {
      EXPECT_TRUE(ShowsText(box, text)) << Describe(box);
      Click(Find(box, "Button0"));
    });
  }
};

TEST_F(Header, SwitchesSlotsByHandAndByProgramChange) {
  Automate(kOutputGain, 0.75);
  // The new slot still has the gain at 0 dB, and the host is told of the value that the switch has
  // changed.
  ClickSlot(1);
  EXPECT_EQ(GainText(), "0.00 dB");
  EXPECT_THAT(host.automation, ElementsAre(Pair(kOutputGain, 0.5)));
  ClickInBar("AH");
  EXPECT_EQ(GainText(), "+12.00 dB");
  EXPECT_EQ(Slots().GetSelection(), 0);

  // Program 10 lies past the eight slots and is expected to end at slot 2, which is 10 less 8.
  plugin.ProcessProgramChange(0, 0, 0, 10);
  // Another thread loads it.
  EXPECT_TRUE(Eventually([&] { return Settle(), GainText() == "0.00 dB" && Slots().GetSelection() == 2; }));
}

// In a project that has just been loaded, there may be no previous one, or it is the same.
TEST_F(Header, ComparesWithAnotherSlotInAnyProject) {
  ClickSlot(1);
  const MXMLItem project = SaveState();
  ClickSlot(4);
  LoadState(project);
  // The load went back from slot 4 to slot 1. The comparison must now lead to slot 0, not to the 4
  // that was in use just before the load.
  ClickInBar("AH");
  EXPECT_EQ(Slots().GetSelection(), 0);

  HostedProduct fresh(static_cast<Desktop&>(*this));
  fresh.LoadState(project);
  Click(Find(fresh.Editor(), "container/AH"));
  EXPECT_EQ(fresh.plugin.GetPresetIndex(), 0);
}

TEST_F(Header, CopiesTheSoundButNotTheUpsampling) {
  // Pasting before anything was copied opens a box, so its answer has to be ready first.
  WhenModal([&](MControl& box) { Click(Find(box, "Button0")); });
  ClickInBar("paste");  // of nothing
  Automate(kOutputGain, 0.75);
  Find<MControlValue>(Editor(), "upsampling").EnterText("3");
  Settle();
  EXPECT_EQ(plugin.GetUpsamplingFactor(), 3);
  EXPECT_EQ(host.latencyReports, 1);
  ClickInBar("copy");

  HostedProduct other(static_cast<Desktop&>(*this));
  Click(Find(other.Editor(), "container/paste"));
  // The sound arrives and is reported to the second host, but the upsampling stays at 1 although
  // the copied instance ran at 3.
  EXPECT_EQ(TextOf(Find(other.Editor(), "GainOut")), "+12.00 dB");
  EXPECT_EQ(other.plugin.GetUpsamplingFactor(), 1);
  EXPECT_THAT(other.host.automation, ElementsAre(Pair(kOutputGain, 0.75)));
}

TEST_F(Header, ShowsALoadedState) {
  const MXMLItem fresh = SaveState();
  ClickSlot(5);
  Automate(OmbrellAudioEffectPlugin::InputGain, 0.625);
  // An input gain of 0.625 is +6 dB, which nearly doubles the sine from 0.1 to 0.2. With AGC on,
  // the level comes back to 0.1.
  EXPECT_NEAR(PlaySine(1000, 0.1), 0.2, 0.002);
  ClickInBar("AGC");
  EXPECT_NEAR(PlaySine(1000, 0.1, 2000), 0.1, 0.002);
  Choose("ChannelMode", "Mid + Side");
  Find<MControlValue>(Editor(), "upsampling").EnterText("2");
  Settle();
  const MXMLItem changed = SaveState();
  const auto shown = [&] {
    return std::vector<MString>{MString::FromInt64(Slots().GetSelection()), TextOf(Find(Editor(), "upsampling")),
                                TextOf(FindCaptionButton(Editor(), "ChannelMode")),
                                Find<MButton>(Editor(), "AGC").IsSwitched() ? "on" : "off"};
  };
  // The two states differ in all four values shown, and they are loaded one after the other, so a
  // control that misses a load keeps a wrong text.
  LoadState(fresh);
  EXPECT_THAT(shown(), ElementsAre("0", "1x", "L+R", "off"));
  LoadState(changed);
  EXPECT_THAT(shown(), ElementsAre("5", "2x", "M+S", "on"));
  SavePicture(Editor(), "header");
}

TEST_F(Header, SetsTheOutputGainFromWhatTheHostPlays) {
  Automate(OmbrellAudioEffectPlugin::InputGain, 0.625);
  SetGainWhilePlaying();
  PassTime(100);
  // The input is raised by 6 dB, so the output is lowered by as much: 0.5 - 6 / 48 = 0.375 for the
  // host.
  EXPECT_EQ(GainText(), "-6.00 dB");
  EXPECT_FALSE(Find<MButton>(Editor(), "AGC").IsSwitched());
  EXPECT_THAT(host.automation, ElementsAre(Pair(kOutputGain, DoubleNear(0.375, 0.001))));
}

TEST_F(Header, SaysThatThereIsNothingToSetTheOutputGainFrom) {
  ExpectMessage(
      "No sound comes in, so the output gain can't be measured. Please start the playback in your host and try again.");
  ClickInBar("SetAGC");
  plugin.isBypassed = true;
  // The unary plus promotes the mask to int, the type of the 0 beside it, since a braced list in a
  // loop needs a single type.
  for (const uint8_t keys : {0, +MModifierKeys}) {
    ExpectMessage("The plug-in is bypassed, so nothing can be measured. Please switch the bypass off and try again.");
    ClickInBar("SetAGC", keys);
  }
}

TEST_F(Header, LevelsThePresetsWithAllThreeKeysHeld) {
  Automate(OmbrellAudioEffectPlugin::InputGain, 0.625);
  plugin.presets.AddPreset("Loud", {});
  ASSERT_EQ(plugin.presets.GetPresetCount(), 1);
  // The preset keeps its +6 dB of input while the plug-in itself goes back to 0 dB, so the two
  // would be levelled differently.
  Automate(OmbrellAudioEffectPlugin::InputGain, 0.5);
  ExpectMessage(
      "No sound comes in, so the presets can't be levelled. Please start the playback in your host and try again.");
  ClickInBar("SetAGC", MModifierKeys);
  SetGainWhilePlaying(MModifierKeys);
  // Puts the current output gain at 0 dB, so the -6 dB seen at the end can come only from the
  // levelled preset.
  Automate(kOutputGain, 0.5);
  plugin.presets.LoadPreset(0);
  Settle();
  EXPECT_EQ(GainText(), "-6.00 dB");
}

TEST_F(Header, OffersSurroundOnlyWhenItIsActivated) {
  Automate(kOutputGain, 0.75);
  Click(FindCaptionButton(Editor(), "ChannelMode"));
  SavePicture(FindOpenMenu(*this), "channel-mode-menu");
  // This click must not choose the mode. The menu stays open after it, so the next entry is picked
  // without opening it again.
  Click(RowSpot(FindOpenMenu(*this), "Surround"));
  ChooseFromMenu(*this, {"Right"});
  // The output gain is at +12 dB, so a left channel that was still processed would give 0.398
  // instead of 0.1.
  EXPECT_NEAR(PlaySine(1000, 0.1), 0.1, 0.001) << "the left channel passes through";

  MAudioPlugin::SetSurround(true);
  Choose("ChannelMode", "Surround");
  EXPECT_EQ(TextOf(FindCaptionButton(Editor(), "ChannelMode")), "7.1");
}

TEST_F(Header, RebuildsTheEditorInAnotherMode) {
  const int32_t buttons = Editor().captionButtonList.Count();
  Click(FindCaptionButton(Editor(), "settings"));
  SavePicture(FindOpenMenu(*this), "main-menu");
  ChooseFromMenu(*this, {"Sliders"});
  SavePicture(Editor(), "frame-sliders");
  // The caption is built again with the rest, and its buttons must not pile up.
  EXPECT_EQ(Editor().captionButtonList.Count(), buttons);
  EXPECT_EQ(plugin.GetEditorMode(), 0);
  Find<MTracker>(Editor(), "GainOut").EnterText("12");
  Settle();
  EXPECT_EQ(host.LastValueOf(kOutputGain), 0.75);
  ClickSlot(1);
  EXPECT_EQ(GainText(), "0.00 dB");
}

// Which takes long, and the host may want to save.
TEST_F(Header, BuildsTheEditorWithoutALockOfThePlugIn) {
  struct Watcher : AutomationAdapter {
    explicit Watcher(MVantorelAudioEffectPlugin& watched) : plugin(watched) { isTemporary = true; }
    void ConnectEditor() override {
      for (MSynchronizer* lock : std::initializer_list<MSynchronizer*>{&plugin.GetSlotLock(), &plugin.stateLock,
                                                                       &plugin.editorLock, &plugin.processingLock}) {
        // The try is made by another thread, since one by the thread that builds the editor
        // needn't show that it holds the lock itself. Joining at once keeps the counters free of
        // races.
        std::thread([&] { ++(MTryLockGuard(lock) ? free : held); }).join();
      }
    }
    MVantorelAudioEffectPlugin& plugin;
    int32_t free = 0, held = 0;
  };
  auto& watcher = *plugin.AddAutomationAdapter(std::make_unique<Watcher>(plugin));
  Editor().SetEditorMode(0);
  // Without this check the test would also pass if ConnectEditor were never called.
  EXPECT_GT(watcher.free, 0);
  EXPECT_EQ(watcher.held, 0);
}

TEST_F(Header, KeepsDefaultsForNewInstances) {
  const MSize first = Editor().GetSize();
  const MSize larger = {first.width + 100, first.height + 50};
  plugin.hostedEditor.load()->SetSize({larger.width, larger.height});
  Automate(kOutputGain, 0.75);
  plugin.SetBypassed(true);
  ExpectMessage("Default editor size has successfuly been set.");
  Choose("settings", "Set default editor size");
  ExpectMessage("Default settings have successfuly been set.");
  Choose("settings", "Set default settings");
  {
    HostedProduct other(static_cast<Desktop&>(*this));
    EXPECT_EQ(other.Editor().GetSize(), larger);
    EXPECT_EQ(other.plugin.GetParameter(kOutputGain), 0.75);
    // The bypass was on when the defaults were stored, but a new instance must not start bypassed.
    EXPECT_FALSE(other.plugin.isBypassed);
    other.CloseEditor();
  }
  // The reset asks first and then reports, so two answers are queued in that order.
  AnswerModal("Yes");
  AnswerModal("Button0");
  Choose("settings", "Reset default editor size and style");
  EXPECT_EQ(HostedProduct(static_cast<Desktop&>(*this)).Editor().GetSize(), first);
}

TEST_F(Header, AsksBeforeItResetsAnythingUnlessThatIsSwitchedOff) {
  const auto reset = [this] {
    Click(FindCaptionButton(Find(Editor(), "Bands"), "Reset"));
    Choose("settings", "Reset default editor size and style");
  };
  Find<MControlValue>(Editor(), "gain4").EnterText("6");
  Settle();
  // One answer is for the reset of the bands, the other for that of the size and style. Both
  // resets are refused, so the gain stays at 6 dB.
  AnswerModal("No");
  AnswerModal("No");
  reset();
  EXPECT_EQ(TextOf(Find(Editor(), "gain4")), "+6.00 dB");

  MAudioPlugin::SetConfirmationEnabled(false);
  // Only the closing report is left to answer now, as neither reset asks any more.
  ExpectMessage(
      "Default editor size and style has successfuly been reverted to original settings. Please restart your host for "
      "the changes to take effect.");
  reset();
  EXPECT_EQ(TextOf(Find(Editor(), "gain4")), "0.00 dB");
}

TEST_F(Header, DoesNotReportDefaultsAsSetThatCouldNotBeWritten) {
  // Puts a directory that isn't empty where the configuration file should go, so the file can't be
  // written.
  std::filesystem::create_directories(PathToNative(MAudioPlugin::GetGlobalConfigurationPath()) + "/in the way");
  WhenModal([&](MControl& box) {
    EXPECT_FALSE(ShowsText(box, "Default settings have successfuly been set."));
    Click(Find(box, "Button0"));
  });
  Choose("settings", "Set default settings");
}

}  // namespace
