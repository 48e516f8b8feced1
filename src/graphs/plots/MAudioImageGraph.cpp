/*
 * Keeps the waveform as a bitmap and blends that over the plot at each paint. A new source or a
 * changed mapping only frees the pixels; the next Paint finds that the bitmap no longer has the
 * size of the plot and renders it anew, as it does after a resize.
 */
#include "graphs/plots/MAudioImageGraph.h"

#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "io/audio/MSampleData.h"

void MAudioImageGraph::SetSource(std::shared_ptr<const MSampleData> source) {
  if (source == m_source) return;
  m_source = std::move(source);
  m_image.FreePixels();
}

void MAudioImageGraph::Render(MGraphEditor& editor) {
  const auto time = isVertical ? editor.GetViewY() : editor.GetViewX(),
             level = isVertical ? editor.GetViewX() : editor.GetViewY();
  const auto sampleAt = [length = m_source->length](double fraction) {
    // A fraction of 1 would give the length itself, one past the last sample. The clamp needs at
    // least one sample, which Paint has checked.
    return std::clamp(static_cast<int32_t>(length * fraction), 0, length - 1);
  };
  const auto levelAt = [this](double fraction) {
    // A linear display runs from -1 at fraction 0 to 1 at fraction 1; the other mappings take the
    // fraction as it is.
    return static_cast<float>(displayMode == MWaveformMapping::Linear ? 2 * fraction - 1 : fraction);
  };
  const auto opaque = [&editor](MStdColor index) {
    const MColor color = editor.GetColor(index);
    // The alpha of the style's colour is left out, because imageOpacity is applied to the whole
    // picture when it is painted.
    return MColor(color.red, color.green, color.blue);
  };
  m_image.SetSize(editor.GetPlot().Width(), editor.GetPlot().Height());
  m_image.Fill({255, 255, 255, 0});
  DrawWaveform(m_image, *m_source,
               {isVertical, sampleAt(time.min), sampleAt(time.max), levelAt(level.min), levelAt(level.max), displayMode,
                opaque(MStdColor::Red), opaque(MStdColor::Blue)});
  // A single channel is drawn in black, which a dark style would hide.
  if (m_source->channelCount == 1 && editor.GetColor(MStdColor::Text).GetContrastColor().red == 0)
    m_image.InvertColors();
}

void MAudioImageGraph::Paint(MGraphEditor& editor, MDrawer& drawer) {
  const MRect plot = editor.GetPlot();
  if (!m_source || m_source->length == 0 || plot.IsEmpty()) return;
  if (m_image.GetWidth() != plot.Width() || m_image.GetHeight() != plot.Height()) Render(editor);
  drawer.BitBlt(plot, m_image, {}, imageOpacity, MColorOp::Alphablend);
}
