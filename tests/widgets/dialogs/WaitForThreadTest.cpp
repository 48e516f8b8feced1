/*
 * Runs work on another thread behind a waiting window, which may be closed before the work ends,
 * and checks that a failure of the work reaches the caller as its exception.
 */
#include <future>

#include "core/MProgress.h"
#include "core/events/PostToUI.h"
#include "support/throws.h"
#include "widgets/WidgetTest.h"
#include "widgets/dialogs/WaitForThread.h"

namespace {

using WaitForThreadTest = WidgetTest;

TEST_F(WaitForThreadTest, LeavesWorkBehindOnceItsWindowIsClosed) {
  Open(window);
  MEvent<MOnNotifyParams> shown;
  shown.Connect(&window, [&] { FindWindow("Wait please...").Close(MModalValue::Cancel); });
  // The work outlives the call, so it shares ownership of both promises. The first holds it back
  // until the call has returned, and the second lets the test wait for its end.
  const auto isAnswered = std::make_shared<std::promise<void>>();
  const auto hasEnded = std::make_shared<std::promise<void>>();
  EXPECT_FALSE(WaitForThread(window, "Connecting", [&shown, isAnswered, hasEnded](MProgress&) {
    PostToUI(shown, {});
    isAnswered->get_future().wait();
    hasEnded->set_value();
  }));
  isAnswered->set_value();
  hasEnded->get_future().wait();
}

TEST_F(WaitForThreadTest, ShowsNothingForQuickWorkAndTellsItsFailure) {
  Open(window);
  const auto fail = [](MProgress&) { throw MException("", "Gone.", MExceptionNetwork); };
  for (const int32_t quietMs : {0, 10000}) {
    EXPECT_THROWS((void)WaitForThread(window, "Connecting", fail, quietMs), "Gone.", MExceptionNetwork);
  }
}

}  // namespace
