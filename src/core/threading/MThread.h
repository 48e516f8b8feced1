// The base of the module's background threads. A subclass does its work in Execute, in steps:
//
//   int32_t Execute() override {
//     while (!IsStopRequested()) {
//       ...one step...
//       WaitForTick(50);
//     }
//     return 0;
//   }
//
// and ends it in its own destructor, because its members are gone when the one here runs:
//
//   ~MyThread() override { StopAndWait(); }
//
// The object outlives its thread, or deletes itself behind it when it was told to. One object can run several times,
// one after the other. The thread itself may call the protected operations and RequestStop; the others are for its
// owner.
#pragma once

#include <atomic>
#include <future>
#include <span>
#include <thread>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "core/threading/MMutex.h"
#include "core/threading/MSemaphore.h"

class MThread : public MObject {
 public:
  enum Priority : int32_t { Idle, Lowest, Low, Normal, High, Highest, Critical };
  // Empty for other values.
  static MString GetPriorityName(int32_t priority);

  MThread() = default;
  ~MThread() override;

  // Clears the stop request. A thread that has ended starts again only after WaitFor has seen its end.
  void Start();
  // Whether there is a thread, running or ended, that WaitFor has not yet seen the end of.
  bool IsStarted();

  void RequestStop();
  // True when the thread has ended or there is none; -1 waits without limit.
  bool WaitFor(int32_t timeoutMs);
  void StopAndWait();
  // The same, and then deletes an object that was to delete itself.
  void Terminate();

  // What the owner asks for; the thread is scheduled like any other. Raising it needs rights that a host seldom has,
  // and a lowered thread would keep the audio thread waiting for the locks that they share.
  void SetPriority(Priority priority) { m_priority = priority; }

  // What Execute answered; -2 while there is no such answer.
  int32_t GetExitCode() const { return m_exitCode; }

  // All to be set before the start. With a processor, the event is posted when the thread has done its work.
  void SetSelfDelete(bool selfDelete) { m_selfDelete = selfDelete; }
  void SetEventProcessor(MEventProcessor* processor) { m_eventProcessor = processor; }
  MEvent<MOnThreadNotifyParams>& OnNotify() { return m_notifyEvent; }

 protected:
  virtual int32_t Execute() { return 0; }
  // Runs behind Execute, on the thread.
  virtual void OnFinished() {}

  bool IsStopRequested() const { return m_isStopRequested; }
  // Sleeps for so many milliseconds, or until the thread is asked to stop.
  void WaitForTick(int32_t milliseconds) { m_tick.Lock(milliseconds); }

 private:
  static constexpr int32_t kNoExitCode = -2;

  void MThreadProc();

  std::atomic<int32_t> m_exitCode = kNoExitCode;
  std::atomic<bool> m_selfDelete = false;
  std::atomic<bool> m_isStopRequested = false;
  std::atomic<Priority> m_priority = Normal;
  MSemaphore m_tick;
  MMutex m_control;
  std::thread m_thread GUARDED_BY(m_control);
  std::shared_future<void> m_ended GUARDED_BY(m_control);
  MEventProcessor* m_eventProcessor = nullptr;
  MEvent<MOnThreadNotifyParams> m_notifyEvent;
};

// The names of all priorities, in the order of their values.
std::span<const char* const> IdentifiersOf(MThread::Priority);

void SleepMilliseconds(int32_t milliseconds);
