// Chooses which of the eight channels the channel mode "Surround" processes. Every box acts at once.
#pragma once

#include "product/editor/settings/SettingsWindow.h"
#include "widgets/values/MBindings.h"

class MLayoutGrid;

class MVantorelAudioEffectPlugin::SettingsWindow::SurroundSettingsWindow final : public MWindow {
 public:
  explicit SurroundSettingsWindow(MVantorelAudioEffectPlugin& plugin);

 private:
  void AddChannel(MLayoutGrid& table, int32_t channel, bool& isProcessed);

  MBindings m_bindings;
};
