/*
 * Drives the window that blends presets by dragging, through the editor and with a host that
 * records what it is told. WhenModal() sets down what happens in a modal window, so it comes
 * before Morph(), which opens the window; the checks of the result follow. A second WhenModal() or
 * AnswerModal() serves the question that can come after OK. The output gain is the one value that
 * differs between the slots, so it shows where the blend is.
 */
#include "support/ProductEditorTest.h"
#include "widgets/tabs/MSelector.h"

namespace {

constexpr int32_t kOutputGain = OmbrellAudioEffectPlugin::OutputGain;

// B holds +12 dB, all others 0 dB; A is selected.
class Morphing : public ProductEditorTest {
 protected:
  Morphing() {
    Select(1);
    Automate(kOutputGain, 0.75);
    Select(0);
    // The setup has reported values too, and they would count as the window's.
    host.automation.clear();
  }

  void Select(int32_t slot) {
    plugin.SelectPreset(slot);
    Settle();
  }
  MString GainText() { return TextOf(Find(Editor(), "GainOut")); }
  void Morph() { Click(Find(Editor(), "container/Morph")); }
  // Drags from the middle to beyond B's corner.
  void DragToB(MControl& window) { Drag(window, Spot(window, window.GetWidth() + 30, -30)); }
};

TEST_F(Morphing, CancelRestoresThePluginAndTheHost) {
  WhenModal([&](MControl& window) {
    // Opening the window by itself must not change anything for the host.
    EXPECT_TRUE(host.automation.empty());
    DragToB(window);
    EXPECT_EQ(GainText(), "+12.00 dB");
    EXPECT_EQ(host.LastValueOf(kOutputGain), 0.75);
    LeaveProgram();
    Click(Find(window, "cancelbutton"));
  });
  Morph();
  EXPECT_EQ(GainText(), "0.00 dB");
  EXPECT_EQ(host.LastValueOf(kOutputGain), 0.5);
  for (const auto& [index, value] : host.automation) EXPECT_EQ(index, kOutputGain);
}

TEST_F(Morphing, ClosingTheEditorCancels) {
  WhenModal([&](MControl& window) {
    DragToB(window);
    CloseEditor();
  });
  Morph();
  EXPECT_EQ(plugin.GetParameter(kOutputGain), 0.5);
}

TEST_F(Morphing, TheBlendGoesToAFreeSlotOrStays) {
  // The cases build on each other. The first fills E, so the next question offers F. "No" leaves
  // the blend in A, so A still has +12 dB in the third.
  const std::tuple<const char*, int32_t, const char*, const char*> cases[] = {
      {"Yes", 4, "0.00 dB", "preset E"}, {"No", 0, "+12.00 dB", "preset F"}, {"Yes", 5, "+12.00 dB", "preset F"}};
  for (const auto& [answer, slot, gainInA, offer] : cases) {
    WhenModal([&](MControl& window) {
      DragToB(window);
      Click(Find(window, "okbutton"));
    });
    WhenModal([&](MControl& box) {
      SavePicture(box, "morph-question");
      EXPECT_THAT(Utf8(PlainTextOf(Find<MControlContent>(box, "Info").GetContent())), testing::HasSubstr(offer));
      Click(FindByText(box, answer));
    });
    Morph();
    EXPECT_EQ(Find<MSelector>(Editor(), "container/presets").GetSelection(), slot);
    EXPECT_EQ(GainText(), "+12.00 dB");
    // Going away and back shows what slot A really keeps.
    Select(7);
    Select(0);
    EXPECT_EQ(GainText(), gainInA);
  }
}

TEST_F(Morphing, TheBlendGoesToSlotEWhenAllAreInUse) {
  for (int32_t slot = 4; slot < 8; ++slot) {
    Select(slot);
    // Gives E to H values from 0.45 to 0.75, none of them the 0.5 of an untouched slot.
    Automate(kOutputGain, 0.1 * slot + 0.05);
  }
  Select(0);
  WhenModal([&](MControl& window) {
    DragToB(window);
    Click(Find(window, "okbutton"));
  });
  AnswerModal("Yes");
  Morph();
  EXPECT_EQ(plugin.GetPresetIndex(), 4);
}

// The blend stays where it is, and what the host has gone to belongs to its own slot.
TEST_F(Morphing, TheHostMayGoToAnotherSlotDuringTheQuestion) {
  WhenModal([&](MControl& window) {
    DragToB(window);
    Click(Find(window, "okbutton"));
  });
  WhenModal([&](MControl& box) {
    Select(2);
    Click(FindByText(box, "Yes"));
  });
  Morph();
  EXPECT_EQ(plugin.GetPresetIndex(), 2);
}

TEST_F(Morphing, TheHandleIsGrabbedWithoutJumping) {
  Select(5);
  WhenModal([&](MControl& window) {
    const MRect pad = window.clientRect;
    // The press is 5 pixels off the middle in both directions. The handle must keep that distance,
    // or the gain would change at once.
    Press(Spot(window, (pad.left + pad.right) / 2 + 5, (pad.top + pad.bottom) / 2 + 5));
    EXPECT_EQ(GainText(), "0.00 dB");
    MoveMouseBy(1, 0);
    Release();
    // In the middle each corner counts a quarter: (3 * 0.5 + 0.75) / 4 = 0.5625, or +3 dB.
    EXPECT_NEAR(plugin.GetParameter(kOutputGain), 0.5625, 0.001) << "a quarter of B";
    // The button is up, so the handle must not follow.
    MoveMouseBy(60, -60);
    EXPECT_NEAR(plugin.GetParameter(kOutputGain), 0.5625, 0.001);
    Click(Spot(window, pad.left + 200, pad.top + 80));
    SavePicture(window, "morph");
    Click(Find(window, "okbutton"));
  });
  Morph();
  // Slot 5 is none of the four corners, so the blend stays there, and no answer is set down for a
  // question.
  EXPECT_EQ(plugin.GetPresetIndex(), 5);
}

}  // namespace
