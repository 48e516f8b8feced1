/*
 * Presses samples towards full scale along a curve that is straight below a knee, then blends the
 * result with the dry sound. Setup stores shape, knee and gain together, since ProcessMix relies
 * on the gain fitting the other two.
 */
#include "dsp/dynamics/MSoftSaturation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// All begin at 0 with a slope of 1 and end, for x = 1, as flat as their kind allows.
float MSoftSaturation::Bend(Shape shape, float x) {
  constexpr float kPi = std::numbers::pi_v<float>;
  switch (shape) {
    case Shape::Sine: return std::sin(x * (kPi / 2)) * (2 / kPi);
    case Shape::Cubic: {
      constexpr float kTop = 1.1941918983186133f;  // where it stops rising
      const float u = x * kTop;
      return u * (1 - 0.15f * u * (1 + u)) / kTop;
    }
    case Shape::Parabola: return x * (1 - x / 2);
    case Shape::Rational: return x / (x * x + 1);
    case Shape::Tanh: return std::tanh(x * kPi) / kPi;
    case Shape::FastTanh: return x * (x * x + 3) / (9 * x * x + 3);
    case Shape::Atan: return std::atan(x * 2 * kPi) / (2 * kPi);
    case Shape::Clip: return x;
  }
  return x;
}

void MSoftSaturation::Setup(Shape shape, float knee) {
  m_shape = shape;
  m_knee = knee;
  // A parabola with a knee of 0.5 ends at 0.5 * 0.5 + 0.5 = 0.75, so the gain is 4/3.
  m_gain = 1 / ((1 - knee) * Bend(shape, 1) + knee);
}

void MSoftSaturation::ProcessMix(float* samples, int32_t n) const {
  const float room = 1 - m_knee;
  for (int32_t i = 0; i < n; ++i) {
    const float dry = samples[i], level = std::fabs(dry);
    float bent = 1;
    if (level < m_knee) {
      bent = level * m_gain;
    } else if (level < 1) {
      // With a knee of 1 room is 0, but then levels below 1 take the first branch and nothing is
      // divided by it.
      bent = (Bend(m_shape, (level - m_knee) / room) * room + m_knee) * m_gain;
    }
    // Above full scale there is nothing left to bend.
    const float bending = bent - std::min(level, 1.0f);
    const float share = mix + static_cast<float>(i) * mixStep;
    // The square has the same sign for both halves of a wave, which makes them unequal.
    samples[i] = (std::copysign(bent, dry) + bending * bending * evenHarmonics) * share + dry * (1 - share);
  }
}
