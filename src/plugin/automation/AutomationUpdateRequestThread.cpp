/*
 * Polls a flag and posts an event, so that UpdateEditors runs on the user-interface thread.
 */
#include "plugin/automation/AutomationUpdateRequestThread.h"

#include "core/events/PostToUI.h"
#include "plugin/MAudioPlugin.h"

AutomationUpdateRequestThread::AutomationUpdateRequestThread(MAudioPlugin& plugin) : m_plugin(plugin) {
  m_event.Connect(this, &AutomationUpdateRequestThread::OnAutomationUpdateRequest);
}

// Stops the thread while the members that it uses still exist.
AutomationUpdateRequestThread::~AutomationUpdateRequestThread() { StopAndWait(); }

int32_t AutomationUpdateRequestThread::Execute() {
  while (!IsStopRequested()) {
    // Clearing the flag before posting keeps a request that comes meanwhile for the next tick.
    if (HasWindowSystem() && m_isRequested.exchange(false, std::memory_order_acquire)) PostToUI(m_event, {});
    WaitForTick(kPeriod);
  }
  return 0;
}

void AutomationUpdateRequestThread::OnAutomationUpdateRequest(MOnNotifyParams*) { m_plugin.UpdateEditors(); }
