/*
 * Keeps a running sum over a ring, so that the mean costs the same whatever the length. Add and
 * short blocks build a second sum alongside, which replaces the first whenever the ring wraps.
 */
#include "dsp/dynamics/MMovingAverage.h"

#include <numeric>
#include <utility>

void MMovingAverage::SetLength(double length) {
  m_length = std::max(static_cast<int32_t>(length), 1);
  m_history.AppendFill(m_length - m_history.Count(), 0);
  std::fill_n(m_history.Data(), m_length, 0.0f);
  m_position = 0;
  m_sum = m_nextSum = 0;
}

void MMovingAverage::Add(float value) {
  m_sum += static_cast<double>(value) - m_history[m_position];
  m_nextSum += value;
  m_history[m_position] = value;
  if (++m_position < m_length) return;
  m_position = 0;
  // The second sum now covers exactly the m_length values in the ring, so it takes over without
  // the rounding errors of the subtractions.
  m_sum = std::exchange(m_nextSum, 0);
}

void MMovingAverage::AddBlock(const float* values, int32_t n) {
  if (n < m_length) {
    for (int32_t part; n > 0; values += part, n -= part) {
      part = std::min(n, m_length - m_position);
      float* const history = m_history.Data() + m_position;
      double sum = m_sum, nextSum = m_nextSum;  // in registers, this takes a third of the time
      for (int32_t i = 0; i < part; ++i) {
        sum += static_cast<double>(values[i]) - std::exchange(history[i], values[i]);
        nextSum += values[i];
      }
      m_position = (m_position + part) % m_length;
      m_sum = m_position > 0 ? sum : nextSum;
      m_nextSum = m_position > 0 ? nextSum : 0;
    }
  } else {
    // Only the last m_length values still matter, so they refill the ring, oldest first.
    std::copy_n(values + n - m_length, m_length, m_history.Data());
    m_position = 0;
    m_nextSum = 0;
    m_sum = std::accumulate(m_history.begin(), m_history.begin() + m_length, 0.0);
  }
}
