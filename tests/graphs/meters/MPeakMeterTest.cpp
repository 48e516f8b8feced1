/*
 * Feeds peaks into sets of meters and reads the result back from the painted bars and the text
 * boxes. A set shares its sample rate, channel count, channel choice and reset among its meters,
 * in an upright or a lying layout. Time is counted in samples fed, so falling and holding are
 * tested without waiting. The display has to be updated before it is read, which the reading
 * helpers do themselves. The meter pointers are set when a layout is opened and are null before
 * that.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "graphics/MBitmap.h"
#include "graphs/meters/MBarMeter.h"
#include "graphs/meters/MPeakMeter.h"
#include "gui/layouts/layouts.h"
#include "support/CountAllocations.h"
#include "support/windows/WindowTest.h"
#include "support/windows/choosing.h"

namespace {

using testing::DoubleNear;
using testing::ElementsAre;

class PeakMeter : public WindowTest {
 protected:
  void OpenUpright(int32_t channels = 2) {
    MWindow& window = StartWindow(m_upright, channels, {100, 260});
    MLayout& row = window.AddLayout<MLayoutHorizontal>();
    m_upright.CreateAxisdBLogarithmic(row, MPeakMeter::Before, -20, 0);
    m_gain = &m_upright.CreateGainReductionMeterLogarithmic(row, "R", -20);
    m_axis = &m_upright.CreateAxisdB(row, MPeakMeter::Before);
    m_level = &m_upright.CreatePeakMeter(row, "In");
    m_out = &m_upright.CreatePeakMeter(row, "Out");
    m_upright.CreateAxisdB(row, MPeakMeter::After);
    Open(window);
  }
  void OpenLying() {
    MWindow& window = StartWindow(m_lying, 2, {420, 20});
    MLayout& column = window.AddLayout<MLayoutVertical>();
    m_axis = &m_lying.CreateAxisdB(column, MPeakMeter::Before);
    m_level = &m_lying.CreatePeakMeter(column, "Level");
    m_gain = &m_lying.CreateGainRangeMeter(column, "Gain", -24, 24);
    m_lying.CreateAxisdBLogarithmic(column, MPeakMeter::After, -24, 24);
    Open(window);
  }
  MWindow& StartWindow(MPeakMeter& set, int32_t channels, MSize size) {
    m_set = &set;
    set.SetSampleRate(48000);
    set.SetChannelCount(channels);
    MWindow& window = MakeWindow("meters", "Meters");
    window.SetMinClientSize(size.width, size.height);
    return window;
  }
  void Update() {
    m_set->UpdateDisplay();
    Settle();
  }

  // Where the lit stretches of a bar start and end, from 0 to 1, as the screen shows them.
  std::vector<double> Lit(MControl* meter, const char* barName = "Channel0") {
    Update();
    auto& bar = dynamic_cast<MBarMeter&>(Find(*meter, barName));
    const MBitmap picture = Picture(bar);
    const MRect rect = bar.clientRect;
    const bool isLying = rect.Height() < rect.Width();
    // The last segment's index, not their number, so that the last one maps to exactly 1.
    const int32_t count = ((isLying ? rect.Width() : rect.Height()) - 1) / bar.pitch;
    const auto isLit = [&](int32_t segment) {
      // The places just before the first and after the last segment count as dark, so that a
      // stretch reaching the edge still gets both its ends.
      if (segment < 0 || segment > count) return false;
      const MColor pixel = isLying ? picture.GetPixel(rect.left + bar.pitch * segment, rect.top)
                                   : picture.GetPixel(rect.left, rect.bottom - bar.pitch * segment);
      return std::max({pixel.red, pixel.green, pixel.blue}) > 140;
    };
    std::vector<double> ends;
    for (int32_t i = 0; i <= count; ++i) {
      // Each stretch yields two numbers. A single segment, such as the mark of a held peak, is
      // start and end at once and yields its place twice.
      if (isLit(i) && !isLit(i - 1)) ends.push_back(1.0 * i / count);
      if (isLit(i) && !isLit(i + 1)) ends.push_back(1.0 * i / count);
    }
    return ends;
  }
  static auto At(double place) { return DoubleNear(place, 0.012); }  // half a segment of the shortest bar
  MString Maximum(MControl* meter, const char* box = "Content") {
    Update();
    return TextOf(Find(*meter, box));
  }

  MPeakMeter m_upright{MPeakMeter::Upright}, m_lying{MPeakMeter::Lying};
  MPeakMeter* m_set = nullptr;
  MPeakMeter::Item *m_level = nullptr, *m_out = nullptr, *m_gain = nullptr;
  MControl* m_axis = nullptr;
};

TEST_F(PeakMeter, TheLevelFallsWhileThePeakIsHeldForTwoSeconds) {
  OpenUpright();
  EXPECT_EQ(Maximum(m_level), "silence");
  m_level->AddPeak(0, 0.5, 64);
  m_level->AddPeak(0, 0, 14400);
  // A level is drawn at its square root, so the held 0.5 is marked at 0.7071. The bar has fallen
  // for 14400 samples, 0.3 s, by exp(-0.3 / 0.6): 0.5 * 0.6065 = 0.3033, whose root is 0.5507.
  EXPECT_THAT(Lit(m_level), ElementsAre(0, At(0.5507), At(0.7071), At(0.7071)));
  EXPECT_THAT(Lit(m_level, "Channel1"), ElementsAre());

  // One sample short of two seconds since the peak, so the mark must still stand; the next sample
  // removes it.
  m_level->AddPeak(0, 0, 96000 - 14400 - 1);
  EXPECT_THAT(Lit(m_level).back(), At(0.7071));
  m_level->AddPeak(0, 0, 1);
  // After 2 s the level is 0.5 * exp(-2 / 0.6) = 0.0178, with the root 0.1336. The maximum in the
  // text box doesn't fall.
  EXPECT_THAT(Lit(m_level), ElementsAre(0, At(0.1336)));
  EXPECT_EQ(Maximum(m_level), "-6.02");

  m_set->ResetLevels();
  EXPECT_THAT(Lit(m_level), ElementsAre());
  EXPECT_EQ(Maximum(m_level), "silence");
}

TEST_F(PeakMeter, AReductionHangsFromTheTop) {
  OpenUpright();
  m_gain->AddPeak(0, 2, 64);
  // A gain above 1 is no reduction, and just the topmost segment is lit.
  EXPECT_THAT(Lit(m_gain), ElementsAre(1, 1));
  m_gain->AddPeak(0, 0.5, 64);
  // The scale is linear in dB: 0.5 is -6.02 dB, and 1 - 6.02 / 20 = 0.699.
  EXPECT_THAT(Lit(m_gain), ElementsAre(At(0.699), 1));
  EXPECT_EQ(Maximum(m_gain), "-6.02");
  m_gain->AddPeak(0, 0, 64);
  EXPECT_THAT(Lit(m_gain), ElementsAre(0, 1));
  EXPECT_EQ(Maximum(m_gain), "silence");
}

TEST_F(PeakMeter, AGainRangeReachesToBothSidesOfZero) {
  OpenLying();
  m_gain->AddPeak(0, -6, 64);
  m_gain->AddSecondPeak(0, 3, 64);
  m_gain->AddPeak(1, 4, 64);
  m_gain->AddSecondPeak(1, 12, 64);
  // From -24 to 24 a gain sits at (gain + 24) / 48, so -6 and 3 give 0.375 and 0.5625. On the
  // other channel both gains are positive, so the bar starts at zero, 0.5, and ends at the larger:
  // 36 / 48 = 0.75.
  EXPECT_THAT(Lit(m_gain), ElementsAre(At(0.375), At(0.5625)));
  EXPECT_THAT(Lit(m_gain, "Channel1"), ElementsAre(At(0.5), At(0.75)));
  // The box keeps the gain farthest from zero, here -6, compared without its sign.
  EXPECT_EQ(MString::ToDouble(Maximum(m_gain, "Channel0/text")), 6);
  EXPECT_EQ(MString::ToDouble(Maximum(m_gain, "Channel1/text")), 12);

  Click(Find(*m_level, "Channel1/text"));
  // The click was on the other meter, yet it resets the maxima of the whole set.
  EXPECT_EQ(MString::ToDouble(Maximum(m_gain, "Channel0/text")), 0);
}

TEST_F(PeakMeter, AClickResetsAllMaximaAndWithCtrlOnlyItsOwn) {
  OpenUpright();
  for (MMeterInput* meter : {m_level, m_out}) meter->AddPeak(1, 0.243, 64);
  Click(Find(*m_level, "Content"), MModifierCtrl);
  EXPECT_EQ(Maximum(m_level), "silence");
  // 20 * log10(0.243) is -12.29, shown to three digits.
  EXPECT_EQ(Maximum(m_out), "-12.3");
  Click(Find(*m_level, "Content"));
  EXPECT_EQ(Maximum(m_out), "silence");
}

TEST_F(PeakMeter, OfMoreChannelsThanBarsTheUserChooses) {
  OpenUpright();
  EXPECT_EQ(FindAll<MBarMeter>(*m_level).size(), 2u);
  RightClick(Find(*m_level, "Channel0"));
  // With a bar for each channel there is nothing to choose, so no menu opens.
  EXPECT_EQ(OpenWindows().size(), 1u);

  m_set->SetChannelCount(10);
  Settle();
  EXPECT_EQ(FindAll<MBarMeter>(*m_level).size(), 8u);
  RightClick(Find(*m_level, "Channel7"));
  ChooseFromMenu(*this, {"Show channels 3 & 4 & 5 & 6 & 7 & 8 & 9 & 10"});
  m_out->AddPeak(1, 1, 64);
  m_out->AddPeak(2, 0.25, 64);
  // The choice made on one meter holds for the set: the first bar now stands for channel index 2,
  // whose 0.25 has the root 0.5. The full level on index 1 appears neither here nor in the
  // maximum.
  EXPECT_THAT(Lit(m_out), ElementsAre(0, At(0.5)));
  EXPECT_EQ(Maximum(m_out), "-12.0");

  m_set->SetChannelCount(2);
  m_out->AddPeak(1, 1, 64);
  // With two channels again the choice is dropped, and the second bar shows index 1.
  EXPECT_THAT(Lit(m_out, "Channel1"), ElementsAre(0, 1));
}

TEST_F(PeakMeter, FeedingAllocatesNothingAndRecoversFromWhatIsNoNumber) {
  OpenLying();
  const int before = g_Allocations;
  for (const double value : {double{NAN}, HUGE_VAL, -HUGE_VAL}) {
    // With two channels, -1 and 2 lie just outside the range and 0 inside it.
    for (const int32_t channel : {-1, 0, 2}) m_level->AddPeak(channel, value, 64);
  }
  EXPECT_EQ(g_Allocations, before);
  m_level->AddPeak(0, 0.25, 48000 * 60);
  // One infinite or undefined value kept in the level would stay there for good; after a minute of
  // 0.25 the bar must stand at its root.
  EXPECT_THAT(Lit(m_level), ElementsAre(0, At(0.5)));
}

TEST_F(PeakMeter, TheScalesLineUpWithTheBarsInBothLooks) {
  const auto onScreen = [](MControl& control) {
    const MRect rect = control.clientRect;
    return MRect{rect.left + control.originX, rect.top + control.originY, rect.right + control.originX,
                 rect.bottom + control.originY};
  };
  for (const Look look : {Look::Dark, Look::Light}) {
    const std::string suffix = look == Look::Dark ? "-dark" : "-light";
    // Set before the windows are made, since each look gets its own pictures.
    SetLook(look);
    OpenUpright();
    m_level->AddPeak(0, 0.95, 64);
    m_level->AddPeak(1, 0.5, 64);
    m_level->AddPeak(1, 0, 14400);
    m_gain->AddPeak(0, 0.5, 64);
    Update();
    m_level->root->UpdateMinimalSize();
    EXPECT_EQ(onScreen(Find(*m_axis, "dB")).top, onScreen(Find(*m_level, "Channel0")).top);
    EXPECT_EQ(onScreen(Find(*m_axis, "dB")).bottom, onScreen(Find(*m_level, "Channel0")).bottom);
    SavePicture(*m_level->root, "meters-upright" + suffix);
    // Takes the upright meters' window away before the lying ones are opened. The item pointers
    // are not used again until OpenLying has set them anew.
    Destroy(*m_level->root);

    OpenLying();
    m_level->AddPeak(0, 0.95, 64);
    m_gain->AddPeak(0, -6, 64);
    m_gain->AddSecondPeak(1, 12.5, 64);
    Update();
    m_level->root->UpdateMinimalSize();
    EXPECT_EQ(onScreen(Find(*m_axis, "dB")).left, onScreen(Find(*m_level, "Channel1")).left);
    EXPECT_EQ(onScreen(Find(*m_axis, "dB")).right, onScreen(Find(*m_level, "Channel1")).right);
    SavePicture(*m_level->root, "meters-lying" + suffix);
    Destroy(*m_level->root);
  }
}

}  // namespace
