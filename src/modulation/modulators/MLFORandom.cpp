/*
 * Makes a repeatable random curve by hashing whole-numbered places into fixed heights and
 * interpolating between them. Process turns the host's position, or a beat count of its own, into
 * a place, whose whole part picks four neighbouring heights and whose fraction says how far to go
 * between the middle two. InitProcessing has to come first, since Process divides by the sample
 * rate.
 */
#include "modulation/modulators/MLFORandom.h"

#include <algorithm>
#include <cmath>

#include "modulation/settings.h"
#include "values/textcallbacks.h"

namespace {

constexpr MSetting<MLFORandom> kSettings[] = {
    {&MLFORandom::speed, "Speed", "Speed", -10, 10, 0, TextCallbackPercent},
    {&MLFORandom::smoothness, "Smoothness", "Smoothness", 0, 1, 1, TextCallbackPercent},
};

// Always the same number for an index.
double NoiseAt(int64_t index) {
  // Unsigned arithmetic wraps, so negative indexes are fine too.
  const uint64_t hash = static_cast<uint64_t>(index) * 0x7F902C850237D73D;
  const uint64_t mixed = (hash ^ hash >> 18) >> 19 ^ hash;
  return static_cast<double>(mixed & 0xFFFF) / 65535;
}

// The smooth curve between b and c, through a, b, c and d.
double InterpolateSmoothly(double a, double b, double c, double d, double x) {
  return b + x * (0.5 * (c - a) + x * (a - 2.5 * b + 2 * c - 0.5 * d + x * 0.5 * (3 * (b - c) - a + d)));
}

}  // namespace

MLFORandom::MLFORandom() { DefineSettings(*this, kSettings, "Randomizer"); }

void MLFORandom::Store(const MXMLExchange& exchange) {
  projection.Store(exchange);
  StoreSettings(exchange, *this, kSettings);
}

void MLFORandom::InitProcessing(double sampleRate) {
  m_sampleRate = sampleRate;
  m_position = 0;
}

double MLFORandom::Process(const MHostTimeRecord& time, int32_t length) {
  const double seconds = length / m_sampleRate;
  // The own count moves only while the host gives no position: 480 samples at 48000 Hz add 0.02
  // beats.
  const double position =
      time.HasPosition() ? time.position + seconds* time.tempo / 60 : m_position += seconds * 2;  // 120 a minute
  // No place in a song is farther away.
  const double place = std::clamp(position * std::exp2(speed.continuous.value), -1e15, 1e15);
  const double below = std::floor(place), fraction = place - below;
  const auto index = static_cast<int64_t>(below);
  const double b = NoiseAt(index + 1), c = NoiseAt(index + 2);
  const double smooth = InterpolateSmoothly(NoiseAt(index), b, c, NoiseAt(index + 3), fraction);
  const double straight = b + fraction * (c - b);
  // The smooth curve can overshoot: heights 1, 0, 0, 1 give -0.125 halfway, which becomes 0.
  return std::max(straight + smoothness.continuous.value * (smooth - straight), 0.0);
}
