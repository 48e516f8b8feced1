/*
 * Lays out a table with one row for each surround channel: a check box, the channel's number, and
 * what the channel carries in each of three speaker layouts. The boxes are bound directly to the
 * plugin's surroundChannels flags through m_bindings, so there is no Ok step and no copy of the
 * flags. The plugin must therefore outlive the window.
 */
#include "product/editor/settings/SurroundSettingsWindow.h"

#include "core/text/Translate.h"
#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "widgets/labels/MStatic.h"

using SurroundSettingsWindow = MVantorelAudioEffectPlugin::SettingsWindow::SurroundSettingsWindow;

namespace {

// The lists are indexed by channel. A layout with fewer channels than the array holds leaves the
// rest null, and AddChannel takes that as an empty cell.
constexpr struct {
  const char* title;
  const char* prefix;  // of its labels' names
  const char* channels[MAudioPlugin::kGroupStride];
} kSpeakerLayouts[] = {
    {"5.1", "51", {"L", "R", "C", "LFe", "L surr", "R surr"}},
    {"6.1", "61", {"L", "R", "C", "LFe", "L surr", "R surr", "C surround"}},
    {"7.1", "71", {"L", "R", "C", "LFe", "L surr", "R surr", "L center", "R center"}},
};

constexpr const char* kChannelHelp =
    "<name>Channel check boxes</name> define which of the surround channels are processed. The table shows what they "
    "usually carry.";

MStatic& AddCell(MLayout& table, const MString& name, const MString& text) {
  auto& cell = table.Add<MStatic>(name, MContentDataRef(text, MContentDataRef::kCentered), MStatic::Stretched);
  cell.minClientSizeX = 70;
  return cell;
}

}  // namespace

// The bindings get the processing lock, since the processing uses the flags too, and a callback
// that initialises the processing anew.
SurroundSettingsWindow::SurroundSettingsWindow(MVantorelAudioEffectPlugin& plugin)
    : MWindow(nullptr, "SurroundSettings", Translate("Surround settings")),
      m_bindings(&plugin.processingLock, [&plugin] { plugin.InitProcessing(); }) {
  SaveOnlyPlacement();
  auto& panel = AddClient<MPanel>("EnabledChannels", MPanel::Framed);
  panel.flags.partOfParentHelp = true;
  // Five columns: the check box, the number and the three layouts. Adding a layout means raising
  // this number, or the rows would wrap in the wrong place.
  auto& table = panel.AddLayout<MLayoutGrid>(5);
  // Leaves the corner above the check boxes empty, so that the headings stand over their columns.
  table.SkipCells(1);
  AddCell(table, "Number", Translate("Channel")).SetFont(MStdFont::Bold);
  for (const auto& layout : kSpeakerLayouts) AddCell(table, layout.title, layout.title).SetFont(MStdFont::Bold);
  for (int32_t i = 0; i < MAudioPlugin::kGroupStride; ++i) AddChannel(table, i, plugin.surroundChannels[i]);
}

void SurroundSettingsWindow::AddChannel(MLayoutGrid& table, int32_t channel, bool& isProcessed) {
  const MString number = MString::FromInt64(channel + 1);
  auto& box = table.Add<MCheckBox>("check" + number);
  box.SetHelpText(Translate(kChannelHelp));
  // All the boxes share one help text, so only the first lists it in the help of the parent.
  box.flags.listedInParentHelp = channel == 0;
  m_bindings.Bind(box, isProcessed).layoutRatioX = 0;
  AddCell(table, "index" + number, number);
  for (const auto& layout : kSpeakerLayouts) {
    if (layout.channels[channel]) {
      AddCell(table, layout.prefix + number, layout.channels[channel]);
    } else {
      // The cell has to be skipped, not left out, or the following ones would move left. The row
      // for channel 7 has nothing under 5.1, then C surround under 6.1 and L center under 7.1.
      table.SkipCells(1);
    }
  }
}
