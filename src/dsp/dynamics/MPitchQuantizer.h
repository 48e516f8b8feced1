// Pulls a pitch towards the nearest note of a scale. Pitches are notes: 60 and up for the C of 523 Hz, a semitone each.
//
// The correction fades in after every change of note, and leaves quick changes such as a vibrato alone.
#pragma once

#include <array>
#include <cstdint>

class MPitchQuantizer {
 public:
  struct Settings {
    double speed = 0.5;              // 0 to 1: how fast the correction fades in
    double smoothing = 0.5;          // 0 to 1: what counts as quick
    std::array<bool, 12> isAllowed;  // the notes of the scale, from C

    Settings() { isAllowed.fill(true); }
  };
  void Setup(const Settings& settings, double sampleRate);

  // The nearest allowed one, or -1.
  int32_t NearestAllowedNote(double pitch) const;
  // Takes the pitch of a block of n samples and answers the corrected one.
  double Process(double pitch, int32_t n);

 private:
  Settings m_settings;
  double m_blendStep = 0;  // a sample
  double m_timeConstant = 0;

  int32_t m_note = -1;
  double m_blend = 0;      // how much of the correction is applied
  double m_deviation = 0;  // smoothed, from the note
};
