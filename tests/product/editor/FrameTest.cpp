// The frame around the effect: its life in the host's window, its size, its caption.
#include "support/ProductEditorTest.h"
#include "widgets/values/MKnob.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

using Frame = ProductEditorTest;

TEST_F(Frame, ShowsTheParametersAndTellsTheHostOfEditsAlone) {
  SavePicture(Editor(), "frame");
  EXPECT_GE(Editor().GetWidth(), 750);
  EXPECT_GE(Editor().GetHeight(), 600);
  std::vector<MString> texts;
  for (const char* name : {"Depth", "Gain", "GainOut", "SoftSaturation", "smooth"})
    texts.push_back(TextOf(Find<MKnob>(Editor(), MString("MainPluginParameters/") + name)));
  EXPECT_THAT(texts, ElementsAre("100.0%", "0.00 dB", "0.00 dB", "0.00%", "5.0%"));

  Find<MKnob>(Editor(), "GainOut").EnterText("12");
  Settle();
  EXPECT_NEAR(PlaySine(1000, 0.1), 0.398, 0.001);
  Automate(0, 0.5);
  EXPECT_EQ(TextOf(Find(Editor(), "Depth")), "50.0%");
  EXPECT_THAT(host.automation, ElementsAre(Pair(2, 0.75)));
}

TEST_F(Frame, ShowsWhatWasLoadedWhileItWasClosed) {
  Automate(2, 0.75);
  plugin.isBypassed = true;
  const MXMLItem state = SaveState();
  plugin.isBypassed = false;
  Automate(2, 0.5);
  CloseEditor();
  EXPECT_THAT(OpenWindows(), IsEmpty());
  EXPECT_FALSE(Effect().processInfo->isEditorOpen);

  LoadState(state);
  OpenEditor();
  EXPECT_TRUE(Effect().processInfo->isEditorOpen);
  EXPECT_EQ(TextOf(Find(Editor(), "GainOut")), "+12.00 dB");
  Click(FindCaptionButton(Editor(), "Bypass"));
  EXPECT_THAT(host.bypasses, ElementsAre(false));
}

}  // namespace
