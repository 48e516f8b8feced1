// The graph of an envelope, with percent axes and presets, for a place in another window. It edits its owner's
// envelope in place, under the owner's lock:
//
//   auto& shape = panel.AddClient<MEnvelopeEditorControl>("Shape", &target.shape, &lock);
//   shape.changeEvent.Connect(this, [this] { UpdateShape(); });      posted after every change, without the lock
//
// The preset buttons stand in its caption, which shows once it has a text. It takes no part in its window's saved
// state. Window thread only.
#pragma once

#include <memory>

#include "gui/controls/MControl.h"

class MEnvelope;
class MEnvelopeGraph;
class MEnvelopeView;
class MGraphEditor;
class MSynchronizer;

class MEnvelopeEditorControl : public MControl {
 public:
  // The axes are those of this first envelope for good. The lock is null when no other thread reads the envelope.
  MEnvelopeEditorControl(MControl* parent, const MString& name, MEnvelope* envelope, MSynchronizer* lock);
  ~MEnvelopeEditorControl() override;

  // The envelope must live until it is replaced. Without one the control is disabled.
  void SetEnvelope(MEnvelope* envelope);

  // For the limits of the point count, the texts beside the mouse, and other axes.
  MEnvelopeGraph& GetGraph();
  MGraphEditor& GetGraphEditor();

  void Actualise() override;

 private:
  std::unique_ptr<MEnvelopeView> m_view;
};
