/*
 * Turns an effect's parameter records into a panel of controls and keeps the two in step.
 * SetPlugin clears the old panel, chooses the areas, adds the controls in the order that GetOrder
 * works out, and lets the effect open its own editor in the user area. An edit goes through
 * OnEdited to the host and to the main panel, which shows it here and in the advanced window;
 * changes by the effect come in through OnListNotify. The lists of controls and caption switches
 * hold plain pointers to child controls, so Clear empties them before it deletes the children.
 */
#include "plugin/editor/MPluginParameters.h"

#include <numeric>

#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "plugin/automation/AutomationAdapter.h"
#include "plugin/editor/parameterControls.h"
#include "plugin/effect/MPlugin.h"
#include "plugin/effect/MPluginHost.h"
#include "presets/editor/MPresetBar.h"
#include "widgets/buttons/MButton.h"
#include "widgets/labels/MStatic.h"
#include "widgets/scrolling/MScroller.h"

using Place = MParameterLook::Place;

// --- Life

MPluginParameters::MPluginParameters(MControl* parentControl, const MString& panelName, bool framed, bool scrollable)
    : MPanel(parentControl, panelName, framed), m_pages(&AddLayout<MLayoutSwitch>()) {
  flags.partOfParentHelp = true;
  if (scrollable) m_scroller = &m_pages->Add<MScroller>("container", MScroller::VerticalBar, MControlType::Empty);
  m_fillContainer = &m_pages->Add<MContainer>("fillcontainer");
}

// Closes the effect's editor while the area that it was opened in still exists. After an earlier
// Clear this does nothing, as the host is null by then.
MPluginParameters::~MPluginParameters() { Clear(); }

void MPluginParameters::SetPlugin(MPluginHost* host, bool advanced) {
  // The same host again changes nothing, even if `advanced` differs. To rebuild the panel for it,
  // pass null first.
  if (host == m_host) return;
  {
    const MRootRedrawGuard notYet(*this);
    // Must come before the new host is stored: it closes the old one's editor and leaves m_host
    // null.
    const bool hadFocus = Clear();
    m_host = host;
    m_isAdvanced = advanced;
    if (host) {
      const MPlugin& effect = *host->GetPluginObject();
      m_kind = ToValueControlKind(effect.processInfo->editorMode);
      // The bindings work with the effect's lock, and must exist before BuildControls ties
      // controls to them.
      m_bindings = std::make_unique<MBindings>(effect.lockPointer);
      BuildAreas();
      BuildControls();
      // The advanced window neither listens to the host nor opens the effect's editor. The main
      // panel does both, and passes updates on.
      if (!advanced) {
        host->valuesChangedEvent.Connect(this, &MPluginParameters::OnListNotify);
        host->groupLoadedEvent.Connect(this, [this] { Actualise(); });
        host->OpenEditor(m_userArea);
      }
      // BuildAreas has chosen the target, and the page that is shown has to be the one that holds
      // it.
      const bool scrolls = m_target != m_fillContainer;
      m_pages->SwitchTo(scrolls ? m_scroller : m_fillContainer, false);
      scrolls ? m_scroller->Actualise() : m_fillContainer->ComputeMinimalSizes();
      if (hadFocus) m_parameterArea->FocusPrevious();
    }
  }
  // Outside the block, so the redraw guard is gone by now. A null host needs this too, as the
  // panel is then empty.
  Relayout();
}

// The advanced window goes first, as it works on the same host and points back to this panel. Once
// m_host is null, UpdateParameter and Actualise return at once, should the effect cause them while
// its editor closes. m_target is null until the first host comes, so the early return also
// protects the last line.
bool MPluginParameters::Clear() {
  m_advanced.reset();
  m_controls.clear();
  m_captionSwitches.clear();
  MPluginHost* host = std::exchange(m_host, nullptr);
  if (!host) return false;
  if (!m_isAdvanced) {
    host->valuesChangedEvent.Disconnect(this);
    host->groupLoadedEvent.Disconnect(this);
    host->CloseEditor(m_userArea);
  }
  m_bindings.reset();
  return m_target->DeleteChildren();
}

// --- The records

MPluginParameter& MPluginParameters::GetRecord(int32_t index) const {
  return *m_host->parameterBlock->parameters[index];
}

// A record has one variant for each kind of control, so m_kind must be set before this is asked.
const MParameterLook::Variant& MPluginParameters::GetVariant(int32_t index) const {
  return GetRecord(index).look.variants[static_cast<size_t>(m_kind)];
}

// The main panel leaves out the place Advanced, and the advanced window the place Main. A place
// that is neither passes in both.
bool MPluginParameters::IsShown(int32_t index) const {
  const MPluginParameter& record = GetRecord(index);
  return record.kind != MPluginParameter::None && !record.look.hidden &&
         record.look.place != (m_isAdvanced ? Place::Main : Place::Advanced);
}

// Works through the list once and shifts a record by its `move` when it is first met. After a
// shift to the right `place` stays, because another record has slid into it; isMoved keeps the
// shifted one from moving again when it is reached. With four records and a move of 2 on record 1,
// the order 0 1 2 3 becomes 0 2 3 1. A move beyond either end stops at that end.
std::vector<int32_t> MPluginParameters::GetOrder() const {
  std::vector<int32_t> order(m_host->parameterBlock->parameters.Count());
  std::iota(order.begin(), order.end(), 0);
  std::vector<bool> isMoved(order.size());
  for (int32_t place = 0, last = static_cast<int32_t>(order.size()) - 1; place <= last;) {
    const int32_t index = order[place], offset = isMoved[index] ? 0 : GetVariant(index).move;
    isMoved[index] = true;
    order.erase(order.begin() + place);
    order.insert(order.begin() + std::clamp(place + offset, 0, last), index);
    if (offset <= 0) ++place;
  }
  // Left until now so that records which aren't shown still count as steps in the moves above.
  std::erase_if(order, [&](int32_t index) { return !IsShown(index); });
  return order;
}

// --- Building

void MPluginParameters::BuildAreas() {
  const MEffectEditorLayout& wanted = m_host->parameterBlock->editorLayout;
  m_target = m_scroller && !wanted.fills ? &m_scroller->GetContainer() : m_fillContainer;
  // Without a split the parameters and the effect share the target. The advanced window is never
  // split, since the effect builds nothing in it.
  m_parameterArea = m_userArea = m_target;
  if (!wanted.isSplit || m_isAdvanced) return;

  MControl* left = m_target;
  MControl& right = m_target->Add<MContainer>("right");
  // Only this arrangement needs a container for the left side; in the other two the target itself
  // plays that part.
  if (wanted.isSideBySide) {
    left = &m_target->Add<MContainer>("left");
    m_target->AddLayout<MLayoutHorizontal>().AddControls(*left, right);
    if (wanted.hasNarrowRight) right.layoutRatioX = 0;
  } else if (wanted.hasNarrowRight) {
    m_target->AddLayout<MLayoutRight>().AddControl(right);
  } else {
    m_target->SetClientControl(&right);
  }
  const bool stacks = wanted.isSideBySide || wanted.hasNarrowRight;
  MLayout& layout = stacks ? static_cast<MLayout&>(left->AddLayout<MLayoutVertical>()) : left->AddLayout<MLayoutLeft>();
  m_parameterArea = &layout.Add<MContainer>("standard");
  // The parameters claim no share of the spare height, which leaves it to the effect's area below
  // them.
  m_parameterArea->layoutRatioY = 0;
  m_userArea = &layout.Add<MContainer>("user");
}

void MPluginParameters::BuildControls() {
  const std::vector<int32_t> order = GetOrder();
  Cursor cursor = {m_parameterArea};
  // The parameters in front of the first group get a place beside it.
  const auto firstGroup =
      std::ranges::find(order, MPluginParameter::Group, [&](int32_t i) { return GetRecord(i).kind; });
  // AddGroup puts a group with a column break beside what is already in cursor.band. Without this
  // band the first group would have nothing to stand beside and would open a band of its own.
  if (firstGroup != order.end() && GetVariant(*firstGroup).columnBreak) {
    cursor.band = &m_parameterArea->AddLayout<MLayoutTop>();
    cursor.container = &cursor.band->Add<MContainer>("MainContainer");
  }

  for (const int32_t index : order) {
    MPluginParameter& record = GetRecord(index);
    if (record.kind == MPluginParameter::Group) {
      AddGroup(cursor, index);
      continue;
    }
    // A record that names a number of columns starts a new grid in the same container; with 0 it
    // goes on in the present one.
    if (!cursor.grid || GetVariant(index).columns > 0) StartGrid(cursor, GetVariant(index).columns);
    // A switch meant for a caption needs a group that has one. Otherwise it becomes an ordinary
    // control in the grid.
    const bool hasCaption = cursor.group && cursor.group->controlType == MControlType::Panel;
    if (record.kind == MPluginParameter::Button) {
      AddButton(*cursor.grid, index);
    } else if (hasCaption && record.look.presentation == MParameterLook::Presentation::InCaption) {
      AddCaptionSwitch(*cursor.group, index, record.identifier, Translate(record.name));
    } else if (MControl* control = AddParameterControl(*cursor.grid, record, m_kind, *m_bindings)) {
      control->changeEvent.Connect(this, [this, index, control] { OnEdited(index, control); });
      m_controls[index] = control;
    }
  }
  // Asks the whole block and not `order`, from which the main panel's advanced records have been
  // removed.
  const auto isAdvanced = [](const MPluginParameter* record) { return record->look.place == Place::Advanced; };
  if (!m_isAdvanced && std::ranges::any_of(m_host->parameterBlock->parameters, isAdvanced)) AddAdvancedWindow();
  Actualise();
}

// A column is two cells wide, for a label and its control: 3 columns make 6 cells, and 0 counts as
// one column.
void MPluginParameters::StartGrid(Cursor& cursor, int32_t columns) {
  cursor.grid = &cursor.container->AddLayout<MLayoutGrid>(2 * std::max(columns, 1));
}

// A group without a column break opens a new band; one with a break joins the present band, if
// there is one.
void MPluginParameters::AddGroup(Cursor& cursor, int32_t index) {
  const MPluginParameter& record = GetRecord(index);
  const MParameterLook& look = record.look;
  const bool isBeside = GetVariant(index).columnBreak && cursor.band;
  if (!isBeside) cursor.band = &m_parameterArea->AddLayout<MLayoutTop>();
  auto& group = cursor.band->Add<MPanel>("Group" + MString::FromInt64(index), look.framed);
  if (look.framed) group.SetCaption(Translate(record.name));
  group.flags.collapsable = look.collapsable;
  // Groups side by side form a ring of collapse links. With A alone, B links to A and A to B. When
  // C joins, it takes over B's link to A, and B then links to C: A, B, C and back to A.
  if (isBeside && cursor.group) {
    group.collapseLink = cursor.group->collapseLink ? cursor.group->collapseLink : cursor.group;
    cursor.group->collapseLink = &group;
  }
  if (isBeside && !look.framed) group.AddLayout<MLayoutOccupyBorder>(8, 0, 0, 0);
  if (look.icon) group.AddLayout<MLayoutRight>().Add<MStatic>("icon", look.icon);
  if (record.presets) AddPresetBar(group, *record.presets, {.random = true, .compact = true});
  if (record.group.enabled) AddCaptionSwitch(group, index, "enable", MStdIcon::Enable);
  group.SetHelpText(Translate(record.helpText));
  // The cursor now stands in the group, so the records that follow land there until the next
  // group. Being in m_controls, the group is enabled by Actualise as a control is.
  m_controls[index] = cursor.container = cursor.group = &group;
  StartGrid(cursor, GetVariant(index).columns);
}

// No binding serves these buttons. A click writes the value here, under the effect's lock, and
// ShowCaptionSwitches reads it back.
void MPluginParameters::AddCaptionSwitch(MControl& group, int32_t index, const MString& buttonName,
                                         const MContentDataRef& content) {
  group.flags.saveSubControlState = false;
  MCaptionButton& button = group.AddCaptionButton(buttonName, content, MCaptionButton::Switch);
  if (GetRecord(index).kind == MPluginParameter::Switch) button.infoText = Translate(GetRecord(index).helpText);
  button.clickEvent.Connect(this, [this, index, &button] {
    {
      const MLockGuard processing(m_host->GetPluginObject()->lockPointer);
      GetRecord(index).SetValue(button.IsOn());
    }
    // The lock is released before this, so the host and the listeners aren't called under it.
    OnEdited(index, &button);
  });
  m_captionSwitches.push_back({&button, &group, index});
}

// A button has no value and so no binding: a click goes straight to the record's Press and not
// through OnEdited. The skipped cell keeps the grid in pairs.
void MPluginParameters::AddButton(MLayoutGrid& grid, int32_t index) {
  const MPluginParameter& record = GetRecord(index);
  auto& button = grid.Add<MButton>("Button" + MString::FromInt64(index), Translate(record.name),
                                   [&record, index] { record.Press(index); });
  button.SetHelpText(Translate(record.helpText));
  grid.SkipCells(1);
  m_controls[index] = &button;
}

void MPluginParameters::AddAdvancedWindow() {
  m_advanced = std::make_unique<MPluginParameters>(nullptr, m_host->name + "Advanced", Framed, true);
  // Leads edits in the window back to this panel. The `true` for SetPlugin below keeps the window
  // from making an advanced window of its own.
  m_advanced->m_main = this;
  m_advanced->controlType = MControlType::Window;
  m_advanced->CreateWindow(this, Translate("Advanced settings"), {.size = {400, 300}});
  m_advanced->SaveOnlyPlacement();
  m_advanced->SetPlugin(m_host, true);
  m_parameterArea->AddLayout<MLayoutTop>()
      .Add<MButton>("AdvancedButton", Translate("Advanced settings"), [this] { m_advanced->Show(this); })
      .SetFont(MStdFont::Large3);
}

// --- Showing

void MPluginParameters::UpdateParameter(int32_t index) {
  if (!m_host) return;
  // The bindings are refreshed as a whole, so the index is merely passed on.
  m_bindings->Refresh();
  ShowCaptionSwitches();
  if (m_advanced) m_advanced->UpdateParameter(index);
}

void MPluginParameters::Actualise() {
  if (!m_host) return;
  m_bindings->Refresh();
  ShowCaptionSwitches();
  for (const auto& [index, control] : m_controls) control->SetEnabled(GetRecord(index).look.enabled);
  if (m_advanced) m_advanced->Actualise();
}

void MPluginParameters::Realign() {
  MPanel::Realign();
  if (m_host) m_bindings->Refresh();
}

// A group's children are set on every call, but the button and the layout are touched only when
// the switch or its enabled state differs, which spares a Relayout at most updates.
void MPluginParameters::ShowCaptionSwitches() {
  for (const auto& [button, group, index] : m_captionSwitches) {
    const MPluginParameter& record = GetRecord(index);
    const bool isOn = record.GetValue() != 0;
    if (record.kind == MPluginParameter::Group) group->SetChildrenEnabled(isOn);
    if (button->IsOn() == isOn && button->enabled == record.look.enabled) continue;
    button->SetOn(isOn);
    button->enabled = record.look.enabled;
    group->Relayout();
  }
}

// --- Changes

void MPluginParameters::OnEdited(int32_t index, MObject* sender) {
  if (!m_host) return;
  m_host->ParameterChanged(index);
  // The main panel refreshes itself and then its advanced window, so both show the edit wherever
  // it was made.
  m_main->UpdateParameter(index);
  parameterChangeEvent.Post(&g_EventProcessor, {nullptr, this, sender, index});
  // Asked of the main panel, because the advanced window is a plain MPluginParameters, whose own
  // version does nothing.
  m_main->OnParameterChanged(index);
}

// An index outside the list, such as -1, refreshes the panel without reporting a parameter.
void MPluginParameters::OnListNotify(MOnItemParams<int32_t>* params) {
  Actualise();
  const int32_t index = params->item;
  if (index >= 0 && index < m_host->parameterBlock->parameters.Count()) OnParameterChanged(index);
}

// --- In a plug-in

PluginParametersExt::PluginParametersExt(MControl* parentControl, const MString& panelName, MPluginHost& host)
    : MPluginParameters(parentControl, panelName), m_effectHost(host) {
  // m_effectHost is bound by now, so OnParameterChanged already works if the effect reports a
  // change while its editor opens.
  SetPlugin(&host);
}

// Sends everything that the adapter has, not just this value. A parameter without an adapter sends
// nothing.
void PluginParametersExt::OnParameterChanged(int32_t index) {
  if (AutomationAdapter* adapter = m_effectHost.parameterBlock->parameters[index]->adapter)
    adapter->SendAllAutomation();
}
