// The editor of the maker's plug-ins: the effect's frame, with the product's title, the two menus in the caption, and
// the bar of upsampling, gain compensation and slots along the bottom.
#pragma once

#include "modulation/editor/MEffectEditor.h"
#include "product/MVantorelAudioEffectPlugin.h"

class MVantorelAudioEffectPlugin::MCustomEditor final : public MEffectEditor {
 public:
  using MEffectEditor::MEffectEditor;
};
