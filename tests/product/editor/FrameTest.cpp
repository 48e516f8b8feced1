// The frame around the effect: its life in the host's window, its size, its caption.
#include "plugin/editor/hostKeys.h"
#include "support/ProductEditorTest.h"
#include "support/windows/zooming.h"
#include "widgets/buttons/MButton.h"
#include "widgets/scrolling/MScrollBar.h"
#include "widgets/values/MKnob.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

constexpr int32_t kOutputGain = OmbrellAudioEffectPlugin::OutputGain;

using Frame = ProductEditorTest;

// Edits made by hand go out to the host, while changes that come from the host are shown and not
// sent back.
TEST_F(Frame, ShowsTheParametersAndTellsTheHostOfEditsAlone) {
  SavePicture(Editor(), "frame");
  EXPECT_GE(Editor().GetWidth(), 750);
  EXPECT_GE(Editor().GetHeight(), 600);
  EXPECT_LT(Find(Editor(), "container").minimalSizeX, 750) << "the bar must not widen the editor";
  std::vector<MString> texts;
  for (const char* name : {"Depth", "Gain", "GainOut", "SoftSaturation", "smooth"})
    texts.push_back(TextOf(Find<MKnob>(Editor(), MString("MainPluginParameters/") + name)));
  EXPECT_THAT(texts, ElementsAre("100.0%", "0.00 dB", "0.00 dB", "0.00%", "5.0%"));

  // On a sine of 0.1, +12 dB gives 0.1 * 10^(12/20) = 0.398. The same edit reaches the host as
  // 0.75, because 0.5 stands for 0 dB and a quarter of the range for 12 dB.
  Find<MKnob>(Editor(), "GainOut").EnterText("12");
  Settle();
  EXPECT_NEAR(PlaySine(1000, 0.1), 0.398, 0.001);
  Automate(OmbrellAudioEffectPlugin::DryWet, 0.5);
  EXPECT_EQ(TextOf(Find(Editor(), "Depth")), "50.0%");
  EXPECT_THAT(host.automation, ElementsAre(Pair(kOutputGain, 0.75)));
}

TEST_F(Frame, ShowsWhatWasLoadedWhileItWasClosed) {
  Automate(kOutputGain, 0.75);
  plugin.isBypassed = true;
  const MXMLItem state = SaveState();
  // Both values are changed after saving, so what the editor shows later can come from the loaded
  // state alone.
  plugin.isBypassed = false;
  Automate(kOutputGain, 0.5);
  CloseEditor();
  EXPECT_THAT(OpenWindows(), IsEmpty());
  EXPECT_FALSE(Effect().processInfo->isEditorOpen);

  LoadState(state);
  OpenEditor();
  EXPECT_TRUE(Effect().processInfo->isEditorOpen);
  EXPECT_EQ(TextOf(Find(Editor(), "GainOut")), "+12.00 dB");
  // The click toggles the bypass, so a report of false proves that the loaded state had switched
  // it on.
  Click(FindCaptionButton(Editor(), "Bypass"));
  EXPECT_THAT(host.bypasses, ElementsAre(false));
}

// Nobody would end the edits any more.
TEST_F(Frame, LetsGoWhenItClosesUnderTheHand) {
  struct : RecordingHost {
    void HoldEdits(bool isHandOn) override { hands.push_back(isHandOn); }
    std::vector<bool> hands;
  } hand;
  // The adapter is a local of this test, so the plug-in must get its old one back before the test
  // ends and the local is destroyed.
  plugin.hostAdapter = &hand;
  Press(Find(Editor(), "GainOut"));
  EXPECT_THAT(hand.hands, ElementsAre(true));
  // The mouse button is still down here and is released only afterwards, so the false has to come
  // from the closing itself.
  CloseEditor();
  EXPECT_THAT(hand.hands, ElementsAre(true, false));
  Release();
  plugin.hostAdapter = &host;
}

TEST_F(Frame, FollowsTheBypassOfTheHost) {
  plugin.isBypassed = true;
  // The flag was set without the editor's help. The button catches up as time passes, and the host
  // isn't told of its own change.
  PassTime(100);
  EXPECT_TRUE(dynamic_cast<MButton&>(FindCaptionButton(Editor(), "Bypass")).IsSwitched());
  EXPECT_THAT(host.bypasses, IsEmpty());
}

TEST_F(Frame, TellsTheHostOnlyOfSizesThatItDoesNotKnow) {
  const MSize first = Editor().GetSize();
  MHostedEditor& hosted = *plugin.hostedEditor;
  hosted.SetSize({first.width + 40, first.height + 30});
  PassTime(100);
  EXPECT_THAT(host.sizes, IsEmpty());
  // The first size was taken as it came, so nothing was reported. This one isn't accepted, and the
  // editor answers with the size it opened with.
  hosted.SetSize({100, 100});
  EXPECT_THAT(host.sizes, ElementsAre(first));
  // A drag that starts two pixels inside the lower right corner merely asks the host for a size.
  // The editor keeps its own until SetSize is called with the new one, as happens below.
  DragBy({Editor(), first.width - 2, first.height - 2}, 60, 20);
  EXPECT_NEAR(host.sizes.back().width, first.width + 60, 2);
  EXPECT_EQ(Editor().GetSize(), first) << "the host's window is to grow first";
  const MSize wanted = host.sizes.back();
  hosted.SetSize({wanted.width, wanted.height});
  EXPECT_EQ(Editor().GetSize(), wanted);
}

// Ardour's take up to 75 rows, and more on a finer screen.
TEST_F(Frame, LeavesRoomOnTheScreenForTheBarsOfTheHost) {
  constexpr struct {
    MSize screen;
    double zoom;
  } kPlaces[] = {{{1366, 768}, 1}, {{1920, 1080}, 1.5}};
  for (const auto& [screen, zoom] : kPlaces) {
    GetBackend().monitors = {{0, 0, screen.width, screen.height}};
    ZoomStyle(*this, zoom);
    PassTime(1000);
    // The reserve grows with the zoom: 768 - 75 leaves 693 rows at zoom 1, and 1080 - 112.5 leaves
    // 967.5 at 1.5.
    EXPECT_LE(Editor().GetHeight() + 75 * zoom, screen.height);
    const MControl& lastRow = Find(Editor(), "container/Morph");
    EXPECT_EQ(lastRow.visibleRect.Height(), lastRow.GetHeight()) << "it needn't scroll";
  }
}

TEST_F(Frame, ScrollsOnALowScreenWhenPanelsLeaveTheGraphNoRoom) {
  GetBackend().monitors = {{0, 0, 1366, 768}};
  // Bands starts unfolded. It is folded here and unfolded again in the loop, after the zoom has
  // changed, so that both panels end up open on the low screen.
  Find(Editor(), "Bands").OnCollapseButton();
  ZoomStyle(*this, 1.5);
  for (const char* panel : {"Bands", "AutoEqualizer"}) Find(Editor(), panel).OnCollapseButton();
  Settle();
  EXPECT_GE(Find(Editor(), "Equalizer/Graph").GetHeight(), 225);
  const MControl& unfolded = Find(Editor(), "AutoEqualizer");
  EXPECT_EQ(unfolded.visibleRect.Height(), unfolded.GetHeight());
}

TEST_F(Frame, KeepsTheButtonInSightThatUnfoldsAPanelLargerThanTheView) {
  Click(FindCaptionButton(Editor(), "settings"));
  ChooseFromMenu(*this, {"Knobs"});
  GetBackend().monitors = {{0, 0, 1280, 720}};
  ZoomStyle(*this, 2.5);
  PassTime(1100);
  for (const char* name : {"AutoEqualizer", "Bands"}) {
    // Both rounds start alike, with the two panels folded and the view scrolled to its far end, so
    // the second doesn't depend on what the first left behind.
    for (const char* panel : {"AutoEqualizer", "Bands"}) Find(Editor(), panel).SetCollapsed(true);
    for (const char* bar : {"hscrollbar", "vscrollbar"}) Find<MScrollBar>(Editor(), bar).ToEnd(true);
    Settle();
    MControl& button = Find(Editor(), MString(name) + "/Collapse");
    Click(button);
    EXPECT_EQ(button.visibleRect, button.GetOwnRect()) << name;
  }
}

TEST_F(Frame, TakesItsMenuAlongWhenItCloses) {
  Click(FindCaptionButton(Editor(), "settings"));
  // The menu is still open here. It has to go with the editor and must not return with it, hence
  // the editor alone in the last list.
  CloseEditor();
  EXPECT_THAT(OpenWindows(), IsEmpty());
  OpenEditor();
  EXPECT_THAT(OpenWindows(), ElementsAre(&Editor()));
}

TEST_F(Frame, BringsItsWindowsBackButNotThoseOfModulators) {
  Click(Spot::Across(Find(Editor(), "lfo0"), 0.5, 0.1));
  ASSERT_TRUE(IsOpen("ModulatorEditor1"));
  Click(FindCaptionButton(Editor(), "settings"));
  ChooseFromMenu(*this, {"Settings"});
  ASSERT_TRUE(IsOpen("Settings"));
  CloseEditor();
  EXPECT_THAT(OpenWindows(), IsEmpty());
  OpenEditor();
  EXPECT_TRUE(IsOpen("Settings"));
  EXPECT_FALSE(IsOpen("ModulatorEditor1"));
}

TEST_F(Frame, LetsADialogBeAnsweredWhileAnotherInstanceAsksToo) {
  HostedProduct other(static_cast<Desktop&>(*this));
  other.CloseEditor();
  other.plugin.CreateEditor();
  other.plugin.hostedEditor.load()->Attach(GetBackend().CreateHostWindow({1000, 20, 1800, 800}));
  // Each handler has to be in place before the click that opens its dialog. The last click of the
  // test opens the first dialog, and the click in the other editor, made while that one is open,
  // opens the second. The first is then cancelled from inside the second's handler, so they end in
  // the order they came and not in reverse.
  WhenModal([&](MControl& first) {
    Drag({first, 60, 12}, {first, -440, 12});
    WhenModal([&](MControl& second) {
      Click(FindByText(first, "Cancel"));
      EXPECT_FALSE(first.IsWindowVisible());
      EXPECT_TRUE(second.IsWindowVisible());
      Click(FindByText(second, "Cancel"));
    });
    Click(Find(other.Editor(), "container/Morph"));
  });
  Click(Find(Editor(), "container/Morph"));
}

TEST_F(WindowTest, KeysOfTheHostBecomeCharactersAndKeys) {
  struct Listener : MControl {
    using MControl::MControl;
    bool ProcessEvent(const MSystemEvent& event) override {
      if (event.IsKeyboard())
        heard.emplace_back(event.type, event.type == MSystemEvent::Character ? event.character : event.key);
      return event.IsKeyboard();
    }
    std::vector<std::pair<int32_t, int32_t>> heard;
  };
  MWindow& window = MakeWindow();
  auto& listener = window.AddClient<Listener>("listener");
  Open(window);
  listener.SetFocus();
  constexpr int32_t kTyped = MSystemEvent::Character, kDown = MSystemEvent::KeyDown, kUp = MSystemEvent::KeyUp;
  // A shifted letter gives its character and then its key, while a released letter gives the key
  // alone. The shifted 1 arrives only as the character it types, and the release of key 7, the
  // space, gives nothing.
  const struct {
    bool shift, down;
    int32_t key, character;
    std::vector<std::pair<int32_t, int32_t>> heard;
  } cases[] = {
      {false, true, 11, 0, {{kDown, VK_LEFT}}},
      {false, true, 7, 0, {{kTyped, ' '}}},
      {false, false, 7, 0, {}},
      {false, false, 0, 'a', {{kUp, 'A'}}},
      {false, true, 0, 0xE9, {{kTyped, 0xE9}}},
      {true, true, 0, 'a', {{kTyped, 'A'}, {kDown, 'A'}}},
      {true, true, 0, '1', {{kTyped, '!'}}},
  };
  for (const auto& [shift, down, key, character, heard] : cases) {
    // ProcessVSTKeyDown has no argument for shift, so the modifier is set by this mouse move. A
    // move with 0 clears it again for the next case.
    MoveMouse(window, shift ? MModifierShift : 0);
    listener.heard.clear();
    EXPECT_EQ(ProcessVSTKeyDown(down, key, character, window), !heard.empty());
    EXPECT_EQ(listener.heard, heard) << key << " " << character;
  }
}

}  // namespace
