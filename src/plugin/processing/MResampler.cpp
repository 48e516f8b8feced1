/*
 * Turns a block of one channel into `factor` times as many samples, low-passes them, and after the
 * effect low-passes the result again and keeps one sample in `factor`. All channels share the
 * filter's design, while each resampler has a stream of state for either direction. Downsample
 * needs an Upsample of the same length before it, which makes room for the processed block and
 * clears it.
 */
#include "plugin/processing/MResampler.h"

#include <algorithm>

#include "dsp/filters/MSincLowPass.h"
#include "vector/simd.h"

namespace {

// Between the samples stands silence; the samples grow to make up for it.
void UpsampleZeroInsert(const float* source, int32_t n, float* destination, int32_t factor) {
  SimdSet32f(static_cast<float>(MAudioFilters::kDenormalOffset), destination, n * factor);
  for (int32_t i = 0; i < n; ++i) destination[i * factor] = source[i] * static_cast<float>(factor);
}

}  // namespace

bool MResampler::Filter::Design(double hostRate, int32_t factor, bool highQuality) {
  if (hostRate == m_hostRate && factor == m_factor && highQuality == m_isHighQuality) return false;
  m_hostRate = hostRate;
  m_factor = factor;
  m_isHighQuality = highQuality;
  m_frameSize = 0;
  if (factor < 2) return true;

  const double rate = hostRate * factor;
  if (!highQuality) {
    m_cascade.SetupLowPass(hostRate * 20000 / 44100, rate, 10);
    return true;
  }
  m_frameSize = rate > 200000 ? 2048 : 512;
  MSincLowPass lowPass;
  // One tap more than a frame has samples just fills the transform: 512 samples with 513 taps give
  // 512 + 513 - 1 = 1024, so nothing wraps round.
  lowPass.Design({.cutoff = 0.49 * hostRate, .sampleRate = rate, .length = m_frameSize + 1});
  m_taps.Compute(lowPass.taps.Data(), lowPass.taps.Count(), 2 * m_frameSize);
  m_frame.AppendFill(2 * m_frameSize - m_frame.Count(), 0.0f);
  return true;
}

void MResampler::Filter::Reset(Stream& stream) const {
  auto& [input, output, overlap] = stream.frames;
  if (overlap.Count() == m_frameSize) {  // the audio thread may be here
    input.Clear();
    // This lead of one frame lets Process give back as many samples as it takes. With 512, a first
    // block of 100 completes no frame and is served from the lead.
    output.Refill(m_frameSize);
    std::fill(overlap.begin(), overlap.end(), 0.0f);
  } else {
    stream.frames.Reset(m_frameSize);
  }
  stream.runners.Reset();
}

// All streams work in the same m_frame, so two channels can't be filtered at the same time.
void MResampler::Filter::Process(Stream& stream, float* samples, int32_t n) {
  if (m_frameSize == 0) {
    m_cascade.Process(stream.runners.Data(), samples, samples, n);
    return;
  }
  auto& [input, output, overlap] = stream.frames;
  input.Write(samples, n);
  while (input.Count() >= m_frameSize) {
    float* const first = m_frame.Data();
    float* const second = first + m_frameSize;
    input.Read(first, m_frameSize);
    SimdZero32f(second, m_frameSize);
    m_taps.Convolve(first);
    // The second half of each result belongs to the time of the next frame, so it is kept and
    // added there.
    SimdAddInPlace32f(overlap.Data(), first, m_frameSize);
    output.Write(first, m_frameSize);
    SimdCopy32f(second, overlap.Data(), m_frameSize);
  }
  output.Read(samples, n);
}

void MResampler::Reset() {
  m_filter.Reset(m_up);
  m_filter.Reset(m_down);
}

void MResampler::Reserve(int32_t n) {
  const int32_t count = n * m_filter.GetFactor();
  for (MList<float>* buffer : {&m_upsampled, &m_processed}) buffer->AppendFill(count - buffer->Count(), 0.0f);
  for (Filter::Stream* stream : {&m_up, &m_down}) {
    for (MArrayQueue<float>* queue : {&stream->frames.input, &stream->frames.output})
      queue->Reserve(count + m_filter.m_frameSize);
  }
}

float* MResampler::Upsample(const float* input, int32_t n) {
  const int32_t count = n * m_filter.GetFactor();
  if (count > m_upsampled.Count()) Reserve(n);
  UpsampleZeroInsert(input, n, m_upsampled.Data(), m_filter.GetFactor());
  m_filter.Process(m_up, m_upsampled.Data(), count);
  // What the effect leaves unwritten comes out as silence and not as the previous block.
  SimdZero32f(m_processed.Data(), count);
  return m_upsampled.Data();
}

void MResampler::Downsample(float* output, int32_t n) {
  const int32_t factor = m_filter.GetFactor();
  m_filter.Process(m_down, m_processed.Data(), n * factor);
  for (int32_t i = 0; i < n; ++i) output[i] = m_processed[i * factor];
}
