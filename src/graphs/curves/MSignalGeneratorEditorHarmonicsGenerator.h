// "Harmonics generator": the settings from which a signal generator makes its harmonics, out of random numbers and out
// of a sample. Every change makes them anew. It belongs to the generator's editor, which shows the result.
#pragma once

#include <span>

#include "dsp/curves/MSignalGeneratorSettings.h"
#include "graphs/axes/axisRenderers.h"
#include "graphs/plots/MAudioImageGraph.h"
#include "graphs/plots/MLineGraphVertical.h"
#include "gui/controls/MWindow.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MEdit;
class MSignalGenerator;
class MSignalGeneratorEditor;

class MSignalGeneratorEditorHarmonicsGenerator : public MWindow {
 public:
  MSignalGeneratorEditorHarmonicsGenerator(MSignalGeneratorEditor& editor, MValueControlKind kind);

  // Shows what others have changed.
  void Actualise() override;

 private:
  using Harmonics = MSignalGeneratorSettings::Harmonics;
  struct Setting {
    const char* name;
    const char* label;
    double Harmonics::*field;
    double min;
    const char* help;
  };

  void AddSettings(MControl& panel, std::initializer_list<Setting> settings);
  void AddGeneratorPanel(MLayout& row);
  void AddPostProcessorPanel(MLayout& row);
  void AddAnalyzerPanel();
  MGraphEditor& AddSampleEditor(MLayout& row, const char* editorName, const char* title, const char* help);

  void OnNewSeed();
  void OnPositionChanged();
  void OnAnalyseAudioFile();

  MSignalGeneratorEditor& m_editor;
  MSignalGenerator& m_generator;
  const MValueControlKind m_kind;
  MBindings m_bindings;

  MEdit* m_log = nullptr;
  MAudioImageGraph m_sampleImage, m_periodImage;
  MLineGraphVertical m_analysisLine;
  MAxisRendererPercents m_percentAxis{-100, 100, 50};

  // What is shown of the generator, as of its change count.
  std::optional<uint32_t> m_shownChange;
  double m_position = 0;
};
