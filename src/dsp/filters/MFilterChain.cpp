#include "dsp/filters/MFilterChain.h"

#include <algorithm>

#include "dsp/filters/MStereoFilter.h"

MFilterChain::MFilterChain(const float* const* inputs, float* const* outputs, int32_t channelCount, int32_t n)
    : m_n(n) {
  // A single channel goes through both lanes.
  for (int32_t i = 0; i < 2; ++i) {
    m_inputs[i] = inputs[std::min(i, channelCount - 1)];
    m_outputs[i] = outputs[std::min(i, channelCount - 1)];
  }
}

void MFilterChain::Add(const MAudioFilters::Filter& filter, MIIRFilterRunner* first, MIIRFilterRunner* second) {
  m_stages[m_stageCount++] = {&filter, {first, second}};
  if (m_stageCount == kTogether) Finish();
}

void MFilterChain::Finish() {
  switch (m_stageCount) {
    case 4: Run<4>(); break;
    case 3: Run<3>(); break;
    case 2: Run<2>(); break;
    case 1: Run<1>(); break;
    default:
      for (int32_t i = 0; i < 2; ++i)
        if (m_inputs[i] != m_outputs[i]) std::copy_n(m_inputs[i], std::max(m_n, 0), m_outputs[i]);
  }
  m_stageCount = 0;
  for (int32_t i = 0; i < 2; ++i) m_inputs[i] = m_outputs[i];
}

template <int32_t count>
void MFilterChain::Run() {
  static constexpr MAudioFilters::Filter kPass;
  MStereoFilter filters[count];
#pragma GCC unroll 4
  for (int32_t k = 0; k < count; ++k) {
    const Stage& stage = m_stages[k];
    const MAudioFilters::Filter& first = stage.runners[0] ? *stage.filter : kPass;
    const MAudioFilters::Filter& second = stage.runners[1] ? *stage.filter : kPass;
    filters[k].b0 = _mm_set_pd(second.b0, first.b0);
    filters[k].b1 = _mm_set_pd(second.b1, first.b1);
    filters[k].b2 = _mm_set_pd(second.b2, first.b2);
    filters[k].c1 = _mm_set_pd(second.c1, first.c1);
    filters[k].c2 = _mm_set_pd(second.c2, first.c2);
    filters[k].Load(stage.runners[0], stage.runners[1]);
  }
  const float *const in0 = m_inputs[0], *const in1 = m_inputs[1];
  float *const out0 = m_outputs[0], *const out1 = m_outputs[1];
  const int32_t n = m_n;
  const __m128d offset = _mm_set1_pd(MAudioFilters::kDenormalOffset);
  __m128d latest[count] = {};  // what each filter gave last
  // Every filter takes what the one before it gave a step earlier, so that none waits for another. They are at
  // different samples then: at the ends of the block not all of them run.
  const auto step = [&](int32_t i, auto isInBlock) {
#pragma GCC unroll 4
    for (int32_t k = count - 1; k > 0; --k)
      if (isInBlock(i - k)) latest[k] = filters[k].Step(latest[k - 1]);
    if (isInBlock(i)) latest[0] = filters[0].Step(_mm_set_pd(in1[i], in0[i]) + offset);
    const int32_t done = i - (count - 1);
    if (!isInBlock(done)) return;
    const __m128 y = _mm_cvtpd_ps(latest[count - 1] + offset);
    out1[done] = _mm_cvtss_f32(_mm_shuffle_ps(y, y, 1));
    out0[done] = _mm_cvtss_f32(y);
  };
  const auto isInBlock = [n](int32_t i) { return i >= 0 && i < n; };
  int32_t i = 0;
  for (; i < count - 1; ++i) step(i, isInBlock);
  for (; i < n; ++i) step(i, [](int32_t) { return true; });
  for (; i < n + count - 1; ++i) step(i, isInBlock);
#pragma GCC unroll 4
  for (int32_t k = 0; k < count; ++k) filters[k].Save(m_stages[k].runners[0], m_stages[k].runners[1]);
}
