/*
 * Checks the panel of the seven bands against the host, the sound and the saved state. Values
 * typed or clicked in the panel must reach the host as normalised parameters, each under the index
 * that HostIndex gives for its band. Changes that come from the host must show in the panel
 * without being reported back. The tests read the recorded automation for this, and clear it after
 * their preparations so that it holds just the edits in question.
 */
#include "product/editor/EqualizerTest.h"

using namespace BandParameter;
using testing::ElementsAre;
using testing::Pair;
using BandsPanel = EqualizerTest;

namespace {

TEST_F(BandsPanel, StartsWithTheFourthBandAlone) {
  const char* frequencies[] = {"47.4 Hz", "112 Hz", "267 Hz", "632 Hz", "1500 Hz", "3557 Hz", "8434 Hz"};
  for (int32_t band = 1; band <= 7; ++band) {
    const MString number = MString::FromInt64(band);
    // The bands are spaced evenly by ratio, at 20 Hz * 1000^(band / 8): band 4 is at 632 Hz and
    // band 7 at 8434 Hz.
    EXPECT_EQ(TextOf(InPanel("freq" + number)), frequencies[band - 1]);
    EXPECT_EQ(InPanel("freq" + number).IsEnabled(), band == 4);
    EXPECT_TRUE(InPanel("type" + number).IsEnabled());
  }
  EXPECT_EQ(TextOf(InPanel("q1")), "87.5%");
  EXPECT_EQ(TextOf(InPanel("q4")), "0.71");
  EXPECT_TRUE(host.automation.empty());
}

TEST_F(BandsPanel, EachControlTellsTheHostOfItsParameterAlone) {
  const struct {
    const char* name;
    const char* text;
    Index parameter;
    double value;
  } cases[] = {{"freq2", "200", Frequency, 1 / 3.0}, {"q2", "20", Q, 0},
               {"gain2", "6", Gain, 0.625},          {"dynamics2", "-12", Dynamics, 0.25},
               {"attack2", "62.5", Attack, 0.5},     {"release2", "625", BandParameter::Release, 0.5},
               {"threshold2", "0", Threshold, 1}};
  // The band has to be switched on first, because the controls of a band that is off are disabled.
  Click(InPanel("enable2"));
  EXPECT_THAT(host.automation, ElementsAre(Pair(HostIndex(2, Enable), 1)));
  for (const auto& edit : cases) {
    host.automation.clear();
    Enter(Editor(), edit.name, edit.text);
    // A single pair means that no other parameter moved. 200 Hz is a third of the way from 20 Hz
    // to 20 kHz by ratio, and a gain of 6 dB is 0.5 + 6 / 48 = 0.625.
    EXPECT_THAT(host.automation, ElementsAre(Pair(HostIndex(2, edit.parameter), testing::DoubleNear(edit.value, 1e-9))))
        << edit.name;
  }
}

TEST_F(BandsPanel, FollowsTheHost) {
  Automate(HostIndex(4, Attack), 0.5);
  EXPECT_NEAR(MString::ToDouble(TextOf(InPanel("attack4"))), 62.5, 0.5);
  // The type travels as its index divided by 13. Type 3 shows q in percent, type 7 has no use for
  // q, and type 10 has q but neither gain nor dynamics.
  Automate(HostIndex(4, BandParameter::Type), 3 / 13.0);
  EXPECT_EQ(TextOf(InPanel("q4")), "87.5%");
  Automate(HostIndex(4, BandParameter::Type), 7 / 13.0);
  EXPECT_FALSE(InPanel("q4").IsEnabled());
  Automate(HostIndex(4, BandParameter::Type), 10 / 13.0);
  EXPECT_TRUE(InPanel("q4").IsEnabled());
  EXPECT_FALSE(InPanel("gain4").IsEnabled());
  EXPECT_FALSE(InPanel("dynamics4").IsEnabled());
  EXPECT_TRUE(host.automation.empty());
}

TEST_F(BandsPanel, InvertsAndResetsAndTellsTheHost) {
  Enter(Editor(), "gain4", "6");
  Enter(Editor(), "dynamics4", "-3");
  host.automation.clear();
  MControl& panel = Find(Editor(), "Bands");
  Click(FindCaptionButton(panel, "Invert"));
  EXPECT_EQ(TextOf(InPanel("gain4")), "-6.00 dB");
  // Inverting flips the gain alone. The dynamics stay at -3 dB, so the host hears of one parameter
  // only.
  EXPECT_EQ(TextOf(InPanel("dynamics4")), "-3.00 dB");
  EXPECT_LT(PlaySine(632, 0.1), 0.051);
  EXPECT_THAT(host.automation, ElementsAre(Pair(HostIndex(4, Gain), 0.375)));
  host.automation.clear();
  AnswerModal("Yes");
  Click(FindCaptionButton(panel, "Reset"));
  EXPECT_EQ(TextOf(InPanel("gain4")), "0.00 dB");
  EXPECT_NEAR(PlaySine(632, 0.1), 0.1, 0.001);
  // The reset changes both values that were set, so here the host is told of two.
  EXPECT_THAT(host.automation, ElementsAre(Pair(HostIndex(4, Gain), 0.5), Pair(HostIndex(4, Dynamics), 0.5)));
}

TEST_F(BandsPanel, ShowsALoadedStateAndSavesWhatTheUserDid) {
  const MXMLItem untouched = SaveState();
  MControl& panel = Find(Editor(), "Bands");
  Enter(Editor(), "gain4", "6");
  Enter(Graph(), "LPType", "LP 48");
  panel.OnCollapseButton();
  Settle();
  const MXMLItem edited = SaveState();

  LoadState(untouched);
  EXPECT_FALSE(panel.flags.collapsed);
  EXPECT_EQ(TextOf(InPanel("gain4")), "0.00 dB");
  EXPECT_EQ(TextOf(Find(Graph(), "LPType")), "LP 12");
  CloseEditor();
  LoadState(edited);
  OpenEditor();
  // The panel found before the editor was closed is used again, so this relies on it outliving the
  // closing.
  EXPECT_TRUE(panel.flags.collapsed);
  EXPECT_EQ(TextOf(InPanel("gain4")), "+6.00 dB");
  EXPECT_EQ(TextOf(Find(Graph(), "LPType")), "LP 48");
}

}  // namespace
