/*
 * Builds a window whose controls write straight into the objects of its subject, and tells the
 * owner after each edit. The constructor fills three panels: check boxes and mode switchers go
 * through m_bindings, which writes under the lock and then runs ShowCustomShapes and
 * PostChangeEvent, while the two shape editors take the lock themselves and post the change on
 * their own. ShowCustomShapes keeps each shape editor visible just while its mode is a custom one.
 * Actualise goes the other way, from the subject to the controls, after settings have been loaded.
 */
#include "dsp/editor/MDynamicsProcessorAdvancedSettings.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "dsp/editor/equalizer/MEqEditor.h"
#include "graphs/curves/MEnvelopeEditorControl.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "values/MValueEnum.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/buttons/buttonRows.h"

namespace {

constexpr const char* kWindowHelp =
    "<name>Advanced settings</name> define how the level of the signal is measured, how the detector follows it, and "
    "which frequencies it hears.";
// For the title, the word for the stage, and the mode that the untouched graph is like.
constexpr const char* kShapeHelp =
    "<name>{0}</name> controls the ratio between pumping and distortion. The actual {1} time depends on the mode. "
    "Slow modes pump more and distort less, fast modes do the opposite.<p>The two <value>Custom</value> modes let you "
    "draw the shape. The graph converts the difference between the input level and the envelope into speed. With 100% "
    "everywhere <value>Custom</value> behaves like <value>{2}</value>. A right point at 200% follows big jumps four "
    "times faster, a left point at 0% slows the envelope down near the input level.";

// Takes a layout, not a control, so that the caller chooses where the panel goes: the two
// detectors get layouts of the left container, the equalizer goes straight into the columns.
MControl& AddPanel(MLayout& layout, const char* name, const char* title) {
  auto& panel = layout.Add<MPanel>(name, MPanel::Framed);
  panel.SetCaption(Translate(title));
  return panel;
}

}  // namespace

MDynamicsProcessorAdvancedSettings::MDynamicsProcessorAdvancedSettings(const MString& windowName, const MString& title,
                                                                       Subject subject, MValueControlKind valueKind)
    : MWindow(nullptr, windowName, title), m_subject(subject) {
  SaveOnlyPlacement();
  SetHelpText(Translate(kWindowHelp));
  MOkCancelButtons::Create(*this, MOkCancelButtons::OkOnly);
  auto& columns = AddLayout<MLayoutHorizontal>();
  auto& left = columns.Add<MContainer>("left");
  AddLevelDetector(AddPanel(left.AddLayout<MLayoutTop>(), "RMS", "Signal level detector"));
  AddEnvelopeDetector(AddPanel(left.AddLayout<MLayoutVertical>(), "EnvelopeDetector", "Envelope detector"));
  AddEqualizer(AddPanel(columns, "SideChainEq", "Side-chain equalizer"), valueKind);
  // Comes after the panels because it walks m_shapes, which AddEnvelopeDetector fills. It hides
  // the editors whose modes are not custom before the window is first shown.
  ShowCustomShapes();
}

void MDynamicsProcessorAdvancedSettings::AddLevelDetector(MControl& panel) {
  panel.SetMinClientSize(400, 0);  // the explanations wrap: in one line they are wider than a screen
  // The setting is passed by reference and stays bound after this method has returned, so it has
  // to be a field of the subject and not a local. The first box belongs to the follower's
  // settings, the other two to those of the side chain.
  const auto add = [&](const char* boxName, const char* title, const char* info, bool& setting) {
    auto& box = panel.AddLayout<MLayoutTop>().Add<MCheckBoxWithInfo>(boxName, Translate(title), Translate(info));
    box.flags.plastic = true;
    m_bindings.Bind<MCheckBox>(box, setting);
  };
  add("TrueRMS", "True RMS",
      "Enables true RMS calculation instead of simplified approximation with a little different response.",
      m_subject.settings.trueRMS);
  add("DynamicsPsychoAcousticPrefiltering", "Psycho-acoustic prefiltering",
      "Enables simulation of human hearing system and makes the processor use an approximated loudness as input level.",
      m_subject.sideChain.settings.prefiltering);
  add("ThreePhaseFiltering", "Spectral smoothing",
      "Enables special pre processing, which can further reduce distortion, especiall with low attack values.",
      m_subject.sideChain.settings.smoothing);
}

void MDynamicsProcessorAdvancedSettings::AddEnvelopeDetector(MControl& panel) {
  // Fills the placeholders of kShapeHelp: the translated label, the word for the stage, and the
  // name of the mode that a flat custom graph equals, which is Fast for the attack and Slow for
  // the release.
  const auto addMode = [&](const char* switcherName, const char* label, const char* stage,
                           MAttackReleaseMode likeCustom, MAttackReleaseMode& mode) {
    auto& switcher =
        panel.Add<MSwitcher>(switcherName, std::make_unique<MValueEnum<MAttackReleaseMode>>(MAttackReleaseMode::Fast));
    switcher.SetHelpText(Format(Translate(kShapeHelp), Translate(label), stage, EnumToString(likeCustom)));
    panel.AddLabeledControl(Translate(label), m_bindings.Bind(switcher, mode));
  };
  addMode("AttackMode", "Attack shape", "attack", MAttackReleaseMode::Fast, m_subject.settings.attackMode);
  addMode("ReleaseMode", "Release shape", "release", MAttackReleaseMode::Slow, m_subject.settings.releaseMode);

  auto& row = panel.AddLayout<MLayoutHorizontal>();
  // The editor works on the follower's own curve and gets the lock to do so. Its edits bypass
  // m_bindings, hence the separate connection to PostChangeEvent. The pair stored in m_shapes
  // refers to the same mode that the switcher above edits, so switching it shows or hides this
  // editor.
  const auto addShape = [&](const char* editorName, const char* title, MEnvelope& curve, MAttackReleaseMode& mode) {
    auto& editor = row.Add<MEnvelopeEditorControl>(editorName, &curve, &m_subject.lock);
    editor.SetCaption(Translate(title));
    editor.ClearCaptionButtons();  // these shapes have no presets
    editor.SetMinClientSize(200, 200);
    editor.changeEvent.Connect(this, [this] { PostChangeEvent(); });
    m_shapes.push_back({mode, editor});
  };
  addShape("AttackShape", "Custom attack shape", m_subject.follower.attackCurve, m_subject.settings.attackMode);
  addShape("ReleaseShape", "Custom release shape", m_subject.follower.releaseCurve, m_subject.settings.releaseMode);
}

void MDynamicsProcessorAdvancedSettings::AddEqualizer(MControl& panel, MValueControlKind valueKind) {
  m_equalizer = &panel.AddClient<MEqEditor>("EqEditor", m_subject.sideChain.equalizer, valueKind);
  m_equalizer->SetMinClientSize(300, 300);
  auto& enable = panel.AddCaptionButton<MCaptionButtonEnable>(false, &panel);
  enable.name = "Enabled";
  enable.infoText = Translate(
      "<name><img icon=enable> button</name> enables or disables the side-chain equalizer. It is disabled by default "
      "to lower CPU consumption.");
  // A reference into the subject, which outlives the window. The lambdas therefore reach the
  // setting itself and stay valid when this method has returned.
  bool& isEnabled = m_subject.sideChain.settings.equalizerEnabled;
  m_bindings.BindCopy(
      {panel, enable}, [&isEnabled] { return isEnabled; }, [&isEnabled](bool on) { isEnabled = on; });
}

void MDynamicsProcessorAdvancedSettings::ShowCustomShapes() {
  for (const auto& [mode, editor] : m_shapes) {
    bool isCustom;
    {
      // The lock covers just the reading of the mode. It is free again before the window is laid
      // out anew, so other threads do not wait for that.
      const MLockGuard guard(&m_subject.lock);
      // Relies on the order of the enumeration: the custom modes have to stay behind the others,
      // and a mode added after Custom counts as custom too.
      isCustom = mode >= MAttackReleaseMode::Custom;
    }
    // Runs after each bound edit, so a shape that is already in the right state costs no new
    // layout.
    if (editor.flags.visible == isCustom) continue;
    editor.SetVisible(isCustom);
    UpdateMinimalSize();
  }
}

void MDynamicsProcessorAdvancedSettings::Actualise() {
  m_bindings.Refresh();
  ShowCustomShapes();
  for (const Shape& shape : m_shapes) shape.editor.Actualise();
  m_equalizer->Actualise();
}
