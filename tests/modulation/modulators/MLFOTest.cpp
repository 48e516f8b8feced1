/*
 * Runs one modulator block by block and checks how it moves its target parameter in each of its
 * modes. A test sets the fields of lfo, fills the input or the side-chain, lets blocks pass with
 * Process and reads the parameter with Get; Output passes one block and reads the first parameter.
 * The tests go from the wave, the level follower, the envelope, the random mode and the pitch to
 * what happens at the end of the modulation, when the targets get their old values back, and to
 * storing. State carries over between the steps of a test, so their order matters.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "modulation/TestModulation.h"
#include "modulation/modulators/MLFO.h"
#include "support/print.h"

namespace {

struct LFO : testing::Test, TestLFO {
  // Writes the next block of a sine into both channels. The sample count goes on from call to
  // call, so the wave has no jump between blocks at the same frequency. It moves on by one block
  // each time, so each call belongs to one Process.
  void FillSine(std::vector<float>* const (&channels)[2], double frequency, double amplitude) {
    for (int32_t i = 0; i < kBlock; ++i) {
      const double turn = frequency * (m_sample + i) / kRate;
      for (std::vector<float>* channel : channels) {
        (*channel)[i] = static_cast<float>(amplitude * std::sin(2 * std::numbers::pi * turn));
      }
    }
    m_sample += kBlock;
  }

 private:
  int64_t m_sample = 0;
};

// --- The wave

TEST_F(LFO, RepeatsItsWave) {
  lfo.frequency.continuous.value = 1;  // 200 blocks
  Process(20);
  const double start = Output();
  EXPECT_GT(start, 0.6);
  // Output passes a block too, so this is 100 blocks after the start, half of the cycle of 200,
  // and the wave is mirrored around 0.5.
  Process(99);
  EXPECT_NEAR(Output(), 1 - start, 1e-6);
  Process(99);
  EXPECT_NEAR(Output(), start, 1e-6);
  lfo.hiSpeed = true;
  // Only 20 blocks later it is near the same value again, where the normal speed would have gone a
  // tenth of a cycle.
  Process(19);
  EXPECT_NEAR(Output(), start, 0.02);
}

TEST_F(LFO, RunsWithTheHost) {
  lfo.sync.enabled = true;
  lfo.sync.phase.continuous.value = 0;
  time = {.tempo = 120, .position = 0.25};
  const double quarter = Output();  // of a beat's cycle
  // Whole beats don't matter: 7.25 is at the same place in the cycle as 0.25, and 7.75 is half a
  // cycle further.
  time.position = 7.25;
  EXPECT_NEAR(Output(), quarter, 1e-6);
  time.position = 7.75;
  EXPECT_NEAR(Output(), 1 - quarter, 1e-3);

  // Where notes set the phase, it doesn't jump with the host.
  lfo.GetMIDIReset().enabled = true;
  lfo.GetMIDIReset().ProcessNote({.velocity = 1, .isOn = true, .heldOnChannel = 1});
  const double restarted = Output();
  time.position = 100.1;
  lfo.GetMIDIReset().ProcessNote({.velocity = 1, .isOn = true, .heldOnChannel = 1});
  // The same note at another host position gives exactly the same output, so the phase comes from
  // the note alone.
  EXPECT_EQ(Output(), restarted);
}

TEST_F(LFO, SharesThePhaseOfItsGroup) {
  MLFO& other = modulation->modulators[1];
  other.ChooseParameter(0, 1);
  other.targets[0]->enabled = true;
  // The first modulator gets ahead by ten blocks, so that the two differ until they share a group.
  Process(10);
  other.SetEnabled(true);
  Process();
  EXPECT_NE(Get(1), Get(0));
  lfo.phaseSyncGroup = other.phaseSyncGroup = 2;
  for (int32_t i = 0; i < 20; ++i) {
    Process();
    EXPECT_EQ(Get(1), Get(0));
  }
  // There is no such group. The block just has to pass without reaching outside of what exists.
  lfo.phaseSyncGroup = 1000;  // from a damaged preset
  Process();
}

TEST_F(LFO, WritesAndReadsItsAutomation) {
  lfo.frequency.continuous.value = 1;
  lfo.automationWrite = true;
  Process(10);
  // Writing hands the modulator's own output to the automated value. Reading goes the other way
  // and replaces the wave by it, here 0.7.
  EXPECT_NEAR(lfo.automatedValue.continuous.value, Get(0), 1e-12);
  lfo.automationWrite = false;
  lfo.automationRead = true;
  lfo.automatedValue.continuous.value = 0.7;
  EXPECT_NEAR(Output(), 0.7, 1e-12);
}

// --- The level

TEST_F(LFO, FollowsTheLevel) {
  lfo.mode = MLFOMode::Envelope;
  // Such short times let the follower reach its final value well within the 200 blocks.
  lfo.follower.attack.continuous.value = lfo.follower.release.continuous.value = 0.001;
  const auto settle = [&](float level) {
    FillInput(level);
    Process(200);
    return Get(0);
  };
  struct Case {
    MLFOFollowerMode mode;
    float level;
    double output;
  } const cases[] = {
      {MLFOFollowerMode::Logarithmic, 0.1f, 0.6},  // -20 dB between -50 and 0
      {MLFOFollowerMode::Logarithmic, 0, 0},
      {MLFOFollowerMode::Linear, 0.5f, (0.5 - 0.0031623) / (1 - 0.0031623)},
      {MLFOFollowerMode::Squared, 0.5f, std::sqrt((0.5 - 0.0031623) / (1 - 0.0031623))},
      {MLFOFollowerMode::Direct, 0, 0.0031523},
      {MLFOFollowerMode::Direct, -0.5f, 0},
  };
  for (const Case& c : cases) {
    lfo.follower.mode = c.mode;
    EXPECT_NEAR(settle(c.level), c.output, 0.001) << static_cast<int32_t>(c.mode) << " at " << c.level;
  }
  lfo.follower.mode = MLFOFollowerMode::Linear;
  lfo.follower.maximize = true;
  EXPECT_NEAR(settle(0.5f), std::sqrt(0.5), 0.01);  // 1 over two channels
}

TEST_F(LFO, FollowsPartOfTheSpectrumOfTheSideChain) {
  lfo.mode = MLFOMode::Envelope;
  const auto measure = [&](double frequency) {
    for (int32_t i = 0; i < 400; ++i) {
      FillSine(sideChain, frequency, 0.5);
      Process();
    }
    return Get(0);
  };
  // The main input is silent, so whatever is measured after the side-chain is switched on comes
  // from there.
  FillInput(0);
  EXPECT_NEAR(measure(100), 0, 0.01);
  lfo.sideChain.toggle.value = true;
  const double bass = measure(100);
  EXPECT_GT(bass, 0.8);
  // The limit is a power of ten, so 3 stands for 1000 Hz: the sine of 100 Hz is cut off and the
  // one of 3000 Hz passes.
  lfo.follower.bandPassMin.continuous.value = 3;
  EXPECT_LT(measure(100), bass - 0.5);
  EXPECT_NEAR(measure(3000), bass, 0.05);
}

TEST_F(LFO, KeepsItsTimesAndItsBandPassThroughPresetsAndResets) {
  // Sets the modes and the filter but not the attack and release, because those have to come
  // through a preset or a reset by themselves.
  const auto check = [&](const char* after) {
    lfo.mode = MLFOMode::Envelope;
    lfo.follower.mode = MLFOFollowerMode::Logarithmic;
    lfo.follower.projection.project = false;
    // The logarithm of 20, so the band begins at 20 Hz.
    lfo.follower.bandPassMin.continuous.value = 1.3010299956639813;
    FillInput(0.5);
    Process(400);
    const double loud = Get(0);
    EXPECT_GT(loud, 0.8) << after;
    FillInput(0);
    Process(1);
    EXPECT_GT(Get(0), loud - 0.4) << after;  // it is released over a tenth of a second
    lfo.follower.bandPassMin.continuous.value = 3;
    FillInput(0.5);
    Process(400);
    // The input is constant and so lies far below the 1000 Hz where the band begins now. If the
    // filter weren't updated, the result would be as loud as before.
    EXPECT_LT(Get(0), 0.2) << after;
  };
  check("nothing");
  MXMLItem empty;
  lfo.Store({false, &empty}, false);
  check("a preset");
  lfo.Reset();
  // The target and the modulator are switched on again, so that the check doesn't depend on how
  // the reset leaves them.
  lfo.targets[0]->enabled = true;
  lfo.SetEnabled(true);
  check("a reset");
}

// --- The envelope

TEST_F(LFO, PlaysItsEnvelopeWhileTheAudioIsLoud) {
  // The source isn't set here, and by default the envelope starts by the loudness of the audio,
  // not by notes.
  lfo.mode = MLFOMode::MIDIEnvelope;
  FillInput(0);
  Process(50);
  EXPECT_EQ(Get(0), 0);
  FillInput(0.5);
  Process(50);
  EXPECT_NEAR(Get(0), 0.5, 1e-6);  // the sustain
  FillInput(0);
  Process(50);
  EXPECT_NEAR(Get(0), 0, 1e-6);
}

TEST_F(LFO, PlaysItsEnvelopeForNotes) {
  lfo.mode = MLFOMode::MIDIEnvelope;
  lfo.envelope.source = MLFOEnvelopeMode::MIDI;
  // The second argument is how many keys are down after the event. The envelope is released when
  // it gets to 0, not when some key goes up.
  const auto play = [&](bool on, int32_t held) {
    lfo.GetMIDIReset().ProcessNote({.velocity = 1, .isOn = on, .heldOnChannel = held});
    Process(50);
    return Get(0);
  };
  EXPECT_EQ(play(false, 0), 0);  // that key was down before
  EXPECT_NEAR(play(true, 1), 0.5, 1e-6);
  EXPECT_NEAR(play(true, 2), 0.5, 1e-6);
  EXPECT_NEAR(play(false, 1), 0.5, 1e-6);
  EXPECT_NEAR(play(false, 0), 0, 1e-6);

  // A key that goes up while nobody listens doesn't hold the envelope for ever.
  play(true, 1);
  lfo.mode = MLFOMode::Normal;
  // The release comes while another mode is active. The envelope has to learn of it all the same,
  // or it would stay at its sustain once the mode is back.
  play(false, 0);
  lfo.mode = MLFOMode::MIDIEnvelope;
  Process(50);
  EXPECT_NEAR(Get(0), 0, 1e-6);
  EXPECT_NEAR(play(true, 1), 0.5, 1e-6);

  // A state is loaded meanwhile. The next key starts it again.
  modulation->InitProcessing(kRate);
  // The count is already 2, as if a key had been held over the loading, and still this press has
  // to start the envelope.
  EXPECT_NEAR(play(true, 2), 0.5, 1e-6);
  EXPECT_NEAR(play(false, 0), 0, 1e-6);
}

// --- Chance

TEST_F(LFO, WandersTheSameWayInTheSamePlace) {
  lfo.mode = MLFOMode::Random;
  time.position = 16;
  std::vector<double> first, second;
  for (int32_t i = 0; i < 400; ++i) first.push_back(Output());
  // Going back to the same place has to give exactly the same values, so the wandering depends on
  // the position and not on what was drawn before.
  time.position = 16;
  for (int32_t i = 0; i < 400; ++i) second.push_back(Output());
  EXPECT_EQ(first, second);
  const auto [low, high] = std::minmax_element(first.begin(), first.end());
  // Guards against a constant output, which would pass the comparison above as well.
  EXPECT_LT(*low + 0.3, *high);

  // Without the host's time it goes on by itself.
  time.position = MHostTimeRecord::kUnknown;
  const double start = Output();
  Process(50);
  EXPECT_NE(Get(0), start);

  lfo.randomizer.speed.continuous.value = 10;
  time.position = 1e300;
  // The position is far beyond any whole number type. A result that is no number would fail here,
  // as its comparison with 0 is false.
  EXPECT_GE(Output(), 0);
}

// --- The pitch

TEST_F(LFO, FollowsThePitch) {
  lfo.mode = MLFOMode::Pitch;
  lfo.pitch.speed.continuous.value = 1;
  const auto follow = [&](double frequency, double amplitude = 0.5) {
    for (int32_t i = 0; i < 60; ++i) {
      FillSine(input, frequency, amplitude);
      Process();
    }
    // Turns the parameter back into a frequency: 0 is 20 Hz and 1 is 20 kHz, three decades above.
    // For 450 Hz the parameter is log10(22.5) / 3, about 0.451.
    return std::pow(10, 1.3010299956639813 + 3 * Get(0));
  };
  EXPECT_NEAR(follow(450), 450, 1);
  EXPECT_NEAR(follow(450, 0), 450, 10);  // the last one stays
  lfo.pitch.shiftOctaves.integer.value = 1;
  EXPECT_NEAR(follow(450), 900, 2);
  lfo.pitch.shiftOctaves.integer.value = 0;
  lfo.pitch.autoTune = true;
  lfo.pitch.autoTuneSpeed.continuous.value = lfo.pitch.autoTuneDepth.continuous.value = 1;
  // The nearest note to 450 Hz is the A at 440 Hz; the next semitone is at about 466 Hz. In the
  // same way 900 Hz goes to 880 Hz.
  EXPECT_NEAR(follow(450), 440, 1);
  // Feeds samples that are no numbers. The next call proves that they don't stay in the detector.
  follow(450, NAN);
  EXPECT_NEAR(follow(900), 880, 2);
}

// A side-chain that only a modulator hears doesn't reach the output, so nothing starts the processing anew.
TEST_F(LFO, OutlivesSamplesThatAreNoNumbers) {
  const struct {
    MLFOMode mode;
    MLFOFollowerMode followerMode;
    double output;
  } cases[] = {
      {MLFOMode::Envelope, MLFOFollowerMode::Linear, 0.5},
      {MLFOMode::Envelope, MLFOFollowerMode::Direct, 0.5},
      {MLFOMode::MIDIEnvelope, {}, 0.5},  // the sustain
  };
  for (const auto& c : cases) {
    // The last one is a number, but its square is too large for a float, so it becomes infinite
    // where a level is computed in floats.
    for (const float broken : {NAN, INFINITY, 1e30f}) {
      lfo.mode = c.mode;
      lfo.follower.mode = c.followerMode;
      // Each case begins anew, so what one leaves behind can't spoil or hide the result of the
      // next.
      modulation->InitProcessing(kRate);
      FillInput(broken);
      for (int32_t i = 0; i < 3; ++i) EXPECT_GE(Output(), 0) << broken;
      FillInput(0.5);
      Process(100);
      EXPECT_NEAR(Get(0), c.output, 0.01) << broken;
      FillInput(0);
      Process(200);
      EXPECT_NEAR(Get(0), 0, 0.01) << broken;
    }
  }
}

// --- Life

TEST_F(LFO, GivesItsTargetsTheirValuesBack) {
  lfo.frequency.continuous.value = 1;
  // Returns the value that the modulator had reached before the end. One more block follows, as
  // some ways of ending take effect only while processing.
  const auto runUntil = [&](const std::function<void()>& end) {
    modulation->EnableModulators(true);
    lfo.SetEnabled(true);
    Process(10);
    const double moved = Get(0);
    end();
    Process();
    return moved;
  };
  EXPECT_NE(runUntil([&] { lfo.SetEnabled(false); }), 0.5);
  EXPECT_EQ(Get(0), 0.5);
  runUntil([&] { modulation->EnableModulators(false); });
  EXPECT_EQ(Get(0), 0.5);

  // The host switches it off.
  const auto switchOff = [&] { lfo.enabled.toggle.value = false; };
  lfo.restoreWhenDisabled = true;
  runUntil(switchOff);
  EXPECT_EQ(Get(0), 0.5);
  lfo.restoreWhenDisabled = false;
  const double left = runUntil(switchOff);
  EXPECT_EQ(Get(0), left);
  // This run starts from the value that was left behind, so that is what it gives back, and not
  // the older 0.5.
  EXPECT_NE(runUntil([&] { lfo.SetEnabled(false); }), left);
  EXPECT_EQ(Get(0), left);
}

// Whatever ends the modulation, and whoever else modulates the same parameter.
TEST_F(LFO, GivesBackOnlyWhatItHasMoved) {
  MLFO& other = modulation->modulators[1];
  MXMLItem copied;
  other.Store({true, &copied}, true);
  const std::pair<const char*, std::function<void()>> ends[] = {
      {"switching it off", [&] { lfo.SetEnabled(false); }},
      {"switching all off", [&] { modulation->EnableModulators(false); }},
      {"unticking the target", [&] { lfo.EnableTarget(0, false); }},
      {"choosing another parameter", [&] { lfo.ChooseParameter(0, 1); }},
      {"deleting the target", [&] { lfo.AddTarget(1, 1), lfo.DeleteTarget(0); }},
      {"learning", [&] { lfo.StartLearn(false); }},
      {"pasting",
       [&] {
         lfo.Store({false, &copied}, true);
       }},
      {"a reset", [&] { lfo.Reset(); }},
      {"random targets", [&] { lfo.RandomizeTargets(); }},
  };
  for (const auto& [name, end] : ends) {
    // A modulator that was off has moved nothing. Its end mustn't write an old backup over the 0.7
    // that was set meanwhile.
    for (const bool isOn : {true, false}) {
      modulation->EnableModulators(true);
      for (MLFO* each : {&lfo, &other}) {
        each->Reset();
        each->ChooseParameter(0, 0);
        each->targets[0]->enabled = true;
      }
      lfo.SetEnabled(isOn);
      // This comes after the switching on, so the backup has to be taken when the first block
      // moves the parameter. Taken earlier, it would bring back another value than 0.3.
      parameters->values[0] = 0.3;  // before it has moved anything
      Process(10);
      EXPECT_EQ(Get(0) != 0.3, isOn);
      if (!isOn) parameters->values[0] = 0.7;
      end();
      // There is no Process in between, so the ending call has to give the value back by itself.
      EXPECT_EQ(Get(0), isOn ? 0.3 : 0.7) << name;
    }
  }

  // Two modulators, by turns.
  for (MLFO* each : {&lfo, &other}) {
    each->Reset();
    each->ChooseParameter(0, 0);
    each->targets[0]->enabled = true;
  }
  parameters->values[0] = 0.3;
  // The second one starts on a value that the first one has already moved, and the first one ends
  // while the second still runs. The last to end has to bring back 0.3, not the moved value that
  // it found.
  for (const auto& [each, isOn] : {std::pair(&lfo, true), {&other, true}, {&lfo, false}, {&other, false}}) {
    each->SetEnabled(isOn);
    Process(10);
  }
  EXPECT_EQ(Get(0), 0.3);
}

TEST_F(LFO, KeepsItsTargetsInRangeWhateverIsStored) {
  lfo.GetMIDIReset().enabled = true;
  lfo.GetMIDIReset().phase = 1e308;
  MXMLItem item;
  lfo.Store({true, &item}, true);
  item.FindSubItem("Parameter")->SetAttribute("ValueBackup", "1000");
  lfo.Store({false, &item}, true);
  // After this call the loaded backup counts as the value to give back, so switching off writes
  // it. The 1000 is brought into range and arrives as 1.
  modulation->KeepLoadedTargetsMoved();
  lfo.GetMIDIReset().ProcessNote({.velocity = 1, .isOn = true, .heldOnChannel = 1});
  EXPECT_GE(Output(), 0);
  lfo.SetEnabled(false);
  EXPECT_EQ(Get(0), 1);
}

std::vector<MString> Names(const MXMLItem& item) {
  std::vector<MString> names;
  for (const MAttribute& attribute : item.GetAttributes()) names.push_back(attribute.name);
  return names;
}

TEST_F(LFO, StoresWhatIsNotAsUsual) {
  MLFO& fresh = modulation->modulators[3];
  MXMLItem item;
  // The false leaves out the targets, which is why there is no "Parameter" below.
  fresh.Store({true, &item}, false);
  using Is = std::vector<MString>;
  EXPECT_EQ(Names(item), Is({"CurrentPresetIndex", "Mode"}));
  EXPECT_EQ(Names(*item.FindSubItem("Envelope")), Is({"FollowerMode", "Project", "RMSLength"}));
  EXPECT_EQ(Names(*item.FindSubItem("AudioEnvelope")), Is({"Project", "Threshold"}));
  EXPECT_EQ(Names(*item.FindSubItem("Random")), Is({"Project"}));
  EXPECT_EQ(Names(*item.FindSubItem("Pitch")), Is({"MaxFrequencyRec", "Speed", "Stabilization", "Threshold"}));
  EXPECT_EQ(Names(*item.FindSubItem("Sync")), Is({"Length"}));
  EXPECT_FALSE(item.FindSubItem("Parameter"));

  // What is missing isn't what a new modulator has.
  MXMLItem empty;
  // Loading sets what is missing to fixed values, and a new modulator writes those fields where it
  // differs from them. RMSLength is an example: it is written above, and without it 0.01 is read.
  lfo.Store({false, &empty}, false);
  EXPECT_TRUE(lfo.enabled.toggle.value);
  EXPECT_EQ(lfo.follower.mode, MLFOFollowerMode::Linear);
  EXPECT_TRUE(lfo.follower.projection.project && lfo.envelope.projection.project && lfo.randomizer.projection.project);
  EXPECT_EQ(lfo.follower.rmsLength.continuous.value, 0.01);
  EXPECT_EQ(lfo.pitch.speed.continuous.value, 1);
  EXPECT_NEAR(std::pow(10, lfo.pitch.maxRecognized.continuous.value), 20000, 1e-6);

  // The old way to choose the mode: it wins over the Mode attribute that the item has as well.
  item.FindSubItem("Envelope")->SetAttribute("Enabled", "1");
  item.FindSubItem("Envelope")->SetAttribute("RMSLength", "0.05");  // longer than the host has it
  item.FindSubItem("Envelope")->SetAttribute("Attack", "-5");
  lfo.Store({false, &item}, false);
  EXPECT_EQ(lfo.mode, MLFOMode::Envelope);
  EXPECT_EQ(lfo.follower.rmsLength.continuous.value, 0.05);
  // A negative time is raised to 0, while the long RMSLength above is kept as it is stored.
  EXPECT_EQ(lfo.follower.attack.continuous.value, 0);

  lfo.Reset();
  lfo.SetEnabled(false);
  MXMLItem again;
  lfo.Store({true, &again}, false);
  // Compares the names at the top and in "Pitch", because "Envelope" of the first item was changed
  // above and would differ.
  EXPECT_EQ(Names(again), Names(item));
  EXPECT_EQ(Names(*again.FindSubItem("Pitch")), Names(*item.FindSubItem("Pitch")));
}

}  // namespace
