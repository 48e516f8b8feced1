/*
 * Checks how a pitch in semitones is drawn to the nearest allowed note, and how that correction
 * begins at zero for a new note and grows with the samples processed.
 */
#include <gtest/gtest.h>

#include "dsp/dynamics/MPitchQuantizer.h"

namespace {

TEST(MPitchQuantizer, FindsTheNearestNoteOfTheScale) {
  MPitchQuantizer quantizer;
  MPitchQuantizer::Settings settings;
  EXPECT_EQ(quantizer.NearestAllowedNote(64.5), 65);
  EXPECT_EQ(quantizer.NearestAllowedNote(-1), -1);

  settings.isAllowed.fill(false);
  quantizer.Setup(settings, 48000);
  // With no note allowed there is no target, and Process hands the pitch back as it came.
  EXPECT_EQ(quantizer.NearestAllowedNote(64), -1);
  EXPECT_EQ(quantizer.Process(64.4, 100), 64.4);

  settings.isAllowed[0] = true;
  quantizer.Setup(settings, 48000);
  EXPECT_EQ(quantizer.NearestAllowedNote(64.4), 60);
  // From 66.4 it is 6.4 down to 60 but 5.6 up to 72, so the search has to cross the octave.
  EXPECT_EQ(quantizer.NearestAllowedNote(66.4), 72);
  EXPECT_EQ(quantizer.NearestAllowedNote(65.6), 60);
}

TEST(MPitchQuantizer, FadesTheCorrectionInAfterEveryNote) {
  MPitchQuantizer quantizer;
  MPitchQuantizer::Settings settings;
  settings.speed = settings.smoothing = 1;
  quantizer.Setup(settings, 48000);
  EXPECT_EQ(quantizer.Process(64.4, 1), 64.4);
  EXPECT_NEAR(quantizer.Process(64.4, 1), 64, 1e-9);
  EXPECT_EQ(quantizer.Process(67.3, 1), 67.3);

  settings.speed = 0;  // a second
  quantizer.Setup(settings, 48000);
  quantizer.Process(60.2, 24000);
  // Half a second into the note, half of the 0.2 semitones has been taken away.
  EXPECT_NEAR(quantizer.Process(60.2, 24000), 60.1, 1e-4);
}

}  // namespace
