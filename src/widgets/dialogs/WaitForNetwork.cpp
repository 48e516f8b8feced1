#include "widgets/dialogs/WaitForNetwork.h"

#include <list>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

#include "core/threading/MThread.h"
#include "platform/libraries.h"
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

// A thread with all that it uses.
struct Talk {
  explicit Talk(std::function<void(MProgress&)> wanted) : work(std::move(wanted)) {}

  const std::function<void(MProgress&)> work;
  Reports reports;
  std::exception_ptr failure;
  std::atomic<bool> isDone = false;
  // Starts when all others are there, and goes first.
  std::jthread thread{[this](const std::stop_token& stop) {
    KeepModuleForThread();
    const SocketStopScope scope(stop);
    try {
      work(reports);
    } catch (...) {
      failure = std::current_exception();
    }
    isDone = true;
  }};
};

// Talks outlast whoever has started them. Window thread only.
struct Talks : std::list<std::unique_ptr<Talk>> {
  // When the process exits, they may still use what is about to go. They end soon, but for one that waits for a folder.
  ~Talks() {
    constexpr int32_t kLongestMs = 500;
    for (const auto& talk : *this) talk->thread.request_stop();
    for (auto& talk : *this) {
      for (int32_t ms = 0; !talk->isDone && ms < kLongestMs; ++ms) SleepMilliseconds(1);
      if (talk->isDone) continue;
      talk->thread.detach();
      (void)talk.release();
    }
  }
};

Talk& StartTalk(std::function<void(MProgress&)> work) {
  static Talks talks;
  talks.remove_if([](const auto& talk) { return talk->isDone.load(); });
  return *talks.emplace_back(std::make_unique<Talk>(std::move(work)));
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

bool WaitForNetwork(MControl& owner, const MString& text, std::function<void(MProgress&)> work, int32_t quietMs) {
  Talk& talk = StartTalk(std::move(work));
  for (; !talk.isDone && quietMs > 0; --quietMs) SleepMilliseconds(1);
  if (!talk.isDone && !ShowUntilDone(talk, owner, text)) {
    talk.thread.request_stop();
    return false;
  }
  if (talk.failure) std::rethrow_exception(talk.failure);
  return true;
}
