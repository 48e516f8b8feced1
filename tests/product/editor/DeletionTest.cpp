// The host deletes the plug-in on a thread of its own, while events of the plug-in wait for the window thread.
#include <future>

#include "core/events/PostToUI.h"
#include "gui/system/MWindows.h"
#include "platform/windows/messages.h"
#include "platform/windows/windowThread.h"
#include "support/ProductEditorTest.h"

namespace {

using Deletion = WindowTest;

TEST_F(Deletion, NoPostedEventMeetsAPlugInThatIsHalfGone) {
  const MModuleUse module;
  for (const bool hasEditor : {false, true}) {
    auto plugin = std::make_unique<MVantorelPluginWithEditor>();
    plugin->Initialize("Tessivar", "Vantorel", PluginEntry<OmbrellEffectWithEditor>, 750, 600);
    ASSERT_TRUE(!hasEditor || plugin->CreateEditor());

    // The handler goes with the plug-in, and tells on which thread.
    bool isGone = false;
    std::shared_ptr<void> witness(nullptr, [&](void*) {
      EXPECT_TRUE(IsWindowThread()) << "a handler may be running meanwhile";
      isGone = true;
    });
    MEventTarget listener;
    auto& event = plugin->presets.presetChanged;
    event.Connect(&listener, [&, witness = std::move(witness)] { EXPECT_FALSE(isGone); });
    ASSERT_TRUE(PostToUI(event, {}));

    auto host = std::async(std::launch::async, [&] { plugin.reset(); });
    GetBackend().onIdle = [&] {
      if (host.wait_for(std::chrono::milliseconds(1)) == std::future_status::ready) PostQuitMessage();
      return true;
    };
    g_Windows->GetWindowSystem().RunMainLoop();
    GetBackend().onIdle = nullptr;
    EXPECT_TRUE(isGone);
  }
}

}  // namespace
