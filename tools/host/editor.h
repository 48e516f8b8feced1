// Shows an effect's editor, while a sound loops through the effect in real time. Nothing is heard.
#pragma once

#include <string>

#include "Effect.h"
#include "wav.h"

// Returns when the user closes the window; with a path, as soon as a picture of the editor at work has been written.
void ShowEditor(Effect& effect, const Wav& sound, const std::string& picturePath);
