// The modal window with all the settings of an analyser. Every change takes effect at once, and the window follows what
// is loaded while it is open. The analyser outlives it.
#pragma once

#include <vector>

#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"
#include "dsp/editor/MEnvelopeCopy.h"
#include "graphs/axes/axisRenderers.h"
#include "graphs/curves/MEnvelopeGraph.h"
#include "gui/controls/MWindow.h"
#include "presets/editor/MPresetBar.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MColorMapEditor;

class MAdvancedSettings final : public MWindow {
 public:
  // One that is not full lacks "Enable", "Averaging" and "Smoothness", for an owner that sets those itself.
  MAdvancedSettings(MSpectralAnalyzerAdvanced& analyser, MValueControlKind controlKind, bool full);
  ~MAdvancedSettings() override;

  void StorePreset(MXMLItem& preset);
  bool LoadPreset(MXMLItem& preset);

  void Actualise() override;
  void OnTimer() override { Actualise(); }

 private:
  // How far a change reaches.
  enum Reach { Feeding, Picture, Measuring };

  struct PrefilteringPresetBase {
    void StorePreset(MXMLItem& preset);
    bool LoadPreset(MXMLItem& preset);
    MAdvancedSettings& window;
  };
  struct CurveRow {
    MButton* enable;
    MControl* options;
  };

  void AddSwitches(bool full);
  void AddMainValues(bool full);
  void AddBasicPanel(MControl& page);
  void AddAppearancePanel(MControl& page);
  MControl& AddProcessorRow(MLayout& columns, const char* rowName, MSpectrumCurveSettings& curve);
  void AddSonogramPanel(MControl& page);
  void FillPrefilteringPage(MControl& page);

  template <class T>
  void Bind(MBindings::Copy copy, T& setting, Reach reach, const char* help);
  template <class T>
  void AddValue(MControl& panel, MValueControlKind kind, const char* label, MValueHolder value, T& setting, Reach reach,
                const char* help);
  void Apply(Reach reach);
  void WritePrefiltering();
  void UpdateCurvePanels();

  MSpectralAnalyzerAdvanced& m_analyser;
  MSpectralAnalyzerSettings& m_settings;
  const MValueControlKind m_controlKind;
  MBindings m_bindings;
  Reach m_reach = Feeding;  // of the latest edit
  std::vector<CurveRow> m_rows;
  MColorMapEditor* m_colors = nullptr;

  MEnvelopeCopy m_prefiltering;
  MEnvelopeGraph m_prefilteringGraph;
  MAxisRendererFrequencyLog m_frequencies;
  MAxisRendererVolumedBValues m_gains{-90, 20, 10, true};

  PrefilteringPresetBase m_prefilteringBase{*this};
  MPresetManagerT<PrefilteringPresetBase> m_prefilteringPresets{m_prefilteringBase, "MSpectralAnalyzerPrefilter"};
  MPresetManagerT<MAdvancedSettings> m_presets{*this, "MSpectralAnalyzer"};
  MPresetBar m_presetBar{*this, m_presets};
};
