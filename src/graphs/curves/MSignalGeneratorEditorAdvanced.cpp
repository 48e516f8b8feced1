/*
 * Shows the generator's less common settings in a window of the signal generator editor: a custom
 * sample, the operations on the shape, added harmonics and two transformation curves. It works on
 * the editor's generator and under the same lock, and keeps no copy of the settings. Changes end
 * in the editor's OnValueChanged, which makes the wave anew and calls Actualise here again while
 * the window is open. The window holds references to the editor and its generator, so it must not
 * outlive them.
 */
#include "graphs/curves/MSignalGeneratorEditorAdvanced.h"

#include "core/MException.h"
#include "core/text/Translate.h"
#include "graphs/curves/AskForAudioFile.h"
#include "graphs/curves/MEnvelopeEditorControl.h"
#include "graphs/curves/MSignalGeneratorEditor.h"
#include "graphs/curves/generatorHelp.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "values/UnitValues.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/dialogs/messages.h"

namespace {

constexpr int32_t kTransformationWidth = 380;  // for the title beside the caption's buttons

// Each section gets a top layout of its own, so they stand below each other in the order of the
// calls. Title and help come in untranslated.
MPanel& AddSection(MControl& container, const char* name, const char* title, const char* help) {
  auto& panel = container.AddLayout<MLayoutTop>().Add<MPanel>(name, MPanel::Framed);
  panel.SetCaption(Translate(title));
  panel.SetHelpText(Translate(help));
  return panel;
}

// The values are fractions: Percents(0) runs from 0 to 100 %, Percents(-1) from -100 to 100 %, and
// both start at 0.
MValueHolder Percents(double min) { return std::make_unique<MValuePercents>(0.0, min, 1); }
MValueHolder Degrees(double min) { return std::make_unique<MValueDegreesFrom01>(0.0, min, 1); }

}  // namespace

MSignalGeneratorEditorAdvanced::MSignalGeneratorEditorAdvanced(MSignalGeneratorEditor& editor)
    : MWindow(nullptr, "AdvancedShapeEditor", Translate("Advanced settings"), true),
      m_editor(editor),
      m_generator(editor.GetGenerator()),
      m_bindings(m_generator.lockRef, [this] { m_editor.OnValueChanged(); }) {
  minClientSizeX = 300;
  SaveOnlyPlacement();
  MOkCancelButtons::Create(*this, MOkCancelButtons::OkOnly);

  auto& container = AddLayout<MLayoutTop>().Add<MContainer>("Container");
  AddCustomSamplePanel(container);
  AddShapePanel(container);
  AddHarmonicsPanel(container);

  auto& row = AddLayout<MLayoutHorizontal>();
  MSignalGeneratorSettings& settings = m_generator.settings;
  m_transformations = {
      AddTransformation(row, "Transform", "Shape transformation", generator_help::kTransform, settings.transform,
                        settings.operations.transformEnable),
      AddTransformation(row, "AmplitudeTransform", "Amplitude transformation", generator_help::kAmplitudeTransform,
                        settings.amplitudeTransform, settings.operations.amplitudeTransformEnable)};
  // Comes last because it uses m_customSamplePanel and walks through m_transformations, which are
  // set above.
  Actualise();
}

// The type of the setting is left open, so one method serves whatever the bindings can bind. The
// setting is held by reference and must be one of the generator's, whose lock guards it.
MControl& MSignalGeneratorEditorAdvanced::AddTracker(MControl& panel, const MString& trackerName, MValueHolder value,
                                                     auto& setting) {
  return m_bindings.Bind(panel.Add<MTracker>(trackerName, std::move(value)), setting);
}

void MSignalGeneratorEditorAdvanced::AddCustomSamplePanel(MControl& container) {
  MPanel& panel = AddSection(container, "CustomSample", "Custom sample", generator_help::kCustomSample);
  MControl& depth = AddTracker(panel, "Depth", Percents(0), m_generator.settings.customSampleDepth);
  depth.SetHelpText(Translate(generator_help::kCustomSampleDepth));
  panel.AddLabeledControl(Translate("Depth"), depth);
  MCaptionButton& load = panel.AddCaptionButton("Load", Translate("Load sample"));
  load.infoText = Translate(generator_help::kLoadSample);
  load.clickEvent.Connect(this, [this] { OnLoadCustomSample(); });
  m_customSamplePanel = &panel;
}

void MSignalGeneratorEditorAdvanced::AddShapePanel(MControl& container) {
  MPanel& panel = AddSection(container, "Shape", "Shape", generator_help::kShape);
  const auto add = [&](const char* trackerName, const char* label, MValueHolder value, auto& setting,
                       const char* help) {
    MControl& tracker = AddTracker(panel, trackerName, std::move(value), setting);
    tracker.SetHelpText(Translate(help));
    panel.AddLabeledControl(Translate(label), tracker);
    // The binding already has the wave made anew. This tells the editor's listeners that one of
    // the four shape operations was changed by the user.
    tracker.changeEvent.Connect(&m_editor.transformChanged, &MEvent<MOnNotifyParams>::Forward);
  };
  auto& operations = m_generator.settings.operations;
  add("Phase", "Phase", Degrees(-1), operations.phase, generator_help::kPhase);
  add("Skew", "Skew", Percents(-1), operations.skew, generator_help::kSkew);
  add("FullSkew", "Full skew", Percents(-1), operations.fullSkew, generator_help::kFullSkew);
  add("Halve", "Halve", Percents(-1), operations.halve, generator_help::kHalve);
}

void MSignalGeneratorEditorAdvanced::AddHarmonicsPanel(MControl& container) {
  MPanel& panel = AddSection(container, "Harmonics", "Harmonics", generator_help::kShapeHarmonics);
  auto& grid = panel.AddLayout<MLayoutGrid>(3);
  auto& operations = m_generator.settings.operations;
  for (int32_t i = 0; i < MSignalGeneratorSettings::kAddedHarmonics; ++i) {
    // The event is one of the editor's members and can be captured by reference, as the editor
    // outlives this window. The editor is also named as the sender, so listeners need not know
    // about the trackers here.
    const auto report = [this, i](MControl& tracker, const char* help, MEvent<MOnItemParams<int32_t>>& event) {
      tracker.SetHelpText(Translate(help));
      // The help is the same for each harmonic, so the first level and the first phase stand for
      // all in the parent's help.
      tracker.flags.listedInParentHelp = i == 0;
      tracker.changeEvent.Connect(this, [this, &event, i] { event.Post(&g_EventProcessor, {nullptr, &m_editor, i}); });
    };
    // The labels start at 2, while the arrays and the posted events count from 0: the tracker
    // labelled 2 has index 0.
    const MString number = MString::FromInt64(i + 2);
    MControl& level = AddTracker(panel, number, Percents(-1), operations.harmonicLevels[i]);
    panel.AddLabeledControl(number, level);
    report(level, generator_help::kHarmonicLevel, m_editor.shapeHarmonicChanged);
    MControl& phase = AddTracker(panel, number + "phase", Degrees(0), operations.harmonicPhases[i]);
    grid.AddControl(phase);
    report(phase, generator_help::kHarmonicPhase, m_editor.shapeHarmonicPhaseChanged);
  }
}

MSignalGeneratorEditorAdvanced::Transformation MSignalGeneratorEditorAdvanced::AddTransformation(
    MLayout& row, const char* controlName, const char* title, const char* help, MEnvelope& envelope, bool& enabled) {
  auto& control = row.Add<MEnvelopeEditorControl>(controlName, &envelope, m_generator.lockRef);
  control.SetCaption(Translate(title), MCaptionType::Small);
  control.SetHelpText(Translate(help));
  // Starts in the disabled look, because UpdateTransformSections touches it only when the setting
  // differs from what is shown. A transformation that is off at the start is thus already right.
  control.SetChildrenEnabled(false);
  control.minClientSizeX = kTransformationWidth;
  control.changeEvent.Connect(this, [this] { m_editor.OnValueChanged(); });

  auto& button = control.AddCaptionButton("Enabled", MStdIcon::Enable, MCaptionButton::Switch);
  button.infoText = Translate(generator_help::kEnableTransformation);
  // The switch writes the flag under the lock and releases it before OnValueChanged. The curve is
  // not enabled here but on the way back, through Actualise and UpdateTransformSections.
  button.clickEvent.Connect(this, [this, &button, &enabled] {
    {
      const MLockGuard guard(m_generator.lockRef);
      enabled = button.IsOn();
    }
    m_editor.OnValueChanged();
  });
  return {&control, &button, &enabled};
}

void MSignalGeneratorEditorAdvanced::UpdateTransformSections() {
  for (Transformation& section : m_transformations) {
    const bool enabled = [&] {
      const MLockGuard guard(m_generator.lockRef);
      return *section.enabled;
    }();
    // Runs at each call, since the curve may change while its switch stays the same. The steps
    // after the test, with their new layout, are left for a real change of the switch.
    section.control->Actualise();
    if (std::exchange(section.shownEnabled, enabled) == enabled) continue;
    section.button->SetOn(enabled);
    section.control->SetChildrenEnabled(enabled);
    section.control->Relayout();
  }
}

void MSignalGeneratorEditorAdvanced::Actualise() {
  m_bindings.Refresh();
  UpdateTransformSections();
  // The lock covers only the reading of the flag and is released before the panel is changed.
  // Without a loaded sample there is nothing for the depth to act on.
  const bool hasSample = [this] {
    const MLockGuard guard(m_generator.lockRef);
    return m_generator.settings.customSampleLoaded;
  }();
  m_customSamplePanel->SetChildrenEnabled(hasSample);
}

// Cancelling the choice, or getting no sample from the reader, leaves without any change or event.
// An MException from reading or storing is shown to the user and also ends here, so OnValueChanged
// runs only after a sample was set.
void MSignalGeneratorEditorAdvanced::OnLoadCustomSample() {
  const std::optional<MString> path = AskForAudioFile(*this, Translate("Load custom sample"));
  if (!path) return;
  try {
    const auto sample = ReadAudioFile(*this, *path);
    if (!sample) return;
    m_generator.SetCustomSample(*sample);
  } catch (const MException& error) {
    return ShowErrorMessage(error, this);
  }
  m_editor.OnValueChanged();
}
