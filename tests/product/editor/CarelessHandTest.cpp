// The editor under a careless hand, while one thread plays and automates and another one loads states, closes and opens
// the editor, and deletes the plug-in. It fails on a crash, a hang, a sanitizer's report or sound that is not finite.
//
//   TESSIVAR_SEED=7 TESSIVAR_SECONDS=1800 test_product_editor --gtest_also_run_disabled_tests --gtest_filter='*ForLong'
//
// It ends with the windows that the hand has been in, and with those of Way.cpp that it has not reached.
// The seed decides what everybody does; how the threads meet is up to the machine. With TESSIVAR_RESTLESS=1 the host
// saves and loads without a pause: the hand is slower then, but the thread sanitizer finds races much sooner.
#include <atomic>
#include <chrono>
#include <future>
#include <random>
#include <semaphore>
#include <thread>

#include "gui/system/MWindows.h"
#include "platform/launch.h"
#include "platform/windows/messages.h"
#include "product/editor/CarelessUser.h"
#include "styles/MTexturedStyle.h"
#include "support/DriveFolder.h"
#include "support/PollParameter.h"
#include "support/ProductEditorTest.h"
#include "support/WriteWave.h"
#include "support/seed.h"
#include "widgets/dialogs/MProgressWindow.h"

namespace {

using namespace std::chrono_literals;
using Random = std::mt19937;

// Ends the process when the work stands still, so that a debugger or a sanitizer shows where.
class Watchdog {
 public:
  ~Watchdog() { m_isOver.set_value(); }
  void Feed() { m_isFed = true; }

 private:
  void Watch(std::future<void> end) {
    while (end.wait_for(60s) == std::future_status::timeout) {
      if (m_isFed.exchange(false)) continue;
      fputs("The editor hangs.\n", stderr);
      abort();
    }
  }

  std::atomic<bool> m_isFed = true;
  std::promise<void> m_isOver;
  std::jthread m_thread{&Watchdog::Watch, this, m_isOver.get_future()};
};

// The audio thread. It keeps pace with the hand, so a slow machine plays no more than a quick one.
class Player {
 public:
  Player(MAudioPlugin& plugin, int32_t channels, uint32_t seed)
      : m_plugin(plugin), m_channels(channels), m_random(seed) {}
  ~Player() {
    m_isOver = true;
    m_wanted.release();
  }
  void AskForBlock() {
    if (!m_isAsked.exchange(true)) m_wanted.release();
  }

 private:
  static constexpr int32_t kLargestBlock = 512;

  double DrawFraction() { return m_random() / 4294967296.0; }

  void PlayBlock() {
    if (m_random() % 4 == 0) m_plugin.SetParameter(m_random() % m_plugin.GetParameterCount(), DrawFraction(), false);
    if (m_random() % 8 == 0) {
      const uint32_t bits = m_random();
      const uint8_t message[] = {uint8_t(0x80 + bits % 0x70), uint8_t(bits >> 8 & 0x7F), uint8_t(bits >> 16 & 0x7F)};
      const MLockGuard processing(&m_plugin.processingLock);
      m_plugin.ProcessMIDIEvent(0, message);
    }
    // The side chain's group follows the main one.
    float samples[2 * MAudioPlugin::kGroupStride][kLargestBlock] = {};
    float *inputs[MAudioPlugin::kChannelPointers] = {}, *outputs[MAudioPlugin::kChannelPointers] = {};
    for (int32_t i = 0; i < m_channels; ++i) {
      for (const int32_t channel : {i, MAudioPlugin::kGroupStride + i}) {
        std::ranges::generate(samples[channel], [&] { return DrawFraction() - 0.5; });
        inputs[channel] = samples[channel];
      }
      outputs[i] = samples[i];
    }
    m_plugin.ProcessBlock(inputs, outputs, 1 + m_random() % kLargestBlock, true);
    for (auto& channel : samples) EXPECT_TRUE(std::ranges::all_of(channel, [](float x) { return std::isfinite(x); }));
  }

  MAudioPlugin& m_plugin;
  const int32_t m_channels;
  Random m_random;
  std::counting_semaphore<> m_wanted{0};
  std::atomic<bool> m_isAsked = false, m_isOver = false;
  std::jthread m_thread{[this] {
    for (m_wanted.acquire(); !m_isOver; m_wanted.acquire()) {
      m_isAsked = false;
      PlayBlock();
    }
  }};
};

// The thread that keeps the host's own controls up to date, a few parameters with each move of the hand.
class Poller {
 public:
  explicit Poller(MAudioPlugin& plugin) : m_plugin(plugin) {}
  ~Poller() {
    m_thread.request_stop();
    m_wanted.release();
  }
  void AskForMore() { m_wanted.release(); }

 private:
  MAudioPlugin& m_plugin;
  std::counting_semaphore<> m_wanted{0};
  std::jthread m_thread{[this](const std::stop_token& stop) {
    for (int32_t i = 0; !stop.stop_requested(); i = (i + 1) % m_plugin.GetParameterCount()) {
      if (i % 16 == 0) m_wanted.acquire();
      PollParameter(m_plugin, i);
    }
  }};
};

struct DeafHost : MAudioPluginAdapter {
  void SendAutomation(int32_t, double) override {}
  void SendBypassAutomation(bool) override {}
  void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
  void ReportLatency() override {}
  bool ChangeEditorSize(const int32_t*) override { return true; }
};

// The test's thread is the window thread. What the host does runs on another, one thing at a time.
class CarelessHand : public WindowTest {
 protected:
  CarelessHand() {
    // The styles are read again when the user chooses another.
    const MString styles = static_cast<MTexturedStyle&>(*g_Windows->GetStyle()).GetStyleFolder();
    const std::string installed = PathToNative(styles);
    m_root.emplace();
    std::filesystem::create_directories(PathToNative(styles));
    std::filesystem::copy(installed, PathToNative(styles));
    m_module.emplace();
    OpenAllWays();
  }
  ~CarelessHand() override {
    g_OpenWithDesktop = m_opener;
    g_CloseWindowsOnFocusLoss = g_TabletMode = false;
  }

  void Run(uint32_t seed, const std::function<bool(int64_t moves)>& goesOn) {
    printf("Seed %u\n", seed);
    fflush(stdout);
    m_random.seed(seed);
    WriteWave(*m_root, Sine(440, 0.5, 20000));
    m_root->Write("folder/junk.xml", "<a><b></a>");
    const std::string root = m_root->Native();
    CarelessUser hand(*this, m_random(),
                      {root + "/sound.wav", root + "/folder/junk.xml", root + "/folder", root + "/no"});

    int64_t moves = 0;
    const auto act = [&] {
      const bool isHostFree = !IsHostBusy();
      if (isHostFree) m_watchdog.Feed();
      if (goesOn(moves) && !HasFailure()) {
        LetHostWork();
        hand.Move();
        moves += !OpenWindows().empty();  // or a slow host would use them all up
      } else if (isHostFree) {
        m_plugin ? DeletePlugin() : PostQuitMessage();
      }
    };
    GetBackend().onIdle = [&] { return act(), true; };
    // A long operation never waits for the user. It gets on between two bursts of moves.
    GetBackend().onPoll = [&] {
      if (IsLongOperationShowing() && m_random() % 16 != 0) act();
    };
    g_Windows->GetWindowSystem().RunMainLoop();
    GetBackend().onIdle = nullptr;
    GetBackend().onPoll = nullptr;

    EXPECT_THAT(OpenWindows(), testing::IsEmpty());
    printf("%ld moves, in these windows:\n", moves);
    for (const auto& [window, count] : hand.GetVisits()) printf("%7d %s\n", count, window.c_str());
    const std::vector<std::string> missed = hand.GetMissedWays();
    printf("Not reached: %zu of %zu.", missed.size(), AllWays().size());
    for (const std::string& title : missed) printf(" %s", title.c_str());
    puts("");
  }

 private:
  bool IsLongOperationShowing() const {
    return std::ranges::any_of(OpenWindows(), [](MControl* open) { return dynamic_cast<MProgressWindow*>(open); });
  }

  bool IsHostBusy() {
    if (m_hostWork.valid() && m_hostWork.wait_for(0s) == std::future_status::ready) m_hostWork.get();
    return m_hostWork.valid();
  }
  void InHost(std::function<void()> work) { m_hostWork = std::async(std::launch::async, std::move(work)); }

  void LetHostWork() {
    const uint32_t what = m_random() % 6000, which = m_random();
    if (m_player) m_player->AskForBlock();
    if (m_poller) m_poller->AskForMore();
    if (IsHostBusy()) return;
    if (!m_plugin) return CreatePlugin();
    if (what == 0) return DeletePlugin();
    if (what < 4) return InHost([this] { Editor().Detach(), Editor().Attach(m_window); });
    if (what < 7) return InHost([=, this] { Editor().SetSize({int32_t(which % 1600), int32_t(which / 1600 % 1040)}); });
    if (what < 10) return InHost([this] { m_plugin->StartProcessing(); });
    if (what < 50) return InHost([=, this] { Exchange(what < 25, m_states[which % std::size(m_states)]); });
    if (m_isHostRestless) InHost([this] { SaveAndLoadAgain(); });
  }

  MHostedEditor& Editor() { return *m_plugin->hostedEditor.load(); }

  void Exchange(bool storing, MXMLItem& state) {
    if (storing) state = MXMLItem("settings");
    MXMLExchange exchange{storing, &state};
    m_plugin->Store(exchange);
  }

  // It changes nothing and closes no window, but touches all that the editor might read without the lock.
  void SaveAndLoadAgain() {
    MXMLItem state("settings");
    Exchange(true, state);
    m_plugin->StoreSettings({false, &state});
  }

  void CreatePlugin() {
    const bool isOnStage = m_createdPlugins++ % 2 == 1;
    const int32_t channels = isOnStage ? 6 : 2;
    WriteActivePresets(std::span(m_states).first(isOnStage ? m_states.size() : 0));
    MAudioPlugin::SetSurround(isOnStage || m_random() % 2);
    m_plugin = std::make_unique<MVantorelPluginWithEditor>();
    m_plugin->Initialize("Tessivar", "Vantorel", PluginEntry<OmbrellEffectWithEditor>, 750, 600);
    m_plugin->hostAdapter = &m_host;
    m_plugin->SetSampleRate(kRate);
    m_plugin->SetChannelConfiguration(channels, channels);
    m_player.emplace(*m_plugin, channels, m_random());
    m_poller.emplace(*m_plugin);
    InHost([this] { EXPECT_TRUE(m_plugin->CreateEditor() && Editor().Attach(m_window)); });
  }
  // With whatever is open.
  void DeletePlugin() {
    m_player.reset();
    m_poller.reset();
    InHost([this] { m_plugin.reset(); });
  }

  Watchdog m_watchdog;
  DesktopOpener* const m_opener = std::exchange(g_OpenWithDesktop, [](const std::string&, bool) { return 0; });
  std::optional<DriveFolder> m_root;
  std::optional<MModuleUse> m_module;
  const HWND m_window = GetBackend().CreateHostWindow({20, 20, 1620, 1060});
  const bool m_isHostRestless = getenv("TESSIVAR_RESTLESS") != nullptr;
  Random m_random;
  int32_t m_createdPlugins = 0;
  DeafHost m_host;
  std::vector<MXMLItem> m_states = std::vector(4, MXMLItem("settings"));
  std::unique_ptr<MVantorelPluginWithEditor> m_plugin;
  std::optional<Player> m_player;
  std::optional<Poller> m_poller;
  std::future<void> m_hostWork;
};

TEST_F(CarelessHand, ForSeconds) {
#ifdef __SANITIZE_THREAD__  // which is slow
  constexpr int64_t kMoves = 1000;
#else
  constexpr int64_t kMoves = 3000;
#endif
  Run(1, [](int64_t moves) { return moves < kMoves; });
}

TEST_F(CarelessHand, DISABLED_ForLong) {
  const auto end = std::chrono::steady_clock::now() + 1s * NumberFromEnvironment("TESSIVAR_SECONDS", 1800);
  Run(NumberFromEnvironment("TESSIVAR_SEED", std::random_device()()),
      [&](int64_t) { return std::chrono::steady_clock::now() < end; });
}

}  // namespace
