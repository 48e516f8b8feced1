// VST 3 hosts send the values that they hear from the editor back with their next block. That block may be long in
// coming, and a host whose queue is full keeps the first values and loses the last: the echo of one slot would be
// written into another. The filter remembers what the host has just been told, so that it isn't taken for news.
//
// Any thread may tell; the rest is the audio thread's. No operation takes a lock.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <vector>

class MEchoFilter {
 public:
  explicit MEchoFilter(int32_t parameterCount) : m_told(parameterCount) {}

  // Before the host hears the value.
  void Expect(int32_t index, double value);
  void StartBlock() { ++m_block; }
  // After a value that is the host's own, nothing more is expected for that parameter.
  bool Passes(int32_t index, double value);

 private:
  // The host may have put its next block together already.
  static constexpr uint32_t kBlocksToEcho = 2;
  static constexpr size_t kValuesKept = 8;  // one of each slot

  struct alignas(8) Told {
    float value = 0;  // hosts keep no more digits
    uint32_t block = 0;
  };

  bool IsExpected(Told told) const { return m_block - told.block <= kBlocksToEcho; }

  std::vector<std::array<std::atomic<Told>, kValuesKept>> m_told;
  std::atomic<uint32_t> m_block = kBlocksToEcho + 1;  // nothing is expected of block 0
};
