/*
 * Runs gain measurements on the calling thread while a progress window is open and messages are
 * still served. The work calls the wait function between its steps and learns from a false answer
 * that it should stop.
 */
#include "plugin/editor/gainMeasurement.h"

#include "core/MException.h"
#include "core/text/Translate.h"
#include "core/threading/MThread.h"
#include "gui/system/MWindows.h"
#include "plugin/MAudioPlugin.h"
#include "widgets/dialogs/MProgressWindow.h"

void ShowGainMeasurement(MControl& owner, int32_t measurements,
                         const std::function<void(const MMeasurementWait&)>& work) {
  // A step is taken in parts, so that the editor's meters and graphs move on.
  constexpr int32_t kParts = 5, kPartMs = 20;
  const MLifeGuard alive(owner);
  const MGlobalCursorGuard busy(MStdCursor::Wait);
  MProgressWindow progress(&owner, Translate("Computing optimal output gain using AGC"),
                           {.maximum = 1.0 * measurements * MAudioPlugin::kGainMeasurementSteps});
  progress.Show();
  work([&] {
    // Five parts of 20 ms make a step of 100 ms and move the bar by 1, so its maximum is the
    // number of steps in all measurements.
    for (int32_t part = 0; part < kParts; ++part) {
      try {
        progress.Advance(1.0 / kParts);
      } catch (const MException&) {
        return false;
      }
      progress.ProcessMessages();
      // The messages may have closed the editor. `alive` is asked first, because the owner can't
      // be read once it is gone.
      if (!alive || !owner.root->flags.windowShown) return false;
      SleepMilliseconds(kPartMs);
    }
    return true;
  });
}

void ComputeOutputGainByAGC(MAudioPlugin& plugin, MControl& owner) {
  if (plugin.automaticGainCompensation) {
    plugin.ApplyMeasuredGain();
  } else {
    ShowGainMeasurement(owner, 1, [&](const MMeasurementWait& wait) { plugin.MeasureOutputGain(wait); });
  }
}
