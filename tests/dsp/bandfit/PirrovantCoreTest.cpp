/*
 * Runs noise, drawn curves and small WAV files through PirrovantCore and checks the bands,
 * messages and stored states that result. Toggling an analysis on, playing blocks and toggling it
 * off gives a target or a source spectrum; Equalize or Separate then compares the two and writes
 * bands into the equalizer, whose curve GetResponse reads back in dB. The toggles have to come in
 * pairs, or the next one does the opposite of what a test means. Seeds are fixed, so the
 * tolerances allow for the randomness of noise but the results repeat.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <random>
#include <thread>

#include "core/text/MFormat.h"
#include "core/text/shownPath.h"
#include "dsp/bandfit/PirrovantCore.h"
#include "dsp/equalizer/EqShapeGraphModel.h"
#include "dsp/simd/vectors.h"
#include "support/Bytes.h"
#include "support/TemporaryFolder.h"
#include "support/throws.h"

namespace {

constexpr double kRate = 48000;
constexpr int32_t kBlock = 512;

using Sound = std::vector<float>;

Sound MakeNoise(double seconds, uint32_t seed) {
  std::mt19937 random(seed);
  Sound noise(static_cast<size_t>(seconds * kRate));
  // Scales the 32 random bits to -0.5 to 0.5: 0 gives -0.5 and 2^31 gives 0. The sequence of
  // std::mt19937 is laid down by the standard, which isn't so for the library's distributions.
  for (float& sample : noise) sample = static_cast<float>(random() * 0x1p-32 - 0.5);
  return noise;
}

// Takes the sound by value and filters that copy in place, so the caller's sound stays as it was.
// The runner is new for each call, so nothing rings on from one sound into another.
Sound Filter(Sound sound, MAudioFilters::FilterType type, double gain, double frequency, double q) {
  MFilterCascade filter;
  filter.Add(type, gain, frequency, kRate, q);
  MIIRFilterRunner runner;
  filter.Process(&runner, sound.data(), sound.data(), static_cast<int32_t>(sound.size()));
  return sound;
}

struct Progress : MProgress {
  void SetText(const MString& text) override { texts.push_back(text); }
  void SetPosition(double position) override {
    // Stands in for a user who cancels: the exception goes up through the work that reports its
    // progress. With the default end of 1 nothing is cancelled as long as positions stay within 0
    // to 1.
    if (position > end) throw MException("", "Processing has been cancelled.", MExceptionGeneral);
  }
  std::vector<MString> texts;
  double end = 1;
};

// The test is itself the analyser's display, with an Invalidate that does nothing, so no window is
// needed.
class PirrovantCoreTest : public testing::Test, public MSpectralAnalyzerDisplay {
 protected:
  PirrovantCoreTest() {
    equalizer.lock = &lock;
    equalizer.SetChannelCount(1);
    equalizer.Prepare(kRate, 1);
    core.SetSampleRate(kRate);
    core.analyser.SetDisplay(this);
  }
  void Invalidate() override {}

  // Feeds whole blocks only and drops the rest: 5 s are 240000 samples, or 468 blocks with 384
  // samples left over. The sound goes straight to the analyzers, not through the equalizer.
  void Play(const Sound& sound) {
    for (size_t i = 0; i + kBlock <= sound.size(); i += kBlock) {
      const float* const channel = sound.data() + i;
      core.FeedAnalyzers(&channel, nullptr, kBlock, 1, true);
    }
  }
  // Expects that no analysis is running. The target is finished before the source begins, so
  // neither sound gets into the other's spectrum.
  void AnalyseBoth(const Sound& target, const Sound& source) {
    core.ToggleTargetAnalysis();
    Play(target);
    core.ToggleTargetAnalysis();
    core.ToggleSourceAnalysis();
    Play(source);
    core.ToggleSourceAnalysis();
  }

  double GetResponse(double frequency) const {
    EqShapeGraphModel shape;
    equalizer.TakeShape(shape, 0);
    return shape.GetResponseDb(frequency);
  }

  // The order matters: the equalizer points to the lock and the core is built on the equalizer, so
  // members are destroyed in reverse, users first.
  MLock lock;
  OmbrellProcessor equalizer;
  PirrovantCore core{equalizer};
};

TEST_F(PirrovantCoreTest, MakesOneSoundLikeAnother) {
  // The seeds differ, so the spectra agree only on average, and 20 s of noise keep the difference
  // small.
  AnalyseBoth(MakeNoise(20, 1), Filter(MakeNoise(20, 2), MAudioFilters::FilterType::Peak, -9, 2000, 1));
  core.analyser.settings.smoothness = 0.03;
  // Nothing is left of what the bands did before.
  for (OmbrellProcessor::BandPoint& band : equalizer.bands) {
    band.dynamics.depth = 24;
    band.harmonicsDepth = 0.5;
  }
  // An empty message means that bands were set; otherwise the text says why not.
  EXPECT_EQ(core.Equalize(), "");
  Sound noise = MakeNoise(0.5, 3);
  float* const channel = noise.data();
  // Sound has to run before the response is read, so that a dynamic depth left in a band would
  // have a chance to move it.
  equalizer.ProcessBlock(&channel, &channel, &channel, static_cast<int32_t>(noise.size()));
  // Only the shape counts, so the other frequencies are compared with 100 Hz, which the filter at
  // 2000 Hz hardly touches.
  const double level = GetResponse(100);
  EXPECT_NEAR(GetResponse(2000) - level, -9, 1.5);
  EXPECT_NEAR(GetResponse(1000) - level, -3.3, 1.5);
  EXPECT_NEAR(GetResponse(10000) - level, 0, 1.5);
}

// Recordings of voices and solos have pauses, and those that were compressed have them in each frequency.
TEST_F(PirrovantCoreTest, HearsNoPauses) {
  const Sound sound = Filter(MakeNoise(5, 1), MAudioFilters::FilterType::LowPass, 0, 2000, 0.7);
  Sound withPause = sound;
  // Adds 10 s of silence to 5 s of sound. Averaged over everything, the power would fall to a
  // third, or by 4.8 dB, far outside the 1 dB allowed below.
  withPause.resize(3 * sound.size());
  AnalyseBoth(withPause, sound);
  // The message isn't checked, since with two sounds this much alike there may be nothing to do.
  core.Equalize();
  for (const double frequency : {50, 200, 1000, 5000, 12000}) EXPECT_NEAR(GetResponse(frequency), 0, 1) << frequency;
}

// How loud two recordings are means nothing, in whatever range they are made alike.
TEST_F(PirrovantCoreTest, KeepsTheLevelOfTheTarget) {
  const Sound bass = Filter(MakeNoise(5, 1), MAudioFilters::FilterType::LowPass, 0, 150, 0.7);
  const Sound bright = Filter(MakeNoise(5, 2), MAudioFilters::FilterType::HighShelf, 12, 1000, 0.7);
  // Two ranges with both directions make four cases, so a dull sound is made bright as well as a
  // bright one dull.
  for (const auto& [lowest, highest] : {std::pair(20, 20000), {200, 5000}}) {
    core.lowestFrequency.Set(lowest);
    core.highestFrequency.Set(highest);
    for (const auto& [target, source] : {std::pair(&bass, &bright), {&bright, &bass}}) {
      AnalyseBoth(*target, *source);
      core.Equalize();
      Sound equalized = *target;
      for (size_t i = 0; i + kBlock <= equalized.size(); i += kBlock) {
        float* const channel = equalized.data() + i;
        equalizer.ProcessBlock(&channel, &channel, &channel, kBlock);
      }
      const auto getLevel = [](const Sound& sound) {
        // A sum instead of a mean is enough, because the two sounds compared have the same length.
        return 10 * std::log10(SumOfSquares(sound.data(), static_cast<int32_t>(sound.size())));
      };
      EXPECT_NEAR(getLevel(equalized), getLevel(*target), 4) << (target == &bass) << " from " << lowest;
    }
  }
}

TEST_F(PirrovantCoreTest, MeasuresWhileTheAnalyserIsPaused) {
  // Freezing concerns the picture only; the measurement has to go on.
  core.analyser.settings.freeze = true;
  AnalyseBoth(MakeNoise(1, 1), MakeNoise(1, 2));
  EXPECT_TRUE(core.GetTarget().isDefined);
  EXPECT_TRUE(core.GetSource().isDefined);
}

TEST_F(PirrovantCoreTest, KeepsAMeasuredSourceUnlessAnotherIsDrawn) {
  core.SetDrawing(true);
  core.ToggleSourceAnalysis();  // ends it
  EXPECT_FALSE(core.IsDrawing());
  Play(MakeNoise(1, 1));
  core.ToggleSourceAnalysis();
  // A copy, so that it can be compared after the core's own spectrum may have changed.
  const MSpectrum measured = core.GetSource().spectrum;
  core.SetDrawing(true);
  // Nothing was moved, so closing the drawing must not replace the measurement by the envelope.
  // Moving a single point, as below, is what makes the drawing count.
  core.SetDrawing(false);
  EXPECT_EQ(core.GetSource().spectrum, measured);

  core.SetDrawing(true);
  core.sourceEnvelope.points[1]->y = -10;
  core.SetDrawing(false);
  EXPECT_NE(core.GetSource().spectrum, measured);
}

TEST_F(PirrovantCoreTest, TellsWhenThereIsNothingToDo) {
  const Sound noise = MakeNoise(2, 1);
  AnalyseBoth(noise, noise);
  const auto before = equalizer.bands[0].x;
  EXPECT_EQ(core.Equalize(), "There is nothing to equalize, because the analysis shows it is already perfect.");
  core.spaceInMixLimit.Set(0);
  EXPECT_THAT(Utf8(core.Separate()), testing::EndsWith("\n\nSince you are trying to separate, you may want to use "
                                                       "Settings/Space in mix limit controller to decrease requested "
                                                       "separation limit."));
  // With nothing to do the bands are left alone, not reset.
  EXPECT_EQ(equalizer.bands[0].x, before);
}

// Where a recording has nothing but noise, or a damaged analysis says so.
TEST_F(PirrovantCoreTest, RaisesNothingByMoreThanABandCan) {
  const auto findHighest = [&] {
    core.Equalize();
    double highest = 0;
    // Steps of 10 % give 73 frequencies from 20 Hz up. The search starts from 0, so a curve that
    // only cuts gives 0.
    for (double frequency = 20; frequency < 20000; frequency *= 1.1)
      highest = std::max(highest, GetResponse(frequency));
    return highest;
  };
  Sound muffled = MakeNoise(5, 1);
  // Four passes take the lows much further down than a band can lift, so without a limit the boost
  // asked for would be enormous. About 24 dB is what may come out.
  for (int32_t i = 0; i < 4; ++i) muffled = Filter(muffled, MAudioFilters::FilterType::HighPass, 0, 200, 0.7);
  AnalyseBoth(muffled, MakeNoise(5, 2));
  EXPECT_NEAR(findHighest(), 24, 3);

  AnalyseBoth(MakeNoise(5, 1), MakeNoise(5, 2));
  MXMLItem state("AutoEqualizer");
  // The first member gives the direction: true writes the state into the item, false reads it
  // back.
  core.Store({true, &state});
  MSpectrum damaged = core.GetTarget().spectrum;
  damaged[100] = NAN;
  damaged[200] = 1e30f;
  damaged[300] = -damaged[300];
  // The size stays right and only values are bad, so a check of the length alone wouldn't notice.
  // Both sounds are plain noise, so whatever rises by 3 dB or more would come from the damaged
  // points.
  state.GetOrAddSubItem("TargetAnalysis")->SetBinaryValue(damaged.data(), sizeof damaged, false);
  core.Store({false, &state});
  EXPECT_LT(findHighest(), 3);

  damaged.fill(0);
  state.GetOrAddSubItem("TargetAnalysis")->SetBinaryValue(damaged.data(), sizeof damaged, false);
  core.Store({false, &state});
  // A spectrum of nothing but zeros counts as no analysis at all.
  EXPECT_FALSE(core.GetTarget().isDefined);
}

TEST_F(PirrovantCoreTest, MakesRoomInAMix) {
  const Sound noise = MakeNoise(5, 1);
  AnalyseBoth(noise, Filter(noise, MAudioFilters::FilterType::BandPass, 0, 1000, 4));
  core.spaceInMixLimit.Set(-20);
  core.maxBands.Set(1);
  EXPECT_EQ(core.Separate(), "");
  // x is the decimal logarithm of the frequency, 3 for 1000 Hz. 0.2 octaves allow about 871 to
  // 1149 Hz.
  EXPECT_NEAR(std::log2(std::pow(10, equalizer.bands[0].x) / 1000), 0, 0.2);
  EXPECT_LT(equalizer.bands[0].y, -10);
  // Only one band was allowed, so the others have to be off.
  EXPECT_FALSE(equalizer.bands[1].enabled);
}

TEST_F(PirrovantCoreTest, KeepsToWhatIsAllowed) {
  const Sound noise = MakeNoise(5, 1);
  AnalyseBoth(noise, Filter(noise, MAudioFilters::FilterType::Peak, 12, 200, 1));
  core.neverAmplify = true;
  core.Equalize();
  // The source has 12 dB more at 200 Hz, so without the ban this is where a boost would appear.
  for (const double frequency : {30, 100, 200, 400, 1000, 10000}) EXPECT_LT(GetResponse(frequency), 1) << frequency;

  core.neverAmplify = false;
  // The limits are crossed, which leaves no frequency to work on: the band must get no gain, and
  // nothing may fail.
  core.lowestFrequency.Set(10000);
  core.highestFrequency.Set(100);
  core.Equalize();
  EXPECT_EQ(equalizer.bands[0].y, 0);

  // The crossed limits would otherwise stay in force for the rest of the test.
  core.lowestFrequency.SetDefault();
  core.highestFrequency.SetDefault();
  AnalyseBoth(noise, Filter(noise, MAudioFilters::FilterType::HighPass, 0, 200, 0.7));
  for (const bool isDisabled : {true, false}) {
    core.disablePassNotch = isDisabled;
    core.Equalize();
    const bool hasPassOrNotch = std::ranges::any_of(equalizer.bands, [](const OmbrellProcessor::BandPoint& band) {
      // Types without a gain are the pass and notch filters; bands that are off don't count.
      return band.enabled && !GetFilterTypeInfo(BandTypeToFilterType(band.type)).hasGain;
    });
    EXPECT_EQ(hasPassOrNotch, !isDisabled);
  }
}

TEST_F(PirrovantCoreTest, SwitchesTheEqualizerOffWhileItMeasures) {
  core.ToggleTargetAnalysis();
  // The analyzers hear what comes out of the equalizer, so active bands would become part of the
  // measurement.
  EXPECT_FALSE(equalizer.processesBands);
  core.ToggleTargetAnalysis();
  EXPECT_TRUE(equalizer.processesBands);
}

TEST_F(PirrovantCoreTest, TakesADrawnSource) {
  core.SetDrawing(true);
  core.SetDrawing(false);
  const MSpectrum& spectrum = core.GetSource().spectrum;
  // Here no measured source has to be kept, so the envelope is taken even though no point was
  // moved.
  EXPECT_TRUE(core.GetSource().isDefined);
  // The untouched envelope in amplitudes: -20 dB at the first point, -9.96 dB at point 341 and
  // -69.87 dB at the last.
  EXPECT_NEAR(spectrum[0], 0.1, 1e-6);
  EXPECT_NEAR(spectrum[341], 0.31783, 1e-5);
  EXPECT_NEAR(spectrum[1023], 3.2106e-4, 1e-8);
}

TEST_F(PirrovantCoreTest, KeepsSourcesInFiles) {
  core.SetDrawing(true);
  core.SetDrawing(false);
  const TemporaryFolder folder;
  core.StoreSource().SaveToCompressedFile(folder.Path("mine"), "utf-8");

  PirrovantCore other(equalizer);
  EXPECT_THROWS(other.StoreSource(), "You have to analyse your recording first using Analyse button.",
                MExceptionGeneral);
  other.SetSource(PirrovantCore::ReadSourceAnalysis(folder.Path("mine")));
  // Compared exactly, so the file has to keep the floats bit by bit.
  EXPECT_EQ(other.GetSource().spectrum, core.GetSource().spectrum);

  const MString path = folder.Write("other", "<Other>00</Other>");
  EXPECT_THROWS(PirrovantCore::ReadSourceAnalysis(path), Format("{0} contains no source analysis.", ToShownPath(path)),
                MExceptionGeneral);
}

TEST_F(PirrovantCoreTest, StoresItsSettings) {
  core.SetDrawing(true);
  core.SetDrawing(false);
  core.maxBands.Set(7);
  core.neverAmplify = true;
  core.lowestFrequency.Set(50);
  core.spaceInMixLimit.Set(-12.5);
  core.algorithm.Set(ZeltAlgorithm::Optimized);
  // Values such as 0.25 and -12.5 are exact in binary, so the checks below can ask for equality.
  core.transformation.points[0]->y = 0.25;
  MXMLItem item("AutoEqualizer");
  core.Store({true, &item});

  PirrovantCore loaded(equalizer);
  loaded.Store({false, &item});
  EXPECT_FALSE(loaded.GetTarget().isDefined);
  EXPECT_TRUE(loaded.GetSource().isDefined);
  EXPECT_EQ(loaded.GetSource().spectrum, core.GetSource().spectrum);
  EXPECT_EQ(loaded.maxBands.Get(), 7);
  EXPECT_TRUE(loaded.neverAmplify);
  EXPECT_EQ(loaded.lowestFrequency.Get(), 50);
  EXPECT_EQ(loaded.spaceInMixLimit.Get(), -12.5);
  EXPECT_EQ(loaded.algorithm.Get(), ZeltAlgorithm::Optimized);
  EXPECT_EQ(loaded.transformation.points[0]->y, 0.25);
  // Loading replaces the points that a new core begins with; added to them, they would be more.
  EXPECT_EQ(loaded.sourceEnvelope.points.Count(), 4);

  item.SetAttribute("MaxAdaptionBars", "4000");
  // A number out of range is ignored and the current 7 stays, whereas a missing attribute brings
  // back the default of 4.
  loaded.Store({false, &item});
  EXPECT_EQ(loaded.maxBands.Get(), 7);
  item.RemoveAttribute("MaxAdaptionBars");
  loaded.Store({false, &item});
  EXPECT_EQ(loaded.maxBands.Get(), 4);
}

TEST_F(PirrovantCoreTest, StoresWhatIsBeingDrawnForTheStateAtHand) {
  PirrovantCore other(equalizer);
  other.SetDrawing(false);
  MXMLItem otherState("AutoEqualizer"), state("AutoEqualizer");
  other.Store({true, &otherState});

  core.SetDrawing(true);
  core.sourceEnvelope.points[1]->y = -170;  // deeper than the picture
  // Stored while the drawing is still open, so the state must contain the moved point already.
  core.Store({true, &state});
  // Loading ends the drawing and drops what was drawn; otherwise the curve would end up in a state
  // it doesn't belong to.
  core.Store({false, &otherState});
  EXPECT_FALSE(core.IsDrawing());
  EXPECT_EQ(core.GetSource().spectrum, other.GetSource().spectrum);

  core.Store({false, &state});
  EXPECT_EQ(core.sourceEnvelope.points[1]->y, -170);
  const MSpectrum stored = core.GetSource().spectrum;
  EXPECT_NE(stored, other.GetSource().spectrum);
  // Opening the drawing without an edit must not pull the point at -170 into the visible range,
  // which would change the spectrum when stored.
  core.SetDrawing(true);  // only to look
  core.Store({true, &state});
  core.Store({false, &state});
  EXPECT_EQ(core.GetSource().spectrum, stored);

  core.ToggleTargetAnalysis();
  // A load also ends a running analysis and has to switch the bands on again, which the toggle had
  // switched off.
  core.Store({false, &state});
  EXPECT_FALSE(core.IsAnalysing());
  EXPECT_TRUE(equalizer.processesBands);
}

TEST_F(PirrovantCoreTest, AnalysesWholeFiles) {
  Bytes samples;
  for (int32_t i = 0; i < 44100; ++i)
    samples.Little16(static_cast<uint64_t>(std::lround(32767 * std::sin(2 * std::numbers::pi * 1000 * i / 44100))));
  // Builds a mono WAV file with 16 bits per sample at 44100 Hz. The RIFF size, the byte rate and
  // the block size are 0, so the file has to load without them; only the size of the data is
  // right, 2 bytes for each sample.
  const auto write = [&](size_t count) {
    return Bytes("RIFF")
        .Little32(0)
        .Text("WAVEfmt ")
        .Little32(16)
        .Little16(1)
        .Little16(1)
        .Little32(44100)
        .Little32(0)
        .Little16(0)
        .Little16(16)
        .Text("data")
        .Little32(2 * count)
        .Text(samples.substr(0, 2 * count));
  };
  const TemporaryFolder folder;
  const MString sine = folder.Write("sine.wav", write(44100)), click = folder.Write("click.wav", write(100));

  // Whether the analyser is paused doesn't matter, and what plays isn't mixed in.
  core.analyser.settings.freeze = true;
  Progress progress;
  // The second argument picks the source with true and the target with false. The file has 44100
  // Hz and the core 48000 Hz, hence the step that resamples.
  core.AnalyseFile(sine, true, progress);
  EXPECT_THAT(progress.texts, testing::ElementsAre("Loading the file...", "Resampling...", "Analysing..."));
  EXPECT_FALSE(core.IsAnalysing());
  ASSERT_TRUE(core.GetSource().isDefined);
  const MSpectrum measured = core.GetSource().spectrum;
  const auto peak = std::max_element(measured.begin(), measured.end()) - measured.begin();
  // Points are about 7 Hz apart here, so the peak may be off by one.
  EXPECT_NEAR(GetSpectrumFrequencies()[peak], 1000, 12);
  EXPECT_NEAR(measured[peak], 0.45, 0.05);

  EXPECT_THROWS(core.AnalyseFile(click, true, progress), "The file is too short to be analysed.", MExceptionGeneral);
  // A file that fails must leave the earlier source as it was.
  EXPECT_EQ(core.GetSource().spectrum, measured);

  // Goes on with what plays until it is stopped.
  progress.end = 0.5;
  EXPECT_THROWS(core.AnalyseFile(sine, false, progress), "Processing has been cancelled.", MExceptionGeneral);
  EXPECT_TRUE(core.IsAnalysing());
  core.ToggleTargetAnalysis();
  // What was heard of the file before the cancellation is enough for a target.
  EXPECT_TRUE(core.GetTarget().isDefined);
}

TEST_F(PirrovantCoreTest, LetsBlocksPassWhileSettingsChange) {
  // The lock is held until the test ends, so a block or a setting that waited for it would never
  // return: a failure shows as a hang in join, not as a failed check. Other threads do the work
  // because a lock may let its own holder in again.
  const MLockGuard busy(core.analyser.lock);
  const Sound sound = MakeNoise(0.1, 1);
  std::thread([&] { Play(sound); }).join();
  std::thread([&] { core.analyser.SetSmoothing(0.1); }).join();
}

// For the thread sanitizer, above all.
TEST_F(PirrovantCoreTest, WorksWhileSoundRuns) {
  std::atomic<bool> isDone{false};
  // Plays the part of the audio thread: it holds the equalizer's lock for a whole block and keeps
  // the order input, equalizer, analyzers. The output overwrites the block, which then serves as
  // the next input.
  std::thread audio([&] {
    Sound sound = MakeNoise(0.1, 1), silence(sound.size());
    while (!isDone) {
      float* const channel = sound.data();
      const float* const sideChain = silence.data();
      MLockGuard guard(&lock);
      core.FeedInput(&channel, kBlock, 1, true);
      equalizer.ProcessBlock(&channel, &sideChain, &channel, kBlock);
      core.FeedAnalyzers(&channel, &sideChain, kBlock, 1, true);
    }
  });
  // Saves, loads and changes the rate without taking the lock itself, so the core has to protect
  // its own state.
  std::thread host([&] {
    MXMLItem item("AutoEqualizer");
    while (!isDone) {
      core.Store({true, &item});
      core.Store({false, &item});
      core.SetSampleRate(kRate);
    }
  });
  for (int32_t i = 0; i < 5; ++i) {
    core.ToggleTargetAnalysis();
    core.analyser.UpdateGraphs();
    core.ToggleTargetAnalysis();
    core.SetDrawing(i % 2);
    core.Equalize();
  }
  // Both threads have to be joined before the last part, which needs the core for itself to show
  // that it still measures.
  isDone = true;
  audio.join();
  host.join();
  MXMLItem item("AutoEqualizer");
  core.Store({false, &item});  // a load between two toggles has let the second begin an analysis: this ends it
  core.ToggleTargetAnalysis();
  Play(MakeNoise(1, 1));
  core.ToggleTargetAnalysis();
  EXPECT_TRUE(core.GetTarget().isDefined);
}

}  // namespace
