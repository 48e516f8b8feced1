#include "plugin/automation/ParameterSignalGenerator.h"

#include <algorithm>
#include <cmath>

#include "core/MRandom.h"
#include "core/rounding.h"
#include "plugin/MAudioPlugin.h"
#include "values/typedText.h"
#include "values/units.h"

namespace {

struct PartTraits {
  int32_t count;
  const char* name;
};
constexpr PartTraits kParts[] = {
    {4, ""},  {32, "Step sequencer"}, {32, "Step sequencer"}, {4, "Transformations"}, {14, "Shape harmonics"},
    {138, ""}};
static_assert(std::size(kParts) == ParameterSignalGenerator::kPartCount, "each part has a row");

constexpr const char* kMainNames[] = {"Shape", "Custom morph", "Step sequencer", "Smoothness"};
constexpr const char* kTransformationNames[] = {"Phase", "Skew", "Full skew", "Halve"};
constexpr const char* kHarmonicsNames[] = {"Generator - Harmonicity",   "Generator - Slope",
                                           "Generator - Fullness",      "Generator - Fundamental minimum",
                                           "Generator - Sample ratio",  "Post-processor - Sharpen",
                                           "Post-processor - Noise",    "Post-processor - Clean",
                                           "Post-processor - Compress", "Post-processor - Harmonize"};
constexpr int32_t kHarmonicsSettings = 10;  // in front of the harmonics themselves

using HarmonicsSettings = MSignalGeneratorSettings::Harmonics;
constexpr double HarmonicsSettings::*kHarmonicsFields[] = {
    &HarmonicsSettings::harmonicity, &HarmonicsSettings::slope,
    &HarmonicsSettings::fullness,    &HarmonicsSettings::fundamentalMinimum,
    &HarmonicsSettings::sampleRatio, &HarmonicsSettings::sharpen,
    &HarmonicsSettings::noise,       &HarmonicsSettings::clean,
    &HarmonicsSettings::compress,    &HarmonicsSettings::harmonize};

// Hosts know one shape more than there are.
constexpr int32_t kLastStepShape = 37;

MString NumberedName(const char* name, int32_t index) { return name + MString::FromInt64(index + 1); }

}  // namespace

ParameterSignalGenerator::ParameterSignalGenerator(MAudioPlugin& plugin, MSignalGenerator& generator, Part part,
                                                   const MString& name)
    : ParameterSpecialMainBase(plugin, kParts[part].count, name, kParts[part].name),
      m_generator(generator),
      m_part(part) {}

template <class Visitor>
auto ParameterSignalGenerator::Visit(int32_t index, Visitor visit) const {
  MSignalGeneratorSettings& settings = m_generator.settings;
  MSignalGeneratorSettings::Operations& operations = settings.operations;
  const int32_t half = index / 2;
  switch (m_part) {
    case Main: {
      MShared<double>* const values[] = {&settings.shape, &settings.envelopeDepth, &settings.stepDepth,
                                         &settings.smoothness};
      return visit(*values[index]);
    }
    case StepValues: return visit(settings.steps.values[index]);
    case StepTypes: return visit(settings.steps.types[index]);
    case Transformations: {
      MShared<double>* const values[] = {&operations.phase, &operations.skew, &operations.fullSkew, &operations.halve};
      return visit(*values[index]);
    }
    case ShapeHarmonics:
      return visit(index % 2 == 0 ? operations.harmonicLevels[half] : operations.harmonicPhases[half]);
    default: break;
  }
  if (index < kHarmonicsSettings) return visit(settings.harmonics.*kHarmonicsFields[index]);
  const int32_t harmonic = half - kHarmonicsSettings / 2;
  return visit(index % 2 == 0 ? settings.magnitudes[harmonic] : settings.phases[harmonic]);
}

MString ParameterSignalGenerator::GetValueName(int32_t index) const {
  const bool isLevel = index % 2 == 0;
  switch (m_part) {
    case Main: return kMainNames[index];
    case StepValues: return NumberedName("Value ", index);
    case StepTypes: return NumberedName("Shape ", index);
    case Transformations: return kTransformationNames[index];
    case ShapeHarmonics: return NumberedName(isLevel ? "Level " : "Phase ", index / 2);
    default: break;
  }
  if (index < kHarmonicsSettings) return kHarmonicsNames[index];
  return NumberedName(isLevel ? "Harmonics - Level " : "Harmonics - Phase ", (index - kHarmonicsSettings) / 2);
}

const ParameterSpecialMainBase::Scale& ParameterSignalGenerator::GetScale(int32_t index) const {
  static constexpr Scale kShape = {0, kBuiltInShapeCount - 1, FormatSignalGeneratorMix, ParseSignalGeneratorMix};
  static constexpr Scale kStepType = {
      0, kLastStepShape,
      [](double type) {
        return GetStepShapeName(static_cast<int32_t>(std::clamp<int64_t>(RoundHalfUp(type), 0, kStepShapeCount - 1)));
      },
      [](const MString& text) {
        for (int32_t type = 0; type < kStepShapeCount; ++type) {
          if (MLocale::CompareNoCase(GetStepShapeName(type), text.Trimmed()) == 0) return static_cast<double>(type);
        }
        return std::clamp<double>(std::trunc(ParseTyped(text)), 0, kLastStepShape);
      }};
  switch (m_part) {
    case Main: return index == 0 ? kShape : kFraction;
    case StepTypes: return kStepType;
    case StepValues:
    case Transformations: return kBipolar;
    case ShapeHarmonics: return index % 2 == 0 ? kBipolar : kFraction;
    default: break;
  }
  // Harmonicity, slope and sharpen go both ways.
  return index == 0 || index == 1 || index == 5 ? kBipolar : kFraction;
}

double ParameterSignalGenerator::GetValue(int32_t index) const {
  // Harmonics are worked on as whole arrays of plain numbers.
  const MLockGuard guard(m_part == ShapeHarmonics || m_part == Harmonics ? &owner->processingLock : nullptr);
  return Visit(index, [](const auto& value) { return static_cast<double>(value); });
}

void ParameterSignalGenerator::SetValue(int32_t index, double value) {
  Visit(index, [&]<class Stored>(Stored& stored) {
    using T = MUnshared<Stored>;
    if constexpr (std::is_same_v<T, uint8_t>) {
      stored = static_cast<T>(std::min<int64_t>(RoundHalfUp(value), kStepShapeCount - 1));
    } else {
      stored = static_cast<T>(value);
    }
  });
  m_generator.RequestUpdate(m_part == Harmonics && index < kHarmonicsSettings);
}

bool ParameterSignalGenerator::RandomizeObject(double amount) {
  MSignalGeneratorSettings& settings = m_generator.settings;
  if (m_part == Main) {
    const auto drawOffset = [&] { return 2 * amount * (MRandom::NextFraction() - 0.5); };
    const double last = kBuiltInShapeCount - 1;
    settings.shape = std::clamp(settings.shape / last + drawOffset(), 0.0, 1.0) * last;
    MRandom::Next();
    settings.envelopeDepth = MRandom::NextFraction();
    // Mostly a little.
    settings.stepDepth = amount < 1 ? std::clamp(settings.stepDepth + 0.25 * drawOffset(), 0.0, 1.0)
                                    : std::pow(MRandom::NextFraction(), 20);
  } else if (m_part == Harmonics) {
    m_generator.RandomizeHarmonicsSettings(amount);
    m_generator.GenerateHarmonics();
  } else {
    return false;
  }
  m_generator.UpdateWaveform();
  return true;
}
