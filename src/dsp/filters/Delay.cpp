/*
 * Keeps the last samples in a ring whose size is the delay, with m_position on the oldest. Process
 * reads the oldest samples with Peek and has Write put the new ones in the same places, which
 * moves the position on. SetLength must come before the first Process, or the ring is empty and
 * its loop makes no headway.
 */
#include "dsp/filters/Delay.h"

#include <algorithm>

#include "dsp/simd/vectors.h"

namespace MAudioFilters {

void Delay::SetLength(int32_t samples) {
  samples = std::max(samples, 1);
  // Stretching needs the samples in the order of time, and position 0 is valid for any new length.
  Normalise();
  const int32_t old = m_ring.Count();
  // A longer ring needs its room before the stretch, a shorter one keeps its old samples until
  // after it.
  m_ring.AppendFill(samples - old, 0);
  StretchArrayLinear(m_ring.Data(), old, samples);
  m_ring.Truncate(samples);
}

void Delay::Process(const float* source, float* destination, int32_t n) {
  constexpr int32_t kChunk = 128;
  float input[kChunk];
  while (n > 0) {
    // No more than the ring holds, as later outputs depend on inputs of this same call: with a
    // length of 3, 8 samples go as 3, 3 and 2.
    const int32_t count = std::min({n, m_ring.Count(), kChunk});
    // Saved first, because Peek overwrites the source when both are the same block.
    std::copy_n(source, count, input);
    Peek(destination, count);
    Write(input, count);
    source += count;
    destination += count;
    n -= count;
  }
}

void Delay::Peek(float* destination, int32_t n) const {
  // With a length of 5 and position 3, 4 samples come as 2 from the end and 2 from the start.
  const int32_t first = std::min(n, m_ring.Count() - m_position);
  std::copy_n(m_ring.Data() + m_position, first, destination);
  std::copy_n(m_ring.Data(), n - first, destination + first);
}

void Delay::Write(const float* source, int32_t n) {
  const int32_t first = std::min(n, m_ring.Count() - m_position);
  std::copy_n(source, first, m_ring.Data() + m_position);
  std::copy_n(source + first, n - first, m_ring.Data());
  m_position = (m_position + n) % m_ring.Count();
}

void Delay::Normalise() {
  std::rotate(m_ring.begin(), m_ring.begin() + m_position, m_ring.end());
  m_position = 0;
}

}  // namespace MAudioFilters
