// The window in which the user draws a row of steps. It edits them in place, and posts its changeEvent after every
// change; "Cancel" puts the old ones back, unless another state was loaded meanwhile. The steps of a generator also
// have shapes, and are shown as its wave.
//
// What it edits must live as long as it is open. Window thread only.
#pragma once

#include <functional>
#include <vector>

#include "core/threading/MSameState.h"
#include "dsp/curves/MStepSequence.h"
#include "graphs/axes/axisRenderers.h"
#include "gui/controls/MWindow.h"
#include "presets/MPresetManager.h"
#include "widgets/values/MBindings.h"

class MGraphEditor;
class MSynchronizer;
class MSignalGenerator;

class MStepSequencerEditor : public MWindow {
 public:
  struct Scale {
    double min = -1, max = 1;
    double base = 0;                                 // bars start here, and the right button puts them back to it
    std::function<MString(double value)> text = {};  // without it, values are percents
  };

  // Plain steps that no other thread reads.
  MStepSequencerEditor(const MString& name, const MString& caption, MStepSequence& steps, const Scale& scale);
  MStepSequencerEditor(const MString& name, const MString& caption, MSignalGenerator& generator);
  ~MStepSequencerEditor() override;

  // Posted with the index of a step that the user has drawn.
  MEvent<MOnItemParams<int32_t>> stepChanged;
  MEvent<MOnItemParams<int32_t>> stepTypeChanged;

  MPresetManagerT<MStepSequencerEditor> presets{*this, "MStepSequence"};
  void StorePreset(MXMLItem& preset);
  bool LoadPreset(MXMLItem& preset);

  // Shows what others have changed.
  void Actualise() override;

 private:
  class Graph;
  static constexpr int32_t kNoType = -1;

  MStepSequencerEditor(const MString& name, const MString& caption, MStepSequence& steps, const Scale& scale,
                       MSignalGenerator* generator);
  void AddTypeButtons();
  void AddRandomButtons();

  MStepSequence CopySteps() const;
  void Edit(const std::function<void()>& change);
  void OnChanged();
  void OnCancel();
  void UpdateBase(bool baseLowest);

  MStepSequence& m_steps;
  MSynchronizer* const m_lock;
  const bool m_hasTypes;
  const MSameState m_same;
  const MStepSequence m_saved;
  MBindings m_bindings;

  std::unique_ptr<Graph> m_graph;
  MGraphEditor* m_graphEditor = nullptr;
  MAxisRendererIntegers m_stepLabels{0, 1, 1};
  int32_t m_shownCount = 0;
  MAxisRendererPercents m_percentAxis{0, 100, 20};
  MAxisRendererList m_textAxis;

  MCaptionButton* m_baseButton = nullptr;
  int32_t m_currentType = kNoType;  // given to every step that is drawn
};
