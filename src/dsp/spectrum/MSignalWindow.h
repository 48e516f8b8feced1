// A window function as its values, with the sums that its owner needs to put levels right: a spectrum taken through the
// window is too low by the factor `sum`.
#pragma once

#include "core/containers/MList.h"
#include "values/Enumerations.h"

// The window function of a spectrum analysis.
enum class MSignalWindowType : int32_t {
  Rectangular,
  Hamming,
  Hann,
  Blackman,
  Cosine,
  Lanczos,
  Bartlett,
  Gauss,
  Kaiser,
};
MEMBER_NAMES(MSignalWindowType, "Rectangular", "Hamming", "Hann", "Blackman", "Cosine", "Lanczos", "Bartlett", "Gauss",
             "Kaiser");

class MSignalWindow {
 public:
  double kaiserAttenuation = 170;  // dB, for that type only

  void Create(int32_t length, MSignalWindowType type);

  const float* GetValues() const { return m_values.Data(); }
  int32_t GetLength() const { return m_values.Count(); }
  MSignalWindowType GetType() const { return m_type; }
  float GetSum() const { return m_sum; }
  float GetSquareSum() const { return m_squareSum; }

 private:
  MList<float> m_values;
  MSignalWindowType m_type = MSignalWindowType::Rectangular;
  float m_sum = 0;
  float m_squareSum = 0;
};
