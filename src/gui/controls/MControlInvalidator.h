// The way from any thread to a repaint. The thread that changes what a control shows calls InvalidateAll as often as it
// likes; the control is repainted on the window thread, at most every 50 ms.
#pragma once

#include <atomic>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "core/threading/MThread.h"

class MControl;
class MLifeGuard;

// Made, given its control and destroyed on the window thread. It may outlive the control.
class MControlInvalidator : public MEventTarget {
 public:
  explicit MControlInvalidator(MControl* control = nullptr);
  ~MControlInvalidator() override;

  // Null makes it inactive.
  void SetControl(MControl* control);

  // Any thread; neither waits nor allocates.
  bool IsActive() const;
  void InvalidateAll();

 private:
  friend class MControlInvalidatorThread;

  void Process();
  void OnInvalidateHandler(MOnNotifyParams* params);

  std::atomic<MControl*> m_control = nullptr;
  std::unique_ptr<MLifeGuard> m_controlIsAlive;
  std::atomic<bool> m_isPending = false;
  MEvent<MOnNotifyParams> m_notify;
};

// Looks at all invalidators every 50 ms. MWindows starts it, and stops it with StopAndWait.
class MControlInvalidatorThread : public MThread {
 public:
  static constexpr int32_t kTickMs = 50;
  static MControlInvalidatorThread& Get();

  ~MControlInvalidatorThread() override { StopAndWait(); }

  // One look, which posts a notice for each invalidator that has something pending. Any thread.
  void Tick();

 private:
  friend class MControlInvalidator;

  int32_t Execute() override;

  MLock m_listLock;
  MList<MControlInvalidator*> m_invalidators;
};
