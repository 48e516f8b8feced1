/*
 * Gathers requests to repaint from other threads into one Invalidate on the window thread.
 * InvalidateAll only sets a flag; Tick, run by the invalidator thread, posts a notice for each
 * registered invalidator whose flag is set, and the handler repaints the control if it still
 * lives. Constructor and destructor keep the list of invalidators under the lock that Tick holds
 * while it goes through them.
 */
#include "gui/controls/MControlInvalidator.h"

#include <algorithm>

#include "core/ShieldEntry.h"
#include "core/events/PostToUI.h"
#include "gui/controls/MControl.h"

MControlInvalidator::MControlInvalidator(MControl* control) {
  SetControl(control);
  m_notify.Connect(this, &MControlInvalidator::OnInvalidateHandler);
  MControlInvalidatorThread& thread = MControlInvalidatorThread::Get();
  const MLockGuard guard(&thread.m_listLock);
  thread.m_invalidators.Append(this);
}

MControlInvalidator::~MControlInvalidator() {
  MControlInvalidatorThread& thread = MControlInvalidatorThread::Get();
  const MLockGuard guard(&thread.m_listLock);
  MList<MControlInvalidator*>& all = thread.m_invalidators;
  all.Remove(static_cast<int32_t>(std::ranges::find(all, this) - all.begin()));
}

void MControlInvalidator::SetControl(MControl* control) {
  m_controlIsAlive = control ? std::make_unique<MLifeGuard>(*control) : nullptr;
  m_control = control;
}

bool MControlInvalidator::IsActive() const { return m_control && HasWindowSystem(); }

void MControlInvalidator::InvalidateAll() {
  if (IsActive()) m_isPending = true;
}

void MControlInvalidator::Process() {
  if (m_isPending) PostToUI(m_notify, {});
}

void MControlInvalidator::OnInvalidateHandler(MOnNotifyParams*) {
  // Notices may pile up while the window thread is busy; the first clears the flag and the rest do
  // nothing. Cleared before the repaint, so that a later change is flagged anew.
  if (m_isPending.exchange(false) && m_controlIsAlive && *m_controlIsAlive) m_control.load()->Invalidate();
}

MControlInvalidatorThread& MControlInvalidatorThread::Get() {
  static MControlInvalidatorThread thread;
  return thread;
}

void MControlInvalidatorThread::Tick() {
  const MLockGuard guard(&m_listLock);
  for (MControlInvalidator* invalidator : m_invalidators) invalidator->Process();
}

int32_t MControlInvalidatorThread::Execute() {
  while (!IsStopRequested()) {
    ShieldEntry("MControlInvalidatorThread::Thread", [&] { Tick(); });
    WaitForTick(kTickMs);
  }
  return 0;
}
