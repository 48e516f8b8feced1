/*
 * Builds a table of one wave cycle from the settings and reads it by interpolation. Unless the
 * wave comes from harmonics, the sources are mixed in m_work, reshaped there step by step, and
 * scaled into m_table. Updates run under lockRef, while GetValue takes no lock. A change can be
 * applied at once, left as a request for ApplyPendingUpdate, or computed in a second generator and
 * then moved in. changeCount tells that last way whether its result is still current.
 */
#include "dsp/curves/MSignalGenerator.h"

#include <algorithm>
#include <cmath>

#include "core/MSeededRandom.h"
#include "core/rounding.h"
#include "dsp/simd/vectors.h"
#include "io/xml/MXMLExchange.h"
#include "values/units.h"

namespace {

constexpr double kActiveDepth = 0.00001;  // below it a source is left out
constexpr double kFullDepth = 0.99999;    // from it on, nothing else is heard
constexpr double kLargestRadius = 256;    // of the smoothing, in samples
constexpr float kLeastPeak = 0.1f;        // quieter waves are not raised to full level

// The cycle between two samples, going round.
double Interpolate(const float* cycle, double position) {
  // Rounding down keeps the fraction between 0 and 1 for negative positions too: -0.25 takes a
  // quarter of the last sample and three quarters of the first. The mask needs a cycle length that
  // is a power of two.
  const double below = std::floor(position), fraction = position - below;
  const auto index = static_cast<int64_t>(below);
  constexpr int64_t kMask = kCycleLength - 1;
  return cycle[index & kMask] * (1 - fraction) + cycle[(index + 1) & kMask] * fraction;
}

}  // namespace

MSignalGenerator::MSignalGenerator() {
  InitBuiltInShapes();
  m_fft.SetSize(kCycleLength);
  m_smoothingFilter.SetRadius(kLargestRadius);
  // Comes last, because it ends with UpdateWaveform, which already uses the shapes.
  Reset();
}

void MSignalGenerator::Reset() {
  MLockGuard guard(lockRef);
  settings.mode = MSignalGeneratorMode::Normal;
  settings.envelopeDepth = settings.stepDepth = settings.customSampleDepth = 0;
  settings.customSampleLoaded = false;
  settings.steps.baseLowest = true;
  settings.smoothness = 0;
  settings.operations = {};
  settings.harmonicCount = 32;
  std::fill(std::begin(settings.magnitudes), std::end(settings.magnitudes), 0.0f);
  std::fill(std::begin(settings.phases), std::end(settings.phases), 0.0f);
  settings.magnitudes[0] = 1;
  settings.harmonics = {};
  // Must follow the line above, which would overwrite the seed.
  settings.harmonics.seed = static_cast<int64_t>(DrawSeed());
  UpdateWaveform();
}

void MSignalGenerator::CopyFrom(const MSignalGenerator& other) {
  MLockGuard guard(other.lockRef);
  settings = other.settings;
  std::copy(std::begin(other.m_table), std::end(other.m_table), m_table);
  m_loadedSample = other.m_loadedSample;
  m_analysedPeriod.CopyFrom(other.m_analysedPeriod);
  m_analysisLog = other.m_analysisLog;
  m_analysedPosition = other.m_analysedPosition;
  m_hasAnalysedPeriod = other.m_hasAnalysedPeriod;
  // Both objects are guarded by one lock from here on, so whoever owns it has to outlive this
  // object.
  lockRef = other.lockRef;
  ++changeCount;
}

bool MSignalGenerator::SaveSettings(MXMLItem* item) {
  // A requested regeneration would otherwise be missing from the stored harmonics.
  ApplyPendingHarmonics();
  const MXMLExchange exchange{true, item};
  settings.Store(exchange);
  presets.StoreCurrentPresetIndex(exchange);
  return true;
}

void MSignalGenerator::LoadSettings(MXMLItem* item) {
  MLockGuard guard(lockRef);
  const MXMLExchange exchange{false, item};
  const MString oldPath = settings.sampleFilePath;
  settings.Store(exchange);
  presets.StoreCurrentPresetIndex(exchange);
  // The same path keeps the loaded sample and its analysis.
  if (settings.sampleFilePath != oldPath) ForgetSample();
  UpdateWaveform();
}

void MSignalGenerator::StorePreset(MXMLItem& preset) {
  MLockGuard guard(lockRef);
  SaveSettings(&preset);
}

bool MSignalGenerator::LoadPreset(MXMLItem& preset) {
  LoadSettings(&preset);
  return true;
}

bool MSignalGenerator::ApplyPendingUpdate() {
  // The flag is cleared before the work, so that a request arriving meanwhile stays for the next
  // call.
  if (!m_pendingUpdate.exchange(false)) return false;
  ApplyPendingHarmonics();
  UpdateWaveform();
  return true;
}

float MSignalGenerator::GetValue(double phase) const {
  const double position = phase * kCycleLength;
  // The cast cuts towards zero, so the phase must not be negative. A phase of 2.25 reads the same
  // place as 0.25.
  const auto index = static_cast<int64_t>(position);
  const auto fraction = static_cast<float>(position - static_cast<double>(index));
  const float* sample = m_table + (index & (kCycleLength - 1));
  return sample[0] * (1 - fraction) + sample[1] * fraction;
}

void MSignalGenerator::UpdateWaveform() {
  // Callers such as LoadSettings hold this lock already, so it must allow the same thread to take
  // it again.
  MLockGuard guard(lockRef);
  ++changeCount;
  // Also those that aren't heard, so that they have their memory when the audio thread switches them on.
  m_envelope.Build(settings.envelope);
  m_transform.Build(settings.transform);
  m_amplitudeTransform.Build(settings.amplitudeTransform);
  if (settings.mode == MSignalGeneratorMode::Harmonics) {
    BuildFromHarmonics();
  } else {
    BlendSources();
    ApplyOperations();
    // A peak of 0.5 is doubled to 1, but one of 0.02 is raised only tenfold, to 0.2. This also
    // avoids a division by zero for silence.
    ScaleVector(m_table, m_work, kCycleLength, 1 / std::max(FindPeakAbsolute(m_work, kCycleLength), kLeastPeak));
    if (settings.operations.amplitudeTransformEnable) {
      for (float& value : m_table) value = static_cast<float>(m_amplitudeTransform.GetValueAt(value));
    }
  }
  // Lets GetValue read sample[1] behind the last index without going round.
  m_table[kCycleLength] = m_table[0];
}

void MSignalGenerator::UpdateWaveformAside() {
  if (!m_aside) m_aside = std::make_unique<MSignalGenerator>();
  MSignalGenerator& next = *m_aside;
  uint32_t seenChanges;
  {
    MLockGuard guard(lockRef);
    next.settings = settings;
    // Read under the same lock as the settings, so that the number belongs to exactly this copy.
    seenChanges = changeCount;
  }
  next.UpdateWaveform();
  MLockGuard guard(lockRef);
  if (changeCount != seenChanges) return UpdateWaveform();  // of other settings
  // BlendSources may have corrected these two in the copy.
  settings.shape = next.settings.shape;
  settings.customSampleDepth = next.settings.customSampleDepth;
  std::copy(std::begin(next.m_table), std::end(next.m_table), m_table);
  // Swapping hands the old curves to the helper, which builds them anew next time.
  std::swap(m_envelope, next.m_envelope);
  std::swap(m_transform, next.m_transform);
  std::swap(m_amplitudeTransform, next.m_amplitudeTransform);
  ++changeCount;
}

void MSignalGenerator::BlendSources() {
  settings.shape = std::clamp(settings.shape.Get(), 0.0, kBuiltInShapeCount - 1.0);
  // Without a loaded sample its depth must not fade out the other sources.
  if (!settings.customSampleLoaded) settings.customSampleDepth = 0;

  // Each source covers those before it: envelope and steps at a depth of 0.5 each leave a quarter
  // to the shape, a quarter to the envelope and half to the steps.
  const auto blend = [this](const float* source, double depth) {
    if (depth >= kFullDepth) {
      std::copy_n(source, kCycleLength, m_work);
    } else {
      ScaleVectorInPlace(m_work, kCycleLength, static_cast<float>(1 - depth));
      AddScaledVector(m_work, source, kCycleLength, static_cast<float>(depth));
    }
  };
  int32_t index;
  const double fraction = SplitShapeValue(settings.shape, &index);
  std::copy_n(BuiltInShapes[index], kCycleLength, m_work);
  blend(BuiltInShapes[index + 1], fraction);
  if (settings.envelopeDepth >= kActiveDepth) {
    // The step leaves out x = 1, which is where the next cycle starts.
    m_envelope.FillFloat(m_scratch, 0, 1.0 / kCycleLength, kCycleLength);
    blend(m_scratch, settings.envelopeDepth);
  }
  if (settings.stepDepth >= kActiveDepth) {
    settings.steps.RenderSteps(m_scratch, 1);
    blend(m_scratch, settings.stepDepth);
  }
  if (settings.customSampleDepth >= kActiveDepth) blend(settings.customSample, settings.customSampleDepth);
}

// Puts at each sample what the cycle has at position(sample).
template <class Position>
void MSignalGenerator::Remap(Position position) {
  // Positions may point anywhere in the cycle, so reading needs a copy that isn't being
  // overwritten.
  std::copy_n(m_work, kCycleLength, m_scratch);
  for (int32_t k = 0; k < kCycleLength; ++k) m_work[k] = static_cast<float>(Interpolate(m_scratch, position(k)));
}

void MSignalGenerator::ApplyOperations() {
  const auto& operations = settings.operations;
  constexpr double kLast = kCycleLength - 1;
  if (operations.phase != 0) {
    const int64_t delay = RoundHalfUp(operations.phase * kCycleLength);
    // Rotating left by the cycle length less the delay moves the wave to the right: with a phase
    // of 0.25 the first sample lands a quarter in.
    std::rotate(m_work, m_work + (-delay & (kCycleLength - 1)), m_work + kCycleLength);
  }
  if (operations.skew != 0) {
    // The cubic through both corners that is equally steep in both.
    const double s = std::pow(3, operations.skew);
    Remap([=](int32_t k) {
      const double x = k / kLast;
      return kLast * (((2 * s - 2) * x + 3 - 3 * s) * x + s) * x;
    });
  }
  if (operations.fullSkew != 0) {
    // A fullSkew of 1 gives the exponent 10, so that the middle reads from about 0.001 and the
    // start is stretched. Negative values stretch the end in the same way.
    const double exponent = std::pow(10, std::fabs(operations.fullSkew));
    if (operations.fullSkew > 0) {
      Remap([=](int32_t k) { return kLast * std::pow(k / kLast, exponent); });
    } else {
      Remap([=](int32_t k) { return kLast * (1 - std::pow(1 - k / kLast, exponent)); });
    }
  }
  if (operations.halve != 0) MoveMiddle();
  AddHarmonics();
  if (operations.transformEnable) {
    // Goes to m_scratch2, because Remap overwrites m_scratch before it asks for positions.
    m_transform.FillFloat(m_scratch2, 0, 1 / kLast, kCycleLength);
    Remap([this](int32_t k) { return static_cast<double>(kCycleLength) * m_scratch2[k]; });
  }
  if (settings.smoothness != 0) {
    // Smoothing comes last to reach the corners that the steps above have made. A smoothness of
    // 0.5 means a radius of 128 samples.
    m_smoothingFilter.SetRadius(kLargestRadius * settings.smoothness);
    m_smoothingFilter.ProcessPeriod(m_work, m_fft, m_scratch);
  }
}

// Stretches one half of the cycle at the cost of the other.
void MSignalGenerator::MoveMiddle() {
  constexpr int32_t kHalf = kCycleLength / 2;
  // For halve from -1 to 1 each part keeps at least two samples: in a cycle of 8, halve = 1 gives
  // 4 + 2 = 6 and 2.
  const int32_t middle = kHalf + static_cast<int32_t>(settings.operations.halve * (kHalf - 2));
  std::copy_n(m_work, kHalf, m_scratch);
  std::copy_n(m_work + kHalf, kHalf, m_scratch2);
  StretchArrayLinear(m_scratch, kHalf, middle);
  StretchArrayLinear(m_scratch2, kHalf, kCycleLength - middle);
  std::copy_n(m_scratch, middle, m_work);
  std::copy_n(m_scratch2, kCycleLength - middle, m_work + middle);
}

void MSignalGenerator::AddHarmonics() {
  const auto& operations = settings.operations;
  // The harmonics are read from this copy, so that none is built upon those added before it.
  std::copy_n(m_work, kCycleLength, m_scratch);
  for (int32_t i = 0; i < MSignalGeneratorSettings::kAddedHarmonics; ++i) {
    const double level = operations.harmonicLevels[i];
    if (level == 0) continue;
    const double start = std::fmod(operations.harmonicPhases[i], 1) * kCycleLength;
    for (int32_t k = 0; k < kCycleLength; ++k) {
      // Index 0 is the second harmonic: it steps through the cycle two samples at a time and so
      // fits in twice. Sums above 1 are scaled down later in UpdateWaveform.
      m_work[k] += static_cast<float>(level * Interpolate(m_scratch, start + (i + 2) * k));
    }
  }
}
