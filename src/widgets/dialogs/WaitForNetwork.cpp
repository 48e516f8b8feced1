#include "widgets/dialogs/WaitForNetwork.h"

#include <mutex>
#include <optional>
#include <thread>

#include "core/threading/MThread.h"
#include "platform/sockets.h"
#include "widgets/dialogs/MProgressWindow.h"

namespace {

constexpr int32_t kPumpPeriodMs = 10;

// Keeps the latest of what the work reports, until the window thread comes by.
class Reports final : public MProgress {
 public:
  void SetText(const MString& text) override {
    const std::lock_guard guard(m_mutex);
    m_text = text;
  }
  void SetPosition(double position) override { m_position = position; }

  void ShowIn(MProgress& window) {
    if (const std::optional<MString> text = TakeText()) window.SetText(*text);
    if (const double position = m_position; position > 0) window.SetPosition(position);
  }

 private:
  std::optional<MString> TakeText() {
    const std::lock_guard guard(m_mutex);
    return std::exchange(m_text, std::nullopt);
  }

  std::mutex m_mutex;
  std::optional<MString> m_text;
  std::atomic<double> m_position = 0;
};

}  // namespace

bool WaitForNetwork(MControl& owner, const MString& text, const std::function<void(MProgress&)>& work) {
  const MLifeGuard alive(owner);
  MProgressWindow window(&owner, text, {.cancelButton = false});
  window.flags.closeOnFocusLoss = false;
  window.Show();
  const auto isWanted = [&] { return alive && window.flags.visible; };

  Reports reports;
  std::exception_ptr failure;
  std::atomic<bool> isDone = false;
  std::jthread worker([&](const std::stop_token& stop) {
    const SocketStopScope scope(stop);
    try {
      work(reports);
    } catch (...) {
      failure = std::current_exception();
    }
    isDone = true;
  });
  // Looking up a name cannot be broken off, so this goes on after the stop too.
  do {
    SleepMilliseconds(kPumpPeriodMs);
    reports.ShowIn(window);
    window.ProcessMessages();
    if (!isWanted()) worker.request_stop();
  } while (!isDone);

  if (!isWanted()) return false;
  if (failure) std::rethrow_exception(failure);
  return true;
}
