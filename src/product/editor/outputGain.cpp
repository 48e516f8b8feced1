/*
 * Runs the output gain measurements while keeping the windows responsive. The plugin does the
 * measuring and calls back into the lambdas here, which pass the time in Wait: it sleeps in short
 * steps and processes window messages in between. Closing the progress window ends either job, by
 * a false answer in one and by an exception in the other.
 */
#include "product/editor/outputGain.h"

#include "core/text/Translate.h"
#include "core/threading/MThread.h"
#include "gui/system/MWindows.h"
#include "modulation/adapter/MAudioEffectPluginToAudioPluginAdapter.h"
#include "widgets/dialogs/MProgressWindow.h"

namespace {

// False when the window has been closed.
bool Wait(MProgressWindow& progress, int32_t milliseconds) {
  // The time is passed in whole steps: 100 ms take 5 rounds, 110 ms would take 6. Processing the
  // messages comes on top, so the wait is a minimum.
  constexpr int32_t kStepMs = 20;
  for (int32_t waited = 0; waited < milliseconds && progress.flags.visible; waited += kStepMs) {
    SleepMilliseconds(kStepMs);
    progress.ProcessMessages();
  }
  // Read again after the loop, so that a window closed during the last round counts too.
  return progress.flags.visible;
}

// The user may have to start the host's playback meanwhile.
void ShowBesideHost(MProgressWindow& progress) {
  progress.flags.closeOnFocusLoss = false;
  progress.Show();
}

}  // namespace

void SetOutputGainByAGC(MAudioPlugin& plugin, MControl& editor) {
  constexpr int32_t kSteps = 40, kStepMs = 100;
  const MGlobalCursorGuard busy(MStdCursor::Wait);
  MProgressWindow progress(&editor, Translate("Computing optimal output gain using AGC"),
                           {.maximum = kSteps, .cancelButton = false});
  bool isShown = false;  // a compensation that runs has measured already
  plugin.ComputeOutputGainByAGC([&] {
    try {
      // Only the first call shows the window. That must happen before Wait, which gives up as soon
      // as the window isn't visible.
      if (!std::exchange(isShown, true)) ShowBesideHost(progress);
      progress.Advance(1);
      return Wait(progress, kStepMs);
    } catch (const MException&) {
      // An error raised in the callback gives the same answer as a closed window, instead of
      // passing through the plugin's computation.
      return false;
    }
  });
}

void LevelAllPresets(MAudioEffectPluginToAudioPluginAdapter& plugin, MControl& editor) {
  constexpr int32_t kMeasuringMs = 5000;
  const int32_t count = plugin.BeginLevelingPresets();
  // Positions count from 0, so 40 presets need a maximum of 39 for the last one to fill the bar.
  // With no presets the maximum is held at 0 instead of -1, and the loop below doesn't run.
  MProgressWindow progress(&editor, Translate("Processing presets"), {.maximum = std::max(count - 1.0, 0.0)});
  ShowBesideHost(progress);
  for (int32_t i = 0; i < count; ++i) {
    // The callback spends 5000 ms, or 250 rounds of Wait, on each preset. Its exception leaves
    // LevelPreset and this loop alike, so the remaining presets aren't begun.
    plugin.LevelPreset(i, [&] {
      // Half a measurement must not be stored.
      if (!Wait(progress, kMeasuringMs))
        throw MException("", Translate("Processing has been cancelled."), MExceptionGeneral);
    });
    progress.SetPosition(i, 0);
  }
}
