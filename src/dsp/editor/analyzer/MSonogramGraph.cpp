/*
 * Draws the sonogram row by row through a bitmap one pixel high. The model is first brought up to
 * date for the plot's size and frequency range, since the rows are read from it right after.
 */
#include "dsp/editor/analyzer/MSonogramGraph.h"

#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"
#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"

void MSonogramGraph::Paint(MGraphEditor& editor, MDrawer& drawer) {
  PostProcessor& processor = m_analyser.GetPostProcessor();
  const MSpectrumDisplaySettings& settings = processor.GetDisplay().settings;
  const MRect& plot = editor.GetPlot();
  const MRect area = plot.Intersect(drawer.GetClipRect());
  if (!settings.sonogramEnabled || area.IsEmpty()) return;

  MSonogramModel& sonogram = m_analyser.GetSonogram();
  sonogram.Update(processor, plot.Width(), plot.Height(), editor.GetViewX().min, editor.GetViewX().max);
  // The two opacities multiply: 0.5 and 0.5 give 63 of 255, as the fraction is cut off.
  const auto alpha = static_cast<uint8_t>(settings.sonogramAlpha * settings.alpha * 255);
  m_row.SetSize(plot.Width(), 1);
  for (int32_t y = area.top; y <= area.bottom; ++y) {
    std::memcpy(static_cast<void*>(m_row.GetRow(0)), sonogram.GetRow(y - plot.top), plot.Width() * sizeof(MColor));
    drawer.BitBlt({plot.left, y, plot.right, y}, m_row, {}, alpha, MColorOp::Alphablend);
  }
}
