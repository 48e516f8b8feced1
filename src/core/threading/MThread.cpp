/*
 * Runs a subclass's work on a std::thread and learns of its end through a shared future. Start
 * sets up both under the control lock. WaitFor waits on a copy of the future with that lock free,
 * then joins the thread and readies the object for another run.
 */
#include "core/threading/MThread.h"

#include <chrono>
#include <system_error>

#include "core/ShieldEntry.h"
#include "core/globals/globals.h"
#include "core/text/Translate.h"

std::span<const char* const> IdentifiersOf(MThread::Priority) {
  static constexpr const char* kNames[] = {"Idle", "Lowest", "Low", "Normal", "High", "Highest", "Critical"};
  return kNames;
}

MString MThread::GetPriorityName(int32_t priority) {
  const auto names = IdentifiersOf(Priority{});
  // A negative value becomes a huge size_t, so one comparison rejects both ends: -1 and 7 give an
  // empty name.
  return static_cast<size_t>(priority) < names.size() ? names[priority] : "";
}

MThread::~MThread() {
  StopAndWait();
  // An object that deletes itself does so on its own thread.
  if (m_thread.joinable()) m_thread.detach();
}

void MThread::Start() {
  MLockGuard guard(&m_control);
  m_isStopRequested = false;
  if (m_thread.joinable()) return;
  // The future becomes ready when the body returns, which allows a wait with a time limit; a join
  // has none.
  std::packaged_task<void()> body([this] { MThreadProc(); });
  std::shared_future<void> ended = body.get_future();
  try {
    m_thread = std::thread(std::move(body));
  } catch (const std::system_error&) {
    throw MException("", Translate("Could not create system thread."), MExceptionGeneral);
  }
  m_ended = std::move(ended);
}

bool MThread::IsStarted() {
  MLockGuard guard(&m_control);
  return m_thread.joinable();
}

void MThread::RequestStop() {
  m_isStopRequested = true;
  // Wakes a thread that sleeps in WaitForTick. The flag is set first, so that the thread finds it
  // on waking.
  m_tick.Unlock();
}

bool MThread::WaitFor(int32_t timeoutMs) {
  // Nobody else will ask it any more.
  if (g_ModuleUnloading) RequestStop();

  // The wait uses a copy outside the lock, or Start and IsStarted would be held up by it.
  std::shared_future<void> ended;
  {
    MLockGuard guard(&m_control);
    if (!m_thread.joinable()) return true;
    // A thread that waited for its own end would never return.
    if (m_thread.get_id() == std::this_thread::get_id()) return false;
    ended = m_ended;
  }
  if (timeoutMs < 0) {
    ended.wait();
  } else if (ended.wait_for(std::chrono::milliseconds(timeoutMs)) != std::future_status::ready) {
    return false;
  }

  // Another thread may have seen the end first, and even started the next run.
  MLockGuard guard(&m_control);
  // A run that is still going is left alone.
  if (m_thread.joinable() && m_ended.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
    m_thread.join();
    m_exitCode = kNoExitCode;
    m_isStopRequested = false;
  }
  return true;
}

void MThread::StopAndWait() {
  RequestStop();
  WaitFor(-1);
}

void MThread::Terminate() {
  if (!IsStarted()) return;
  // The exchange lets either this method or MThreadProc delete the object, not both.
  const bool selfDelete = m_selfDelete.exchange(false);
  StopAndWait();
  if (selfDelete) delete this;
}

void MThread::MThreadProc() {
  ShieldEntry("MThreadProc", [this] {
    if (m_isStopRequested) return;
    try {
      m_exitCode = Execute();
    } catch (const MException&) {
    }
    OnFinished();
    if (m_eventProcessor) {
      m_notifyEvent.Post(m_eventProcessor, {nullptr, this});
      m_eventProcessor->Wake();
    }
    // Comes last, since no member may be touched afterwards.
    if (m_selfDelete.exchange(false)) delete this;
  });
}

void SleepMilliseconds(int32_t milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }
