#include "widgets/dialogs/WaitForThread.h"

#include <memory>
#include <mutex>
#include <optional>
#include <stop_token>
#include <vector>

#include "core/globals/MUnloadHook.h"
#include "core/threading/MThread.h"
#include "platform/libraries.h"
#include "platform/sockets.h"
#include "platform/threads.h"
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

// A thread's work with all that it uses. The thread has a share of it, and may outlast all others.
struct Talk {
  explicit Talk(std::function<void(MProgress&)> wanted) : work(std::move(wanted)) {}

  void Run() {
    const std::stop_token stopped = stop.get_token();
    const SocketStopScope scope(stopped);
    try {
      work(reports);
    } catch (...) {
      failure = std::current_exception();
    }
    isDone = true;
  }

  const std::function<void(MProgress&)> work;
  std::stop_source stop;
  Reports reports;
  std::exception_ptr failure;
  std::atomic<bool> isDone = false;
};

// Those whose thread still runs. Window thread only.
struct Talks : std::vector<std::weak_ptr<Talk>> {
  ~Talks() { End(); }

  // When the process exits, they may still use what is about to go, and save what the user has chosen. They end soon,
  // but for one that waits for a folder.
  void End() {
    constexpr int32_t kLongestMs = 500;
    for (const auto& running : *this) {
      if (const std::shared_ptr<Talk> talk = running.lock()) talk->stop.request_stop();
    }
    for (const auto& running : *this) {
      for (int32_t ms = 0; !running.expired() && ms < kLongestMs; ++ms) SleepMilliseconds(1);
    }
  }

  MUnloadHook m_unloadHook{[this] { End(); }};
};

std::shared_ptr<Talk> StartTalk(std::function<void(MProgress&)> work) {
  static Talks talks;
  std::erase_if(talks, [](const auto& talk) { return talk.expired(); });
  const auto talk = std::make_shared<Talk>(std::move(work));
  talks.push_back(talk);
  RunDetached(HoldOwnLibrary(), [talk] { talk->Run(); });
  return talk;
}

// Answers false when the window was closed, or its owner, before the end.
bool ShowUntilDone(Talk& talk, MControl& owner, const MString& text) {
  const MLifeGuard alive(owner);
  MProgressWindow window(&owner, text, {.cancelButton = false});
  window.flags.closeOnFocusLoss = false;
  window.Show();
  do {
    SleepMilliseconds(kPumpPeriodMs);
    talk.reports.ShowIn(window);
    window.ProcessMessages();
    if (!alive || !window.flags.visible) return false;
  } while (!talk.isDone);
  return true;
}

}  // namespace

bool WaitForThread(MControl& owner, const MString& text, std::function<void(MProgress&)> work, int32_t quietMs) {
  const std::shared_ptr<Talk> talk = StartTalk(std::move(work));
  for (; !talk->isDone && quietMs > 0; --quietMs) SleepMilliseconds(1);
  if (!talk->isDone && !ShowUntilDone(*talk, owner, text)) {
    talk->stop.request_stop();
    return false;
  }
  if (talk->failure) std::rethrow_exception(talk->failure);
  return true;
}
