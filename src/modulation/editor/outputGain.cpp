/*
 * Measures the gain for the present settings, for each bank or for each preset, and shows the
 * progress. The first two go through Measure, which hands a waiting function to the work and turns
 * a failure into a message; the presets have a loop of their own. Waiting handles window messages,
 * so the plug-in may be deleted or other settings loaded meanwhile. That is why the life of the
 * plug-in is watched through a weak pointer, and the loads through MSameState.
 */
#include "modulation/editor/outputGain.h"

#include "core/text/Translate.h"
#include "core/threading/MThread.h"
#include "gui/system/MWindows.h"
#include "modulation/adapter/MAudioEffectPluginToAudioPluginAdapter.h"
#include "plugin/MToldChanges.h"
#include "widgets/dialogs/MProgressWindow.h"

namespace {

constexpr char kNoGain[] =
    "No sound comes in, so the output gain can't be measured. Please start the playback in your host and try again.";
constexpr char kNoLevels[] =
    "No sound comes in, so the presets can't be levelled. Please start the playback in your host and try again.";
constexpr char kBypassed[] =
    "The plug-in is bypassed, so nothing can be measured. Please switch the bypass off and try again.";
constexpr char kNoTarget[] =
    "The output gain isn't among the parameters of this multiparameter. Please add it, tick it, and try again.";
constexpr char kOtherSettings[] = "Other settings have been loaded meanwhile, so nothing was changed.";

// Translates the reason itself, so callers pass the plain text.
[[noreturn]] void Fail(const char* reason) { throw MException("", Translate(reason), MExceptionGeneral); }

// False when the window has been closed.
bool Wait(MProgressWindow& progress, int32_t milliseconds) {
  constexpr int32_t kStepMs = 20;
  // Sleeps in short steps and handles messages after each, so that the window reacts and its
  // closing is noticed soon. A wait of 100 ms takes five rounds; with a closed window there are
  // none.
  for (int32_t waited = 0; waited < milliseconds && progress.flags.visible; waited += kStepMs) {
    SleepMilliseconds(kStepMs);
    progress.ProcessMessages();
  }
  return progress.flags.visible;
}

// The user may have to start the host's playback meanwhile.
void ShowBesideHost(MProgressWindow& progress) {
  progress.flags.closeOnFocusLoss = false;
  progress.Show();
}

// The work makes that many measurements, with a function that waits for one step of them, and answers whether they have
// succeeded. They also fail when the user has had enough, or the plug-in is gone.
template <class Work>
void Measure(MAudioPlugin& plugin, MControl& editor, int32_t measurements, Work work) {
  constexpr int32_t kStepMs = 100;
  if (plugin.isBypassed) Fail(kBypassed);
  // Has to be taken before the first message is handled, as the plug-in itself can't be asked once
  // it is gone.
  const std::weak_ptr<void> life = plugin.GetLife();
  const MSameState same(&plugin.stateLoads);
  bool isDone, isStopped = false;
  {
    const MGlobalCursorGuard busy(MStdCursor::Wait);
    // One unit stands for one step of waiting, as the function below advances by 1 at each call.
    // The maximum is thus the steps of one measurement times the number of measurements.
    MProgressWindow progress(
        &editor, Translate("Computing optimal output gain using AGC"),
        {.maximum = 1.0 * measurements * MAudioPlugin::kGainMeasurementSteps, .cancelButton = false});
    ShowBesideHost(progress);
    isDone = work([&] {
      // An exception from the window or its messages doesn't pass through the work. It counts as a
      // stop, and the work is told so by false.
      try {
        progress.Advance(1);
        isStopped = !Wait(progress, kStepMs);
      } catch (const MException&) {
        isStopped = true;
      }
      return !isStopped;
    });
  }
  // Success, a stop by the user and the end of the plug-in all leave without a message. The test
  // of the life has to come before the next line, which reads the plug-in.
  if (isDone || isStopped || life.expired()) return;
  Fail(!same ? kOtherSettings : plugin.isBypassed ? kBypassed : kNoGain);
}

}  // namespace

void SetOutputGainByAGC(MAudioPlugin& plugin, MControl& editor) {
  Measure(plugin, editor, 1, [&](const auto& wait) { return plugin.ComputeOutputGainByAGC(wait); });
}

void LevelAllBanks(MAudioEffectPluginToAudioPluginAdapter& plugin, MMultiParameter& multiParameter, MControl& editor) {
  const int32_t gain = plugin.GetGainIndex();
  if (!multiParameter.Drives(gain)) Fail(kNoTarget);
  const MSameState same(&plugin.stateLoads);
  const int32_t count = multiParameter.bankCount;
  // Kept so that the multiparameter can be put back there after the banks have been gone through.
  const double position = multiParameter.value.GetValue();
  const std::weak_ptr<void> life = plugin.GetLife();
  Measure(plugin, editor, count, [&](const auto& wait) {
    bool isDone = true;
    for (int32_t bank = 0; bank < count && isDone; ++bank) {
      multiParameter.LoadBank(bank);
      isDone = plugin.ComputeOutputGainByAGC(wait);
      // The measurement has handled messages, so the plug-in may be gone. This has to be tested
      // before the step, which uses it.
      if (life.expired()) return false;
      const MUserStep step(plugin);
      // Stored only if the measurement has succeeded and the settings are still the same. A
      // failure ends the loop, but the banks before it keep their new gain.
      if (isDone && same) multiParameter.CaptureBankValue(bank, gain);
    }
    const MToldChanges changes(plugin);  // the host has heard of the banks
    const MUserStep step(plugin);
    // The old position belongs to the old settings, so it isn't restored into others.
    if (!same) return false;
    multiParameter.value.SetValue(position);
    multiParameter.Apply(false);
    return isDone;
  });
}

void LevelAllPresets(MAudioEffectPluginToAudioPluginAdapter& plugin, MControl& editor) {
  constexpr int32_t kMeasuringSeconds = 5;
  if (plugin.isBypassed) Fail(kBypassed);
  // The host may delete the plug-in meanwhile.
  struct Measurement {
    // Runs on every way out, including the exceptions that Fail throws, but leaves a deleted
    // plug-in alone.
    ~Measurement() {
      if (!life.expired()) plugin.MeasureGainOver(0);
    }
    MAudioEffectPluginToAudioPluginAdapter& plugin;
    std::weak_ptr<void> life = plugin.GetLife();
  } const measurement{plugin};
  const int32_t count = plugin.BeginLevelingPresets();
  // The position is the index of the preset, so ten presets give a maximum of 9. Without presets,
  // count - 1 would be negative, hence the lower bound of 0.
  MProgressWindow progress(&editor, Translate("Processing presets"), {.maximum = std::max(count - 1.0, 0.0)});
  ShowBesideHost(progress);
  MSameState same(&plugin.stateLoads);
  for (int32_t i = 0; i < count; ++i) {
    if (!same) Fail(kOtherSettings);
    // What ends here isn't stored: neither half a measurement, nor one of silence.
    plugin.LevelPreset(i, [&] {
      // Taken anew for each preset, so that what has been loaded up to here doesn't count as other
      // settings.
      same = MSameState(&plugin.stateLoads);
      // Tests after each second, so that closing the window, a load or a silent second ends the
      // measurement without waiting for the rest.
      for (int32_t second = 0; second < kMeasuringSeconds; ++second) {
        if (!Wait(progress, 1000)) Fail("Processing has been cancelled.");
        if (!same) Fail(kOtherSettings);
        if (!plugin.TakeIsHeard()) Fail(plugin.isBypassed ? kBypassed : kNoLevels);
      }
    });
    progress.SetPosition(i, 0);
  }
}
