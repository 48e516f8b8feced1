/*
 * Drives the equalizer's graph with a simulated mouse and checks the outcome in the band's fields,
 * the level of a played sine, the parameter the host last received, the panel's text and single
 * pixels. Point() and At() work out a place when they are called, so a gesture aims at where the
 * one before it left the point. A sine of 0.1 comes out as 0.1 * 10^(dB / 20), and the host sees a
 * value as its share of the range.
 */
#include "product/editor/EqualizerTest.h"
#include "support/windows/zooming.h"

using namespace BandParameter;
using EqualizerGraph = EqualizerTest;

namespace {

// Equal to 20 * 1000^0.5, half way along the logarithmic range from 20 to 20000.
constexpr double kBand4 = 632.456;

TEST_F(EqualizerGraph, ADraggedPointIsHeardShownAndAutomated) {
  Drag(Point(4), At(2000, 12));
  EXPECT_NEAR(std::pow(10, Band(4).x), 2000, 15);
  EXPECT_NEAR(Band(4).y, 12, 0.15);
  // 12 dB make 0.1 * 10^(12 / 20) = 0.398, and on the host's scale from -24 to 24 dB they are (12
  // + 24) / 48 = 0.75.
  EXPECT_NEAR(PlaySine(2000, 0.1), 0.398, 0.01);
  EXPECT_NEAR(host.LastValueOf(HostIndex(4, Gain)), 0.75, 0.004);
  EXPECT_NEAR(MString::ToDouble(TextOf(InPanel("gain4"))), 12, 0.15);

  const double x = Band(4).x;
  // Shift holds the frequency, so the 100 has no effect, and -40 stops at the lower limit.
  Drag(Point(4), At(100, -40), MModifierShift);
  EXPECT_EQ(Band(4).x, x);
  EXPECT_EQ(Band(4).y, -24);

  // With Ctrl a pixel is worth 0.0005 of the range, 3 decades across and 48 dB up: 20 pixels give
  // 0.03, and 50 upwards give 1.2 dB.
  DragBy(Point(4), 20, -50, MModifierCtrl);
  EXPECT_NEAR(Band(4).x, x + 20 * 0.0005 * 3, 1e-9);
  EXPECT_NEAR(Band(4).y, -24 + 50 * 0.0005 * 48, 1e-9);
}

TEST_F(EqualizerGraph, AClickLeavesThePointWhereItIs) {
  Click(Point(4, 5, -5));
  EXPECT_EQ(Band(4).y, 0);
}

TEST_F(EqualizerGraph, HandlesChangeWidthAndDynamics) {
  constexpr double kFlat = MBandPoint::kFlatWidth;
  // A pixel is worth 0.005 of width. Inwards by 40 narrows by 0.2, outwards by 20 on the left
  // widens by 0.1, and a notch of the wheel takes 0.025.
  DragBy(Point(4, 30, 0), -40, 0);
  EXPECT_NEAR(Band(4).width, kFlat - 0.2, 1e-9);
  DragBy(Point(4, -30, 0), -20, 0);
  EXPECT_NEAR(Band(4).width, kFlat - 0.1, 1e-9);
  Wheel(Point(4), -4);
  EXPECT_NEAR(Band(4).width, kFlat - 0.2, 1e-9);
  RightClick(Point(4, 30, 0));
  EXPECT_EQ(Band(4).width, kFlat);

  // 25 pixels * 0.005 * 48 dB = 6 dB, and downwards is negative. The 150 pixels that follow would
  // go past the end, so the parameter stops at 0.
  DragBy(Point(4, 0, -20), 0, 25);
  EXPECT_EQ(TextOf(InPanel("dynamics4")), "-6.00 dB");
  DragBy(Point(4, 0, 20), 0, 150);
  EXPECT_EQ(host.LastValueOf(HostIndex(4, Dynamics)), 0);
  DoubleClick(Point(4, 0, 20));
  EXPECT_EQ(Band(4).dynamics.depth, 0);

  // A notch has no gain that could move.
  Band(4).type = MBandType::Notch;
  DragBy(Point(4, 0, -20), 0, 25);
  EXPECT_EQ(Band(4).dynamics.depth, 0);
}

TEST_F(EqualizerGraph, OnlyTheBandUnderTheMouseHasStrongHandles) {
  Band(4).y = 12;  // away from the curve
  Graph().Invalidate();
  MoveMouse({Editor(), 5, 5});
  const Spot handle = Point(4, 0, -15);
  // The ground is read 5 pixels beside the handle, so that pale and strong are measured against
  // the same background.
  const MColor ground = PixelAt(Point(4, 5, -15)), pale = PixelAt(handle);
  MoveMouse(Point(4));
  const MColor strong = PixelAt(handle);
  EXPECT_GT(std::abs(strong.green - ground.green), std::abs(pale.green - ground.green) + 30);
  EXPECT_GT(std::abs(pale.green - ground.green), 30);
  MoveMouse({Editor(), 5, 5});
  EXPECT_EQ(PixelAt(handle), pale);
}

TEST_F(EqualizerGraph, PointsHandlesAndPicturesGrowWithTheStyle) {
  const int32_t buttonWidth = InPanel("type4").GetWidth();
  ZoomStyle(*this, 2);
  EXPECT_GT(InPanel("type4").GetWidth(), buttonWidth + 20);

  DragBy(Point(4, 110, 0), -40, 0);
  EXPECT_NEAR(Band(4).width, MBandPoint::kFlatWidth - 0.2, 1e-9);
  Drag(Point(4, 16, -16), At(kBand4, 6));
  EXPECT_NEAR(Band(4).y, 6, 0.15);
}

TEST_F(EqualizerGraph, DoubleClicksSwitchBandsAndBringInOneThatIsFree) {
  DoubleClick(Point(2));
  EXPECT_TRUE(InPanel("gain2").IsEnabled());
  DoubleClick(Point(4));
  EXPECT_EQ(host.LastValueOf(HostIndex(4, Enable)), 0);

  // Somebody has tuned the nearest. It goes only when there is no other.
  Band(6).harmonicsDepth = 1;
  DoubleClick(At(4000, -15));
  EXPECT_TRUE(Band(7).enabled);
  EXPECT_NEAR(PlaySine(4000, 0.1), 0.0178, 0.001);
  // Bands 2 and 7 are on and these are no longer at 0, so only band 6 is left, and what was tuned
  // there is reset.
  for (const int32_t band : {1, 3, 4, 5}) Band(band).y = 3;
  DoubleClick(At(3000, -2));
  EXPECT_TRUE(Band(6).enabled);
  EXPECT_EQ(Band(6).harmonicsDepth, 0);
}

TEST_F(EqualizerGraph, AnEnabledPointIsTakenBeforeADisabledOneOnTop) {
  Band(1).x = Band(4).x;
  Drag(Point(4), At(kBand4, 6));
  EXPECT_EQ(Band(1).y, 0);
  EXPECT_NEAR(Band(4).y, 6, 0.15);
}

TEST_F(EqualizerGraph, ListeningEndsHoweverTheMouseIsLost) {
  Click(Find(Graph(), "AutoListen"));
  // The second loses the capture before the button goes up; the third closes the editor while the
  // button is still down.
  const std::function<void()> endings[] = {[&] { Release(); }, [&] { Graph().OnCaptureLost(), Release(); },
                                           [&] { CloseEditor(), OpenEditor(); }};
  for (const auto& end : endings) {
    for (const bool onPoint : {true, false}) {
      Press(onPoint ? Point(4) : At(100, 20));
      EXPECT_LT(PlaySine(5000, 0.1), 0.03);
      if (onPoint) {
        EXPECT_NEAR(PlaySine(5000, 0.1), 0.0123, 0.0005);
      }
      end();
      EXPECT_NEAR(PlaySine(5000, 0.1), 0.1, 0.001);
      PassTime(600);
    }
  }
}

TEST_F(EqualizerGraph, ListeningEndsWithTheLeftButtonWhateverTheOthersDo) {
  Click(Find(Graph(), "AutoListen"));
  for (const MouseButton other : {MouseButton::Right, MouseButton::Middle}) {
    for (const Spot& spot : {At(3000, -20), Point(2)}) {  // the right button opens the band's window
      Press(At(100, 20));
      EXPECT_LT(PlaySine(5000, 0.1), 0.03);
      Press(spot, 0, other);
      Release(0, other);
      MoveMouse({Editor(), 5, 5});
      // The other button is up already. Only this release of the left one has to bring back the
      // full level.
      Release();
      EXPECT_NEAR(PlaySine(5000, 0.1), 0.1, 0.001);
      Click({Editor(), 5, 5});  // closes that window
      PassTime(600);
    }
  }
}

TEST_F(EqualizerGraph, WithoutAutoListenOnlyShiftListens) {
  Press(At(100, 20));
  EXPECT_FALSE(Effect().equalizer.listening);
  Release();
  // Longer than the half second in which Windows by default takes two presses at one spot for a
  // double click.
  PassTime(600);
  Press(At(100, 20), MModifierShift);
  MoveMouse(At(90000, 30), MModifierShift);
  EXPECT_NEAR(Effect().equalizer.listenFrequency, 20000, 0.01);
  EXPECT_EQ(Effect().equalizer.listenWidth, 1);
  Release();
}

TEST_F(EqualizerGraph, CutsAreDraggedInFromTheEdges) {
  Drag(At(20, 15), At(1000, 15));
  EXPECT_NEAR(host.LastValueOf(OmbrellAudioEffectPlugin::HighPass), std::log10(1000 / 20.0) / 3, 0.002);
  // 250 Hz is two octaves below the cut. At 12 dB an octave 0.1 / 16 = 0.00625 is left, and at 24
  // dB about 0.1 / 256 = 0.0004.
  EXPECT_NEAR(PlaySine(250, 0.1), 0.00625, 0.0003);
  Enter(Graph(), "HPType", "HP 24");
  EXPECT_LT(PlaySine(250, 0.1), 0.0005);

  Automate(OmbrellAudioEffectPlugin::LowPass, 0.8);
  PlaySine(250, 0.1);
  Drag(At(20 * std::pow(1000, 0.8), 15), At(10000, 15));
  EXPECT_NEAR(host.LastValueOf(OmbrellAudioEffectPlugin::LowPass), 0.9, 0.002);
}

TEST_F(EqualizerGraph, TheCurveMovesWithTheDynamics) {
  // The empty colour is captured here, before the dynamics are set, and each call compares the
  // present pixel with it.
  const auto isFilledAt = [&, empty = PixelAt(At(900, -4))] { return PixelAt(At(900, -4)) != empty; };
  Enter(Editor(), "dynamics4", "-24");
  PlaySine(kBand4, 0);
  EXPECT_FALSE(isFilledAt());
  PlaySine(kBand4, 0.9);
  EXPECT_TRUE(isFilledAt());
}

TEST_F(EqualizerGraph, TheCurveMovesWithTheAutomation) {
  const struct {
    int32_t parameter;
    double value;
    Spot filled;
  } cases[] = {{OmbrellAudioEffectPlugin::HighPass, 0.5, At(100, -4)},
               {OmbrellAudioEffectPlugin::LowPass, 0.5, At(5000, -4)},
               {HostIndex(4, Gain), 0.75, At(700, 4)}};
  // At 0.5 a cut sits at 632 Hz, which pulls the curve below -4 dB at 100 or 5000 Hz; a gain of
  // 0.75 is +12 dB, well above 4. The silent sine runs the audio without setting off the dynamics.
  for (const auto& [parameter, value, filled] : cases) {
    const double before = plugin.GetParameter(parameter);
    const MColor empty = PixelAt(filled);
    Automate(parameter, value);
    PlaySine(kBand4, 0);
    EXPECT_NE(PixelAt(filled), empty) << parameter;
    Automate(parameter, before);
    PlaySine(kBand4, 0);
    EXPECT_EQ(PixelAt(filled), empty) << parameter;
  }
}

TEST_F(EqualizerGraph, AreasAreEditedSavedAndLoaded) {
  const MXMLItem without = SaveState();
  // This has to be in place before the click on "Areas", which returns only when the modal window
  // is closed.
  WhenModal([&](MControl& window) {
    Click(FindCaptionButton(Find(window, "ListBox"), "Add"));
    Click(FindByText(window, "Ok"));
  });
  Click(Find(Graph(), "Areas"));
  const MXMLItem with = SaveState();

  const MAreasGraph& areas = Equalizer().GetEqualizerGraphs().areas;
  LoadState(without);
  EXPECT_EQ(areas.items.Count(), 0);
  LoadState(with);
  EXPECT_EQ(areas.items.Count(), 1);
}

}  // namespace
