/*
 * Takes in the edits of one equalizer's bands and sends them on, either to the host's automation
 * or straight to the filters and the refresh event. It also replaces, opens and closes the two
 * windows for single bands, and registers itself as the equalizer's editor for as long as it
 * lives.
 */
#include "dsp/editor/equalizer/MBandEditor.h"

#include "dsp/editor/equalizer/MAdvancedDynamicSettingsWindow.h"
#include "dsp/editor/equalizer/MBandWindow.h"

template <class Equalizer>
MBandEditor<Equalizer>::MBandEditor(Equalizer& editedEqualizer, MControl& view, MBandEditorOptions editorOptions)
    : equalizer(editedEqualizer), options(std::move(editorOptions)), m_view(view) {
  const MLockGuard guard(equalizer.lock);
  equalizer.editor = this;
}

template <class Equalizer>
MBandEditor<Equalizer>::~MBandEditor() {
  // Comes before the guard, because the windows take the same lock when they stop metering or
  // monitoring.
  CloseWindows();
  const MLockGuard guard(equalizer.lock);
  // Another editor may have registered since, and its pointer must stay.
  if (equalizer.editor == this) equalizer.editor = nullptr;
}

template <class Equalizer>
void MBandEditor<Equalizer>::OnBandChanged(int32_t band, int32_t parameter) {
  if (options.automate && parameter != kNoBandParameter) {
    options.automate(band, parameter);
  } else {
    OnSettingsChanged();
  }
}

template <class Equalizer>
void MBandEditor<Equalizer>::OnSettingsChanged() {
  // The filters come first, since the curve that is repainted afterwards is taken from them.
  equalizer.UpdateFilters();
  RefreshBandEditors();
}

template <class Equalizer>
void MBandEditor<Equalizer>::RefreshBandEditors() {
  refreshEvent.Raise({});
  Invalidate();
}

template <class Equalizer>
void MBandEditor<Equalizer>::ShowBandWindow(int32_t band, MBandWindowMode mode) {
  if (m_bandWindow) m_bandWindow->CloseWindow();
  // The new window is built before the assignment destroys the old one, whose meters then find
  // themselves replaced and leave the new ones connected.
  m_bandWindow = std::make_unique<MBandWindow<Equalizer>>(*this, band);
  Open(*m_bandWindow, mode);
}

template <class Equalizer>
void MBandEditor<Equalizer>::ShowAdvancedDynamicSettings(int32_t band,
                                                         MBandWindowMode mode) requires kHasDynamics<Equalizer> {
  if (m_advancedWindow) m_advancedWindow->CloseWindow();
  m_advancedWindow = std::make_unique<MAdvancedDynamicSettingsWindow>(*this, band);
  Open(*m_advancedWindow, mode);
}

template <class Equalizer>
void MBandEditor<Equalizer>::Open(MControl& window, MBandWindowMode mode) {
  if (mode == MBandWindowMode::PopUp) return window.Show(&m_view);
  // Opening can run code that destroys the window, so it is activated only if it still exists.
  const MLifeGuard alive(window);
  window.flags.closeOnFocusLoss = false;
  window.SetOwner(&m_view);
  window.OpenWindow();
  if (alive) window.Activate();
}

template <class Equalizer>
void MBandEditor<Equalizer>::CloseWindows() {
  CloseAdvancedWindow();
  if (m_bandWindow) m_bandWindow->CloseWindow();
  m_bandWindow.reset();
}

template <class Equalizer>
void MBandEditor<Equalizer>::CloseAdvancedWindow() {
  if (m_advancedWindow) m_advancedWindow->CloseWindow();
  m_advancedWindow.reset();
}

template class MBandEditor<OmbrellProcessor>;
template class MBandEditor<MEqualizerProcessor>;
