/*
 * Builds one envelope over time from either the settings or two drawn curves, and moves the
 * playheads of notes along it. UpdateEnvelope fills m_times and m_envelope and then builds
 * m_computer from them; NoteOn, NoteOff and Advance rely on these results, so it has to run before
 * the first note and after each change of the settings. Points that are taken out of an envelope
 * wait in m_spare for the next one, which spares most rebuilds an allocation.
 */
#include "dsp/curves/MADSR.h"

#include <algorithm>
#include <cmath>

#include "core/threading/MLock.h"
#include "io/xml/MXMLExchange.h"

namespace {

constexpr double kSustainTime = 0.05;  // in seconds, how long the sustain is in the curve

void Limit(MADSRSettings& settings) {
  // Without negative times the stages that BuildFromSettings adds up can't run backwards.
  for (auto* time : {&settings.delay, &settings.attack, &settings.hold, &settings.decay, &settings.release}) {
    *time = std::max<double>(*time, 0.0);
  }
  for (auto* level : {&settings.sustain, &settings.smoothing}) *level = std::clamp<double>(*level, 0.0, 1.0);
  for (auto* shape : {&settings.attackShape, &settings.decayShape, &settings.releaseShape}) {
    *shape = std::clamp<double>(*shape, -1.0, 1.0);
  }
}

}  // namespace

MADSR::MADSR() {
  envelopeAttack.AddEndPoints(0, 0.5);
  envelopeAttack.points.Insert(1, new MEnvelope::Point(0.5, 1));
  envelopeRelease.AddEndPoints(1, 0);

  // Room for every point that the settings can lead to.
  constexpr int32_t kMost = 7;
  // Seven are the start and the ends of delay, attack, hold, decay, sustain and release.
  // ClearPoints then moves them to m_spare, where the first real build finds them.
  for (int32_t i = 0; i < kMost; ++i) AppendPoint(m_envelope, {});
  m_computer.Build(m_envelope);
  ClearPoints(m_envelope);
}

void MADSR::UpdateEnvelope() {
  // Store calls this with the lock already held, so the lock has to be re-entrant.
  MLockGuard guard(lock);
  if (customShape) {
    BuildFromDrawings();
  } else {
    BuildFromSettings();
  }
  m_computer.Build(m_envelope);
}

void MADSR::Store(const MXMLExchange& exchange) {
  MLockGuard guard(lock);
  exchange.ExchangeValue("Attack", settings.attack);
  exchange.ExchangeValue("Release", settings.release);
  exchange.ExchangeUnlessDefault("Reserved", reserved, 0.5);
  exchange.ExchangeUnlessDefault("CustomShape", customShape);
  // Only the half that belongs to the mode is exchanged, so customShape has to be known by now.
  // Attack and release come before it because both modes use them.
  if (customShape) {
    envelopeAttack.Store({exchange.storing, exchange.item->GetOrAddSubItem("EnvelopeAttack")});
    envelopeRelease.Store({exchange.storing, exchange.item->GetOrAddSubItem("EnvelopeRelease")});
  } else {
    exchange.ExchangeValue("Delay", settings.delay);
    exchange.ExchangeValue("Hold", settings.hold);
    exchange.ExchangeValue("Decay", settings.decay);
    exchange.ExchangeValue("AttackShape", settings.attackShape);
    exchange.ExchangeValue("DecayShape", settings.decayShape);
    exchange.ExchangeValue("ReleaseShape", settings.releaseShape);
    exchange.ExchangeValue("Sustain", settings.sustain);
    exchange.ExchangeValue("Smoothing", settings.smoothing);
  }
  if (exchange.storing) return;
  // Loaded values are limited before anything is built from them.
  Limit(settings);
  UpdateEnvelope();
}

void MADSR::BuildFromSettings() {
  const auto& [delay, attack, hold, decay, release, sustain, smoothing, attackShape, decayShape, releaseShape] =
      settings;
  // Each end builds on the one before. With a timeFactor of 48000, no delay or hold, an attack of
  // 0.01, a decay of 0.1 and a release of 0.2, they are 0, 480, 480, 5280, 7680 and 17280.
  m_times.delayEnd = timeFactor * delay;
  m_times.attackEnd = m_times.delayEnd + timeFactor * attack;
  m_times.holdEnd = m_times.attackEnd + timeFactor * hold;
  m_times.sustainStart = m_times.holdEnd + timeFactor * decay;
  m_times.sustainEnd = m_times.sustainStart + timeFactor * kSustainTime;
  m_times.releaseEnd = m_times.sustainEnd + timeFactor * release;

  const auto append = [&](double x, double y, double c, double smoothX1, double smoothX2) {
    MEnvelope::Point point(x, y, c);
    point.flags = 0;
    point.smoothX1 = smoothX1;
    point.smoothX2 = smoothX2;
    AppendPoint(m_envelope, point);
  };
  ClearPoints(m_envelope);
  // A point's shape belongs to the stretch that follows it, so the start and the end of the delay
  // both carry the attack's.
  append(0, 0, -attackShape, 0, 0);
  // Without a delay this point would lie on the first one; the hold below is treated alike.
  if (m_times.delayEnd > 0) append(m_times.delayEnd, 0, -attackShape, smoothing, smoothing);
  append(m_times.attackEnd, 1, decayShape, smoothing, smoothing);
  if (m_times.holdEnd > m_times.attackEnd) append(m_times.holdEnd, 1, decayShape, smoothing, smoothing);
  // At full sustain the decay is a level line and needs no point, though its time still passes.
  if (sustain != 1) append(m_times.sustainStart, sustain, 0, smoothing, 0);
  append(m_times.sustainEnd, sustain, releaseShape, 0, 0);
  append(m_times.releaseEnd, 0, 0, 0, 0);
  m_envelope.minX = 0;
  m_envelope.maxX = m_times.releaseEnd;
}

void MADSR::BuildFromDrawings() {
  const double attackLength = timeFactor * settings.attack, releaseLength = timeFactor * settings.release;
  // Drawings have no delay, hold or decay. Giving these stages no length lets the playhead methods
  // work unchanged.
  m_times.delayEnd = 0;
  m_times.attackEnd = m_times.holdEnd = m_times.sustainStart = attackLength;
  m_times.sustainEnd = attackLength + timeFactor * kSustainTime;
  m_times.releaseEnd = m_times.sustainEnd + releaseLength;

  PlaceDrawing(envelopeAttack, 0, attackLength, m_envelope);
  m_envelope.minX = 0;
  m_envelope.maxX = m_times.releaseEnd;

  // The release starts where the attack ends.
  PlaceDrawing(envelopeRelease, m_times.sustainEnd, releaseLength, m_release);
  const auto& attackPoints = m_envelope.points;
  // With the drawings from the constructor the attack ends at 0.5 and the release starts at 1, so
  // the release is halved. A release that starts at 0 can't be scaled and stays as drawn.
  if (!attackPoints.IsEmpty() && !m_release.points.IsEmpty() && std::fabs(m_release.points[0]->y) >= 1e-50) {
    m_release.ScaleY(attackPoints[attackPoints.Count() - 1]->y / m_release.points[0]->y, true);
  }
  m_release.NormalizeY();
  for (const MEnvelope::Point* point : m_release.points) AppendPoint(m_envelope, *point);
  m_envelope.Validate();
}

// A drawing over 0 to 1 becomes one over some samples.
void MADSR::PlaceDrawing(const MEnvelope& drawing, double start, double length, MEnvelope& envelope) {
  ClearPoints(envelope);
  for (const MEnvelope::Point* point : drawing.points) {
    AppendPoint(envelope, *point);
    envelope.points[envelope.points.Count() - 1]->x = point->x * length + start;
  }
  envelope.minY = drawing.minY;
  envelope.maxY = drawing.maxY;
}

void MADSR::ClearPoints(MEnvelope& envelope) {
  auto& points = envelope.points;
  while (!points.IsEmpty()) {
    // The point gets its new owner before its entry is dropped, so the truncation must not delete
    // it.
    std::unique_ptr<MEnvelope::Point> point(points[points.Count() - 1]);
    points.TruncateInPlace(points.Count() - 1, true);
    m_spare.Append(std::move(point));
  }
}

void MADSR::AppendPoint(MEnvelope& envelope, const MEnvelope::Point& point) {
  std::unique_ptr<MEnvelope::Point> own;
  // Allocates only when the spares have run out, as drawings with many points can cause.
  if (m_spare.IsEmpty()) {
    own = std::make_unique<MEnvelope::Point>();
  } else {
    own.reset(m_spare[m_spare.Count() - 1]);
    m_spare.TruncateInPlace(m_spare.Count() - 1, true);
  }
  *own = point;
  envelope.points.Append(std::move(own));
}

void MADSR::NoteOn(MADSRPlayhead& playhead, double start) {
  playhead.countdown = MADSRPlayhead::kNever;
  // During delay, attack and hold the note just goes on, and a pending end is cancelled.
  if (playhead.position < m_times.holdEnd) return;
  if (playhead.position >= m_times.releaseEnd) {
    playhead.position = start;
    return;
  }
  // The attack goes on from the level at which the note is.
  const double value = m_computer.GetValueAt(playhead.position);
  double low = m_times.delayEnd, high = m_times.attackEnd;
  // A straight attack can be inverted directly: level 0.25 between 0 and 480 is at 120.
  if (!customShape && std::fabs(settings.attackShape) < 1e-50) {
    playhead.position = low + value * (high - low);
    return;
  }
  // Halving works for an attack that rises. Twenty steps narrow 480 samples to less than a
  // thousandth of one; a level above the whole attack ends up at its end.
  for (int32_t i = 0; i < 20; ++i) {
    const double middle = (low + high) * 0.5;
    (m_computer.GetValueAt(middle) < value ? low : high) = middle;
  }
  playhead.position = (low + high) * 0.5;
}

void MADSR::NoteOff(MADSRPlayhead& playhead, double offset) {
  if (playhead.position >= m_times.releaseEnd) return;
  // What is left before the sustain uses up the offset first. At position 100 with the sustain
  // from 5280, an offset of 6000 leaves 820 samples of sustain; one of 200 gives a negative
  // countdown, and the release follows right after the decay.
  playhead.countdown = offset - std::max(m_times.sustainStart - playhead.position, 0.0);
}

// As if it moved on sample by sample: each sample of the sustain takes one off the countdown, and the step over to the
// release takes one more.
double MADSR::Advance(MADSRPlayhead& playhead, double samples) {
  // The value belongs to the position before the move.
  const double value = m_computer.GetValueAt(playhead.position);
  if (playhead.position < m_times.sustainStart) {
    // Whole steps, so the position may pass the start of the sustain by a fraction.
    const double moved = std::min(samples, std::ceil(m_times.sustainStart - playhead.position));
    playhead.position += moved;
    samples -= moved;
  }
  if (samples > 0 && playhead.position >= m_times.sustainStart && playhead.position < m_times.sustainEnd) {
    // A held note stays at one place while the countdown runs, however short the sustain is in the
    // curve. With a countdown of 3 and 10 samples, 3 are held, 1 steps over and 6 go into the
    // release.
    const double held = std::min(samples, std::floor(std::max(playhead.countdown, 0.0)));
    playhead.countdown -= held;
    samples -= held;
    if (samples > 0) {
      playhead.position = m_times.sustainEnd;
      samples = std::max(samples - 1, 0.0);
    }
  }
  // The position may run past releaseEnd, which NoteOn and NoteOff take as a finished note.
  if (playhead.position >= m_times.sustainEnd) playhead.position += samples;
  return value;
}
