// The graph of a modulator's side-chain equalizer, with its six bands:
//
//   panel.AddClient<MEqEditor>("EqEditor", sideChain.equalizer, controlKind);
//
// It edits the equalizer in place, under the equalizer's lock, and has it update its filters. Call Actualise when other
// settings were loaded.
#pragma once

#include "dsp/editor/equalizer/MEqualizerGraphs.h"
#include "graphs/MGraphEditor.h"

class MEqEditor final : public MGraphEditor {
 public:
  // The kind is that of the controls in the bands' windows.
  MEqEditor(MControl* parentControl, const MString& editorName, MEqualizerProcessor& equalizer, MValueControlKind kind)
      : MGraphEditor(parentControl, editorName), graphs(*this, equalizer, {.controlKind = kind}) {}

  void Actualise() override { graphs.Reload(); }

  MEqualizerGraphs<MEqualizerProcessor> graphs;
};
