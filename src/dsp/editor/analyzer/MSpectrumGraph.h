// Paints one of the analyser's curves, with its strip of colours and the labels of its peaks. It takes no input.
#pragma once

#include <vector>

#include "core/text/MString.h"
#include "dsp/analyzer/MSpectrumGraphModel.h"
#include "graphics/MBitmap.h"
#include "graphs/plots/MFunctionGraph.h"

class MSpectrumGraph final : public MFunctionGraph {
 public:
  // Both are the analyser's. A paint shows what its last UpdateGraphs took.
  MSpectrumGraph(MSpectrumGraphModel& model, const PostProcessor& processor);

  // Whether a paint would find other peaks, while the curve may be at rest.
  bool AreLabelsDue() const;

  MColor GetColor(MDrawer& drawer) const override;
  void UpdateMapping(MGraphEditor& editor) override;
  void Paint(MGraphEditor& editor, MDrawer& drawer) override;
  void PaintLabels(MGraphEditor& editor, MDrawer& drawer) override;
  void AddMarks(MDrawer& drawer, std::vector<MRect>& marks) const override;

 private:
  double Evaluate(double x) override;
  void PaintStrip(const MRect& plot, MDrawer& drawer);
  void UpdateLabels(MGraphEditor& editor, MDrawer& drawer);
  void PlaceLabels(const MRect& plot, MDrawer& drawer, std::vector<MRect> marks);

  MSpectrumGraphModel& m_model;
  const PostProcessor& m_processor;

  // A moving curve keeps its peaks and their labels for a while, so that they can be read. The highest one is first.
  struct Label {
    MString text;
    MRect box;
  };
  std::vector<MSpectrumGraphModel::Peak> m_peaks;
  uint64_t m_peakTime = 0;
  std::vector<Label> m_labels;

  // Of the paint that is running
  MSpectrumGraphModel::Appearance m_appearance;
  std::vector<float> m_columns;  // a level for each pixel of the plot's width
  int32_t m_firstColumn = 0;
  MBitmap m_strip;
};
