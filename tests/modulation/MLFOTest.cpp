/*
 * Checks that a running modulator sweeps its target from 0 to 1 and gives back the old value once
 * it is switched off.
 */
#include <gtest/gtest.h>

#include "modulation/MLFO.h"
#include "modulation/TestModulation.h"

TEST(MLFO, MovesItsTargetWithTheWave) {
  TestModulation test;
  test.lfo.ChooseParameter(0, 3);
  test.lfo.targets[0]->enabled = true;
  test.lfo.frequency.continuous.value = 1;
  test.lfo.SetEnabled(true);
  double low = 1, high = 0;
  // 200 blocks of 240 samples at 48 kHz make one second.
  for (int32_t i = 0; i < 200; ++i) {
    test.Process();
    low = std::min(low, test.parameters->values[3]);
    high = std::max(high, test.parameters->values[3]);
  }
  EXPECT_NEAR(low, 0, 0.001);
  EXPECT_NEAR(high, 1, 0.001);
  test.lfo.SetEnabled(false);
  EXPECT_EQ(test.parameters->values[3], 0.5);
}
