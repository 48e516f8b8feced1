// What the graph, the panel and the windows that edit the bands of one equalizer have in common. All their edits end
// here, reach host and filters, and come back as one event on which each of them shows the bands again. It also owns
// the windows of single bands.
//
// It belongs to the control that shows the equalizer, and is the equalizer's `editor` while it lives. Window thread.
#pragma once

#include <functional>
#include <memory>

#include "dsp/dynamics/OmbrellProcessor.h"
#include "dsp/equalizer/BandParameter.h"
#include "dsp/equalizer/MEqualizerProcessor.h"
#include "gui/controls/MControl.h"
#include "widgets/values/valueControls.h"

template <class Equalizer>
inline constexpr bool kHasDynamics = std::is_same_v<Equalizer, OmbrellProcessor>;

struct MBandEditorOptions {
  MValueControlKind controlKind = MValueControlKind::Tracker;  // of the windows
  bool hasSideChain = false;
  std::function<bool()> isMidSide = {};
  // Where hosts know the bands: tells them of a parameter or of kWholeBand, and updates filters and editor.
  std::function<void(int32_t band, int32_t parameter)> automate = {};
  // Before that, under the lock in which the parameter was written.
  std::function<void(int32_t band, int32_t parameter)> keepEdit = {};
};

enum class MBandWindowMode {
  PopUp,   // goes at a click beside it
  Staying  // lets the user work on in the editor
};

template <class Equalizer>
class MBandEditor final : public MEqualizerEditorLink {
 public:
  // The view is repainted at every change, and owns the windows.
  MBandEditor(Equalizer& editedEqualizer, MControl& view, MBandEditorOptions editorOptions);
  ~MBandEditor();

  Equalizer& equalizer;
  const MBandEditorOptions options;
  MEvent<MOnNotifyParams> refreshEvent;  // raised
  MEvent<MOnNotifyParams> tickEvent;     // the owner raises it every 50 ms, where the bands have meters

  // --- After an edit, which was made under the equalizer's lock

  void OnBandChanged(int32_t band, int32_t parameter = kWholeBand);
  // Anything that hosts don't hear of.
  void OnSettingsChanged();
  // Somebody else has changed the equalizer.
  void RefreshBandEditors();

  // --- Windows. There is one of each kind: the next takes its place.

  void ShowBandWindow(int32_t band, MBandWindowMode mode);
  void ShowAdvancedDynamicSettings(int32_t band, MBandWindowMode mode) requires kHasDynamics<Equalizer>;
  void CloseWindows();
  void CloseAdvancedWindow();

  void RefreshBand(int32_t) override { refreshEvent.Raise({}); }
  void Invalidate() override { m_view.Invalidate(); }

 private:
  void Open(MControl& window, MBandWindowMode mode);

  MControl& m_view;
  // Both stay when they are closed.
  std::unique_ptr<MControl> m_bandWindow;
  std::unique_ptr<MControl> m_advancedWindow;
};

extern template class MBandEditor<OmbrellProcessor>;
extern template class MBandEditor<MEqualizerProcessor>;
