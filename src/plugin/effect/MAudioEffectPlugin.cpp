/*
 * Maps the numbered audio commands to the effect's virtual methods and applies gains that glide
 * within a block. Commands not listed here go on to MPlugin::Dispatch. ApplyGain asks the
 * parameters for their movement over the block and turns it into a straight line of factors for
 * the channels.
 */
#include "plugin/effect/MAudioEffectPlugin.h"

#include <cmath>

#include "dsp/simd/vectors.h"

intptr_t MAudioEffectPlugin::Dispatch(int32_t command, const MPluginArguments& arguments) {
  switch (command) {
    case PluginInitProcessing: {
      const auto* sampleRate = arguments.GetPointer<double>(1);
      if (!sampleRate) return -1;
      const int32_t result = InitProcessing(static_cast<int32_t>(arguments.GetValue(0)), *sampleRate);
      // Runs after InitProcessing, so that it can rely on what that set up. SettleParameters then
      // lets the first block start on the present values.
      Actualise();
      SettleParameters();
      InitAnalysis();
      return result;
    }
    case PluginProcess:
      Process(arguments.GetPointer<MHostTimeRecord>(0), arguments.GetPointer<float*>(1),
              arguments.GetPointer<float*>(2), static_cast<int32_t>(arguments.GetValue(3)));
      return 0;
    case PluginReserved102: return 0;
    case PluginGetProcessingLatency: return GetProcessingLatency();
    case PluginCommand104: Command104(static_cast<int32_t>(arguments.GetValue(0))); return 0;
    case PluginGetTailSize: return GetTailSize();
    case PluginProcessUpdate: ProcessUpdate(); return 0;
    case PluginInitProcessingGUI: InitProcessingGUI(); return 0;
    default: return MPlugin::Dispatch(command, arguments);
  }
}

void MAudioEffectPlugin::ApplyGain(MPluginParameter& gain, float* const* inputs, float* const* outputs,
                                   int32_t channels, int32_t count, MPluginParameter* share) {
  if (count < 1) return;
  double decibels, change, part = 1, partChange = 0;
  bool isMoving = gain.GetRamp(count, &decibels, &change);
  // Both ramps have to advance in each block, so this call mustn't be short-circuited. With -12 dB
  // and a share of 0.5 the factor stands for -6 dB, about 0.5.
  if (share) isMoving |= share->GetRamp(count, &part, &partChange);
  // The factor moves in a straight line, not the decibels.
  const double factor = std::pow(10.0, decibels * part * 0.05);
  const double last = isMoving ? std::pow(10.0, (decibels + change) * (part + partChange) * 0.05) : factor;
  const double step = (last - factor) / count;
  for (int32_t i = 0; i < channels; ++i) {
    // A factor of 1 can be skipped only in place; separate buffers still need the copy.
    if (inputs[i] == outputs[i] && factor == 1 && step == 0) continue;
    MultiplyByRamp(outputs[i], inputs[i], count, static_cast<float>(factor), static_cast<float>(step));
  }
}
