/*
 * Shows the targets of a modulator or a multiparameter as a list, and the parameter, range and
 * shape of the selected one. The controls are bound to functions that look up the selected target
 * at each call, so a new selection needs no new bindings. Refresh brings the list in line with the
 * container and then shows the selected target; Actualise only rereads the settings. Edits go into
 * the container's targets, and the class is instantiated at the end for its two kinds of target.
 */
#include "modulation/editor/targets/MTargetPanel.h"

#include "core/text/Translate.h"
#include "graphs/curves/MEnvelopeEditorControl.h"
#include "gui/content/Abridge.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/targets/MTargetValue.h"
#include "modulation/editor/targets/SelectParameter.h"
#include "plugin/automation/AutomationAdapter.h"
#include "values/MValueEnum.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/dialogs/messages.h"

namespace {

constexpr char kModulatorTargetsHelp[] =
    "<name>Parameters panel</name> configures how the modulator assignes values to the target parameters.";
constexpr char kMultiParameterTargetsHelp[] =
    "<name>Parameters panel</name> configures how the multiparameter assignes values to the target parameters.";
constexpr char kAddToModulatorHelp[] =
    "<name><img icon=add> button</name> adds a parameter to the list of controlled parameters. Alternativelly you can "
    "use the learn feature available by right clicking the modulator button for example.";
constexpr char kAddToMultiParameterHelp[] =
    "<name><img icon=add> button</name> adds a parameter to the list of controlled parameters. Alternativelly you can "
    "use the learn feature available by right clicking the multiparameter button for example.";
constexpr char kDeleteHelp[] =
    "<name><img icon=delete> button</name> deletes the selected parameter from the list of controlled parameters.";
constexpr char kModulatedParameterHelp[] =
    "<name>Parameter</name> defines target parameter being modulated. The set contains all automatable parameters.";
constexpr char kControlledParameterHelp[] =
    "<name>Parameter</name> defines target parameter being controlled. The set contains all automatable parameters.";
constexpr char kFirstRangeHelp[] =
    "<name>Use first parameter's range</name> makes the parameter use the same range as the first parameter in the "
    "list. This is often useful if want to control the range somehow and apply the range to multiple parameters.";
constexpr char kShapeGraphHelp[] =
    "<name>Shape graph</name> lets you tweak the shape of the curve used to control selected parameter. X axis shows "
    "the original values, Y axis defines the results. Note that this takes some CPU, therefore you have to enable it "
    "using the <img icon=enable> button in the caption.";

// Shared by the labels of the parameter and of the range mode, so that both get the same minimal
// width.
constexpr int32_t kLabelWidth = 100;

// In the order in which the host has them.
enum RangeSetting : int32_t { kValue, kMaxValue, kDepth };
// Indexed by RangeSetting, so the entries have to keep its order. The pointer to member says which
// record of the target is meant, which lets one loop in AddRange build all three controls.
constexpr struct {
  MPluginParameter MParameterTarget::*record;
  const char* name;
  const char* label;
  const char* help;
} kRangeSettings[] = {
    {&MParameterTarget::value, "Value", "Value", "<name>Value</name> defines center value of the modulation."},
    {&MParameterTarget::maxValue, "MaxValue", "Maximal value",
     "<name>Maximal value</name> defines limit when <reference>interval mode</reference> is being used."},
    {&MParameterTarget::range, "Depth", "Depth",
     "<name>Depth</name> defines modulation range, size of the interval from which the values are used. Higher depth "
     "causes higher modulation and more audible effect."},
};

}  // namespace

// --- Building

template <class Target>
MTargetPanel<Target>::MTargetPanel(MControl* parentControl, const MString& panelName,
                                   MParameterToEditContainer<Target>& container, MAudioPlugin& plugin,
                                   MValueControlKind valueKind)
    : MPanel(parentControl, panelName, Framed),
      m_container(container),
      m_plugin(plugin),
      m_shape([this]() -> MEnvelope& { return GetSelectedTarget().shape; }, &container.GetLock()) {
  SetCaption(Translate("Parameters"));
  SetHelpText(Translate(kIsModulator ? kModulatorTargetsHelp : kMultiParameterTargetsHelp));
  AddList();
  AddParameterRow();

  // The list and the parameter row lie outside the pages, so they stay when the page changes.
  // Other pages can join this layout, as the bank page of a multiparameter does.
  m_pages = &AddClient<MContainer>("Pages").template AddLayout<MLayoutSwitch>();
  m_rangePage = &m_pages->Add<MContainer>("Normal");
  AddRange(m_rangePage->AddLayout<MLayoutTop>().Add<MContainer>("ParameterSettings"), valueKind);
  AddShape();
  m_pages->SwitchTo(m_rangePage, false);
  // Comes last, since it fills the list, the button and the shape's editor that were made above.
  Refresh();
}

// A new target has no name yet.
template <class Target>
MString MTargetPanel<Target>::GetName(const Target& target) const {
  return target.name.IsEmpty() ? m_plugin.GetParameterID(target.index) : target.name;
}

// The shape's editor goes before the shape.
template <class Target>
MTargetPanel<Target>::~MTargetPanel() {
  DeleteChildren();
}

template <class Target>
void MTargetPanel<Target>::AddList() {
  m_list = &AddLayout<MLayoutTop>().template Add<MStringListBox>("List");
  m_list->SetMinClientSize(250, 0);
  m_list->itemChecks = true;
  m_list->minVisibleRows = kIsModulator ? 8 : 5;
  m_list->SelectEvent.Connect(this, [this] { OnTargetSelected(); });
  m_list->CheckEvent.Connect(this, [this](MOnItemParams<MStringListBoxItem*>* row) { OnTargetChecked(*row->item); });
  // A double click does the same as the button of the parameter row.
  m_list->leftDoubleClickEvent.Connect(this, [this] { OnChooseParameter(); });

  auto& buttons = m_list->AddLayout<MLayoutTop>();
  buttons.Add<MButton>("add", MStdIcon::Add, [this] { OnAddTarget(); })
      .SetHelpText(Translate(kIsModulator ? kAddToModulatorHelp : kAddToMultiParameterHelp));
  buttons.Add<MButton>("delete", MStdIcon::Delete, [this] { OnDeleteTarget(); }).SetHelpText(Translate(kDeleteHelp));
}

template <class Target>
void MTargetPanel<Target>::AddParameterRow() {
  MContainer& row = AddLayout<MLayoutTop>().template Add<MContainer>("Target");
  // Created without text; ShowSelectedTarget gives it the name of the parameter.
  m_parameterButton = &row.Add<MButton>("Parameter", "", [this] { OnChooseParameter(); });
  m_parameterButton->SetHelpText(Translate(kIsModulator ? kModulatedParameterHelp : kControlledParameterHelp));
  row.AddLabeledControl(Translate("Parameter"), *m_parameterButton).SetMinClientSize(kLabelWidth, 0);
}

// Ties a control to a field of whichever target is selected. The pointer to member is copied into
// both functions, and the target is looked up when they run, so the binding survives a change of
// the selection.
template <class Target>
template <class Control, class Field>
Control& MTargetPanel<Target>::BindField(Control& control, Field MParameterTarget::*field) {
  return m_settings.Bind(
      control, [=, this] { return GetSelectedTarget().*field; },
      [=, this](Field edited) { GetSelectedTarget().*field = edited; });
}

template <class Target>
void MTargetPanel<Target>::AddRange(MControl& settings, MValueControlKind valueKind) {
  m_rangeMode =
      &BindField(settings.Add<MSwitcher>("RangeMode", std::make_unique<MValueEnum<MRangeMode>>(MRangeMode::UpAndDown)),
                 &MParameterTarget::rangeMode);
  m_rangeMode->SetHelpText(Translate(kRangeModeHelp));
  settings.AddLabeledControl(Translate("Range mode"), *m_rangeMode).SetMinClientSize(kLabelWidth, 0);

  // Controls of another kind than trackers are arranged in a grid of six columns.
  if (valueKind != MValueControlKind::Tracker) settings.AddLayout<MLayoutGrid>(6);
  for (const int32_t k : {kValue, kMaxValue, kDepth}) {
    const auto& setting = kRangeSettings[k];
    std::unique_ptr<MValue> value = std::make_unique<MValuePercents>(1.0, 0, 1);
    // Only the depth stays in percents. The other two get a value that depends on the target's
    // parameter, which they ask for through a function because m_parameter changes with the
    // selection.
    if (k != kDepth) value = std::make_unique<MTargetValue>(m_plugin, 0.5, [this] { return m_parameter; });
    // The functions may keep a reference to the setting after the loop, because it lies in the
    // constant table. The loop's k is copied instead.
    m_rangeControls[k] = &m_range.Bind(
        AddValueControl(settings, valueKind, Translate(setting.label), setting.name, std::move(value)),
        [&setting, this] { return (GetSelectedTarget().*setting.record).GetValue(); },
        [&setting, k, this](double edited) {
          m_container.SyncTargets();
          (GetSelectedTarget().*setting.record).SetValue(edited);
          // Remembered for OnTargetValueChanged, which sends the automation of this one setting.
          m_editedSetting = k;
        });
    m_rangeControls[k]->SetHelpText(Translate(setting.help));
  }

  auto& boxes = settings.AddLayout<MLayoutTop>();
  BindField(boxes.Add<MCheckBox>("Invert", Translate("Invert")), &MParameterTarget::invert)
      .SetHelpText(
          Translate("<name>Invert</name> checkbox inverts the modulator shape, so minimum becomes maximum etc."));
  // Kept in a member because EnableRangeControls disables it for the first target.
  m_useFirstRange = &BindField(boxes.Add<MCheckBox>("UseFirstRange", Translate("Use first parameter's range")),
                               &MParameterTarget::useFirstRange);
  m_useFirstRange->SetHelpText(Translate(kFirstRangeHelp));
}

template <class Target>
void MTargetPanel<Target>::AddShape() {
  // The editor works on the envelope in m_shape and not on the target's own. ShowSelectedTarget
  // fetches the target's shape with Reread, and OnShapeChanged puts the edited one back with
  // Write.
  m_shapeEditor = &m_rangePage->AddClient<MEnvelopeEditorControl>("Shape", &m_shape.envelope, nullptr);
  m_shapeEditor->SetCaption(Translate("Shape"), MCaptionType::Small);
  m_shapeEditor->SetControlType(MControlType::Panel);
  m_shapeEditor->SetMinClientSize(0, 150);
  m_shapeEditor->SetHelpText(Translate(kShapeGraphHelp));
  m_shapeEditor->changeEvent.Connect(this, [this] { OnShapeChanged(); });

  auto& enable = m_shapeEditor->AddCaptionButton<MCaptionButtonEnable>(MValueRef<bool>(), m_shapeEditor);
  enable.name = "ShapeEnabled";
  enable.infoText = Translate(
      "<name><img icon=enable> button</name> makes the parameter follow the graph instead of a straight line.");
  // The graph and its caption button are bound together to the one flag of the selected target.
  m_settings.BindCopy(
      {*m_shapeEditor, enable}, [this] { return GetSelectedTarget().shapeEnabled; },
      [this](bool on) { GetSelectedTarget().shapeEnabled = on; });
}

// --- Showing

template <class Target>
void MTargetPanel<Target>::Refresh() {
  // Carries the name and the check out of the locked block, so that the list is filled without
  // holding the locks.
  struct Row {
    MString name;
    bool enabled;
  };
  std::vector<Row> rows;
  {
    // OnAddTarget takes the two locks in the same order. Threads that took them in opposite orders
    // could block each other for good.
    const MLockGuard processing(&m_plugin.processingLock), guard(&m_container.GetLock());
    for (Target* target : m_container.targets) {
      rows.push_back({GetName(*target), target->enabled});
    }
    // Read under the same locks as the rows, so that the position and the rows belong to the same
    // state of the container.
    m_selectedTarget = GetSelectedPosition();
  }
  // Rows that stay are kept, and with them the list's scroll position.
  while (m_list->GetItems().Count() > std::ssize(rows)) m_list->DeleteItemAt(m_list->GetItems().Count() - 1);
  // Reuses the rows that are there and appends the rest: with three rows and five targets, 0 to 2
  // get new contents, and 3 and 4 are added. Surplus rows have already been deleted from the end.
  for (int32_t i = 0; i < std::ssize(rows); ++i) {
    MStringListBoxItem& item = i < m_list->GetItems().Count() ? *m_list->GetItem(i) : m_list->EmplaceItem();
    item.text = rows[i].name;
    item.SetCheck(rows[i].enabled ? MCheckBoxState::On : MCheckBoxState::Off);
  }
  m_list->SetSelected(m_selectedTarget, false);
  m_list->Actualise();
  ShowSelectedTarget();
}

// Shows everything below the list for the selected target. Refresh ends here, and so does a click
// on a row, which leaves the rows themselves unchanged.
template <class Target>
void MTargetPanel<Target>::ShowSelectedTarget() {
  MString parameterID;
  {
    const MLockGuard guard(&m_container.GetLock());
    // Copied out of the target for the range values and for the choice of a parameter, which use
    // it later without the lock.
    m_parameter = GetSelectedTarget().index;
    parameterID = GetName(GetSelectedTarget());
  }
  // While a change is queued, the graph holds edits that OnShapeChanged hasn't written yet.
  // Rereading the target now would discard them.
  if (!m_shapeEditor->changeEvent.IsQueued()) m_shape.Reread(m_shapeEditor->GetGraph());
  m_parameterButton->SetContent(Abridge(parameterID));
  Actualise();
  for (MControl* control : m_rangeControls) control->Actualise();  // the units may be others
  // Raised last, so that listeners such as the bank page find the panel already showing the new
  // target.
  refreshedEvent.Raise({nullptr, this});
}

template <class Target>
void MTargetPanel<Target>::Actualise() {
  // Comes before the bindings are refreshed, so that they read targets that are already in step.
  m_container.SyncTargets();
  m_settings.Refresh();
  m_range.Refresh();
  EnableRangeControls();
}

// The first target has its own range whatever useFirstRange says, as it has no other to follow.
// The maximal value and the depth exclude each other: with an own range in interval mode the
// former is enabled and the latter not. A later target that uses the first one's range has the
// mode and all three controls disabled, but can still clear its box.
template <class Target>
void MTargetPanel<Target>::EnableRangeControls() {
  bool isFirst, hasOwnRange, isInterval;
  {
    // One lock covers all three answers, so that they describe the same target in the same state.
    const MLockGuard guard(&m_container.GetLock());
    isFirst = GetSelectedPosition() == 0;
    hasOwnRange = isFirst || !GetSelectedTarget().useFirstRange;
    isInterval = GetSelectedTarget().rangeMode == MRangeMode::Interval;
  }
  m_useFirstRange->SetEnabled(!isFirst);
  m_rangeMode->SetEnabled(hasOwnRange);
  m_rangeControls[kValue]->SetEnabled(hasOwnRange);
  m_rangeControls[kMaxValue]->SetEnabled(hasOwnRange && isInterval);
  m_rangeControls[kDepth]->SetEnabled(hasOwnRange && !isInterval);
}

// --- What the user does. The model checks no position, so each is taken under the locks that the model takes anyway.

template <class Target>
void MTargetPanel<Target>::OnTargetSelected() {
  // Only the position changes, so the list needs no refresh.
  m_selectedTarget = m_list->GetCurrentIndex();
  ShowSelectedTarget();
}

template <class Target>
void MTargetPanel<Target>::OnTargetChecked(const MStringListBoxItem& item) {
  // The event brings the row itself, so its position has to be looked up.
  const int32_t position = m_list->GetItemIndex(&item);
  const MUserStep step(m_plugin);
  const MLockGuard guard(&m_container.GetLock());
  // The container may have changed since the list was filled, so the position is tested against
  // the present targets, under the lock that also covers its use.
  if (position < 0 || position >= m_container.targets.Count()) return;
  m_container.EnableTarget(position, item.GetCheck() != MCheckBoxState::Off);
}

template <class Target>
void MTargetPanel<Target>::OnChooseParameter() {
  // Called without a lock, as the user may take any time to choose. A negative result means that
  // nothing was chosen, and the target stays as it is.
  const int32_t parameter = SelectParameter(m_plugin, *this, m_parameter);
  if (parameter < 0) return;
  {
    const MUserStep step(m_plugin);
    const MLockGuard guard(&m_container.GetLock());
    // The position is asked for only now, under the lock, since the targets may have changed
    // during the choice.
    m_container.ChooseParameter(GetSelectedPosition(), parameter);
  }
  Refresh();
}

template <class Target>
void MTargetPanel<Target>::OnAddTarget() {
  const int32_t parameter = SelectParameter(m_plugin, *this, 0);
  if (parameter < 0) return;
  {
    const MLockGuard processing(&m_plugin.processingLock), guard(&m_container.GetLock());
    // The new target goes right after the selected one and becomes the selection itself: with
    // position 2 selected, it is added at 3.
    m_selectedTarget = GetSelectedPosition() + 1;
    m_container.AddTarget(m_selectedTarget, parameter);
  }
  // Refresh takes both locks itself, so it is called after the block has released them.
  Refresh();
}

template <class Target>
void MTargetPanel<Target>::OnDeleteTarget() {
  {
    const MUserStep step(m_plugin);
    const MLockGuard guard(&m_container.GetLock());
    if (m_container.DeleteTarget(GetSelectedPosition())) return;  // the model has the list refreshed
  }
  // Reached only when DeleteTarget has refused. The block has ended by then, so no lock is held
  // while the user reads the message.
  ShowInformationMessage(Translate("There must be at least one parameter for each modulator."), this);
}

// Passes an edit of the range on as automation. PublishRanges runs first, so that the sending
// follows the publishing. Targets from position kPublishedTargets on have no published range, so
// the method ends early for them. m_editedSetting then selects the value, the maximal value or the
// depth within the published range.
template <class Target>
void MTargetPanel<Target>::OnTargetValueChanged() {
  m_container.PublishRanges();
  if (m_selectedTarget >= MParameterToEditContainer<Target>::kPublishedTargets) return;
  const MPluginParameter* published;
  {
    const MLockGuard guard(&m_container.GetLock());
    published = m_container.GetPublishedRange(GetSelectedPosition())[m_editedSetting];
  }
  // Sent after the lock has been released. A setting without an adapter is passed over.
  if (published->adapter) published->adapter->SendAllAutomation();
}

template <class Target>
void MTargetPanel<Target>::OnShapeChanged() {
  const MLockGuard guard(&m_container.GetLock());
  // The target has to receive the edited envelope before UpdateShape runs on it. One lock spans
  // both, so that nobody who takes it finds the new envelope without its update.
  m_shape.Write();
  GetSelectedTarget().UpdateShape();
}

// The template's members are defined in this source file, so each kind of target needs its
// instantiation here. Without it, code that uses the panel for that kind wouldn't link.
template class MTargetPanel<MLFOParameter>;
template class MTargetPanel<MMultiParameterParameter>;
