// The envelope of a note: delay, attack, hold, decay, a sustain that lasts as long as the note, and release. A source
// of the modulators.
//
// The settings are turned into a curve over samples, in which a playhead moves:
//
//   adsr.timeFactor = sampleRate;
//   adsr.UpdateEnvelope();                    after every change
//   adsr.NoteOn(playhead, 0);
//   value = adsr.Advance(playhead, blockLength);
//
// With a custom shape the user draws attack and release. Rebuilding takes the lock that the owner lends; playback takes
// none, so the owner holds that lock around it.
#pragma once

#include "core/threading/MShared.h"
#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeComputer.h"

class MSynchronizer;

struct MADSRPlayhead {
  static constexpr double kNever = 1e50;

  double position = kNever;   // in samples; behind the release when idle
  double countdown = kNever;  // samples that it may still stay in the sustain
};

// In the order of the parameters that a host automates.
struct MADSRSettings {
  MShared<double> delay = 0;  // times in seconds
  MShared<double> attack = 0.01;
  MShared<double> hold = 0;
  MShared<double> decay = 0.01;
  MShared<double> release = 0.05;
  MShared<double> sustain = 0.5;    // 0 to 1
  MShared<double> smoothing = 0;    // 0 to 1: how round the corners are
  MShared<double> attackShape = 0;  // -1 to 1: the curvatures
  MShared<double> decayShape = 0;
  MShared<double> releaseShape = 0;
};

class MADSR {
 public:
  MADSR();

  MADSRSettings settings;
  MShared<double> reserved = 0.5;  // means nothing, but hosts set it, and want it back
  double timeFactor = 44100;       // samples a second

  // Attack and release as the user draws them, over x from 0 to 1.
  bool customShape = false;
  MEnvelope envelopeAttack;
  MEnvelope envelopeRelease;

  MSynchronizer* lock = nullptr;  // the owner's

  void UpdateEnvelope();

  // Custom shapes store their own settings only, and the others theirs. Loading ends with UpdateEnvelope.
  void Store(const MXMLExchange& exchange);

  // Starts from `start` samples; a note that still sounds goes on from its level.
  void NoteOn(MADSRPlayhead& playhead, double start);
  // Releases the note after `offset` more samples, but not before the decay has ended.
  void NoteOff(MADSRPlayhead& playhead, double offset);
  // The value at the playhead, which then moves on by a number of samples.
  double Advance(MADSRPlayhead& playhead, double samples);

  // The curve, and the places in it, in samples.
  struct Times {
    double delayEnd = 0, attackEnd = 0, holdEnd = 0, sustainStart = 0, sustainEnd = 0, releaseEnd = 0;
  };
  const Times& GetTimes() const { return m_times; }
  const MEnvelope& GetEnvelope() const { return m_envelope; }

 private:
  void BuildFromSettings();
  void BuildFromDrawings();
  void PlaceDrawing(const MEnvelope& drawing, double start, double length, MEnvelope& envelope);

  // The audio thread builds the curve anew when a setting is automated. So points that are not needed any more are kept
  // for the next time.
  void ClearPoints(MEnvelope& envelope);
  void AppendPoint(MEnvelope& envelope, const MEnvelope::Point& point);

  Times m_times;
  MEnvelope m_envelope;
  MEnvelope m_release;  // while a drawn curve is built
  MOwnedList<MEnvelope::Point> m_spare;
  MEnvelopeComputer m_computer;
};
