// The maker's plug-in as hosts get it: with an editor, and with the window manager and the style that this needs.
#pragma once

#include "product/MVantorelAudioEffectPlugin.h"

class MVantorelPluginWithEditor final : public MVantorelAudioEffectPlugin {
 public:
  MVantorelPluginWithEditor();
  ~MVantorelPluginWithEditor() override;

  bool HasEditor() const override { return true; }
  bool CreateEditor() override;
  // Waits until no dialog stands in the editor's code.
  void DestroyEditor() override;

  // Null without one. Window thread.
  MCustomEditor* GetEditorControl() const { return m_editorControl.get(); }

 private:
  static bool InitializeMWindows();
  void CreateEditorControl();

  std::unique_ptr<MCustomEditor> m_editorControl;
};
