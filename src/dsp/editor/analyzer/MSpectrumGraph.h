// Paints one of the analyser's curves, with its strip of colours and the labels of its peaks. It takes no input.
#pragma once

#include <vector>

#include "dsp/analyzer/MSpectrumGraphModel.h"
#include "graphics/MBitmap.h"
#include "graphs/plots/MFunctionGraph.h"

class MSpectrumGraph final : public MFunctionGraph {
 public:
  // Both are the analyser's, whose UpdateGraphs comes before each paint.
  MSpectrumGraph(MSpectrumGraphModel& model, const PostProcessor& processor);

  MColor GetColor(MDrawer& drawer) const override;
  void Paint(MGraphEditor& editor, MDrawer& drawer) override;

 private:
  double Evaluate(double x) override;
  void PaintStrip(const MRect& plot, MDrawer& drawer);
  void PaintPeaks(const MRect& plot, MDrawer& drawer);

  MSpectrumGraphModel& m_model;
  const PostProcessor& m_processor;

  // Of the paint that is running
  MSpectrumGraphModel::Appearance m_appearance;
  std::vector<float> m_columns;  // a level for each pixel of the plot's width
  int32_t m_firstColumn = 0;
  MBitmap m_strip;
};
