/*
 * Carries the settings to and from XML with the same code for both directions; the exchange says
 * which one it is. The mode goes first, as it decides whether the harmonics follow or the sources
 * and operations, and loading leaves what belongs to the other mode untouched. The helpers hold
 * loaded numbers within their ranges. Optional sub-items are skipped on loading when they are
 * missing, while those for harmonics and operations are created in both directions.
 */
#include "dsp/curves/MSignalGeneratorSettings.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "io/xml/MXMLExchange.h"

namespace {

// Compressed floats in the text of a sub-item, which must be there.
void ExchangeBlock(const MXMLExchange& exchange, const MString& name, float* values, int32_t count, float low) {
  MXMLItem* item = exchange.item->GetOrAddSubItem(name);
  const int32_t size = count * static_cast<int32_t>(sizeof(float));
  if (exchange.storing) {
    item->SetBinaryValue(values, size, true);
    return;
  }
  // Loaded into a copy, so that a damaged block that throws leaves the old values whole. Numbers
  // that aren't finite are replaced separately, as std::clamp would let NaN through.
  std::vector<float> loaded(count);
  item->GetBinaryValue(loaded.data(), size, true);
  std::transform(loaded.begin(), loaded.end(), values,
                 [low](float value) { return std::isfinite(value) ? std::clamp(value, low, 1.0f) : 0.0f; });
}

// A value with a range.
void ExchangeLimited(const MXMLExchange& exchange, const MString& name, auto& value, double low) {
  exchange.ExchangeValue(name, value);
  if (!exchange.storing) value = std::clamp<double>(value, low, 1.0);
}
void ExchangeLimitedUnlessZero(const MXMLExchange& exchange, const MString& name, auto& value, double low) {
  exchange.ExchangeUnlessDefault(name, value);
  if (!exchange.storing) value = std::clamp<double>(value, low, 1.0);
}

// What a missing sub-item leaves as it is: null when there is nothing to load.
MXMLItem* OptionalItem(const MXMLExchange& exchange, const MString& name) {
  return exchange.storing ? exchange.item->GetOrAddSubItem(name) : exchange.item->FindSubItem(name);
}
void ExchangeEnvelope(const MXMLExchange& exchange, const MString& name, MEnvelope& envelope) {
  if (MXMLItem* item = OptionalItem(exchange, name)) envelope.Store({exchange.storing, item});
}

}  // namespace

MSignalGeneratorSettings::MSignalGeneratorSettings() {
  // The envelope begins as one cycle: from 0 up to 1 at a quarter, down to -1 at three quarters
  // and back to 0. The transforms begin from 0 to 1 and from -1 to 1.
  envelope.minY = -1;
  envelope.AddEndPoints(0, 0);
  envelope.points.Insert(1, new MEnvelope::Point(0.25, 1));
  envelope.points.Insert(2, new MEnvelope::Point(0.75, -1));
  transform.AddEndPoints(0, 1);
  amplitudeTransform.minX = amplitudeTransform.minY = -1;
  amplitudeTransform.AddEndPoints(-1, 1);
}

void MSignalGeneratorSettings::Store(const MXMLExchange& exchange) {
  if (exchange.storing) {
    exchange.item->SetAttribute("Mode", EnumToString(mode));
  } else {
    mode = FindIdentifier<MSignalGeneratorMode>(exchange.GetAttribute("Mode"));
  }
  if (mode == MSignalGeneratorMode::Harmonics) {
    StoreHarmonics({exchange.storing, exchange.item->GetOrAddSubItem("Harmonics")});
  } else {
    StoreSources(exchange);
    StoreOperations({exchange.storing, exchange.item->GetOrAddSubItem("Operations")});
  }
}

void MSignalGeneratorSettings::StoreSources(const MXMLExchange& exchange) {
  ExchangeLimited(exchange, "Smoothness", smoothness, 0);
  exchange.ExchangeValue("value", shape);
  // Loading starts from 0 here, not from the depth that was set before.
  if (!exchange.storing) envelopeDepth = 0;
  ExchangeLimited(exchange, "EnvelopeDepth", envelopeDepth, 0);
  ExchangeEnvelope(exchange, "Envelope", envelope);
  // Without this sub-item both the steps and their depth stay as they were.
  if (MXMLItem* item = OptionalItem(exchange, "Step")) {
    const MXMLExchange step{exchange.storing, item};
    steps.Store(step);
    ExchangeLimited(step, "StepDepth", stepDepth, 0);
  }

  // Storing without a sample removes what an earlier save may have left in the item, or it would
  // come back on loading.
  if (exchange.storing && !customSampleLoaded) {
    exchange.item->RemoveSubItems("CustomSample");
  } else if (MXMLItem* item = OptionalItem(exchange, "CustomSample")) {
    ExchangeLimited({exchange.storing, item}, "Depth", customSampleDepth, 0);
    // Uses the parent exchange but finds the same sub-item by its name, so the depth and the
    // samples share one. The flag follows last: if the block throws, it keeps its old value.
    ExchangeBlock(exchange, "CustomSample", customSample, kCycleLength, -1);
    customSampleLoaded = true;
  } else {
    customSampleLoaded = false;
    customSampleDepth = 0;
  }
}

void MSignalGeneratorSettings::StoreOperations(const MXMLExchange& exchange) {
  ExchangeLimitedUnlessZero(exchange, "Phase", operations.phase, -1);
  ExchangeLimitedUnlessZero(exchange, "Skew", operations.skew, -1);
  ExchangeLimitedUnlessZero(exchange, "FullSkew", operations.fullSkew, -1);
  ExchangeLimitedUnlessZero(exchange, "Halve", operations.halve, -1);
  for (int32_t i = 0; i < kAddedHarmonics; ++i) {
    const MString harmonic = MString::FromInt64(i + 2);
    // Index 0 is stored as Harmonic2, index 6 as Harmonic8.
    ExchangeLimitedUnlessZero(exchange, "Harmonic" + harmonic, operations.harmonicLevels[i], -1);
    ExchangeLimitedUnlessZero(exchange, "HarmonicPhase" + harmonic, operations.harmonicPhases[i], 0);
  }
  exchange.ExchangeUnlessDefault("TransformEnable", operations.transformEnable);
  exchange.ExchangeUnlessDefault("AmplitudeTransformEnable", operations.amplitudeTransformEnable);
  // Stored even when switched off, so that switching them on later brings the same curves back.
  ExchangeEnvelope(exchange, "Transform", transform);
  ExchangeEnvelope(exchange, "AmplitudeTransform", amplitudeTransform);
}

void MSignalGeneratorSettings::StoreHarmonics(const MXMLExchange& exchange) {
  exchange.ExchangeValue("Count", harmonicCount);
  // Limited before it is used, as it gives the size of both blocks: 32 harmonics take 128 bytes in
  // each before compression. Levels past the count are neither stored nor changed by loading.
  if (!exchange.storing) harmonicCount = std::clamp(harmonicCount, 1, kMaxHarmonics);
  // Must be asked before ExchangeBlock runs, which would add the missing sub-item and hide the
  // older format.
  if (exchange.storing || exchange.item->HasSubItem("Magnitudes")) {
    ExchangeBlock(exchange, "Magnitudes", magnitudes, harmonicCount, 0);
    ExchangeBlock(exchange, "Phases", phases, harmonicCount, 0);
  } else {
    // Older settings have an attribute for each.
    const auto load = [&](float* values, const char* prefix) {
      exchange.ExchangeFloatArray({values, static_cast<size_t>(harmonicCount)}, prefix, 0);
      std::for_each_n(values, harmonicCount, [](float& value) { value = std::clamp(value, 0.0f, 1.0f); });
    };
    load(magnitudes, "X");
    load(phases, "Y");
  }

  ExchangeLimited(exchange, "Harmonicity", harmonics.harmonicity, -1);
  ExchangeLimited(exchange, "Slope", harmonics.slope, -1);
  ExchangeLimited(exchange, "Fullness", harmonics.fullness, 0);
  ExchangeLimited(exchange, "FundamentalMinimum", harmonics.fundamentalMinimum, 0);
  // Needs no limits, as GenerateHarmonics takes any 64-bit number for a seed.
  exchange.ExchangeValue("Seed", harmonics.seed);
  ExchangeLimited(exchange, "SampleRatio", harmonics.sampleRatio, 0);
  ExchangeLimited(exchange, "SamplePosition", harmonics.samplePosition, 0);
  exchange.ExchangeValue("SampleFilePath", sampleFilePath);
  ExchangeLimitedUnlessZero(exchange, "PostProcess.Sharpen", harmonics.sharpen, -1);
  ExchangeLimitedUnlessZero(exchange, "PostProcess.Noise", harmonics.noise, 0);
  ExchangeLimitedUnlessZero(exchange, "PostProcess.Clean", harmonics.clean, 0);
  ExchangeLimitedUnlessZero(exchange, "PostProcess.Compress", harmonics.compress, 0);
  ExchangeLimitedUnlessZero(exchange, "PostProcess.Harmonize", harmonics.harmonize, 0);
}
