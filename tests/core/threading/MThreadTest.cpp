/*
 * Runs MThread through a small subclass whose body is given as a function. Worker counts its steps
 * and its ends, so a test can wait for a state instead of sleeping, and a latch tells of its
 * deletion, after which the object can't be asked. Notice of an end goes to an event processor and
 * reaches the listener when that executes its events.
 */
#include <gtest/gtest.h>

#include <functional>
#include <latch>

#include "core/threading/MThread.h"
#include "support/print.h"

namespace {

class Worker : public MThread {
 public:
  explicit Worker(std::function<int32_t(Worker&)> body, std::latch* deleted = nullptr)
      : m_body(std::move(body)), m_deleted(deleted) {}
  ~Worker() override {
    // The thread uses m_body and the counters, which are gone before the base destructor runs, so
    // it must have ended here.
    StopAndWait();
    if (m_deleted) m_deleted->count_down();
  }

  // Until it is asked to stop.
  static int32_t Loop(Worker& worker) {
    while (!worker.IsStopRequested()) {
      ++worker.steps;
      // The wait lasts up to a minute, so the stop is quick only if RequestStop cuts it short.
      worker.WaitForTick(60000);
    }
    return 0;
  }

  std::atomic<int> steps = 0;
  std::atomic<int> finished = 0;

 private:
  int32_t Execute() override { return m_body(*this); }
  void OnFinished() override { ++finished; }

  std::function<int32_t(Worker&)> m_body;
  std::latch* m_deleted;
};

void WaitUntil(const std::function<bool()>& condition) {
  while (!condition()) std::this_thread::yield();
}

TEST(MThread, StopsWhenItIsAskedToAndStartsAgain) {
  Worker worker(Worker::Loop);
  EXPECT_TRUE(worker.WaitFor(-1));
  for (int run = 1; run <= 3; ++run) {
    // Steps add up over the runs, so the old count tells whether this run has begun.
    const int steps = worker.steps;
    worker.Start();
    WaitUntil([&] { return worker.steps > steps; });
    EXPECT_FALSE(worker.WaitFor(1));
    EXPECT_TRUE(worker.IsStarted());
    worker.Start();  // changes nothing
    worker.RequestStop();
    EXPECT_TRUE(worker.WaitFor(60000));
    EXPECT_FALSE(worker.IsStarted());
    EXPECT_EQ(worker.finished, run);
  }
}

TEST(MThread, TellsHowItEnded) {
  Worker worker([](Worker&) { return 7; });
  worker.Start();
  WaitUntil([&] { return worker.finished == 1; });
  EXPECT_EQ(worker.GetExitCode(), 7);
  worker.Start();  // nobody has seen the end of the first run
  worker.WaitFor(-1);
  // The second Start ran no body, as finished stays at 1, and the 7 has given way to -2.
  EXPECT_EQ(worker.GetExitCode(), -2);
  EXPECT_EQ(worker.finished, 1);
}

// What a body throws stays on its thread. Only an MException counts as an end.
TEST(MThread, ContainsExceptionsAndPostsItsEnd) {
  struct Listener : MEventTarget {
    void OnEnd(MOnThreadNotifyParams* params) { ended = params->thread; }
    MThread* ended = nullptr;
  };
  struct Case {
    const char* name;
    std::function<int32_t(Worker&)> body;
    bool isEnd;
  };
  for (const Case& c : {Case{"MException", [](Worker&) -> int32_t { throw MException("", "Gone.", 0); }, true},
                        Case{"other", [](Worker&) -> int32_t { throw 1; }, false}}) {
    SCOPED_TRACE(c.name);
    MEventProcessor processor;
    Listener listener;
    Worker worker(c.body);
    worker.SetEventProcessor(&processor);
    worker.OnNotify().Connect(&listener, &Listener::OnEnd);
    worker.Start();
    worker.WaitFor(-1);
    processor.ExecuteEvents();
    EXPECT_EQ(worker.finished, c.isEnd ? 1 : 0);
    EXPECT_EQ(listener.ended, c.isEnd ? &worker : nullptr);
  }
}

TEST(MThread, DeletesItselfBehindItsBodyOrWhenItIsTerminated) {
  std::latch ended(1);
  auto* worker = new Worker([](Worker&) { return 0; }, &ended);
  worker->SetSelfDelete(true);
  worker->Terminate();  // not started: nothing happens
  worker->Start();
  // From Start on the worker may be gone at any time, so only the latch is asked.
  ended.wait();

  std::latch terminated(1);
  worker = new Worker(Worker::Loop, &terminated);
  worker->SetSelfDelete(true);
  worker->Start();
  worker->Terminate();
  // The loop ends only on a stop request, so it was Terminate that had the worker deleted, before
  // returning.
  EXPECT_TRUE(terminated.try_wait());
}

TEST(MThread, NamesItsPriorities) {
  EXPECT_EQ(MThread::GetPriorityName(MThread::Critical), "Critical");
  EXPECT_EQ(MThread::GetPriorityName(7), "");
}

}  // namespace
