/*
 * Finds the nearest allowed note and subtracts a growing share of the smoothed distance from it.
 * Setup has to come first; Process carries the note, blend and deviation from block to block.
 */
#include "dsp/dynamics/MPitchQuantizer.h"

#include <algorithm>
#include <cmath>

#include "core/rounding.h"
#include "dsp/filters/MOnePoleSmoother.h"

void MPitchQuantizer::Setup(const Settings& settings, double sampleRate) {
  m_settings = settings;
  // At 48000 Hz a speed of 0.5 takes 0.0625 * 48000 + 1 = 3001 samples to full correction, and a
  // speed of 1 takes one.
  m_blendStep = 1 / (std::pow(1 - settings.speed, 4) * sampleRate + 1);
  m_timeConstant = std::pow(1 - settings.smoothing, 4) * sampleRate;
}

int32_t MPitchQuantizer::NearestAllowedNote(double pitch) const {
  const auto nearest = static_cast<int32_t>(RoundHalfUp(pitch));
  if (nearest < 0) return -1;
  const int32_t towards = pitch > nearest ? 1 : -1;
  // Six semitones either way reach all twelve notes, and the side the pitch leans to goes first.
  for (int32_t distance = 0; distance <= 6; ++distance)
    for (const int32_t note : {nearest + towards * distance, nearest - towards * distance})
      if (m_settings.isAllowed[(note + 12) % 12]) return std::max(note, -1);
  return -1;
}

double MPitchQuantizer::Process(double pitch, int32_t n) {
  const int32_t note = NearestAllowedNote(pitch);
  // A new note starts uncorrected, so the pitch does not jump.
  if (note != m_note) m_blend = m_deviation = 0;
  m_note = note;
  if (note < 0) return pitch;
  const double old = OnePoleCoefficient(m_timeConstant / n);
  m_deviation = old * m_deviation + (1 - old) * (pitch - note);
  const double corrected = pitch - m_blend * m_deviation;
  m_blend = std::min(m_blend + n * m_blendStep, 1.0);
  return corrected;
}
