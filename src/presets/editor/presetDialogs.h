// What the preset window, the preset menu and the plug-in's settings ask and show alike. Other code runs while the
// modal ones do.
#pragma once

#include <optional>

#include "gui/content/MContentDataRef.h"
#include "presets/MPresetManager.h"

// Modal. Proposes "Preset " and the number behind `index`. Nothing when the user cancels; for presets without names an
// empty one, unasked.
std::optional<MString> AskNewPresetName(const MPresetManagerBase& manager, int32_t index, MControl* owner);

// As plain text. Nothing for a preset that has no name at all.
std::optional<MContentDataRef> GetPresetNameContent(const MXMLItem& preset);

// ExchangeOnline behind a progress window. Nothing when that was closed, with its editor; the owner may be gone then.
std::optional<int32_t> ExchangePresetsOnline(const MPresetLibrary& library, const MString& url, MControl& owner);
