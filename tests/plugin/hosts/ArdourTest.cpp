// Ardour with a parameter whose automation is in "Touch". With each block it sets what differs from there, also while
// it is stopped, until it hears that an edit begins. From then on it records what it hears.
#include <gtest/gtest.h>

#include <cstring>
#include <mutex>
#include <optional>
#include <thread>

#include "plugin/MToldChanges.h"
#include "plugin/TestPlugin.h"
#include "plugin/vst2/MAudioPluginVSTAdapter.h"

namespace {

// The adapter owns the plug-in; m_plugin and m_values point into it and hold only as long as
// m_adapter does. What the host has recorded is static, because Answer is a plain function that
// gets no fixture.
class ArdourTest : public testing::Test {
 protected:
  ArdourTest() {
    auto plugin = std::make_unique<TestPlugin>();
    // Both pointers have to be taken before the plug-in is moved into the adapter.
    m_plugin = plugin.get();
    m_values = &plugin->Add({0.5})->values;
    m_adapter = std::make_unique<MAudioPluginVSTAdapter>(Answer, std::move(plugin));
  }

  double RunBlocks(std::chrono::milliseconds time) {
    vst2::Effect* effect = m_adapter->GetEffect();
    const auto end = std::chrono::steady_clock::now() + time;
    do {
      const std::optional<float> recorded = GetRecorded();
      // Nothing is set while the parameter is touched or before anything was recorded. Otherwise
      // each block writes the recorded value over whatever the plug-in holds.
      if (recorded && effect->getParameter(effect, 0) != recorded) effect->setParameter(effect, 0, *recorded);
      float samples[4][64] = {};
      float *inputs[] = {samples[0], samples[1]}, *outputs[] = {samples[2], samples[3]};
      effect->processReplacing(effect, inputs, outputs, 64);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    } while (std::chrono::steady_clock::now() < end);
    return m_values->at(0);
  }
  double RunBlocks() { return RunBlocks(std::chrono::milliseconds(250)); }  // until no echo is expected any more

  void Edit(double value) {
    {
      // The value and the note that it was edited change under one lock, so a block can't see one
      // without the other. Sending follows after the lock is released and doesn't hold up a block.
      const MLockGuard processing(&m_plugin->processingLock);
      m_values->at(0) = value;
      m_plugin->KeepEdit(0);
    }
    m_plugin->SendAutomation(0, value);
  }
  // Blocks go on meanwhile.
  void LoadSlot(double value) {
    // Lives until the function returns, so the blocks below run before the change is complete, and
    // the host may meanwhile set its old value over the loaded one.
    const MToldChanges changes(*m_plugin);
    m_plugin->LoadParameter(0, value);
    RunBlocks(std::chrono::milliseconds(5));
  }
  // Changes the automation from the host's side, without any edit by the plug-in.
  void Record(float value) {
    const std::lock_guard lock(s_mutex);
    s_recorded = value;
  }

 private:
  static std::optional<float> GetRecorded() {
    const std::lock_guard lock(s_mutex);
    return s_isTouched ? std::nullopt : s_recorded;
  }
  static intptr_t Answer(vst2::Effect*, int32_t opcode, int32_t, intptr_t, void* data, float value) {
    const std::lock_guard lock(s_mutex);
    switch (opcode) {
      case vst2::HostVersion: return vst2::kVersion;
      case vst2::HostGetVendor: std::strcpy(static_cast<char*>(data), "Linux Audio Systems"); return 1;
      case vst2::HostBeginEdit: s_isTouched = true; return 1;
      case vst2::HostEndEdit: s_isTouched = false; return 1;
      case vst2::HostAutomate:
        // A value that arrives outside of an edit is lost, and the next block brings the old one
        // back.
        if (s_isTouched) s_recorded = value;
        return 0;
      default: return 0;
    }
  }

  static inline std::mutex s_mutex;
  static inline std::optional<float> s_recorded;
  static inline bool s_isTouched = false;

  TestPlugin* m_plugin;
  std::vector<double>* m_values;
  std::unique_ptr<MAudioPluginVSTAdapter> m_adapter;
};

TEST_F(ArdourTest, RepeatsItsAutomationUntilItHearsOfAChange) {
  // The parameter starts at 0.5, and each value differs from the one before, so none can pass by
  // having been there already.
  for (const double value : {1.0, 0.0}) {
    Edit(value);
    EXPECT_EQ(RunBlocks(), value);
  }
  for (const double value : {1.0, 0.0}) {
    LoadSlot(value);
    EXPECT_EQ(RunBlocks(), value);
  }
  // The plug-in itself sent a 1 before. After the blocks that have passed, it must take this one
  // as the host's wish and not as an echo.
  Record(1);
  EXPECT_EQ(RunBlocks(), 1) << "undone in the host";
}

}  // namespace
