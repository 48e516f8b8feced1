#include <gtest/gtest.h>

#include "plugin/MEchoFilter.h"

namespace {

TEST(MEchoFilter, ExpectsWhatTheHostHasHeardUntilItSetsSomethingElse) {
  MEchoFilter filter(1);
  for (int i = 0; i < 3; ++i) filter.StartBlock();  // so that no echo is late, however busy the machine
  const auto passes = [&](double value) { return filter.Passes(0, value, true); };
  EXPECT_TRUE(passes(0.3));
  filter.Expect(0, 0.7);
  EXPECT_TRUE(passes(0.3)) << "it was on its way";
  EXPECT_FALSE(passes(0.7));
  EXPECT_TRUE(passes(0.4));
  EXPECT_TRUE(passes(0.7));
}

}  // namespace
