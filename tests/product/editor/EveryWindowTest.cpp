// Looking changes nothing: every window is opened as a user opens it, its pages, its menus of values and its help are
// looked at, all is closed again, and the stored state is what it was.
#include <deque>

#include "gui/system/MWindows.h"
#include "product/editor/Way.h"
#include "support/ByteStream.h"
#include "support/ProductEditorTest.h"
#include "support/WriteWave.h"
#include "widgets/dialogs/MProgressWindow.h"
#include "widgets/menus/MMenu.h"
#include "widgets/tabs/MTabSet.h"
#include "widgets/values/MSwitcher.h"

namespace {

// A click on what opens a modal window returns only when that is closed. So the tour is a list of steps, and whichever
// loop has nothing to do takes the next.
class EveryWindow : public WindowTest, public testing::WithParamInterface<Way> {
 protected:
  using Step = std::function<void()>;

  EveryWindow() {
    OpenAllWays();
    const bool isOnStage = GetParam().place == Way::OnStage;
    if (isOnStage) WriteActivePresets(std::vector(2, MXMLItem("settings")));
    m_product = std::make_unique<HostedProduct>(static_cast<Desktop&>(*this));
    if (isOnStage) m_product->plugin.SetChannelConfiguration(6, 6);
    MAudioPlugin::SetSurround(true);
    state = State();
  }
  ~EveryWindow() override { g_CloseWindowsOnFocusLoss = false; }

  void Walk(std::vector<Step> steps) {
    DoNext(std::move(steps));
    GetBackend().onIdle = [this] { return TakeStep(), true; };
    GetBackend().onPoll = [this] { HoldUpLongOperation(); };
    while (!m_steps.empty()) TakeStep();
    GetBackend().onPoll = nullptr;
  }
  void DoNext(std::vector<Step> steps) { m_steps.insert(m_steps.begin(), steps.begin(), steps.end()); }

  MControl& Front() { return *OpenWindows().back(); }
  std::string State() {
    ByteStream stream;
    m_product->SaveState().SaveToStream(stream, false, "utf-8");
    return stream.bytes;
  }

  void Take(const WayStep& step) {
    if (step.prepares) DoNext({[this] { state = State(); }});
    const std::optional<Spot> spot = step.Aim(Front());
    if (!spot) return;
    switch (step.action) {
      case WayStep::RightClick: return RightClick(*spot);
      case WayStep::Drop: return void(Drop(*spot, {WriteWave(m_folder, Sine(440, 0.5, 20000))}));
      case WayStep::Close: return CloseFront();
      default: return Click(*spot, step.keys);
    }
  }

  void LookAround() {
    MControl& window = Front();
    if (dynamic_cast<MMenu*>(&window)) return;
    std::vector<Step> steps = {[this] { LookAtMenus(); }};
    for (MTabSet* tabs : FindAll<MTabSet>(window)) {
      // It ends on the page that it began with.
      for (int32_t i = 1; i <= tabs->GetItemCount(); ++i) {
        const int32_t page = (tabs->GetSelection() + i) % tabs->GetItemCount();
        steps.push_back([=, this] {
          Click(TabSpot(*tabs, page));
          EXPECT_EQ(tabs->GetSelection(), page);
          LookAtMenus();
        });
      }
    }
    DoNext(std::move(steps));
  }

  // Closing its window would let the operation go on.
  void CancelLongOperation() {
    if (!dynamic_cast<MProgressWindow*>(&Front()) || !Find(Front(), "cancel").IsShowing()) return;
    DoNext({[this] { Take(WayStep("cancel")); }, [this] { Take(WayStep("?Yes")); }});
  }

  void CloseDownTo(size_t count) {
    if (OpenWindows().size() <= count) return;
    DoNext({[=, this] { CloseDownTo(count); }});
    CloseFront();
  }
  void CloseFront() {
    MControl& window = Front();
    if (dynamic_cast<MMenu*>(&window)) return PressKey(VK_ESCAPE);
    GetBackend().RequestClose(g_Windows->GetWindowSystem().GetNativeWindowHandle(window));
    Settle();
  }

  std::string state;

 private:
  void TakeStep() {
    try {
      if (m_steps.empty() || ++m_stepCount > 1000) throw std::runtime_error("This stays open:\n" + Describe(Front()));
      PassTime(1);
      const Step step = std::move(m_steps.front());
      m_steps.pop_front();
      step();
    } catch (const std::exception& error) {
      ADD_FAILURE() << error.what();
      m_steps.clear();
      m_product->Editor().EndModalLoops();
    }
    g_Windows->GetWindowSystem().WakeUIThread();
  }

  // It would be over before anybody has looked at its window.
  void HoldUpLongOperation() {
    if (std::exchange(m_isHolding, true)) return;
    while (!m_steps.empty() && dynamic_cast<MProgressWindow*>(&Front())) TakeStep();
    m_isHolding = false;
  }

  void LookAtMenus() {
    const size_t count = OpenWindows().size();
    std::vector<Step> steps;
    for (MSwitcher* switcher : FindAll<MSwitcher>(Front())) {
      if (!switcher->IsEnabled() || !switcher->IsDiscrete() || switcher->visibleRect.IsEmpty()) continue;
      steps.push_back([=, this] { Click(*switcher); });
      steps.push_back([=, this] { EXPECT_EQ(OpenWindows().size(), count + 1) << Utf8(switcher->GetFullName()); });
      steps.push_back([=, this] { CloseDownTo(count); });
    }
    steps.push_back([this] { PressKey(VK_F1); });
    steps.push_back([=, this] { CloseDownTo(count); });
    DoNext(std::move(steps));
  }

  MModuleUse m_module;
  TemporaryFolder m_folder;
  std::unique_ptr<HostedProduct> m_product;
  std::deque<Step> m_steps;
  int32_t m_stepCount = 0;
  bool m_isHolding = false;
};

TEST_P(EveryWindow, OpensClosesAndChangesNothing) {
  const Way& way = GetParam();
  std::vector<Step> steps;
  for (const std::string& step : way.steps) steps.push_back([=, this] { Take(WayStep(step)); });
  steps.push_back([&] {
    EXPECT_TRUE(way.EndsIn(Front())) << Describe(Front());
    PassTime(100);
    SavePicture(Front(), way.title);
    LookAround();
  });
  steps.push_back([this] { CancelLongOperation(); });
  steps.push_back([this] { CloseDownTo(1); });
  Walk(std::move(steps));
  PassTime(100);
  EXPECT_EQ(State(), state);
}

INSTANTIATE_TEST_SUITE_P(, EveryWindow, testing::ValuesIn(AllWays()), [](const auto& way) { return way.param.title; });

}  // namespace
