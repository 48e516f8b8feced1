/*
 * Collects filters as stages and runs up to four of them in one pass over the block, or up to
 * eight where the processor has FMA. Each filter in a pass works one sample behind the filter
 * before it, so the passes need extra steps at both ends of the block. The first pass reads the
 * inputs; later ones read the outputs, where the former pass left its result. Coefficients and
 * runners are loaded at the start of a pass, and the runners are written back at its end.
 */
#include "dsp/filters/MFilterChain.h"

#include <algorithm>

#include "dsp/filters/MStereoFilter.h"

namespace {

// Stands in for the filter of a channel without a runner, and fills the empty half of the last
// pair when the count is odd.
constexpr MAudioFilters::Filter kPass;

// Two filters that follow each other, each over two channels.
struct WideFilters {
  __m256d b0, b1, b2, c1, c2;
  __m256d z1, z2;
  __m256d latest;  // what they gave last

  SIMD_FMA_INLINE void Step(__m256d x) {
    latest = _mm256_fmadd_pd(b0, x, z1);
    // z1 has to come first, since it needs the z2 of the step before.
    z1 = _mm256_fmadd_pd(c1, latest, _mm256_fmadd_pd(b1, x, z2));
    z2 = _mm256_fmadd_pd(c2, latest, _mm256_mul_pd(b2, x));
  }
};

}  // namespace

MFilterChain::MFilterChain(const float* const* inputs, float* const* outputs, int32_t channelCount, int32_t n)
    : m_isWide(SimdHasFma()), m_together(m_isWide ? 8 : 4), m_n(n) {
  // A single channel goes through both lanes.
  for (int32_t i = 0; i < 2; ++i) {
    m_inputs[i] = inputs[std::min(i, channelCount - 1)];
    m_outputs[i] = outputs[std::min(i, channelCount - 1)];
  }
}

void MFilterChain::Add(const MAudioFilters::Filter& filter, MIIRFilterRunner* first, MIIRFilterRunner* second) {
  m_stages[m_stageCount++] = {&filter, {first, second}};
  // A full set runs at once, which frees the stages for the next filters.
  if (m_stageCount == m_together) Finish();
}

void MFilterChain::Finish() {
  switch (m_stageCount) {
    // Five and more occur only with FMA, as otherwise Add finishes at four.
    case 8: RunWide<8>(); break;
    case 7: RunWide<7>(); break;
    case 6: RunWide<6>(); break;
    case 5: RunWide<5>(); break;
    case 4: m_isWide ? RunWide<4>() : Run<4>(); break;
    case 3: m_isWide ? RunWide<3>() : Run<3>(); break;
    case 2: m_isWide ? RunWide<2>() : Run<2>(); break;
    case 1: m_isWide ? RunWide<1>() : Run<1>(); break;
    default:
      // After a set that Add has already run, inputs and outputs are the same here, and there is
      // nothing to copy.
      for (int32_t i = 0; i < 2; ++i)
        if (m_inputs[i] != m_outputs[i]) std::copy_n(m_inputs[i], std::max(m_n, 0), m_outputs[i]);
  }
  m_stageCount = 0;
  for (int32_t i = 0; i < 2; ++i) m_inputs[i] = m_outputs[i];
}

template <int32_t count>
void MFilterChain::Run() {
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
    // Going from the last filter to the first, latest[k - 1] still holds the value of the step
    // before.
    for (int32_t k = count - 1; k > 0; --k)
      if (isInBlock(i - k)) latest[k] = filters[k].Step(latest[k - 1]);
    if (isInBlock(i)) latest[0] = filters[0].Step(_mm_set_pd(in1[i], in0[i]) + offset);
    // With four filters, step 3 is the first to complete a sample, sample 0. Writing never gets
    // ahead of reading, so a block can be worked on in place.
    const int32_t done = i - (count - 1);
    if (!isInBlock(done)) return;
    const __m128 y = _mm_cvtpd_ps(latest[count - 1] + offset);
    // The second lane is written first: with a single channel both pointers are the same, and the
    // filtered first lane must be what remains.
    out1[done] = _mm_cvtss_f32(_mm_shuffle_ps(y, y, 1));
    out0[done] = _mm_cvtss_f32(y);
  };
  const auto isInBlock = [n](int32_t i) { return i >= 0 && i < n; };
  int32_t i = 0;
  // A block of 2 samples with four filters takes steps 0 to 2 here, none in the middle loop, and 3
  // and 4 in the last one.
  for (; i < count - 1; ++i) step(i, isInBlock);
  for (; i < n; ++i) step(i, [](int32_t) { return true; });
  for (; i < n + count - 1; ++i) step(i, isInBlock);
#pragma GCC unroll 4
  for (int32_t k = 0; k < count; ++k) filters[k].Save(m_stages[k].runners[0], m_stages[k].runners[1]);
}

// As above, filters work at different samples: the first of a register is a step ahead of the second one.
template <int32_t count>
void MFilterChain::RunWide() {
  const int32_t n = m_n;
  if (n <= 0) return;
  constexpr int32_t kPairs = (count + 1) / 2;
  WideFilters pairs[kPairs];
#pragma GCC unroll 4
  for (int32_t k = 0; k < kPairs; ++k) {
    const Stage& first = m_stages[2 * k];
    const Stage second = 2 * k + 1 < count ? m_stages[2 * k + 1] : Stage{&kPass, {}};
    const MAudioFilters::Filter* filters[4];
    MIIRFilterRunner runners[4];
    for (int32_t i = 0; i < 4; ++i) {
      // Lanes 0 and 1 are the two channels of the first filter, lanes 2 and 3 those of the second.
      const Stage& stage = i < 2 ? first : second;
      const MIIRFilterRunner* const runner = stage.runners[i % 2];
      filters[i] = runner ? stage.filter : &kPass;
      if (runner) runners[i] = *runner;
    }
    const auto& [a, b, c, d] = filters;
    pairs[k] = {_mm256_setr_pd(a->b0, b->b0, c->b0, d->b0),
                _mm256_setr_pd(a->b1, b->b1, c->b1, d->b1),
                _mm256_setr_pd(a->b2, b->b2, c->b2, d->b2),
                _mm256_setr_pd(a->c1, b->c1, c->c1, d->c1),
                _mm256_setr_pd(a->c2, b->c2, c->c2, d->c2),
                _mm256_setr_pd(runners[0].z1, runners[1].z1, runners[2].z1, runners[3].z1),
                _mm256_setr_pd(runners[0].z2, runners[1].z2, runners[2].z2, runners[3].z2),
                _mm256_setzero_pd()};
  }
  const float *const in0 = m_inputs[0], *const in1 = m_inputs[1];
  float *const out0 = m_outputs[0], *const out1 = m_outputs[1];
  const __m128d offset = _mm_set1_pd(MAudioFilters::kDenormalOffset);
  const auto read = [&](int32_t i) SIMD_FMA_INLINE {
    const __m128d x = _mm_set_pd(in1[i], in0[i]) + offset;
    // The lower half is the new sample, the upper half what the first filter gave a step earlier.
    // This must be read before the pair steps.
    return _mm256_insertf128_pd(_mm256_castpd128_pd256(x), _mm256_castpd256_pd128(pairs[0].latest), 1);
  };
  // From the second filter of a pair to the first one of the next, and from there to the second.
  const auto hand = [&](int32_t k)
                        SIMD_FMA_INLINE { return _mm256_permute2f128_pd(pairs[k - 1].latest, pairs[k].latest, 0x21); };
  const auto write = [&](int32_t i) SIMD_FMA_INLINE {
    // With an odd count the last filter sits in the lower half, and the filler above it is
    // ignored.
    const __m256d latest = pairs[kPairs - 1].latest;
    const __m128 y =
        _mm_cvtpd_ps((count % 2 ? _mm256_castpd256_pd128(latest) : _mm256_extractf128_pd(latest, 1)) + offset);
    out1[i] = _mm_cvtss_f32(_mm_shuffle_ps(y, y, 1));
    out0[i] = _mm_cvtss_f32(y);
  };
  // At the ends of the block, filters that are outside of it keep what they remember.
  const auto stepAtEnd = [&](int32_t i) SIMD_FMA_INLINE {
#pragma GCC unroll 4
    for (int32_t k = kPairs - 1; k >= 0; --k) {
      const int32_t at = i - 2 * k;
      // The first filter of the pair is at sample `at`, the second at the one before. When `at` is
      // n, the second still has its last sample to do.
      if (at < 0 || at > n) continue;
      WideFilters& pair = pairs[k];
      const __m256d z1 = pair.z1, z2 = pair.z2;
      // The index is held at n - 1 to stay inside the input. The first filter's result for such a
      // step does not count, as its memory is put back below.
      pair.Step(k > 0 ? hand(std::max(k, 1)) : read(std::min(i, n - 1)));
      // All bits are set for a filter inside the block, and the blend takes its new memory. At
      // sample 0 only the first filter is inside, at n only the second.
      const int64_t first = -(at < n), second = -(at > 0);
      const __m256d isInside = _mm256_castsi256_pd(_mm256_setr_epi64x(first, first, second, second));
      pair.z1 = _mm256_blendv_pd(z1, pair.z1, isInside);
      pair.z2 = _mm256_blendv_pd(z2, pair.z2, isInside);
    }
    if (i >= count - 1) write(i - (count - 1));
  };
  int32_t i = 0;
  for (; i < count - 1; ++i) stepAtEnd(i);
  for (; i < n; ++i) {
#pragma GCC unroll 4
    // Later pairs go first, because each needs what the pair before it gave in the last step.
    for (int32_t k = kPairs - 1; k > 0; --k) pairs[k].Step(hand(k));
    pairs[0].Step(read(i));
    write(i - (count - 1));
  }
  for (; i < n + count - 1; ++i) stepAtEnd(i);
#pragma GCC unroll 4
  for (int32_t k = 0; k < count; ++k) {
    alignas(32) double z1[4], z2[4];
    // Filter 5 is found in pair 2, its second channel in lane 3.
    _mm256_store_pd(z1, pairs[k / 2].z1);
    _mm256_store_pd(z2, pairs[k / 2].z2);
    for (int32_t c = 0; c < 2; ++c)
      if (MIIRFilterRunner* const runner = m_stages[k].runners[c]) *runner = {z1[k % 2 * 2 + c], z2[k % 2 * 2 + c]};
  }
}
