/*
 * Renders a row of steps into a cycle, changes it at random and exchanges it with XML. Loading
 * limits the count at once, because it then serves as the length of the arrays to read.
 * RenderSteps checks neither the count nor the types and uses them as divisor and index, so
 * whatever changes them must keep them in range.
 */
#include "dsp/curves/MStepSequence.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "core/MRandom.h"
#include "dsp/curves/shapes.h"
#include "io/xml/MXMLExchange.h"

namespace {

// The steps that aren't in use. The user may want them back, and hosts have them as parameters.
void ExchangeUnusedSteps(const MXMLExchange& exchange, MStepSequence& steps) {
  const MStepSequence usual;
  for (int32_t i = steps.count; i < MStepSequence::kMaxCount; ++i) {
    const MString number = MString::FromInt64(i);
    double value = steps.values[i];
    int32_t type = steps.types[i];
    exchange.ExchangeUnlessDefault("Item" + number, value, usual.values[i]);
    exchange.ExchangeUnlessDefault("Types" + number, type);
    // Limited before SetStep narrows it to a byte, where 256 would turn into 0. A negative type
    // would make SetStep keep the old one.
    if (!exchange.storing) steps.SetStep(i, value, std::clamp(type, 0, kStepShapeCount - 1));
  }
}

}  // namespace

void MStepSequence::RenderSteps(float* cycle, double depth) const {
  for (int32_t i = 0, start = 0; i < count; ++i) {
    // Each end is worked out from the whole cycle, so rounding doesn't add up and the last step
    // ends exactly with it: 100 samples in 3 steps would end at 33, 66 and 100.
    const int32_t end = kCycleLength * (i + 1) / count, length = end - start;
    const auto value = static_cast<float>(values[i] * depth);
    if (types[i] == 0) {
      std::fill_n(cycle + start, length, value);
    } else {
      const float* shape = StepShapes[types[i]];
      const float base = baseLowest ? -1.0f : 0.0f;
      for (int32_t n = 0; n < length; ++n) {
        // The shape leads from the base at 0 to the value at 1: with base -1, value 0.5 and shape
        // 0.5 the result is -0.25. The depth scales the value but not the base.
        cycle[start + n] = base + (value - base) * shape[kStepShapeLength * n / length];
      }
    }
    start = end;
  }
}

void MStepSequence::SetStep(int32_t index, double value, int32_t type) {
  if (type >= 0) types[index] = static_cast<uint8_t>(type);
  values[index] = static_cast<float>(value);
}

void MStepSequence::RandomizeValues() {
  // From just above -1 to exactly 1.
  for (int32_t i = 0; i < count; ++i) values[i] = (static_cast<int32_t>(MRandom::Next() & 0x7fff) - 0x3fff) / 16384.0f;
}

void MStepSequence::RandomizeShapes() {
  for (int32_t i = 0; i < count; ++i) types[i] = static_cast<uint8_t>(MRandom::Next() % kStepShapeCount);
}

void MStepSequence::Limit() {
  count = std::clamp(count, kMinCount, kMaxCount);
  for (auto& type : types) type = std::min<uint8_t>(type, kStepShapeCount - 1);
  for (auto& value : values) value = std::clamp<float>(value, -1.0f, 1.0f);
}

void MStepSequence::ExchangeValues(const MXMLExchange& exchange, int32_t stored) {
  std::vector<float> copy(values, values + stored);
  exchange.ExchangeFloatArray(copy, "Item", 0);
  if (!exchange.storing) std::ranges::copy(copy, values);
}

void MStepSequence::ExchangeTypes(const MXMLExchange& exchange) {
  std::vector<uint8_t> copy(types, types + count);
  exchange.ExchangeByteArray(copy, "Types", 0, 0);
  if (!exchange.storing) std::ranges::copy(copy, types);
}

void MStepSequence::Store(const MXMLExchange& exchange) {
  exchange.ExchangeValue("StepItemCount", count);
  exchange.ExchangeUnlessDefault("StepBaseLowest", baseLowest, true);
  if (!exchange.storing) count = std::clamp(count, kMinCount, kMaxCount);
  ExchangeValues(exchange, count);
  ExchangeTypes(exchange);
  ExchangeUnusedSteps(exchange, *this);
  if (!exchange.storing) Limit();
}

void MStepSequence::StorePreset(const MXMLExchange& exchange, bool withTypes) {
  exchange.ExchangeValue("Count", count);
  if (!exchange.storing) count = std::clamp(count, kMinCount, kMaxCount);
  ExchangeValues(exchange, kMaxCount);
  // Comes before Limit, whose std::clamp lets NaN pass.
  if (!exchange.storing)
    std::ranges::replace_if(
        values, [](float value) { return !std::isfinite(value); }, 0.0f);
  if (!withTypes) return;
  ExchangeTypes(exchange);
  if (!exchange.storing) Limit();
}
