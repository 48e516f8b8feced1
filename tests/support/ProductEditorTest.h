// The fixture of all tests of the product's editor: the real plug-in, with its editor open in a host's window on the
// desktop in memory.
//
//   TEST_F(ProductEditorTest, ...) {
//     Find<MControlValue>(Editor(), "GainOut").EnterText("12");
//     Settle();
//     EXPECT_THAT(host.automation, ElementsAre(Pair(2, 0.75)));
//     EXPECT_NEAR(PlaySine(1000, 0.1), 0.398, 0.001);
//   }
#pragma once

#include <gmock/gmock.h>

#include "io/xml/MXMLExchange.h"
#include "plugin/module/library.h"
#include "product/editor/MCustomEditor.h"
#include "product/editor/MVantorelPluginWithEditor.h"
#include "product/editor/OmbrellEffectWithEditor.h"
#include "support/Sound.h"
#include "support/windows/WindowTest.h"
#include "support/windows/choosing.h"

// Hears what the plug-in says, at once.
struct RecordingHost : MAudioPluginAdapter {
  void SendAutomation(int32_t index, double value) override { automation.emplace_back(index, value); }
  void SendBypassAutomation(bool on) override { bypasses.push_back(on); }
  void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
  void ReportLatency() override { ++latencyReports; }
  bool ChangeEditorSize(const int32_t* size) override {
    sizes.push_back({size[0], size[1]});
    return true;
  }
  // NaN when the host has not heard of the parameter.
  double LastValueOf(int32_t index) const {
    const auto last =
        std::find_if(automation.rbegin(), automation.rend(), [&](auto& sent) { return sent.first == index; });
    return last == automation.rend() ? NAN : last->second;
  }

  std::vector<std::pair<int32_t, double>> automation;
  std::vector<bool> bypasses;
  std::vector<MSize> sizes;
  int32_t latencyReports = 0;
};

// One plug-in at 48 kHz in its host. It needs a Desktop that outlives it.
class HostedProduct {
 public:
  explicit HostedProduct(Desktop& desktop, POINT corner = {20, 20}) : m_desktop(desktop), m_corner(corner) {
    plugin.Initialize("Tessivar", "Vantorel", PluginEntry<OmbrellEffectWithEditor>, 750, 600);
    plugin.hostAdapter = &host;
    plugin.SetSampleRate(kRate);
    plugin.SetChannelConfiguration(2, 2);
    OpenEditor();
  }

  MVantorelAudioEffectPlugin::MCustomEditor& Editor() { return *plugin.GetEditorControl(); }
  OmbrellEffectWithEditor& Effect() { return static_cast<OmbrellEffectWithEditor&>(plugin.GetEffect()); }

  // --- What the host does

  void OpenEditor() {
    plugin.CreateEditor();
    m_window = m_desktop.GetBackend().CreateHostWindow(RECT{0, 0, 1600, 1040}.MovedTo(m_corner));
    plugin.hostedEditor.load()->Attach(m_window);
    Editor().Activate();
    m_desktop.Settle();
  }
  void CloseEditor() {
    plugin.hostedEditor.load()->Detach();
    m_desktop.GetBackend().DestroyHostWindow(m_window);
    m_desktop.Settle();
  }
  // Returns when the editor shows it.
  void Automate(int32_t index, double value) {
    plugin.SetParameter(index, value, false);
    plugin.UpdateEditors();
    m_desktop.Settle();
  }
  MXMLItem SaveState() {
    MXMLItem state("settings");
    MXMLExchange exchange{true, &state};
    plugin.Store(exchange);
    return state;
  }
  void LoadState(MXMLItem state) {
    MXMLExchange exchange{false, &state};
    plugin.Store(exchange);
    m_desktop.Settle();
  }

  // Plays the samples on both channels, and answers the left one; the other is `heardRight`. The desktop's time
  // stands still.
  std::vector<float> Play(std::vector<float> left) {
    constexpr size_t kBlock = 240;
    heardRight = left;
    for (size_t done = 0; done < left.size(); done += kBlock) {
      float* channels[MAudioPlugin::kChannelPointers] = {&left[done], &heardRight[done]};
      float* outputs[MAudioPlugin::kChannelPointers] = {&left[done], &heardRight[done]};
      plugin.ProcessBlock(channels, outputs, static_cast<int32_t>(std::min(kBlock, left.size() - done)), true);
    }
    return left;
  }
  // The desktop's time passes with it, so graphs and meters move. Answers the peak that comes out at the end.
  double PlaySine(double frequency, double amplitude, int32_t milliseconds = 200) {
    constexpr size_t kTick = 2400;
    const std::vector<float> sine = Sine(frequency, amplitude, (milliseconds + 49) / 50 * kTick);
    double peak = 0;
    for (auto next = sine.begin(); next != sine.end(); next += kTick) {
      peak = Peak(Play({next, next + kTick}));
      plugin.UpdateEditors();
      m_desktop.PassTime(50);
    }
    return peak;
  }

 private:
  Desktop& m_desktop;
  const POINT m_corner;
  MModuleUse m_module;
  HWND m_window = 0;

 public:
  RecordingHost host;
  MVantorelPluginWithEditor plugin;
  std::vector<float> heardRight;
};

class ProductEditorTest : public WindowTest, public HostedProduct {
 protected:
  ProductEditorTest() : HostedProduct(static_cast<Desktop&>(*this)) {}
  ~ProductEditorTest() override { g_CloseWindowsOnFocusLoss = false; }
};
