/*
 * Moves a signal through its bands as a pipeline, with one vector lane for each band. In each step
 * the runner measures and follows levels, turns them into gains, designs a filter for each sample
 * and applies it to m_signals, where the output of a lane becomes the input of the next. Enter
 * loads the state of a band into its lane when the first samples reach it, and Leave writes it
 * back after the last. MParallelBands::Process picks the number of lanes and controls; IsAvailable
 * has to be asked first, because the runner uses FMA instructions.
 */
#include "dsp/dynamics/MParallelBands.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/simd/Lanes.h"

namespace {

using Band = MParallelBands::Band;
using Channel = MParallelBands::Channel;

// Large enough that a resting lane does not decide where FollowLevels splits a part, and small
// enough that adding a sample index cannot overflow.
constexpr int32_t kNever = 1 << 30;
constexpr double kOffset = MAudioFilters::kDenormalOffset;

// A lane for each band. All of them go through the same steps, `lag` samples at a time; then each hands its samples to
// the next one. There are two controls where a channel may have a level and a gain of its own.
template <int32_t lanes, int32_t controls>
class Runner {
 public:
  // All lanes start at rest, because EnterDynamics sets untilUpdate only for a release that varies
  // and otherwise relies on the value from Rest.
  Runner(Band* bands, int32_t count) : m_bands(bands), m_count(count) {
    for (Control& control : m_controls)
      for (int32_t k = 0; k < lanes; ++k) control.Rest(k);
  }

  // The more samples, the less often a step waits for the one before it; the fewer, the sooner all bands are at work.
  static constexpr int32_t kLag = 32 / lanes;

  SIMD_FMA void Run(float* const* channels, int32_t parts, int32_t lag);

 private:
  using Numbers = Lanes<lanes>;

  struct Filter {
    Numbers b0, b1, b2, c1, c2;
  };
  // A transposed direct form II section. The feedback coefficients c1 and c2 are added, so they
  // carry the opposite sign of the usual a1 and a2.
  struct Memory {
    SIMD_FMA_INLINE Numbers Step(const Filter& filter, Numbers x) {
      const Numbers y = MultiplyAdd(filter.b0, x, z1);
      z1 = MultiplyAdd(filter.c1, y, MultiplyAdd(filter.b1, x, z2));
      z2 = MultiplyAdd(filter.c2, y, filter.b2 * x);
      return y;
    }

    Numbers z1, z2;
  };

  struct Control {
    // A lane without a band, or without one at this time.
    void Rest(int32_t k) {
      // An envelope of 1 and a logarithm of 0 belong together and keep 1 / envelope finite. With
      // release and m_attack at 0 the lane then stays where it is.
      envelope[k] = 1;
      logarithm[k] = release[k] = 0;
      untilUpdate[k] = kNever;
    }

    Numbers envelope, logarithm;
    Numbers release;             // the part of the way down that is gone with each sample
    int32_t untilUpdate[lanes];  // of the release, in samples
    Numbers heard, highestLevel, lowest, highest;

    // For each sample of a part; the logarithms are binary ones.
    Numbers levels[kLag], logarithms[kLag];
    Numbers gains[kLag];
    Filter filters[kLag];
  };

  void Enter(int32_t k);
  void EnterDynamics(int32_t k);
  void Leave(int32_t k, int32_t lag);

  SIMD_FMA void MeasureLevels(int32_t lag);
  SIMD_FMA void FollowLevels(Control& control, int32_t lag);
  SIMD_FMA void Follow(Control& control, int32_t from, int32_t to);
  SIMD_FMA void UpdateRelease(Control& control);
  SIMD_FMA void ComputeGains(Control& control, int32_t lag);
  SIMD_FMA void DesignFilters(Control& control, int32_t lag);
  SIMD_FMA void FilterSound(int32_t lag);

  Band* const m_bands;
  const int32_t m_count;

  // For each sample what comes into the first band, and then what comes out of each.
  double m_signals[2][kLag][lanes + 4] = {};

  Filter m_detector = {};
  Memory m_detected[2] = {};
  Numbers m_link = {};

  Numbers m_attack = {};                                  // the part of the way up
  Numbers m_shortestRelease = {}, m_longestRelease = {};  // samples
  Control m_controls[controls] = {};

  Numbers m_isSquared = {}, m_isLogarithmic = {};
  Numbers m_levelFactor = {}, m_levelFactorLogarithm = {};
  Numbers m_threshold = {}, m_slope = {}, m_limit = {}, m_gain = {};

  // See DesignFilters.
  Numbers m_exponent = {}, m_p0 = {}, m_p1 = {}, m_r0 = {}, m_r1 = {}, m_s0 = {}, m_s1 = {};
  Memory m_filtered[2] = {};
  Numbers m_offsetBefore = {}, m_offsetBehind = {};
};

// Loads band k into lane k and so replaces the filter memory that the idle lane worked out before.
// Without a detector the slope and limit of the lane stay 0, and ComputeGains gives m_gain alone.
template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::Enter(int32_t k) {
  const Band& band = m_bands[k];
  const MAudioFilters::Filter& filter = *band.filter;
  // A high shelf is the low shelf with the sign of the cosine turned, and with it the sign of b1
  // and c1.
  const double sign = filter.type == MAudioFilters::FilterType::HighShelf ? -1 : 1, cosine = sign * filter.cosW0;
  const bool isPeak = filter.type == MAudioFilters::FilterType::Peak;
  m_gain[k] = band.gain;
  // Makes Exp2(gain * m_exponent) equal to 10^(weight * gain / 80). For 12 dB at a weight of 1 the
  // root is 1.413, and its square, the amplitude, is 1.995.
  m_exponent[k] = band.weight * (std::numbers::log2e * std::numbers::ln10 / 80);
  m_p0[k] = isPeak ? 0 : 1 - cosine;
  m_p1[k] = isPeak ? 1 : 1 + cosine;
  m_r0[k] = isPeak ? 0 : -2 * sign * (1 - cosine);
  m_r1[k] = isPeak ? 2 * cosine : 2 * sign * (1 + cosine);
  m_s0[k] = isPeak ? filter.alpha : 0;
  m_s1[k] = isPeak ? 0 : 2 * filter.alpha;
  for (int32_t c = 0; c < 2; ++c) {
    m_filtered[c].z1[k] = band.channels[c].filter->z1;
    m_filtered[c].z2[k] = band.channels[c].filter->z2;
  }
  const auto isStatic = [&](int32_t i) { return i >= 0 && i < m_count && !m_bands[i].detector; };
  // A run of static bands gets the offset once before its first band and once behind its last; a
  // band with dynamics gets it before itself. If only the middle one of three bands has dynamics,
  // both outer ones are runs of their own.
  m_offsetBefore[k] = isStatic(k) && isStatic(k - 1) ? 0 : kOffset;
  m_offsetBehind[k] = isStatic(k) && !isStatic(k + 1) ? kOffset : 0;
  if (band.detector) EnterDynamics(k);
}

template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::EnterDynamics(int32_t k) {
  const Band& band = m_bands[k];
  m_detector.b0[k] = band.detector->b0;
  m_detector.b1[k] = band.detector->b1;
  m_detector.b2[k] = band.detector->b2;
  m_detector.c1[k] = band.detector->c1;
  m_detector.c2[k] = band.detector->c2;
  for (int32_t c = 0; c < 2; ++c) {
    m_detected[c].z1[k] = band.channels[c].detector->z1;
    m_detected[c].z2[k] = band.channels[c].detector->z2;
  }
  m_link[k] = band.link;

  m_attack[k] = 1 - band.follower->GetAttackCoefficient();
  m_shortestRelease[k] = band.follower->GetShortestRelease();
  m_longestRelease[k] = band.follower->GetLongestRelease();
  for (int32_t c = 0; c < controls; ++c) {
    Control& control = m_controls[c];
    // With a link of 1 both controls start from the first channel and get the same levels in
    // MeasureLevels, so they stay equal.
    const Channel& channel = band.channels[band.link == 1 ? 0 : c];
    // The offset keeps the logarithm and 1 / envelope finite when the stored envelope is 0.
    control.envelope[k] = channel.level->envelope + kOffset;
    control.logarithm[k] = std::log2(control.envelope[k]);
    control.release[k] = 1 - band.follower->GetReleaseCoefficient(*channel.level);
    // The follower counts samples up to the period, while the runner counts down to the next
    // update; Leave turns the number back.
    if (!band.follower->HasSteadyRelease())
      control.untilUpdate[k] = MDynamicsProcessorFollower::kReleasePeriod - channel.level->updateCounter;
    control.heard[k] = channel.heard;
    control.highestLevel[k] = channel.highestLevel;
    control.lowest[k] = channel.lowest;
    control.highest[k] = channel.highest;
  }

  const bool isLogarithmic = band.shape == MDynamicBandEqShape::Logarithmic;
  // In these masks -1 means yes and 0 means no; Choose in ComputeGains picks by them.
  m_isSquared[k] = band.shape == MDynamicBandEqShape::Squared ? -1 : 0;
  m_isLogarithmic[k] = isLogarithmic ? -1 : 0;
  m_levelFactor[k] = band.levelFactor;
  m_levelFactorLogarithm[k] = std::log2(band.levelFactor);
  // The logarithmic shape goes from the threshold to a level of 1, where the slope has its end.
  m_threshold[k] = isLogarithmic ? band.threshold * std::numbers::log2e : band.threshold;
  // The binary logarithm of level 1 is 0, so the distance from the threshold to there is
  // -m_threshold. With a threshold of -3 and 6 dB this is 2 dB an octave: a level of 0.5 gets (-1
  // + 3) * 2 = 4 dB.
  m_slope[k] = isLogarithmic ? -band.slope / m_threshold[k] : band.slope;
  m_limit[k] = isLogarithmic ? std::min(band.limit, std::fabs(band.slope)) : band.limit;
}

// Writes the lane back so that the next run, or one band at a time, can go on from there. With a
// single control both channels receive its measurements.
template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::Leave(int32_t k, int32_t lag) {
  Band& band = m_bands[k];
  for (int32_t c = 0; c < 2; ++c) {
    Control& control = m_controls[controls == 1 ? 0 : c];
    Channel& channel = band.channels[c];
    *channel.filter = {m_filtered[c].z1[k], m_filtered[c].z2[k]};
    // A part may be shorter than kLag, so the last gain is at lag - 1.
    channel.lastGain = control.gains[lag - 1][k];
    if (!band.detector) continue;
    *channel.detector = {m_detected[c].z1[k], m_detected[c].z2[k]};
    channel.heard = control.heard[k];
    channel.highestLevel = control.highestLevel[k];
    channel.lowest = control.lowest[k];
    channel.highest = control.highest[k];
    // A link of 1 uses the first channel's level for both, so the second one's is left untouched.
    if (c == 1 && band.link == 1) continue;
    channel.level->envelope = control.envelope[k];
    channel.level->releaseCoefficient = 1 - control.release[k];
    if (band.follower->HasSteadyRelease()) continue;
    channel.level->updateCounter = MDynamicsProcessorFollower::kReleasePeriod - control.untilUpdate[k];
  }
  // The lane keeps running while later bands finish. At rest its envelope stands still and it
  // forces no more release updates.
  m_attack[k] = 0;
  for (Control& control : m_controls) control.Rest(k);
}

// Takes the levels from what comes into each band, before its own filter changes the sound.
template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::MeasureLevels(int32_t lag) {
  Memory memory[2] = {{m_detected[0].z1, m_detected[0].z2}, {m_detected[1].z1, m_detected[1].z2}};
  const Numbers link = m_link, own = 2 - (link + link);
  for (int32_t i = 0; i < lag; ++i) {
    const Numbers left = memory[0].Step(m_detector, Numbers::Load(m_signals[0][i]) + kOffset) + kOffset;
    const Numbers right = memory[1].Step(m_detector, Numbers::Load(m_signals[1][i]) + kOffset) + kOffset;
    const Numbers sum = MultiplyAdd(left, left, right * right);
    if constexpr (controls == 1) {
      m_controls[0].levels[i] = sum;
    } else {
      // The weights keep the result at twice the power of one channel when both are equal,
      // whatever the link. For left 0.5 and right 0, a link of 1 gives 0.25 for both, 0 gives 0.5
      // and 0, and 0.5 gives 0.375 and 0.125.
      m_controls[0].levels[i] = MultiplyAdd(sum, link, left * left * own);
      m_controls[1].levels[i] = MultiplyAdd(sum, link, right * right * own);
    }
  }
  for (int32_t c = 0; c < 2; ++c) {
    m_detected[c].z1 = memory[c].z1;
    m_detected[c].z2 = memory[c].z2;
  }
  // Short loops with little in them: the processor then has several samples at work.
  for (Control& control : m_controls) {
    // The powers have to be summed before the next loop replaces them with their roots.
    for (int32_t i = 0; i < lag; ++i) control.heard = control.heard + control.levels[i];
    for (int32_t i = 0; i < lag; ++i) control.levels[i] = SqrtAsFloat(control.levels[i]) + kOffset;
    for (int32_t i = 0; i < lag; ++i) control.logarithms[i] = Log2(control.levels[i]);
  }
}

// Splits a part wherever a lane is due for a new release. With 8 samples and 3 left until the
// update, Follow runs over 0 to 3, the release changes, and Follow goes on from 3 to 8. An update
// due exactly at the end takes effect with the next part.
template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::FollowLevels(Control& control, int32_t lag) {
  for (int32_t from = 0, to; from < lag; from = to) {
    const int32_t next = from + *std::min_element(control.untilUpdate, control.untilUpdate + lanes);
    to = std::min(lag, next);
    Follow(control, from, to);
    for (int32_t& left : control.untilUpdate) left -= to - from;
    if (to == next) UpdateRelease(control);
  }
}

// Up in a straight line, and down in one of the logarithm. A level that turns round needs both the envelope and its
// logarithm, so that each step moves both.
template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::Follow(Control& control, int32_t from, int32_t to) {
  const Numbers attack = m_attack, release = control.release;
  Numbers envelope = control.envelope, logarithm = control.logarithm;
  for (int32_t i = from; i < to; ++i) {
    const Numbers level = control.levels[i];
    const Numbers rise = (level - envelope) * attack, growth = rise * (1 / envelope);
    // Limits the distance before the release takes its part of it, so that sudden silence cannot
    // pull the envelope down without bound.
    const Numbers fall = Max(control.logarithms[i] - logarithm, -MDynamicsProcessorFollower::kLongestFall) * release;
    const Numbers risen = envelope + rise, fallenLogarithm = logarithm + fall;
    // log2(1 + growth) and 2^fall - 1, as series that are right to 1e-9 for all but the longest steps.
    Numbers risenLogarithm =
        MultiplyAdd(growth,
                    Polynomial(growth, 1.4426950402636332, -0.7213472713663616, 0.48088205874084133,
                               -0.3602707144459949, 0.2837137280648407, -0.20983601235439475, 0.10207300038114302),
                    logarithm);
    Numbers fallen = MultiplyAdd(envelope * fall,
                                 Polynomial(fall, 0.6931471802853998, 0.2402264518999499, 0.0555023395352324,
                                            0.009598178957337274, 0.0012409014165224732),
                                 envelope);
    // Only the direction that is chosen below counts: growth is positive in a rising lane, and
    // -fall in a falling one. A single long step sends all lanes through Log2 and Exp2, as they
    // share the branch.
    if (IsAny(Max(growth, 0 - fall) > 0.25)) [[unlikely]] {
      risenLogarithm = Log2(risen);
      fallen = Exp2(fallenLogarithm);
    }
    const Numbers isRising = level > envelope;
    // Lanes may rise and fall at the same time, so both results are worked out and each lane picks
    // its own.
    envelope = Choose(isRising, risen, fallen);
    logarithm = Choose(isRising, risenLogarithm, fallenLogarithm);
    // The followed levels replace the measured ones, and ComputeGains reads them from here.
    control.levels[i] = envelope;
    control.logarithms[i] = logarithm;
  }
  control.envelope = envelope;
  control.logarithm = logarithm;
}

// As MReleaseTimeMode::Opto: the louder, the shorter.
template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::UpdateRelease(Control& control) {
  // The release time goes from the longest at silence to the shortest at an envelope of 1 or more.
  // With 4800 and 480 samples, an envelope of 0.5 gives 2640.
  const Numbers longest = m_longestRelease, loudness = Min(control.envelope, 1);
  const Numbers x = 1 / MultiplyAdd(loudness, m_shortestRelease - longest, longest);
  Numbers release = x * Polynomial(x, 1, -1 / 2.0, 1 / 6.0, -1 / 24.0, 1 / 120.0);  // 1 - e^-x
  for (int32_t k = 0; k < lanes; ++k) {
    // Lanes that are not due keep their release, resting ones and those with a steady release
    // among them, whatever the division gave for them.
    if (control.untilUpdate[k] > 0) continue;
    control.untilUpdate[k] = MDynamicsProcessorFollower::kReleasePeriod;
    control.release[k] = release[k];
  }
}

template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::ComputeGains(Control& control, int32_t lag) {
  Numbers highestLevel = control.highestLevel, lowest = control.lowest, highest = control.highest;
  for (int32_t i = 0; i < lag; ++i) {
    const Numbers level = control.levels[i] * m_levelFactor;
    const Numbers measure = Choose(m_isLogarithmic, control.logarithms[i] + m_levelFactorLogarithm,
                                   Choose(m_isSquared, SqrtAsFloat(level), level));
    const Numbers wanted = Max(measure - m_threshold, 0) * m_slope;
    // The slope may be negative, so the limit holds on both sides: 5 units above the threshold at
    // -2 dB each, with a limit of 6, adds -6 dB and not -10.
    const Numbers added = Max(Min(wanted, m_limit), 0 - m_limit);
    highestLevel = Max(highestLevel, level);
    lowest = Min(lowest, added);
    highest = Max(highest, added);
    control.gains[i] = added + m_gain;
  }
  control.highestLevel = highestLevel;
  control.lowest = lowest;
  control.highest = highest;
}

// Peaks and shelves in one: with the p, q, s and t of either, this is ComputePeak or ComputeShelf.
template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::DesignFilters(Control& control, int32_t lag) {
  Numbers roots[kLag];
  for (int32_t i = 0; i < lag; ++i) roots[i] = Exp2(control.gains[i] * m_exponent);
  for (int32_t i = 0; i < lag; ++i) {
    const Numbers root = roots[i], amplitude = root * root;
    const Numbers p = MultiplyAdd(amplitude, m_p1, m_p0), q = MultiplyAdd(amplitude, m_p0, m_p1);
    const Numbers s = MultiplyAdd(root, m_s1, m_s0), t = MultiplyAdd(root, m_s1, amplitude * m_s0);
    // One division serves all five coefficients. For a peak, p is the amplitude, q is 1, s is
    // alpha and t is amplitude * alpha; at 0 dB numerator and denominator are then equal and, but
    // for the offset, the sound passes unchanged.
    const Numbers k = 1 / (p + s), ak = amplitude * k;
    Filter& filter = control.filters[i];
    filter.b0 = MultiplyAdd(ak, q + t, kOffset);
    filter.b1 = kOffset - ak * MultiplyAdd(amplitude, m_r0, m_r1);
    filter.b2 = MultiplyAdd(ak, q - t, kOffset);
    filter.c1 = MultiplyAdd(k, MultiplyAdd(amplitude, m_r1, m_r0), kOffset);
    filter.c2 = MultiplyAdd(k, s - p, kOffset);
  }
}

template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::FilterSound(int32_t lag) {
  Memory memory[2] = {{m_filtered[0].z1, m_filtered[0].z2}, {m_filtered[1].z1, m_filtered[1].z2}};
  for (int32_t i = 0; i < lag; ++i)
#pragma GCC unroll 2
    for (int32_t c = 0; c < 2; ++c) {
      // The slots are loaded before the store below overwrites them. Stored one slot higher, the
      // output of lane k lies where lane k + 1 loads its input in the next step.
      double* const signals = m_signals[c][i];
      const Numbers y =
          memory[c].Step(m_controls[controls == 1 ? 0 : c].filters[i], Numbers::Load(signals) + m_offsetBefore);
      RoundToFloat(y + m_offsetBehind).Store(signals + 1);
    }
  for (int32_t c = 0; c < 2; ++c) {
    m_filtered[c].z1 = memory[c].z1;
    m_filtered[c].z2 = memory[c].z2;
  }
}

// Part p is in band k at step p + k. With 3 bands and 5 parts there are 7 steps: band 1 enters at
// step 1 and leaves after step 5, and the first finished part comes out at step 2. Output never
// overtakes input, so the channels can be filtered in place.
template <int32_t lanes, int32_t controls>
void Runner<lanes, controls>::Run(float* const* channels, int32_t parts, int32_t lag) {
  const int32_t lastBand = m_count - 1, lastPart = parts - 1;
  for (int32_t step = 0; step <= lastPart + lastBand; ++step) {
    if (step <= lastBand) Enter(step);
    if (step <= lastPart)
      for (int32_t c = 0; c < 2; ++c)
        for (int32_t i = 0; i < lag; ++i) m_signals[c][i][0] = channels[c][step * lag + i];
    // Has to come before FilterSound, which overwrites the inputs in m_signals that the detectors
    // need.
    MeasureLevels(lag);
    for (Control& control : m_controls) {
      FollowLevels(control, lag);
      ComputeGains(control, lag);
      DesignFilters(control, lag);
    }
    FilterSound(lag);
    // The last band has filled slot m_count; until the first part has come that far, nothing is
    // written.
    if (const int32_t done = step - lastBand; done >= 0)
      for (int32_t c = 0; c < 2; ++c)
        for (int32_t i = 0; i < lag; ++i) channels[c][done * lag + i] = static_cast<float>(m_signals[c][i][m_count]);
    if (step >= lastPart) Leave(step - lastPart, lag);
  }
}

template <int32_t lanes, int32_t controls>
void Process(Band* bands, int32_t count, float* const* channels, int32_t n) {
  using BandRunner = Runner<lanes, controls>;
  BandRunner runner(bands, count);
  // With four lanes a part has 8 samples, so 100 samples make 12 parts and leave 4. These go
  // through a second, shorter run, which picks up the state that Leave stored.
  const int32_t parts = n / BandRunner::kLag, done = parts * BandRunner::kLag;
  if (parts > 0) runner.Run(channels, parts, BandRunner::kLag);
  float* const rest[] = {channels[0] + done, channels[1] + done};
  if (done < n) runner.Run(rest, 1, n - done);
}

}  // namespace

bool MParallelBands::IsAvailable() { return SimdHasFma(); }

void MParallelBands::Process(Band* bands, int32_t count, float* const* channels, int32_t n) {
  // A band without a detector has no level, so it does not call for a second control.
  const bool isLinked =
      std::all_of(bands, bands + count, [](const Band& band) { return !band.detector || band.link == 1; });
  // Up to four bands take the narrower vectors, so that fewer lanes stand idle.
  const auto process =
      count > 4 ? (isLinked ? ::Process<8, 1> : ::Process<8, 2>) : (isLinked ? ::Process<4, 1> : ::Process<4, 2>);
  process(bands, count, channels, n);
}
