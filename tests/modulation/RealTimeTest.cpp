// What the audio thread must not do, and what it shares with the user interface's.
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "io/xml/MXMLExchange.h"
#include "modulation/TestModulation.h"
#include "support/CountAllocations.h"

namespace {

TEST(RealTime, AllocatesNothingWhileItRuns) {
  // Without the counter, g_Allocations would tell nothing.
  if (!kCountsAllocations) GTEST_SKIP();
  TestModulation test;
  // Channels 0 to 3 become (0, 0), (0, 1), (1, 0) and (1, 1): the stereo input and the side chain.
  for (int32_t channel = 0; channel < 4; ++channel) test.buffers(channel / 2, channel % 2);
  test.lfo.AddTarget(1, 1);
  test.lfo.targets[1]->shapeEnabled = true;
  test.lfo.SetEnabled(true);
  test.lfo.sideChain.toggle.value = true;
  test.multiParameter.mode = MMultiParameterMode::Trigger;
  for (const auto mode :
       {MLFOMode::Normal, MLFOMode::Envelope, MLFOMode::MIDIEnvelope, MLFOMode::Random, MLFOMode::Pitch}) {
    test.lfo.mode = mode;
    test.Process();
    // The block before has let the new mode settle, so what that allocated does not count. The
    // settings below change after the reset, so that taking them over does count.
    g_Allocations = 0;
    test.multiParameter.value.continuous.value = 1;
    test.lfo.pitch.accuracy.continuous.value = 0.5;
    MLFOFollower& follower = test.lfo.follower;
    follower.bandPassMin.SetValue(follower.bandPassMin.GetValue() + 0.3);
    follower.rmsLength.SetValue(follower.rmsLength.GetValue() + 0.002);
    test.lfo.GetMIDIReset().ProcessNote({.velocity = 1, .isOn = true, .heldOnChannel = 1});
    test.Process(20);
    EXPECT_EQ(g_Allocations, 0) << static_cast<int32_t>(mode);
  }
}

// The parameters of the plug-in, which both threads move.
class SharedAdapter : public AutomationAdapter {
 public:
  SharedAdapter() { parameterCount = 8; }
  void SetParameter(int32_t i, double value, bool) override { m_values[i] = value; }
  double GetParameter(int32_t i) override { return m_values[i]; }
  MString GetParameterName(int32_t i) override { return MString::FromInt64(i); }

 private:
  // Atomic, since a plain double written by one thread while the other reads it would be a data
  // race.
  std::atomic<double> m_values[8] = {};
};

TEST(RealTime, GoesOnWhileTheUserEditsIt) {
  TestModulation test;
  test.plugin.AddAutomationAdapter(new SharedAdapter);
  test.plugin.RebuildParameterIndex();
  for (int32_t channel = 0; channel < 2; ++channel) test.buffers(0, channel);
  // P0 to P7 take the indices 0 to 7, so the shared parameters have 8 to 15.
  constexpr int32_t kFirst = 8;
  test.lfo.ChooseParameter(0, kFirst);
  test.multiParameter.ChooseParameter(0, kFirst + 1);
  test.multiParameter.targets[0]->enabled = true;
  test.lfo.SetEnabled(true);
  MXMLItem preset;
  test.lfo.Store({true, &preset}, true);

  std::atomic<bool> isDone = false;
  std::thread audio([&] {
    while (!isDone) test.Process();
  });
  // Nothing is expected in this loop: a crash, a deadlock or the report of a thread sanitizer is
  // the failure.
  for (int32_t i = 0; i < 100; ++i) {
    test.lfo.AddTarget(1, kFirst + 2);
    test.lfo.DeleteTarget(0);
    test.lfo.Store({false, &preset}, true);
    test.lfo.StartLearn(i % 2);
    // 8 + i % 8 goes round the eight shared parameters, and two distinct values give the learning
    // a range.
    test.modulation->RecordAutomation(kFirst + i % 8, 0.1);
    test.modulation->RecordAutomation(kFirst + i % 8, 0.9);
    test.lfo.EndLearn();
    test.multiParameter.AddTarget(1, kFirst + 3);
    test.multiParameter.Apply(true);
    test.multiParameter.FormatValue(0.5);
    test.multiParameter.Toggle();
    test.multiParameter.DeleteTarget(1);
    test.modulation->RandomizeModulators();
  }
  // The thread holds test and isDone by reference, so it has to end before they are destroyed.
  isDone = true;
  audio.join();
}

}  // namespace
