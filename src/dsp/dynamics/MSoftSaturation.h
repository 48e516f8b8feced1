// Bends a signal so that it never exceeds full scale: quiet samples pass, louder ones are pressed towards 1.
#pragma once

#include <cstdint>

class MSoftSaturation {
 public:
  enum class Shape { Sine, Cubic, Parabola, Rational, Tanh, FastTanh, Atan, Clip };

  // Samples below the knee, 0 to 1, are not bent.
  void Setup(Shape shape, float knee);

  float mix = 1;            // the share of the bent signal at the first sample
  float mixStep = 0;        // from one sample to the next
  float evenHarmonics = 0;  // how much of the bending, squared, is added

  void ProcessMix(float* samples, int32_t n) const;

 private:
  static float Bend(Shape shape, float x);

  Shape m_shape = Shape::Sine;
  float m_knee = 0;
  float m_gain = 1;  // takes full scale to full scale
};
