/*
 * Drives a queue with pseudo-random writes, reads and discards beside a std::deque that serves as
 * the model, then checks refilling and the reset of a queue pair.
 */
#include <gtest/gtest.h>

#include <deque>
#include <vector>

#include "core/containers/MArrayQueue.h"

namespace {

TEST(MArrayQueue, GivesBackWhatWasWrittenInOrder) {
  MArrayQueue<float> queue;
  std::deque<float> expected;
  float next = 0;
  uint32_t state = 1;
  for (int round = 0; round < 2000; ++round) {
    // The fixed start and recurrence make each run identical, so a failure can be repeated.
    state = state * 1664525 + 1013904223;
    const int n = state >> 25;  // 0 to 127
    std::vector<float> block(n);
    if (state & 0x10000) {
      for (float& value : block) expected.push_back(value = next++);
      queue.Write(block.data(), n);
    } else if (n <= queue.Count()) {
      queue.Read(block.data(), n);
      for (const float value : block) {
        ASSERT_EQ(value, expected.front());
        expected.pop_front();
      }
    } else {
      // A read beyond the count must throw and take nothing out, or queue and model would differ
      // from here on.
      ASSERT_THROW(queue.Read(block.data(), n), MException);
      // The queue may be empty here; discarding must then leave the count at zero.
      queue.Discard(1);
      if (!expected.empty()) expected.pop_front();
    }
    ASSERT_EQ(queue.Count(), static_cast<int32_t>(expected.size()));
  }
}

TEST(MArrayQueue, IsRefilledWithZeros) {
  MArrayQueue<float> queue;
  queue.WriteRepeated(1, 5);
  for (const int n : {3, 8, 0}) {
    queue.Refill(n);
    EXPECT_EQ(queue.Count(), n);
    std::vector<float> values(n, 1);
    queue.Read(values.data(), n);
    EXPECT_EQ(values, std::vector<float>(n));
  }
}

TEST(MFrameQueuePair, LagsOneFrame) {
  MFrameQueuePair pair;
  pair.output.WriteRepeated(1, 100);
  pair.input.WriteRepeated(1, 7);
  pair.Reset(512);
  EXPECT_EQ(pair.output.Count(), 512);
  EXPECT_EQ(pair.input.Count(), 0);
}

}  // namespace
