/*
 * Builds the window whose controls edit a signal generator's harmonics settings and show the
 * sample that is analysed for them. An edited setting is written straight into the generator,
 * makes the harmonics anew and is reported to the owning editor; a new seed, a loaded file and a
 * moved analysis line take similar paths. The way back is Actualise, which takes sample, period,
 * log and position from the generator under its lock, and only when the generator's change count
 * differs from the one last shown.
 */
#include "graphs/curves/MSignalGeneratorEditorHarmonicsGenerator.h"

#include "core/MException.h"
#include "core/MSeededRandom.h"
#include "graphs/MGraphEditor.h"
#include "graphs/curves/AskForAudioFile.h"
#include "graphs/curves/MSignalGeneratorEditor.h"
#include "graphs/curves/generatorHelp.h"
#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "values/UnitValues.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/dialogs/messages.h"
#include "widgets/edits/MMultiLineEdit.h"

namespace help = generator_help;

namespace {

// Translates the texts itself and hands the same panel back, so that it can wrap the call that
// creates the panel.
MPanel& Describe(MPanel& panel, const char* title, const char* helpText) {
  panel.SetCaption(Translate(title));
  panel.SetHelpText(Translate(helpText));
  return panel;
}

void AddButton(MControl& panel, const char* name, const char* text, const char* helpText, MButton::Handler onClick) {
  panel.AddLayout<MLayoutTop>()
      .Add<MButton>(name, Translate(text), std::move(onClick))
      .SetHelpText(Translate(helpText));
}

}  // namespace

MSignalGeneratorEditorHarmonicsGenerator::MSignalGeneratorEditorHarmonicsGenerator(MSignalGeneratorEditor& editor,
                                                                                   MValueControlKind kind)
    : MWindow(&editor, "MSignalGeneratorHarmonicsGenerator", "", true),
      m_editor(editor),
      m_generator(editor.GetGenerator()),
      m_kind(kind),
      m_bindings(m_generator.lockRef, [this] { m_editor.OnValueChanged(); }) {
  SetCaption(Translate("Harmonics generator"));
  SetHelpText(Translate(help::kHarmonicsGenerator));
  SaveOnlyPlacement();
  MCloseButton::Create(*this);

  auto& row = AddLayout<MLayoutTop>();
  AddGeneratorPanel(row);
  AddPostProcessorPanel(row);
  AddAnalyzerPanel();
  // Has to come after the panels, since it writes to m_log, which is null until AddAnalyzerPanel
  // has run.
  Actualise();
}

// Makes a percent control for each setting, from the setting's own minimum up to 1. The value it
// is built with comes from a fresh Harmonics, not from the generator, whose present value arrives
// through the binding.
void MSignalGeneratorEditorHarmonicsGenerator::AddSettings(MControl& panel, std::initializer_list<Setting> settings) {
  for (const Setting& setting : settings) {
    MControlValue& control =
        AddValueControl(panel, m_kind, Translate(setting.label), setting.name,
                        std::make_unique<MValuePercents>(Harmonics{}.*setting.field, setting.min, 1));
    control.SetHelpText(Translate(setting.help));
    // Refers to the field inside the generator and not to the loop's setting, so the lambdas may
    // keep it after this function has returned, for as long as the generator lives.
    double& value = m_generator.settings.harmonics.*setting.field;
    m_bindings.Bind(
        control, [&value] { return value; },
        [this, &value](double edited) {
          value = edited;
          // The harmonics are derived from the settings: with the store alone, the number would
          // change and the harmonics would stay as they were.
          m_generator.GenerateHarmonics();
        });
    // The control's own event also goes on to the editor, for those who listen there to the
    // settings of this window.
    control.changeEvent.Connect(&m_editor.harmonicsGeneratorChanged, &MEvent<MOnNotifyParams>::Forward);
  }
}

void MSignalGeneratorEditorHarmonicsGenerator::AddGeneratorPanel(MLayout& row) {
  MPanel& panel = Describe(row.Add<MPanel>("Generator", MPanel::Framed), "Generator", help::kGenerator);
  AddSettings(panel, {{"Harmonicity", "Harmonicity", &Harmonics::harmonicity, -1, help::kHarmonicity},
                      {"Slope", "Slope", &Harmonics::slope, -1, help::kSlope},
                      {"Fullness", "Fullness", &Harmonics::fullness, 0, help::kFullness},
                      {"FundamentalMinimum", "Fundamental minimum", &Harmonics::fundamentalMinimum, 0,
                       help::kFundamentalMinimum}});
  AddButton(panel, "NewSeed", "Random seed", help::kNewSeed, [this] { OnNewSeed(); });
}

void MSignalGeneratorEditorHarmonicsGenerator::AddPostProcessorPanel(MLayout& row) {
  MPanel& panel = Describe(row.Add<MPanel>("PostProcessor", MPanel::Framed), "Post-processor", help::kPostProcessor);
  AddSettings(panel, {{"Sharpen", "Sharpen", &Harmonics::sharpen, -1, help::kSharpen},
                      {"Noise", "Noise", &Harmonics::noise, 0, help::kNoise},
                      {"Clean", "Clean", &Harmonics::clean, 0, help::kClean},
                      {"Compress", "Compress", &Harmonics::compress, 0, help::kCompress},
                      {"Harmonize", "Harmonize", &Harmonics::harmonize, 0, help::kHarmonize}});
}

void MSignalGeneratorEditorHarmonicsGenerator::AddAnalyzerPanel() {
  MPanel& panel =
      Describe(AddClient<MPanel>("SampleAnalyzer", MPanel::Framed), "Sample analyzer", help::kSampleAnalyzer);
  AddSettings(panel, {{"SampleRatio", "Sample ratio", &Harmonics::sampleRatio, 0, help::kSampleRatio}});
  AddButton(panel, "File", "Load file", help::kLoadFile, [this] { OnAnalyseAudioFile(); });

  m_log = &panel.AddLayout<MLayoutBottom>().Add<MMultiLineEdit>("Log");
  m_log->SetControlType(MControlType::Panel);
  m_log->SetReadOnly(true);
  m_log->SetHelpText(Translate("<name>Log</name> tells what the last analysis of a sample has found."));
  m_log->layoutRatioY = 0;
  m_log->minClientSizeY = 36;  // two lines

  // The line moves m_position, a copy that belongs to this window. OnPositionChanged carries it to
  // the generator, and Actualise brings it back.
  m_analysisLine.value = &m_position;
  m_analysisLine.colorIndex = MStdColor::Red;
  m_analysisLine.changeEvent.Connect(this, [this] { OnPositionChanged(); });

  auto& row = panel.AddLayout<MLayoutHorizontal>();
  MGraphEditor& sample = AddSampleEditor(row, "Sample", "Sample", help::kSample);
  sample.AddGraph(m_analysisLine);
  sample.AddGraph(m_sampleImage);
  AddSampleEditor(row, "SamplePeriod", "Period", help::kPeriod).AddGraph(m_periodImage);
}

MGraphEditor& MSignalGeneratorEditorHarmonicsGenerator::AddSampleEditor(MLayout& row, const char* editorName,
                                                                        const char* title, const char* helpText) {
  auto& editor = row.Add<MGraphEditor>(editorName);
  editor.SetCaption(Translate(title), MCaptionType::Small);
  editor.SetHelpText(Translate(helpText));
  editor.SetMinClientSize(250, 150);
  editor.leftAxis.renderer = &m_percentAxis;
  // The scale is fixed and not fitted to the sample, so one that peaks at 0.5 fills half the
  // height.
  editor.leftAxis.world = {-1, 1};
  editor.options.labelsBelow = false;
  return editor;
}

void MSignalGeneratorEditorHarmonicsGenerator::Actualise() {
  m_bindings.Refresh();
  // m_shownChange starts empty, which equals no count, so the first call fills the window. Later,
  // 7 shown and 7 read returns here, while 8 is stored and shown. The count is read before the
  // data, so if it rises afterwards the next call copies again.
  if (const uint32_t change = m_generator.changeCount; std::exchange(m_shownChange, change) == change) return;

  const auto period = std::make_shared<MSampleData>();
  std::shared_ptr<const MSampleData> sample;
  MString log;
  {
    const MLockGuard guard(m_generator.lockRef);
    sample = m_generator.ShareLoadedSample();
    // The sample is shared but the period is copied, because the graph keeps its source after the
    // lock is released and must not read a buffer that the generator may write again.
    period->CopyFrom(m_generator.GetAnalysedPeriod());
    log = m_generator.GetAnalysisLog();
    // During a drag the line is ahead of the generator, and the older position would pull it back
    // under the pointer.
    if (!m_analysisLine.IsDragged()) m_position = m_generator.settings.harmonics.samplePosition;
  }
  m_sampleImage.SetSource(sample);
  m_periodImage.SetSource(period);
  if (m_log->GetText() != log) m_log->SetText(log);
  Invalidate();
}

// The seed is stored first, because GenerateHarmonics works from the settings.
void MSignalGeneratorEditorHarmonicsGenerator::OnNewSeed() {
  m_editor.Edit([this] {
    m_generator.settings.harmonics.seed = static_cast<int64_t>(DrawSeed());
    m_generator.GenerateHarmonics();
  });
}

void MSignalGeneratorEditorHarmonicsGenerator::OnPositionChanged() {
  m_generator.MoveInSample(m_position);
  m_editor.OnValueChanged();
}

// Ends quietly without a path or without a sample. An MException, from reading or from SetSample,
// becomes a message. The editor is told only after SetSample has returned normally.
void MSignalGeneratorEditorHarmonicsGenerator::OnAnalyseAudioFile() {
  const std::optional<MString> path = AskForAudioFile(*this, Translate("Analyse audio file"));
  if (!path) return;
  try {
    const auto sample = ReadAudioFile(*this, *path);
    if (!sample) return;
    m_generator.SetSample(*path, sample);
  } catch (const MException& error) {
    return ShowErrorMessage(error, this);
  }
  m_editor.OnValueChanged();
}
