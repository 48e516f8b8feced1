// What the threads pay for sharing: locks that nobody else holds, events, and the queue behind every latency.
#include <benchmark/benchmark.h>

#include <vector>

#include "core/containers/MArrayQueue.h"
#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "core/threading/MERWLock.h"

namespace {

// Times locks, events and the sample queue by repeating one small operation on objects set up
// before the loop. The lock benchmarks make and drop a guard in each round. The event ones connect
// a Listener, then raise directly or post a batch that the processor executes in the same thread.
void BM_LockGuard(benchmark::State& state) {
  // Static, so that with Threads(2) both threads contend for one lock.
  static MLock lock;
  for (auto _ : state) MLockGuard guard(&lock, -1);
}
BENCHMARK(BM_LockGuard)->Threads(1)->Threads(2);

void BM_ReadLock(benchmark::State& state) {
  MERWLock lock;
  for (auto _ : state) MSynchronizationGuard guard(&lock, MSynchronizationObject::Read);
}
BENCHMARK(BM_ReadLock);

struct Listener : MEventTarget {
  void OnNotify(MOnNotifyParams* params) { benchmark::DoNotOptimize(params); }
};

void BM_RaiseEvent(benchmark::State& state) {
  // Declared before the event and so destroyed after it: the connection doesn't outlive its
  // target.
  Listener listener;
  MEvent<MOnNotifyParams> event;
  event.Connect(&listener, &Listener::OnNotify);
  for (auto _ : state) event.Raise({});
}
BENCHMARK(BM_RaiseEvent);

void BM_PostAndDeliverEvents(benchmark::State& state) {
  Listener listener;
  MEventProcessor processor;
  MEvent<MOnNotifyParams> event;
  event.Connect(&listener, &Listener::OnNotify);
  for (auto _ : state) {
    for (int64_t i = 0; i < state.range(0); ++i) event.Post(&processor, {});
    processor.ExecuteEvents();
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(BM_PostAndDeliverEvents)->Arg(1)->Arg(100)->Arg(10000);

// A latency of so many samples, with blocks of 64.
void BM_QueueBlock(benchmark::State& state) {
  MArrayQueue<float> queue;
  queue.Refill(static_cast<int32_t>(state.range(0)));
  std::vector<float> block(64);
  for (auto _ : state) {
    // Writing as much as is read keeps the queue's fill the same from round to round.
    queue.Write(block.data(), 64);
    queue.Read(block.data(), 64);
  }
}
BENCHMARK(BM_QueueBlock)->Arg(64)->Arg(1000)->Arg(4096);

}  // namespace
