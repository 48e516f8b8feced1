// A host that sets a value once, as its controls and many a point of its automation do, and takes it for set.
#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <thread>

#include "plugin/MToldChanges.h"
#include "plugin/TestPlugin.h"
#include "plugin/vst2/MAudioPluginVSTAdapter.h"
#include "support/Eventually.h"

namespace {

class SingleValues : public testing::Test {
 protected:
  SingleValues() {
    auto plugin = std::make_unique<TestPlugin>();
    m_plugin = plugin.get();
    m_values = &plugin->Add({0, 0})->values;
    m_adapter = std::make_unique<MAudioPluginVSTAdapter>(Answer, std::move(plugin));
  }

  void Set(float value, int parameter = 0) {
    m_adapter->GetEffect()->setParameter(m_adapter->GetEffect(), parameter, value);
  }
  void Edit(double value) {
    {
      const MLockGuard processing(&m_plugin->processingLock);
      m_values->at(0) = value;
      m_plugin->KeepEdit(0);
    }
    m_plugin->SendAutomation(0, value);
    AwaitHeard(value);
    std::this_thread::sleep_for(std::chrono::milliseconds(210));  // until no echo is expected any more
  }
  void AwaitHeard(double value) {
    EXPECT_TRUE(Eventually([&] { return s_heard == value; }));
    s_heard = NAN;
  }

  TestPlugin* m_plugin;
  std::vector<double>* m_values;
  std::unique_ptr<MAudioPluginVSTAdapter> m_adapter;

 private:
  static intptr_t Answer(vst2::Effect*, int32_t opcode, int32_t, intptr_t, void*, float value) {
    if (opcode == vst2::HostAutomate) s_heard = value;
    return opcode == vst2::HostVersion ? vst2::kVersion : 0;
  }

  static inline std::atomic<float> s_heard = NAN;
};

TEST_F(SingleValues, PassWhileTheUserChangesSomethingElse) {
  Edit(1);
  Edit(0);
  for (const char* knows : {"has heard", "has set"}) {
    {
      const MToldChanges changes(*m_plugin);
      Set(1);
    }
    EXPECT_EQ(m_values->at(0), 1) << "which the host " << knows << " before";
    Edit(0);
  }
}

TEST_F(SingleValues, AreOlderThanWhatIsBeingLoaded) {
  Set(1);
  {
    const MToldChanges changes(*m_plugin);
    const MLockGuard processing(&m_plugin->processingLock);
    Set(1);
    m_plugin->LoadParameter(0, 0.5);
    Set(1);
  }
  EXPECT_EQ(m_values->at(0), 0.5);
}

// Its song may go to another slot, and set there what it has set the last time.
TEST_F(SingleValues, PassAsSoonAsTheHostKnowsWhatWasLoaded) {
  Set(1);
  {
    const MToldChanges changes(*m_plugin);
    m_plugin->LoadParameter(0, 0.25);
  }
  AwaitHeard(0.25);
  Set(1);
  EXPECT_EQ(m_values->at(0), 1);
}

// Its audio thread plays automation while its own controls set others.
TEST_F(SingleValues, PassWhileAnotherThreadSetsOthers) {
  std::atomic<bool> isOver = false;
  std::thread automation([&] {
    for (float value = 0; !isOver; value = 1 - value) Set(value, 1);
  });
  int lost = 0;
  for (int i = 0; i < 30'000; ++i) {
    m_plugin->SetParameter(0, 0, false);
    Set(1);
    lost += m_plugin->GetBaseValue(0) != 1;
  }
  isOver = true;
  automation.join();
  EXPECT_EQ(lost, 0);
}

}  // namespace
