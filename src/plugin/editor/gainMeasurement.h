// Measuring the gain that makes the output as loud as the input takes seconds, in which the host must play. The user
// watches a progress window meanwhile.
#pragma once

#include <cstdint>
#include <functional>

class MAudioPlugin;
class MControl;

// Lets a tenth of a second pass, with the windows alive. False when the user has cancelled, or the editor is gone.
using MMeasurementWait = std::function<bool()>;

// `work` makes that many measurements (see MAudioPlugin::MeasureOutputGain). The owner may be gone when this returns.
void ShowGainMeasurement(MControl& owner, int32_t measurements,
                         const std::function<void(const MMeasurementWait&)>& work);

// The button "Set" beside the gain compensation's switch.
void ComputeOutputGainByAGC(MAudioPlugin& plugin, MControl& owner);
