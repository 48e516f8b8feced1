// The menu behind the caption's "Settings", and what its entries do.
#pragma once

#include <memory>

#include "product/MVantorelAudioEffectPlugin.h"

class MMenu;

std::unique_ptr<MMenu> MakeMainMenu(MVantorelAudioEffectPlugin::MCustomEditor& editor);
// Takes the value of an entry. What goes wrong is thrown.
void OnMainMenuCommand(MVantorelAudioEffectPlugin::MCustomEditor& editor, int32_t command);
