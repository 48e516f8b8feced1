// The panel "MIDI reset": which notes restart a modulator's oscillator, and at what phase. Every edit goes straight to
// the processor. Without a parent it is a window of its own.
#pragma once

#include "gui/controls/MPanel.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MMIDIResetProcessor;

class MMIDIResetProcessorEditor final : public MPanel {
 public:
  // The processor must outlive the panel, and is changed under the lock, which may be null.
  MMIDIResetProcessorEditor(MControl* parentControl, const MString& panelName, MMIDIResetProcessor& reset,
                            MSynchronizer* lock, MValueControlKind kind);

  void Actualise() override { m_bindings.Refresh(); }

 private:
  void AddEnableButton(MMIDIResetProcessor& reset);
  void AddCheckBoxes(MMIDIResetProcessor& reset);
  void AddValues(MMIDIResetProcessor& reset, MValueControlKind kind);

  MBindings m_bindings;
};
