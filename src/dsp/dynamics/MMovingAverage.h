// The mean of the latest values of a signal that is never negative, such as a power.
#pragma once

#include "core/containers/MList.h"

class MMovingAverage {
 public:
  MMovingAverage() { SetLength(1); }

  // The whole number of values, at least 1; all are 0 at first. Allocates only for more than there ever were.
  void SetLength(double length);
  void Reset() { SetLength(m_length); }

  void Add(float value);
  void AddBlock(const float* values, int32_t n);

  // What rounding leaves of a signal that has ended may lie below 0.
  double GetMean() const { return std::max(m_sum, 0.0) / m_length; }

 private:
  MList<float> m_history;  // a ring of the first m_length
  int32_t m_length;
  int32_t m_position = 0;  // of the oldest value
  double m_sum = 0;
  double m_nextSum = 0;  // of the values since the ring began anew: what it rounds off lasts no longer than they do
};
