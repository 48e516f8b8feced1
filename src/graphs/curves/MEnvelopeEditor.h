// A modal window that edits an envelope in place, so that every change is heard at once; "Cancel" puts the old one
// back, unless another state was loaded meanwhile. Its changeEvent follows every change but that last one: whoever
// shows it brings itself up to date afterwards.
#pragma once

#include "core/threading/MSameState.h"
#include "graphs/curves/MEnvelopeView.h"
#include "gui/controls/MWindow.h"

class MEnvelopeEditor : public MWindow {
 public:
  // The envelope must live as long as the window is open. The lock is null when no other thread reads it.
  MEnvelopeEditor(const MString& name, const MString& caption, MEnvelope& envelope, MSynchronizer* lock,
                  const MSameState& same);

 private:
  void OnCancel();

  const MSameState m_same;
  MEnvelope m_backup;
  MEnvelopeView m_view;
};
