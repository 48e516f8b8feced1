// The panel of an ADSR: its ten settings and the curve that they make. The pencil in the caption switches to the custom
// shape, whose attack and release the user draws.
//
// It edits under the ADSR's `lock`, and raises its changeEvent after every change. Actualise shows what others have
// changed, and may run at every tick. Window thread only.
#pragma once

#include <memory>

#include "dsp/curves/MADSR.h"
#include "graphs/curves/MEnvelopeGraph.h"
#include "gui/controls/MPanel.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MLayoutSwitch;
class MSelector;

struct MADSREditorOptions {
  MValueControlKind kind = MValueControlKind::Tracker;  // there is no room for knobs: they become buttons
  bool sideGraph = false;                               // beside the controls, not below them
  bool longLabels = false;                              // one control a row
  MControl* captionHost = nullptr;                      // an ancestor that takes the pencil; null: the editor itself
};

class MADSREditor : public MPanel {
 public:
  // The ADSR must outlive the editor. With null it edits one of its own.
  MADSREditor(MControl* parent, const MString& name, MADSR* adsr, const MADSREditorOptions& options = {});

  void Realign() override;
  void Actualise() override;

 private:
  struct Setting;
  struct Page {
    MControl* container = nullptr;
    MGraphEditor* editor = nullptr;
  };

  void AddNormalPage(const MADSREditorOptions& options);
  void AddCustomPage(const MADSREditorOptions& options);
  MGraphEditor& AddGraphEditor(MControl& container);
  MControlValue& AddSetting(MControl& panel, const Setting& setting, const MADSREditorOptions& options);

  void OnValueChange();
  void OnDrawn();
  void OnCustomShapeChange();
  // Answers whether the custom shape is on.
  bool ShowEnvelope();

  const std::unique_ptr<MADSR> m_ownADSR;
  MADSR& m_adsr;
  MBindings m_bindings;
  MEnvelopeGraph m_graph;

  MControl& m_captionHost;
  MCaptionButton* m_customShapeButton = nullptr;
  MLayoutSwitch* m_pages = nullptr;
  Page m_normal, m_custom;
  const Page* m_shownPage = nullptr;
  MSelector* m_partSelector = nullptr;
};
