// Runs filters one after the other over the blocks of one or two channels, several of them in one pass. Filters of
// different owners that follow each other are fastest in one chain:
//
//   MFilterChain chain(inputs, outputs, 2, n);
//   for (Band& band : bands) chain.Add(band.filter, &left[i], &right[i]);
//   chain.Finish();
#pragma once

#include <array>
#include <cstdint>

#include "dsp/filters/Filter.h"
#include "dsp/filters/MIIRFilterRunner.h"
#include "vector/dispatch/fma.h"

class MFilterChain {
 public:
  // One or two channels. An output may be its input.
  MFilterChain(const float* const* inputs, float* const* outputs, int32_t channelCount, int32_t n);

  // Filter and runners must stay as they are until the chain is finished. A channel without a runner passes unchanged.
  void Add(const MAudioFilters::Filter& filter, MIIRFilterRunner* first, MIIRFilterRunner* second = nullptr);

  // Makes the outputs complete. Without a filter they are copies of the inputs.
  void Finish();

 private:
  struct Stage {
    const MAudioFilters::Filter* filter;
    MIIRFilterRunner* runners[2];
  };
  template <int32_t count>
  void Run();
  // The same with two filters in each register.
  template <int32_t count>
  SIMD_FMA void RunWide();

  const bool m_isWide;
  const int32_t m_together;  // as many as the processor's registers hold
  std::array<Stage, 8> m_stages;
  int32_t m_stageCount = 0;
  const float* m_inputs[2];
  float* m_outputs[2];
  int32_t m_n;
};
