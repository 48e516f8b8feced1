// What the user sets on a signal generator.
#pragma once

#include <cstdint>

#include "core/text/MString.h"
#include "core/threading/MShared.h"
#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MStepSequence.h"
#include "dsp/curves/shapes.h"
#include "values/Enumerations.h"

// What a signal generator makes its wave from.
enum class MSignalGeneratorMode : int32_t { Normal, Harmonics };
MEMBER_NAMES(MSignalGeneratorMode, "Normal", "Harmonics");

struct MSignalGeneratorSettings {
  static constexpr int32_t kAddedHarmonics = 7;
  static constexpr int32_t kMaxHarmonics = 256;

  MSignalGeneratorSettings();

  MSignalGeneratorMode mode = MSignalGeneratorMode::Normal;

  // --- Normal mode blends up to four sources, each over the ones before it by its depth from 0 to 1 ...
  MShared<double> shape = kDefaultShape;  // among the built-in ones, 0 to 15
  MEnvelope envelope;
  MShared<double> envelopeDepth = 0;
  MStepSequence steps;
  MShared<double> stepDepth = 0;
  float customSample[kCycleLength] = {};
  bool customSampleLoaded = false;
  double customSampleDepth = 0;

  // ... and reworks the result.
  struct Operations {
    MShared<double> phase = 0;  // these four from -1 to 1
    MShared<double> skew = 0;
    MShared<double> fullSkew = 0;
    MShared<double> halve = 0;
    double harmonicLevels[kAddedHarmonics] = {};  // from the second harmonic on; -1 to 1
    double harmonicPhases[kAddedHarmonics] = {};  // 0 to 1
    bool transformEnable = false;
    bool amplitudeTransformEnable = false;
  } operations;
  MEnvelope transform;           // from a place in the cycle to the one that is heard there
  MEnvelope amplitudeTransform;  // from a value to the one in its place
  MShared<double> smoothness = 0;

  // --- Harmonics mode adds up harmonics
  int32_t harmonicCount = 32;
  float magnitudes[kMaxHarmonics] = {1};
  float phases[kMaxHarmonics] = {};  // in cycles

  // How GenerateHarmonics makes them.
  struct Harmonics {
    double harmonicity = 0.5;  // -1 to 1: prefers dissonant or consonant intervals
    double slope = -0.5;       // -1 to 1: weakens or strengthens the high ones
    double fullness = 0.5;     // 0 to 1, as all that follow: how many there are
    double fundamentalMinimum = 0.75;
    double sampleRatio = 1;       // how much comes from the sample, and how much from random numbers
    double samplePosition = 0.2;  // where in the sample
    int64_t seed = 0;

    double sharpen = 0;  // -1 to 1
    double noise = 0;
    double clean = 0;
    double compress = 0;
    double harmonize = 0;
  } harmonics;
  MString sampleFilePath;

  // Only what the mode uses. Loading throws when a block of samples is damaged.
  void Store(const MXMLExchange& exchange);

 private:
  void StoreSources(const MXMLExchange& exchange);
  void StoreOperations(const MXMLExchange& exchange);
  void StoreHarmonics(const MXMLExchange& exchange);
};
