// A module such as a host loads, reduced to what must end when it is unloaded: a running service thread, and events
// that nobody has delivered.
#include <atomic>

#include "core/threading/MThread.h"

namespace {

std::atomic<int>* g_Steps;

class Service : public MThread, public MEventTarget {
 public:
  Service() { m_event.Connect(this, &Service::OnStep); }
  ~Service() override { StopAndWait(); }

 private:
  int32_t Execute() override {
    while (!IsStopRequested()) {
      m_event.Post(&g_EventProcessor, {});
      ++*g_Steps;
      WaitForTick(10);
    }
    return 0;
  }
  void OnStep(MOnNotifyParams*) {}

  MEvent<MOnNotifyParams> m_event;
} g_Service;

}  // namespace

extern "C" __attribute__((visibility("default"))) void StartService(std::atomic<int>* steps) {
  g_Steps = steps;
  g_Service.Start();
}
