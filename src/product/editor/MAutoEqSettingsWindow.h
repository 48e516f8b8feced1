// The modal window in which the user sets how the automatic equalization fits its bands. Every change takes effect at
// once, and "Cancel" undoes none. The core outlives it.
#pragma once

#include "dsp/editor/MEnvelopeCopy.h"
#include "gui/controls/MWindow.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MEnvelopeEditorControl;
class PirrovantCore;

class MAutoEqSettingsWindow final : public MWindow {
 public:
  MAutoEqSettingsWindow(PirrovantCore& core, MValueControlKind controlKind);
  ~MAutoEqSettingsWindow() override;

  // It follows what is loaded while it is open.
  void OnTimer() override;

 private:
  void AddValues(MValueControlKind kind);
  void AddFittingOptions();
  void AddTransformation();
  template <class Value>
  void BindValue(MControlValue& control, Value& setting, const char* help);

  PirrovantCore& m_core;
  MBindings m_bindings;
  MEnvelopeCopy m_transformation;
  MEnvelopeEditorControl* m_transformationEditor = nullptr;
};
