#pragma once

// Gives the colour editor and the style windows their presets; see widgets/colors/swatchPresets.h.
void InstallSwatchPresetBar();
