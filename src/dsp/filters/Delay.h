// Delays a stream of samples by a fixed number of them. It belongs to one thread.
#pragma once

#include "core/MObject.h"
#include "core/containers/MList.h"

namespace MAudioFilters {

class Delay : public MObject {
 public:
  // At least 1 sample. What is on its way is stretched to the new length; at first that is silence.
  void SetLength(int32_t samples);
  int32_t GetLength() const { return m_ring.Count(); }

  // Needs a length. Both may be the same block.
  void Process(const float* source, float* destination, int32_t n);
  void Process(float* samples, int32_t n) { Process(samples, samples, n); }

 private:
  // The oldest n samples, at most the length.
  void Peek(float* destination, int32_t n) const;
  // Puts new ones in their place.
  void Write(const float* source, int32_t n);
  // Brings the oldest sample to the front.
  void Normalise();

  MList<float> m_ring;
  int32_t m_position = 0;  // of the oldest sample
};

}  // namespace MAudioFilters
