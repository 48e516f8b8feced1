// The product's effect as hosts get it: with its own controls below the parameters. Window thread.
#pragma once

#include "product/OmbrellAudioEffectPlugin.h"

class MOmbrellEditor;

class OmbrellEffectWithEditor final : public OmbrellAudioEffectPlugin {
 public:
  // The parent owns the controls, and deletes them after the second call.
  void CreateEditor(MControl* parent) override;
  void DestroyEditor(MControl* parent) override;

  void SetEditorOpened(bool opened) override;
  void ProcessUpdate() override;
  void InitProcessingGUI() override;

 private:
  MOmbrellEditor* m_editor = nullptr;
};
