// Paints the analyser's sonogram over the whole plot, while it is switched on. It takes no input.
#pragma once

#include "graphics/MBitmap.h"
#include "graphs/MGraph.h"

class MSpectralAnalyzerAdvanced;

class MSonogramGraph final : public MGraph {
 public:
  explicit MSonogramGraph(MSpectralAnalyzerAdvanced& analyser) : m_analyser(analyser) { interactive = false; }

  void Paint(MGraphEditor& editor, MDrawer& drawer) override;

 private:
  MSpectralAnalyzerAdvanced& m_analyser;
  MBitmap m_row;
};
