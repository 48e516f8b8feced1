/*
 * Builds the controls for the limits, the algorithm and the transformation curve of the band
 * fitting, and ties them straight to the core's settings. Edits go through m_bindings, or through
 * m_transformation for the curve, and both are given the analyser's lock. The timer works the
 * other way and brings changes made elsewhere back into the controls.
 */
#include "product/editor/MAutoEqSettingsWindow.h"

#include "core/text/Translate.h"
#include "dsp/bandfit/PirrovantCore.h"
#include "graphs/curves/MEnvelopeEditorControl.h"
#include "gui/layouts/layouts.h"
#include "product/editor/autoEqHelp.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/buttons/buttonRows.h"

using namespace AutoEqHelp;

namespace {

// In milliseconds, so the controls catch up with the core about ten times a second.
constexpr int32_t kRefreshMs = 100;

// A value like the core's, with a variable of its own.
template <class Value>
MValueHolder MakeValueLike(const Value& setting) {
  // The control gets the setting's default, range and format; the current number reaches it
  // through the binding, not from here.
  auto value = std::make_unique<Value>(setting.defaultValue, setting.min, setting.max);
  value->format = setting.format;
  return value;
}

}  // namespace

MAutoEqSettingsWindow::MAutoEqSettingsWindow(PirrovantCore& core, MValueControlKind controlKind)
    : MWindow(nullptr, "EqSettings", Translate("Settings")),
      m_core(core),
      m_bindings(core.analyser.lock),
      m_transformation(core.transformation, core.analyser.lock) {
  SaveOnlyPlacement();
  AddValues(controlKind);
  AddFittingOptions();
  AddTransformation();
  MOkCancelButtons::Create(*this).cancel->SetHelpText(Translate(kCancel));
  // Comes after AddTransformation, because OnTimer dereferences m_transformationEditor, which is
  // null until then.
  SetTimer(kRefreshMs);
}

// The members are destroyed before the base class, so children left to the base would outlive
// m_bindings and m_transformation.
MAutoEqSettingsWindow::~MAutoEqSettingsWindow() {
  DeleteChildren();  // they refer to members
}

// Both lambdas hold a reference to the setting, so it has to stay in place for as long as the
// binding is used.
template <class Value>
void MAutoEqSettingsWindow::BindValue(MControlValue& control, Value& setting, const char* help) {
  control.SetHelpText(Translate(help));
  m_bindings.Bind(
      control, [&setting] { return setting.Get(); }, [&setting](auto edited) { setting.Set(edited); });
}

void MAutoEqSettingsWindow::AddValues(MValueControlKind kind) {
  AddLayout<MLayoutGrid>(kind == MValueControlKind::Tracker ? 2 : 4);
  const auto add = [&](const char* controlName, const char* label, auto& setting, const char* help) {
    BindValue(AddValueControl(*this, kind, Translate(label), controlName, MakeValueLike(setting)), setting, help);
  };
  add("bottomfreq", "Bottom frequency", m_core.lowestFrequency, kBottomFrequency);
  add("topfreq", "Top frequency", m_core.highestFrequency, kTopFrequency);
  add("maxbands", "Maximum bands", m_core.maxBands, kMaximumBands);
  add("SpaceInMixLimit", "Space in mix limit", m_core.spaceInMixLimit, kSpaceInMixLimit);
}

void MAutoEqSettingsWindow::AddFittingOptions() {
  AddLayout<MLayoutGrid>(2);
  auto& algorithm = Add<MSwitcher>("Algorithm", std::make_unique<MValueEnum<ZeltAlgorithm>>(ZeltAlgorithm::Default));
  AddLabeledControl(Translate("Algorithm"), algorithm);
  BindValue(algorithm, m_core.algorithm, kAlgorithm);

  MLayout& row = AddLayout<MLayoutTop>();
  m_bindings.Bind(row.Add<MCheckBox>("neveramplify", Translate("Never amplify")), m_core.neverAmplify)
      .SetHelpText(Translate(kNeverAmplify));
  m_bindings.Bind(row.Add<MCheckBox>("disablepassnotch", Translate("Disable pass/notch")), m_core.disablePassNotch)
      .SetHelpText(Translate(kDisablePassNotch));
}

void MAutoEqSettingsWindow::AddTransformation() {
  m_transformationEditor = &AddClient<MEnvelopeEditorControl>("envelope", &m_transformation.envelope, nullptr);
  m_transformationEditor->SetCaption(Translate("Transformation"));
  m_transformationEditor->SetHelpText(Translate(kTransformation));
  // The editor changes the copy's envelope; without this the core would keep the old curve.
  m_transformationEditor->changeEvent.Connect(this, [this] { m_transformation.Write(); });
}

void MAutoEqSettingsWindow::OnTimer() {
  m_bindings.Refresh();
  m_transformation.Reread(m_transformationEditor->GetGraph());
}
