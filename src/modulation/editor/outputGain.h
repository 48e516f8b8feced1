// What the button "Set" does: measures while the host plays, behind a progress window, and sets the output gain so that
// the output is as loud as the input. All keep the windows alive, and end early when the host closes the editor. They
// throw when there is nothing to measure, and when other settings are loaded meanwhile; those stay as they are.
#pragma once

class MAudioEffectPluginToAudioPluginAdapter;
class MAudioPlugin;
class MControl;
class MMultiParameter;

void SetOutputGainByAGC(MAudioPlugin& plugin, MControl& editor);
// The same for every bank, which keeps the gain. That has to be one of the targets.
void LevelAllBanks(MAudioEffectPluginToAudioPluginAdapter& plugin, MMultiParameter& multiParameter, MControl& editor);
// The same for every preset of the library, which is stored again. Throws also when it is cancelled.
void LevelAllPresets(MAudioEffectPluginToAudioPluginAdapter& plugin, MControl& editor);
