/*
 * Turns fed values into places on the bars, by the same scheme for each kind of meter. Feed
 * reduces a value to a magnitude of zero or more and gives it to the follower of its channel;
 * UpdateRanges later reads the level and the held peak back and converts them to places from 0 to
 * 1. The followers are all that these two share. The bars get their ranges once, in the
 * constructors, and afterwards it is enough to set a range to move what is shown.
 */
#include "graphs/meters/meterKinds.h"

#include "values/units.h"

namespace {

// A place on the bar and not an amplitude: 0.9 squared is 0.81, which is -1.83 dB.
constexpr double kRedFrom = 0.9;
// The processing adds 1e-15 to every signal against denormal numbers, and gains may raise that. It is no sound.
constexpr double kLoudestSilence = 1e-12;

// Feeds what is positive of the value, and answers that.
double Follow(MLevelFollower& follower, double value, int32_t samples) {
  // A negative value is fed as zero and not skipped, so that its samples still reach the follower.
  const double magnitude = std::max(value, 0.0);
  follower.Add(magnitude, samples);
  return magnitude;
}

}  // namespace

// --- Peaks

MPeakMeter::PeakMeter::PeakMeter(MControl* parentControl, const MString& title, MPeakMeter& set)
    : Item(parentControl, title, set) {
  for (size_t i = 0; i < m_bars.size(); ++i) {
    Channel& channel = m_channels[i];
    channel.level.split = channel.hold.split = kRedFrom;
    channel.level.first.index = channel.hold.first.index = MStdColor::Highlight;
    m_bars[i]->AddRange(channel.level);
    m_bars[i]->AddRange(channel.hold);
  }
}

double MPeakMeter::PeakMeter::Feed(int32_t bar, double amplitude, int32_t samples) {
  return Follow(m_channels[bar].follower, amplitude > kLoudestSilence ? amplitude : 0, samples);
}

void MPeakMeter::PeakMeter::SetSampleRate(double rate) {
  for (Channel& channel : m_channels) channel.follower.SetSampleRate(rate);
}

void MPeakMeter::PeakMeter::ResetLevels() {
  for (Channel& channel : m_channels) channel.follower.Reset();
  ResetMaximum();
}

void MPeakMeter::PeakMeter::UpdateRanges(int32_t bar) {
  Channel& channel = m_channels[bar];
  const double held = std::sqrt(channel.follower.GetHeld());
  // The root gives quiet levels more room: an amplitude of 0.25, about -12 dB, stands at half the
  // bar.
  channel.level.Set(0, std::sqrt(channel.follower.GetLevel()));
  channel.hold.Set(held, held);
}

// --- Gain reduction

MPeakMeter::GainReductionMeter::GainReductionMeter(MControl* parentControl, const MString& title, MPeakMeter& set,
                                                   MStdColor color)
    : Item(parentControl, title, set) {
  for (size_t i = 0; i < m_bars.size(); ++i) {
    Channel& channel = m_channels[i];
    channel.level.color.index = channel.hold.color.index = color;
    // Until the first update the bar is empty at its top end, the place of a gain of 1.
    channel.level.Set(1, 1);
    m_bars[i]->AddRange(channel.level);
    m_bars[i]->AddRange(channel.hold);
  }
}

double MPeakMeter::GainReductionMeter::Feed(int32_t bar, double gain, int32_t samples) {
  // A gain of 0.7 has a depth of 0.3. A gain above 1 would have a negative depth, which Follow
  // turns into zero, and a gain below 0 counts as silence.
  return Follow(m_channels[bar].depth, std::min(1 - gain, 1.0), samples);
}

void MPeakMeter::GainReductionMeter::SetSampleRate(double rate) {
  for (Channel& channel : m_channels) channel.depth.SetSampleRate(rate);
}

void MPeakMeter::GainReductionMeter::ResetLevels() {
  for (Channel& channel : m_channels) channel.depth.Reset();
}

void MPeakMeter::GainReductionMeter::UpdateRanges(int32_t bar) {
  Channel& channel = m_channels[bar];
  // After a reduction to silence the followed depth is a little more than 1.
  const auto place = [this](double depth) { return GetPlaceOf(std::max(1 - depth, 0.0)); };
  const double held = place(channel.depth.GetHeld());
  channel.level.Set(place(channel.depth.GetLevel()), 1);
  channel.hold.Set(held, held);
}

MString MPeakMeter::GainReductionMeter::FormatValue(double depth) const { return FormatDecibelsNumber(1 - depth); }

double MPeakMeter::GainReductionMeterLogarithmic::GetPlaceOf(double gain) const {
  // The decibels of a reduction and the range are both negative, so the quotient is the part of
  // the bar that is used up: with a range of -24, a gain of 0.5 is -6.02 dB and stands at 0.75. A
  // gain of 0 has a logarithm of minus infinity, which the clamp brings to 0; a negative gain
  // would yield no number, so the caller rules it out.
  return std::clamp(1 - 20 * std::log10(gain) / m_rangeDb, 0.0, 1.0);
}

// --- Gain range

MPeakMeter::GainRangeMeter::GainRangeMeter(MControl* parentControl, const MString& title, MPeakMeter& set,
                                           double minimumDb, double maximumDb)
    : Item(parentControl, title, set), m_minimumDb(minimumDb), m_maximumDb(maximumDb) {
  for (size_t i = 0; i < m_bars.size(); ++i) {
    Channel& channel = m_channels[i];
    channel.span.split = 1;
    // The held peak changes its colour at 0 dB, to tell a boost from a cut. With a range from -24
    // to 12 that is at 24 / 36, or 0.67.
    channel.hold.split = GetPlaceOf(0);
    channel.span.first.index = channel.hold.first.index = MStdColor::Highlight;
    m_bars[i]->AddRange(channel.span);
    m_bars[i]->AddRange(channel.hold);
  }
}

double MPeakMeter::GainRangeMeter::GetPlaceOf(double db) const {
  return std::clamp((db - m_minimumDb) / (m_maximumDb - m_minimumDb), 0.0, 1.0);
}

double MPeakMeter::GainRangeMeter::Feed(int32_t bar, double lowestDb, int32_t samples) {
  // Cuts are followed as positive numbers, -6 dB as 6. If even the lowest gain is above 0 dB,
  // there is no cut and zero is fed.
  return Follow(m_channels[bar].cut, -lowestDb, samples);
}

double MPeakMeter::GainRangeMeter::FeedSecond(int32_t bar, double highestDb, int32_t samples) {
  return Follow(m_channels[bar].boost, highestDb, samples);
}

void MPeakMeter::GainRangeMeter::SetSampleRate(double rate) {
  for (Channel& channel : m_channels) {
    channel.cut.SetSampleRate(rate);
    channel.boost.SetSampleRate(rate);
  }
}

void MPeakMeter::GainRangeMeter::ResetLevels() {
  for (Channel& channel : m_channels) {
    channel.cut.Reset();
    channel.boost.Reset();
  }
  ResetMaximum();
}

void MPeakMeter::GainRangeMeter::UpdateRanges(int32_t bar) {
  Channel& channel = m_channels[bar];
  const double heldCut = channel.cut.GetHeld();
  const double heldBoost = channel.boost.GetHeld();
  // One segment serves both directions, so the larger one wins, and the boost if they are equal: a
  // held cut of 6 and boost of 4 are shown at -6 dB.
  const double held = GetPlaceOf(heldBoost >= heldCut ? heldBoost : -heldCut);
  channel.span.Set(GetPlaceOf(-channel.cut.GetLevel()), GetPlaceOf(channel.boost.GetLevel()));
  channel.hold.Set(held, held);
}

MString MPeakMeter::GainRangeMeter::FormatValue(double db) const { return MString::FromDouble(db, 2); }
