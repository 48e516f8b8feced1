// Shows a sound as its waves. The picture is drawn once for a size and a view, so that a repaint reads no sample.
#pragma once

#include <memory>

#include "graphics/waveform.h"
#include "graphs/MGraph.h"

class MAudioImageGraph : public MGraph {
 public:
  uint8_t imageOpacity = 200;
  // These two count from the next picture on.
  bool isVertical = false;
  MWaveformMapping displayMode = MWaveformMapping::Linear;

  // Null or an empty one shows nothing. The samples must not change meanwhile.
  void SetSource(std::shared_ptr<const MSampleData> source);

  void Paint(MGraphEditor& editor, MDrawer& drawer) override;
  void UpdateMapping(MGraphEditor&) override { m_image.FreePixels(); }

 private:
  void Render(MGraphEditor& editor);

  std::shared_ptr<const MSampleData> m_source;
  MBitmap m_image;
};
