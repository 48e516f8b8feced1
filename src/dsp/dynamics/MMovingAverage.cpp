#include "dsp/dynamics/MMovingAverage.h"

#include <numeric>

void MMovingAverage::SetLength(double length) {
  m_history.Truncate(0);
  m_history.AppendFill(std::max(static_cast<int32_t>(length), 1), 0);
  m_position = 0;
  m_sum = 0;
}

void MMovingAverage::Add(float value) {
  m_sum += static_cast<double>(value) - m_history[m_position];
  m_history[m_position] = value;
  if (++m_position == m_history.Count()) m_position = 0;
}

void MMovingAverage::AddBlock(const float* values, int32_t n) {
  const int32_t length = m_history.Count();
  if (n < length) {
    for (int32_t i = 0; i < n; ++i) Add(values[i]);
  } else {
    std::copy_n(values + n - length, length, m_history.Data());
    m_position = 0;
    m_sum = std::accumulate(m_history.begin(), m_history.end(), 0.0);
  }
}
