/*
 * Builds a panel of knobs and buttons for the named multiparameters of the active preset. The
 * constructor first takes a list of what to show while holding the processing lock, then sorts it
 * by group and builds the controls without the lock. Each control is bound through m_controls,
 * which is updated once all of them exist. If nothing is named, a message stands there instead.
 */
#include "modulation/editor/multiparameters/MActivePresetPanel.h"

#include <cmath>

#include "core/text/MLocale.h"
#include "core/text/Translate.h"
#include "gui/content/Abridge.h"
#include "gui/controls/MSpacer.h"
#include "gui/layouts/layouts.h"
#include "widgets/buttons/MButton.h"
#include "widgets/labels/MStatic.h"
#include "widgets/values/MRotator.h"

MActivePresetPanel::MActivePresetPanel(MControl* parentControl, const MString& panelName, MModulationEditor& editor)
    : MContainer(parentControl, panelName), m_controls(editor) {
  flags.enableSaveState = false;
  const std::vector<Shown> shown = CollectShown(editor.plugin);
  if (shown.empty()) {
    const MString text = Translate(
        "<l1>No editor available</l1><p>There are no named multiparameters, therefore there are no controls "
        "here.<p>Switch to the edit mode to define some.");
    AddClient<MStaticMultiLine>("NoEditor", MContentDataRef::FromRichText(text));
    return;
  }
  AddGroups(shown);
  m_controls.UpdateMultiParameterControls();
}

auto MActivePresetPanel::CollectShown(MAudioEffectPluginToAudioPluginAdapter& plugin) -> std::vector<Shown> {
  std::vector<Shown> shown;
  {
    // Covers only the copying; sorting and building controls would hold up the audio.
    const MLockGuard processing(&plugin.processingLock);
    for (MMultiParameter& each : plugin.modulation.multiParameters) {
      // The test for an empty name must come first, because the next one reads the first
      // character.
      if (each.name.IsEmpty() || each.name[0] == '*') continue;
      shown.push_back({&each, Abridge(each.name, MMultiParameterControls::kLongestCaption), each.group, each.info,
                       each.IsButton()});
    }
  }
  // Stable, so multiparameters of one group keep their original order.
  std::ranges::stable_sort(shown,
                           [](const Shown& a, const Shown& b) { return MLocale::CompareNoCase(a.group, b.group) < 0; });
  return shown;
}

void MActivePresetPanel::AddGroups(const std::vector<Shown>& shown) {
  // Makes the block roughly square: 9 controls give 3 + 1 = 4 in a row, 10 give 4 + 1 = 5. The
  // count covers all groups together.
  const int32_t rowLength = static_cast<int32_t>(std::ceil(std::sqrt(shown.size()))) + 1;
  MLayout& groups = AddLayout<MLayoutVertical>();
  MLayout* rows = &groups;
  MLayout* row = nullptr;
  MString group;
  for (const Shown& each : shown) {
    // As group starts empty, controls without a group go straight into the outer layout, with no
    // panel.
    if (MLocale::CompareNoCase(each.group, group) != 0) {
      if (row) groups.Add<MSpacer>("spacer", MSize{8, 8});
      group = each.group;
      auto& panel = groups.Add<MPanel>(group, Framed);
      panel.SetCaption(Abridge(group));
      rows = &panel.AddLayout<MLayoutVertical>();
      // Forces a new row inside the new panel; otherwise the control would land in the previous
      // group's row.
      row = nullptr;
    }
    if (!row || row->GetControls().Count() == rowLength) {
      row = &rows->Add<MContainer>("").AddLayout<MLayoutHorizontal>();
    }
    AddControl(*row, each);
  }
}

void MActivePresetPanel::AddControl(MLayout& row, const Shown& shown) {
  if (shown.isButton) {
    auto& button = row.Add<MButton>(shown.name, shown.name);
    button.SetMinClientSize(120, 80);
    button.SetHelpText(shown.info);
    m_controls.BindSwitch(button, *shown.multiParameter);
    return;
  }
  auto& cell = row.Add<MContainer>(shown.name);
  cell.AddLayout<MLayoutTop>().Add<MStatic>("Label", MContentDataRef(shown.name, MContentDataRef::kCentered),
                                            MStatic::Stretched);
  auto& knob = cell.AddLayout<MLayoutVertical>().Add<MRotator>("Value");
  knob.layoutPlacement = MAlignment::CenterCenter;
  knob.SetMinClientSize(80, 80);
  knob.SetHelpText(shown.info);
  m_controls.BindValue(knob, *shown.multiParameter);
}
