/*
 * Checks a progress window with nested levels, its time estimate and its cancelling. The tests
 * play the part of the operation: they report positions and read what the window makes of them.
 * Time comes from the clock of the test's backend, so a minute can pass without waiting.
 */
#include "support/throws.h"
#include "widgets/WidgetTest.h"
#include "widgets/dialogs/MProgressWindow.h"
#include "widgets/labels/MProgressBar.h"

namespace {

class ProgressWindowTest : public WidgetTest {
 protected:
  // Opens the parent window before it makes and shows the progress window on it, and settles so
  // that callers find its controls laid out.
  MProgressWindow& Show(const MProgressOptions& options) {
    Open(window);
    auto& progress = Make<MProgressWindow>(&window, "Working", options);
    progress.Show();
    Settle();
    return progress;
  }
};

TEST_F(ProgressWindowTest, InnerLevelIsOneUnitOfTheOuter) {
  MProgressWindow& progress = Show({.maximum = 4, .levelCount = 2});
  const auto bars = FindAll<MProgressBar>(progress);
  // An assertion that ends the test, because the lines below index both bars.
  ASSERT_EQ(bars.size(), 2u);

  progress.Advance(1);
  // The inner level runs from 10 to 20 and stands at 15, which is half. The outer bar is at 1 and
  // shows 1 + 5 / 10 = 1.5.
  progress.SetLevel("File", 10, 20, 15, 1);
  EXPECT_EQ(bars[0]->GetValue(), 1.5);
  EXPECT_TRUE(ShowsText(progress, "File"));
  // 99 is limited to the maximum of 20, so the inner level adds one full unit and no more.
  progress.SetPosition(99, 1);
  EXPECT_EQ(bars[0]->GetValue(), 2);
  // The outer position goes from 1 to 3, and the inner level starts again at its minimum of 10, so
  // its share is not counted twice.
  progress.Advance(2);
  EXPECT_EQ(bars[0]->GetValue(), 3);
  EXPECT_EQ(bars[1]->GetValue(), 10);

  // The number of levels is held between 1 and 4.
  for (const auto& [asked, shown] : {std::pair(0, 1u), std::pair(9, 4u)}) {
    progress.SetLevelCount(asked);
    EXPECT_EQ(FindAll<MProgressBar>(progress).size(), shown);
  }
}

TEST_F(ProgressWindowTest, EstimatesTheTimeEverySecond) {
  MProgressWindow& progress = Show({});
  MControl& statistics = Find(progress, "Statistics");
  EXPECT_EQ(TextOf(statistics), "Elapsed: 0 min, 0 sec\nEstimated: \nRemaining: ");

  GetBackend().AdvanceClock(60000);
  // A quarter took 60 seconds, so the whole is put at 60 / 0.25 = 240 seconds, with 180 left.
  progress.SetPosition(0.25);
  EXPECT_EQ(TextOf(statistics), "Elapsed: 1 min, 0 sec\nEstimated: 4 min, 0 sec\nRemaining: 3 min, 0 sec");
  // No position is reported here, yet the text changes: 61 / 0.25 = 244 seconds in all, with 183
  // left.
  PassTime(1000);
  EXPECT_EQ(TextOf(statistics), "Elapsed: 1 min, 1 sec\nEstimated: 4 min, 4 sec\nRemaining: 3 min, 3 sec");

  // Going back to 0 starts the time anew, and without progress there is nothing to estimate from.
  progress.SetPosition(0);
  EXPECT_EQ(TextOf(statistics), "Elapsed: 0 min, 0 sec\nEstimated: \nRemaining: ");
}

TEST_F(ProgressWindowTest, CancelIsHeardWhileTheOperationReports) {
  MProgressWindow& progress = Show({.maximum = 100});
  MControl& cancel = Find(progress, "cancel");
  // The click waits in the queue, as it does while an operation has the thread.
  const auto clickCancelAndReport = [&](const char* answer) {
    MoveMouse(cancel);
    GetBackend().AdvanceClock(1000);
    GetBackend().PressButton(MouseButton::Left);
    GetBackend().ReleaseButton(MouseButton::Left);
    AnswerModal(answer);
    // This report takes the click from the queue and brings up the question answered above. It
    // returns normally even after Yes; the next report is the one that throws.
    progress.Advance(1);
  };

  clickCancelAndReport("No");
  progress.Advance(1);
  clickCancelAndReport("Yes");
  // Laying out is no report, so it must not throw even after cancelling. Reports go on throwing,
  // not just the first.
  EXPECT_NO_THROW(progress.Relayout());
  EXPECT_THROWS(progress.Advance(1), "Processing has been cancelled.", MExceptionGeneral);
  EXPECT_THROWS(progress.SetText("More"), "Processing has been cancelled.", MExceptionGeneral);
}

}  // namespace
