/*
 * Gathers samples until a frame is full, then windows a copy, transforms it and calls
 * AnalyseFrame(). The input itself stays unwindowed, since its tail begins the next frame.
 */
#include "dsp/spectrum/MAudioFFTReader.h"

#include <algorithm>

#include "dsp/simd/vectors.h"

MAudioFFTReader::MAudioFFTReader(int32_t frameSize) : m_hop(frameSize) {
  m_input.AppendFill(frameSize, 0);
  m_spectrum.AppendFill(frameSize, 0);
  m_window.Create(frameSize, MSignalWindowType::Hann);
  m_fft.SetSize(frameSize);
}

void MAudioFFTReader::SetOverlap(double overlap) {
  const int32_t size = GetFrameSize();
  // A hop of at least 1 makes room for new samples after each frame; without it Process() would
  // never end.
  m_hop = size - std::clamp(static_cast<int32_t>(size * overlap), 0, size - 1);
}

void MAudioFFTReader::Process(const float* samples, int32_t n) {
  const int32_t size = GetFrameSize();
  while (n > 0) {
    const int32_t count = std::min(n, size - m_fill);
    std::copy_n(samples, count, m_input.Data() + m_fill);
    samples += count;
    n -= count;
    m_fill += count;
    if (m_fill < size) return;
    MultiplyVectorsScaled(m_spectrum.Data(), m_input.Data(), m_window.GetValues(), size, 1);
    m_fft.Forward(m_spectrum.Data());
    AnalyseFrame(m_spectrum.Data());
    m_fill = size - m_hop;
    SimdMove32f(m_input.Data() + m_hop, m_input.Data(), m_fill);
  }
}
