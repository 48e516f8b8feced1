/*
 * Turns the settings of one equalizer band into a chain of sections and runs it. Design builds the
 * filters that shape the sound and DesignDetector those that measure the band; both empty the
 * chain first and leave it so for an impossible frequency. The Add helpers pass through
 * AddSection, which keeps each section's share of the gain in m_weights. Fractional orders and
 * slopes also choose runner numbers, so that a section finds its past again after a redesign.
 * ProcessDynamic multiplies the shares by a gain per sample and computes new coefficients while it
 * filters.
 */
#include "dsp/filters/Cascade.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/rounding.h"
#include "dsp/filters/GainFilter.h"
#include "dsp/filters/MStereoFilter.h"
#include "dsp/simd/vectors.h"
#include "vector/dispatch/fma.h"
#include "vector/simd.h"

namespace OmbrellProcessorFilters {

namespace {

using Section = MAudioFilters::FilterType;

constexpr double kFlatQ = std::numbers::sqrt2 / 2;

constexpr double kDeadEnd = 20;  // Hz below half the sample rate

bool IsPossible(const Cascade::Parameters& band) { return band.frequency > 0 && band.frequency < band.sampleRate / 2; }

struct BandEdges {
  double lower, upper;
};

// An edge at the end of the spectrum changes nothing that is heard, but rings for long whenever it moves. Beyond the
// end it is left out.
BandEdges ComputeBandEdges(double frequency, double sampleRate, double width) {
  // The ratio runs from 1.1 at width 0 to 8.1 at width 1. At 10000 Hz and width 0.5 it is 2.93:
  // the lower edge lies at 3415 Hz, and the upper, at 29284 Hz, is past 23980 Hz for a rate of
  // 48000 Hz, so it becomes 48000 Hz.
  const double ratio = std::exp2(3 * width) + 0.1, upper = frequency * ratio;
  return {frequency / ratio, upper < sampleRate / 2 - kDeadEnd ? upper : sampleRate};
}

double GetHighestOfSlope(const Cascade::Parameters& band) { return std::min(band.sampleRate / 2 - kDeadEnd, 44000.0); }

// The narrower the band, the steeper its edges.
double OrderOfWidth(double width) { return 10 * (1 - width) * (1 - width); }

struct PlainStep {
  __m128d operator()(MStereoFilter& filter, __m128d x) const { return filter.Step(x); }
};
struct FmaStep {
  SIMD_FMA __m128d operator()(MStereoFilter& filter, __m128d x) const {
    const __m128d y = _mm_fmadd_pd(filter.b0, x, filter.z1);
    // Needs the z2 of the sample before, so it can't change places with the next line.
    filter.z1 = _mm_fmadd_pd(filter.c1, y, _mm_fmadd_pd(filter.b1, x, filter.z2));
    filter.z2 = _mm_fmadd_pd(filter.c2, y, _mm_mul_pd(filter.b2, x));
    return y;
  }
};

// A channel or two, and a filter for each sample.
struct MovingFilter {
  const MAudioFilters::Filter& design;
  // 10^(dB / 40) for each sample. With an odd n, Run also reads the one behind the last, as it
  // loads them in pairs.
  const float* amplitudes;
  int32_t n;
  float *left, *right;
  MStereoFilter filter;

  template <class Step>
  [[gnu::always_inline]] void Run(Step step) {
    // Whatever isn't a peak is computed as a shelf, so a type without a gain must not get here.
    if (design.type == Section::Peak) {
      Run(step, [&](__m128d amplitude) { return ComputePeak(design, amplitude); });
    } else {
      Run(step, [&](__m128d amplitude) { return ComputeShelf(design, amplitude, _mm_sqrt_pd(amplitude)); });
    }
  }
  [[gnu::flatten]] SIMD_FMA void RunWithFma() { Run(FmaStep()); }

 private:
  // compute(amplitudes) works two filters out at once.
  template <class Step, class Compute>
  [[gnu::always_inline]] void Run(Step step, Compute compute) {
    MStereoFilter running = filter;
    const auto filterSample = [&](int32_t i) {
      const __m128d y = step(running, _mm_set_pd(right[i], left[i]) + MAudioFilters::kDenormalOffset);
      // Left is written last: with a single channel both pointers are the same, and the lower
      // lane's result stays.
      right[i] = static_cast<float>(_mm_cvtsd_f64(_mm_unpackhi_pd(y, y)));
      left[i] = static_cast<float>(_mm_cvtsd_f64(y));
    };
    for (int32_t i = 0; i < n; i += 2) {
      // Here the lanes are samples i and i + 1, but in the running filter they are the channels.
      // So each coefficient is doubled into both lanes, first the lower one, then the upper.
      const auto two = compute(__m128d{amplitudes[i], amplitudes[i + 1]});
      running.b0 = _mm_unpacklo_pd(two.b0, two.b0);
      running.b1 = _mm_unpacklo_pd(two.b1, two.b1);
      running.b2 = _mm_unpacklo_pd(two.b2, two.b2);
      running.c1 = _mm_unpacklo_pd(two.c1, two.c1);
      running.c2 = _mm_unpacklo_pd(two.c2, two.c2);
      filterSample(i);
      if (i + 1 == n) break;
      running.b0 = _mm_unpackhi_pd(two.b0, two.b0);
      running.b1 = _mm_unpackhi_pd(two.b1, two.b1);
      running.b2 = _mm_unpackhi_pd(two.b2, two.b2);
      running.c1 = _mm_unpackhi_pd(two.c1, two.c1);
      running.c2 = _mm_unpackhi_pd(two.c2, two.c2);
      filterSample(i + 1);
    }
    filter = running;
  }
};

}  // namespace

double Cascade::GetOrder(const Parameters& band) {
  switch (band.type) {
    // Falls from 10 at width 0 over 4.2 at 0.25 to 0.9 at 1. The detector takes OrderOfWidth for
    // this type instead.
    case FilterType::BandShelfHO: return 10 * std::pow(1 - 0.7 * std::sqrt(band.width), 2);
    case FilterType::LowShelfHO:
    case FilterType::HighShelfHO:
    case FilterType::LowPassHO:
    case FilterType::HighPassHO: return OrderOfWidth(band.width);
    case FilterType::Peak:
    case FilterType::BandShelfOrderHO:
    case FilterType::LowSlope:
    case FilterType::HighSlope:
    case FilterType::BandPassHO:
    case FilterType::LowShelf:
    case FilterType::HighShelf:
    case FilterType::LowPass:
    case FilterType::HighPass:
    case FilterType::BandPass:
    case FilterType::Notch:
    case FilterType::AllPass: break;
  }
  return band.order;
}

void Cascade::Design(const Parameters& band) {
  Clear();
  if (!IsPossible(band)) return;
  const auto single = [&](Section type) { AddSection(band, type, band.frequency, band.q, 1); };
  const double order = GetOrder(band);
  const auto steep = [&](Section type) { AddFractionalOrder(band, type, band.frequency, order); };
  switch (band.type) {
    case FilterType::Peak: return single(Section::Peak);
    case FilterType::BandShelfHO:
    case FilterType::BandShelfOrderHO: {
      const BandEdges edges = ComputeBandEdges(band.frequency, band.sampleRate, band.width);
      AddFractionalOrder(band, Section::HighShelf, edges.lower, order, 1);
      return AddFractionalOrder(band, Section::HighShelf, edges.upper, order, -1);
    }
    case FilterType::LowShelfHO: return steep(Section::LowShelf);
    case FilterType::HighShelfHO: return steep(Section::HighShelf);
    case FilterType::LowSlope: return AddSlope(band, Section::LowShelf);
    case FilterType::HighSlope: return AddSlope(band, Section::HighShelf);
    case FilterType::LowPassHO: return steep(Section::LowPass);
    case FilterType::HighPassHO: return steep(Section::HighPass);
    case FilterType::BandPassHO: return AddBandPass(band, order);
    case FilterType::LowShelf: return single(Section::LowShelf);
    case FilterType::HighShelf: return single(Section::HighShelf);
    case FilterType::LowPass: return AddButterworth(band, Section::LowPass);
    case FilterType::HighPass: return AddButterworth(band, Section::HighPass);
    case FilterType::BandPass: return single(Section::BandPass);
    case FilterType::Notch: return single(Section::Notch);
    case FilterType::AllPass: return AddButterworth(band, Section::AllPass);
  }
}

void Cascade::DesignDetector(const Parameters& band) {
  Clear();
  if (!IsPossible(band)) return;
  const auto difference = [&](Section type) {
    Add(type, 0, band.frequency, band.sampleRate, band.q);
    (*this)[0].SetupDifference(type, band.gain, band.frequency, band.sampleRate, band.q);
  };
  const auto steep = [&](Section type) {
    // These sections have no gain, so the band's is multiplied into the first. They run in series,
    // so that scales the whole cascade once.
    AddFractionalOrder(band, type, band.frequency, OrderOfWidth(band.width));
    (*this)[0].ScaleGain(band.gain);
  };
  const auto bandPass = [&](double order) {
    AddBandPass(band, order);
    (*this)[0].ScaleGain(band.gain);
  };
  switch (band.type) {
    case FilterType::Peak: return difference(Section::Peak);
    case FilterType::BandShelfHO: return bandPass(OrderOfWidth(band.width));
    case FilterType::BandShelfOrderHO: return bandPass(band.order);
    case FilterType::LowShelfHO: return steep(Section::LowPass);
    case FilterType::HighShelfHO: return steep(Section::HighPass);
    case FilterType::LowSlope: return AddSection(band, Section::LowPass, band.frequency, kFlatQ, 1);
    case FilterType::HighSlope: return AddSection(band, Section::HighPass, band.frequency, kFlatQ, 1);
    case FilterType::LowShelf: return difference(Section::LowShelf);
    case FilterType::HighShelf: return difference(Section::HighShelf);
    case FilterType::LowPassHO:
    case FilterType::HighPassHO:
    case FilterType::BandPassHO:
    case FilterType::LowPass:
    case FilterType::HighPass:
    case FilterType::BandPass:
    case FilterType::Notch: return Design(band);
    case FilterType::AllPass: return;
  }
}

void Cascade::ProcessDynamic(const float* gains, int32_t n, float* const* channels, MIIRFilterRunner* const* runners,
                             int32_t channelCount) const {
  const bool hasFma = SimdHasFma();
  float amplitudes[kBlock + 1];
  float* const second = channels[channelCount - 1];  // a single channel goes through both lanes
  for (int32_t k = 0; k < Count(); ++k) {
    // Neighbours of the same weight, such as the sections of one table cascade, share their
    // amplitudes. With 12 dB and a weight of 0.5 each is 10^(6 / 40), or 1.41.
    if (k == 0 || m_weights[k] != m_weights[k - 1]) {
      ScaleVector(amplitudes, gains, n, static_cast<float>(m_weights[k] * std::numbers::ln10 / 40));
      SimdExp32f(amplitudes, amplitudes, n);
      amplitudes[n] = 1;
    }
    const MAudioFilters::Filter& filter = (*this)[k];
    // The runner goes by the section's number and not by its position k, so its state stays with
    // it when sections before it come or go.
    MIIRFilterRunner *const left = runners[0] + GetRunner(k), *const right = channelCount > 1
                                                                                 ? runners[1] + GetRunner(k)
                                                                                 : nullptr;
    MovingFilter moving = {filter, amplitudes, n, channels[0], second, {}};
    moving.filter.Load(left, right);
    if (hasFma) {
      moving.RunWithFma();
    } else {
      moving.Run(PlainStep());
    }
    moving.filter.Save(left, right);
  }
}

void Cascade::AddSection(const Parameters& band, Section type, double frequency, double q, double weight) {
  const int32_t index = Count();
  Add(type, band.gain * weight, frequency, band.sampleRate, q);
  if (Count() > index) m_weights[index] = weight;
}

// Resonant: the band's Q replaces the highest one of a flat filter.
void Cascade::AddButterworth(const Parameters& band, Section type) {
  // One to ten sections: order 0 gives one, order 3 four. Only the first Q is scaled, so a band Q
  // of 1.414 doubles it and leaves the others flat.
  const auto count = static_cast<int32_t>(std::clamp<int64_t>(RoundHalfUp(band.order), 0, 9)) + 1;
  for (int32_t i = 0; i < count; ++i)
    AddSection(band, type, band.frequency, GetButterworthQ(count, i) * (i ? 1 : band.q / kFlatQ), 1);
}

void Cascade::AddTableCascade(const Parameters& band, Section type, double frequency, int32_t count, double weight,
                              int32_t firstRunner) {
  // The sections run in series, so their shares in dB add up: 12 dB at a weight of 1 and a count
  // of 4 makes 3 dB each. The runner follows i, so a section left out doesn't shift the others.
  for (int32_t i = 0; i < count; ++i) {
    const int32_t before = Count();
    AddSection(band, type, frequency, GetButterworthQ(count, i), weight / count);
    if (Count() > before) SetRunner(firstRunner + i);
  }
}

void Cascade::AddFractionalOrder(const Parameters& band, Section type, double frequency, double order, double weight) {
  order = std::fmin(std::fmax(order, 0), 10);
  const auto whole = static_cast<int32_t>(order);
  const double rest = order - whole;
  const auto nearest = static_cast<int32_t>(RoundHalfUp(order));
  // A moving order replaces the cascade that faded away by the next but one, in its place. The other keeps its runners.
  constexpr int32_t kMost = 10;
  // Even counts take runners 0 to 9 and odd ones 10 to 19; a band's second edge takes the same 20
  // further on. It is known by the sections already there, so the first edge needs an empty
  // cascade.
  const int32_t edge = Count() ? 2 * kMost : 0;
  const auto add = [&](int32_t count, double part) {
    AddTableCascade(band, type, frequency, count, weight * part, edge + count % 2 * kMost);
  };
  if (whole == 0) {
    // Below order 1 a single section grows blunter instead: order 0.5 gives a Q of 0.54. Its
    // runner is the one that a cascade of one section has, so the state carries on when the order
    // passes 1.
    const int32_t before = Count();
    AddSection(band, type, frequency, 0.38 + rest * (kFlatQ - 0.38), weight);
    if (Count() > before) SetRunner(edge + kMost);
  } else if (!GetFilterTypeInfo(type).hasGain) {
    // Without a gain there is nothing to share between two cascades, so the fraction is dropped:
    // 2.9 gives two sections.
    add(whole, 1);
  } else if (std::fabs(order - nearest) <= 0.00001) {
    add(nearest, 1);
  } else {
    // Shares the gain between the cascades of whole and whole + 1 sections. Order 2.25 at 12 dB
    // gives two sections of 4.5 dB, then three of 1 dB. The even count always goes first, so the
    // cascade that stays keeps its side when the order passes a whole number: 3.25 has four
    // sections, then three.
    const bool isEven = whole % 2 == 0;
    add(whole + !isEven, isEven ? 1 - rest : rest);
    add(whole + isEven, isEven ? rest : 1 - rest);
  }
}

void Cascade::AddBandPass(const Parameters& band, double order) {
  const BandEdges edges = ComputeBandEdges(band.frequency, band.sampleRate, band.width);
  AddFractionalOrder(band, Section::HighPass, edges.lower, order);
  AddFractionalOrder(band, Section::LowPass, edges.upper, order);
}

// From the lowest octave that can be heard to the band's frequency, or from there to the highest. Always upwards: when
// the gain moves, the order of the shelves is heard. The ones farthest from the band's frequency have to do with what
// the others leave of the most that all may weigh.
void Cascade::AddOctaveShelves(const Parameters& band, Section type, double weight, double most) {
  Clear();
  const double first = band.frequency;
  const auto add = [&](double frequency, int32_t octave) {
    const int32_t before = Count();
    // With a weight of 0.3 and a most of 1, octaves 0 to 2 get 0.3, octave 3 the remaining 0.1,
    // and those beyond 0. They are still added, so the limit doesn't change the number of
    // sections.
    AddSection(band, type, frequency, kFlatQ, std::clamp(most - octave * weight, 0.0, weight));
    if (Count() > before) SetRunner(octave);
  };
  if (type == Section::LowShelf) {
    int32_t octave = 0;
    while (std::ldexp(first, -octave) > 10) ++octave;
    for (; octave >= 0; --octave) add(std::ldexp(first, -octave), octave);
  } else {
    const double highest = GetHighestOfSlope(band);
    for (int32_t octave = 0; std::ldexp(first, octave) < highest; ++octave) add(std::ldexp(first, octave), octave);
  }
}

// A slope that reaches the band's gain at the end of what can be heard.
void Cascade::AddSlope(const Parameters& band, Section type) {
  const bool isLow = type == Section::LowShelf;
  const double f = band.frequency, end = isLow ? 20 : 20000;
  if (!isLow && 2 * f >= GetHighestOfSlope(band)) return AddSection(band, type, f, kFlatQ, 1);
  // A shelf gives half its dB at its own frequency, hence the 0.5. A low slope at 80 Hz is two
  // octaves above 20 Hz, so each shelf weighs 1 / 2.5 = 0.4: at 20 Hz the ones at 80 and 40 Hz
  // count nearly in full, the one at 20 Hz by half.
  double weight = 1 / (std::log2(isLow ? std::max(f, end) / end : end / f) + 0.5);
  // The weights must not depend on the gain, which may move: a usual one tells what they come to.
  Parameters usual = band;
  usual.gain = 12;
  const auto measure = [&](double most) {
    // The trial is built in this very cascade, with the latest weight, which is captured by
    // reference. So the shelves of the real band must be added last, to replace it.
    AddOctaveShelves(usual, type, weight, most);
    return GetResponseDb(end, band.sampleRate);
  };
  // Close to the end only a part of the first shelf comes to bear.
  constexpr double kAnything = 100;
  if (isLow ? f < 40 : f > 10000) weight *= usual.gain / measure(kAnything);

  // What lies beyond the end isn't heard, but takes loudspeakers to their limits. The slopes that begin far from there
  // add up to so much to it, and the others may no more.
  double most = kAnything;
  if (isLow ? f < 100 : f > 4000) {
    // What the slope reaches at the end without a limit is the goal. The limit takes some of it
    // away, so each round raises the weight by the ratio that is lacking, but never above the
    // limit itself.
    const double heard = measure(most);
    most = isLow ? 1.775 : 1.5;
    for (int32_t i = 0; i < 4; ++i) weight = std::min(weight * heard / measure(most), most);
  }
  AddOctaveShelves(band, type, weight, most);
}

}  // namespace OmbrellProcessorFilters
