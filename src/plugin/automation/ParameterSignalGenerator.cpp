/*
 * Publishes a signal generator's settings, with one adapter for each part, as their indices are
 * laid out differently. Visit is the single place that turns part and index into a stored field;
 * GetValue and SetValue pass it a reader or a writer, so both reach the same one. GetValueName and
 * GetScale repeat its layout and must change along with it. Writing stores the value and then
 * requests an update, whereas a random draw changes several fields and updates the waveform
 * itself.
 */
#include "plugin/automation/ParameterSignalGenerator.h"

#include <algorithm>
#include <cmath>

#include "core/MRandom.h"
#include "core/rounding.h"
#include "plugin/MAudioPlugin.h"
#include "values/typedText.h"
#include "values/units.h"

namespace {

template <class Owner, class T>
struct Setting {
  const char* name;
  T Owner::*field;
  bool isBipolar = false;  // from -1 to 1, not from 0
};

using Settings = MSignalGeneratorSettings;
// GetScale treats the first row apart from the rest: it is a position among the built-in shapes,
// not a fraction.
constexpr Setting<Settings, MShared<double>> kMainSettings[] = {
    {"Shape", &Settings::shape},
    {"Custom morph", &Settings::envelopeDepth},
    {"Step sequencer", &Settings::stepDepth},
    {"Smoothness", &Settings::smoothness},
};
constexpr Setting<Settings::Operations, MShared<double>> kTransformations[] = {
    {"Phase", &Settings::Operations::phase, true},
    {"Skew", &Settings::Operations::skew, true},
    {"Full skew", &Settings::Operations::fullSkew, true},
    {"Halve", &Settings::Operations::halve, true},
};
// They stand in front of the harmonics themselves.
constexpr Setting<Settings::Harmonics, double> kHarmonicsSettings[] = {
    {"Generator - Harmonicity", &Settings::Harmonics::harmonicity, true},
    {"Generator - Slope", &Settings::Harmonics::slope, true},
    {"Generator - Fullness", &Settings::Harmonics::fullness},
    {"Generator - Fundamental minimum", &Settings::Harmonics::fundamentalMinimum},
    {"Generator - Sample ratio", &Settings::Harmonics::sampleRatio},
    {"Post-processor - Sharpen", &Settings::Harmonics::sharpen, true},
    {"Post-processor - Noise", &Settings::Harmonics::noise},
    {"Post-processor - Clean", &Settings::Harmonics::clean},
    {"Post-processor - Compress", &Settings::Harmonics::compress},
    {"Post-processor - Harmonize", &Settings::Harmonics::harmonize},
};
// Must stay even. Visit and GetValueName tell levels from phases by the parity of the whole index,
// so an odd number of rows above would swap them.
constexpr int32_t kFirstHarmonic = std::size(kHarmonicsSettings);

struct PartTraits {
  int32_t count;
  const char* name;
};
// Indexed by Part, so the rows must follow the enum's order; the assertion below checks only their
// number. The last one has the settings first, then a level and a phase for each of 64 harmonics.
constexpr PartTraits kParts[] = {
    {std::size(kMainSettings), ""},
    {32, "Step sequencer"},
    {32, "Step sequencer"},
    {std::size(kTransformations), "Transformations"},
    {2 * Settings::kAddedHarmonics, "Shape harmonics"},
    {kFirstHarmonic + 2 * 64, ""},
};
static_assert(std::size(kParts) == ParameterSignalGenerator::kPartCount, "each part has a row");

// Hosts know one shape more than there are.
constexpr int32_t kLastStepShape = 37;

MString NumberedName(const char* name, int32_t index) { return name + MString::FromInt64(index + 1); }

}  // namespace

ParameterSignalGenerator::ParameterSignalGenerator(MAudioPlugin& plugin, MSignalGenerator& generator, Part part,
                                                   const MString& name)
    : ParameterSpecialMainBase(plugin, kParts[part].count, name, kParts[part].name),
      m_generator(generator),
      m_part(part) {}

// The stored types differ, hence a generic visitor, which must return the same type for all of
// them. The settings are reached through a reference, so even this const method hands out fields
// that SetValue can write.
template <class Visitor>
auto ParameterSignalGenerator::Visit(int32_t index, Visitor visit) const {
  Settings& settings = m_generator.settings;
  Settings::Operations& operations = settings.operations;
  const int32_t half = index / 2;
  switch (m_part) {
    case Main: return visit(settings.*kMainSettings[index].field);
    case StepValues: return visit(settings.steps.values[index]);
    case StepTypes: return visit(settings.steps.types[index]);
    case Transformations: return visit(operations.*kTransformations[index].field);
    case ShapeHarmonics:
      return visit(index % 2 == 0 ? operations.harmonicLevels[half] : operations.harmonicPhases[half]);
    case Harmonics:
    case kPartCount: break;
  }
  if (index < kFirstHarmonic) return visit(settings.harmonics.*kHarmonicsSettings[index].field);
  // With ten settings in front, index 13 gives 6 - 5 = 1, and being odd it is the phase of the
  // second harmonic.
  const int32_t harmonic = half - kFirstHarmonic / 2;
  return visit(index % 2 == 0 ? settings.magnitudes[harmonic] : settings.phases[harmonic]);
}

MString ParameterSignalGenerator::GetValueName(int32_t index) const {
  const bool isLevel = index % 2 == 0;
  switch (m_part) {
    case Main: return kMainSettings[index].name;
    case StepValues: return NumberedName("Value ", index);
    case StepTypes: return NumberedName("Shape ", index);
    case Transformations: return kTransformations[index].name;
    case ShapeHarmonics: return NumberedName(isLevel ? "Level " : "Phase ", index / 2);
    case Harmonics:
    case kPartCount: break;
  }
  if (index < kFirstHarmonic) return kHarmonicsSettings[index].name;
  // Names count from 1: index 13 becomes "Harmonics - Phase 2".
  return NumberedName(isLevel ? "Harmonics - Level " : "Harmonics - Phase ", (index - kFirstHarmonic) / 2);
}

const ParameterSpecialMainBase::Scale& ParameterSignalGenerator::GetScale(int32_t index) const {
  static constexpr Scale kShape = {0, kBuiltInShapeCount - 1, FormatSignalGeneratorMix, ParseSignalGeneratorMix};
  static constexpr Scale kStepType = {
      0, kLastStepShape,
      [](double type) {
        // Rounds and limits as SetValue does, so the text names the shape that would be stored. A
        // host's 0.5 is 18.5 on this scale and shows shape 19.
        return GetStepShapeName(static_cast<int32_t>(std::clamp<int64_t>(RoundHalfUp(type), 0, kStepShapeCount - 1)));
      },
      [](const MString& text) {
        // Names are tried before numbers. Typed numbers lose their fraction and may go up to the
        // hosts' last shape, which SetValue then brings down to an existing one.
        for (int32_t type = 0; type < kStepShapeCount; ++type) {
          if (IsTypedLike(text, GetStepShapeName(type))) return static_cast<double>(type);
        }
        return std::clamp<double>(std::trunc(ParseTyped(text)), 0, kLastStepShape);
      }};
  const auto scaleOf = [](const auto& setting) -> const Scale& { return setting.isBipolar ? kBipolar : kFraction; };
  switch (m_part) {
    case Main: return index == 0 ? kShape : scaleOf(kMainSettings[index]);
    case StepValues: return kBipolar;
    case StepTypes: return kStepType;
    case Transformations: return scaleOf(kTransformations[index]);
    case ShapeHarmonics: return index % 2 == 0 ? kBipolar : kFraction;
    case Harmonics:
    case kPartCount: break;
  }
  return index < kFirstHarmonic ? scaleOf(kHarmonicsSettings[index]) : kFraction;
}

// SetParameter calls this with the processing lock already held, so for the two harmonics parts
// the same thread takes it twice. The lock must allow that.
double ParameterSignalGenerator::GetValue(int32_t index) const {
  // Harmonics are worked on as whole arrays of plain numbers.
  const MLockGuard guard(m_part == ShapeHarmonics || m_part == Harmonics ? &owner->processingLock : nullptr);
  return Visit(index, [](const auto& value) { return static_cast<double>(value); });
}

void ParameterSignalGenerator::SetValue(int32_t index, double value) {
  // True for the settings that harmonics are generated from, false for a single level or phase.
  const bool isGenerator = m_part == Harmonics && index < kFirstHarmonic;
  if (m_part == Harmonics && !isGenerator) m_generator.ApplyPendingHarmonics();  // or they would replace this one
  Visit(index, [&]<class Stored>(Stored& stored) {
    using T = MUnshared<Stored>;
    if constexpr (std::is_same_v<T, uint8_t>) {
      // Step types are whole numbers in a byte. No lower limit is needed, as the base clamps to
      // 0..1 and the scale starts at 0.
      stored = static_cast<T>(std::min<int64_t>(RoundHalfUp(value), kStepShapeCount - 1));
    } else {
      stored = static_cast<T>(value);
    }
  });
  m_generator.RequestUpdate(isGenerator);
}

// Only two parts can be drawn; the others return false, so Randomize does not notify. The custom
// morph is drawn anew whatever the amount, while the shape moves from where it is.
bool ParameterSignalGenerator::RandomizeObject(double amount) {
  MSignalGeneratorSettings& settings = m_generator.settings;
  if (m_part == Main) {
    // Lies within the amount on either side of 0: an amount of 0.2 and a fraction of 0.75 give
    // 0.1.
    const auto drawOffset = [&] { return 2 * amount * (MRandom::NextFraction() - 0.5); };
    const double last = kBuiltInShapeCount - 1;
    // The shape is brought to 0..1 for the offset and the clamping, then back to its own range.
    settings.shape = std::clamp(settings.shape / last + drawOffset(), 0.0, 1.0) * last;
    // The result is dropped, but the draw moves the generator on; without it the values below
    // would differ for the same random state.
    MRandom::Next();
    settings.envelopeDepth = MRandom::NextFraction();
    // Mostly a little.
    settings.stepDepth = amount < 1 ? std::clamp(settings.stepDepth + 0.25 * drawOffset(), 0.0, 1.0)
                                    : std::pow(MRandom::NextFraction(), 20);
  } else if (m_part == Harmonics) {
    // The settings come first, since the harmonics are generated from them.
    m_generator.RandomizeHarmonicsSettings(amount);
    m_generator.GenerateHarmonics();
  } else {
    return false;
  }
  m_generator.UpdateWaveform();
  return true;
}
