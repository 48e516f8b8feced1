// What the button "Set" does: measures while the host plays, behind a progress window, and sets the output gain so that
// the output is as loud as the input. Both keep the windows alive, and end early when the host closes the editor.
#pragma once

class MAudioEffectPluginToAudioPluginAdapter;
class MAudioPlugin;
class MControl;

void SetOutputGainByAGC(MAudioPlugin& plugin, MControl& editor);
// The same for every preset of the library, which is stored again. Throws what goes wrong, and when it is cancelled.
void LevelAllPresets(MAudioEffectPluginToAudioPluginAdapter& plugin, MControl& editor);
