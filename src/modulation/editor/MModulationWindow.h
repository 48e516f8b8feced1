// A window that shows a modulator, a multiparameter or the MIDI settings, and edits them while they run: there is no
// cancelling. The host and presets change the same settings, so its controls hold copies (see MBindings) and never a
// pointer to a target.
#pragma once

#include "gui/controls/MWindow.h"

class MModulationWindow : public MWindow {
 public:
  MModulationWindow(const MString& windowName, const MString& title) : MWindow(nullptr, windowName, title) {
    SaveOnlyPlacement();
  }

  // Shows everything anew: anything may be different now. Actualise only fetches the values, and is called often.
  virtual void Refresh() = 0;

 protected:
  // See MEffectEditor::LoadDocumentation.
  void LoadHelp(const MString& section, const char* builtIn);
};
