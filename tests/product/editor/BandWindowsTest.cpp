/*
 * Checks the windows that edit a single band: the band settings with their meters, and the
 * advanced settings of its detector. Edits made there are followed to the band's fields, the
 * host's automation, the texts in the panel and the level of a sine played through the effect.
 * Windows are opened from points or panel controls, one band taking the place of another, and they
 * close with the editor. What they attach to the processor, namely meters and monitoring, has to
 * be gone once they are closed. The last test does all this while other threads play and load.
 */
#include <map>
#include <thread>

#include "dsp/equalizer/bandSettings.h"
#include "graphs/curves/MEnvelopeEditorControl.h"
#include "graphs/meters/MBarMeter.h"
#include "gui/system/clipboard.h"
#include "product/editor/EqualizerTest.h"
#include "widgets/tabs/MSelector.h"

using namespace BandParameter;
using testing::ElementsAre;
using testing::Pair;
using BandWindow = EqualizerTest;

namespace {

using Values = std::map<const void*, double>;

// Of all settings that a control may change.
Values ReadSettings(MDynamicBandPoint& band) {
  // Settings are keyed by their address, so two snapshots of the same band show which of them
  // changed. Snapshots of different bands cannot be compared. The mode and the harmonic switches
  // are added by hand, the others come from ForEachBandSetting.
  Values values = {{&band.dynamics.mode, static_cast<int32_t>(band.dynamics.mode)}};
  for (const bool& on : band.harmonicSwitches) values[&on] = on;
  ForEachBandSetting(band, [&]<class T>(const MBandSetting&, const T& setting) {
    values[&setting] = static_cast<double>(static_cast<MUnshared<T>>(setting));
  });
  return values;
}

TEST_F(BandWindow, OpensFromAPointAndEditsItsBand) {
  RightClick(Point(4));
  Enter(FindWindow("Band 4 settings"), "settings/Gain", "6");
  // The host gets a value from 0 to 1: with gains from -24 to 24 dB, 6 dB is (6 + 24) / 48 =
  // 0.625.
  EXPECT_THAT(host.automation, ElementsAre(Pair(HostIndex(4, Gain), 0.625)));
  EXPECT_EQ(TextOf(InPanel("gain4")), "+6.00 dB");
  // 6 dB multiply an amplitude by 1.995, which makes 0.1995 out of 0.1.
  EXPECT_NEAR(PlaySine(632.456, 0.1), 0.1995, 0.001);
}

TEST_F(BandWindow, TheNextTakesItsPlaceButNotItsSettings) {
  Enter(OpenBandWindow(2), "settings/Gain", "-9");
  RightClick(InPanel("enable5"));
  EXPECT_FALSE(IsOpen("Band 2 settings"));
  EXPECT_EQ(TextOf(Find(FindWindow("Band 5 settings"), "settings/Gain")), "0.00 dB");
  // The gain of -9 dB was meant for band 2 and must not move to band 5 along with the window.
  EXPECT_EQ(Band(5).y, 0);
}

TEST_F(BandWindow, ComesBackWithTheEditorAndShowsWhatHoldsThen) {
  OpenBandWindow(5);
  CloseEditor();
  EXPECT_TRUE(OpenWindows().empty());
  EXPECT_FALSE(Effect().equalizer.levelMeter);
  // The parameter changes while no editor exists, so the window that comes back has to read the
  // band again and not show what it last displayed.
  plugin.SetParameter(HostIndex(5, BandParameter::Gain), 0.625, false);
  OpenEditor();
  EXPECT_EQ(TextOf(Find(FindWindow("Band 5 settings"), "settings/Gain")), "+6.00 dB");
  // The meter is not expected at once; the reopened window gets some time to attach it.
  PassTime(100);
  EXPECT_TRUE(Effect().equalizer.levelMeter);
}

TEST_F(BandWindow, TheTypeDecidesWhatCanBeSet) {
  const struct {
    MBandType type;
    bool gain, q, order;
  } cases[] = {{MBandType::LowSlope, true, false, false},
               {MBandType::Notch, false, true, false},
               {MBandType::HighPass, false, true, true},
               {MBandType::Peak, true, true, false}};
  MControl& window = OpenBandWindow(4);
  for (const auto& [type, gain, q, order] : cases) {
    // Cleared in each round, so that ElementsAre sees the automation of this click alone. No type
    // follows itself in the table, since choosing the current one again need not report anything.
    host.automation.clear();
    Click(Find(window, EnumToString(type)));
    // The type's number is divided by 13 to fit the host's range from 0 to 1.
    EXPECT_THAT(host.automation,
                ElementsAre(Pair(HostIndex(4, BandParameter::Type), static_cast<int32_t>(type) / 13.0)));
    EXPECT_EQ(Find(window, "settings/Gain").IsEnabled(), gain);
    EXPECT_EQ(Find(window, "settings/Q").IsEnabled(), q);
    EXPECT_EQ(Find(window, "settings/Order").IsEnabled(), order);
  }
  Enter(window, "Order", "24 dB/oct");
  // The caption of the high-pass choice shows the order even though Peak is the type at this
  // moment.
  EXPECT_EQ(PlainTextOf(Find<MControlContent>(window, "HighPass").GetContent()).Trimmed(),
            "High-pass\n(resonant, 24 dB/oct)");

  // A double click chooses the type and closes the window as well.
  DoubleClick(Find(window, "Notch"));
  EXPECT_EQ(Band(4).type, MBandType::Notch);
  EXPECT_FALSE(IsOpen("Band 4 settings"));
}

TEST_F(BandWindow, EachControlReachesItsSetting) {
  MControl& window = OpenBandWindow(4);
  MControl& general = Find(window, "settings");
  MControl& dynamics = Find(window, "Dynamics");
  MControl& harmonics = Find(window, "Harmonics");
  MDynamicBandPoint& band = Band(4);
  Click(Find(window, "BandShelfOrderHO"));  // which has them all
  std::vector<std::pair<MControl*, const void*>> controls = {
      {&Find(general, "freq"), &band.x},
      {&Find(general, "Q"), &band.width},
      {&Find(general, "Gain"), &band.y},
      {&Find(general, "Order"), &band.order},
      {&Find(dynamics, "Dynamics"), &band.dynamics.depth},
      {&Find(dynamics, "Attack"), &band.dynamics.attack},
      {&Find(dynamics, "Release"), &band.dynamics.release},
      {&Find(dynamics, "Threshold"), &band.dynamics.threshold},
      {&Find(dynamics, "LevelGain"), &band.dynamics.levelGain},
      {&Find(dynamics, "LinkChannels"), &band.dynamics.linkChannels},
      {&Find(dynamics, "Mode"), &band.dynamics.mode},
      {&FindCaptionButton(dynamics, "SideChain"), &band.dynamics.sideChain},
      {&Find(harmonics, "Depth"), &band.harmonicsDepth},
      {&Find(harmonics, "Semitones"), &band.harmonicsSemitones},
      {&Find(harmonics, "maxcount"), &band.harmonicsMaxCount},
      {&FindCaptionButton(harmonics, "Linear"), &band.harmonicsLinear},
  };
  for (int32_t i = 0; i < MBandPoint::kHarmonics; ++i)
    controls.emplace_back(&Find(harmonics, "Harmonics/" + MString::FromInt64(i)), &band.harmonicSwitches[i]);
  for (const auto& [control, setting] : controls) {
    const Values before = ReadSettings(band);
    // Value controls are turned by the wheel, others are clicked. A value already at its lower end
    // does not move, so the wheel is then turned the other way.
    dynamic_cast<MControlValue*>(control) ? Wheel(*control, -1) : Click(*control);
    if (ReadSettings(band) == before) Wheel(*control, 1);
    // A setting has to differ exactly when it belongs to this control. That catches a control tied
    // to the wrong setting, to none or to several.
    for (const auto& [address, value] : ReadSettings(band))
      EXPECT_EQ(value != before.at(address), address == setting) << Utf8(control->GetFullName());
  }
}

TEST_F(BandWindow, SwitchesReachTheBand) {
  MControl& window = OpenBandWindow(4);
  MControl& dynamics = Find(window, "Dynamics");
  Enter(window, "settings/Gain", "6");
  // The cells stand for left, both and right. With 6 dB of gain a channel that the band covers
  // doubles from 0.1 to about 0.2, and the other stays at 0.1.
  for (const auto& [cell, left, right] : {std::tuple(0.1, 0.2, 0.1), {0.5, 0.2, 0.2}, {0.9, 0.1, 0.2}}) {
    Click(Spot::Across(Find(window, "Channels"), cell, 0.5));
    EXPECT_NEAR(PlaySine(632.456, 0.1), left, 0.001) << "at " << cell;
    // The right channel was recorded by the PlaySine call above, which itself returns only the
    // left one's level.
    EXPECT_NEAR(Peak(heardRight), right, 0.001) << "at " << cell;
  }
  Effect().processInfo->isMidSide = true;
  // The open window must take up the new channel mode and keep its third cell selected.
  Effect().InitProcessingGUI();
  EXPECT_EQ(Find<MSelector>(window, "Channels").GetItemCount(), 3);
  EXPECT_EQ(Find<MSelector>(window, "Channels").GetSelection(), 2);

  EXPECT_EQ(TextOf(Find(dynamics, "Attack")), "Auto");
  Enter(dynamics, "Attack", "5");
  // Typed in milliseconds but stored in seconds.
  EXPECT_NEAR(Band(4).dynamics.attack, 0.005, 1e-12);
  Enter(dynamics, "Dynamics", "-3");
  Click(FindCaptionButton(Find(window, "settings"), "InvertGain"));
  // Inverting turns both signs: the gain goes from 6 to -6 dB and the dynamics from -3 to +3 dB.
  EXPECT_EQ(Band(4).y, -6);
  EXPECT_EQ(TextOf(InPanel("dynamics4")), "+3.00 dB");

  const MXMLItem enabled = SaveState();
  Click(FindCaptionButton(dynamics, "Enable"));
  EXPECT_FALSE(Band(4).dynamics.enabled);
  EXPECT_FALSE(Find(dynamics, "Attack").IsEnabled());
  LoadState(enabled);
  EXPECT_TRUE(Find(dynamics, "Attack").IsEnabled());
}

TEST_F(BandWindow, CarriesABandThroughTheClipboard) {
  // Text that does not describe a band must leave band 4 as it is when pasted, with its gain of 6
  // dB.
  WriteClipboardText("no band");
  Enter(Editor(), "gain4", "6");
  MControl& source = OpenBandWindow(4);
  Click(FindCaptionButton(source, "paste"));
  EXPECT_EQ(Band(4).y, 6);
  Click(FindCaptionButton(source, "copy"));

  host.automation.clear();
  MControl& target = OpenBandWindow(1);
  Click(FindCaptionButton(target, "paste"));
  EXPECT_EQ(TextOf(Find(target, "settings/Q")), "0.71");
  // Bands 1 and 4 now both raise this frequency by 6 dB. 12 dB together make 0.398 out of 0.1,
  // which needs the pasted frequency as well as the gain.
  EXPECT_NEAR(PlaySine(632.456, 0.1), 0.398, 0.002);
  const int32_t gain = plugin.FindParameterByID("Equalizer band 1 - Gain 1");
  // Pasting has to tell the host as well, with the very value the parameter now has.
  EXPECT_EQ(host.LastValueOf(gain), plugin.GetParameter(gain));
}

TEST_F(BandWindow, SilenceReadsAsSilence) {
  Enter(Editor(), "dynamics4", "-12");
  MControl& maximum = Find(OpenBandWindow(4), "meters/Level/Channel0/text");
  PlaySine(632, 0);
  EXPECT_EQ(TextOf(maximum), "silence");
  PlaySine(632, 1e-8);
  // An amplitude of 1e-8 is -160 dB: very quiet, but it must still read as a number and not as
  // silence.
  EXPECT_NEAR(MString::ToDouble(TextOf(maximum)), -160, 10);
}

TEST_F(BandWindow, MetersAreFedOnlyWhileItShows) {
  const OmbrellProcessor& equalizer = Effect().equalizer;
  Enter(Editor(), "dynamics4", "-12");
  // Band 4 takes over the window of band 2, so the meters have to follow the change.
  OpenBandWindow(2);
  MControl& window = OpenBandWindow(4);
  MControl& meters = Find(window, "meters");
  const Spot quiet = Spot::Across(*FindAll<MBarMeter>(meters).front(), 0.3, 0.5);
  const auto look = [&] {
    // Two neighbouring pixels are compared as a pair, and a change in either one counts as lit.
    return std::pair(PixelAt(quiet), PixelAt({*quiet.control, quiet.point.x + 1, quiet.point.y}));
  };
  const auto unlit = look();
  PlaySine(632, 0.5);
  EXPECT_NE(look(), unlit);

  Enter(meters, "Threshold", "-12");
  EXPECT_EQ(TextOf(Find(window, "Dynamics/Threshold")), TextOf(InPanel("threshold4")));
  // The threshold is not stored in decibels: -12 dB ends up near 0.5.
  EXPECT_NEAR(Band(4).dynamics.threshold, 0.5, 0.01);

  Click(FindByText(window, "Ok"));
  EXPECT_TRUE(!equalizer.levelMeter && !equalizer.gainMeter);
  // Opened once more because closing the editor must detach the meters just as Ok does.
  OpenBandWindow(4);
  CloseEditor();
  EXPECT_TRUE(!equalizer.levelMeter && !equalizer.gainMeter);
}

// --- The advanced settings

TEST_F(BandWindow, MonitoringEndsWithTheAdvancedWindow) {
  const auto monitor = [&](MControl& window) {
    EXPECT_EQ(window.GetTitle(), "Band 4 advanced settings");
    Click(FindCaptionButton(Find(window, "Bandpass"), "Monitor"));
    // 5000 Hz normally passes at about 0.1. A level below 0.03 shows that the detector's narrow
    // signal is heard in its place.
    EXPECT_LT(PlaySine(5000, 0.1), 0.03);
  };
  const std::function<void()> ways[] = {
      [&] { RightClick(Point(4), MModifierCtrl), monitor(TopWindow()), Click(FindByText(TopWindow(), "Ok")); },
      [&] { RightClick(InPanel("type4")), monitor(TopWindow()), CloseEditor(), OpenEditor(); },
      [&] {
        // Here the advanced window is modal, so the editor is closed from within its handler and
        // opened again once the click has returned.
        WhenModal([&](MControl& window) { monitor(window), CloseEditor(); });
        Click(FindCaptionButton(Find(OpenBandWindow(4), "Dynamics"), "Advanced"));
        OpenEditor();
      }};
  Enter(Editor(), "gain4", "6");
  for (const auto& way : ways) {
    way();
    EXPECT_EQ(OpenWindows().size(), 1u);
    // If monitoring had been left on, the level would still be below 0.03.
    EXPECT_NEAR(PlaySine(5000, 0.1), 0.1, 0.003);
  }
}

TEST_F(BandWindow, TheAdvancedWindowEditsTheDetectorAndFollowsALoadedCurve) {
  const MXMLItem untouched = SaveState();
  RightClick(InPanel("type4"));
  MControl& window = TopWindow();
  Click(Spot::Across(Find(window, "Shape"), 0.9, 0.5));
  EXPECT_EQ(Band(4).dynamics.shape, MDynamicBandEqShape::Logarithmic);
  Click(FindCaptionButton(Find(window, "Bandpass"), "Enable"));
  Enter(window, "HighPass", "100");
  EXPECT_TRUE(Band(4).dynamics.bandPassEnabled);
  // The limit is stored as a log10, so 100 Hz is 2.
  EXPECT_NEAR(Band(4).dynamics.highPass, 2, 1e-9);

  MGraphEditor& curve = Find<MEnvelopeEditorControl>(window, "GainShapeGraph").GetGraphEditor();
  Click(FindCaptionButton(Find(window, "GainShapeGraph"), "Enable"));
  DoubleClick(Spot::Across(curve, 0.3, 0.3));
  EXPECT_EQ(Band(4).gainShape.points.Count(), 3);

  LoadState(untouched);
  EXPECT_EQ(Find<MSelector>(window, "Shape").GetSelection(), 1);
  Click(FindCaptionButton(Find(window, "GainShapeGraph"), "Enable"));
  DoubleClick(Spot::Across(curve, 0.7, 0.7));
  // Starting from 2 points, each double click adds one. The loaded state took the first new point
  // away, so the result is 3 again and not 4.
  EXPECT_EQ(Band(4).gainShape.points.Count(), 3);
}

TEST_F(BandWindow, ComesAndGoesWhileTheHostPlaysAndLoads) {
  Enter(Editor(), "dynamics4", "-12");
  MXMLItem state = SaveState();
  {
    // Plays without pause on its own thread. At the end of the block the jthread asks it to stop
    // and waits, so the final PlaySine never runs beside it.
    const std::jthread audio([&](const std::stop_token& stop) {
      while (!stop.stop_requested()) Play(Sine(632, 0.5, 480)), std::this_thread::yield();
    });
    for (int32_t round = 0; round < 3; ++round) {
      RightClick(InPanel("type4"));
      Click(FindCaptionButton(Find(TopWindow(), "Bandpass"), "Monitor"));
      RightClick(InPanel("enable4"));
      // A new loader in each round restores the state while the windows close and reopen. It is
      // joined at the end of the round, so no two loaders use the state at once.
      const std::jthread loader([&] {
        MXMLExchange exchange{false, &state};
        plugin.Store(exchange);
      });
      PassTime(100);
      CloseEditor();
      EXPECT_TRUE(OpenWindows().empty());
      OpenEditor();
    }
  }
  // Monitoring was switched on in all three rounds, and none of it may be left: 5000 Hz has to
  // pass at its full level.
  EXPECT_NEAR(PlaySine(5000, 0.1, 500), 0.1, 0.003);
}

}  // namespace
