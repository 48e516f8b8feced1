// Shows an envelope in a graph editor, and lets the user edit it in place. The editing is the model's; this adds the
// painting, the menu, the help and the presets.
//
//   m_graph.SetEnvelope(&settings.shape);
//   m_graph.lock = &plugin.lock;
//   m_graph.onChange.Connect(this, [this] { Rebuild(); });
//   editor.AddGraph(m_graph, MGraphEditor::TakeRanges);
//
// A graph that is not interactive shows the bare curve. Window thread only.
#pragma once

#include <cmath>
#include <functional>

#include "dsp/curves/MEnvelopeGraphModel.h"
#include "graphs/MGraph.h"
#include "graphs/axes/axisRenderers.h"
#include "presets/MPresetManager.h"

class MEnvelopeGraph : public MGraphWithRanges, public MEnvelopeGraphModel {
 public:
  // How many grid units an envelope may ask for.
  static constexpr int32_t kLeastUnits = 3;
  static constexpr int32_t kMostUnits = 100;

  MEnvelopeGraph();
  ~MEnvelopeGraph() override;

  // How far the area between the base value and the curve follows the curve.
  static constexpr MGraphRange kEverywhere = {-HUGE_VAL, HUGE_VAL};
  MGraphRange fillRange = {0, 1};
  // What stands beside the mouse while a point is dragged, in place of the editor's text.
  std::function<MString(const Point&)> pointTextCallback;
  MPresetManagerT<MEnvelopeGraph> presets{*this, "menvelope", MPresetNames::None};

  // Shows a new, empty envelope of its own.
  MEnvelope& CreateOwnEnvelope();
  // The preset buttons, in the caption of a control that shows the graph.
  void AddPresetBar(MControl& captioned);
  // Not one that was made for other ranges: it would be cut off.
  bool FitsPreset(const MXMLItem& preset) const;
  // The picture of a preset; nothing for one that doesn't fit.
  std::optional<MContentDataRef> GetPresetContent(MXMLItem& preset, MControl& window);

  View GetView(MGraphEditor& editor);
  // Gives the editor the grid units that the envelope asks for.
  void ApplyOverrideUnits(MGraphEditor& editor);

  MGraphRanges GetRanges() const override;
  void Paint(MGraphEditor& editor, MDrawer& drawer) override;
  bool ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) override;
  void OnCaptureLost(MGraphEditor& editor) override;
  std::optional<MStdCursor> GetCursor(MGraphEditor& editor, int32_t x, int32_t y) override;
  void FillHelp(MXMLItem& help) override;
  void UpdateMapping(MGraphEditor& editor) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  class Painter;
  struct UnitAxis {
    int32_t units = 0;
    MAxisRendererIntegers renderer{0, 10, 1};

    MAxisRenderer* Get(int32_t wanted);
  };

  void Invalidate() override;
  void ShowContextMenu(const View& view, const Input& input, const PointList& points, bool showInsert) override;
  void ShowDrag(MGraphEditor& editor, MDrawer& drawer, const View& view, int32_t dragged);

  MEnvelope m_ownEnvelope;
  UnitAxis m_unitsX, m_unitsY;
  std::unique_ptr<MEvent<MOnNotifyParams>> m_menuRequest;

  // What is painted: copied under the lock, which the audio thread may be waiting for.
  MEnvelope m_shown;
  MEnvelopeComputer m_computer;
};
