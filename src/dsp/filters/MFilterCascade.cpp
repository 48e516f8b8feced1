/*
 * Designs a row of filters and ties each to a runner, the place where a channel keeps that
 * filter's memory. Add picks the runners, and the bits of m_usedRunners must agree with the
 * entries of m_runners up to m_count. Process and AddTo only pass filters and runners to a chain,
 * which does the computing. After a new design, Retune adapts the memory left by the former one,
 * before the next block runs.
 */
#include "dsp/filters/MFilterCascade.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "dsp/filters/MFilterChain.h"

using MAudioFilters::FilterType;

double GetButterworthQ(int32_t count, int32_t section) {
  // A row for each count, one behind the other.
  constexpr double kQ[] = {
      // clang-format off
      0.7071067812,
      1.3065629649, 0.5411961001,
      1.9318516526, 0.7071067812, 0.5176380902,
      2.5629154477, 0.8999762231, 0.6013448869, 0.5097955791,
      3.1962266107, 1.1013446323, 0.7071067812, 0.5611631188, 0.5062325629,
      3.8306487878, 1.3065629649, 0.8213398159, 0.6302362070, 0.5411961001, 0.5043144803,
      4.4657021352, 1.5138713215, 0.9397929600, 0.7071067812, 0.5905110548, 0.5297264863, 0.5031637883,
      5.1011486187, 1.7224470982, 1.0606776860, 0.7881546235, 0.6468217834, 0.5669440348, 0.5224986149, 0.5024192862,
      5.7368566228, 1.9318516526, 1.1831007916, 0.8717233978, 0.7071067812, 0.6103872944, 0.5516889595, 0.5176380902,
      0.5019099188,
      6.3727474216, 2.1418287849, 1.3065629649, 0.9569404277, 0.7698845216, 0.6575434999, 0.5864138483, 0.5411961001,
      0.5142075968, 0.5015460992,
      // clang-format on
  };
  // The rows before this one hold 1 + 2 + ... + (count - 1) values. For count 3, section 1 that is
  // 3 + 1 = 4, the 0.7071067812 in the third row.
  return kQ[count * (count - 1) / 2 + section];
}

MFilterCascade& MFilterCascade::operator=(const MFilterCascade& other) {
  m_count = other.m_count;
  m_usedRunners = other.m_usedRunners;
  std::copy_n(other.m_filters.begin(), m_count, m_filters.begin());
  std::copy_n(other.m_runners.begin(), m_count, m_runners.begin());
  return *this;
}

void MFilterCascade::Add(FilterType type, double gain, double frequency, double sampleRate, double q) {
  if (frequency >= sampleRate / 2 || m_count == kCapacity) return;
  // The lowest runner that is free: with bits 0, 1 and 3 set it is 2. Without SetRunner, runners
  // therefore follow the order of the filters.
  const int32_t runner = std::countr_one(m_usedRunners);
  m_runners[m_count] = static_cast<uint8_t>(runner);
  m_usedRunners |= uint64_t{1} << runner;
  m_filters[m_count++].Setup(type, gain, frequency, sampleRate, q);
}

void MFilterCascade::SetRunner(int32_t runner) {
  uint8_t& last = m_runners[m_count - 1];
  // Clearing comes before setting, so that moving a filter to the runner it already has keeps the
  // bit. There must be at least one filter.
  m_usedRunners &= ~(uint64_t{1} << last);
  m_usedRunners |= uint64_t{1} << runner;
  last = static_cast<uint8_t>(runner);
}

void MFilterCascade::SetupPass(FilterType type, double frequency, double sampleRate, int32_t order) {
  Clear();
  // An order of 0 or less adds nothing here, and the callers then put in their single filter of
  // first order.
  const int32_t count = std::min(order, 10);
  for (int32_t i = 0; i < count; ++i) Add(type, 0, frequency, sampleRate, GetButterworthQ(count, i));
}

void MFilterCascade::SetupLowPass(double frequency, double sampleRate, int32_t order) {
  SetupPass(FilterType::LowPass, frequency, sampleRate, order);
  if (order <= 0) Add(FilterType::LowPass6, 0, frequency, sampleRate, std::numbers::sqrt2 / 2);
}

void MFilterCascade::SetupHighPass(double frequency, double sampleRate, int32_t order) {
  SetupPass(FilterType::HighPass, frequency, sampleRate, order);
  if (order <= 0) Add(FilterType::HighPass6, 0, frequency, sampleRate, std::numbers::sqrt2 / 2);
}

void MFilterCascade::Retune(const MFilterCascade& former, MIIRFilterRunner* runners) const {
  int32_t next = 0;  // of the former filters; most have the same place
  for (int32_t i = 0; i < m_count; ++i) {
    // A runner that the former design did not use has nothing to convert. The set bit also
    // guarantees that the search below ends.
    if (!(former.m_usedRunners >> m_runners[i] & 1)) continue;
    while (former.m_runners[next] != m_runners[i]) next = (next + 1) % former.m_count;
    const MAudioFilters::Filter &from = former.m_filters[next], &to = m_filters[i];
    if (from.c2 == 0 || to.c2 == 0) continue;  // of first order: it knows no frequency
    // The denominators at both ends of the spectrum tell how the runner's numbers stand for the two that a filter built
    // of capacitors would keep when it is tuned.
    const double fromTreble = 1 + from.c1 - from.c2, toTreble = 1 + to.c1 - to.c2;
    // The feedback is 1 - c1/z - c2/z², taken here at z = 1, and above at z = -1.
    const double fromBass = 1 - from.c1 - from.c2, toBass = 1 - to.c1 - to.c2;
    const double difference = toTreble / fromTreble;
    // To a filter of the treble most sounds are as good as constant. The others are to ring on with another Q.
    const bool isTreble = to.frequency > 0.1 * to.sampleRate;
    // The square root is the geometric mean of the changes at the two ends.
    const double sum = isTreble ? (1 + to.c2) / (1 + from.c2) : std::sqrt(difference * toBass / fromBass);
    MIIRFilterRunner& runner = runners[m_runners[i]];
    // Difference and sum are scaled apart and then joined again. With z1 = 3, z2 = 1, difference
    // 0.5 and sum 1, d is 1 and s is 4, which gives 2.5 and 1.5.
    const double d = difference * (runner.z1 - runner.z2), s = sum * (runner.z1 + runner.z2);
    runner.z1 = (s + d) / 2;
    runner.z2 = (s - d) / 2;
  }
}

void MFilterCascade::Process(MIIRFilterRunner* runners, const float* source, float* destination, int32_t n) const {
  MFilterChain chain(&source, &destination, 1, n);
  // The chain keeps pointers to the filters, so the cascade must stay unchanged until Finish.
  AddTo(chain, runners);
  chain.Finish();
}

void MFilterCascade::AddTo(MFilterChain& chain, MIIRFilterRunner* first, MIIRFilterRunner* second) const {
  for (int32_t i = 0; i < m_count; ++i)
    chain.Add(m_filters[i], first ? first + m_runners[i] : nullptr, second ? second + m_runners[i] : nullptr);
}

double MFilterCascade::GetResponseDb(double frequency, double sampleRate) const {
  double power = 1;
  for (int32_t i = 0; i < m_count; ++i)
    power *= std::norm(m_filters[i].GetResponse(2 * std::numbers::pi * frequency / sampleRate));
  // Powers are multiplied, hence 10 and not 20: two filters that each halve the amplitude give
  // 0.25 * 0.25, about -12 dB.
  return 10 * std::log10(power);
}
