#include <gtest/gtest.h>

#include <thread>

#include "core/events/PostToUI.h"
#include "plugin/TestPlugin.h"

namespace {

// This thread stands in for the user interface's.
TEST(AutomationUpdateRequestThread, HasTheEditorUpdatedOnTheUserInterfaceThread) {
  static std::atomic<int> wakes;
  wakes = 0;
  TestPlugin plugin;
  TestAdapter* adapter = plugin.Add({0});
  plugin.StartEditorUpdates();
  plugin.NeedUpdateEditor(adapter);  // waits for the window system
  g_WakeWindowSystem = [] { ++wakes; };

  std::atomic<bool> isOver = false;
  std::thread audio([&] {
    while (!isOver) plugin.NeedUpdateEditor(adapter);
  });
  while (wakes < 2) std::this_thread::yield();
  isOver = true;
  audio.join();
  EXPECT_EQ(adapter->editorUpdates, 0);
  g_EventProcessor.ExecuteEvents();
  EXPECT_EQ(adapter->editorUpdates, 1);

  plugin.ClearAutomationAdapters();
  g_EventProcessor.ExecuteEvents();  // what is still queued finds nothing
  g_WakeWindowSystem = nullptr;
}

}  // namespace
