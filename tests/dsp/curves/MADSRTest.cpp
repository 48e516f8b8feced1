/*
 * Checks an envelope generator that turns its settings into a curve over samples, and the
 * playheads that run along it. UpdateEnvelope builds the curve, so it has to follow a change of
 * settings made by hand, while loading through Store rebuilds it by itself. The playhead is kept
 * outside the generator: NoteOn and NoteOff set it, and Advance returns the level where a block
 * starts before moving on by the block's length.
 */
#include <gtest/gtest.h>

#include <vector>

#include "dsp/curves/MADSR.h"
#include "io/xml/MXMLExchange.h"
#include "support/CountAllocations.h"

namespace {

std::vector<std::pair<double, double>> Positions(const MEnvelope& envelope) {
  std::vector<std::pair<double, double>> positions;
  for (const auto* point : envelope.points) positions.emplace_back(point->x, point->y);
  return positions;
}

using Curve = std::vector<std::pair<double, double>>;

TEST(MADSR, BuildsItsCurveFromTheSettings) {
  MADSR adsr;
  MADSRPlayhead idle;
  EXPECT_EQ(adsr.Advance(idle, 1), 0);  // not built yet

  adsr.UpdateEnvelope();
  EXPECT_EQ(Positions(adsr.GetEnvelope()), (Curve{{0, 0}, {441, 1}, {882, 0.5}, {3087, 0.5}, {5292, 0}}));
  EXPECT_EQ(adsr.GetTimes().sustainStart, 882);
  EXPECT_EQ(adsr.GetTimes().releaseEnd, 5292);
  EXPECT_EQ(adsr.Advance(idle, 1), 0);

  adsr.settings.delay = adsr.settings.hold = 0.01;
  adsr.settings.sustain = 1;
  adsr.UpdateEnvelope();
  // The delay, attack and hold end at 441, 882 and 1323. The decay to a sustain of 1 is level and
  // gets no point of its own, but keeps its 441 samples: 1323 + 441 + 2205 = 3969.
  EXPECT_EQ(Positions(adsr.GetEnvelope()), (Curve{{0, 0}, {441, 0}, {882, 1}, {1323, 1}, {3969, 1}, {6174, 0}}));
}

TEST(MADSR, JoinsDrawnAttackAndRelease) {
  MADSR adsr;
  adsr.customShape = true;
  adsr.UpdateEnvelope();
  EXPECT_EQ(Positions(adsr.GetEnvelope()), (Curve{{0, 0}, {220.5, 1}, {441, 0.5}, {2646, 0.5}, {4851, 0}}));
  adsr.envelopeRelease.points[0]->y = 0;
  adsr.envelopeRelease.points[1]->y = 1;
  adsr.UpdateEnvelope();
  EXPECT_EQ(adsr.GetEnvelope().points[4]->y, 1);
}

TEST(MADSR, ReleasesOnTimeInBlocksOfAnySize) {
  const struct {
    double block;
    int32_t blocks;
    double value;
  } cases[] = {{1, 12, 0.499773}, {1, 1113, 0.250113}, {64, 1, 0.487982}, {371, 3, 0.250113}, {5, 1, 0.5}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.block);
    MADSR adsr;
    adsr.UpdateEnvelope();
    MADSRPlayhead playhead;
    adsr.NoteOn(playhead, 0);
    adsr.Advance(playhead, 441);
    EXPECT_EQ(adsr.Advance(playhead, 1559), 1);
    adsr.NoteOff(playhead, 10);
    // With the note off at offset 10, the release has run n - 11 samples after n. So 12 samples
    // give 0.5 - 0.5 / 2205 = 0.499773, and 1113 give 0.250113 whether they come singly or in
    // blocks of 371.
    for (int32_t i = 0; i < test.blocks; ++i) adsr.Advance(playhead, test.block);
    EXPECT_NEAR(adsr.Advance(playhead, 1), test.value, 1e-6);
  }
}

TEST(MADSR, FinishesTheDecayOfAShortNote) {
  MADSR adsr;
  adsr.UpdateEnvelope();
  MADSRPlayhead playhead;
  adsr.NoteOn(playhead, 0);
  adsr.Advance(playhead, 100);
  adsr.NoteOff(playhead, 0);
  // The first 782 samples lead from 100 to 882, and the last one steps to 3087, where the release
  // starts, instead of to 883.
  adsr.Advance(playhead, 783);  // to the end of the decay, and over the sustain
  EXPECT_EQ(playhead.position, 3087);
}

TEST(MADSR, StartsAgainFromTheLevelOfASoundingNote) {
  for (const double shape : {0.0, 0.5}) {
    SCOPED_TRACE(shape);
    MADSR adsr;
    adsr.settings.attackShape = shape;
    adsr.UpdateEnvelope();
    MADSRPlayhead playhead{.position = 4000, .countdown = 0};
    // The level is read through a copy, so that playhead itself stays untouched until NoteOn.
    MADSRPlayhead before = playhead;
    const double level = adsr.Advance(before, 0);
    adsr.NoteOn(playhead, 7);
    EXPECT_LT(playhead.position, 441);
    EXPECT_NEAR(adsr.Advance(playhead, 0), level, 1e-5);
    adsr.NoteOn(playhead, 7);
    EXPECT_LT(playhead.position, 441);
    // Beyond the release's end at 5292 there is no level to continue from, so the attack starts
    // from its beginning, at the offset.
    playhead.position = 6000;
    adsr.NoteOn(playhead, 7);
    EXPECT_EQ(playhead.position, 7);
  }
}

// The audio thread does it when a host automates them.
TEST(MADSR, AllocatesNothingWhenItsSettingsChange) {
  if (!kCountsAllocations) GTEST_SKIP();
  MADSR adsr;
  // A sustain of 1 without delay or hold needs few points, so the growth to seven below shows that
  // room for them was there already.
  adsr.settings.sustain = 1;
  adsr.UpdateEnvelope();
  g_Allocations = 0;
  adsr.settings.delay = adsr.settings.hold = 0.01;
  adsr.settings.sustain = adsr.settings.smoothing = adsr.settings.decayShape = 0.5;
  adsr.UpdateEnvelope();
  EXPECT_EQ(adsr.GetEnvelope().points.Count(), 7);
  adsr.settings.delay = 0;
  adsr.UpdateEnvelope();
  EXPECT_EQ(g_Allocations, 0);

  adsr.customShape = true;
  adsr.UpdateEnvelope();
  g_Allocations = 0;
  adsr.settings.attack = 0.02;
  adsr.UpdateEnvelope();
  EXPECT_EQ(g_Allocations, 0);
}

TEST(MADSR, StoresWhatItsModeNeeds) {
  MADSR adsr;
  adsr.settings.sustain = 0.25;
  adsr.settings.attack = 0.02;
  MXMLItem item;
  adsr.Store({true, &item});
  EXPECT_FALSE(item.HasAttribute("CustomShape"));
  MADSR loaded;
  loaded.customShape = true;
  // A missing CustomShape switches the drawn mode off.
  loaded.Store({false, &item});
  EXPECT_FALSE(loaded.customShape);
  EXPECT_EQ(loaded.settings.sustain, 0.25);
  EXPECT_EQ(loaded.GetTimes().attackEnd, 882);

  adsr.customShape = true;
  adsr.envelopeAttack.points[1]->y = 0.75;
  MXMLItem custom;
  adsr.Store({true, &custom});
  EXPECT_FALSE(custom.HasAttribute("Sustain"));
  loaded.Store({false, &custom});
  // This is still the sustain from the first load, since a drawn shape stores none.
  EXPECT_EQ(loaded.settings.sustain, 0.25);
  EXPECT_EQ(loaded.GetEnvelope().points[1]->y, 0.75);

  MXMLItem hostile;
  for (const char* name : {"Delay", "Attack", "Decay", "Sustain", "Smoothing"}) hostile.SetAttribute(name, "-1e300");
  hostile.SetAttribute("ReleaseShape", "nan");
  loaded.Store({false, &hostile});
  EXPECT_EQ(loaded.GetTimes().attackEnd, 0);
  EXPECT_EQ(loaded.GetEnvelope().GetValueAt(100), 0);
}

}  // namespace
