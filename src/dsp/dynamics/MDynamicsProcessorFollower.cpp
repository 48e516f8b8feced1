/*
 * Turns the powers of a channel into an envelope: DetectLevel averages or holds them, a square
 * root makes amplitudes of them, and each sample then pulls the envelope up or down by a step that
 * depends on the mode. The state carries level, envelope, release and update counter from block to
 * block. A linear attack with a logarithmic release goes through FollowFast, other pairs go sample
 * by sample through Move. Where the release varies, UpdateRelease derives a new coefficient every
 * 16 samples from the envelope reached.
 */
#include "dsp/dynamics/MDynamicsProcessorFollower.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/filters/MOnePoleSmoother.h"
#include "values/ExchangeEnum.h"
#include "vector/math/logarithm2.h"
#include "vector/simd.h"

namespace {

bool IsCustom(MAttackReleaseMode mode) {
  return mode == MAttackReleaseMode::Custom || mode == MAttackReleaseMode::CustomLogarithmic;
}

// How an envelope moves towards a new level.
enum class Step {
  Linear,
  SquareRoot,
  Power,
  Logarithmic,  // this one and the following ones move the envelope's logarithm
  Adaptive,     // the faster, the farther away
  AdaptiveSteep,
  AdaptiveSquared,
  CustomLogarithmic,
  Custom,
};

// By mode.
constexpr Step kAttackSteps[] = {Step::Logarithmic, Step::SquareRoot,    Step::Adaptive, Step::Linear,
                                 Step::Power,       Step::AdaptiveSteep, Step::Custom,   Step::CustomLogarithmic};
constexpr Step kReleaseSteps[] = {Step::Power,    Step::Linear,          Step::SquareRoot, Step::Logarithmic,
                                  Step::Adaptive, Step::AdaptiveSquared, Step::Custom,     Step::CustomLogarithmic};
// Only the counts are checked. The order must follow MAttackReleaseMode too, since ProcessBlock
// takes the mode as the index: Fast, at 3, is linear upwards and logarithmic downwards.
static_assert(std::size(kAttackSteps) == kMemberCount<MAttackReleaseMode> &&
                  std::size(kReleaseSteps) == kMemberCount<MAttackReleaseMode>,
              "each mode has its step");

// The logarithm goes along while it is in use, so that no sample waits for the one before it to be taken there and
// back.
struct Envelope {
  double value;
  double logarithm = 0;
  // An assignment of a value alone sets this back to false, so that after a linear, square-root or
  // power step the next logarithmic one takes the logarithm anew.
  bool hasLogarithm = false;
};

// Inlined for both directions: the processor then guesses which one comes, and goes on before it knows the envelope.
[[gnu::always_inline]] inline void Move(Envelope& envelope, double target, Step step, double coefficient,
                                        MEnvelopeComputer& curve) {
  const double old = envelope.value, distance = std::fabs(target - old);
  // The coefficient is the part of the distance that remains after a sample, so the factor works
  // on the rest: 4 turns 0.99 into 0.96. The cap at 1 keeps the envelope from passing its target.
  const auto hurry = [&](double factor) { coefficient = 1 - std::min(factor * (1 - coefficient), 1.0); };
  // The small addend keeps the envelope moving even where the curve is 0.
  const auto hurryByCurve = [&] { hurry(std::pow(curve.GetValueAt(distance), 2) + 1e-10); };
  switch (step) {
    case Step::Custom: hurryByCurve(); [[fallthrough]];
    case Step::Linear: envelope = {target + (old - target) * coefficient}; return;
    // From 0.04 towards 1 with a coefficient of 0.5, this step gives 0.36, Linear 0.52 and Power
    // about 0.71.
    case Step::SquareRoot:
      envelope = {std::pow(std::sqrt(target) + (std::sqrt(old) - std::sqrt(target)) * coefficient, 2)};
      return;
    case Step::Power: envelope = {std::sqrt(target * target + (old * old - target * target) * coefficient)}; return;
    case Step::Logarithmic: break;
    case Step::Adaptive: hurry(distance + 0.9); break;
    case Step::AdaptiveSteep: hurry(4 * distance + 0.9); break;
    case Step::AdaptiveSquared: hurry(std::pow(std::max(2.1 * distance + 0.7, 0.9), 2)); break;
    case Step::CustomLogarithmic: hurryByCurve(); break;
  }
  if (!envelope.hasLogarithm) envelope.logarithm = std::log(old);
  envelope.hasLogarithm = true;
  // kLongestFall is a binary logarithm, and the factor ln 2 brings it to the natural one used
  // here.
  const double goal =
      std::max(std::log(target), envelope.logarithm - MDynamicsProcessorFollower::kLongestFall * std::numbers::ln2);
  envelope.logarithm = goal + (envelope.logarithm - goal) * coefficient;
  envelope.value = std::exp(envelope.logarithm);
}

// A linear attack and a logarithmic release, which most use: the same as by Move, but quicker. While the envelope
// falls, its logarithm goes along. The release changes when update(envelope) is called, which happens every `period`
// samples; `counter` tells how many of them have passed.
constexpr int32_t kTogether = 256;  // at most so many samples
template <class Update>
double FollowFast(double envelope, double attack, double release, float* values, int32_t n, int32_t period,
                  int32_t& counter, Update update) {
  // Taken before the loop writes over the values. With an odd n the last pair repeats its value,
  // and an n of at most kTogether leaves room for that.
  double goals[kTogether];  // logarithms of the values
  for (int32_t i = 0; i < n; i += 2)
    _mm_storeu_pd(goals + i, SimdLog2(_mm_set_pd(values[std::min(i + 1, n - 1)], values[i])));
  double logarithm = 0;
  bool isFalling = false;
  for (int32_t i = 0; i < n;) {
    // A run lasts up to the next change of the release: with a period of 16 and a counter of 10,
    // for 6 samples.
    const int32_t end = std::min(n, i + period - counter);
    counter += end - i;
    while (i < end) {
      if (!isFalling) {
        for (; i < end && values[i] > envelope; ++i) {
          envelope = values[i] * (1 - attack) + envelope * attack;
          values[i] = static_cast<float>(envelope);
        }
        if (i == end) break;
        logarithm = SimdLog2(envelope);
      } else if (goals[i] > logarithm) {
        // Nothing is consumed here: the same sample is looked at again as a rise.
        isFalling = false;
        continue;
      }
      // The logarithm sinks during a fall, so a goal that isn't below this mark needs no limit
      // later on either, and the test in the loop can do without the current logarithm.
      const double deepest = logarithm - MDynamicsProcessorFollower::kLongestFall;
      // The test comes last, so that a sample is consumed even if rounding makes the values and
      // their logarithms disagree on which is higher.
      do {
        // The goals are known before the logarithm is, so that it hardly ever waits for the limit.
        double distance = goals[i] - logarithm;
        if (goals[i] < deepest) [[unlikely]]
          distance = std::max(distance, -MDynamicsProcessorFollower::kLongestFall);
        const double step = distance * (1 - release);
        logarithm += step;
        // 2^step, by its series where that is short. Only a rise waits for it.
        const double x = step * std::numbers::ln2, square = x * x;
        // For a fall this short the first term left out, x^6/720, is below 1e-13.
        if (x > -0.02) {
          envelope *= (1 + x) + square * ((0.5 + x * (1 / 6.0)) + square * (1 / 24.0 + x * (1 / 120.0)));
        } else {
          envelope = SimdExp2(logarithm);
        }
        values[i] = static_cast<float>(envelope);
      } while (++i < end && goals[i] <= logarithm);
      // Only when the run ended during the fall does the logarithm stay in use; a rise changes the
      // envelope without it.
      isFalling = i == end;
    }
    if (counter < period) continue;
    counter = 0;
    release = update(envelope);
  }
  return envelope;
}

}  // namespace

void MDynamicsProcessorFollower::Settings::Store(const MXMLExchange& exchange) {
  exchange.ExchangeValue("Attack", attack);
  exchange.ExchangeValue("Release", release);
  exchange.ExchangeValue("AutoReleaseSpeed", autoReleaseSpeed);
  exchange.ExchangeValue("Threshold", threshold);
  exchange.ExchangeValue("RMSLength", rmsLength);
  exchange.ExchangeValue("PeakHold", peakHold);
  exchange.ExchangeValue("TrueRMS", trueRMS);
  ExchangeEnum(exchange, "ReleaseTimeMode", releaseTimeMode, MReleaseTimeMode::Manual);
  ExchangeEnum(exchange, "AttackMode", attackMode, MAttackReleaseMode::Fast);
  ExchangeEnum(exchange, "ReleaseMode", releaseMode, MAttackReleaseMode::Fast);
}

void MDynamicsProcessorFollower::ResetCurves() {
  for (MEnvelope* curve : {&attackCurve, &releaseCurve}) {
    curve->maxY = 4;
    curve->Reset(1, 1);
  }
}

// SetupTimes builds no shapes, so a change to a custom mode, or of its curve, must come through
// here.
void MDynamicsProcessorFollower::Setup(const Settings& settings) {
  SetupTimes(settings);
  if (IsCustom(settings.attackMode)) m_attackShape.Build(attackCurve);
  if (IsCustom(settings.releaseMode)) m_releaseShape.Build(releaseCurve);
}

void MDynamicsProcessorFollower::SetupTimes(const Settings& settings) {
  m_settings = settings;
  m_rmsFeedback = OnePoleCoefficient(settings.rmsLength * settings.sampleRate);
  m_holdDecay = OnePoleCoefficient(settings.peakHold * settings.sampleRate);
  m_attackCoefficient = OnePoleCoefficient(settings.attack * settings.sampleRate);
  m_releaseCoefficient = OnePoleCoefficient(settings.release * settings.sampleRate);
}

void MDynamicsProcessorFollower::InitChannel(ChannelState& state) const {
  if (m_settings.trueRMS && m_settings.rmsLength > 0)
    state.average.SetLength(m_settings.rmsLength * m_settings.sampleRate);
}

void MDynamicsProcessorFollower::ResetChannel(ChannelState& state) {
  state.level = state.envelope = state.releaseTime = state.releaseCoefficient = 0;
  state.updateCounter = 0;
  state.average.Reset();
}

float MDynamicsProcessorFollower::ProcessBlock(ChannelState& state, float* values, int32_t n) {
  if (n <= 0) return 0;
  DetectLevel(state, values, n);
  SimdSqrt32f(values, values, n);
  // Keeps the logarithm of silence finite.
  SimdAddConstInPlace32f(1e-15f, values, n);

  const bool isManual = m_settings.releaseTimeMode == MReleaseTimeMode::Manual;
  if (isManual) state.releaseCoefficient = m_releaseCoefficient;  // another mode may go on from there
  double release = state.releaseCoefficient;
  const Step attackStep = kAttackSteps[static_cast<int32_t>(m_settings.attackMode)];
  const Step releaseStep = kReleaseSteps[static_cast<int32_t>(m_settings.releaseMode)];
  float largest = 0;
  if (attackStep == Step::Linear && releaseStep == Step::Logarithmic) {
    const auto update = [&](double envelope) {
      if (isManual) return release;
      state.envelope = envelope;
      UpdateRelease(state);
      return release = state.releaseCoefficient;
    };
    int32_t none = 0;
    // The addend, once a block, keeps the envelope's logarithm finite after a reset. As update
    // also writes release, the next 256 samples begin with the latest one.
    for (int32_t done = 0; done < n; done += kTogether)
      state.envelope = FollowFast(state.envelope + (done ? 0 : 1e-15), m_attackCoefficient, release, values + done,
                                  std::min(n - done, kTogether), isManual ? kTogether : kReleasePeriod,
                                  isManual ? none : state.updateCounter, update);
    SimdMax32f(values, n, &largest);
    return largest;
  }

  Envelope envelope = {state.envelope + 1e-15};
  for (int32_t i = 0; i < n; ++i) {
    const double target = values[i];
    if (target > envelope.value) {
      Move(envelope, target, attackStep, m_attackCoefficient, m_attackShape);
    } else {
      Move(envelope, target, releaseStep, release, m_releaseShape);
    }
    values[i] = static_cast<float>(envelope.value);
    if (!isManual && ++state.updateCounter == kReleasePeriod) {
      state.updateCounter = 0;
      // UpdateRelease reads the envelope from the state, so it has to be stored first.
      state.envelope = envelope.value;
      UpdateRelease(state);
      release = state.releaseCoefficient;
    }
  }
  state.envelope = envelope.value;
  SimdMax32f(values, n, &largest);
  return largest;
}

void MDynamicsProcessorFollower::DetectLevel(ChannelState& state, float* values, int32_t n) const {
  const bool isPeak = m_settings.rmsLength == 0;
  if (isPeak && m_holdDecay == 0) return;  // the values are the level
  double level = state.level;
  for (int32_t i = 0; i < n; ++i) {
    double power = values[i];
    if (!isPeak && m_settings.trueRMS) {
      state.average.Add(values[i]);
      power = state.average.GetMean();
    } else if (!isPeak) {
      // Here level is still that of the sample before, with its hold: from 0.2 towards a power of
      // 1, a feedback of 0.9 gives 0.28.
      power += (level - power) * m_rmsFeedback;
    }
    level = std::max(power, level * m_holdDecay);
    values[i] = static_cast<float>(level);
  }
  state.level = level;
}

void MDynamicsProcessorFollower::UpdateRelease(ChannelState& state) const {
  const double shortest = GetShortestRelease(), longest = GetLongestRelease();
  // The lower bound of room avoids a division by 0 at a threshold of 1.
  const double above = state.envelope - m_settings.threshold, room = std::max(1 - m_settings.threshold, 0.01);
  const auto grow = [&](double step) {
    state.releaseTime += step;
    state.releaseTime = above > 0 ? std::min(state.releaseTime, longest) : std::max(state.releaseTime, shortest);
  };
  const auto blend = [&](double from, double to, double part) { state.releaseTime = from + (to - from) * part; };
  const double part = std::clamp(above, 0.0, 1.0) / room;
  switch (m_settings.releaseTimeMode) {
    case MReleaseTimeMode::Manual: break;
    // The release grows above the threshold and shrinks below it. With a speed of 0.1 and an
    // envelope 0.5 above, this adds 0.8 samples per update, and AutomaticFast 1.6 at any distance.
    case MReleaseTimeMode::Automatic: grow(kReleasePeriod * m_settings.autoReleaseSpeed * above); break;
    case MReleaseTimeMode::AutomaticFast:
      grow(std::copysign(kReleasePeriod * m_settings.autoReleaseSpeed, above));
      break;
    // With a threshold of 0.3, an envelope of 0.475 is a quarter of the way up. Between 48 and 480
    // samples, Linear1 then gives 264, Linear2 156 and Opto 372.
    case MReleaseTimeMode::Linear1: blend(shortest, longest, std::sqrt(std::max(above, 0.0) / room)); break;
    case MReleaseTimeMode::Linear2: blend(shortest, longest, part); break;
    case MReleaseTimeMode::Opto: blend(longest, shortest, part); break;
  }
  // After a reset the automatic modes start from a time of 0, hence the lower bound: 4.8 samples
  // at 48000 Hz.
  state.releaseCoefficient = OnePoleCoefficient(std::max(state.releaseTime, 0.0001 * m_settings.sampleRate));
}
