#include <gtest/gtest.h>

#include "plugin/MEchoFilter.h"
#include "support/Eventually.h"

namespace {

TEST(MEchoFilter, ExpectsWhatTheHostHasHeardUntilItSetsSomethingElse) {
  MEchoFilter filter(1);
  const auto startBlocks = [&] {
    for (int i = 0; i < 3; ++i) filter.StartBlock();
  };
  startBlocks();  // so that no echo is late, however busy the machine
  const auto passes = [&](double value, bool isEditWaiting = false) {
    return filter.Passes(0, value, true, isEditWaiting);
  };
  EXPECT_TRUE(passes(0.3));
  filter.Expect(0, 0.7);
  EXPECT_TRUE(passes(0.3)) << "it was on its way";
  EXPECT_FALSE(passes(0.7));
  EXPECT_TRUE(passes(0.4));
  EXPECT_TRUE(passes(0.7));

  // Automation that plays repeats its value until the host has heard of the user's edit.
  EXPECT_FALSE(passes(0.7, true));
  EXPECT_FALSE(passes(0.7)) << "it was on its way when the host heard of it";
  EXPECT_TRUE(passes(0.8, true));
  filter.KeepEdit(0);
  EXPECT_FALSE(passes(0.8));
  EXPECT_TRUE(Eventually([&] { return startBlocks(), passes(0.8); }));
}

}  // namespace
