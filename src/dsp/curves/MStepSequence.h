// A row of steps, each with a value and the shape in which the curve reaches it. The user draws them for a signal
// generator, or has an envelope made from them.
#pragma once

#include <cstdint>

#include "core/threading/MShared.h"

struct MXMLExchange;

struct MStepSequence {
  static constexpr int32_t kMinCount = 2;
  static constexpr int32_t kMaxCount = 32;

  int32_t count = 8;
  MShared<float> values[kMaxCount] = {1, -1, 1, -1, 1, -1, 1, -1, 1, -1, 1, -1, 1, -1, 1, -1,
                                      1, -1, 1, -1, 1, -1, 1, -1, 1, -1, 1, -1, 1, -1, 1, -1};
  MShared<uint8_t> types[kMaxCount] = {};  // of the step shapes
  bool baseLowest = true;                  // shapes rise from -1, not from 0

  // One cycle of the whole sequence, with every value multiplied by the depth.
  void RenderSteps(float* cycle, double depth) const;

  // With a type of -1 the step keeps its own.
  void SetStep(int32_t index, double value, int32_t type = -1);
  void RandomizeValues();
  void RandomizeShapes();

  // Both directions. The settings of a generator hold the steps in use, a preset the values of all. Only generators
  // have types.
  void Store(const MXMLExchange& exchange);
  void StorePreset(const MXMLExchange& exchange, bool withTypes);

 private:
  void Limit();
  void ExchangeValues(const MXMLExchange& exchange, int32_t stored);
  void ExchangeTypes(const MXMLExchange& exchange);
};
