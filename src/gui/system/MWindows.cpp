#include "gui/system/MWindows.h"

#include <algorithm>
#include <atomic>

#include "core/ShieldEntry.h"
#include "core/events/PostToUI.h"
#include "core/threading/MThread.h"
#include "gui/MGuiServices.h"
#include "gui/controls/MControl.h"
#include "gui/controls/MControlInvalidator.h"
#include "gui/style/MStyle.h"
#include "gui/system/MWindowSystemMSWindows.h"
#include "platform/windows/clock.h"

namespace {

// Not a member: the audio thread may set it while the window manager goes.
// As wide as the system's own word for waiting, so that waking takes no lock.
constinit std::atomic<int32_t> g_isExecuteRequested = false;

// The key that went down last and has not come up. Its release may have gone to another program, but then the keyboard
// has stopped repeating it.
struct HeldKey {
  static constexpr uint64_t kLongestPauseMs = 1000;

  bool IsRepeatedBy(const MSystemEvent& event) const {
    return event.type == MSystemEvent::KeyDown && event.key == key && GetTickCount64() - time < kLongestPauseMs;
  }

  int32_t key = 0;
  uint64_t time = 0;
};
constinit HeldKey g_heldKey;

}  // namespace

// Wakes the window thread for those who may not: posting a message takes a lock and memory.
class MWindows::MForceExecuteEventsThread : public MThread {
 public:
  explicit MForceExecuteEventsThread(MWindowSystem& windowSystem) : m_windowSystem(windowSystem) {
    SetPriority(Low);
    Start();
  }
  ~MForceExecuteEventsThread() override {
    ShieldEntry("Destroying force execute thread", [&] {
      RequestStop();
      RequestForceExecute();
      StopAndWait();
    });
  }

 private:
  static constexpr int32_t kTickMs = 10;  // the requests of this time are served as one

  int32_t Execute() override {
    while (!IsStopRequested()) {
      g_isExecuteRequested.wait(false);
      g_isExecuteRequested = false;
      m_windowSystem.WakeUIThread();
      WaitForTick(kTickMs);
    }
    return 0;
  }

  MWindowSystem& m_windowSystem;
};

MWindows::MWindows(MModuleData* module) : MWindows(module, nullptr) {}

MWindows::MWindows(MModuleData* module, std::unique_ptr<MStyle> style, std::unique_ptr<MWindowSystem> windowSystem)
    : m_module(module), m_style(std::move(style)) {
  g_heldKey = {};
  SetWindowSystem(std::move(windowSystem));
  if (!m_style && g_GuiServices.createDefaultStyle) m_style = g_GuiServices.createDefaultStyle();
  if (m_style) m_style->Initialize(this);

  MControlInvalidatorThread::Get().Start();
  MControlInvalidatorThread::Get().SetPriority(MThread::Idle);
  g_Windows = this;
  g_WakeWindowSystem = RequestForceExecute;
}

MWindows::~MWindows() {
  g_WakeWindowSystem = nullptr;
  ShieldEntry("Destroying invalidator thread", [] { MControlInvalidatorThread::Get().StopAndWait(); });
  m_forceExecuteThread.reset();
  // Windows outlive this when the process exits with an editor open.
  for (MControl* window : m_windowList) m_windowSystem->DestroyNativeWindow(*window);
  m_style.reset();
  if (g_Windows == this) g_Windows = nullptr;
}

void MWindows::SetWindowSystem(std::unique_ptr<MWindowSystem> windowSystem) {
  m_forceExecuteThread.reset();
  m_windowSystem = windowSystem ? std::move(windowSystem) : std::make_unique<MWindowSystemMSWindows>();
  m_windowSystem->RegisterWindowClass(*this);
  m_forceExecuteThread = std::make_unique<MForceExecuteEventsThread>(*m_windowSystem);
}

void MWindows::AddWindow(MControl& window) { m_windowList.Append(&window); }

void MWindows::RemoveWindow(MControl& window) {
  MControl** found = std::ranges::find(m_windowList, &window);
  if (found != m_windowList.end()) m_windowList.Remove(static_cast<int32_t>(found - m_windowList.begin()));
}

bool MWindows::IsOwnWindow(const MControl* control) const {
  return std::ranges::find(m_windowList, control) != m_windowList.end();
}

void MWindows::RefreshStyle(MStyle* style) {
  if (!style) style = GetStyle();
  if (!style) return;
  // Laying a window out may make or delete others.
  for (MControl* window : MList<MControl*>(m_windowList)) {
    if (IsOwnWindow(window) && &window->GetStyle() == style) window->UpdateMinimalSize();
  }
}

void MWindows::RestoreGlobalCursor(MStdCursor cursor) {
  m_globalCursor = cursor;
  UpdateCursor();
}

void MWindows::UpdateCursor() {
  MControl* active = m_windowSystem->GetActiveControl();
  if (IsOwnWindow(active)) active->UpdateCursor();
}

void MWindows::StartHideGuard() { m_hideGuard = GetTickCount64() + kHideGuardMs; }

bool MWindows::IsKeyEventDropped(const MSystemEvent& event) {
  if (event.type == MSystemEvent::Character) return false;
  const bool isRepeat = g_heldKey.IsRepeatedBy(event);
  g_heldKey = event.type == MSystemEvent::KeyDown ? HeldKey{event.key, GetTickCount64()} : HeldKey();
  if (event.key != m_keyToDrop) return false;
  if (isRepeat) return true;
  m_keyToDrop = 0;  // also when it goes down again, because that press has a release of its own
  return event.type == MSystemEvent::KeyUp;
}

bool MWindows::IsHideGuardOver() {
  if (m_hideGuard != 0 && GetTickCount64() >= m_hideGuard) m_hideGuard = 0;
  return m_hideGuard == 0;
}

void MWindows::RequestForceExecute() {
  if (!g_isExecuteRequested.exchange(true)) g_isExecuteRequested.notify_all();
}
