/*
 * Keeps the window manager's whole life inside the function that the window thread runs, and lets
 * other threads reach it through RunOnWindowThread and g_Windows.
 */
#include "gui/system/windowManagerThread.h"

#include "core/threading/MThread.h"
#include "graphics/text/fontEngine.h"
#include "gui/controls/MControl.h"
#include "gui/style/MStyle.h"
#include "gui/system/MWindows.h"
#include "platform/windows/windowThread.h"

bool StartWindowManager(MModuleData* module, const std::function<std::unique_ptr<MStyle>()>& makeStyle) {
  const bool hasThread = StartWindowThread([module, makeStyle] {
    StartFontEngine();
    {
      // The inner block destroys the window manager before EndFontEngine runs.
      const MWindows windows(module, makeStyle ? makeStyle() : nullptr);
      windows.GetWindowSystem().RunMainLoop();
    }
    EndFontEngine();
  });
  bool isThere = false;
  // A window thread alone isn't enough, so g_Windows is looked up on that thread.
  if (!hasThread || !RunOnWindowThread([&] { isThere = g_Windows != nullptr; })) return false;
  StopWindowThreadFirstAtExit();
  return isThere;
}

void StopWindowManager() { StopWindowThread(); }

// Cancels again every millisecond while loops are still ending. The window thread makes one pass
// only: by waiting it would hold up the very handlers that have to return.
bool LeaveModalLoops(MControl& editor) {
  using Left = MWindowSystem::LoopsLeft;
  Left left = Left::None;
  const auto cancel = [&] { left = g_Windows ? g_Windows->GetWindowSystem().CancelLoopsOf(editor) : Left::None; };
  while (RunOnWindowThread(cancel) && left == Left::Ending && !IsWindowThread()) SleepMilliseconds(1);
  return left != Left::HeldUp;
}
