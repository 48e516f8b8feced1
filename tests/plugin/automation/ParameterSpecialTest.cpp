/*
 * Checks the adapters that give hosts the settings of a signal generator, an ADSR and an envelope
 * as values from 0 to 1. Most of it goes through Check, which takes one value in, back out, into
 * text and from text again, and then tries the numbers just outside the range. What the tests add
 * is the effect on the object itself: where the value lands, what gets computed again and when the
 * owner is told. Check leaves its values set, and the lines after it build on them.
 */
#include <gmock/gmock.h>

#include "dsp/curves/MSignalGenerator.h"
#include "plugin/TestPlugin.h"
#include "plugin/automation/ParameterADSR.h"
#include "plugin/automation/ParameterEnvelope.h"
#include "plugin/automation/ParameterSignalGenerator.h"
#include "support/print.h"

namespace {

// One round trip of a parameter, and one text as a user may type it.
struct Case {
  int32_t index;
  // What comes back differs from what was set where only certain values exist, as in a list.
  double set, normalized;
  const char *name, *text;
  const char* typed;
  double parsed;
};

// The text for c.set is asked for before the value is set, so it can't come from the stored one.
// The names and texts outside the range must be empty, and setting there must do nothing.
void Check(AutomationAdapter& adapter, std::initializer_list<Case> cases) {
  for (const Case& c : cases) {
    EXPECT_EQ(adapter.GetParameterName(c.index), c.name);
    EXPECT_EQ(adapter.GetParameterValueNameFrom01(c.index, c.set), c.text) << c.name;
    adapter.SetParameter(c.index, c.set, false);
    EXPECT_DOUBLE_EQ(adapter.GetParameter(c.index), c.normalized) << c.name;
    EXPECT_EQ(adapter.GetParameterValueName(c.index), c.text) << c.name;
    EXPECT_DOUBLE_EQ(adapter.ParseParameterValueName(c.index, c.text), c.normalized) << c.name;
    EXPECT_DOUBLE_EQ(adapter.ParseParameterValueName(c.index, c.typed), c.parsed) << c.name;
  }
  for (const int32_t outside : {-1, adapter.parameterCount}) {
    adapter.SetParameter(outside, 1, false);
    EXPECT_EQ(adapter.GetParameter(outside), 0);
    EXPECT_EQ(adapter.GetParameterName(outside), "");
    EXPECT_EQ(adapter.GetParameterValueName(outside), "");
  }
}

TEST(ParameterSignalGenerator, MapsTheValuesOfItsPart) {
  TestPlugin plugin;
  const auto generator = std::make_unique<MSignalGenerator>();
  const auto& settings = generator->settings;
  using Generator = ParameterSignalGenerator;

  Generator main(plugin, *generator, Generator::Main, "Shape");
  // The shape runs from 0 to 15, so 0.5 is 7.5, halfway between two shapes, and a typed 3 is 3 /
  // 15 = 0.2.
  Check(main, {{0, 0.5, 0.5, "Shape", "50% More harmonics, 50% Disharmonics", "3", 0.2},
               {3, 0.25, 0.25, "Smoothness", "25.0%", "50", 0.5}});
  EXPECT_EQ(settings.shape, 7.5);

  Generator steps(plugin, *generator, Generator::StepValues, "Shape");
  // A step runs from -1 to 1: 0.25 gives -0.5, and a typed 50% gives (0.5 + 1) / 2 = 0.75.
  Check(steps, {{31, 0.25, 0.25, "Value 32", "-50.0%", "50%", 0.75}});
  EXPECT_EQ(settings.steps.values[31], -0.5f);

  Generator types(plugin, *generator, Generator::StepTypes, "Shape");
  // The types are numbered 0 to 37. 0.5 * 37 = 18.5 goes up to 19, and a typed 99 ends at the top.
  Check(types, {{0, 0.5, 19.0 / 37, "Shape 1", "Sine saw", "37", 1},
                {1, 1, 36.0 / 37, "Shape 2", "Wobble 4 mirror", "99", 1}});  // the last one that exists

  Generator transformations(plugin, *generator, Generator::Transformations, "Shape");
  Check(transformations, {{3, 0.75, 0.75, "Halve", "50.0%", "-100%", 0}});
  EXPECT_EQ(settings.operations.halve, 0.5);

  Generator shapes(plugin, *generator, Generator::ShapeHarmonics, "Shape");
  // Levels and phases take turns, so 13 = 2 * 6 + 1 is the phase of harmonic 7. A level runs from
  // -1 to 1 and a phase from 0 to 1, so a typed 0 is 0.5 for one and 0 for the other.
  Check(shapes, {{0, 0.75, 0.75, "Level 1", "50.0%", "0", 0.5}, {13, 0.75, 0.75, "Phase 7", "75.0%", "0", 0}});
  EXPECT_EQ(settings.operations.harmonicPhases[6], 0.75);

  Generator harmonics(plugin, *generator, Generator::Harmonics, "Shape");
  // Ten settings come first, then 64 pairs of level and phase: the last phase is 10 + 2 * 63 + 1 =
  // 137. Here a level runs from 0 to 1.
  Check(harmonics, {{0, 0.75, 0.75, "Generator - Harmonicity", "50.0%", "0", 0.5},
                    {9, 0.75, 0.75, "Post-processor - Harmonize", "75.0%", "0", 0},
                    {10, 0.5, 0.5, "Harmonics - Level 1", "50.0%", "100", 1},
                    {137, 0.25, 0.25, "Harmonics - Phase 64", "25.0%", "0", 0}});
  EXPECT_EQ(settings.magnitudes[0], 0.5f);
  EXPECT_EQ(settings.phases[63], 0.25f);
}

TEST(ParameterSignalGenerator, MakesTheHarmonicsAgainOnlyForTheirSettings) {
  TestPlugin plugin;
  const auto generator = std::make_unique<MSignalGenerator>();
  ParameterSignalGenerator harmonics(plugin, *generator, ParameterSignalGenerator::Harmonics, "");
  // Number 12 is the level of harmonic 2, 10 + 2 * 1. An update must leave such a value alone.
  harmonics.SetParameter(12, 0.125, false);
  EXPECT_TRUE(generator->ApplyPendingUpdate());
  EXPECT_EQ(generator->settings.magnitudes[1], 0.125f);
  // Number 2 is one of the ten settings the harmonics are made from, so this update makes them all
  // again and the level set by hand is lost.
  harmonics.SetParameter(2, 1, false);
  EXPECT_TRUE(generator->ApplyPendingUpdate());
  EXPECT_NE(generator->settings.magnitudes[1], 0.125f);
  EXPECT_FALSE(generator->ApplyPendingUpdate());

  // A host that sets all of them, and saves before the next block.
  harmonics.SetParameter(2, 0.5, false);
  // The level comes after the setting, so it must outlast the new harmonics that the setting asked
  // for, also with a save in between.
  harmonics.SetParameter(12, 0.125, false);
  generator->settings.mode = MSignalGeneratorMode::Harmonics;
  MXMLItem state;
  generator->SaveSettings(&state);
  EXPECT_TRUE(generator->ApplyPendingUpdate());
  EXPECT_EQ(generator->settings.magnitudes[1], 0.125f);
  harmonics.SetParameter(2, 0.9, false);
  // Saved before the update is applied, yet loading must give the harmonics that the update makes:
  // a save may not write the old ones.
  generator->SaveSettings(&state);
  generator->ApplyPendingUpdate();
  MSignalGenerator loaded;
  loaded.LoadSettings(&state);
  EXPECT_NEAR(loaded.settings.magnitudes[1], generator->settings.magnitudes[1], 1e-5);
}

TEST(ParameterADSR, RebuildsTheCurve) {
  TestPlugin plugin;
  MADSR adsr;
  ParameterADSR adapter(plugin, adsr, "Envelope");
  int told = 0;
  adapter.onSet = [&] { ++told; };
  Check(adapter, {{1, 0.5, 0.5, "Attack", "625 ms", "625", 0.5},
                  {5, 0.25, 0.25, "Sustain", "25.0%", "10", 0.1},
                  {9, 0.25, 0.25, "Release shape", "-50.0%", "0", 0.5}});
  EXPECT_EQ(adsr.settings.attack, 0.625);
  // The time is in samples, 0.625 * 44100 = 27562.5, which shows that the curve follows the
  // setting at once.
  EXPECT_EQ(adsr.GetTimes().attackEnd, 0.625 * 44100);
  // One call for each of the three values; the two numbers outside the range told nobody.
  EXPECT_EQ(told, 3);

  // The reserved number keeps what a host sets, but tells nobody, as it changes nothing in the
  // curve.
  Check(adapter, {{10, 0.25, 0.25, "Reserved", "0.250000", "1", 1}});
  EXPECT_EQ(told, 3);
  adsr.settings.delay = 60;  // longer than hosts can make it
  // The host's value stops at 1, while the text still gives the true 60 seconds.
  EXPECT_EQ(adapter.GetParameter(0), 1);
  EXPECT_EQ(adapter.GetParameterValueName(0), "60000 ms");
  adsr.settings.delay = 0.125;
  adapter.Randomize(0.01);
  // Randomize tells once for all the values it draws. It leaves the delay alone and must bring the
  // attack from 0.625 down to 0.1 at most, even with so small an amount.
  EXPECT_EQ(told, 4);
  EXPECT_EQ(adsr.settings.delay, 0.125);
  EXPECT_LE(adsr.settings.attack, 0.1);
}

TEST(ParameterEnvelope, MovesPointsBetweenTheirNeighbours) {
  TestPlugin plugin;
  MEnvelope envelope;
  envelope.maxX = 10;
  envelope.minY = -1;
  envelope.Reset(0, 0);
  // Inserted before the last point, so the end points stay at the ends and x keeps rising.
  for (const double x : {2.0, 5.0}) envelope.points.Insert(envelope.points.Count() - 1, new MEnvelope::Point(x, 0));
  ParameterEnvelope adapter(plugin, envelope, "Curve");
  // Four numbers belong to each point, so 4 to 7 are point 2. Its x of 0.25 is 2.5 out of 10, and
  // y runs from -1 to 1, so 0.75 is 0.5.
  Check(adapter, {{4, 0.25, 0.25, "Point 2 X", "25.0%", "40", 0.4},
                  {5, 0.75, 0.75, "Point 2 Y", "75.0%", "40", 0.4},
                  {6, 0.25, 0.25, "Point 2 curvature", "-50.0%", "0", 0.5},
                  {7, 0.25, 0.25, "Point 2 smoothness", "25.0%", "0", 0}});
  EXPECT_EQ(envelope.points[1]->y, 0.5);
  adapter.SetParameter(4, 1, false);
  // A host's 1 would be x = 10, beyond the next point at 5. The point stops just short of it, so
  // no two points share an x.
  EXPECT_EQ(envelope.points[1]->x, 5 - 1e-10);
  adapter.SetParameter(8, 0, false);
  EXPECT_GT(envelope.points[2]->x, envelope.points[1]->x);

  // Fixed and locked points stay, and points that don't exist are nothing.
  adapter.SetParameter(0, 0.5, false);
  EXPECT_EQ(envelope.points[0]->x, 0);
  envelope.points[1]->Set(MEnvelope::Point::Locked, true);
  adapter.SetParameter(5, 0, false);
  EXPECT_EQ(envelope.points[1]->y, 0.5);
  // 16 / 4 = 4 is a fifth point, and there are four. Its number and name exist all the same,
  // because a host can't have parameters come and go with the points.
  adapter.SetParameter(16, 1, false);
  EXPECT_EQ(adapter.GetParameterName(16), "Point 5 X");
  EXPECT_EQ(adapter.GetParameterValueName(16), "");
  EXPECT_EQ(adapter.GetParameter(16), 0);
  EXPECT_EQ(envelope.points.Count(), 4);
}

}  // namespace
