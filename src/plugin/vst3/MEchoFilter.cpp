#include "plugin/vst3/MEchoFilter.h"

#include <algorithm>

// When all places are taken, the first values stay, and the last place has the latest.
void MEchoFilter::Expect(int32_t index, double value) {
  const Told news = {static_cast<float>(value), m_block};
  auto& places = m_told.at(index);
  const auto isFree = [&](Told told) { return !IsExpected(told) || told.value == news.value; };
  *std::find_if(places.begin(), places.end() - 1, isFree) = news;
}

bool MEchoFilter::Passes(int32_t index, double value) {
  auto& places = m_told.at(index);
  const auto isEchoed = [&](Told told) { return IsExpected(told) && told.value == static_cast<float>(value); };
  if (std::ranges::any_of(places, isEchoed)) return false;
  for (std::atomic<Told>& place : places) place.store({}, std::memory_order_relaxed);
  return true;
}
