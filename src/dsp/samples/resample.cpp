/*
 * Brings a sound to another sample rate and renders stretches of a sound at any speed. Resample
 * computes each value with the sinc table if high quality is wanted, and otherwise leaves the work
 * to RenderFrom. RenderFrom fills what lies before and after the source with silence, and goes
 * through the rest in chunks: interpolation, gain or panning, then the envelope. Positions count
 * source samples, and the step is how many of them one result sample moves on.
 */
#include "dsp/samples/resample.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/simd/vectors.h"

namespace {

// A low-pass that interpolates: a sinc under a Kaiser window, which reaches 19 samples far. Its values lie 128 to a
// sample, and are joined by straight lines.
class SincInterpolator {
 public:
  static constexpr int32_t kReach = 19;

  SincInterpolator() {
    constexpr double kCutoff = 0.8314723729548406, kWidth = 19.35, kShape = 10.2;
    // One value beyond the reach gives the last line an end point. x goes to 19.008 at most, below
    // the width of 19.35, so the root stays real.
    for (int32_t i = 0; i <= kReach * kPhases + 1; ++i) {
      const double x = static_cast<double>(i) / kPhases, angle = std::numbers::pi * kCutoff * x;
      const double window = std::cyl_bessel_i(0, kShape * std::sqrt(1 - x * x / (kWidth * kWidth)));
      m_kernel.push_back((i == 0 ? 1 : std::sin(angle) / angle) * kCutoff * window / std::cyl_bessel_i(0, kShape));
    }
  }

  double Read(const float* samples, int32_t length, double position) const {
    const auto centre = static_cast<int32_t>(position);
    double sum = 0;
    // At most 37 samples, from centre - 18 to centre + 18. Those outside the sound are left out,
    // as if they were silent.
    for (int32_t i = std::max(centre - kReach + 1, 0); i < std::min(centre + kReach, length); ++i) {
      const double place = std::fabs(position - i) * kPhases;
      const auto index = static_cast<int32_t>(place);
      sum += samples[i] * std::lerp(m_kernel[index], m_kernel[index + 1], place - index);
    }
    return sum;
  }

 private:
  static constexpr int32_t kPhases = 128;
  std::vector<double> m_kernel;
};

}  // namespace

void Resample(MSampleData& sound, double sampleRate, bool highQuality) {
  if (sampleRate == sound.sampleRate) return;
  // From 96000 to 48000 Hz the step is 2, and the result has half the length.
  const double step = sound.sampleRate / sampleRate;
  MSampleData resampled;
  resampled.Prepare(sound.channelCount, sampleRate, static_cast<int64_t>(sound.length / step), false);
  if (highQuality) {
    // The table is computed once, at the first call that needs it.
    static const SincInterpolator interpolator;
    for (int32_t i = 0; i < sound.channelCount; ++i)
      for (int32_t k = 0; k < resampled.length; ++k)
        resampled.channels[i][k] = static_cast<float>(interpolator.Read(sound.channels[i], sound.length, k * step));
  } else {
    RenderFrom(resampled, {.count = resampled.length, .source = &sound, .step = step});
  }
  // The sound changes only now, since it was the source until here.
  sound.ShareRange(resampled, INT32_MAX, 0);
}

double RenderFrom(MSampleData& destination, MSampleRendering r) {
  const MSampleData& source = *r.source;
  const int32_t channelCount = destination.channelCount;
  const auto silence = [&](int32_t offset, int32_t count) {
    for (int32_t i = 0; i < channelCount; ++i) std::fill_n(destination.channels[i] + offset, count, 0.0f);
  };
  if (r.start < 0) {
    // From -2.5 with step 1, three values are silent, and the source is then read from 0.5.
    const auto count = static_cast<int32_t>(std::min(std::ceil(-r.start / r.step), static_cast<double>(r.count)));
    silence(r.offset, count);
    r.count -= count;
    r.offset += count;
    r.start = std::max(r.start + count * r.step, 0.0);
  }
  // The last position stays below length - 1, so that it has a neighbour on the right. Of 100
  // samples at step 0.5, 198 values can be read, the last at 98.5.
  const double available = std::clamp((source.length - r.start - 1) / r.step, 0.0, static_cast<double>(r.count));
  const auto count = static_cast<int32_t>(available);
  silence(r.offset + count, r.count - count);

  if (channelCount > 2 && channelCount != source.channelCount) return r.start + count * r.step;
  const bool isPanned = channelCount == 2 && std::fabs(r.pan) >= 1e-20f;
  // The envelope moves by one for each value written, whatever the step, and so needs its own
  // position.
  double envelopePosition = r.start;
  if (r.envelope) r.envelope->SetPosition(r.start);
  constexpr int32_t kChunk = 256;
  for (int32_t done = 0; done < count; done += kChunk) {
    const int32_t n = std::min(count - done, kChunk);
    float* outputs[MSampleData::kMaxChannels];
    for (int32_t i = 0; i < channelCount; ++i) {
      outputs[i] = destination.channels[i] + r.offset + done;
      // A source with fewer channels repeats its last one: mono goes to both sides.
      const float* const input = source.channels[std::min(i, source.channelCount - 1)];
      ReadInterpolated(outputs[i], n, input, source.length, r.start, r.step);
      // Panning applies the gain itself, so it must not be applied here as well.
      if (!isPanned) ScaleVectorInPlace(outputs[i], n, r.gain);
    }
    if (isPanned) PanStereo(outputs[0], outputs[1], outputs[0], outputs[1], n, r.gain, r.pan);
    if (r.envelope) {
      float gains[kChunk];
      r.envelope->FillFloat(gains, envelopePosition, 1, n);
      envelopePosition += n;
      for (int32_t i = 0; i < channelCount; ++i) MultiplyVectorsScaled(outputs[i], outputs[i], gains, n, 1);
    }
    r.start += n * r.step;
  }
  // Where the next stretch goes on.
  return r.start;
}
