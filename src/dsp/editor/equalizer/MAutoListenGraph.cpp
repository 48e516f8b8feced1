/*
 * Turns mouse events on the graph into the equalizer's listening state: a press starts it, moves
 * shift it and a release or lost capture ends it. Each change is written under the lock and
 * followed by UpdateFilters, while Paint merely shows the frequency and its note.
 */
#include "dsp/editor/equalizer/MAutoListenGraph.h"

#include <cmath>

#include "graphs/MGraphEditor.h"
#include "values/units.h"

template <class Equalizer>
void MAutoListenGraph<Equalizer>::Paint(MGraphEditor& editor, MDrawer&) {
  if (!m_equalizer.listening) return;
  const double frequency = m_equalizer.listenFrequency;
  editor.SetInfoText(FormatFrequency(frequency) + "\n" + FormatFrequencyAsNote(frequency));
}

template <class Equalizer>
bool MAutoListenGraph<Equalizer>::ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) {
  if (event.type == MSystemEvent::LeftUp) return StopListening(editor);
  const MPoint mouse = editor.ToOwn(event);
  const bool starts = event.type == MSystemEvent::LeftDown && editor.GetPlot().Contains(mouse.x, mouse.y) &&
                      (event.HasShift() || IsAutoListenEnabled());
  // A move is followed outside the plot too, unlike a press; ListenAt clamps the place.
  const bool follows = event.type == MSystemEvent::MouseMove && m_equalizer.listening;
  if (starts || follows) ListenAt(editor, mouse);
  return starts || follows;
}

template <class Equalizer>
bool MAutoListenGraph<Equalizer>::IsAutoListenEnabled() const {
  const MLockGuard guard(m_equalizer.lock);
  return m_equalizer.autoListenEnabled;
}

template <class Equalizer>
void MAutoListenGraph<Equalizer>::ListenAt(MGraphEditor& editor, MPoint mouse) {
  constexpr MGraphRange kFrequencies = {MBandPoint::kMinX, MBandPoint::kMaxX};
  editor.Invalidate();
  const MLockGuard guard(m_equalizer.lock);
  m_equalizer.listening = true;
  // The range holds exponents of ten, so a place at 3 gives 1000 Hz.
  m_equalizer.listenFrequency = std::pow(10, kFrequencies.At(std::clamp(editor.PixelToViewX(mouse.x), 0.0, 1.0)));
  m_equalizer.listenWidth = std::clamp(editor.PixelToViewY(mouse.y), 0.0, 1.0);
  m_equalizer.UpdateFilters();
}

template <class Equalizer>
bool MAutoListenGraph<Equalizer>::StopListening(MGraphEditor& editor) {
  // Makes a second call harmless, and leaves a release that ends no listening to others.
  if (!m_equalizer.listening) return false;
  editor.Invalidate();
  const MLockGuard guard(m_equalizer.lock);
  m_equalizer.listening = false;
  m_equalizer.UpdateFilters();
  return true;
}

template class MAutoListenGraph<OmbrellProcessor>;
template class MAutoListenGraph<MEqualizerProcessor>;
