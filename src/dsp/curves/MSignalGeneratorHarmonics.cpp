// How a signal generator makes its harmonics.
#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <vector>

#include "core/MRandom.h"
#include "core/MSeededRandom.h"
#include "core/rounding.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "dsp/curves/MSignalGenerator.h"
#include "dsp/simd/vectors.h"
#include "dsp/spectrum/MPitchDetectorFFT.h"
#include "vector/simd.h"

namespace {

constexpr int32_t kCount = MSignalGeneratorSettings::kMaxHarmonics;
constexpr double kActive = 0.00001;  // post-processing below it is left out

// How well two notes agree that lie so many semitones apart.
constexpr double kConsonance[] = {1.0, 0.1, 0.6, 0.3, 0.3, 0.5, 0.15, 0.8, 0.15, 0.4, 0.45, 0.2};

// From 0 to 1.
double Draw(MSeededRandom& random) { return static_cast<double>(random.Next()) * 0x1p-64; }

// Harmonic 3 lies 19.02 semitones up, so 19 % 12 = 7 picks 0.8, and being 0.02 off costs almost
// nothing. At harmonicity 0 the factor is 1 for each harmonic. Towards 0.5 it becomes the
// consonance, towards -0.5 its complement, and beyond these the exponent grows from 1 to 5 to
// sharpen the choice. The branches meet at their borders, so turning the control causes no jump.
double HarmonicityFactor(int32_t harmonic, double harmonicity) {
  const double semitones = 12 * std::log2(harmonic);
  const int64_t nearest = RoundHalfUp(semitones);
  const double mistuning = 2 * (semitones - static_cast<double>(nearest));
  const double consonance = std::max(kConsonance[nearest % 12] - mistuning * mistuning, 0.0);
  if (harmonicity >= 0.5) return std::pow(consonance, 8 * (harmonicity - 0.5) + 1);
  if (harmonicity >= 0) return 1 - 2 * harmonicity + 2 * harmonicity * consonance;
  if (harmonicity > -0.5) return 1 + 2 * harmonicity * consonance;
  return std::pow(1 - consonance, 8 * (-harmonicity - 0.5) + 1);
}

// The first rise through zero in front of `end`, or the end.
int32_t FindRise(const float* samples, int32_t first, int32_t end) {
  for (int32_t i = std::max(first, 1); i < end; ++i) {
    if (samples[i - 1] < 0 && samples[i] >= 0) return i;
  }
  return end;
}

// From 0 to 32767.
int32_t DrawInteger() { return static_cast<int32_t>(MRandom::Next() & 0x7fff); }

}  // namespace

// Cuts one period out of the sample and stretches it to a whole cycle. It touches no member, so it
// can run without the lock. On failure the cycle is empty and the log says why.
MSignalGenerator::Period MSignalGenerator::FindPeriod(const MSampleData& sample, double relativePosition) {
  const auto fail = [](const char* message) { return Period{{}, Translate(message)}; };
  const int32_t length = sample.length;
  if (length < kCycleLength) return fail("Sample not loaded or too short.");
  const auto position = static_cast<int32_t>(relativePosition * length);
  const int32_t start = std::max(std::min(position, length - 2 * kCycleLength), 0);
  const float* samples = sample.channels[0] + start;
  const double rate = sample.sampleRate;

  // A second is enough for the pitch.
  const auto detector = std::make_unique<MPitchDetectorFFT>();
  detector->SetSampleRate(rate);
  detector->SetSettings({.minFrequency = 20});
  const int64_t second = std::clamp<int64_t>(RoundHalfUp(rate), kCycleLength, length - start);
  detector->Process(samples, static_cast<int32_t>(second));
  const double pitch = detector->GetPitch();
  if (pitch <= 10) return fail("Unable to detect sample pitch.");

  // From one rise through zero to the first that is a period later. Without any, a whole cycle will do.
  const int32_t first = std::min(FindRise(samples, 1, std::min(kCycleLength + 1, length - start)), kCycleLength);
  samples += first;
  const int32_t available = std::min(length - start - first, kCycleLength);
  const int32_t period = static_cast<int32_t>(std::min<double>(rate / pitch, kCycleLength));
  // Begins two samples early because the pitch is an estimate. At 48000 Hz and a pitch of 440 Hz a
  // period is 109 samples, so the search starts at 107 and passes over smaller wiggles through
  // zero before that.
  const int32_t last = FindRise(samples, period - 2, available);
  // Running out of data before a rise means that the period is cut off. With a full cycle at hand
  // it is no failure.
  if (last == available && available < kCycleLength) return fail("Sample not loaded or too short.");
  const int32_t count = std::min(last + 1, kCycleLength);

  std::vector<float> cycle(kCycleLength);
  std::copy_n(samples, count, cycle.data());
  StretchArrayLinear(cycle.data(), count, kCycleLength);
  const MString log = Format(
      Translate("Sample analyzed successfuly.\nDetected pitch {0}Hz, length of a period {1} samples"), pitch, count);
  return {std::move(cycle), log};
}

// Starts from the sample's harmonics, blends in random ones and brings the strongest to 1 before
// PostProcessHarmonics, whose thresholds expect levels up to 1. The random numbers come from one
// stream that starts at the seed, so changing the number or order of draws changes what a stored
// seed sounds like. SetSample calls this with the lock held, so the lock must be recursive.
void MSignalGenerator::GenerateHarmonics() {
  MLockGuard guard(lockRef);
  m_pendingRegenerate = false;
  // A preset may have moved it.
  if (settings.harmonics.samplePosition != m_analysedPosition) AnalyseSample(settings.harmonics.samplePosition);
  if (m_hasAnalysedPeriod) SetHarmonicsFromWaveform(m_analysedPeriod.channels[0]);
  auto& levels = settings.magnitudes;
  MSeededRandom random(static_cast<uint64_t>(settings.harmonics.seed));
  // Without a usable period everything is random. At a sample ratio of 1 nothing is drawn here,
  // and the noise later gets the first numbers of the stream.
  const double share = m_hasAnalysedPeriod ? 1 - settings.harmonics.sampleRatio : 1;
  if (share != 0) SynthesizeHarmonics(random, share);
  const float highest = *std::max_element(std::begin(levels), std::end(levels));
  if (highest > 1e-10f) {
    for (float& level : levels) level /= highest;
  }
  PostProcessHarmonics(random);
}

// Random harmonics, of which a share goes into those that are there.
void MSignalGenerator::SynthesizeHarmonics(MSeededRandom& random, double share) {
  const auto& harmonics = settings.harmonics;
  const auto mix = [share](float& value, double added) {
    value = static_cast<float>(value * (1 - share) + added * share);
  };
  // Decides how many harmonics stay silent. A fullness of 0.5 gives an emptiness of 1/1024, so
  // presence runs from about -0.98 to 1.2 before clamping, and a chance below about 0.45 gives
  // nothing. At fullness 1 the presence is the chance itself.
  const double emptiness = std::pow(1 - harmonics.fullness, 10);
  const double lowest = -1000 * emptiness, highest = 200 * emptiness + 1;
  const double steepness = 10 * harmonics.slope * harmonics.slope;

  mix(settings.magnitudes[0], harmonics.fundamentalMinimum + Draw(random) * (1 - harmonics.fundamentalMinimum));
  mix(settings.phases[0], 0);
  for (int32_t k = 1; k < kCount; ++k) {
    mix(settings.phases[k], Draw(random));
    const double chance = Draw(random);
    const double presence = std::clamp((1 - chance) * lowest + chance * highest, 0.0, 1.0);
    const double height = static_cast<double>(k) / kCount;
    // A slope of 0 makes the exponent 0 and the tilt 1 throughout. At -0.5 the exponent is 2.5, so
    // halfway up, at k = 128, the tilt is 0.5^2.5, about 0.18.
    const double tilt = std::pow(harmonics.slope >= 0 ? height : 1 - height, steepness);
    mix(settings.magnitudes[k], tilt * presence * HarmonicityFactor(k + 1, harmonics.harmonicity));
  }
}

void MSignalGenerator::PostProcessHarmonics(MSeededRandom& random) {
  auto& levels = settings.magnitudes;
  const auto& harmonics = settings.harmonics;
  if (harmonics.sharpen != 0) {
    SimdPowConst32f(levels, static_cast<float>(std::pow(4, harmonics.sharpen)), levels, kCount);
  }
  if (harmonics.noise > kActive) {
    for (int32_t k = 1; k < kCount; ++k) {
      levels[k] = static_cast<float>(std::clamp(levels[k] + harmonics.noise * (2 * Draw(random) - 1), 0.0, 1.0));
    }
  }
  if (harmonics.clean > kActive) {
    // A gate with a short ramp. With clean at 0.5, levels below 0.45 vanish, 0.475 becomes 0.25,
    // and from 0.5 on they stay as they are.
    const auto top = static_cast<float>(harmonics.clean), bottom = 0.9f * top;
    for (float& level : levels) {
      if (level < bottom) {
        level = 0;
      } else if (level < top) {
        level = (level - bottom) * top / (top - bottom);
      }
    }
  }
  if (harmonics.compress > kActive) {
    // Two straight lines meet at the knee, where the level becomes 1 - knee, while 0 and 1 stay
    // put. Compress at 0.5 gives a knee of 0.2505 and lifts 0.1 to about 0.3. The factor 0.499
    // keeps the knee, a divisor, above 0.
    const auto knee = static_cast<float>(0.5 - 0.499 * harmonics.compress);
    for (float& level : levels) {
      level = level < knee ? level * (1 - knee) / knee : 1 - knee + (level - knee) * knee / (1 - knee);
    }
  }
  if (harmonics.harmonize > kActive) {
    // From high to low, so that a harmonic's octaves are made from its own level only.
    for (int32_t harmonic = kCount / 2; harmonic > 0; --harmonic) {
      // With harmonize at 0.5, a fundamental of 1 adds 0.5 to harmonic 2, 0.25 to 4 and 0.125 to
      // 8. The sums can pass 1, hence the clamping at the end.
      double level = levels[harmonic - 1];
      for (int32_t octave = 2 * harmonic; octave <= kCount && level >= kActive; octave *= 2) {
        level *= harmonics.harmonize;
        levels[octave - 1] += static_cast<float>(level);
      }
    }
  }
  ClampVectorInPlace(levels, kCount, 0, 1);
}

// Below 1, each value takes a random step of at most the amount and is held in its range, while
// the seed stays. From 1 on the seed is drawn anew as well. The harmonics themselves change only
// when GenerateHarmonics runs.
void MSignalGenerator::RandomizeHarmonicsSettings(double amount) {
  MLockGuard guard(lockRef);
  auto& harmonics = settings.harmonics;
  if (amount < 1) {
    const auto walk = [amount](double low, auto&... values) {
      ((values = std::clamp(values + (DrawInteger() - 16383) / 16384.0 * amount, low, 1.0)), ...);
    };
    walk(-1, harmonics.harmonicity, harmonics.slope);
    walk(0, harmonics.fullness, harmonics.fundamentalMinimum);
    walk(-1, harmonics.sharpen);
    walk(0, harmonics.noise, harmonics.clean, harmonics.compress, harmonics.harmonize, harmonics.sampleRatio);
    return;
  }
  const auto draw = [] { return DrawInteger() / 32767.0; };
  // Nothing half of the time.
  const auto drawSometimes = [&] { return draw() <= 0.5 ? draw() : 0; };
  harmonics.harmonicity = 2 * std::sqrt(draw()) - 1;
  harmonics.slope = 2 * std::pow(draw(), 2) - 1;
  harmonics.fullness = draw();
  harmonics.fundamentalMinimum = std::sqrt(draw());
  harmonics.seed = static_cast<int64_t>(DrawSeed());
  harmonics.sharpen = 2 * drawSometimes() - 1;
  for (double* value :
       {&harmonics.noise, &harmonics.clean, &harmonics.compress, &harmonics.harmonize, &harmonics.sampleRatio}) {
    *value = drawSometimes();
  }
}

void MSignalGenerator::SetCustomSample(const MSampleData& sample) {
  if (sample.length < 1 || !sample.channels[0]) {
    throw MException("", Translate("Specified sample is empty"), MExceptionGeneral);
  }
  MLockGuard guard(lockRef);
  float* cycle = settings.customSample;
  for (int64_t i = 0; i < kCycleLength; ++i) cycle[i] = sample.channels[0][i * sample.length / kCycleLength];
  const float peak = FindPeakAbsolute(cycle, kCycleLength);
  if (peak > 1e-8f) ScaleVectorInPlace(cycle, kCycleLength, 1 / peak);
  settings.customSampleLoaded = true;
}

// The search runs between two locks. Should the position change meanwhile, the recorded one no
// longer matches the settings, and GenerateHarmonics analyses again. The sample is swapped before
// TakePeriod, which reads its rate.
void MSignalGenerator::SetSample(const MString& path, std::shared_ptr<const MSampleData> sample, bool isUsed) {
  double position;
  {
    const MLockGuard guard(lockRef);
    position = settings.harmonics.samplePosition;
  }
  const Period period = FindPeriod(*sample, position);
  std::shared_ptr<const MSampleData> old;  // freed behind the lock
  MLockGuard guard(lockRef);
  old = std::exchange(m_loadedSample, std::move(sample));
  settings.sampleFilePath = path;
  TakePeriod(period, position);
  if (isUsed && m_hasAnalysedPeriod) GenerateHarmonics();
}

void MSignalGenerator::MoveInSample(double position) {
  AnalyseSample(position);
  MLockGuard guard(lockRef);
  settings.harmonics.samplePosition = position;
  if (m_hasAnalysedPeriod) GenerateHarmonics();
}

void MSignalGenerator::ForgetSample() {
  // An empty sample rather than null, as FindPeriod reads it unchecked. The position of -1 lies
  // outside 0 to 1, so the next GenerateHarmonics sees a move.
  m_loadedSample = std::make_shared<MSampleData>();
  m_analysedPeriod.Free();
  m_analysisLog.Clear();
  m_analysedPosition = -1;
  m_hasAnalysedPeriod = false;
}

// The spectrum of the wave: a real and an imaginary part for each harmonic.
void MSignalGenerator::BuildFromHarmonics() {
  float sines[kCount], cosines[kCount];
  ScaleVector(m_scratch, settings.phases, kCount, static_cast<float>(2 * std::numbers::pi));
  SimdSinCos32f(m_scratch, sines, cosines, kCount);
  std::fill(std::begin(m_work), std::end(m_work), 0.0f);
  for (int32_t i = 0; i < settings.harmonicCount; ++i) {
    const float level = settings.magnitudes[i] * settings.magnitudes[i];
    // The first pair stays 0, so the wave has no offset. Phase 0 gives (0, -level), a sine; a
    // quarter of a cycle gives (level, 0), a cosine.
    m_work[2 * i + 2] = level * sines[i];
    m_work[2 * i + 3] = -level * cosines[i];
  }
  m_fft.Inverse(m_work);
  const float peak = FindPeakAbsolute(m_work, kCycleLength);
  ScaleVector(m_table, m_work, kCycleLength, peak > 1e-10f ? 1 / peak : 1);
}

void MSignalGenerator::SetHarmonicsFromWaveform(const float* cycle) {
  MLockGuard guard(lockRef);
  std::copy_n(cycle, kCycleLength, m_work);
  m_fft.Forward(m_work);

  // Square roots, which BuildFromHarmonics undoes, leave more room for weak harmonics.
  auto& levels = settings.magnitudes;
  SimdMagnitude32fc(m_work + 2, levels, kCount);
  SimdSqrt32f(levels, levels, kCount);
  const auto [lowest, highest] = std::minmax_element(std::begin(levels), std::end(levels));
  const float low = *lowest, range = *highest - low;
  SimdPhase32fc(m_work + 2, m_scratch, kCount);
  for (int32_t i = 0; i < kCount; ++i) {
    if (range >= 1e-20f) levels[i] = (levels[i] - low) / range;
    // A sine has phase 0.
    const double phase = std::fmod(m_scratch[i] / (2 * std::numbers::pi) + 1.25, 1);
    // A sine has an angle of -0.25 cycles, and adding 1.25 wraps it to 0; the whole turn in it
    // keeps the argument of fmod positive. Values just short of 1 are such zeros missed by
    // rounding. Weak harmonics get 0 too, as their phase means little.
    settings.phases[i] = levels[i] <= 0.001f || phase >= 0.99999 ? 0 : static_cast<float>(phase);
  }
  settings.mode = MSignalGeneratorMode::Harmonics;
  UpdateWaveform();
}

// The search for the period takes time and memory. So it is made once for a position, and where possible not under the
// lock, for which the audio thread would wait.
void MSignalGenerator::AnalyseSample(double position) {
  // Keeps the sample alive during the search, even if SetSample replaces it meanwhile.
  std::shared_ptr<const MSampleData> sample;
  {
    MLockGuard guard(lockRef);
    sample = m_loadedSample;
  }
  const Period period = FindPeriod(*sample, position);
  MLockGuard guard(lockRef);
  // Another sample may have come in while the lock was open, and a period of the old one must not
  // be taken for its own.
  if (sample == m_loadedSample) TakePeriod(period, position);
}

// Needs the lock. A failure is recorded with its position too, so that GenerateHarmonics doesn't
// repeat the same search at each call.
void MSignalGenerator::TakePeriod(const Period& period, double position) {
  m_analysedPosition = position;
  m_analysisLog = period.log;
  m_hasAnalysedPeriod = !period.cycle.empty();
  if (!m_hasAnalysedPeriod) return;
  m_analysedPeriod.Prepare(1, m_loadedSample->sampleRate, kCycleLength, false);
  std::ranges::copy(period.cycle, m_analysedPeriod.channels[0]);
}
