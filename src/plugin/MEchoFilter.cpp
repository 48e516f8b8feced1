#include "plugin/MEchoFilter.h"

#include <algorithm>
#include <chrono>

namespace {

uint32_t Now() {
  const auto time = std::chrono::steady_clock::now().time_since_epoch();
  return static_cast<uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(time).count());
}

// The clock goes round once in fifty days.
int32_t GetAge(uint32_t time, uint32_t now) { return static_cast<int32_t>(now - time); }

}  // namespace

void MEchoFilter::StartBlock() {
  for (size_t i = m_blocks.size() - 1; i > 0; --i) m_blocks[i] = m_blocks[i - 1].load();
  m_blocks[0] = Now();
}

// When all places are taken, the first values stay, and the last place has the latest.
void MEchoFilter::Expect(int32_t index, double value) {
  const Told news = {static_cast<float>(value), Now()};
  auto& places = m_parameters.at(index).told;
  const auto last = places.end() - 1;
  auto place =
      std::find_if(places.begin(), last, [&](Told told) { return std::isnan(told.value) || told.value == news.value; });
  if (place == last) {
    place = std::find_if(places.begin(), last, [&](Told told) { return GetAge(told.time, news.time) > kLatestMs; });
  }
  *place = news;
}

void MEchoFilter::KeepHostValue(int32_t index, double value) {
  std::atomic<float>& hostValue = m_parameters.at(index).hostValue;
  if (std::isnan(hostValue)) hostValue = static_cast<float>(value);
}

void MEchoFilter::ForgetHostValues() {
  for (Parameter& parameter : m_parameters) parameter.hostValue = NAN;
}

void MEchoFilter::KeepEdit(int32_t index) { m_parameters.at(index).edit = Told{0, Now()}; }

bool MEchoFilter::Passes(int32_t index, double value, bool comesWithBlock, bool isEditWaiting) {
  const uint32_t now = Now();
  const int32_t thirdBlock = GetAge(m_blocks.back(), now);
  const int32_t latest = std::max(kLatestMs, comesWithBlock ? thirdBlock : 0);
  auto& [places, hostValue, lastEdit] = m_parameters.at(index);
  const auto isEchoed = [&](Told told) {
    return told.value == static_cast<float>(value) && GetAge(told.time, now) <= latest;
  };
  if (std::ranges::any_of(places, isEchoed)) return false;
  const auto set = static_cast<float>(value);
  // Automation also repeats what it has recorded of what the host has heard.
  const bool isRecorded = isEditWaiting && std::ranges::any_of(places, [&](Told told) { return told.value == set; });
  if (hostValue.exchange(set) == set || isRecorded) {
    if (isEditWaiting) {
      lastEdit = Told{0, now};  // the next one may be on its way when the host hears of the edit
      return false;
    }
    const Told edit = lastEdit;
    return std::isnan(edit.value) || GetAge(edit.time, now) > std::min(thirdBlock, kLatestMs);
  }
  for (std::atomic<Told>& place : places) place.store({}, std::memory_order_relaxed);
  return true;
}
