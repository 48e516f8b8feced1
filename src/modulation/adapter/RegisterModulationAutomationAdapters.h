// Publishes the settings of everything that moves parameters: the host has them behind the effect's own, in an order
// that never changes, because hosts store the numbers. RebuildParameterIndex follows.
#pragma once

class MMIDIControl;
class MModulation;
class MModulationOwner;
class MPresetSwitch;

void RegisterModulationAutomationAdapters(MModulationOwner& owner, MModulation& modulation, MMIDIControl& midi,
                                          MPresetSwitch& presets);
