// The row along the editor's bottom edge: upsampling, gain compensation, the slots A to H, and the clipboard.
#pragma once

#include "gui/controls/MContainer.h"
#include "product/MVantorelAudioEffectPlugin.h"
#include "widgets/values/MBindings.h"

class MHeaderBar final : public MContainer {
 public:
  MHeaderBar(MControl* parentControl, const MString& barName, MVantorelAudioEffectPlugin::MCustomEditor& editor);

 private:
  void AddUpsampling();
  void AddGainCompensation();
  void AddSlots();
  void AddClipboard();
  // The user is shown what the action throws.
  void AddButton(const MString& buttonName, const MContentDataRef& content, const MString& help,
                 void (MHeaderBar::*action)());

  void OnSetAGC();
  void SwitchToPreviousSlot();
  void Morph();
  void CopySettingsToClipboard();
  void PasteSettingsFromClipboard();

  MVantorelAudioEffectPlugin& m_plugin;
  MLayout* m_row;
  MBindings m_bindings;  // the setters take the locks that they need
};
