// Brings the news of changed parameters to the editor, for as long as it is open: looks for adapters that asked for it
// ten times a second, and has the user-interface thread update them. Values change on the audio thread, which only
// leaves a mark.
#pragma once

#include "core/globals/MUnloadHook.h"
#include "core/threading/MThread.h"

class MAudioPlugin;

class AutomationUpdateRequestThread : public MEventTarget, public MThread {
 public:
  explicit AutomationUpdateRequestThread(MAudioPlugin& plugin);
  ~AutomationUpdateRequestThread() override;

  // Any thread. The adapter is marked before.
  void Request() { m_isRequested.store(true, std::memory_order_release); }

 private:
  static constexpr int32_t kPeriod = 100;  // in milliseconds

  int32_t Execute() override;
  void OnAutomationUpdateRequest(MOnNotifyParams*);

  MAudioPlugin& m_plugin;
  std::atomic<bool> m_isRequested{false};
  MEvent<MOnNotifyParams> m_event;
  MUnloadHook m_unloadHook{[this] { StopAndWait(); }};
};
